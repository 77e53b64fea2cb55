// The binary form of NiceTable.
#include <algorithm>

#include "core/log.h"
#include "engine/base/file.h"
#include "net/data_buffer.h"
#include "net/records/nice_table.h"

namespace {

// The number of rows is known only once they are written, so its place is kept free for it.
class RowCount {
  public:
    explicit RowCount(DataBuffer& buffer) : buffer_(buffer), place_(buffer.tell()) { buffer.write(uint32_t(0)); }

    void Add() { ++count_; }
    void Write() {
        const int end = buffer_.tell();
        buffer_.seek(place_);
        buffer_.write(count_);
        buffer_.seek(end);
    }

  private:
    DataBuffer& buffer_;
    int place_;
    uint32_t count_ = 0;
};

struct SortRecord {
    std::string key;
    const DataRecord* record;

    bool operator<(const SortRecord& other) const { return engine::CompareText(key, other.key) < 0; }
};

}  // namespace

// False when the whole table can't be written. A row that doesn't fit the schema is left out.
bool NiceTable::WriteRecords(DataBuffer& buffer, const std::vector<SortRecord>& records) const;
