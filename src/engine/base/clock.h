#pragma once
// Clocks that run on during a frame, for measuring and for dates. The frame's own times: time.h. Any thread.

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

class Stopwatch {
  public:
    void Restart() { start_ = std::chrono::steady_clock::now(); }
    double Seconds() const {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count();
    }

  private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

// The wall clock, which a user or the network may set, since the begin of 1970 in UTC.
int64_t UtcTicks();  // of 100 ns
int64_t UtcSeconds();

// Dates in forms such as "yyyy-MM-dd HH:mm:ss": yyyy year, MM month, dd day, HH and hh hour by the 24 and the
// 12-hour clock, mm minute, ss second. Anything else stands for itself.
std::string LocalDateText(std::string_view form, int64_t utcSeconds = UtcSeconds());
std::string UtcDateText(std::string_view form, int64_t utcSeconds = UtcSeconds());

}  // namespace engine
