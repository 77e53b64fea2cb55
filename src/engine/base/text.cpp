/*
 * Converts text between UTF-8 and UTF-16 and offers small helpers for case, trimming and
 * splitting. The conversions go character by character through ReadCharacter and AppendCharacter,
 * which put U+FFFD in place of what is malformed, so bad input never stops them. Case changes
 * touch ASCII letters only and leave the bytes of longer characters alone. Trim and Split return
 * views into the given text, which must outlive them.
 */
#include "engine/base/text.h"

#include <algorithm>

namespace engine {

namespace {

constexpr char32_t unreadable = 0xFFFD;

char Lower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}
char Upper(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
}

bool IsSurrogate(char32_t c) {
    return c >= 0xD800 && c < 0xE000;
}

}  // namespace

// Needs at to be below the size, and moves it by at least one byte, so loops over a text end. A
// byte that breaks a sequence off is not consumed; the next call starts with it.
char32_t ReadCharacter(std::string_view utf8, size_t& at) {
    const auto first = static_cast<unsigned char>(utf8[at++]);
    if (first < 0x80) return first;
    const int following = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (first < 0xC2 || first > 0xF4) return unreadable;
    // Keeps the lead byte's payload: 5, 4 or 3 bits for 1, 2 or 3 following bytes. E2 82 AC gives
    // 2, then 0x82, then 0x20AC.
    char32_t character = first & (0x3F >> following);
    for (int i = 0; i < following; ++i) {
        if (at == utf8.size() || (utf8[at] & 0xC0) != 0x80) return unreadable;
        character = character << 6 | (utf8[at++] & 0x3F);
    }
    // The least character that needs each length; a smaller one was written with too many bytes
    // and is refused.
    const char32_t shortest[] = {0, 0x80, 0x800, 0x10000};
    const bool isValid = character >= shortest[following] && character <= 0x10FFFF && !IsSurrogate(character);
    return isValid ? character : unreadable;
}

void AppendCharacter(std::string& utf8, char32_t c) {
    if (c > 0x10FFFF || IsSurrogate(c)) c = unreadable;
    if (c < 0x80) {
        utf8 += static_cast<char>(c);
        return;
    }
    const int following = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    const char32_t firstBits[] = {0, 0xC0, 0xE0, 0xF0};
    utf8 += static_cast<char>(firstBits[following] | c >> 6 * following);
    for (int i = following - 1; i >= 0; --i) utf8 += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
}

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string text;
    text.reserve(utf8.size());
    for (size_t at = 0; at < utf8.size();) {
        const char32_t c = ReadCharacter(utf8, at);
        if (c < 0x10000) {
            text += static_cast<char16_t>(c);
        } else {
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 that pairs leave out.
            // U+1F600 becomes D83D DE00.
            text += static_cast<char16_t>(0xD7C0 + (c >> 10));
            text += static_cast<char16_t>(0xDC00 | (c & 0x3FF));
        }
    }
    return text;
}

std::string ToUtf8(std::u16string_view utf16) {
    std::string text;
    text.reserve(utf16.size());
    for (size_t i = 0; i < utf16.size(); ++i) {
        char32_t c = utf16[i];
        // The top six bits tell the halves apart: 0x36 leads, 0x37 follows. A half without its
        // partner goes on alone and becomes U+FFFD.
        const bool isPair = c >> 10 == 0x36 && i + 1 < utf16.size() && utf16[i + 1] >> 10 == 0x37;
        if (isPair) c = (c - 0xD7C0) << 10 | (utf16[++i] & 0x3FF);
        AppendCharacter(text, c);
    }
    return text;
}

size_t CountUtf16(std::string_view utf8) {
    size_t count = 0;
    for (size_t at = 0; at < utf8.size();) count += ReadCharacter(utf8, at) < 0x10000 ? 1 : 2;
    return count;
}

std::string ToLower(std::string_view text) {
    std::string lower(text);
    std::transform(lower.begin(), lower.end(), lower.begin(), Lower);
    return lower;
}

std::string ToUpper(std::string_view text) {
    std::string upper(text);
    std::transform(upper.begin(), upper.end(), upper.begin(), Upper);
    return upper;
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return Lower(x) == Lower(y); });
}

std::string_view Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\f\v";
    const size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return text.substr(0, 0);
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t begin = 0;;) {
        const size_t end = text.find(separator, begin);
        // For the last part end is npos, and substr cuts the huge length down to the rest. Empty
        // parts are kept: "a,,b" gives three, and an empty text gives one.
        parts.push_back(text.substr(begin, end - begin));
        if (end == text.npos) return parts;
        begin = end + 1;
    }
}

}  // namespace engine
