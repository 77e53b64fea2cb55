// What the scripts see of the column database and the word filter.

#include "data/prefix_trie_table.h"
#include "data/rawdb/field_based_db.h"
#include "engine/script/binder.h"

using namespace TarnGame;
using engine::script::Overload;
using engine::script::Table;

namespace {

using Rows = std::optional<Field::Rows>;

// The rows are copied out of the column, so the list a script holds does not change or dangle when
// the column is grouped anew. A null pointer from the column becomes an empty optional, which
// FillGroupedIndices below takes back as "no rows".
template <class Key>
Rows GetGroupedIndex(const Field& column, const Key& value) {
    const Field::Rows* rows = column.GetGroupedIndex(value);
    return rows ? Rows(*rows) : std::nullopt;
}

// A number from a script is looked for as what the column holds; what is no int, as a float.
template <class Look>
auto LookForNumber(const Field& column, double key, Look look) {
    // The range is tested before the cast because turning a double beyond int into an int is
    // undefined. So 42 goes to an int column as the int 42, while 3000000000 exceeds INT32_MAX
    // (2147483647) and goes as a float. NaN fails the comparison and goes as a float too.
    const bool isInt = !dynamic_cast<const FloatField*>(&column) && std::abs(key) <= INT32_MAX;
    return isInt ? look(static_cast<int>(key)) : look(static_cast<float>(key));
}

// What the operation adds to a set of paths.
template <class Part>
auto ListPaths(void (Part::*report)(AssetPaths&) const) {
    // Takes the member pointer by value, so the returned function stays usable after ListPaths has
    // ended. It fits const operations that fill an AssetPaths and return nothing.
    return [report](const Part& part) {
        // A new set for each call keeps the paths of an earlier call out of the result.
        AssetPaths paths;
        (part.*report)(paths);
        return std::vector<std::string>(paths.begin(), paths.end());
    };
}

}  // namespace

// Scripts hand over numbers as double, so the look-ups that C++ splits into int and float are
// bound once through LookForNumber, with the string form registered beside it under the same name.
void BindRawDb(engine::script::Binder& binder) {
    using T = FieldBasedTable;
    binder.Class<Field>()
        .Constructor()
        .Methods<&Field::GetDataCount, &Field::InitLookupTable, &Field::InitGroupTable, &Field::FilterGroups,
                 &Field::GetIntValue, &Field::GetFloatValue, &Field::GetStringValue, &Field::GetObjectValue,
                 &Field::GetArrayLength, &Field::GetIntArrayValue, &Field::GetFloatArrayValue,
                 &Field::GetStringArrayValue, &Field::PushDataToLuaTable, &Field::FillAllKeys>()
        .Method("FindKeyIndex",
                [](const Field& column, double key) {
                    // The lambda is generic because LookForNumber calls it with an int or a float,
                    // and the argument's type picks the virtual overload.
                    return LookForNumber(column, key,
                                         [&](auto number) { return column.FindKeyIndex(number); });
                })
        .Methods<Overload<const std::string&>(&Field::FindKeyIndex)>()
        .Method("GetGroupedIndex",
                [](const Field& column, double key) {
                    return LookForNumber(column, key,
                                         [&](auto number) { return GetGroupedIndex(column, number); });
                })
        .Method("GetGroupedIndex", GetGroupedIndex<std::string>)
        .Method("FillGroupedIndices", [](const Field& column, const Table& targetTable, const Rows& indices) {
            // The script may pass on what GetGroupedIndex gave it, even when that was empty: the
            // column fills in nothing for null.
            column.FillGroupedIndices(targetTable, indices ? &*indices : nullptr);
        });
    // The kinds of column add no methods of their own here. Calls go through Field's virtual
    // functions, so a new operation has to be virtual there and bound on Field to reach them.
    binder.Class<IntField>().Base<Field>();
    binder.Class<FloatField>().Base<Field>();
    binder.Class<StringField>().Base<Field>();
    binder.Class<AssetField>().Base<Field>();
    binder.Class<ObjectField>().Base<Field>();
    binder.Class<IntArrayField>().Base<Field>();
    binder.Class<FloatArrayField>().Base<Field>();
    binder.Class<StringArrayField>().Base<Field>();
    binder.Class<AssetArrayField>().Base<Field>();
    binder.Class<T>()
        .Methods<&T::Init>()
        .Method("GetFieldByType",
                [](T& table, int type) {
                    // Checked before the cast, since a script can send any int. The kinds run from
                    // 0 (Int) to 8 (Object); 9 is Count itself and gives an empty optional, not an
                    // empty list.
                    const bool isType = type >= 0 && type < static_cast<int>(DataType::Count);
                    return isType ? std::optional(table.GetFieldByType(static_cast<DataType>(type)))
                                  : std::nullopt;
                })
        .Method("ReportAllAssetsPath", ListPaths(&T::ReportAllAssetsPath))
        .Methods<&T::FindField>()
        .Method("FindIndexByKey", [](const T& table, float key) { return table.FindIndexByKey(key); })
        .Method("FindIndexByKey",
                [](const T& table, const std::string& key) { return table.FindIndexByKey(key); })
        .Methods<&T::GetDataCount, &T::FillAllKeys, Overload<int, const Table&>(&T::QueryRow),
                 Overload<const std::string&, const Table&>(&T::QueryRow)>()
        .Method("GroupedKeyBy", &T::GroupedKeyBy<int>)
        .Method("GroupedKeyBy", &T::GroupedKeyBy<std::string>);
    binder.Class<FieldBasedDBData>()
        .Methods<&FieldBasedDBData::Init, &FieldBasedDBData::FindFieldTable,
                 &FieldBasedDBData::BuildLuaTable>()
        .Method("ReportAllAssetsPath", ListPaths(&FieldBasedDBData::ReportAssetPath));
    binder.Class<PrefixTrieTable>()
        .Methods<&PrefixTrieTable::InitFilter>()
        .Property("is_init", [](const PrefixTrieTable& words) { return words.IsInit() ? 1 : 0; })
        .Methods<&PrefixTrieTable::OnInitOld, &PrefixTrieTable::ReplackSprcialChar,
                 &PrefixTrieTable::StringFilter, &PrefixTrieTable::HasBlockWords, &PrefixTrieTable::Filter,
                 &PrefixTrieTable::Is>();
}
