/*
 * Works toggles, sliders, buttons, dropdowns and text fields with simulated touches and typing,
 * and compares their values, calls back, meshes and log lines. Each test puts its control together
 * from boxes on the stage's canvas and sets references between the parts through reflection, as a
 * template would. Pointer positions use the same coordinates as the boxes on the canvas, with y
 * upwards. Callbacks append to local strings or counters, which are compared at the end or reset
 * before the part that matters.
 */
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/gfx/texture.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/shadow.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "sample_font.h"
#include "ui_stage.h"

namespace {

using namespace engine;

class ControlTest : public UiStage {
  protected:
    static void Tap(const Vec2& at) {
        Press(at);
        Release(at);
    }
    // Fields that only a template sets.
    template <class T>
    static void SetField(Object& object, std::string_view name, const T& value) {
        // Goes from the object's own type up through its bases, so that inherited fields are found
        // too. T must be exactly the field's type, Ref included, because the value is written
        // through a plain pointer cast; a name that matches no field changes nothing.
        for (const TypeInfo* type = &object.Type(); type; type = type->base) {
            for (const FieldInfo& field : type->fields) {
                if (field.name == name) *static_cast<T*>(field.In(&object)) = value;
            }
        }
    }
};

TEST_F(ControlTest, OneToggleOfAGroupIsOn) {
    auto* group = canvas->AddComponent<ToggleGroup>();
    std::vector<Toggle*> toggles;
    std::string told;
    for (int i = 0; i < 3; ++i) {
        // The boxes start 100 apart and are 90 wide, so x = 50 hits toggle 0 and x = 250 hits
        // toggle 2.
        auto* toggle =
            Box(canvas, "toggle", {static_cast<float>(i * 100), 0, 90, 90})->AddComponent<Toggle>();
        toggle->SetGroup(group);
        toggle->onValueChanged.Add([&told, i](bool on) { told += std::to_string(i) + (on ? "+ " : "- "); });
        toggles.push_back(toggle);
    }
    Step();
    toggles[1]->SetIsOn(true);
    Tap({50, 50});
    Tap({250, 50});
    Tap({250, 50});
    toggles[2]->SetIsOn(false);
    // The toggle that goes off tells before the one that goes on. The second tap on toggle 2 and
    // the SetIsOn(false) leave no trace, because the group keeps one on; only SwitchAllOff may
    // clear it.
    EXPECT_EQ(told, "1+ 1- 0+ 0- 2+ ") << "the last one stays on";
    EXPECT_EQ(group->Active(), toggles[2]);
    group->SwitchAllOff();
    EXPECT_EQ(group->Active(), nullptr);
}

TEST_F(ControlTest, ASliderFollowsThePointerAndItsLimits) {
    SceneObject* track = Box(canvas, "track", {100, 100, 200, 20});
    auto* handle = RectOf(Box(track, "handle", {0, 0, 20, 0}));
    auto* slider = track->AddComponent<Slider>();
    SetField(*slider, "handleRect", Ref<RectTransform>(handle));
    int told = 0;
    slider->onValueChanged.Add([&](float) { ++told; });
    slider->SetLimits(10, 20);
    EXPECT_FLOAT_EQ(slider->Value(), 10);
    // Forgets what SetLimits told when it lifted the value to 10.
    told = 0;
    // The track reaches from x = 100 to 300, so 200 is its middle: 10 + 0.5 * 10 = 15.
    Press({200, 110});
    EXPECT_NEAR(slider->Value(), 15, 0.1f);
    MoveTo({900, 110});
    Release({900, 110});
    EXPECT_FLOAT_EQ(slider->Value(), 20);
    slider->SetValue(99);
    // The press and the move tell once each. The release happens where the pointer already was,
    // and 99 is cut to 20, which the slider has already.
    EXPECT_EQ(told, 2) << "an equal value isn't told";
}

TEST_F(ControlTest, AButtonThatSwapsPicturesKeepsAnIconSetMeanwhile) {
    SceneObject* object = Box(canvas, "button", {0, 0, 100, 100});
    auto* button = object->AddComponent<Button>();
    button->SetTransition(Selectable::Transition::SpriteSwap);
    auto* image = object->GetComponent<Image>();
    const auto icon = Sprite::Create(Texture::White()), pressed = Sprite::Create(Texture::Missing());
    // Only the pressed state has a picture. A null entry stands for the image's own sprite, which
    // is why the icon has to come back after the release.
    SetField(*button, "sprites", Selectable::Sprites{nullptr, pressed, nullptr});
    Step();
    // Set after the button has been through a frame: a button that remembered the sprite it
    // started with would bring back the wrong one.
    image->SetSprite(icon);
    Press({50, 50});
    EXPECT_EQ(image->MainTexture(), pressed->texture);
    Release({50, 50});
    EXPECT_EQ(image->MainTexture(), icon->texture);
}

TEST_F(ControlTest, AnOutlineLiesBehindItsGraphicOnAllSides) {
    SceneObject* object = Box(canvas, "box", {0, 0, 100, 100});
    auto* outline = object->AddComponent<Outline>();
    outline->SetEffectDistance({2, 2});
    outline->SetEffectColor({0, 0, 0, 1});
    object->GetComponent<Image>()->SetColor({1, 1, 1, 0.5f});
    Step();
    const std::vector<UiVertex> mesh = object->GetComponent<Image>()->Mesh().TriangleStream();
    // Four shifted copies and the graphic itself are five quads of six vertices each. The copies
    // come first in order to be drawn behind, so the graphic begins at 4 * 6 = 24.
    ASSERT_EQ(mesh.size(), 30u);
    // The copy's alpha is multiplied by the graphic's: 1 * 0.5 of 255, rounded to 128.
    EXPECT_EQ(mesh.front(), (UiVertex{{2, 2, 0}, {0, 0, 0, 128}, {0, 0}}));
    EXPECT_EQ(mesh[24], (UiVertex{{0, 0, 0}, {255, 255, 255, 128}, {0, 0}}));
    outline->SetEnabled(false);
    Step();
    // Four, not six, because this counts the vertices that the two triangles share.
    EXPECT_EQ(object->GetComponent<Image>()->Mesh().VertexCount(), 4);
}

TEST_F(ControlTest, ADropdownShowsItsOptionsAndTakesOne) {
    SceneObject* object = Box(canvas, "dropdown", {100, 300, 200, 40});
    SceneObject* pattern = Box(object, "template", {0, -120, 200, 120});
    Box(pattern, "row", {0, 80, 200, 40})->AddComponent<Toggle>();
    auto* dropdown = object->AddComponent<Dropdown>();
    SetField(*dropdown, "template", Ref<SceneObject>(pattern));
    // The pattern is only copied from; switched off, it is neither seen nor hit by the taps below.
    pattern->SetActive(false);
    dropdown->AddOptions(std::vector<std::string>{"one", "two", "three"});
    int chosen = -1;
    dropdown->onValueChanged.Add([&](int value) { chosen = value; });
    Step();
    Tap({150, 320});
    EXPECT_TRUE(dropdown->IsShown());
    Step();
    Tap({150, 280 - 60});  // the second row
    EXPECT_EQ(chosen, 1);
    EXPECT_FALSE(dropdown->IsShown());
    Tap({150, 320});
    Step();
    Tap({900, 20});
    EXPECT_FALSE(dropdown->IsShown()) << "a tap elsewhere puts it away";
    EXPECT_EQ(dropdown->Value(), 1);
    // Three options and seven more are ten rows of 40, so the list needs 400 where the template
    // has 120.
    dropdown->AddOptions(std::vector<std::string>(7, "more"));
    // Changed after the template was made and before the list is, so the list can't simply keep
    // the template's layer.
    canvas->SetLayer(7);
    dropdown->Show();
    const RectTransform* list = RectOf(object->Find("Dropdown List"));
    EXPECT_EQ(list->Owner()->Layer(), 7) << "the canvas's camera sees it";
    EXPECT_EQ(list->Size().y, 400) << "it has room for all rows";
    EXPECT_EQ(list->LocalPosition().y + list->LocalRect().Top(), 0) << "and still hangs from the same place";
}

TEST_F(ControlTest, AFieldTakesABookWithoutStalling) {
    SceneObject* object = Box(canvas, "field", {0, 0, 200, 40});
    auto* text = Box(object, "text", {0, 0, 200, 40})->AddComponent<Text>();
    text->SetFont(LoadSampleFont());
    auto* field = object->AddComponent<InputField>();
    SetField(*field, "textComponent", Ref<Text>(text));
    Step();
    Tap({50, 20});
    // Stands before the subscription, since a failed ASSERT leaves the test at once and would
    // leave behind a listener that writes to a dead local.
    ASSERT_TRUE(field->IsFocused());
    std::vector<std::string> lines;
    const int log = console::Subscribe([&](const LogMessage& message) { lines.emplace_back(message.text); });
    const double begin = Time::RealNow();
    Input::Get().Inject({.kind = InputEvent::Kind::Text, .text = std::string(1000000, 'x')});
    Step(2);
    // The surplus is cut off and one message tells of it, however many characters are lost.
    EXPECT_EQ(field->GetText().size(), 65536u);
    EXPECT_LT(Time::RealNow() - begin, 60) << "a busy machine and a debugging build included";
    // The field keeps the whole string, but hands its Text only the stretch that fits the width of
    // 200. That keeps the layout short.
    EXPECT_GT(text->GetText().size(), 5u) << "the end with the caret is in view";
    EXPECT_LT(text->GetText().size(), 60u);
    console::Unsubscribe(log);
    EXPECT_EQ(lines, std::vector<std::string>{"canvas/field takes 65536 characters at most"});
}

TEST_F(ControlTest, AFieldOutlivesItsText) {
    SceneObject* object = Box(canvas, "field", {0, 0, 200, 40});
    auto* text = Box(object, "text", {0, 0, 200, 40})->AddComponent<Text>();
    auto* field = object->AddComponent<InputField>();
    SetField(*field, "textComponent", Ref<Text>(text));
    Step();
    Tap({50, 20});
    Step();
    // Only the component goes; its scene object stays. The field's reference is now empty, yet
    // typing has to work on, as the field holds the string itself.
    text->DestroyNow();  // the caret stays on its object
    Input::Get().Inject({.kind = InputEvent::Kind::Text, .text = "a"});
    Step(2);
    EXPECT_EQ(field->GetText(), "a");
}

TEST_F(ControlTest, ATextNamesItsFaultsOnceAndShowsWhatItCan) {
    std::vector<std::string> lines;
    const int log = console::Subscribe([&](const LogMessage& message) { lines.emplace_back(message.text); });
    for (const char* fault : {"a\xff", "<b>a"}) {
        SceneObject* object = Box(canvas, "text", {0, 0, 200, 40});
        object->GetComponent<Image>()->DestroyNow();
        auto* label = object->AddComponent<Text>();
        label->SetFont(LoadSampleFont());
        label->SetText(fault);
        Step(2);
        // Another string with the same fault: four faulty texts may give only two messages, one
        // for each label.
        label->SetText(std::string(fault) + "b");
        Step(2);
        EXPECT_GT(label->Layout().Lines().size(), 0u);
    }
    console::Unsubscribe(log);
    EXPECT_EQ(lines, (std::vector<std::string>{"canvas/text: its text isn't valid UTF-8",
                                               "canvas/text: markup in its text has no end"}));
}

}  // namespace
