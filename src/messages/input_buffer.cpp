/*
 * Appends received bytes to the ring, enlarging it first when they would leave too little space.
 */
#include "messages/input_buffer.h"

int InputBuffer::write(std::span<const uint8_t> buf, int len) {
    if (len <= 0 || buf.size() < static_cast<size_t>(len)) return 0;
    const int free = Size() - DataSize();
    if (len >= free - 1 && !Resize(len - free + 2)) return 0;
    Append(buf.first(static_cast<size_t>(len)));
    return len;
}
