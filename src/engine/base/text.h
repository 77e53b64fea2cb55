#pragma once
// Small services on texts. All of our text is UTF-8; only text widgets and the word filter count in UTF-16
// units. Case and numbers follow no locale, and letters beyond ASCII keep their case. Other encodings:
// text_encoding.h.

#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

// The character at `at`, which moves behind it. Bytes that form no character read as U+FFFD.
char32_t ReadCharacter(std::string_view utf8, size_t& at);
void AppendCharacter(std::string& utf8, char32_t character);

std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);  // half a pair becomes U+FFFD
size_t CountUtf16(std::string_view utf8);

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

// The views refer to the text that was given.
std::string_view Trim(std::string_view text);                                // blanks, tabs and line ends
std::vector<std::string_view> Split(std::string_view text, char separator);  // keeps empty pieces

template <class List>
std::string Join(const List& parts, std::string_view separator) {
    std::string text;
    bool isFirst = true;
    for (const auto& part : parts) {
        if (!isFirst) text += separator;
        text += part;
        isFirst = false;
    }
    return text;
}

// Decimal, with an optional sign and blanks around it. None when the text is no such number or the type can't
// hold it.
template <class T>
requires std::is_arithmetic_v<T> std::optional<T> ParseNumber(std::string_view text) {
    text = Trim(text);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    T value{};
    const char* end = text.data() + text.size();
    const auto [last, error] = std::from_chars(text.data(), end, value);
    if (error != std::errc() || last != end) return std::nullopt;
    if constexpr (std::is_floating_point_v<T>) {
        if (!std::isfinite(value)) return std::nullopt;
    }
    return value;
}

}  // namespace engine
