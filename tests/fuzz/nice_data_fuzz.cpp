#include <cstdlib>
#include <stdexcept>

#include "messages/data_buffer.h"
#include "messages/records/nice_data.h"

namespace {

void UseAll(const tNiceData& record, const std::string& key) {
    const Data& value = record.get(key);
    value.ToString();
    value.Int();
    value.Float();
    value.Bool();
    std::vector<std::string> texts;
    std::vector<int32_t> numbers;
    record.GetStringArray(key, texts);
    record.GetIntArray(key, numbers);
}

// What was read can be written, and reads back as the same bytes.
void WriteTwice(const tNiceData& record, tNiceData& copy) {
    DataBuffer first, second;
    try {
        if (!record.serialize(first)) return;
    } catch (const std::runtime_error&) {
        return;  // a row, which records read but don't write
    }
    first._resize(first.tell());
    first.seek(0);
    if (!copy.restore(first) || !first.end() || !copy.serialize(second)) std::abort();
    second._resize(second.tell());
    if (!std::ranges::equal(first.getData(), second.getData())) std::abort();
}

}  // namespace

// The parameters of events, as any server may send them; each input is read as both kinds of record.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    DataBuffer buffer;
    buffer._setData({data, data + size});
    NiceData record, copy;
    if (record.restore(buffer)) WriteTwice(record, copy);
    for (const auto& [key, value] : record.mDataMap) UseAll(record, key);

    buffer.seek(0);
    ArrayNiceData slots, otherSlots;
    if (slots.restore(buffer)) WriteTwice(slots, otherSlots);
    for (int slot = 0; slot < slots.size(); ++slot) UseAll(slots, std::to_string(slot));
    return 0;
}
