/*
 * Reads tables stored row by row, with cells found by column name. InitTables indexes the tables
 * by name; each Table::Init then numbers its header's columns, indexes its rows by text key and
 * int key, and links each row it accepts to the header. A cell read goes from the row to that
 * header for the column's place, and from there to the slot. The maps and links are plain pointers
 * into the tables' own vectors, so InitTables has to run again once those change.
 */
#include "data/rawdb/raw_db_data.h"

#include <algorithm>

#include "core/log.h"
#include "engine/base/text.h"

namespace TarnGame {

namespace {

// The stored values have to be pointers, since an absent key gives nullptr. Nothing is logged, so
// the caller decides whether a miss matters.
template <class Map, class Key>
auto FindIn(const Map& map, const Key& key) -> typename Map::mapped_type {
    const auto entry = map.find(key);
    return entry == map.end() ? nullptr : entry->second;
}

}  // namespace

void RawDBData::HeaderSlotDefine::Describe(engine::TypeBuilder<HeaderSlotDefine>& type) {
    using T = HeaderSlotDefine;
    type.Name("TarnGame.RawDBData.HeaderSlotDefine").Fields<&T::name, &T::serialize>();
}

// Only the column list is described; the places by name are derived from it in Init.
void RawDBData::Header::Describe(engine::TypeBuilder<Header>& type) {
    type.Name("TarnGame.RawDBData.Header").Fields<&Header::headerConfig>();
}

void RawDBData::DataSlot::Describe(engine::TypeBuilder<DataSlot>& type) {
    using T = DataSlot;
    type.Name("TarnGame.RawDBData.DataSlot").Fields<&T::index, &T::data, &T::intData>();
}

void RawDBData::DataRow::Describe(engine::TypeBuilder<DataRow>& type) {
    type.Name("TarnGame.RawDBData.DataRow").Fields<&DataRow::fields>();
}

void RawDBData::Table::Describe(engine::TypeBuilder<Table>& type) {
    type.Name("TarnGame.RawDBData.Table")
        .Fields<&Table::name, &Table::excelSheet, &Table::header, &Table::rows>();
}

void RawDBData::Describe(engine::TypeBuilder<RawDBData>& type) {
    type.Fields<&RawDBData::execlPathPattern, &RawDBData::tables>();
}

// --- The database

bool RawDBData::InitTables() {
    tableMap.clear();
    for (Table& table : tables) {
        // The map keeps the address of the element in tables, which is why the loop takes a
        // reference: the address of a copy would dangle.
        if (!tableMap.emplace(table.name, &table).second) {
            LogMgr::ErrorParam(LogMgr::General, "InitTables failed, table name conflict:{0}", table.name);
            return false;
        }
        table.Init();
    }
    return true;
}

const RawDBData::Table* RawDBData::FindTable(std::string_view name) const {
    return FindIn(tableMap, name);
}

// --- Tables

void RawDBData::Header::Init() {
    fieldIndexTable.clear();
    int place = 0;
    for (const HeaderSlotDefine& column : headerConfig) {
        // Columns that are not serialized take no place: of id, note and hp with note left out, hp
        // gets place 1. A repeated name still uses one up, since place++ runs even when emplace
        // refuses, so the columns after it keep their places.
        if (column.serialize) fieldIndexTable.emplace(column.name, place++);  // the first of a name stays
    }
}

int RawDBData::Header::GetFieldIndex(std::string_view name) const {
    const auto column = fieldIndexTable.find(name);
    if (column != fieldIndexTable.end()) return column->second;
    LogMgr::ErrorParam(LogMgr::General, "Key not found:{0}", name);
    return -1;
}

bool RawDBData::Table::Init() {
    // Puts the table's name in {0} for each message, and returns false so that a caller can log
    // and leave in one statement.
    const auto fail = [&](std::string_view format, const auto& what) {
        LogMgr::ErrorParam(LogMgr::General, format, name, what);
        return false;
    };
    header.Init();
    rowMap.clear();
    intRowMap.clear();
    for (size_t i = 0; i < rows.size(); ++i) {
        DataRow& row = rows[i];
        // The key is the slot that carries index 0, wherever it stands among the row's fields.
        const auto key = std::find_if(row.fields.begin(), row.fields.end(),
                                      [](const DataSlot& slot) { return slot.index == 0; });
        // The first test has to come first, as there is no slot to read when none was found.
        if (key == row.fields.end() || key->data.empty()) {
            return fail("Init Table failed, data has no key, table={0}, row={1}", i);
        }
        if (!rowMap.emplace(key->data, &row).second) {
            return fail("Init Table failed, key conflict, table={0}, key={1}", key->data);
        }
        // Without this link a row cannot turn a column name into a place, so Find fails on rows
        // that Init has not reached.
        row.header = &header;
        // An intData of 0 counts as no int key. Such rows are found by text alone, and several of
        // them do not conflict.
        if (key->intData != 0 && !intRowMap.emplace(key->intData, &row).second) {
            return fail("Init Table failed, int key conflict, table={0}, key={1}", key->intData);
        }
    }
    return true;
}

const RawDBData::DataRow* RawDBData::Table::FindRow(std::string_view k) const {
    return FindIn(rowMap, k);
}

const RawDBData::DataRow* RawDBData::Table::FindRow(int id) const {
    return FindIn(intRowMap, id);
}

// --- Cells

const RawDBData::DataSlot* RawDBData::DataRow::Find(std::string_view name) const {
    if (!header) LogMgr::ErrorParam(LogMgr::General, "Key not found:{0}", name);
    // Without a header the index is -1, so the call ends in the range message below, as it does
    // for an unknown name.
    const int index = header ? header->GetFieldIndex(name) : -1;
    // The size is checked as well, because a row may hold fewer cells than the header has columns.
    if (index >= 0 && index < static_cast<int>(fields.size())) return &fields[static_cast<size_t>(index)];
    LogMgr::ErrorParam(LogMgr::General, "field out of range, index={0}, length={1}", index, fields.size());
    return nullptr;
}

int RawDBData::DataRow::GetIntData(std::string_view name) const {
    const DataSlot* slot = Find(name);
    // Uses the number stored beside the text; the text is not parsed here.
    return slot ? slot->intData : 0;
}

float RawDBData::DataRow::GetFloatData(std::string_view name) const {
    const DataSlot* slot = Find(name);
    // Parsed from the text on every call, so a caller that needs the value often may want to keep
    // it. Text that is no number gives 0, the same as a missing cell.
    return slot ? engine::ParseNumber<float>(slot->data).value_or(0) : 0;
}

std::string RawDBData::DataRow::GetStringData(std::string_view name) const {
    const DataSlot* slot = Find(name);
    return slot ? slot->data : std::string();
}

}  // namespace TarnGame
