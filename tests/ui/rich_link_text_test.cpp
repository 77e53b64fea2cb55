/*
 * Tests a text that turns markers such as [0#smile], [1#2;shown;red;x] and [2#red;hi] into quad,
 * link and colour tags. Display sets a string on the fixture's one text and reads the tags back; a
 * Step then builds the mesh, after which the tests look at link vertices and boxes, emoji images
 * and taps. Scripts reach the same text as the global line, so some checks run through Lua.
 */
#include "ui/text/rich_link_text.h"

#include <random>

#include "engine/base/console.h"
#include "text_stage.h"
#include "ui/scripts/lua_events_register.h"

namespace {

using namespace engine;

class RichLinkTextTest : public TextStage {
  protected:
    // Made once the base constructor has set up canvas, font and scripts. Object has already
    // removed the box's own Image, so Images below finds emoji alone.
    RichLinkText* line = Add<RichLinkText>("line", {100, 100, 400, 200});

    std::string Display(const std::string& sent) const {
        line->SetText(sent);
        return line->GetText();
    }
    std::vector<Image*> Images() const {
        std::vector<Image*> shown;
        for (Image* image : line->Owner()->GetComponentsInChildren<Image>()) {
            if (image->IsEnabled()) shown.push_back(image);
        }
        return shown;
    }
};

TEST_F(RichLinkTextTest, MarkersOfOtherPlayersBecomeTagsOrStayAsTheyAre) {
    // Kind 0 becomes a quad, 1 a link, 2 a colour, and the unknown kind 7 vanishes. A marker
    // without a closing bracket, a needed part or a number that fits stays as typed; 99999999999
    // is beyond 32 bits. Of two closing brackets in a row the first belongs to the name.
    const std::pair<const char*, const char*> cases[] = {
        {"[2#red;hi[0#smile]]", "<color=red>hi<quad name=smile size=42 width=1/></color>"},
        {"hi[0#smile][2#yellow;yo][7#x]!", "hi<quad name=smile size=42 width=1/><color=yellow>yo</color>!"},
        {"[2#red;a;b]", "<color=red>a</color>"},
        {"[1#2;abc;#FF0000;x]", "<a href=2;abc;#FF0000;x>abc</a>"},
        {"[1#2;a\nb;red]", "<a href=2;ab;red>a\nb</a>"},
        {"[0#a]]b]", "<quad name=a] size=42 width=1/>b]"},
        {"[#hi] [-#x] [99999999999#x] [1#x] [2#]", "[#hi] [-#x] [99999999999#x] [1#x] [2#]"},
        {"[[0#a] [x#a] [0#", "[<quad name=a size=42 width=1/> [x#a] [0#"},
        {"plain", "plain"}};
    for (const auto& [sent, shown] : cases) {
        EXPECT_EQ(Display(sent), shown);
        EXPECT_EQ(Display(shown), shown) << "what was read back may be set again";
    }
    // The way back to a marker. Size 30.5 is read as a number, but 1. with nothing behind the
    // point isn't, so that quad is left as it is.
    EXPECT_EQ(
        Run("return line:GetSendServerString('x<quad name=smile size=30.5 width=1 />y<quad name=z size=1. "
            "width=1/>')"),
        "x[0#smile]y<quad name=z size=1. width=1/>");
    EXPECT_EQ(Run("return RichLinkText.assistRegex:Matches('a[0#b]')[0][2]"), "b");
    // The tag outlasts putting Emoji back to 0, so markers are turned when the text is set, not
    // when it is read. Left at 5, Emoji would change later tests.
    EXPECT_EQ(Run("RichLinkText.Emoji = 5; line.text = '[5#a]' RichLinkText.Emoji = 0 return line.text"),
              "<quad name=a size=42 width=1/>");
}

TEST_F(RichLinkTextTest, ATextThatWasNeverShownTakesEmojiAndTellsItsSize) {
    SceneObject* hidden = Object("hidden");
    hidden->SetActive(false);
    auto* pattern = Add<RichLinkText>("pattern", {0, 0, 400, 100}, hidden);
    for (const char* sent :
         {"[0#a]公会公会", "公会公会公会公会公会公会公会公会公会公会公会公会公会公会公会公会"}) {
        Display(sent);
        pattern->SetText(sent);
        EXPECT_EQ(pattern->PreferredWidth(), line->PreferredWidth());
        EXPECT_EQ(pattern->PreferredHeight(), line->PreferredHeight());
    }
    // One that is hidden now gets its pictures meanwhile.
    line->Owner()->SetActive(false);
    line->SetText("[0#a][0#b]");
    line->Owner()->SetActive(true);
    EXPECT_EQ(Images().size(), 2u);
}

TEST_F(RichLinkTextTest, ALinkKnowsItsVertices) {
    Display("ab[1#2;公会;#FF0000;x]c[1#3;d;nocolour;]");
    ASSERT_EQ(line->Hrefs().size(), 2u);
    const RichLinkText::HrefInfo& link = line->Hrefs()[0];
    // Four vertices a character: 68 is 17 times 4, the two letters of ab and 15 more, as many as a
    // colour tag with #FF0000 has. The link's own two characters end at 68 + 8 - 1 = 75.
    EXPECT_EQ(link.startIndex, 68);
    EXPECT_EQ(link.endIndex, 75);
    EXPECT_EQ(link.name, "2;公会;#FF0000;x");
    EXPECT_EQ(link.color, Color(1, 0, 0, 1));
    EXPECT_EQ(line->Hrefs()[1].color.a, 0);

    Display("[1#2;a;red;data]");
    EXPECT_LT(line->PreferredWidth(), 30) << "a link's data takes no room";
    Display("ab[1#2;abc]");
    EXPECT_TRUE(line->Hrefs().empty());
    Step();
    EXPECT_EQ(line->Mesh().VertexCount(), 0);
}

TEST_F(RichLinkTextTest, EmojiAreImagesThatAreUsedAgain) {
    auto asset = std::make_shared<SpriteAsset>();
    for (const char* name : {"smile", "cry"}) {
        auto sprite = std::make_shared<Sprite>();
        sprite->name = name;
        asset->listSpriteGroup.push_back({.tag = name, .listSpriteInfor = {{.sprite = sprite}}});
    }
    line->Owner()->AddComponent<TarnGame::ImagePool>()->asset = asset;
    Display("ab[0#smile]c[0#cry]");
    Step();
    std::vector<Image*> images = Images();
    ASSERT_EQ(images.size(), 2u);
    EXPECT_EQ(images[1]->GetSprite()->name, "cry");
    // The emoji is the third character, so its fourth vertex is number 11. Adding 21, half the
    // tag's size of 42, leads from that corner to the middle of the image.
    const Vec2 corner = line->Layout().Vertices()[2 * 4 + 3].position;
    EXPECT_GT(corner.x, 0);
    EXPECT_EQ(images[0]->Rectangle()->AnchoredPosition(), corner + Vec2(21)) << "on its place in the line";
    EXPECT_EQ(line->Mesh().VertexCount(), 3 * 4) << "nothing is drawn below it";

    Display("[0#cry]<quad name=none size=50% width=1/>");
    Display("[0#cry]");
    ASSERT_EQ(Images(), std::vector{images[0]});
    EXPECT_EQ(images[0]->GetSprite()->name, "cry");
    Display("[0#cry][0#smile]");
    EXPECT_EQ(Images(), images);
    line->ClearImages();
    Step();
    Display("[0#smile]");
    EXPECT_EQ(Images().size(), 1u);
}

TEST_F(RichLinkTextTest, ATapOnAnyLineOfALinkReportsIt) {
    AddTo<LuaEventsRegister>(Object("events"));
    Run("taps = '' events:AddHrefClick(line, function(link) taps = taps .. link .. ' ' end)");
    Display("一二[1#2;三四五六七八九十一二三四五六七八九十一二三四五六;red;x]七");
    Step();
    ASSERT_EQ(line->Hrefs().size(), 1u);
    const std::vector<Rect> boxes = line->Hrefs()[0].boxes;
    ASSERT_EQ(boxes.size(), 2u);
    // The last 8 vertices are two bars of 4, one for each box. The first reaches 2 above and 2
    // below its box's lower edge.
    const int underline = line->Mesh().VertexCount() - 8;
    EXPECT_FLOAT_EQ(line->Mesh().Vertex(underline).position.y, boxes[0].y + 2);
    EXPECT_FLOAT_EQ(line->Mesh().Vertex(underline + 3).position.y, boxes[0].y - 2);
    EXPECT_FLOAT_EQ(line->Mesh().Vertex(underline + 5).position.x, boxes[1].Right());
    // Boxes are relative to the text's lower left corner, which lies at 100, 100. Reading taps
    // also empties it, so one tap's report can't pass for the next one's.
    const auto tap = [&](const Vec2& at) {
        Press(Vec2(100) + at);
        Release(Vec2(100) + at);
        return Run("local all = taps taps = '' return all");
    };
    for (const Rect& box : boxes)
        EXPECT_EQ(tap({box.x + 5, box.y + 5}), "2;三四五六七八九十一二三四五六七八九十一二三四五六;red;x ");
    EXPECT_EQ(tap({boxes[0].x - 5, boxes[0].y + 5}), "");
}

TEST_F(RichLinkTextTest, NoLineBreaksIt) {
    // Parts of markers and tags, with a byte that UTF-8 doesn't allow and a number beyond 32 bits.
    // The fixed seed joins them the same way on each run.
    const std::string pieces[] = {
        "[",      "]",       "[0#",  "[1#", "[2#",         ";",        "#",          "<quad name=",
        " size=", " width=", "/>",   "4",   "%",           "<a href=", ">",          "</a>",
        "公",     "\n",      "\xFF", "a b", "<color=red>", "</color>", "\U0001F600", "99999999999"};
    std::minstd_rand random(7);
    console::SetPrinted(LogKind::Exception);
    for (int i = 0; i < 1500; ++i) {
        std::string sent;
        for (unsigned n = random() % 30; n > 0; --n) sent += pieces[random() % std::size(pieces)];
        SCOPED_TRACE(sent);
        line->SetText(sent);
        Step();
        // A link without characters ends one vertex before it starts, hence the 1.
        for (const RichLinkText::HrefInfo& link : line->Hrefs())
            EXPECT_LE(link.startIndex, link.endIndex + 1);
        line->GetSendServerString(sent);
    }
    for (const std::string& piece : pieces) {
        std::string sent;
        for (int i = 0; i < 20000; ++i) sent += piece;
        line->SetText(sent);
    }
    console::SetPrinted(LogKind::Log);
}

}  // namespace
