/*
 * Scales the generator's raw bits by plain arithmetic, since the standard distributions may differ
 * between libraries.
 */
#include "engine/base/random.h"

namespace engine {

Random& Random::Get() {
    static Random random(std::random_device{}());
    return random;
}

float Random::Range(float from, float to) {
    constexpr uint64_t most = (1ull << 53) - 1;
    const double part = static_cast<double>(bits_() >> 11) / static_cast<double>(most);
    return static_cast<float>(from + (static_cast<double>(to) - from) * part);
}

int Random::Range(int from, int end) {
    if (end <= from) return from;
    const auto count = static_cast<uint64_t>(static_cast<int64_t>(end) - from);
    // Both factors are below 2^32, so the product fits. For 0 to 6, upper bits of 0x80000000 give
    // 3.
    return static_cast<int>(from + static_cast<int64_t>((bits_() >> 32) * count >> 32));
}

}  // namespace engine
