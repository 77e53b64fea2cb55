/*
 * Keeps the rows of a table under 32-bit keys and the map in step with the rows' key cells. A
 * number or text becomes an index through the key column, and searching, creating, deleting and
 * moving all use that index. Rows are shared, so one that leaves the map lives on with whoever
 * holds it.
 */
#include "messages/records/nice_table.h"

#include "core/log.h"
#include "messages/data_buffer.h"

NiceTable::NiceTable(std::shared_ptr<FieldIndex> schema)
    : mFieldIndex(schema ? std::move(schema) : std::make_shared<FieldIndex>()) {}

bool NiceTable::SetFileEncoding(int codePage) {
    const std::optional<engine::TextEncoding> encoding = engine::TextEncoding::OfCodePage(codePage);
    if (encoding) fileEncoding = *encoding;
    return encoding.has_value();
}

void NiceTable::SetUnicodeEncoding() {
    SetFileEncoding(1200);
}

void NiceTable::Log(std::string_view text) {
    LOG::log(text);
}

std::string NiceTable::ToString() const {
    if (isInText_) return mTableIndex;
    // A cell may hold this very table; the inner call then finds the flag set and gives just the
    // name, which ends the recursion.
    isInText_ = true;
    std::string text = "{" + mFieldIndex->ToString() + "}";
    for (const auto& [key, record] : mRecordMap) {
        if (record->GetDataList().empty()) continue;
        text += "{";
        for (const Data& cell : record->GetDataList()) text += "[" + cell.Text() + "]";
        text += "}";
    }
    isInText_ = false;
    return text;
}

std::shared_ptr<DataRecord> NiceTable::NewRecord() {
    return std::make_shared<DataRecord>(shared_from_this());
}

void NiceTable::ResetField() {
    mRecordMap.Clear();
    // A new schema instead of an emptied one: the old one may be shared with whoever passed it to
    // the constructor.
    mFieldIndex = std::make_shared<FieldIndex>();
}

int NiceTable::ConvertIndex(int key) const {
    const tFieldInfo* field = mFieldIndex->GetField(mIndexCol);
    return field ? field->MakeIndex(key) : 0;
}

int NiceTable::ConvertIndex(std::string_view key) const {
    const tFieldInfo* field = mFieldIndex->GetField(mIndexCol);
    // Without a key column each key becomes 0, so all of them mean the same place.
    return field ? field->MakeIndex(key) : 0;
}

std::shared_ptr<DataRecord> NiceTable::CreateRecord(int index, const Data& key) {
    std::shared_ptr<DataRecord> record = NewRecord();
    record->_set(mIndexCol, index);  // stays where the column refuses the key itself
    mRecordMap[index] = record;
    record->_set(mIndexCol, key);
    return record;
}

bool NiceTable::AppendRecord(std::shared_ptr<DataRecord> record, bool replace) {
    if (!record) return false;
    const int key = record->getIndex();
    if (!replace && mRecordMap.Contains(key)) return false;
    mRecordMap[key] = std::move(record);
    return true;
}

std::shared_ptr<DataRecord> NiceTable::GetFirstRecord() const {
    return mRecordMap.IsEmpty() ? nullptr : mRecordMap.begin()->second;
}

TableIt NiceTable::GetTableIt() {
    return TableIt(shared_from_this());
}

bool TableIt::MoveNext() {
    const NiceTable::RecordMap& records = mTable->GetAllRecord();
    // The first step after construction or Begin goes to the first row, later ones go on from
    // there.
    if (!std::exchange(isBegun_, true)) {
        mIt = records.begin();
    } else if (mIt != records.end()) {
        ++mIt;
    }
    return mIt != records.end();
}

std::shared_ptr<DataRecord> TableIt::GetRecord() const {
    // Before the first MoveNext mIt points nowhere, so isBegun_ has to be tested first.
    return isBegun_ && mIt != mTable->GetAllRecord().end() ? mIt->second : nullptr;
}

void NiceTable::Rekey(DataRecord& record, int col, int index) {
    if (col != mIndexCol) return;
    // Taken before the removal, since the map may hold the last reference to the row.
    std::shared_ptr<DataRecord> moved = record.shared_from_this();
    // A new row's key may be that of another one, which stays.
    const int oldIndex = record.getIndex();
    // The cell still has its old value here. A row going from key 5 to 9 gives up place 5 only if
    // it is the one stored there, then takes 9 from any row that had it.
    const std::shared_ptr<DataRecord>* present = mRecordMap.Find(oldIndex);
    if (present && *present == moved) mRecordMap.Remove(oldIndex);
    mRecordMap[index] = std::move(moved);
}
