#pragma once
// The byte buffer of the game-server protocol. The scripts write each outgoing frame into one, from
// GetOrNew(), and hand it over to the socket client, which takes the bytes and gives the buffer back to the
// pool with PushFree; a received payload reaches them in one that reads.
//
// Integers travel least significant byte first, floating-point numbers the other way round. A buffer either
// writes or reads. What can't be done (reading past the end, writing into a reading buffer, using a closed
// one) throws std::runtime_error, which the scripts see as a script error. Texts and bytes that are read are
// views into the buffer: they last until it is changed. One thread uses a buffer at a time; the pool is the
// main thread's.

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/bytes.h"

namespace Velder {

class ByteBuffer {
  public:
    ByteBuffer() : ByteBuffer(0, false) {}
    explicit ByteBuffer(std::string_view data);  // reads exactly these bytes, of which it keeps a copy
    ByteBuffer(int size, bool bRead);            // empty, with room for `size` bytes, and grows

    // A pooled buffer keeps its old bytes and Length(); what counts of it is dataSize() or Written().
    static std::shared_ptr<ByteBuffer> GetOrNew();
    static void PushFree(std::shared_ptr<ByteBuffer> buf);

    int Size() const { return static_cast<int>(storage_.size()); }  // its capacity
    void InitSize(int size);
    int64_t Length() const { return static_cast<int64_t>(length_); }
    void SetLength(uint32_t len);
    void InitClear(int len);                         // Length() becomes `len` and the position 0
    void Present(std::span<const uint8_t> payload);  // only while reading: these bytes, from the first
    int dataSize() const { return static_cast<int>(position_); }
    bool Seek(uint32_t pos);                             // only while writing
    std::span<uint8_t> GetBuffer() { return storage_; }  // all of its storage, not only Length() bytes
    std::string ToBytes() const { return std::string(View(0, length_)); }
    void Flush() {}
    void Close();

    // What was written since the buffer was made or taken from the pool; all of one that was made over bytes.
    std::string_view Written() const { return View(0, written_); }

    void WriteByte(uint8_t v) { WriteNumber(v); }
    void WriteShort(uint16_t v) { WriteNumber(v); }
    void WriteInt(int32_t v) { WriteNumber(v); }
    void WriteLong(int64_t v) { WriteNumber(v); }
    void WriteFloat(float v);
    void WriteDouble(double v);
    void WriteString(std::string_view v);  // at most 65,535 bytes
    void WriteBytes(std::string_view v);
    void WriteBuffer(std::string_view v) { WriteBytes(v); }

    uint8_t ReadByte() { return ReadNumber<uint8_t>(); }
    uint16_t ReadShort() { return ReadNumber<uint16_t>(); }
    int32_t ReadInt() { return ReadNumber<int32_t>(); }
    int64_t ReadLong() { return ReadNumber<int64_t>(); }
    float ReadFloat();
    double ReadDouble();
    std::string_view ReadString() { return Take(ReadShort()); }
    std::string_view ReadBytes();
    std::string_view ReadBuffer() { return ReadBytes(); }
    std::string_view ReadRawBuffer();  // everything that is left

    // Whole frames. One that is too long for its 16-bit length is reported and not written.
    void WriteRawProto(uint16_t msgId, std::string_view bytes);
    void WriteEmptyProto(uint16_t msgId) { WriteRawProto(msgId, {}); }
    void WriteRequestMsg(uint16_t msgID, std::string_view msgData, uint64_t msgIndex);
    void WriteProtoString(uint16_t msgId, std::string_view v);  // without a length: the body of SendMessage

  private:
    enum class Mode : uint8_t { Write, Read, Closed };

    std::string_view View(size_t from, size_t to) const {
        return {reinterpret_cast<const char*>(storage_.data()) + from, to - from};
    }
    void Resize(int64_t length);
    uint8_t* Append(size_t count);        // room for that many bytes at the position, which moves on
    std::string_view Take(size_t count);  // the next bytes to read
    void WriteRaw(std::string_view bytes);
    void WriteFrame(uint16_t msgId, std::optional<uint16_t> serial, std::string_view payload);
    template <class T>
    void WriteNumber(T v) {
        engine::PutLittle(Append(sizeof v), v);
    }
    template <class T>
    T ReadNumber() {
        return engine::GetLittle<T>(Take(sizeof(T)).data());
    }

    std::vector<uint8_t> storage_;
    size_t length_ = 0;
    size_t position_ = 0;
    size_t written_ = 0;
    Mode mode_ = Mode::Write;
    bool fixed_ = false;  // made over given bytes: can't grow
    bool isPooled_ = false;

    static std::vector<std::shared_ptr<ByteBuffer>> msFreeBufferList;
};

}  // namespace Velder
