#include "net/frame_cutter.h"

#include <algorithm>

#include "engine/base/bytes.h"
#include "messages/byte_ring.h"

namespace TarnGame {

FrameCutter::Result FrameCutter::Next(Frame& frame) {
    const std::span<const uint8_t> left(bytes_.data() + begin_, end_ - begin_);
    if (left.size() < 4) return Result::Incomplete;
    frame.id = engine::GetLittle<uint16_t>(left.data());
    const size_t total = engine::GetLittle<uint16_t>(left.data() + 2);
    const size_t head = frame.id ? 4 : 6;
    if (total < head) return Result::Broken;
    if (left.size() < total) return Result::Incomplete;
    if (!frame.id) frame.serial = engine::GetLittle<uint16_t>(left.data() + 4);
    frame.payload = left.subspan(head, total - head);
    begin_ += total;
    return Result::Cut;
}

void FrameCutter::TakeAll(ByteRing& ring) {
    std::copy(bytes_.begin() + static_cast<std::ptrdiff_t>(begin_),
              bytes_.begin() + static_cast<std::ptrdiff_t>(end_), bytes_.begin());
    end_ -= begin_;
    begin_ = 0;
    const int more = ring.DataSize();
    const size_t wanted = end_ + static_cast<size_t>(more);
    if (bytes_.size() < wanted) bytes_.resize(wanted);
    ring.Peek(bytes_, static_cast<int>(end_), more);
    ring.Skip(more);
    end_ = wanted;
}

}  // namespace TarnGame
