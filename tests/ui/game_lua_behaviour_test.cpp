/*
 * Checks how scripts attach functions to buttons, toggles, dropdowns and input fields through a
 * behaviour, and when those functions are called. Types and bindings are registered first; then
 * the fixture makes one behaviour, which scripts know as view, and Says(word), whose functions log
 * the word and their number of arguments. Tests work the controls from C++, move time with Seconds
 * and read the log, which Log() empties.
 */
#include "ui/scripts/game_lua_behaviour.h"

#include <gtest/gtest.h>

#include "core/client_types.h"
#include "engine/base/time.h"
#include "engine/frame.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "script/bindings.h"
#include "ui/scripts/lua_behaviour.h"

namespace {

using engine::SceneObject;

class GameLuaBehaviourTest : public testing::Test {
  protected:
    GameLuaBehaviourTest() {
        RegisterClientTypes();
        BindAll(state);
        view = SceneObject::Create("view")->AddComponent<GameLuaBehaviour>();
        state.Globals().Set("view", view);
        Run("log, own = '', {name = 'own'} "
            "function Says(word) return function(...) log = log .. word .. select('#', ...) .. ' ' end end");
    }
    // Runs before the members are destroyed, so the scene's objects go while the script state they
    // may refer to is still alive.
    ~GameLuaBehaviourTest() override { engine::World::Get().Clear(); }

    void Run(const std::string& script) { state.RunText(script, "test"); }
    std::string Log() {
        const auto log = state.Globals().Get<std::string>("log");
        Run("log = ''");
        return log;
    }
    static void Seconds(double seconds) {
        for (double done = 0; done < seconds; done += 0.05) engine::RunFrame(0.05);
    }
    template <class Widget>
    Widget* Add(const std::string& name) {
        SceneObject* object = SceneObject::Create(name);
        object->AddComponent<engine::RectTransform>();
        state.Globals().Set(name, object);
        return object->AddComponent<Widget>();
    }

    engine::script::State state;
    GameLuaBehaviour* view;
};

TEST_F(GameLuaBehaviourTest, AComponentWhoseScriptIsMissingIsNeverTakenForOneThatWorks) {
    // Tried twice, because a component left over from the first failure could make the second call
    // succeed.
    Run("for try = 1, 2 do log = log .. tostring(pcall(view.sceneObject.AddLuaComponent, view.sceneObject, "
        "'No')) .. ' ' end");
    EXPECT_EQ(Log(), "false false ");
    EXPECT_EQ(view->GetComponent<Thessel::LuaBehaviour>(), nullptr);
}

TEST_F(GameLuaBehaviourTest, AButtonShowsThatItWasPressedAndThenCalls) {
    auto* plain = Add<engine::Button>("plain");
    auto* tinted = Add<engine::Button>("tinted");
    auto* image = tinted->Owner()->AddComponent<engine::Image>();
    image->SetColor({1, 0.5f, 1, 0.5f});
    auto* swelling = Add<engine::Button>("swelling");
    auto* silent = Add<engine::Button>("silent");
    Seconds(1);
    Run("view:AddClick(plain.transform, Says 'plain') view:AddClick(tinted.transform, own, Says 'tinted') "
        "view:AddClickWithEffect(swelling.transform, 1, own, Says 'swelling') "
        "view:AddClickWithEffect(silent.transform, 2, own, Says 'silent')");
    // A button added with 2 doesn't call its function, and it doesn't start the waiting time that
    // follows a press.
    silent->Click();
    plain->Click();
    EXPECT_EQ(Log(), "plain2 ") << "at once, and the silent one has taken no time from it";
    Seconds(0.4);
    // A press 0.4 seconds after the last one is dropped, even on another button; after 0.7 it
    // counts.
    tinted->Click();
    Seconds(0.3);
    EXPECT_EQ(Log(), "") << "too soon after the other one";
    tinted->Click();
    Seconds(0.1);
    EXPECT_LT(image->GetColor().r, 0.9f);
    // The function waits until the tint has played. The picture ends white with the alpha it had,
    // so green goes from 0.5 to 1.
    EXPECT_EQ(Log(), "");
    Seconds(0.5);
    EXPECT_EQ(image->GetColor(), (engine::Color{1, 1, 1, 0.5f}));
    EXPECT_EQ(Log(), "tinted2 ");
    swelling->Click();
    Seconds(0.1);
    EXPECT_GT(swelling->GetTransform()->LocalScale().x, 1.05f);
    Seconds(0.5);
    EXPECT_EQ(swelling->GetTransform()->LocalScale(), engine::Vec3(1, 1, 1));
    EXPECT_EQ(Log(), "swelling2 ");
    // A second AddClick on the same button replaces the first function.
    Run("view:AddClick(plain.transform, Says 'newer')");
    plain->Click();
    EXPECT_EQ(Log(), "newer2 ");
    engine::Time::SetScale(0);  // as a button that pauses the game does
    Seconds(1);
    tinted->Click();
    Seconds(1);
    EXPECT_EQ(Log(), "tinted2 ");
}

TEST_F(GameLuaBehaviourTest, EachControlHasOneFunctionUntilItIsCleared) {
    auto* button = Add<engine::Button>("button");
    auto* toggle = Add<engine::Toggle>("toggle");
    auto* dropdown = Add<engine::Dropdown>("dropdown");
    auto* field = Add<engine::InputField>("field");
    dropdown->AddOptions(std::vector<std::string>{"a", "b"});
    // Each control gets a value it doesn't have yet, so that its event fires: 1 - Value() switches
    // the dropdown between a and b.
    const auto change = [&] {
        button->Click();
        toggle->SetIsOn(!toggle->IsOn());
        dropdown->SetValue(1 - dropdown->Value());
        field->SetText(field->GetText() + "x");
        return Log();
    };
    Run("base = SceneObject.Create('base'):AddComponent('Velder.LuaBehaviour') base:AddClick(button, Says "
        "'button') "
        "view:AddToggleClick(toggle:GetComponent(Toggle), own, Says 'toggle') "
        "view:AddDropdown(dropdown, function(option) log = log .. option.text .. ' ' end) "
        "view:AddEventInputFieldValueChanged(field:GetComponent(InputField), own, Says 'field')");
    EXPECT_EQ(change(), "button1 toggle3 b field3 ");
    // A second function is refused for a button of base, a dropdown and an input field, even when
    // the field is asked for another event. A toggle takes the newer one instead. A nil control or
    // function changes nothing.
    Run("assert(not pcall(base.AddClick, base, button, Says 'more')) "
        "assert(not pcall(view.AddDropdown, view, dropdown, Says 'more')) "
        "assert(not pcall(view.AddInputFieldEndEdit, view, field, own, Says 'more')) "
        "view:AddClick(nil, Says 'none') view:AddDropdown(dropdown, nil) "
        "view:AddToggleClick(toggle:GetComponent(Toggle), own, Says 'newer')");
    EXPECT_EQ(change(), "button1 newer3 a field3 ");
    // The button was attached through base and has to be removed there; the view clears only the
    // other three.
    Run("base:RemoveClick(button) view:ClearAllEvents()");
    EXPECT_EQ(change(), "");
    Run("view:AddDropdown(dropdown, Says 'again')");
    // Destroying the behaviour takes its functions off controls that live on.
    view->Owner()->DestroyNow();
    EXPECT_EQ(change(), "");
}

}  // namespace
