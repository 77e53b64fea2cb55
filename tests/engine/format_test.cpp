/*
 * Pins down the text that Format makes of placeholders such as "{0,4:F2}", as tables of input and
 * expected output. The first test covers values without a format, the second number formats for
 * reals and whole numbers, the last what happens to text that only resembles a placeholder.
 * Nothing throws on a bad format: an unknown number format prints the plain value, and a malformed
 * placeholder stays as it was written.
 */
#include "engine/base/format.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

using engine::Format;

TEST(Format, PrintsEachKindOfValuePlainly) {
    // Reals print the fewest digits that identify them in their own type, so 0.1f and 0.1 look
    // alike. 9007199254740993 is 2^53 + 1, which no double can hold, hence the 2 at the end. A
    // null string prints nothing.
    const std::pair<std::string, const char*> cases[] = {
        {Format("{1}-{0}", 1.5f, "a"), "a-1.5"},
        {Format("{0}", 20.0f), "20"},
        {Format("{0} {1}", 0.1f, 0.1), "0.1 0.1"},
        {Format("{0} {1}", 1e20f, -1.25e300), "1E+20 -1.25E+300"},
        {Format("{0} {1}", 0.0001, 0.000012), "0.0001 1.2E-05"},
        {Format("{0} {1}", 9007199254740993.0, 16777216.0f), "9007199254740992 16777216"},
        {Format("{0} {1} {2}", 0.0, -0.0, std::numeric_limits<double>::denorm_min()), "0 0 5E-324"},
        {Format("{0:F1} {1}", std::nan(""), -std::numeric_limits<float>::infinity()), "NaN -Infinity"},
        {Format("{0} {1}", INT64_MIN, UINT64_MAX), "-9223372036854775808 18446744073709551615"},
        {Format("{0}{1}{2}", true, 'x', static_cast<const char*>(nullptr)), "Truex"},
        {engine::FormatList("{0}, {1}", std::vector<std::string>{"a", "b"}), "a, b"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(Format, FollowsNumberFormats) {
    // Rounding starts from the short decimal digits and takes halves away from zero. The double
    // 2.675 lies slightly below its name, yet F2 gives 2.68. A negative value that rounds to zero
    // loses its sign, as -0.4 does.
    const std::tuple<const char*, double, const char*> reals[] = {
        {"F2", 2.675, "2.68"},
        {"F2", 1.005, "1.01"},
        {"f0", 0.5, "1"},
        {"F0", -0.4, "0"},
        {"F1", 99.95, "100.0"},
        {"F3", 0, "0.000"},
        {"F", 3, "3.00"},
        {"N0", 1234567.5, "1,234,568"},
        {"N", -1234.5, "-1,234.50"},
        {"N0", 999.5, "1,000"},
        {"P0", 0.256, "26%"},
        {"P1", 1, "100.0%"},
        {"E2", 12345, "1.23E+004"},
        {"e0", 0.00095, "1e-003"},
        {"G3", 1234.5, "1.23E+03"},
        {"G5", 0.1 + 0.2, "0.3"},
        {"0.00", 1.005, "1.01"},
        {"0.0#", 2, "2.0"},
        {"0.0#", 2.346, "2.35"},
        {"#", 0, ""},
        {"#.##", 0.5, ".5"},
        {"#,##0.0", 1234.56, "1,234.6"},
        {"000", -7, "-007"},
        {"0%", 0.5, "50%"},
        {"lv 00!", 7, "lv 07!"},
        {"D3", 1.5, "1.5"},
        {"Q", 1.5, "1.5"},
        {"F100", 1.5, "1.5"},
        {"abc", 1.5, "1.5"},
        {"00:00", 1.5, "1.5"},
    };
    for (const auto& [format, value, expected] : reals) {
        EXPECT_EQ(Format(std::string("{0:") + format + "}", value), expected) << format << " " << value;
    }
    EXPECT_EQ(Format("{0:F2} {1:F1}", 2.675f, 0.25f), "2.68 0.3")
        << "single precision rounds by its own digits";
    // Padding doesn't count the sign, so D4 turns -7 into -0007. In hexadecimal -1 shows eight
    // digits although it is passed with 64 bits, while INT64_MIN needs all sixteen.
    const std::tuple<const char*, int64_t, const char*> whole[] = {
        {"00", 5, "05"},
        {"00", 123, "123"},
        {"D4", -7, "-0007"},
        {"X2", 10, "0A"},
        {"x", 255, "ff"},
        {"X", -1, "FFFFFFFF"},
        {"N0", -1234567, "-1,234,567"},
        {"F1", 100, "100.0"},
        {"N0", 0, "0"},
        {"P0", 2, "200%"},
        {"X8", INT64_MIN, "8000000000000000"},
    };
    for (const auto& [format, value, expected] : whole) {
        EXPECT_EQ(Format(std::string("{0:") + format + "}", value), expected) << format << " " << value;
    }
}

TEST(Format, LeavesWhatIsNoPlaceholder) {
    // The argument is 7 throughout. In "{{{0}}}" the outer pairs become single braces around the
    // value, which gives {7}. A positive width pads on the left, a negative one on the right.
    const std::pair<const char*, const char*> cases[] = {
        {"{{0}} {{{0}}}", "{0} {7}"},
        {"{1}{", "{1}{"},
        {"}{0", "}{0"},
        {"{ 0}{-1}", "{ 0}{-1}"},
        {"{0,4}|{0,-3}|", "   7|7  |"},
        {"{0, 2:00}", "07"},
        {"{0,9999}", "{0,9999}"},
        {"{0:", "{0:"},
        {"{0:}", "7"},
        {"", ""},
        {"{00000000000000000000000}", "{00000000000000000000000}"},
    };
    for (const auto& [format, expected] : cases) EXPECT_EQ(Format(format, 7), expected) << format;
    // The width counts characters, not bytes: the two characters take six bytes in UTF-8 and still
    // get two blanks.
    EXPECT_EQ(Format("{0,4}|", "名字"), "  名字|");
}
