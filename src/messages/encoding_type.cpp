/*
 * Picks a text's encoding from its first bytes or, failing that, from whether the rest has the
 * shape of UTF-8, and falls back on the configured code page. The overload for a file name feeds
 * the whole file to the one for streams. A default-made TextEncoding stands for UTF-8, and it is
 * also what an unknown code page, an empty text or an unreadable file ends in.
 */
#include "messages/encoding_type.h"

#include <bit>
#include <iterator>
#include <sstream>

#include "engine/base/bytes.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/settings.h"

namespace {

constexpr int utf16Little = 1200, utf16Big = 1201, chinese = 936;

engine::TextEncoding Page(int codePage) {
    return engine::TextEncoding::OfCodePage(codePage).value_or(engine::TextEncoding());
}

}  // namespace

engine::TextEncoding EncodingType::Default() {
    return Page(static_cast<int>(engine::Settings::Int("codePage", chinese)));
}

engine::TextEncoding EncodingType::GetEncoding(const std::string& fileName) {
    std::istringstream file(engine::ReadFile(fileName).value_or(""));
    return GetEncoding(file);
}

engine::TextEncoding EncodingType::GetEncoding(std::istream& stream) {
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    // The third bytes belong to the marks: a file whose text begins otherwise is judged by its content.
    if (text.starts_with(std::string_view("\xfe\xff\0", 3))) return Page(utf16Big);
    if (text.starts_with("\xff\xfe\x41")) return Page(utf16Little);
    if (text.starts_with("\xef\xbb\xbf")) return {};
    const std::string_view rest = std::string_view(text).substr(std::min<size_t>(4, text.size()));
    return IsUTF8Bytes(engine::AsBytes(rest)) ? engine::TextEncoding() : Default();
}

bool EncodingType::IsUTF8Bytes(std::span<const uint8_t> data) {
    int expected = 1;  // bytes of the present character from here on
    for (const uint8_t byte : data) {
        // The leading one bits tell a byte's role: 0xE4 (11100100) has three and opens a character
        // of three bytes, so two bytes with exactly one, such as 0xB8 and 0xAD, must follow.
        const int ones = std::countl_one(byte);
        if (expected > 1) {
            if (ones != 1) return false;
            --expected;
        } else if (ones > 0) {
            if (ones == 1 || ones > 6) return false;
            expected = ones;
        }
    }
    if (expected > 1) engine::LogError("非预期的byte格式!");
    return true;
}
