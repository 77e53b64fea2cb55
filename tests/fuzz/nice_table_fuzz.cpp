#include <cstdlib>

#include "messages/data_buffer.h"
#include "messages/records/nice_table.h"

// Tables arrive from servers, in files and in resource packs: whole, row by row, and as changed columns.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    DataBuffer buffer;
    buffer._setData({data, data + size});
    auto table = std::make_shared<NiceTable>();
    const bool isWhole = table->restore(buffer);
    table->ToString();
    table->GetField()->GetCheckCode();
    if (!isWhole) return 0;

    DataBuffer written;
    if (table->serialize(written) > 0) {
        written._resize(written.tell());
        written.seek(0);
        auto copy = std::make_shared<NiceTable>();
        if (!copy->restore(written) || !written.end() || copy->GetRecordCount() != table->GetRecordCount()) {
            std::abort();
        }
    }
    const std::shared_ptr<DataRecord> row = table->NewRecord();
    row->restoreUpdate(buffer);
    buffer.restoreRecord(*table);
    return 0;
}
