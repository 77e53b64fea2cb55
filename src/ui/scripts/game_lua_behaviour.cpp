/*
 * Connects script functions to buttons, toggles, dropdowns and input fields. Each Add method finds
 * the control, records the function under the object's instance id and then adds a listener that
 * calls it with the arguments that suit the control. The records allow one function for an object
 * in each map, and they are what the Remove and Clear methods release. Clicks with an effect take
 * a detour through Press, which limits their rate and calls the script only after the animation.
 */
#include "ui/scripts/game_lua_behaviour.h"

#include <stdexcept>

#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "engine/ui/animate.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "launcher/util.h"

using engine::SceneObject;

namespace {

// Null for a missing object as well as a missing widget, so callers need a single check.
template <class Widget>
Widget* Find(const SceneObject* object) {
    return object ? object->GetComponent<Widget>() : nullptr;
}

// The next step begins when this one has ended, and never if the button has gone by then.
void Swell(engine::RectTransform& rect, const std::function<void()>& done) {
    constexpr float growth = 1.2f, seconds = 0.1f;
    // The scale at the start is the one it returns to: 0.5 grows to 0.6 and shrinks to 0.5 again.
    // The function runs after both steps, about 0.2 seconds after the click.
    const engine::Vec3 scale = rect.LocalScale();
    engine::Scale(rect, scale * growth, seconds).OnComplete([&rect, scale, done] {
        engine::Scale(rect, scale, seconds).OnComplete(done);
    });
}

void Tint(engine::Image& image, const std::function<void()>& done) {
    constexpr float grey = 150.0f / 255, seconds = 0.1f;
    const float alpha = image.GetColor().a;
    engine::ChangeColor(image, {grey, grey, grey, alpha}, seconds).OnComplete([&image, alpha, done] {
        // Ends in white, not in the colour the image had before; only its alpha is kept.
        engine::ChangeColor(image, {1, 1, 1, alpha}, seconds).OnComplete(done);
    });
}

}  // namespace

namespace Velder {

void LuaBehaviour::Describe(engine::TypeBuilder<LuaBehaviour>& type) {
    type.Fields<&LuaBehaviour::data>();
    engine::MayBeStored<LuaBehaviour, &LuaBehaviour::OnClick>();
}

void LuaBehaviour::Add(Functions& functions, const SceneObject& object, const Function& function) {
    // A second function for the same object is an error, not a replacement. Callers that want to
    // replace one call RemoveClick first.
    if (!functions.emplace(object.InstanceId(), function).second)
        throw std::invalid_argument(object.Path() + " has a function already");
}

void LuaBehaviour::Clear(Functions& functions) {
    // The map is emptied before the functions are released, so a release that leads back to it
    // doesn't disturb this loop.
    for (auto& [id, function] : std::exchange(functions, {})) Function(function).Release();
}

void LuaBehaviour::AddClick(SceneObject* object, const Function& function) {
    auto* button = Find<engine::Button>(object);
    if (!button || !function) return;
    // Recorded before the listener is added: if this throws, the button is left as it was.
    Add(buttons, *object, function);
    button->onClick.Add({object, [object, function] { function.Call(object); }});
}

void LuaBehaviour::RemoveClick(SceneObject* object) {
    const auto known = object ? buttons.find(object->InstanceId()) : buttons.end();
    if (known == buttons.end()) return;
    known->second.Release();
    buttons.erase(known);
    // Removes all click listeners of the button, including those that were added elsewhere. A
    // button without a record here is left alone.
    if (auto* button = Find<engine::Button>(object)) button->onClick.Clear();
}

void LuaBehaviour::OnClick() {
    // The object's name selects the script that is called, so renaming the object changes the
    // receiver.
    Util::CallMethod(Owner()->name, "OnClick");
}

void LuaBehaviour::OnClickEvent(SceneObject* clicked) {
    Util::CallMethod(Owner()->name, "OnClick", {clicked});
}

}  // namespace Velder

// --- Buttons

void GameLuaBehaviour::AddClickWithEffect(engine::RectTransform* rect, int clickType, const Table& table,
                                          const Function& function) {
    if (!rect) return;
    // Makes a repeated call replace the earlier function where Add would throw. With an empty
    // function the call only removes.
    RemoveClick(rect->Owner());
    auto* button = Find<engine::Button>(rect->Owner());
    if (!button || !function) return;
    Add(buttons, *rect->Owner(), function);
    button->onClick.Add({this, [=, this] { Press(*rect, clickType, table, function); }});
}

void GameLuaBehaviour::Press(engine::RectTransform& rect, int clickType, const Table& table,
                             const Function& function) {
    constexpr float pause = 0.5f;
    constexpr int tinted = 0, swelling = 1;
    const double now = engine::Time::UiNow();
    // One time serves all buttons with an effect, so a click on one also holds back the others.
    // After a click at 10.0, one at 10.4 is dropped without prolonging the pause, and one at 10.5
    // passes. The pause outlasts the 0.2 seconds of either effect; a second swelling begun halfway
    // would take the enlarged scale for the normal one.
    if (now - lastCallClickTime < pause || (clickType != tinted && clickType != swelling)) return;
    lastCallClickTime = now;
    const auto call = [&rect, table, function] { function.Call(table, &rect); };
    if (clickType == swelling) return Swell(rect, call);
    auto* image = Find<engine::Image>(rect.Owner());
    // Without an image there is nothing to tint, and the script is called at once.
    image ? Tint(*image, call) : call();
}

// --- Other controls

void GameLuaBehaviour::AddToggleClick(engine::Toggle* toggle, const Table& table, const Function& function) {
    if (!toggle) return;
    // Toggles are recorded in the same map as buttons, so an object has one function for both.
    RemoveClick(toggle->Owner());
    if (!function) return;
    Add(buttons, *toggle->Owner(), function);
    toggle->onValueChanged.Add([=](bool isOn) { function.Call(table, toggle, isOn); });
}

void GameLuaBehaviour::AddDropdown(SceneObject* object, const Function& function) {
    auto* dropdown = Find<engine::Dropdown>(object);
    if (!dropdown || !function) return;
    Add(dropdowns, *object, function);
    dropdown->onValueChanged.Add([=](int index) {
        const auto& options = dropdown->Options();
        // The script receives the option itself, not its index; an index outside the present
        // options is ignored.
        if (index >= 0 && static_cast<size_t>(index) < options.size())
            function.Call(options[static_cast<size_t>(index)]);
    });
}

void GameLuaBehaviour::AddInputFieldEndEdit(SceneObject* object, const Table& table,
                                            const Function& function) {
    auto* field = Find<engine::InputField>(object);
    if (!field || !function) return;
    Add(inputFieldEndEdits, *object, function);
    field->onEndEdit.Add([=](const std::string& text) { function.Call(table, object, text); });
}

void GameLuaBehaviour::AddEventInputFieldValueChanged(engine::InputField* field, const Table& table,
                                                      const Function& function) {
    if (!field || !function) return;
    // Shares its map with AddInputFieldEndEdit: a field that has a function for one of the two
    // events makes Add throw for the other. The script gets the field here, but the object there.
    Add(inputFieldEndEdits, *field->Owner(), function);
    field->onValueChanged.Add([=](const std::string& text) { function.Call(table, field, text); });
}

void GameLuaBehaviour::ClearAllEvents() {
    ClearClick();
    ClearDropdown();
    ClearInputFieldEndEdit();
}

void BindGameLuaBehaviour(engine::script::Binder& binder) {
    using engine::script::Overload;
    using Base = Velder::LuaBehaviour;
    using T = GameLuaBehaviour;
    using Function = engine::script::Function;
    using Table = engine::script::Table;
    binder.Class<Base>().Methods<&Base::AddClick, &Base::RemoveClick, &Base::ClearClick>().TakesNil();
    // The base's AddClick is listed again beside the two of this class, so that scripts can reach
    // all three here by the type of their arguments.
    binder.Class<T>()
        .Methods<Overload<SceneObject*, const Function&>(&Base::AddClick),
                 Overload<engine::RectTransform*, const Function&>(&T::AddClick),
                 Overload<engine::RectTransform*, const Table&, const Function&>(&T::AddClick),
                 &T::AddClickWithEffect, &T::AddToggleClick, &T::AddDropdown, &T::AddInputFieldEndEdit,
                 &T::AddEventInputFieldValueChanged>()
        .TakesNil()
        .Methods<&T::ClearAllEvents, &T::ClearDropdown, &T::ClearInputFieldEndEdit>();
}
