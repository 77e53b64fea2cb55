/*
 * Builds and reads the look-ups of the columns, and describes their stored members to the
 * reflection layer. The hash tables are not among the described members, so InitLookupTable and
 * InitGroupTable have to fill them from the values before a key or a group can be found.
 * FilterGroups works the groups out of the values when the content brings none, and InitGroupTable
 * then indexes them. Columns with several values a row have no look-ups and compute a place in one
 * flat vector instead. Values go to scripts under places that start at 1.
 */
#include "data/rawdb/field.h"

#include "core/log.h"

namespace TarnGame {

using engine::script::Table;

namespace {

// Shared by the kinds of column, so that they differ only in their names. A member left out here,
// such as keyTable, has to be rebuilt after loading.
template <class F>
void DescribeColumn(engine::TypeBuilder<F>& type, const char* name) {
    type.Name(name).template Base<Field>();
    // F is a template parameter, so a missing arrayData makes this test false instead of failing
    // to compile, and the branch not taken is never instantiated.
    if constexpr (requires { &F::arrayData; }) {
        type.template Fields<&F::arrayCellSize, &F::arrayData>();
    } else {
        type.template Fields<&F::data, &F::groupedKeys, &F::groupedIndices>();
    }
}

// For the log lines below, which need text and not a pointer. This plain function is preferred to
// the template for an AssetPtr, and a null one gives an empty name.
std::string TextOf(const Field::AssetPtr& asset) {
    return asset ? asset->name : std::string();
}
template <class T>
const T& TextOf(const T& value) {
    return value;
}

}  // namespace

// Only logs and returns, so the defaults in Field can go on to give their neutral value after the
// comma.
void Field::Missing(const char* operation) {
    LogMgr::ErrorParam(LogMgr::General, "{0} not implemented", operation);
}

void Field::Describe(engine::TypeBuilder<Field>& type) {
    type.Name("TarnGame.RawDBData.Field").Fields<&Field::name, &Field::foreignKeyOf>();
}

void GroupedIndices::Describe(engine::TypeBuilder<GroupedIndices>& type) {
    type.Name("TarnGame.RawDBData.GroupedIndices").Fields<&GroupedIndices::indices>();
}

void IntField::Describe(engine::TypeBuilder<IntField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.IntField");
}
void FloatField::Describe(engine::TypeBuilder<FloatField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.FloatField");
}
void StringField::Describe(engine::TypeBuilder<StringField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.StringField");
}
void AssetField::Describe(engine::TypeBuilder<AssetField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.AssetField");
}
void ObjectField::Describe(engine::TypeBuilder<ObjectField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.ObjectField");
}
void IntArrayField::Describe(engine::TypeBuilder<IntArrayField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.IntArrayField");
}
void FloatArrayField::Describe(engine::TypeBuilder<FloatArrayField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.FloatArrayField");
}
void StringArrayField::Describe(engine::TypeBuilder<StringArrayField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.StringArrayField");
}
void AssetArrayField::Describe(engine::TypeBuilder<AssetArrayField>& type) {
    DescribeColumn(type, "TarnGame.RawDBData.AssetArrayField");
}

// --- One value a row

template <class T>
bool TypeField<T>::InitLookupTable() {
    keyTable.clear();
    hasKeys_ = true;
    for (int i = 0; i < GetDataCount(); ++i) {
        const T& key = data[static_cast<size_t>(i)];
        // emplace leaves an existing entry alone. With the values 5, 7, 5 the rows 0 and 1 are
        // entered, row 2 is refused, and 5 still leads to row 0.
        if (keyTable.emplace(key, i).second) continue;
        LogMgr::ErrorParam(LogMgr::General, "InitLookupTable fail, keyTable key conflict, key={0}",
                           TextOf(key));
        return false;
    }
    return true;
}

template <class T>
int TypeField<T>::FindInKeyTable(const T& key) const {
    // Tells a column that was never prepared, which is logged, from a key that no row has, which
    // gives -1 without a line.
    if (!hasKeys_) {
        LogMgr::ErrorParam(LogMgr::General, "keyTable is null");
        return -1;
    }
    const auto entry = keyTable.find(key);
    return entry == keyTable.end() ? -1 : entry->second;
}

template <class T>
void TypeField<T>::InitGroupTable() {
    // A key and its rows share a place in the two lists, so lists of different length cannot be
    // indexed. The earlier look-up then stays as it was.
    if (groupedKeys.empty() || groupedIndices.size() != groupedKeys.size()) return;
    groupedIndexTable.clear();
    // With no older groups left, LookedUpGroups gives groupedIndices again, which is what the
    // places entered below refer to.
    olderGroups_.clear();
    for (size_t i = 0; i < groupedKeys.size(); ++i) {
        // A repeated key keeps its first place and is logged; the keys after it are still entered.
        if (groupedIndexTable.emplace(groupedKeys[i], i).second) continue;
        LogMgr::ErrorParam(LogMgr::General, "InitLookupTable fail, groupedIndexTable key conflict, key={0}",
                           TextOf(groupedKeys[i]));
    }
}

template <class T>
const Field::Rows* TypeField<T>::GetGroupedValueImp(const T& value) const {
    const auto group = groupedIndexTable.find(value);
    const std::vector<GroupedIndices>& groups = LookedUpGroups();
    // The second test guards the access below, as groupedIndices is public and may have become
    // shorter than when its places were entered.
    const bool isThere = group != groupedIndexTable.end() && group->second < groups.size();
    return isThere ? &groups[group->second].indices : nullptr;
}

template <class T>
void TypeField<T>::FilterGroups() {
    engine::HashMap<T, size_t> places;
    // The places in groupedIndexTable belong to the present groups, so these are set aside before
    // new ones are made. A second call before InitGroupTable finds olderGroups_ filled and keeps
    // the set that the places fit.
    if (!groupedIndexTable.empty() && olderGroups_.empty()) olderGroups_ = std::move(groupedIndices);
    groupedKeys.clear();
    groupedIndices.clear();
    for (int i = 0; i < GetDataCount(); ++i) {
        const T& value = data[static_cast<size_t>(i)];
        // The size is read before the push below, so it is the place a new value will get. The
        // values 3, 5, 3 give the keys 3 and 5 with the rows 0, 2 and 1.
        const auto [place, isNew] = places.emplace(value, groupedKeys.size());
        if (isNew) {
            groupedKeys.push_back(value);
            groupedIndices.emplace_back();
        }
        groupedIndices[place->second].indices.push_back(i);
    }
}

template <class T>
void TypeField<T>::PushDataToLuaTable(const Table& targetTable, int index) const {
    if (DataInRange(index)) targetTable.Set(name, ValueAt(index));
}

template <class T>
void TypeField<T>::FillAllKeys(const Table& targetTable) const {
    for (int i = 0; i < GetDataCount(); ++i) targetTable.Set(i + 1, ValueAt(i));
}

template <class T>
void TypeField<T>::FillGroupedIndices(const Table& targetTable, const Rows* indices) const {
    int place = 0;
    // The rows often come from another column, as in GroupedKeyBy, and null counts as no rows.
    for (const int32_t index : indices ? *indices : Rows()) {
        // The place moves on only for a row that exists, which leaves no hole in the script's
        // list: the rows 2, 9, 0 in a column of three values fill 1 and 2.
        if (DataInRange(index)) targetTable.Set(++place, ValueAt(index));
    }
}

// --- Several values a row

template <class T>
T TypeArrayField<T>::GetInArray(int index, int arrayIndex) const {
    // Computed in 64 bits so that a large index cannot overflow. With three values a row, index 2
    // and arrayIndex 1 give 2 * 3 + 1 = 7.
    int64_t place = int64_t{index} * arrayCellSize + arrayIndex;
    if (place < 0 || place >= static_cast<int64_t>(arrayData.size())) {
        LogMgr::ErrorParam(LogMgr::General, "Out of range, index={0}, arrayIndex={1}", index, arrayIndex);
        place = 0;
    }
    return arrayData.empty() ? T() : arrayData[static_cast<size_t>(place)];
}

template <class T>
void TypeArrayField<T>::PushDataToLuaTable(const Table& targetTable, int index) const {
    // Added before the range check, so a row outside the column still leaves an empty table under
    // the column's name.
    const Table values = targetTable.AddTable(name);
    if (index < 0 || index >= GetDataCount()) return;
    // GetDataCount counts whole rows only, seven values of cell size 3 being two rows, so these
    // reads stay inside arrayData.
    for (int k = 0; k < arrayCellSize; ++k) values.Set(k + 1, GetInArray(index, k));
}

// The template bodies stand in this file, so other files link against these instances. A column of
// another value type needs its own line here.
template class TypeField<int32_t>;
template class TypeField<float>;
template class TypeField<std::string>;
template class TypeField<Field::AssetPtr>;
template class TypeArrayField<int32_t>;
template class TypeArrayField<float>;
template class TypeArrayField<std::string>;

}  // namespace TarnGame
