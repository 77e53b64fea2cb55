#pragma once
// Texts in other encodings than our own UTF-8: files and peers that use UTF-16 or a national code page. May
// be used on any thread.

#include <optional>
#include <string>
#include <string_view>

namespace engine {

class TextEncoding {
  public:
    TextEncoding() = default;  // UTF-8

    // By the usual numbers: 936 simplified Chinese, 1200 UTF-16 little-endian, 1201 big-endian, 65001 UTF-8.
    // None for a number that the system doesn't know.
    static std::optional<TextEncoding> OfCodePage(int codePage);

    bool IsUtf8() const { return codePage_ == 65001; }

    // UTF-8 passes as it is. What can't be shown in the other encoding becomes "?", what can't be read
    // U+FFFD.
    std::string Encode(std::string_view utf8) const;
    std::string Decode(std::string_view bytes) const;

    // The text of a file: a mark at its begin names its encoding and outranks this one.
    std::string DecodeFile(std::string_view bytes) const;
    std::string_view FileMark() const;  // what a file in this encoding begins with

  private:
    explicit TextEncoding(int codePage) : codePage_(codePage) {}

    int codePage_ = 65001;
};

// Orders texts as people do: other characters, then digits, then letters, whose case counts only between
// texts that are otherwise the same. Below, at or above 0.
int CompareText(std::string_view a, std::string_view b);

}  // namespace engine
