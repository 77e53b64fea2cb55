/*
 * Serialises numbers, texts, arrays, records and tables into a byte vector and reads them back.
 * Writing and reading share one cursor, mCurrent, so what was written is read only after going
 * back with seek. The writers end in the first write overload, which grows the storage when too
 * little is left; the readers go through Take, whose null result they pass on as a failure. Texts
 * pass through StaticDefine on the way in and out, and counts precede the data they belong to.
 */
#include "messages/data_buffer.h"

#include <cstring>

#include "core/log.h"
#include "messages/records/nice_table.h"
#include "messages/records/static_define.h"

namespace {

constexpr int largestStart = 160 * 1024 * 1024;
constexpr int defaultStart = 64;
constexpr size_t longestText = 65535;

}  // namespace

DataBuffer::DataBuffer(int initSize) {
    if (initSize > largestStart) {
        LOG::logError("DataBuffer init data more then 160MB, return fail");
        // The buffer stays usable but empty: Grow starts from a capacity of at least 1, so a later
        // write still finds room.
        return;
    }
    mData.resize(static_cast<size_t>(initSize < 1 ? defaultStart : initSize));
}

std::string DataBuffer::ToString() const {
    return engine::Format("Size {0}", size());
}

bool DataBuffer::saveTable(const NiceTable& table) {
    return table.serialize(*this) > 0;
}

bool DataBuffer::saveRecord(const DataRecord& record) {
    const std::shared_ptr<FieldIndex>& schema = record.GetFieldIndex();
    // WriteCells reports a failure by returning true here. A record without a field index writes
    // nothing and counts as saved.
    if (!schema || !record.WriteCells(*this, *schema)) return true;
    LOG::logError("记录数据序列化失败");
    return false;
}

std::shared_ptr<NiceTable> DataBuffer::restoreTable(const std::shared_ptr<FieldIndex>&) {
    auto table = std::make_shared<NiceTable>();
    return table->restore(*this) ? table : nullptr;
}

std::shared_ptr<DataRecord> DataBuffer::restoreRecord(NiceTable& table) {
    std::shared_ptr<DataRecord> record = table.NewRecord();
    // A record that can't be restored is dropped before it is appended to the table.
    if (!record->restore(*this)) return nullptr;
    table.AppendRecord(record, true);
    return record;
}

bool DataBuffer::seek(int size) {
    // The end itself is a valid position; only what lies beyond it is refused.
    if (size < 0 || static_cast<size_t>(size) > mData.size()) return false;
    mCurrent = static_cast<size_t>(size);
    return true;
}

void DataBuffer::_setData(std::vector<uint8_t> data) {
    mData = std::move(data);
    mCurrent = 0;
}

void DataBuffer::clear(bool bFreeBuffer) {
    mCurrent = 0;
    if (bFreeBuffer) {
        mData = {};
    } else {
        // Keeps the storage and its size but wipes the content; the other branch gives the memory
        // up.
        _setZero(0);
    }
}

void DataBuffer::_setZero(int startPos) {
    const auto start = static_cast<size_t>(std::max(startPos, 0));
    if (start < mData.size()) std::memset(mData.data() + start, 0, mData.size() - start);
}

void DataBuffer::_resize(int size) {
    mData.resize(static_cast<size_t>(std::max(size, 0)));
    // A shrunk buffer must not leave the cursor beyond its end.
    mCurrent = std::min(mCurrent, mData.size());
}

void DataBuffer::resizeTwoLength(int size) {
    // Doubles at least once, even when the size asked for already fits: 64 bytes become 128 for a
    // request of 10, and 256 for one of 200.
    Grow(static_cast<size_t>(std::max(size, 0)));
}

std::vector<uint8_t> DataBuffer::Grow(size_t size) {
    size_t capacity = std::max<size_t>(mData.size(), 1);
    do {
        capacity *= 2;
    } while (capacity < size);
    std::vector<uint8_t> larger(capacity);
    std::copy(mData.begin(), mData.end(), larger.begin());
    mData.swap(larger);
    // After the swap this is the old storage. The caller decides how long it lives, which write
    // depends on.
    return larger;
}

int DataBuffer::write(Bytes scr) {
    if (scr.empty()) return 0;
    std::vector<uint8_t> before;  // a buffer may be written into itself
    // The source may point into this buffer's old storage, so that is held until the copy is done.
    // Without growth the source and target may overlap, which memmove allows.
    if (scr.size() > Left()) before = Grow(mCurrent + scr.size());
    std::memmove(Append(scr.size()), scr.data(), scr.size());
    return static_cast<int>(scr.size());
}

int DataBuffer::write(Bytes scr, int len) {
    // A length out of range is cut to fit: a negative one writes nothing, one that is too large
    // writes the whole source.
    return write(scr.first(std::min(scr.size(), static_cast<size_t>(std::max(len, 0)))));
}

int DataBuffer::write(Bytes scr, int scrIndex, int len) {
    // Unlike the overload above, a range that doesn't fit isn't shortened; nothing is written and
    // the result is 0.
    if (len < 1 || scrIndex < 0 || static_cast<size_t>(scrIndex) + static_cast<size_t>(len) > scr.size())
        return 0;
    return write(scr.subspan(static_cast<size_t>(scrIndex), static_cast<size_t>(len)));
}

bool DataBuffer::writeString(std::string_view strVal) {
    std::string space;
    const std::string_view bytes = StaticDefine::Encode(strVal, space);
    // The encoded bytes are what the 16-bit count describes, so they are measured and not strVal.
    // Nothing has been written yet when this fails.
    if (bytes.size() > longestText) return false;
    write(static_cast<uint16_t>(bytes.size()));
    write(engine::AsBytes(bytes));
    return true;
}

bool DataBuffer::_writeString(std::string_view strValue) {
    std::string space;
    // No count goes before the text, so readString can't read it back; the reader has to know its
    // length some other way.
    write(engine::AsBytes(StaticDefine::Encode(strValue, space)));
    return true;
}

bool DataBuffer::writeData(const DataBuffer& scrData, int size) {
    // A size below 1 or above the source's stands for the whole source.
    if (size < 1 || size > scrData.size()) size = scrData.size();
    write(size);
    write(scrData.getData(), size);
    return true;
}

bool DataBuffer::writeStringArray(std::span<const std::string> scrArray) {
    const size_t start = mCurrent;
    write(static_cast<int32_t>(scrArray.size()));
    for (const std::string& text : scrArray) {
        if (writeString(text)) continue;
        // Takes back the count and the texts already written by moving the cursor; their bytes
        // stay in the storage until the next write covers them.
        mCurrent = start;
        return false;
    }
    return true;
}

template <class T>
bool DataBuffer::WriteArray(std::span<const T> values) {
    write(static_cast<int32_t>(values.size()));
    for (T value : values) write(value);
    return true;
}
// The template's body is in this source file, so other files can link only against the element
// types instantiated here.
template bool DataBuffer::WriteArray(std::span<const int32_t>);
template bool DataBuffer::WriteArray(std::span<const uint32_t>);

std::optional<std::vector<uint8_t>> DataBuffer::readBytes(uint32_t size) {
    const uint8_t* place = Take(size);
    if (!place) return std::nullopt;
    return std::vector<uint8_t>(place, place + size);
}

bool DataBuffer::readString(std::string& dest) {
    // Emptied first, so a failed read leaves no old text behind.
    dest.clear();
    uint16_t count;
    if (!read(count)) return false;
    const uint8_t* place = Take(count);
    if (!place) return false;
    dest = StaticDefine::GetString({place, count});
    return true;
}

bool DataBuffer::read(DataBuffer& destBuffer, int readSize, int destBeginPos) {
    // Checked before the destination grows, so a read that asks for too much leaves it unchanged.
    if (readSize < 0 || destBeginPos < 0 || static_cast<size_t>(readSize) > Left()) return false;
    const size_t end = static_cast<size_t>(destBeginPos) + static_cast<size_t>(readSize);
    // Has to come before getData(), since resizing can move the storage that the span points to.
    // The destination's own cursor doesn't move.
    if (destBuffer.mData.size() < end) destBuffer.mData.resize(end);
    return read(destBuffer.getData().subspan(static_cast<size_t>(destBeginPos)), readSize);
}

bool DataBuffer::read(std::span<uint8_t> destBuffer, int readSize) {
    if (readSize < 0 || destBuffer.size() < static_cast<size_t>(readSize)) return false;
    const uint8_t* place = Take(static_cast<size_t>(readSize));
    if (place && readSize > 0) std::memmove(destBuffer.data(), place, static_cast<size_t>(readSize));
    return place != nullptr;
}

int DataBuffer::readData(DataBuffer& destBuffer) {
    int32_t count;
    // A count below 1 is returned as it is and copies nothing; a positive one whose bytes aren't
    // all there gives 0.
    if (!read(count) || count < 1) return count;
    return read(destBuffer, count, 0) ? count : 0;
}

// An element takes at least one byte, so a larger count can't be true and nothing is set aside for it.
std::optional<size_t> DataBuffer::ReadCount() {
    int32_t count;
    if (!read(count) || count < 0 || static_cast<size_t>(count) > Left()) return std::nullopt;
    return static_cast<size_t>(count);
}

bool DataBuffer::readStringArray(std::vector<std::string>& resultArray) {
    resultArray.clear();
    const std::optional<size_t> count = ReadCount();
    if (!count) return false;
    resultArray.resize(*count);
    for (std::string& text : resultArray) {
        // On failure the vector keeps its full size, with the texts read so far in front and empty
        // ones behind.
        if (!readString(text)) return false;
    }
    return true;
}

template <class T>
bool DataBuffer::ReadArray(std::vector<T>& values) {
    values.clear();
    const std::optional<size_t> count = ReadCount();
    if (!count) return false;
    values.resize(*count);
    for (T& value : values) {
        // ReadCount allows for one byte per element, but these take four: with 8 bytes left a
        // count of 5 passes there, and the third read fails here.
        if (!read(value)) return false;
    }
    return true;
}
template bool DataBuffer::ReadArray(std::vector<int32_t>&);
template bool DataBuffer::ReadArray(std::vector<uint32_t>&);
