/*
 * Writes and reads protocol values in one growing byte vector and keeps a pool of writing buffers
 * for reuse. Writers get their room from Append and readers their bytes from Take; these two check
 * the mode and the bounds and move the position, so the typed methods needn't. The position never
 * passes the length while reading, but Seek may put it beyond while writing. The written count
 * starts again at 0 when a buffer leaves the pool, whereas the length stays, so the written count
 * is never above the length.
 */
#include "messages/byte_buffer.h"

#include <cstring>
#include <limits>
#include <stdexcept>

#include "core/log.h"

namespace Velder {

namespace {

constexpr size_t mostPooled = 2000;  // the pool refuses a buffer once it holds more than this
constexpr size_t longestFrame = 65535;
constexpr size_t smallestGrowth = 256;
constexpr size_t largest = 16 << 20;  // far above any message; a slip of a script's may not fill the memory

[[noreturn]] void Fail(std::string_view format, int64_t a = 0, int64_t b = 0) {
    throw std::runtime_error(engine::Format(format, a, b));
}

void RefuseAbove(int64_t size) {
    if (size > int64_t{largest}) Fail("a buffer of {0} bytes, where {1} are the most", size, largest);
}

template <class Bits, class T>
Bits Reversed(T value) {
    static_assert(sizeof(Bits) == sizeof(T));
    // Turns the bytes round and carries them as the other type. 1.0f is 0x3F800000, which becomes
    // 0x0000803F; written least significant byte first, that gives 3F 80 00 00. Reading applies
    // the same reversal again.
    auto bytes = std::bit_cast<std::array<uint8_t, sizeof(T)>>(value);
    std::reverse(bytes.begin(), bytes.end());
    return std::bit_cast<Bits>(bytes);
}

}  // namespace

std::vector<std::shared_ptr<ByteBuffer>> ByteBuffer::msFreeBufferList;

ByteBuffer::ByteBuffer(std::string_view data)
    : storage_(data.begin(), data.end()),
      length_(data.size()),
      written_(data.size()),
      mode_(Mode::Read),
      fixed_(true) {}

ByteBuffer::ByteBuffer(int size, bool bRead) : mode_(bRead ? Mode::Read : Mode::Write) {
    if (size < 0) Fail("ByteBuffer of {0} bytes", size);
    RefuseAbove(size);
    // Only the capacity is set; the length stays 0, so a reading buffer made here has nothing to
    // read until Present or a new length.
    storage_.resize(static_cast<size_t>(size));
}

std::shared_ptr<ByteBuffer> ByteBuffer::GetOrNew() {
    if (msFreeBufferList.empty()) return std::make_shared<ByteBuffer>();
    std::shared_ptr<ByteBuffer> buffer = std::move(msFreeBufferList.back());
    msFreeBufferList.pop_back();
    buffer->position_ = 0;
    buffer->written_ = 0;
    buffer->isPooled_ = false;
    return buffer;
}

// A pool that already holds 2,000 buffers still takes one more; with 2,001 in it, the next buffer
// is closed instead, and whoever still holds that one gets an error on writing to it.
void ByteBuffer::PushFree(std::shared_ptr<ByteBuffer> buf) {
    if (!buf || buf->mode_ != Mode::Write) return;  // whoever takes it from the pool wants to write
    if (buf->isPooled_) return;                     // or two would write into it
    if (msFreeBufferList.size() <= mostPooled) {
        buf->isPooled_ = true;
        msFreeBufferList.push_back(std::move(buf));
        return;
    }
    buf->Close();
    LOG::logError("ByteBuffer.PushFree free buffer count more then 2000");
}

void ByteBuffer::InitSize(int size) {
    // Stands outside the try, so a size above the limit throws to the caller, while the failures
    // below are only logged and leave the buffer as it was.
    RefuseAbove(size);
    try {
        if (mode_ == Mode::Closed) Fail("the buffer is closed");
        if (fixed_ && static_cast<size_t>(size) != storage_.size()) Fail("the buffer can't grow");
        if (size < Length()) Fail("the capacity can't be below the length, {0}", Length());
        storage_.resize(static_cast<size_t>(size));
    } catch (const std::exception& error) {
        LogMgr::LogErrorFormat("size={0} -> {1}", size, error.what());
    }
}

void ByteBuffer::SetLength(uint32_t len) {
    Resize(len);
}

void ByteBuffer::InitClear(int len) {
    RefuseAbove(len);
    try {
        Resize(len);
        position_ = 0;
    } catch (const std::exception& error) {
        LogMgr::LogErrorFormat("{0} -> {1}", len, error.what());
    }
}

void ByteBuffer::Present(std::span<const uint8_t> payload) {
    if (mode_ != Mode::Read) Fail("the buffer doesn't read");
    // The storage only grows here and is kept for the next payload. Reading stops at length_, so
    // older bytes behind a shorter payload are out of reach.
    if (payload.size() > storage_.size()) storage_.resize(payload.size());
    std::copy(payload.begin(), payload.end(), storage_.begin());
    length_ = payload.size();
    position_ = 0;
}

void ByteBuffer::Resize(int64_t length) {
    if (mode_ == Mode::Closed) Fail("the buffer is closed");
    if (length < 0) Fail("a length of {0} bytes", length);
    RefuseAbove(length);
    const auto wanted = static_cast<size_t>(length);
    if (wanted > storage_.size()) {
        if (fixed_) Fail("the buffer can't grow");
        storage_.resize(wanted);
    }
    // The storage may still hold bytes from before an earlier shortening, so what the length newly
    // covers is set to zero.
    if (wanted > length_) std::fill(storage_.begin() + length_, storage_.begin() + wanted, 0);
    length_ = written_ = wanted;
    // Take subtracts the position from the length without a sign; a position left beyond the
    // length would make that difference huge.
    position_ = std::min(position_, length_);
}

bool ByteBuffer::Seek(uint32_t pos) {
    // A position past the end is allowed, and the gap is dealt with by the next Append. The upper
    // bound keeps dataSize(), which is an int, from turning negative.
    if (mode_ != Mode::Write || pos > std::numeric_limits<int32_t>::max()) return false;
    position_ = pos;
    return true;
}

void ByteBuffer::Close() {
    storage_ = {};
    length_ = position_ = written_ = 0;
    mode_ = Mode::Closed;
}

uint8_t* ByteBuffer::Append(size_t count) {
    if (mode_ != Mode::Write) Fail(mode_ == Mode::Read ? "the buffer only reads" : "the buffer is closed");
    const size_t end = position_ + count;
    // Checked before anything changes, so a refused write leaves position, length and storage
    // alone.
    RefuseAbove(static_cast<int64_t>(end));
    // Grows to the largest of what is needed, twice the capacity and 256. An empty buffer given 4
    // bytes gets 256; 300 bytes in all then make it 512. Growing moves the storage, so a pointer
    // returned earlier no longer holds.
    if (end > storage_.size()) storage_.resize(std::max({end, storage_.size() * 2, smallestGrowth}));
    if (position_ > length_) std::fill(storage_.begin() + length_, storage_.begin() + position_, 0);
    uint8_t* place = storage_.data() + position_;
    position_ = end;
    // After a Seek back, overwriting earlier bytes must not shorten the buffer, hence the maximum.
    length_ = std::max(length_, end);
    written_ = std::max(written_, end);
    return place;
}

std::string_view ByteBuffer::Take(size_t count) {
    if (mode_ != Mode::Read) Fail(mode_ == Mode::Write ? "the buffer only writes" : "the buffer is closed");
    // Compares with what is left instead of adding to the position, so a huge count can't
    // overflow. A failed read doesn't move the position.
    if (count > length_ - position_) Fail("{0} bytes to read, {1} left", count, length_ - position_);
    position_ += count;
    return View(position_ - count, position_);
}

void ByteBuffer::WriteRaw(std::string_view bytes) {
    if (!bytes.empty()) std::memcpy(Append(bytes.size()), bytes.data(), bytes.size());
}

void ByteBuffer::WriteFloat(float v) {
    WriteNumber(Reversed<uint32_t>(v));
}

void ByteBuffer::WriteDouble(double v) {
    WriteNumber(Reversed<uint64_t>(v));
}

float ByteBuffer::ReadFloat() {
    return Reversed<float>(ReadNumber<uint32_t>());
}

double ByteBuffer::ReadDouble() {
    return Reversed<double>(ReadNumber<uint64_t>());
}

void ByteBuffer::WriteString(std::string_view v) {
    // A count cut to 16 bits would make the reader take the rest for other values.
    if (v.size() > std::numeric_limits<uint16_t>::max()) Fail("a text of {0} bytes", v.size());
    WriteShort(static_cast<uint16_t>(v.size()));
    WriteRaw(v);
}

void ByteBuffer::WriteBytes(std::string_view v) {
    // The count takes four bytes, unlike the two of WriteString: "abc" becomes 03 00 00 00 61 62
    // 63.
    WriteInt(static_cast<int32_t>(v.size()));
    WriteRaw(v);
}

std::string_view ByteBuffer::ReadBytes() {
    const int32_t count = ReadInt();
    // Cast to size_t, a negative count would become an enormous one. The four bytes of the count
    // are already consumed when this throws.
    if (count < 0) Fail("{0} bytes to read", count);
    return Take(static_cast<size_t>(count));
}

std::string_view ByteBuffer::ReadRawBuffer() {
    return Take(length_ - position_);
}

void ByteBuffer::WriteRawProto(uint16_t msgId, std::string_view bytes) {
    WriteFrame(msgId, {}, bytes);
}

void ByteBuffer::WriteRequestMsg(uint16_t msgID, std::string_view msgData, uint64_t msgIndex) {
    // Only the low 16 bits of the index travel, so 65537 is sent as 1.
    WriteFrame(msgID, static_cast<uint16_t>(msgIndex), msgData);
}

void ByteBuffer::WriteFrame(uint16_t msgId, std::optional<uint16_t> serial, std::string_view payload) {
    // The length field counts the head too: 10 bytes of payload with a serial give 16. The most
    // that fits is 65,529 bytes with a serial and 65,531 without.
    const size_t head = serial ? 6 : 4, length = head + payload.size();
    if (length > longestFrame) {
        LOG::logError(engine::Format("MSG data size over 65535 >{0}", msgId));
        return;
    }
    // One Append for the whole frame, after the length check, so a frame is never left half
    // written.
    uint8_t* frame = Append(length);
    engine::PutLittle(frame, msgId);
    engine::PutLittle(frame + 2, static_cast<uint16_t>(length));
    if (serial) engine::PutLittle(frame + 4, *serial);
    if (!payload.empty()) std::memcpy(frame + head, payload.data(), payload.size());
}

void ByteBuffer::WriteProtoString(uint16_t msgId, std::string_view v) {
    WriteShort(msgId);
    WriteRaw(v);
}

}  // namespace Velder
