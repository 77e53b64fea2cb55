/*
 * Tests that a brush gives the controls under a window the texts a table holds under their names.
 * Adding TextBrush and taking one Step fills a hidden Text, a Dropdown and a menu, while a name
 * without a row keeps its text; a later call brushes one label in another language.
 */
#include "ui/text/text_brush.h"

#include "ui/widgets/menus.h"
#include "window_stage.h"

namespace {

class TextBrushTest : public WindowStage {
  protected:
    // The label's cell holds a backslash and an n, which must come out as a line break; commas
    // inside quotes part the entries of a list.
    TextBrushTest()
        : WindowStage({{"Assets/GameRoot/Config/StaticData/Tables/locationClientTable.csv",
                        "Id,cn,twcn\nlabel,a\\nb,c\nlist,\"x,y,z\",\"u,v\"\n"}}) {}
};

TEST_F(TextBrushTest, ControlsGetTheTextsOfTheirNames) {
    engine::SceneObject* window = engine::SceneObject::Create("window");
    const auto control = [&](const char* name) { return engine::SceneObject::Create(name, window); };
    auto* label = control("label")->AddComponent<engine::Text>();
    auto* other = control("other")->AddComponent<engine::Text>();
    other->SetText("own");
    auto* list = control("list")->AddComponent<engine::Dropdown>();
    list->AddOptions(std::vector<std::string>{"old", "older"});
    list->SetValue(1);
    auto* menu = control("list")->AddComponent<UIMenuView>();
    label->Owner()->SetActive(false);
    auto* brush = window->AddComponent<TextBrush>();
    Step();
    EXPECT_EQ(label->GetText(), "a\nb");
    EXPECT_EQ(other->GetText(), "own");
    ASSERT_EQ(list->Options().size(), 3u);
    EXPECT_EQ(list->Options()[2].text, "z");
    EXPECT_EQ(list->Value(), 1) << "what a script has chosen stays so";
    EXPECT_EQ(menu->DataList, (std::vector<std::string>{"x", "y", "z"}));
    brush->myLT = TextBrush::LanguageType::twCn;
    brush->BrushText({label});
    EXPECT_EQ(label->GetText(), "c");
}

}  // namespace
