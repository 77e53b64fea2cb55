/*
 * Tests helpers and effects that work on a Text or an input field: cutting, colours, spacing,
 * underlines, typed input, rolling numbers and sizes that follow the content. Controls are made on
 * the canvas and put into Lua under their objects' names, so calls can come from scripts or from
 * C++. Meshes and typed input are dealt with in a Step, so the checks on them come after one.
 */
#include "engine/ui/dropdown.h"
#include "text_stage.h"
#include "ui/text/changing_number_txt_component.h"
#include "ui/text/input_field_parts.h"
#include "ui/text/resize_bg.h"
#include "ui/text/text_effects.h"
#include "ui/text/text_helper.h"
#include "ui/text/text_show_controller.h"
#include "ui/text/ui_tips_util.h"

namespace {

using namespace engine;

class TextPartsTest : public TextStage {};

TEST_F(TextPartsTest, TextsAreCutWhereTheyStopFitting) {
    auto* text = Add<Text>("text");
    const int32_t wide = TextHelper::Advance(*text, U'公');
    ASSERT_GT(wide, 10);
    // A character that crosses the edge stays if more than half of it fits: at 1.25 widths the
    // second is dropped, at 1.75 it is kept.
    const auto strip = [&](int32_t width) { return TextHelper::StripLength(*text, "公会公", width); };
    EXPECT_EQ(strip(2 * wide), "公会");
    EXPECT_EQ(strip(wide + wide / 4), "公") << "mostly outside";
    EXPECT_EQ(strip(wide + wide * 3 / 4), "公会");
    EXPECT_EQ(strip(3 * wide), "公会公");
    scripts.Globals().Set("wide", wide);
    // Two widths hold one character and the suffix. At three the text fits whole and gets no
    // suffix.
    EXPECT_EQ(Run("return TextHelper.StripLengthWithSuffix(text, '公会公', '会', 2 * wide)"), "公会");
    EXPECT_EQ(Run("return TextHelper.StripLengthWithSuffix(text, '公会公', '会', 3 * wide)"), "公会公");
    EXPECT_EQ(Run("return TextHelper.TextRetract('a') .. TextHelper.TextRetract(nil)"), "\u3000\u3000a");
    Run("TextHelper.TextColor(text, 255, 0, 51, 255) TextHelper.TextColor(nil, 1, 1, 1, 1)");
    EXPECT_EQ(text->GetColor(), Color(1, 0, 0.2f, 1));
}

TEST_F(TextPartsTest, ColoursFollowToggleAndButton) {
    auto* text = Add<Text>("text");
    text->SetColor({0, 0, 1, 1});
    auto* button = Add<Button>("button");
    button->SetInteractable(false);
    Run("TextHelper.SetTextColorWithButtonEnable(text, button)");
    EXPECT_EQ(text->GetColor(), Color());
    button->SetInteractable(true);
    // The colour from before the first call was remembered, so a usable button brings the blue
    // back.
    Run("TextHelper.SetTextColorWithButtonEnable(text, button)");
    EXPECT_EQ(text->GetColor(), Color(0, 0, 1, 1));

    auto* label = Add<Text>("label");
    auto* outline = label->Owner()->AddComponent<Outline>();
    auto* toggle = Add<Toggle>("toggle");
    auto* colors = label->Owner()->AddComponent<TextShowController>();
    colors->toggle = toggle;
    colors->color1 = colors->color3 = {1, 0, 0, 1};
    colors->color2 = colors->color4 = {0, 1, 0, 1};
    Step();
    EXPECT_EQ(label->GetColor(), colors->color2);
    toggle->SetIsOn(true);
    EXPECT_EQ(label->GetColor(), colors->color1);
    EXPECT_EQ(outline->EffectColor(), colors->color3);
    toggle->SetInteractable(false);
    // With interaction off, the disabled colour takes the place of color2, which belongs to a
    // toggle that is off.
    toggle->SetIsOn(false);
    EXPECT_EQ(label->GetColor(), colors->colorDisable1);
}

TEST_F(TextPartsTest, LettersAreSpacedAndUnderlined) {
    auto* text = Add<Text>("text", {0, 0, 400, 100});
    text->SetText("a b\nab");
    Step();
    // A copy, because the effects change the mesh; the reference mesh below shows what each later
    // Step has built.
    const std::vector<UiVertex> plain(text->Mesh().Vertices().begin(), text->Mesh().Vertices().end());
    text->Owner()->AddComponent<TextCharSpacing>()->charSpacing = 2;
    auto* line = text->Owner()->AddComponent<UnderLineEffect>();
    line->text = text;
    line->useTextSameColor = true;
    text->MarkVerticesDirty();
    Step();
    const UiMesh& mesh = text->Mesh();
    ASSERT_EQ(mesh.VertexCount(), static_cast<int>(plain.size()) + 4);
    EXPECT_EQ(mesh.Vertex(3), plain[3]);
    // The second quad moves by 4, twice the charSpacing of 2, while the first stays where it was.
    EXPECT_FLOAT_EQ(mesh.Vertex(4).position.x, plain[4].position.x + 4);
    // One bar serves both lines. Its four vertices come after those of the letters, and it is 4
    // high.
    const int bar = static_cast<int>(plain.size());
    EXPECT_EQ(mesh.Vertex(bar).color, Color32());
    EXPECT_LE(mesh.Vertex(bar).position.y, plain[plain.size() - 1].position.y);
    EXPECT_FLOAT_EQ(mesh.Vertex(bar).position.y - mesh.Vertex(bar + 3).position.y, 4);
    EXPECT_GE(mesh.Vertex(bar + 1).position.x, plain[5].position.x) << "as wide as the wider line";
    text->SetText("");
    Step();
    EXPECT_EQ(mesh.VertexCount(), 0);
}

TEST_F(TextPartsTest, InputFieldsRefuseEmojiCountAndCut) {
    auto* field = Add<FilterInputField>("field");
    auto* count = Add<Text>("count");
    auto* counter = field->Owner()->AddComponent<InputFieldHelper>();
    // Set by hand, since AddTo would use the object's name, field, which already stands for the
    // input field.
    scripts.Globals().Set("counter", counter);
    field->SetCharacterLimit(30);
    Run("counter.inputField = field counter.txtNum = count");
    Step();
    EventSystem::Current()->SetSelected(field->Owner());
    const auto type = [](const char* typed) {
        Input::Get().Inject({.kind = InputEvent::Kind::Text, .text = typed});
        Step();
    };
    // U+2702 and U+27B0 are refused while U+2701, just below them, is kept. What is left counts as
    // 3 characters, though it takes 7 bytes.
    type("a\U0001F600\u2702\u27B0\u2701公");
    EXPECT_EQ(field->GetText(), "a\u2701公");
    EXPECT_EQ(count->GetText(), "3/30");

    auto* limited = Add<InputField>("limited");
    auto* limit = limited->Owner()->AddComponent<InputFieldLimitController>();
    limit->inputField = limited;
    limited->SetCharacterLimit(5);
    Step();
    // Text within the limit of 5 stays, blanks included. Going beyond it brings a stricter cut:
    // blanks go, and a wide character counts as two, so six of them become two, as a third would
    // make 6.
    const std::pair<const char*, const char*> cases[] = {{"abcdefg", "abcde"},
                                                         {"公公公公公公", "公公"},
                                                         {"公公公公公", "公公公公公"},
                                                         {"a b c d", "abc"},
                                                         {"a b", "a b"}};
    for (const auto& [typed, left] : cases) {
        limited->SetText("");
        EventSystem::Current()->SetSelected(limited->Owner());
        type("");
        for (const char* rest = typed; *rest; ++rest) {
            // The bytes that carry on a UTF-8 character are joined to its first, so it is typed
            // whole. The closing zero isn't such a byte and ends the inner loop too.
            std::string character(1, *rest);
            while ((rest[1] & 0xC0) == 0x80) character += *++rest;
            type(character.c_str());
        }
        limited->Deactivate();
        EventSystem::Current()->SetSelected(nullptr);
        EXPECT_EQ(limited->GetText(), left);
    }
}

TEST_F(TextPartsTest, ASecondTapTakesTheKeyboardAgain) {
    auto* field = AddTo<InputField>(Box(canvas, "field", {0, 0, 100, 100}));
    field->Owner()->AddComponent<ClickSelectInputField>();
    Step();
    int ends = 0;
    field->onEndEdit.Add([&](const std::string&) { ++ends; });
    const auto tap = [] {
        Press({50, 50});
        Release({50, 50});
    };
    tap();
    tap();
    EXPECT_EQ(ends, 0);
    Step(20);
    tap();
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(field->IsFocused());
    // The field outlives this function until the stage clears the world. An end of editing after
    // this would write to ends, which is gone by then.
    field->onEndEdit.Clear();
}

TEST_F(TextPartsTest, NumbersRollToTheirTarget) {
    auto* text = Add<Text>("text");
    auto* number = text->Owner()->AddComponent<ChangingNumberTxtComponent>();
    scripts.Globals().Set("number", number);
    Run("done = 0 number.OnComplete = function() done = done + 1 end number:Change(0, 100)");
    EXPECT_EQ(text->GetText(), "4");
    Step(4);
    EXPECT_EQ(text->GetText(), "8");
    // The first roll is still going on, so the new one starts from the 8 that shows and not from
    // 100. With no roll under way the first argument counts, as further down where 100 goes to 97.
    Run("number:Change(100, 200)");
    EXPECT_EQ(text->GetText(), "15") << "from the number that shows, in steps of 7";
    number->Owner()->SetActive(false);
    number->Owner()->SetActive(true);
    Step(100);
    EXPECT_EQ(text->GetText(), "200");
    // The first roll was replaced before its end and doesn't report.
    EXPECT_EQ(Run("return done"), "1");
    Run("number.number = 200 number.duration = 0 number.number = -2000000000");
    EXPECT_EQ(text->GetText(), "-2000000000");
    Run("number.duration = 1.5 number:Change(100, 0)");
    EXPECT_EQ(text->GetText(), "97");
    // The flag again keeps the handler from starting another roll when the one it started ends.
    Run("number.OnComplete = function() if not again then again = true number:Change(0, 5) end end");
    Step(200);
    EXPECT_EQ(text->GetText(), "5");
}

TEST_F(TextPartsTest, TipsFitTheirContent) {
    SceneObject* tip = Object("tip", {0, 0, 300, 10});
    RectTransform* rect = RectOf(tip);
    scripts.Globals().Set("tip", rect);
    Object("left", {0, 100, 50, 40}, tip);
    Object("right", {60, 115, 50, 60}, tip);
    Object("below", {0, 60, 50, 20}, tip);
    Object("hidden", {0, 0, 50, 500}, tip)->SetActive(false);
    Object("gone", {0, 0, 50, 500}, tip)->Destroy();
    RectOf(Object("back", {}, tip))->FillParent();
    // The boxes left and right overlap in height, so the taller, 60, counts for both; 20 from
    // below and the gap of 5 make 85. The hidden, destroyed and filling children add nothing. The
    // last argument is an upper limit, 70 in the next call and none when it is 0.
    Run("UITipsUtil.FitChildrenHeight(tip, 5, 0)");
    EXPECT_EQ(rect->SizeDelta(), Vec2(300, 85));
    Run("UITipsUtil():FitChildrenHeight(tip, 5, 70)");
    EXPECT_EQ(rect->SizeDelta().y, 70);
    UITipsUtil::FitterChildWidth(*rect, 5);
    EXPECT_EQ(rect->SizeDelta().x, 105);

    auto* text = Add<Text>("text", {0, 0, 200, 10});
    auto* back = text->Owner()->AddComponent<ResizeBg>();
    scripts.Globals().Set("back", back);
    back->bg = RectOf(Object("bg", {0, 0, 220, 30}));
    back->layout = text->Rectangle();
    Step();
    // The background began 20 wider and 20 higher than the text, 220 by 30 against 200 by 10. It
    // keeps that margin, so a height of 40 gives 60.
    text->Rectangle()->SetSizeDelta({200, 40});
    Step(2);
    EXPECT_EQ(back->bg->Size(), Vec2(220, 60));
    Run("back.manual = true back.overSizeHeight = 6 back:SetText('a') back:ManualResize(10)");
    EXPECT_EQ(back->bg->Size(), Vec2(200, 10));
}

}  // namespace
