#pragma once
// The wall clock as a test sets it, in the whole test program. The clocks that measure go on as they are.

#include <atomic>
#include <cstdint>

struct WallClock {
    explicit WallClock(int64_t seconds) { shift = seconds; }  // from the right time
    ~WallClock() { shift = 0; }
    static inline std::atomic<int64_t> shift = 0;
};
