/*
 * Splits a stream of bytes into frames without copying payloads: Next moves an offset over the
 * bytes held, and TakeAll drops what lies before it and appends what is new.
 */
#include "net/frame_cutter.h"

#include "engine/base/bytes.h"

namespace TarnGame {

FrameCutter::Result FrameCutter::Next(Frame& frame) {
    const std::span<const uint8_t> left(bytes_.data() + begin_, bytes_.size() - begin_);
    if (left.size() < 4) return Result::Incomplete;
    frame.id = engine::GetLittle<uint16_t>(left.data());
    const size_t total = engine::GetLittle<uint16_t>(left.data() + 2);
    // An answer has 6 bytes before its payload, so with id 0 a total of 6 gives an empty payload
    // and 5 is Broken.
    const size_t head = frame.id ? 4 : 6;
    if (total < head) return Result::Broken;
    if (left.size() < total) return Result::Incomplete;
    if (!frame.id) frame.serial = engine::GetLittle<uint16_t>(left.data() + 4);
    frame.payload = left.subspan(head, total - head);
    begin_ += total;
    return Result::Cut;
}

// Only behind a frame that is cut off do the bytes have to be copied.
void FrameCutter::TakeAll(std::vector<uint8_t>& received) {
    bytes_.erase(bytes_.begin(), bytes_.begin() + static_cast<std::ptrdiff_t>(begin_));
    begin_ = 0;
    if (bytes_.empty()) {
        // The swap hands the old storage back to the caller for its next bytes.
        bytes_.swap(received);
    } else {
        bytes_.insert(bytes_.end(), received.begin(), received.end());
    }
    received.clear();
}

}  // namespace TarnGame
