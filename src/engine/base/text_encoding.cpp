/*
 * Converts between UTF-8 and other code pages through iconv, and orders texts. A code page number
 * becomes an iconv name, a Converter opens a handle for one direction, and its loop carries the
 * text over piece by piece. Encode and Decode differ in their replacement and in how far they skip
 * at a bad place; UTF-8 goes past the Converter in both. Each call opens a handle of its own, so
 * threads share none.
 */
#include "engine/base/text_encoding.h"

#include <algorithm>
#include <cerrno>
#include <iconv.h>

namespace engine {

namespace {

constexpr int utf16 = 1200, utf16BigEndian = 1201, utf8 = 65001, ascii = 20127, latin1 = 28591,
              gb18030 = 54936;

std::string EncodingName(int codePage) {
    switch (codePage) {
        case utf16:
            return "UTF-16LE";
        case utf16BigEndian:
            return "UTF-16BE";
        case utf8:
            return "UTF-8";
        case ascii:
            return "ASCII";
        case latin1:
            return "ISO-8859-1";
        case gb18030:
            return "GB18030";
        default:
            return "CP" + std::to_string(codePage);
    }
}

// Owns one iconv handle. iconv_open gives -1 for a pair it doesn't know, and that must not be
// closed. Two copies would close the same handle twice.
class Converter {
  public:
    Converter(int to, int from) : handle_(iconv_open(EncodingName(to).c_str(), EncodingName(from).c_str())) {}
    ~Converter() {
        if (*this) iconv_close(handle_);
    }
    Converter(const Converter&) = delete;
    explicit operator bool() const { return handle_ != reinterpret_cast<iconv_t>(-1); }

    // Where nothing can be made of the input, `replacement` stands for the bytes that `unitLength` counts
    // there.
    std::string Convert(std::string_view text, std::string_view replacement,
                        size_t (*unitLength)(std::string_view)) const {
        std::string out;
        while (!text.empty()) {
            char space[1024];
            char *from = const_cast<char*>(text.data()), *to = space;
            size_t left = text.size(), room = sizeof space;
            // iconv moves `from` and lowers `left` even when it stops early, so what it did
            // convert is kept before the cause is looked at. E2BIG only means that `space` is
            // full, and the loop goes on with the rest.
            const bool isDone = iconv(handle_, &from, &left, &to, &room) != static_cast<size_t>(-1);
            const bool isFull = !isDone && errno == E2BIG;
            out.append(space, to);
            text.remove_prefix(text.size() - left);
            if (isDone || isFull) continue;
            out += replacement;
            // A character cut off at the end announces more bytes than are left: a last 0xE4
            // counts as three, and the step is held to one.
            text.remove_prefix(std::min(text.size(), unitLength(text)));
        }
        return out;
    }

  private:
    iconv_t handle_;
};

size_t Utf8Length(std::string_view text) {
    const auto first = static_cast<unsigned char>(text[0]);
    return first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC0 ? 2 : 1;
}

size_t OneByte(std::string_view) {
    return 1;
}
size_t TwoBytes(std::string_view) {
    return 2;
}

// What counts most first: the class of the character, then the character without its case.
int RankOf(unsigned char c) {
    const bool isDigit = c >= '0' && c <= '9';
    const unsigned char lower = c >= 'A' && c <= 'Z' ? static_cast<unsigned char>(c + 32) : c;
    const bool isLetter = (lower >= 'a' && lower <= 'z') || c >= 0x80;
    // 'a' and 'A' both rank 0x200 + 97 = 609, '9' 0x100 + 57 = 313 and '_' 95. Bytes from 0x80 up
    // begin at 640, behind 'z' with 634.
    return (isLetter ? 0x200 : isDigit ? 0x100 : 0) + lower;
}

}  // namespace

std::optional<TextEncoding> TextEncoding::OfCodePage(int codePage) {
    if (codePage != utf8 && !Converter(codePage, utf8)) return std::nullopt;
    return TextEncoding(codePage);
}

std::string TextEncoding::Encode(std::string_view text) const {
    if (IsUtf8()) return std::string(text);
    // The lengths are spelled out, since a view made from the bare literal would end at its zero
    // byte.
    const std::string_view questionMark = codePage_ == utf16            ? std::string_view("?\0", 2)
                                          : codePage_ == utf16BigEndian ? std::string_view("\0?", 2)
                                                                        : "?";
    return Converter(codePage_, utf8).Convert(text, questionMark, Utf8Length);
}

std::string TextEncoding::Decode(std::string_view bytes) const {
    if (IsUtf8()) return std::string(bytes);
    const bool isWide = codePage_ == utf16 || codePage_ == utf16BigEndian;
    // In UTF-16 a step of one byte would shift all units behind the bad one.
    return Converter(utf8, codePage_).Convert(bytes, "\xEF\xBF\xBD", isWide ? TwoBytes : OneByte);
}

std::string_view TextEncoding::FileMark() const {
    return codePage_ == utf16 ? "\xFF\xFE" : codePage_ == utf16BigEndian ? "\xFE\xFF" : "";
}

std::string TextEncoding::DecodeFile(std::string_view bytes) const {
    if (bytes.starts_with("\xEF\xBB\xBF")) return std::string(bytes.substr(3));
    for (int wide : {utf16, utf16BigEndian}) {
        const TextEncoding encoding(wide);
        if (bytes.starts_with(encoding.FileMark())) return encoding.Decode(bytes.substr(2));
    }
    return Decode(bytes);
}

int CompareText(std::string_view a, std::string_view b) {
    const size_t shared = std::min(a.size(), b.size());
    for (size_t i = 0; i < shared; ++i) {
        const int difference =
            RankOf(static_cast<unsigned char>(a[i])) - RankOf(static_cast<unsigned char>(b[i]));
        if (difference != 0) return difference;
    }
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    // "a" against "A": compare is positive as 97 > 65, and the sign turns it round.
    return -a.compare(b);  // lower case first
}

}  // namespace engine
