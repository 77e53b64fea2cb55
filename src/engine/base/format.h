#pragma once
// Text formatting with numbered placeholders, used by every message and every text a script or table
// supplies: "{0}", "{1:F2}", "{0:N0}", "{0:00}", "{0:X2}", "{0,-8}"; "{{" gives one brace. It never fails: a
// placeholder without an argument and a stray brace stay in the text as they stand, and an unknown format
// prints the value plainly. Floating-point numbers print in their shortest exact form ("20", "0.1", "1E+20")
// and round as their digits read (2.675 gives 2.68), whatever the process's locale.
//
// Formats, with n as the number of places: F (fixed), N (with thousands), P (percent), E (exponent), G
// (significant digits), D and X (whole numbers), or a picture of 0, #, "," and "." such as "#,##0.0#".

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

// One argument of Format; refers to the caller's text, so it lives only as long as the call.
class FormatArg {
  public:
    enum class Kind : uint8_t { Signed, Unsigned, Float, Double, Bool, Char, Text, Vector };

    template <class T>
    FormatArg(const T& value) {
        using V = std::decay_t<T>;
        if constexpr (std::is_same_v<V, bool>) {
            kind = Kind::Bool, number = value;
        } else if constexpr (std::is_same_v<V, char>) {
            kind = Kind::Char, number = static_cast<unsigned char>(value);
        } else if constexpr (std::is_enum_v<V>) {
            kind = Kind::Signed, number = static_cast<int64_t>(value);
        } else if constexpr (std::is_same_v<V, float>) {
            kind = Kind::Float, real = value;
        } else if constexpr (std::is_floating_point_v<V>) {
            kind = Kind::Double, real = static_cast<double>(value);
        } else if constexpr (std::is_unsigned_v<V>) {
            kind = Kind::Unsigned, number = static_cast<int64_t>(value);
        } else if constexpr (std::is_integral_v<V>) {
            kind = Kind::Signed, number = value;
        } else if constexpr (std::is_convertible_v<const T&, const char*>) {
            const char* chars = value;
            kind = Kind::Text, text = chars ? std::string_view(chars) : std::string_view();
        } else if constexpr (requires { value.x + 0.5f, value.length(); }) {  // of maths.h, also a rotation
            kind = Kind::Vector, number = value.length(), parts = &value[0];
        } else {
            kind = Kind::Text, text = value;
        }
    }

    Kind kind = Kind::Text;
    int64_t number = 0;
    double real = 0;
    std::string_view text;
    const float* parts = nullptr;  // `number` of them
};

std::string FormatArgs(std::string_view format, std::span<const FormatArg> args);

template <class... Args>
std::string Format(std::string_view format, const Args&... args) {
    if constexpr (sizeof...(Args) == 0) {
        return FormatArgs(format, {});
    } else {
        const FormatArg list[] = {FormatArg(args)...};
        return FormatArgs(format, list);
    }
}

// For arguments that come as a list, such as those of a script's call.
template <class List>
std::string FormatList(std::string_view format, const List& values) {
    const std::vector<FormatArg> list(values.begin(), values.end());
    return FormatArgs(format, list);
}

}  // namespace engine
