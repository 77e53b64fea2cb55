#pragma once
// Real numbers as whole ones, for values that come from anywhere.

#include <cmath>
#include <cstdint>
#include <limits>

// Toward zero; what the type can't hold becomes its nearest end, and no number becomes 0.
template <class T>
T Truncate(double value) {
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
    if (value >= static_cast<double>(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
    return static_cast<T>(value);
}

// A negative number becomes its two's complement, as with whole numbers.
inline uint64_t TruncateToUInt64(double value) {
    return value < 0 ? static_cast<uint64_t>(Truncate<int64_t>(value)) : Truncate<uint64_t>(value);
}
