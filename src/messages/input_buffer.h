#pragma once
// Received bytes that have not been cut into frames yet.

#include "messages/byte_ring.h"

class InputBuffer : public ByteRing {
  public:
    using ByteRing::ByteRing;

    // Appends the first `len` bytes of `buf`, all or none, and gives how many that were.
    int write(std::span<const uint8_t> buf, int len);
    // How many bytes `write` would still take.
    int Room() const { return MAX_DATA_BUFFER_SIZE - 2 - DataSize(); }
};
