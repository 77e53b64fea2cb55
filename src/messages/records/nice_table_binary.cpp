// The binary form of NiceTable.
#include "core/log.h"
#include "engine/base/file.h"
#include "messages/data_buffer.h"
#include "messages/records/nice_table.h"

namespace {

// Writes rows and, before them, their number. A row that doesn't fit the schema is left out.
class RowWriter {
  public:
    // The number of rows is known only after the unfit ones are left out, so a zero holds its
    // place and WriteCount fills it in later.
    RowWriter(DataBuffer& buffer, const FieldIndex& schema)
        : buffer_(buffer), schema_(schema), countPlace_(buffer.tell()) {
        buffer.write(uint32_t(0));
    }

    // `key` is for messages. False when the table can't be written.
    bool Write(const DataRecord& record, const Data& key) {
        // A row left out isn't counted either; otherwise restore would look for more rows than
        // were written. True lets the caller go on with the next row.
        if (record.GetDataList().size() != static_cast<size_t>(schema_.Count())) {
            LOG::log("Error : serialize table have a record data count is not same of field count>>>" +
                     key.Text());
            return true;
        }
        // Counting before the cells are written does no harm: when they fail, both callers give up
        // without WriteCount.
        ++count_;
        const auto error = record.WriteCells(buffer_, schema_);
        if (error)
            LOG::log("Error : serialize record fail >>> " +
                     (error->reason.empty() ? key.Text() : error->reason));
        return !error;
    }

    // Call it once, after the last row. With the count at 20 and the rows ending at 300 the
    // position goes back to 20 and then to 300 again, so that later writes follow the rows.
    void WriteCount() {
        const int end = buffer_.tell();
        buffer_.seek(countPlace_);
        buffer_.write(count_);
        buffer_.seek(end);
    }

  private:
    DataBuffer& buffer_;
    const FieldIndex& schema_;
    int countPlace_;
    uint32_t count_ = 0;
};

}  // namespace

int NiceTable::serialize(DataBuffer& buffer) const {
    if (!mFieldIndex->Ready()) return 0;
    // The buffer may already hold other data, so the result is the distance from here. A failure
    // further down gives 0 but leaves the bytes written so far.
    const int start = buffer.tell();
    buffer.write(static_cast<uint8_t>(eSaveAll));
    if (!buffer.writeString(mTableIndex)) return 0;
    if (!mFieldIndex->Save(buffer)) {
        LOG::log("ERROR: save field data fail>" + mTableIndex);
        return 0;
    }
    RowWriter rows(buffer, *mFieldIndex);
    for (const auto& [key, record] : mRecordMap) {
        if (!rows.Write(*record, key)) return 0;
    }
    rows.WriteCount();
    return buffer.tell() - start;
}

bool NiceTable::SortSaveData(DataBuffer& buffer, bool bSaveTableIndex) const {
    buffer.write(static_cast<uint8_t>(eSaveAll));
    // The place of the name is written even when the name isn't wanted, because restore reads one
    // in all data of this type.
    if (!buffer.writeString(bSaveTableIndex ? mTableIndex : std::string())) return false;
    if (!mFieldIndex->Save(buffer)) {
        LOG::log("序列字段信息失败");
        return false;
    }
    struct SortRecord {
        std::string key;
        // Borrowed from mRecordMap, which doesn't change while this method runs.
        const DataRecord* record;
    };
    std::vector<SortRecord> sorted;
    for (const auto& [index, record] : mRecordMap)
        sorted.push_back({record->get(0).ToString(), record.get()});
    // Stable, so rows with equal text in column 0 keep the order they have in the table.
    std::stable_sort(sorted.begin(), sorted.end(), [](const SortRecord& a, const SortRecord& b) {
        return engine::CompareText(a.key, b.key) < 0;
    });
    RowWriter rows(buffer, *mFieldIndex);
    for (const SortRecord& row : sorted) {
        if (!rows.Write(*row.record, row.key)) return false;
    }
    rows.WriteCount();
    return true;
}

bool NiceTable::restore(const std::shared_ptr<DataBuffer>& buffer) {
    if (buffer) return restore(*buffer);
    LOG::Write(ERROR, "restore table data is null");
    return false;
}

bool NiceTable::restore(DataBuffer& buffer) {
    uint8_t type;
    if (!buffer.read(type)) return false;
    if (type == eOnlyUpdateRecordData) {
        LOG::log("ERROR: Table data type can not TABLE_SAVE_TYPE.eOnlyUpdateRecordData");
        return false;
    }
    // Only eSaveAll brings a name and a schema and drops the present rows. Data of rows alone go
    // straight to the count and are read with the schema the table already has.
    if (type == eSaveAll) {
        if (!buffer.readString(mTableIndex)) return false;
        ResetField();
        if (!mFieldIndex->Restore(buffer)) {
            LOG::log("ERROR: Field restore fail>" + mTableIndex);
            return false;
        }
    }
    uint32_t count;
    if (!buffer.read(count)) return false;
    if (count > 0 && !mFieldIndex->Ready()) return false;  // such rows take no bytes, so they would never end
    for (; count > 0; --count) {
        std::shared_ptr<DataRecord> record = NewRecord();
        // The rows read before a failing one stay in the table.
        if (!record->restore(buffer)) return false;
        // NewRecord only binds the row to the table; it gets its place here, once its key has been
        // read. A row with the same key is replaced.
        AppendRecord(std::move(record), true);
    }
    return true;
}

bool NiceTable::SaveBinary(const std::string& path) const {
    DataBuffer buffer;
    const int size = serialize(buffer);
    // The size is tested first, so a table that can't be written leaves the old file alone. Only
    // the written part of the buffer's storage goes into the file.
    return size > 0 && engine::ReplaceFile(path, buffer.getData().first(static_cast<size_t>(size)));
}

bool NiceTable::LoadBinary(const std::string& path) {
    const std::optional<std::string> file = engine::ReadFile(path);  // others may write it meanwhile
    if (!file) {
        LOG::logError("Table file no exist>" + path);
        return false;
    }
    DataBuffer buffer;
    buffer._setData({file->begin(), file->end()});
    return restore(buffer);
}
