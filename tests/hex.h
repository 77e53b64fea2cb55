/*
 * Turns bytes into spaced hex text and back, so that tests can compare and write them readably.
 */
#pragma once
// Bytes in tests are written as they stand in a protocol description: "01 00 61".

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

inline std::string ToHex(std::span<const uint8_t> bytes) {
    std::string text;
    for (uint8_t byte : bytes) {
        if (!text.empty()) text += ' ';
        // 0x1F gives '1' (31 >> 4 is 1) and 'F' (31 & 15 is 15).
        text += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return text;
}

inline std::string ToHex(std::string_view bytes) {
    return ToHex({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

inline std::vector<uint8_t> FromHex(std::string_view text) {
    std::vector<uint8_t> bytes;
    // Goes over two digits and one separator, whatever that is: "01 00 61" is read at 0, 3 and 6.
    // A single digit at the end is left out. Text that doesn't begin with a hex digit makes stoi
    // throw.
    for (size_t i = 0; i + 1 < text.size(); i += 3) {
        bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
    }
    return bytes;
}
