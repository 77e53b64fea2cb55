#pragma once
// What the microphone hears, over SDL. Main thread; it listens in the background from its making to its end.

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

class Microphone {
  public:
    static constexpr int rate = 16000;  // samples a second, one channel

    static std::unique_ptr<Microphone> Open();  // none without a device, or when the player doesn't allow it
    ~Microphone();
    Microphone(const Microphone&) = delete;

    std::vector<int16_t> Read();  // what has come since the last time

  private:
    explicit Microphone(uint32_t device) : device_(device) {}
    uint32_t device_;
};

}  // namespace engine
