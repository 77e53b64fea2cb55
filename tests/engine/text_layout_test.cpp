/*
 * Checks how text becomes lines and quads: where lines break, which characters are seen, what
 * markup does and where alignment puts the result. Tests change the fixture's settings, build the
 * layout and then read its vertices, characters and lines. All positions count in UTF-16 units of
 * the source text, markup included, so an index into the text is also an index into the quads. The
 * font comes from a sample file.
 */
#include "engine/text/text_layout.h"

#include <gtest/gtest.h>

#include "engine/base/time.h"
#include "sample_font.h"

namespace {

using namespace engine;

class TextLayoutTest : public testing::Test {
  protected:
    TextLayoutTest() {
        settings.font = LoadSampleFont();
        settings.fontSize = 20;
        // At size 20 a line has room for ten Chinese characters, and the box for twenty such
        // lines. With this pivot x runs from 0 to 200 and y from 0 down to -400.
        settings.extents = {200, 400};
        settings.pivot = {0, 1};
    }
    // The first units of all lines.
    std::vector<int> Lines(std::u16string_view text) {
        layout.Build(text, settings);
        std::vector<int> first;
        for (const TextLayout::Line& line : layout.Lines()) first.push_back(line.first);
        return first;
    }
    // A unit that shows nothing keeps its four vertices, but its top left and bottom right corners
    // coincide.
    bool IsEmpty(int unit) const {
        const UiVertex* quad = &layout.Vertices()[static_cast<size_t>(unit) * 4];
        return quad[0].position == quad[2].position;
    }
    TextSettings settings;
    TextLayout layout;
};

TEST_F(TextLayoutTest, EveryUnitHasItsFourCornersMarkupToo) {
    const std::u16string text = u"a<color=#ff0000>b</color>\U0001F600 c";
    layout.Build(text, settings);
    // One more than the text has units, for the place behind the last one.
    ASSERT_EQ(layout.Vertices().size(), (text.size() + 1) * 4);
    EXPECT_EQ(layout.Characters().size(), text.size() + 1);
    EXPECT_FALSE(IsEmpty(0));
    // The opening tag has 15 units, so it fills 1 to 15 and the b is unit 16. After the closing
    // tag the emoji begins at 25.
    for (int unit = 1; unit < 16; ++unit) EXPECT_TRUE(IsEmpty(unit)) << unit;
    const UiVertex* b = &layout.Vertices()[16 * 4];
    EXPECT_EQ(b[0].color, Color32(255, 0, 0, 255));
    EXPECT_LT(b[0].position.x, b[1].position.x) << "top left, top right, bottom right, bottom left";
    EXPECT_GT(b[1].position.y, b[2].position.y);
    EXPECT_LT(b[3].position.x, b[2].position.x);
    EXPECT_EQ(layout.Characters()[25].width, 0) << "the font has no emoji, and a box tells nothing";
    EXPECT_EQ(layout.Vertices()[(text.size() - 1) * 4].color, Color32(255, 255, 255, 255));
    layout.Build(u"\u23F0", settings);
    EXPECT_EQ(layout.Characters()[0].width, 0) << "an alarm clock is one, too";
}

TEST_F(TextLayoutTest, LinesBreakBetweenWordsAndAnywhereInChinese) {
    EXPECT_EQ(Lines(u"one two\nthree"), (std::vector<int>{0, 8}));
    EXPECT_EQ(Lines(u"一二三四五六七八九十一二三"), (std::vector<int>{0, 10}));
    // The comma would be unit 10 and begin the second line, so the character before it moves down
    // as well.
    EXPECT_EQ(Lines(u"一二三四五六七八九十，二三"), (std::vector<int>{0, 9}))
        << "a comma never begins a line";
    EXPECT_EQ(Lines(u"wonderful wonderful words"), (std::vector<int>{0, 20}));
    // The second line begins at the word itself, behind its opening tag at 27 to 29.
    EXPECT_EQ(Lines(u"wonderful <b>wonderful</b> <b>words</b>"), (std::vector<int>{0, 30}))
        << "markup between a blank and a word changes nothing";
    // The word is broken after every twelve letters, from unit 4 to 16 and on to 28.
    EXPECT_EQ(Lines(u" <b>wwwwwwwwwwwwwwwwwwwwwwwwww"), (std::vector<int>{0, 16, 28}))
        << "a word wider than the line";
    settings.wraps = false;
    EXPECT_EQ(Lines(u"wonderful wonderful words"), (std::vector<int>{0}));
    EXPECT_GT(layout.PreferredWidth(u"wonderful wonderful words", settings), 200);
}

// The largest texture holds 256 characters of this size.
TEST_F(TextLayoutTest, MoreGlyphsThanTheTextureHoldsStayUnseenForAWhile) {
    Time::Reset();
    settings.fontSize = 256;
    // Without truncation a character can be missing for lack of room in the texture, but not in
    // the box.
    settings.wraps = settings.truncates = false;
    const auto text = [](char16_t from) {
        std::u16string characters;
        for (char16_t i = 0; i < 250; ++i) characters += static_cast<char16_t>(from + i);
        return characters;
    };
    const auto seen = [&](const std::u16string& characters) {
        layout.Build(characters, settings);
        int count = 0;
        for (int unit = 0; unit < 250; ++unit) count += !IsEmpty(unit);
        return count;
    };
    int rebuilt = 0;
    settings.font->onRebuilt.Add([&] { ++rebuilt; });
    EXPECT_EQ(seen(text(u'一')), 250);
    EXPECT_LE(rebuilt, 2);
    // The first 250 characters are still in use and leave few free places, so most of these others
    // stay empty.
    EXPECT_LT(seen(text(u'伀')), 100);
    EXPECT_LT(seen(text(u'伀')), 100);
    EXPECT_EQ(seen(text(u'一')), 250) << "what is drawn stays";
    EXPECT_LE(rebuilt, 2);
    // 300 frames of 0.02 seconds let six seconds pass without use of the old characters, after
    // which they make room with one more rebuild.
    for (int frame = 0; frame < 300; ++frame) Time::BeginFrame(0.02);
    EXPECT_EQ(seen(text(u'伀')), 250);
    EXPECT_EQ(rebuilt, 3);
}

TEST_F(TextLayoutTest, WhatDoesntFitIsLeftOutOrMadeToFit) {
    settings.extents = {200, 50};
    Lines(u"1\n2\n3\n4");
    // Two lines fit into a height of 50, and they take four units with their line breaks. Without
    // truncation all seven count.
    EXPECT_EQ(layout.VisibleCount(), 4);
    settings.truncates = false;
    Lines(u"1\n2\n3\n4");
    EXPECT_EQ(layout.VisibleCount(), 7);
    settings.bestFitMin = 5;
    settings.bestFitMax = 40;
    Lines(u"1\n2\n3\n4");
    // From the top of the first line to the bottom of the last, with one unit of tolerance over
    // the height of 50.
    EXPECT_LE(layout.Lines().front().top - layout.Lines().back().top + layout.Lines().back().height, 51);
}

TEST_F(TextLayoutTest, BrokenMarkupAndTextStaysLegible) {
    struct {
        std::u16string_view text;
        int glyphs;
    } cases[] = {
        {u"<color=red>abc", 3},  // without an end: to the text's end
        {u"a<b", 3},             // no tag at all
        {u"<size=>a", 8},        // no number
        {u"</b>a", 5},           // an end without a begin
        {u"<quad name=x size=40 width=2/>a", 2},
        {u"<size=99999999999>a</size>", 1},
    };
    for (const auto& entry : cases) {
        layout.Build(entry.text, settings);
        int glyphs = 0;
        for (int unit = 0; unit < static_cast<int>(entry.text.size()); ++unit) glyphs += !IsEmpty(unit);
        EXPECT_EQ(glyphs, entry.glyphs) << std::string(entry.text.begin(), entry.text.end());
    }
    const char16_t halfPair[] = {0xD83D, u'a', 0xDE00, 0};
    layout.Build(halfPair, settings);
    // Halves of a pair that stand alone count as a unit each: three units and the end make four
    // quads.
    EXPECT_EQ(layout.Vertices().size(), 16u);
    layout.Build(std::u16string(300000, u'字'), settings);
    EXPECT_LE(layout.VisibleCount(), 200) << "no more than a page of ten by twenty";
}

TEST_F(TextLayoutTest, StandsWhereItsAlignmentPutsIt) {
    settings.alignment = TextAnchor::LowerRight;
    layout.Build(u"x", settings);
    const UiVertex* quad = layout.Vertices().data();
    EXPECT_GT(quad[0].position.x, 185);
    EXPECT_LE(quad[1].position.x, 200);
    // The lowest line of size 20 begins below -380 in a box that ends at -400.
    EXPECT_LT(quad[0].position.y, -380);
    settings.alignment = TextAnchor::UpperLeft;
    layout.Build(u"x", settings);
    EXPECT_LT(layout.Vertices()[0].position.x, 5);
    EXPECT_GT(layout.Vertices()[0].position.y, -20);
}

}  // namespace
