/*
 * Checks how chat text is broken into lines, how a bubble takes its size from them and how a
 * broadcast scrolls through its bar. Widths are given as multiples of one wide character measured
 * from the actual font, so the results don't hang on the font's numbers. Some calls go through
 * scripts, which reach the same methods as the C++ code.
 */
#include "ui/text/chat_bubble.h"

#include "text_stage.h"
#include "ui/text/chat_bell_bar.h"
#include "ui/text/text_helper.h"

namespace {

using namespace engine;

class ChatBubbleTest : public TextStage {
  protected:
    ChatBubbleTest() { bubble->text = text; }

    Text* text = Add<Text>("text", {0, 0, 400, 100});
    ChatBubble* bubble = Add<ChatBubble>("bubble");
    const int32_t wide = TextHelper::Advance(*text, U'公');
};

TEST_F(ChatBubbleTest, LinesBreakBeforeEmojiAndWithinTheMarkersOfLinksAndColours) {
    // Room for five wide characters but not for six; the extra 1 keeps rounding from pushing the
    // fifth out.
    bubble->textLimitWidth = 5 * wide + 1;
    const struct {
        const char *message, *broken;
        // Only the visible part of a marker takes up room. In the fifth case the line 一二三四五 is
        // full although the link's opening stands within it. An emoji marker moves to the next
        // line whole, a text with its own line break is left as it is and counts as one line, and
        // "[5#x]" is dropped when something follows it.
        int lines;
    } cases[] = {{"一二三", "一二三", 1},
                 {"一二三四五六七", "一二三四五\n六七", 2},
                 {"一二三四五六七八九十一", "一二三四五\n六七八九十\n一", 3},
                 {"一二三四[0#a]五", "一二三四\n[0#a]五", 2},
                 {"一二[1#2;三四五六七八九十一;red;x]二", "一二[1#2;三四五\n六七八九十\n一;red;x]二", 3},
                 {"[2#red;一二三四五六;x]", "[2#red;一二三四五\n六;x]", 2},
                 {"一二三四五[2#red;六]", "一二三四五\n[2#red;六]", 2},
                 {"一\n二三四五六七八", "一\n二三四五六七八", 1},
                 {"[5#x]", "[5#x]", 1},
                 {"[5#x][0#a]", "[0#a]", 1},
                 {"[1#x][0#a]", "[1#x][0#a]", 1},
                 {"", "", 1}};
    for (const auto& c : cases) {
        // A copy, because GetTextLine puts the line breaks into the text it is given and returns
        // the number of lines.
        std::string message = c.message;
        EXPECT_EQ(bubble->GetTextLine(message), c.lines) << c.message;
        EXPECT_EQ(message, c.broken);
    }
    bubble->textLimitWidth = 1;
    // The emoji character takes four bytes, which have to stay together.
    std::string message = "a\U0001F600[0#a]b";
    bubble->GetTextLine(message);
    EXPECT_EQ(message, "a\n\U0001F600\n[0#a]\nb") << "whatever is too wide has a line of its own";
}

TEST_F(ChatBubbleTest, TheBubbleFitsItsText) {
    bubble->bg = RectOf(Object("bg"));
    bubble->textLimitWidth = 5 * wide + 1;
    EXPECT_EQ(Run("return bubble:SetText('一二三四五六七')"), "2");
    // The width is that of the longest line, five characters, plus 28 for the margins.
    EXPECT_EQ(bubble->bg->Size(), Vec2(static_cast<float>(5 * wide + 28), text->PreferredHeight()));
    // A script's string can't be changed in place, so the broken text comes back as a second
    // result.
    EXPECT_EQ(Run("local lines, broken = bubble:GetTextLine('一二三四五六') return broken"),
              "一二三四五\n六");
}

TEST_F(ChatBubbleTest, ABroadcastRunsThroughItsBarAndGoes) {
    SceneObject* object = Object("bar", {0, 0, 200, 50});
    auto* message = Add<Text>("message", {0, 0, 200, 50}, object);
    auto* bar = object->AddComponent<ChatBellBar>();
    bubble->Owner()->SetParent(object);
    scripts.Globals().Set("bar", bar);
    bar->txtMsg = message;
    bar->viewPort = RectOf(Object("view", {0, 0, static_cast<float>(2 * wide), 50}, object));
    bar->Created();
    // One character's width per second. Four characters in a view of two have to move by two
    // widths, which takes two seconds.
    bar->moveSpeed = static_cast<float>(wide);
    bar->deltaTime = 1;
    const auto place = [&] { return message->Rectangle()->AnchoredPosition().x; };
    // Fifty steps make one second.
    const auto seconds = [](float time) { Step(static_cast<int>(time * 50)); };
    Run("bar:SetBellMessage({chat_text = '一二三四'})");
    seconds(1);
    EXPECT_NEAR(place(), -wide, 1);
    Run("bar:SetBellMessage({chat_text = '一二三四'})");
    EXPECT_EQ(place(), 0) << "a new message begins anew";
    seconds(2.5f);
    EXPECT_NEAR(place(), -2 * wide, 0.01);
    // The end was reached after two seconds, but the bar stays for one more so that it can be
    // read.
    EXPECT_TRUE(object->IsActive());
    seconds(1);
    EXPECT_FALSE(object->IsActive());
    // A number is accepted as text. It fits into the view, so it doesn't move and the bar goes
    // after about one second.
    Run("bar:SetBellMessage({chat_text = 12})");
    EXPECT_EQ(message->GetText(), "12");
    seconds(0.9f);
    EXPECT_EQ(place(), 0);
    EXPECT_TRUE(object->IsActive());
    seconds(0.3f);
    EXPECT_FALSE(object->IsActive());
}

}  // namespace
