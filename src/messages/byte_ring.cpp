/*
 * Copies bytes in and out of a ring in at most two pieces, one up to the end of the storage and
 * one from its start. Readers Peek and then Skip what they have used; Append trusts its caller to
 * have made room, with Resize if need be.
 */
#include "messages/byte_ring.h"

#include <algorithm>
#include <cstring>

#include "core/log.h"

bool ByteRing::Peek(std::span<uint8_t> resultData, int indexPosition, int getDataSize) const {
    if (getDataSize <= 0) return true;
    if (indexPosition < 0 || getDataSize > DataSize()) return false;
    if (resultData.size() < static_cast<size_t>(indexPosition) + static_cast<size_t>(getDataSize))
        return false;
    uint8_t* to = resultData.data() + indexPosition;
    // With a capacity of 8, the head at 6 and 5 bytes wanted, 2 come from the end and 3 from the
    // start.
    const int first = std::min(getDataSize, Size() - m_Head);
    std::memcpy(to, mData.data() + m_Head, static_cast<size_t>(first));
    std::memcpy(to + first, mData.data(), static_cast<size_t>(getDataSize - first));
    return true;
}

bool ByteRing::Skip(int len) {
    if (len <= 0) return true;
    if (len > DataSize()) return false;
    m_Head += len;
    if (m_Head >= Size()) m_Head -= Size();
    return true;
}

bool ByteRing::Resize(int size) {
    if (size <= 0) return true;
    // Summed in 64 bits, so a large request can't overflow before it is compared with the limit.
    const int64_t wanted = int64_t{Size()} + size;
    if (wanted > MAX_DATA_BUFFER_SIZE) {
        LOG::log(
            engine::Format(" *** XXX WARN: resize send buffer over max size.(1024*512) >>> {0}", wanted));
        return false;
    }
    std::vector<uint8_t> larger(static_cast<size_t>(wanted));
    const int held = DataSize();
    // Peek lays the bytes out in order from index 0, which is why the head becomes 0 and the tail
    // the number held.
    Peek(larger, 0, held);
    mData = std::move(larger);
    m_Head = 0;
    m_Tail = held;
    return true;
}

void ByteRing::Append(std::span<const uint8_t> bytes) {
    const size_t first = std::min(bytes.size(), mData.size() - static_cast<size_t>(m_Tail));
    std::copy_n(bytes.begin(), first, mData.begin() + m_Tail);
    std::copy(bytes.begin() + static_cast<std::ptrdiff_t>(first), bytes.end(), mData.begin());
    // The remainder takes a tail that reaches the end back to 0. Filling the last free byte would
    // put it on the head, and the ring would count as empty.
    m_Tail = static_cast<int>((static_cast<size_t>(m_Tail) + bytes.size()) % mData.size());
}
