#pragma once
// The serialisation buffer of the message framework: a growing byte array with one cursor for writing and
// reading. It fixes how every value of records, tables, events and event-protocol frames stands in bytes,
// least significant byte first.
//
// There is no separate count of valid bytes: size() is the capacity, tell() after writing from 0 is what was
// written, and reading stops only at the capacity. Who reuses a buffer for shorter contents clears the rest
// with _setZero. Writing grows the storage; a read that runs short fails, gives 0, false or nothing and
// leaves the cursor, so a reader may read on and look at the results once at the end.

#include <concepts>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/bytes.h"
#include "messages/records/data.h"

class DataRecord;
class FieldIndex;
class NiceTable;

// The numbers that have a form in bytes. Nothing is converted on the way, so the variable's type decides how
// many bytes are written or read.
template <class T>
concept BufferNumber = std::same_as<T, uint8_t> || std::same_as<T, bool> || std::same_as<T, int16_t> ||
    std::same_as<T, uint16_t> || std::same_as<T, int32_t> || std::same_as<T, uint32_t> ||
    std::same_as<T, uint64_t> || std::same_as<T, float> || std::same_as<T, double>;

class DataBuffer : public DataObject {
  public:
    using Bytes = std::span<const uint8_t>;

    DataBuffer() : DataBuffer(8) {}
    explicit DataBuffer(int initSize);  // below 1: 64 bytes; above 160 MiB: refused, without storage

    FIELD_TYPE FieldType() const override { return FIELD_DATA; }
    std::string_view TypeName() const override { return "DataBuffer"; }
    std::string ToString() const override;

    // A whole table, and a row's cells without anything before them.
    virtual bool saveTable(const NiceTable& table);
    virtual bool saveRecord(const DataRecord& record);
    virtual std::shared_ptr<NiceTable> restoreTable(const std::shared_ptr<FieldIndex>& field);
    virtual std::shared_ptr<DataRecord> restoreRecord(NiceTable& table);  // and adds the row to the table

    int size() const { return static_cast<int>(mData.size()); }
    int tell() const { return static_cast<int>(mCurrent); }
    bool seek(int size);
    bool end() const { return mCurrent == mData.size(); }
    size_t Left() const { return mData.size() - mCurrent; }  // bytes from the cursor to the capacity
    std::span<uint8_t> getData() { return mData; }  // the storage itself, all of it; moves when it grows
    Bytes getData() const { return mData; }
    void _setData(std::vector<uint8_t> data);
    void clear(bool bFreeBuffer);
    void _setZero(int startPos);
    void _resize(int size);  // to exactly that many bytes
    void resizeTwoLength(int size);

    template <BufferNumber T>
    void write(T value) {
        engine::PutLittle(Append(sizeof value), value);
    }
    int write(Bytes scr);
    int write(Bytes scr, int len);
    int write(Bytes scr, int scrIndex, int len);
    virtual bool writeOne(std::string_view strVal) { return writeString(strVal); }
    virtual bool writeString(std::string_view strVal);  // at most 65,535 bytes, else nothing is written
    bool _writeString(std::string_view strValue);       // without its length
    bool writeData(const DataBuffer& scrData, int size);
    bool writeStringArray(std::span<const std::string> scrArray);  // nothing, when one of them is too long
    bool writeIntArray(std::span<const int32_t> scrArray) { return WriteArray(scrArray); }
    bool writeUintArray(std::span<const uint32_t> scrArray) { return WriteArray(scrArray); }

    template <BufferNumber T>
    bool read(T& value) {
        const uint8_t* place = Take(sizeof value);
        if constexpr (std::same_as<T, bool>) {
            value = place && *place != 0;
        } else {
            value = place ? engine::GetLittle<T>(place) : T();
        }
        return place != nullptr;
    }
    bool read(std::string& dest) { return readString(dest); }
    std::optional<std::vector<uint8_t>> readBytes(uint32_t size);
    virtual bool readOne(std::string& dest) { return readString(dest); }
    virtual bool readString(std::string& dest);
    // Into the other's storage, which grows when it has to; its cursor stays.
    bool read(DataBuffer& destBuffer, int readSize, int destBeginPos);
    bool read(std::span<uint8_t> destBuffer, int readSize);
    int readData(DataBuffer& destBuffer);  // the count that stood there; 0 when its bytes are missing
    bool readStringArray(std::vector<std::string>& resultArray);
    bool readIntArray(std::vector<int32_t>& resultArray) { return ReadArray(resultArray); }
    bool readUintArray(std::vector<uint32_t>& resultArray) { return ReadArray(resultArray); }

    // Stands for one value inside another while it is written or read. Input may nest as deep as it likes,
    // the stack may not: past 64 levels it tests false, and the value fails.
    class Nesting {
      public:
        explicit Nesting(DataBuffer& buffer) : depth_(buffer.depth_), isAllowed_(buffer.TakeObject()) {
            ++depth_;
        }
        ~Nesting() { --depth_; }
        Nesting(const Nesting&) = delete;
        explicit operator bool() const { return depth_ <= 64 && isAllowed_; }

      private:
        int& depth_;
        const bool isAllowed_;
    };

    // Rows, records and tables may take a hundred times the memory of their bytes. Whoever reads what a peer has sent
    // sets how many of them it may hold; then the next one fails.
    void LimitObjects(size_t most) { objectsLeft_ = most; }
    bool TakeObject() { return objectsLeft_ > 0 && objectsLeft_-- > 0; }

  private:
    uint8_t* Append(size_t count) {
        if (count > Left()) Grow(mCurrent + count);
        mCurrent += count;
        return mData.data() + mCurrent - count;
    }
    const uint8_t* Take(size_t count) {  // null when fewer are left
        if (count > Left()) return nullptr;
        mCurrent += count;
        return mData.data() + mCurrent - count;
    }
    std::vector<uint8_t> Grow(size_t size);  // gives the storage from before
    std::optional<size_t> ReadCount();
    template <class T>
    bool WriteArray(std::span<const T> values);
    template <class T>
    bool ReadArray(std::vector<T>& values);

    std::vector<uint8_t> mData;
    size_t mCurrent = 0;
    int depth_ = 0;
    size_t objectsLeft_ = SIZE_MAX;
};
