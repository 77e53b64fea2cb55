#pragma once
// Cuts the bytes of the game server into frames. A frame is, least significant byte first, 16 bits of message
// id, 16 bits of total length, and the payload. Id 0 marks an answer; then the 16-bit serial of its request
// follows the length.

#include <cstdint>
#include <span>
#include <vector>

namespace TarnGame {

struct Frame {
    int id = 0;
    uint16_t serial = 0;               // of an answer
    std::span<const uint8_t> payload;  // lasts until more is taken
};

class FrameCutter {
  public:
    enum class Result { Cut, Incomplete, Broken };

    // After a broken frame nothing tells where the next one begins.
    Result Next(Frame& frame);
    void TakeAll(std::vector<uint8_t>& received);  // which is empty then
    void Clear() { begin_ = bytes_.size(); }

  private:
    std::vector<uint8_t> bytes_;
    size_t begin_ = 0;  // of what is left
};

}  // namespace TarnGame
