/*
 * Types into a focused text field through injected events and real frames, with several events in
 * each frame. The field has to apply them in the order they came, text and keys mixed, as on a
 * slow machine. The same field goes through the whole test, so each step starts from the text,
 * caret and focus that the last one left.
 */
#include "engine/ui/input_field.h"

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"

namespace {

using namespace engine;
using Kind = InputEvent::Kind;

TEST(InputFieldTest, TakesWhatIsTypedInItsOrderHoweverLongAFrameLasts) {
    SceneObject::Create("EventSystem")->AddComponent<EventSystem>();
    SceneObject* canvas = SceneObject::Create("canvas");
    canvas->AddComponent<Canvas>();
    SceneObject* object = SceneObject::Create("field", canvas);
    object->AddComponent<RectTransform>();
    auto* field = object->AddComponent<InputField>();
    // Selecting the object gives the field the keyboard, so no click is needed.
    EventSystem::Current()->SetSelected(object);
    const auto type = [](std::initializer_list<InputEvent> events) {
        for (const InputEvent& event : events) Input::Get().Inject(event);
        RunFrame(0.02);
    };
    // Backspace takes the b, the next text makes 公会, Left steps back over one whole character, and
    // the dash lands between the two.
    type({{.kind = Kind::Text, .text = "公b"},
          {.kind = Kind::KeyDown, .key = Key::Backspace},
          {.kind = Kind::Text, .text = "会"},
          {.kind = Kind::KeyDown, .key = Key::Left},
          {.kind = Kind::Text, .text = "-"}});
    EXPECT_EQ(field->GetText(), "公-会");
    // From the end two Backspaces leave 公, the repeated one counting like the first. Control stays
    // down: A selects all, C copies, the first V replaces the selection and the second appends.
    type({{.kind = Kind::KeyDown, .key = Key::End},
          {.kind = Kind::KeyDown, .key = Key::Backspace},
          {.kind = Kind::KeyDown, .key = Key::Backspace, .isRepeat = true},
          {.kind = Kind::KeyDown, .key = Key::Control},
          {.kind = Kind::KeyDown, .key = Key::A},
          {.kind = Kind::KeyDown, .key = Key::C},
          {.kind = Kind::KeyDown, .key = Key::V},
          {.kind = Kind::KeyDown, .key = Key::V}});
    EXPECT_EQ(field->GetText(), "公公");
    type({{.kind = Kind::LostFocus}});
    int ends = 0;
    // Added only now, so it counts from here on. The edit has outlasted the lost focus, since
    // Enter still ends it.
    field->onEndEdit.Add([&](const std::string&) { ++ends; });
    std::string sent;
    field->onSubmit.Add([&](const std::string& text) { sent += text; });
    type({{.kind = Kind::KeyDown, .key = Key::Enter}});
    EXPECT_FALSE(field->IsFocused()) << "the key that ends an edit doesn't begin the next one";
    // After its release Enter is a new press and begins an edit, which leaves the count of ends at
    // 1.
    type({{.kind = Kind::KeyUp, .key = Key::Enter}, {.kind = Kind::KeyDown, .key = Key::Enter}});
    EXPECT_TRUE(field->IsFocused());
    EXPECT_EQ(ends, 1);
    // Escape and the lost focus share a frame, yet the edit ends only once.
    type({{.kind = Kind::KeyDown, .key = Key::Escape}, {.kind = Kind::LostFocus}});
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(sent, "公公") << "only Enter sends";
    World::Get().Clear();
}

}  // namespace
