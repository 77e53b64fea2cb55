#pragma once
// A ring of bytes that grows when it is full, up to 512 KiB. What the connections receive and send waits in
// one. One byte always stays free, so that a full ring differs from an empty one. It doesn't lock.

#include <cstdint>
#include <span>
#include <vector>

class ByteRing {
  public:
    static constexpr int MAX_DATA_BUFFER_SIZE = 512 * 1024;  // the largest capacity

    explicit ByteRing(int initSize) : mData(static_cast<size_t>(initSize)) {}

    int Size() const { return static_cast<int>(mData.size()); }  // its capacity
    int DataSize() const { return m_Tail >= m_Head ? m_Tail - m_Head : m_Tail - m_Head + Size(); }
    bool empty() const { return m_Head == m_Tail; }
    void Clear() { m_Head = m_Tail = 0; }

    // Copies the oldest bytes and keeps them, or drops them. False when there are fewer.
    bool Peek(std::span<uint8_t> resultData, int indexPosition, int getDataSize) const;
    bool Skip(int len);

    // Adds to the capacity. False, with a log line, when it would pass the limit.
    bool Resize(int size);

  protected:
    void Append(std::span<const uint8_t> bytes);  // there must be room

    int m_Head = 0;  // the oldest byte
    int m_Tail = 0;  // where the next one goes
    std::vector<uint8_t> mData;
};
