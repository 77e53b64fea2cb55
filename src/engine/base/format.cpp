#include "engine/base/format.h"

#include <charconv>
#include <cmath>

namespace engine {

namespace {

// A number as its significant digits, without zeros at either end; zero has none. All formats print from it,
// so that 2.675 rounds as the digits that people see, not as the binary value just below.
struct Decimal {
    char digits[20];
    int count = 0;
    int point = 0;  // how many digits stand before the decimal point; may be negative or above count
    bool negative = false;
};

constexpr int allDigits = 20;
// Whole numbers that a double holds exactly are written out; longer ones and small fractions get an exponent.
constexpr int longestWhole = 16;
constexpr int smallestExponent = -4;

void TrimZeros(Decimal& number) {
    while (number.count > 0 && number.digits[number.count - 1] == '0') --number.count;
    if (number.count == 0) number.point = 0, number.negative = false;
}

Decimal ToDecimal(const FormatArg& arg) {
    Decimal number;
    if (arg.kind == FormatArg::Kind::Signed || arg.kind == FormatArg::Kind::Unsigned) {
        auto size = static_cast<uint64_t>(arg.number);
        number.negative = arg.kind == FormatArg::Kind::Signed && arg.number < 0;
        if (number.negative) size = 0 - size;
        number.count =
            static_cast<int>(std::to_chars(number.digits, number.digits + 20, size).ptr - number.digits);
        number.point = number.count;
        TrimZeros(number);
        return number;
    }
    char text[32];  // d.ddde+xx
    const double size = std::fabs(arg.real);
    const char* end =
        arg.kind == FormatArg::Kind::Float
            ? std::to_chars(text, text + 32, static_cast<float>(size), std::chars_format::scientific).ptr
            : std::to_chars(text, text + 32, size, std::chars_format::scientific).ptr;
    const char* c = text;
    for (; *c != 'e'; ++c) {
        if (*c != '.') number.digits[number.count++] = *c;
    }
    const bool small = c[1] == '-';
    std::from_chars(c + 2, end, number.point);
    number.point = (small ? -number.point : number.point) + 1;
    number.negative = std::signbit(arg.real);
    TrimZeros(number);
    return number;
}

// Keeps the first digits; halves round away from zero.
void RoundTo(Decimal& number, int kept) {
    if (kept >= number.count) return;
    const bool up = kept >= 0 && number.digits[kept] >= '5';
    number.count = std::max(kept, 0);
    if (up) {
        while (number.count > 0 && number.digits[number.count - 1] == '9') --number.count;
        if (number.count > 0) {
            ++number.digits[number.count - 1];
        } else {
            number.digits[number.count++] = '1';
            ++number.point;
        }
    }
    TrimZeros(number);
}

char DigitAt(const Decimal& number, int place) {
    return place >= 0 && place < number.count ? number.digits[place] : '0';
}

// Rounds to `most` decimals and writes at least `least` of them, and at least `whole` digits before the
// point.
void PutFixed(std::string& out, Decimal number, int whole, int least, int most, bool thousands) {
    RoundTo(number, number.point + most);
    if (number.negative) out += '-';
    const int digits = std::max(whole, number.point);
    for (int left = digits; left > 0; --left) {
        out += DigitAt(number, number.point - left);
        if (thousands && left > 1 && left % 3 == 1) out += ',';
    }
    const int decimals = std::max(least, number.count - number.point);
    if (decimals > 0) out += '.';
    for (int i = 0; i < decimals; ++i) out += DigitAt(number, number.point + i);
}

void PutExponent(std::string& out, const Decimal& number, int decimals, char letter, int exponentDigits) {
    if (number.negative) out += '-';
    out += DigitAt(number, 0);
    if (decimals > 0) out += '.';
    for (int i = 1; i <= decimals; ++i) out += DigitAt(number, i);
    const int exponent = number.count > 0 ? number.point - 1 : 0;
    out += letter;
    out += exponent < 0 ? '-' : '+';
    const std::string text = std::to_string(std::abs(exponent));
    out.append(static_cast<size_t>(std::max(0, exponentDigits - static_cast<int>(text.size()))), '0');
    out += text;
}

void PutShortest(std::string& out, const Decimal& number, int longest, char letter = 'E') {
    if (number.point > longest || number.point - 1 < smallestExponent) {
        PutExponent(out, number, number.count - 1, letter, 2);
    } else {
        PutFixed(out, number, 1, 0, allDigits - smallestExponent, false);
    }
}

bool IsWhole(const FormatArg& arg) {
    return arg.kind == FormatArg::Kind::Signed || arg.kind == FormatArg::Kind::Unsigned;
}
bool IsReal(const FormatArg& arg) {
    return arg.kind == FormatArg::Kind::Float || arg.kind == FormatArg::Kind::Double;
}

void PutPlain(std::string& out, const FormatArg& arg) {
    char buffer[20];
    switch (arg.kind) {
        case FormatArg::Kind::Text:
            out += arg.text;
            break;
        case FormatArg::Kind::Vector:
            for (int64_t i = 0; i < arg.number; ++i) out += Format(i ? ", {0:F2}" : "({0:F2}", arg.parts[i]);
            out += ')';
            break;
        case FormatArg::Kind::Char:
            out += static_cast<char>(arg.number);
            break;
        case FormatArg::Kind::Bool:
            out += arg.number ? "True" : "False";
            break;
        case FormatArg::Kind::Signed:
            out.append(buffer, std::to_chars(buffer, buffer + 20, arg.number).ptr);
            break;
        case FormatArg::Kind::Unsigned:
            out.append(buffer, std::to_chars(buffer, buffer + 20, static_cast<uint64_t>(arg.number)).ptr);
            break;
        default:
            if (std::isnan(arg.real)) {
                out += "NaN";
            } else if (std::isinf(arg.real)) {
                out += arg.real < 0 ? "-Infinity" : "Infinity";
            } else {
                PutShortest(out, ToDecimal(arg), longestWhole);
            }
    }
}

void PutHex(std::string& out, const FormatArg& arg, int least, bool upper) {
    auto bits = static_cast<uint64_t>(arg.number);
    // The argument's own width is not known: a negative number that fits 32 bits shows as 32 bits.
    if (arg.kind == FormatArg::Kind::Signed && arg.number < 0 && arg.number >= INT32_MIN) bits &= UINT32_MAX;
    char buffer[16];
    const auto count = static_cast<int>(std::to_chars(buffer, buffer + 16, bits, 16).ptr - buffer);
    out.append(static_cast<size_t>(std::max(0, least - count)), '0');
    for (int i = 0; i < count; ++i) {
        out += upper && buffer[i] >= 'a' ? static_cast<char>(buffer[i] - 'a' + 'A') : buffer[i];
    }
}

// One letter with up to two digits, such as "F2". False when there is no such format for this argument.
bool PutStandard(std::string& out, const FormatArg& arg, char letter, int precision) {
    const auto placesOr = [precision](int usual) { return precision < 0 ? usual : precision; };
    switch (letter) {
        case 'F':
        case 'f':
            PutFixed(out, ToDecimal(arg), 1, placesOr(2), placesOr(2), false);
            return true;
        case 'N':
        case 'n':
            PutFixed(out, ToDecimal(arg), 1, placesOr(2), placesOr(2), true);
            return true;
        case 'P':
        case 'p': {
            Decimal number = ToDecimal(arg);
            if (number.count > 0) number.point += 2;
            PutFixed(out, number, 1, placesOr(2), placesOr(2), true);
            out += '%';
            return true;
        }
        case 'E':
        case 'e': {
            Decimal number = ToDecimal(arg);
            RoundTo(number, placesOr(6) + 1);
            PutExponent(out, number, placesOr(6), letter, 3);
            return true;
        }
        case 'G':
        case 'g': {
            if (precision <= 0) return false;
            Decimal number = ToDecimal(arg);
            RoundTo(number, precision);
            PutShortest(out, number, precision, letter == 'G' ? 'E' : 'e');
            return true;
        }
        case 'D':
        case 'd':
            if (!IsWhole(arg)) return false;
            PutFixed(out, ToDecimal(arg), placesOr(1), 0, 0, false);
            return true;
        case 'X':
        case 'x':
            if (!IsWhole(arg)) return false;
            PutHex(out, arg, placesOr(1), letter == 'X');
            return true;
        default:
            return false;
    }
}

// A picture of the number, such as "00", "#,##0.0#" or "0%", with any text before and after it.
bool PutPicture(std::string& out, const FormatArg& arg, std::string_view picture) {
    const size_t begin = picture.find_first_of("0#.");
    if (begin == picture.npos) return false;
    const size_t end = std::min(picture.find_first_not_of("0#.,", begin), picture.size());
    const std::string_view after = picture.substr(end);
    if (after.find_first_of("0#") != after.npos) return false;

    const std::string_view places = picture.substr(begin, end - begin);
    const size_t point = std::min(places.find('.'), places.size());
    int whole = 0, least = 0, most = 0;
    for (size_t i = 0; i < places.size(); ++i) {
        if (i < point) {
            if (places[i] == '0' || (whole > 0 && places[i] == '#')) ++whole;
        } else if (places[i] == '0' || places[i] == '#') {
            ++most;
            if (places[i] == '0') least = most;
        }
    }
    Decimal number = ToDecimal(arg);
    if (after.find('%') != after.npos && number.count > 0) number.point += 2;
    RoundTo(number, number.point + most);
    if (number.negative) out += '-';
    number.negative = false;
    out += picture.substr(0, begin);
    PutFixed(out, number, whole, least, most, places.substr(0, point).find(',') != places.npos);
    out += after;
    return true;
}

void PutFormatted(std::string& out, const FormatArg& arg, std::string_view format) {
    const bool isNumber = IsWhole(arg) || (IsReal(arg) && std::isfinite(arg.real));
    if (format.empty() || !isNumber) return PutPlain(out, arg);
    const std::string_view precision = format.substr(1);
    const bool isStandard = std::isalpha(static_cast<unsigned char>(format[0])) &&
                            precision.find_first_not_of("0123456789") == precision.npos;
    bool known = false;
    if (!isStandard) {
        known = PutPicture(out, arg, format);
    } else if (precision.size() <= 2) {
        int places = -1;
        std::from_chars(precision.data(), precision.data() + precision.size(), places);
        known = PutStandard(out, arg, format[0], places);
    }
    if (!known) PutPlain(out, arg);
}

struct Placeholder {
    size_t index = 0;
    int width = 0;  // at least so many characters; negative: the text stands on the left
    std::string_view format;
    size_t end = 0;  // behind the closing brace
};

// Reads "{index[,width][:format]}" at `begin`. A width of more than three digits is no width: such texts may
// come from other players.
bool ReadPlaceholder(std::string_view text, size_t begin, Placeholder& found) {
    const char* c = text.data() + begin + 1;
    const char* end = text.data() + text.size();
    const auto skipBlanks = [&] {
        while (c < end && *c == ' ') ++c;
    };
    const auto readNumber = [&](auto& number) {
        const char* first = c;
        const auto [last, error] = std::from_chars(c, end, number);
        c = last;
        return error == std::errc() && last - first <= 4;
    };
    if (!readNumber(found.index)) return false;
    skipBlanks();
    if (c < end && *c == ',') {
        ++c;
        skipBlanks();
        if (!readNumber(found.width) || std::abs(found.width) > 999) return false;
        skipBlanks();
    }
    if (c < end && *c == ':') {
        const char* format = ++c;
        while (c < end && *c != '}') ++c;
        found.format = {format, static_cast<size_t>(c - format)};
    }
    if (c == end || *c != '}') return false;
    found.end = static_cast<size_t>(c - text.data()) + 1;
    return true;
}

void Align(std::string& out, size_t begin, int width) {
    int characters = 0;
    for (size_t i = begin; i < out.size(); ++i) characters += (out[i] & 0xC0) != 0x80;
    const int missing = std::abs(width) - characters;
    if (missing > 0) out.insert(width < 0 ? out.size() : begin, static_cast<size_t>(missing), ' ');
}

}  // namespace

std::string FormatArgs(std::string_view format, std::span<const FormatArg> args) {
    std::string out;
    out.reserve(format.size() + 16 * args.size());
    for (size_t i = 0; i < format.size();) {
        const size_t brace = std::min(format.find_first_of("{}", i), format.size());
        out.append(format, i, brace - i);
        if (brace == format.size()) break;
        Placeholder found;
        if (brace + 1 < format.size() && format[brace + 1] == format[brace]) {
            out += format[brace];
            i = brace + 2;
        } else if (format[brace] == '{' && ReadPlaceholder(format, brace, found) &&
                   found.index < args.size()) {
            const size_t begin = out.size();
            PutFormatted(out, args[found.index], found.format);
            if (found.width != 0) Align(out, begin, found.width);
            i = found.end;
        } else {
            out += format[brace];
            i = brace + 1;
        }
    }
    return out;
}

}  // namespace engine
