#pragma once
// Numbers from and to text, as all conversions of records and tables do it: decimal, with an optional sign
// and blanks around it, whatever the process's locale.

#include <charconv>
#include <cmath>
#include <limits>
#include <optional>
#include <string_view>

// None when the text is no such number or the type can't hold it.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    const size_t first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return std::nullopt;
    text = text.substr(first, text.find_last_not_of(blanks) - first + 1);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);

    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    if constexpr (std::is_floating_point_v<T>) {
        if (!std::isfinite(value)) return std::nullopt;
    }
    return value;
}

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
