// What the scripts see of the column database and the word filter.

#include "data/prefix_trie_table.h"
#include "data/rawdb/field_based_db.h"
#include "engine/script/binder.h"

using namespace TarnGame;
using engine::script::Overload;
using engine::script::Table;

namespace {

using Rows = std::optional<Field::Rows>;

template <class Key>
Rows GetGroupedIndex(const Field& column, const Key& value) {
    const Field::Rows* rows = column.GetGroupedIndex(value);
    return rows ? Rows(*rows) : std::nullopt;
}

// A number from a script is looked for as what the column holds; what is no int, as a float.
template <class Look>
auto LookForNumber(const Field& column, double key, Look look) {
    const bool isInt = !dynamic_cast<const FloatField*>(&column) && std::abs(key) <= INT32_MAX;
    return isInt ? look(static_cast<int>(key)) : look(static_cast<float>(key));
}

// What the operation adds to a set of paths.
template <class Part>
auto ListPaths(void (Part::*report)(AssetPaths&) const) {
    return [report](const Part& part) {
        AssetPaths paths;
        (part.*report)(paths);
        return std::vector<std::string>(paths.begin(), paths.end());
    };
}

}  // namespace

void BindRawDb(engine::script::Binder& binder) {
    using T = FieldBasedTable;
    binder.Class<Field>()
        .Constructor()
        .Method("GetDataCount", &Field::GetDataCount)
        .Method("InitLookupTable", &Field::InitLookupTable)
        .Method("InitGroupTable", &Field::InitGroupTable)
        .Method("FilterGroups", &Field::FilterGroups)
        .Method("GetIntValue", &Field::GetIntValue)
        .Method("GetFloatValue", &Field::GetFloatValue)
        .Method("GetStringValue", &Field::GetStringValue)
        .Method("GetObjectValue", &Field::GetObjectValue)
        .Method("GetArrayLength", &Field::GetArrayLength)
        .Method("GetIntArrayValue", &Field::GetIntArrayValue)
        .Method("GetFloatArrayValue", &Field::GetFloatArrayValue)
        .Method("GetStringArrayValue", &Field::GetStringArrayValue)
        .Method("PushDataToLuaTable", &Field::PushDataToLuaTable)
        .Method("FillAllKeys", &Field::FillAllKeys)
        .Method("FindKeyIndex",
                [](const Field& column, double key) {
                    return LookForNumber(column, key,
                                         [&](auto number) { return column.FindKeyIndex(number); });
                })
        .Method("FindKeyIndex", Overload<const std::string&>(&Field::FindKeyIndex))
        .Method("GetGroupedIndex",
                [](const Field& column, double key) {
                    return LookForNumber(column, key,
                                         [&](auto number) { return GetGroupedIndex(column, number); });
                })
        .Method("GetGroupedIndex", GetGroupedIndex<std::string>)
        .Method("FillGroupedIndices", [](const Field& column, const Table& targetTable, const Rows& indices) {
            column.FillGroupedIndices(targetTable, indices ? &*indices : nullptr);
        });
    binder.Class<T>()
        .Method("Init", &T::Init)
        .Method("GetFieldByType", &T::GetFieldByType)
        .Method("ReportAllAssetsPath", ListPaths(&T::ReportAllAssetsPath))
        .Method("FindField", &T::FindField)
        .Method("FindIndexByKey", [](const T& table, float key) { return table.FindIndexByKey(key); })
        .Method("FindIndexByKey",
                [](const T& table, const std::string& key) { return table.FindIndexByKey(key); })
        .Method("GetDataCount", &T::GetDataCount)
        .Method("FillAllKeys", &T::FillAllKeys)
        .Method("QueryRow", Overload<int, const Table&>(&T::QueryRow))
        .Method("QueryRow", Overload<const std::string&, const Table&>(&T::QueryRow))
        .Method("GroupedKeyBy", &T::GroupedKeyBy<int>)
        .Method("GroupedKeyBy", &T::GroupedKeyBy<std::string>);
    binder.Class<FieldBasedDBData>()
        .Method("Init", &FieldBasedDBData::Init)
        .Method("FindFieldTable", &FieldBasedDBData::FindFieldTable)
        .Method("BuildLuaTable", &FieldBasedDBData::BuildLuaTable)
        .Method("ReportAllAssetsPath", ListPaths(&FieldBasedDBData::ReportAssetPath));
    binder.Class<PrefixTrieTable>()
        .Method("InitFilter", &PrefixTrieTable::InitFilter)
        .Property("is_init", [](const PrefixTrieTable& words) { return words.IsInit() ? 1 : 0; })
        .Method("OnInitOld", &PrefixTrieTable::OnInitOld)
        .Method("ReplackSprcialChar", &PrefixTrieTable::ReplackSprcialChar)
        .Method("StringFilter", &PrefixTrieTable::StringFilter)
        .Method("HasBlockWords", &PrefixTrieTable::HasBlockWords)
        .Method("Filter", &PrefixTrieTable::Filter)
        .Method("Is", &PrefixTrieTable::Is);
}
