#pragma once
// Random numbers for looks and sounds, not for secrets. The game shares one generator, on the main thread;
// seeded alike, it gives the same numbers on every machine.

#include <cstdint>
#include <random>

namespace engine {

class Random {
  public:
    explicit Random(uint64_t seed) : bits_(seed) {}

    static Random& Get();  // the game's own, different in each run until it is seeded
    void Seed(uint64_t seed) { bits_.seed(seed); }

    float Range(float from, float to);  // both ends included
    int Range(int from, int end);       // `end` excluded; `from` when there is nothing between
    float Value() { return Range(0.0f, 1.0f); }

  private:
    std::mt19937_64 bits_;
};

}  // namespace engine
