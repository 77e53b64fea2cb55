/*
 * Keeps the cells of one record in mDataList, one for each column of the schema in mFieldIndex,
 * and leaves converting, reading and writing them to the column codecs. SetFieldIndex must have
 * accepted a schema before cells can be set or found. The table is held weakly and is told of a
 * new value through TellTable while it still lives. WriteCells, restore and restoreUpdate move
 * cells to and from a DataBuffer.
 */
#include "messages/records/data_record.h"

#include "core/log.h"
#include "messages/data_buffer.h"
#include "messages/records/nice_data.h"
#include "messages/records/nice_table.h"

// With a null table the record has no schema: lookups give Data::Null and set returns false.
DataRecord::DataRecord(const std::shared_ptr<NiceTable>& table) : mTable(table) {
    if (table) SetFieldIndex(table->GetField());
}

DataRecord::DataRecord(const std::shared_ptr<NiceTable>& table, std::shared_ptr<FieldIndex> schema)
    : mTable(table) {
    SetFieldIndex(std::move(schema));
}

bool DataRecord::SetFieldIndex(std::shared_ptr<FieldIndex> schema) {
    // A refused schema leaves the present schema and its cells as they were.
    if (!schema || !schema->Ready()) return false;
    mFieldIndex = std::move(schema);
    mDataList.assign(static_cast<size_t>(mFieldIndex->Count()), Data());
    return true;
}

// set calls this before it writes the cell, so OnChanger still finds the old value in the record.
void DataRecord::TellTable(int col, int32_t value) {
    if (const std::shared_ptr<NiceTable> table = mTable.lock()) table->OnChanger(*this, col, value);
}

void DataRecord::TellTable(int col, std::string_view value) {
    if (const std::shared_ptr<NiceTable> table = mTable.lock()) table->OnChanger(*this, col, value);
}

// Skips NotifyChanged as well as the table, so the column isn't marked as changed.
bool DataRecord::_set(int col, const Data& value) {
    const tFieldInfo* field = GetFieldInfo(col);
    return field && field->set(mDataList, value);
}

// The reference points into mDataList, so don't keep it across SetFieldIndex. A position past the
// last column gives Data::Null without a warning.
const Data& DataRecord::get(int col) const {
    if (col < 0) LOG::Write(WARN, engine::Format(" without field >>> {0}", col));
    return getData(col);
}

const Data& DataRecord::get(std::string_view name) const {
    const int col = GetFieldCol(name);
    if (col < 0) LOG::Write(WARN, engine::Format(" without field >>> {0}", name));
    // With a missing name col is -1, so get warns once more, and so does the check for an empty
    // value below.
    const Data& value = get(col);
    if (value.Empty()) LOG::Write(WARN, engine::Format(" data object is null, col >>> {0}", name));
    return value;
}

// Null when the column is missing, the cell is empty or it holds another class.
std::shared_ptr<NiceData> DataRecord::getNice(std::string_view name) const {
    return get(name).As<NiceData>();
}

std::shared_ptr<NiceTable> DataRecord::getTable(std::string_view name) const {
    return get(name).As<NiceTable>();
}

std::shared_ptr<DataBuffer> DataRecord::getBuffer(std::string_view name) const {
    return get(name).As<DataBuffer>();
}

// Worked out from the key cell at each call. A record without a table uses column 0 as its key.
int DataRecord::getIndex() const {
    const std::shared_ptr<NiceTable> table = mTable.lock();
    const tFieldInfo* key = GetFieldInfo(table ? table->GetIndexCol() : 0);
    return key ? key->getIndex(mDataList) : 0;
}

std::optional<DataRecord::CellError> DataRecord::WriteCells(DataBuffer& buffer, const FieldIndex& schema,
                                                            bool onlyChanged) const {
    for (const auto& field : schema.GetFieldList()) {
        // The base HadChanged returns false, so for a plain DataRecord onlyChanged writes no
        // cells.
        if (onlyChanged && !HadChanged(field->getPosition())) continue;
        try {
            if (!field->serialize(mDataList, buffer)) return CellError{field.get(), {}};
        } catch (const std::exception& error) {
            // A codec that returns false leaves the reason empty; one that throws fills it. Cells
            // written before the failure stay in the buffer.
            return CellError{field.get(), error.what()};
        }
    }
    return std::nullopt;
}

bool DataRecord::restore(DataBuffer& buffer) {
    // Without a schema nothing is read, and that counts as success.
    if (!mFieldIndex) return true;
    if (!buffer.TakeObject()) return false;
    for (const auto& field : mFieldIndex->GetFieldList()) {
        if (field->restore(mDataList, buffer)) continue;
        LOG::Write(ERROR, "Record restore Fail: Field>" + field->getName());
        return false;
    }
    return true;
}

bool DataRecord::restoreUpdate(DataBuffer& buffer) {
    int32_t checkCode;
    uint8_t needUpdate;
    if (!buffer.read(checkCode) || !buffer.read(needUpdate)) return false;
    const auto count = static_cast<uint32_t>(mFieldIndex ? mFieldIndex->Count() : 0);
    // One bit a column, rounded up to whole bytes: 10 columns take 2 bytes.
    const std::optional<std::vector<uint8_t>> changed = buffer.readBytes((count + 7) / 8);
    if (!changed) return false;
    for (uint32_t col = 0; col < count; ++col) {
        // The lowest bit comes first: column 9 is bit 1 of byte 1. Cells follow in column order,
        // and an unmarked one has no bytes, so it must be skipped without reading.
        if (((*changed)[col / 8] >> (col % 8) & 1) == 0) continue;
        const tFieldInfo* field = GetFieldInfo(static_cast<int>(col));
        if (!field || !field->restore(mDataList, buffer)) return false;
    }
    return true;
}
