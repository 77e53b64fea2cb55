#pragma once
// Tells in which encoding a text file is, by the mark at its begin or by what follows.

#include <iosfwd>
#include <span>
#include <string>

#include "engine/base/text_encoding.h"

struct EncodingType {
    // The national code page of texts that are neither UTF-8 nor UTF-16: the setting "codePage", else
    // simplified Chinese.
    static engine::TextEncoding Default();

    static engine::TextEncoding GetEncoding(const std::string& fileName);
    static engine::TextEncoding GetEncoding(std::istream& stream);  // read to its end
    // Whether the bytes follow the pattern of UTF-8. A character cut off at the end is logged and passes.
    static bool IsUTF8Bytes(std::span<const uint8_t> data);
};
