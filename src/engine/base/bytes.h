#pragma once
// Numbers as they stand in files and on the wire, least significant byte first, and the two ways to look at a
// run of bytes. The caller has checked that the bytes are there.

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

namespace engine {

static_assert(std::endian::native == std::endian::little, "numbers are copied as they lie in memory");

template <class T>
requires std::is_arithmetic_v<T> T GetLittle(const void* bytes) {
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

template <class T>
requires std::is_arithmetic_v<T>
void PutLittle(void* bytes, T value) {
    std::memcpy(bytes, &value, sizeof value);
}

inline std::span<const uint8_t> AsBytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace engine
