#include "messages/records/index_db_table.h"

#include "core/log.h"
#include "messages/records/static_define.h"

namespace {

StateData FlagsFor(const std::shared_ptr<NiceTable>& table) {
    return StateData(table ? table->GetField()->Count() : 0);
}

}  // namespace

IndexDBRecord::IndexDBRecord(const std::shared_ptr<NiceTable>& table)
    : DataRecord(table),
      mState(FlagsFor(table)),
      tableName(table ? table->mTableIndex : ""),
      keyCol(table ? table->GetIndexCol() : 0) {}

IndexDBRecord::IndexDBRecord(const std::shared_ptr<NiceTable>& table, std::shared_ptr<FieldIndex> schema)
    : DataRecord(table, std::move(schema)),
      mState(FlagsFor(table)),
      tableName(table ? table->mTableIndex : ""),
      keyCol(table ? table->GetIndexCol() : 0) {}

std::shared_ptr<DataRecord> IndexDBTable::NewRecord() {
    return std::make_shared<IndexDBRecord>(shared_from_this());
}

bool UpdateDataBuffer::saveTable(const NiceTable& table) {
    write(static_cast<uint8_t>(eOnlyUpdateRecordData));
    write(int32_t(0));
    const int countPlace = tell();
    int32_t count = 0;
    write(count);
    for (const auto& [key, record] : table.GetAllRecord()) {
        if (!record->NeedUpdate()) continue;
        ++count;
        if (writeString(record->getData(table.GetIndexCol()).ToString()) && saveRecord(*record)) continue;
        LOG::logError("Save update data fail");
        return false;
    }
    const int end = tell();
    seek(countPlace);
    write(count);
    seek(end);
    return true;
}

bool UpdateDataBuffer::saveRecord(const DataRecord& record) {
    const std::shared_ptr<FieldIndex>& schema = record.GetFieldIndex();
    write(schema ? schema->GetCheckCode() : 0);
    write(uint8_t(record.NeedUpdate()));
    const auto* changed = dynamic_cast<const IndexDBRecord*>(&record);
    if (!changed || !schema) return false;
    write(changed->mState.Bytes());
    const auto error = record.WriteCells(*this, *schema, true);
    if (!error) return true;
    const std::shared_ptr<NiceTable> table = record.mTable.lock();
    LOG::logError(engine::Format("严重错误>字段数据保存失败>[{0}] type[{1}] at table[{2}]",
                                 error->field->getName(), StaticDefine::ToStringType(error->field->getType()),
                                 table ? table->mTableIndex : std::string()));
    return false;
}

std::shared_ptr<NiceTable> UpdateDataBuffer::restoreTable(const std::shared_ptr<FieldIndex>&) {
    LOG::logError("UpdateDataBuffer not can use restoreTable");
    return nullptr;
}

std::shared_ptr<DataRecord> UpdateDataBuffer::restoreRecord(NiceTable&) {
    LOG::logError("UpdateDataBuffer not can use restoreRecord");
    return nullptr;
}
