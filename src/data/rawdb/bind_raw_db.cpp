// What the scripts see of the column database and the word filter.

#include "data/prefix_trie_table.h"
#include "data/rawdb/field_based_db.h"
#include "engine/script/binder.h"

using namespace TarnGame;
using engine::script::Overload;
using engine::script::Table;

void BindRawDb(engine::script::Binder& binder) {
    using T = FieldBasedTable;
    binder.Class<Field>()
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
        .Method("FillAllKeys", &Field::FillAllKeys);
    binder.Class<T>()
        .Method("Init", &T::Init)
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
        .Method("BuildLuaTable", &FieldBasedDBData::BuildLuaTable);
    binder.Class<PrefixTrieTable>()
        .Method("InitFilter", &PrefixTrieTable::InitFilter)
        .Method("OnInitOld", &PrefixTrieTable::OnInitOld)
        .Method("ReplackSprcialChar", &PrefixTrieTable::ReplackSprcialChar)
        .Method("StringFilter", &PrefixTrieTable::StringFilter)
        .Method("HasBlockWords", &PrefixTrieTable::HasBlockWords)
        .Method("Filter", &PrefixTrieTable::Filter)
        .Method("Is", &PrefixTrieTable::Is);
}
