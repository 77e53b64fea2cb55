/*
 * Checks the conversion between UTF-8 text and the bytes of numbered code pages, the marks that
 * decide a file's encoding, and the order in which texts are sorted. Where a code page lacks a
 * character, the text that comes back differs from the one that went in.
 */
#include "engine/base/text_encoding.h"

#include <gtest/gtest.h>

using engine::TextEncoding;

TEST(TextEncoding, ConvertsBothWaysAndMarksWhatHasNoForm) {
    struct Case {
        int codePage;
        std::string_view text, bytes, back;
    };
    const Case cases[] = {
        {65001, "字a", "字a", "字a"},
        {936, "字a", "\xD7\xD6\x61", "字a"},
        {936, "a🙂b", "a?b", "a?b"},
        {1252, "é字", "\xE9?", "é?"},
        {1200, "é字", "\xE9\x00\x57\x5B", "é字"},
        {1201, "字", "\x5B\x57", "字"},
    };
    for (const Case& c : cases) {
        const std::optional<TextEncoding> encoding = TextEncoding::OfCodePage(c.codePage);
        ASSERT_TRUE(encoding) << c.codePage;
        // The second byte is zero, where a view made from the plain literal would end, so the
        // length is given here.
        const std::string_view bytes = c.codePage == 1200 ? std::string_view("\xE9\x00\x57\x5B", 4) : c.bytes;
        EXPECT_EQ(encoding->Encode(c.text), bytes) << c.codePage;
        EXPECT_EQ(encoding->Decode(bytes), c.back) << c.codePage;
    }
    EXPECT_FALSE(TextEncoding::OfCodePage(99999));
    // A byte that begins nothing and a pair cut off by the end each become one replacement sign;
    // their neighbours survive.
    EXPECT_EQ(TextEncoding::OfCodePage(936)->Decode("a\xFF z\xD7"), "a\uFFFD z\uFFFD");
    // Half a surrogate pair, an 'a' and a single leftover byte.
    EXPECT_EQ(TextEncoding::OfCodePage(1200)->Decode(std::string_view("\x00\xDC\x61\x00\x62", 5)),
              "\uFFFDa\uFFFD");
    const std::string lengthy(5000, 'x');
    EXPECT_EQ(TextEncoding::OfCodePage(936)->Decode(lengthy), lengthy);
}

TEST(TextEncoding, AFilesMarkOutranksTheExpectedEncoding) {
    const TextEncoding chinese = *TextEncoding::OfCodePage(936);
    EXPECT_EQ(chinese.DecodeFile("\xD7\xD6"), "字");
    EXPECT_EQ(chinese.DecodeFile("\xEF\xBB\xBF字"), "字");
    EXPECT_EQ(chinese.DecodeFile("\xFF\xFE\x57\x5B"), "字");
    EXPECT_EQ(chinese.DecodeFile("\xFE\xFF\x5B\x57"), "字");
}

TEST(TextOrder, PutsSignsBeforeDigitsBeforeLetters) {
    // Numbers are compared digit by digit, so "10" comes before "2".
    const std::string_view ordered[] = {"",    "_b", "1",  "10", "2",  "a", "A",
                                        "a_b", "a1", "aa", "ab", "Ab", "b", "字"};
    for (size_t i = 1; i < std::size(ordered); ++i) {
        EXPECT_LT(engine::CompareText(ordered[i - 1], ordered[i]), 0) << ordered[i];
        EXPECT_GT(engine::CompareText(ordered[i], ordered[i - 1]), 0) << ordered[i];
    }
    EXPECT_EQ(engine::CompareText("a", "a"), 0);
}
