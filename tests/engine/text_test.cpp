/*
 * Checks the engine's text helpers through plain calls with fixed inputs: conversion between UTF-8
 * and UTF-16, parsing numbers, splitting, joining, trimming and comparing without regard to case.
 * The tests share no state, so their order doesn't matter.
 */
#include "engine/base/text.h"

#include <gtest/gtest.h>

namespace {

using namespace engine;

TEST(Text, ConvertsBetweenUtf8AndUtf16) {
    const std::pair<std::string, std::u16string> whole[] = {
        {"", u""},
        {"aé名\U0001F600", u"aé名\U0001F600"},
        {"\uFFFF\U00010000\U0010FFFF", u"\uFFFF\U00010000\U0010FFFF"}};
    for (const auto& [utf8, utf16] : whole) {
        EXPECT_EQ(ToUtf16(utf8), utf16);
        EXPECT_EQ(ToUtf8(utf16), utf8);
        EXPECT_EQ(CountUtf16(utf8), utf16.size());
    }
    // A lead byte that may begin a sequence gives one U+FFFD together with its continuation bytes,
    // even if the value is overlong, a surrogate or above U+10FFFF. C0 can't lead at all, so C0 AF
    // gives two. A letter after a broken sequence is kept.
    const std::pair<std::string, std::u16string> bad[] = {
        {"\xFFz", u"\uFFFDz"},         {"\xE5\x90", u"\uFFFD"},     {"\xE5\x90z", u"\uFFFDz"},
        {"\xC0\xAF", u"\uFFFD\uFFFD"}, {"\xED\xA0\x80", u"\uFFFD"}, {"\xF4\x90\x80\x80", u"\uFFFD"},
        {"\xE0\x80\xAF", u"\uFFFD"},   {"\x80", u"\uFFFD"}};
    for (const auto& [utf8, utf16] : bad) EXPECT_EQ(ToUtf16(utf8), utf16);
    const char16_t halves[] = {0xDC00, u'a', 0xD83D, u'b', 0xD83D};
    EXPECT_EQ(ToUtf8({halves, 5}), "\uFFFDa\uFFFDb\uFFFD");
}

TEST(Text, ReadsNumbersWholeOrNotAtAll) {
    EXPECT_EQ(ParseNumber<int>(" -12\r\n"), -12);
    EXPECT_EQ(ParseNumber<uint8_t>("+255"), 255);
    EXPECT_EQ(ParseNumber<float>("1e3"), 1000.0f);
    // 300 doesn't fit uint8_t and gives nothing rather than a clamped or wrapped value.
    for (const char* text : {"", " ", "+", "+-1", "1 2", "12a", "300", "0x10"}) {
        EXPECT_EQ(ParseNumber<uint8_t>(text), std::nullopt) << text;
    }
    for (const char* text : {"nan", "inf", "1e999", "1,5"})
        EXPECT_EQ(ParseNumber<double>(text), std::nullopt) << text;
}

TEST(Text, SplitsJoinsAndTrims) {
    using Parts = std::vector<std::string_view>;
    // The number of parts is one more than that of separators, so an empty text still has one
    // part.
    EXPECT_EQ(Split("a;;b;", ';'), (Parts{"a", "", "b", ""}));
    EXPECT_EQ(Split("", ';'), Parts{""});
    EXPECT_EQ(Join(Split("a;;b", ';'), ", "), "a, , b");
    EXPECT_EQ(Trim("\t a b \r\n"), "a b");
    EXPECT_EQ(Trim(" \n"), "");
    EXPECT_EQ(ToLower("ÄBc"), "Äbc") << "no letter beyond ASCII changes";
    EXPECT_TRUE(EqualsIgnoringCase("Ab", "aB"));
    EXPECT_FALSE(EqualsIgnoringCase("Ab", "aBc"));
}

}  // namespace
