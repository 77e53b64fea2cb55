#pragma once
// The tables of the database client. Their rows remember which columns changed since they were loaded or
// saved, so that only those travel: UpdateDataBuffer writes them, DataRecord::restoreUpdate reads them.

#include "messages/data_buffer.h"
#include "messages/records/nice_table.h"
#include "messages/records/state_data.h"

class IndexDBRecord : public DataRecord {
  public:
    explicit IndexDBRecord(const std::shared_ptr<NiceTable>& table);
    IndexDBRecord(const std::shared_ptr<NiceTable>& table, std::shared_ptr<FieldIndex> schema);

    StateData mState;  // a flag for each column
    // Of the table that made it, which may have been loaded again since.
    const std::string tableName;
    const int keyCol = 0;

    bool NeedUpdate() const override { return mState.HasOpen(); }
    void FullAllUpdate(bool all) override { all ? mState.InitOpen() : mState.InitClear(); }
    bool HadChanged(int col) const override { return mState.IsOpen(col); }
    bool NotifyChanged(int col) override { return mState.Open(col); }
};

class IndexDBTable : public NiceTable {
  public:
    using NiceTable::NiceTable;

    std::shared_ptr<DataRecord> NewRecord() override;
};

// A buffer whose tables and rows hold only what changed. What a failed save leaves must be cleared.
class UpdateDataBuffer : public DataBuffer {
  public:
    using DataBuffer::DataBuffer;

    std::string_view TypeName() const override { return "UpdateDataBuffer"; }
    bool saveTable(const NiceTable& table) override;
    bool saveRecord(const DataRecord& record) override;  // rows of an IndexDBTable only
    std::shared_ptr<NiceTable> restoreTable(const std::shared_ptr<FieldIndex>& schema) override;
    std::shared_ptr<DataRecord> restoreRecord(NiceTable& table) override;
};
