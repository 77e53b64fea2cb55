/*
 * Connects widget events to script functions and keeps track of both so that they can be let go. A
 * typical Add operation stores the function in events under the widget's instance id and hangs a
 * listener on the widget's event through AddListener; a Remove operation ends the listener first
 * and then lets RemoveEvent drop the function. Clicks from AddClick and AddRawClick pass one time
 * gate shared by all registers. Slide gestures belong to no widget and are polled in Update.
 */
#include "ui/scripts/lua_events_register.h"

#include "audio/ui_sound_register.h"
#include "audio/wwise_manager.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "engine/platform/input.h"
#include "engine/script/binder.h"
#include "ui/input/custom_toggle_a.h"
#include "ui/window/ui_animator_bridge.h"

using engine::Vec2;
using Sound = UISoundRegister::EventType;

void LuaEventsRegister::Describe(engine::TypeBuilder<LuaEventsRegister>& type) {
    type.Fields<&LuaEventsRegister::offsetTime>();
}

// --- Registration

void LuaEventsRegister::AddFunction(engine::Component& widget, const Function& function) {
    if (!function) throw std::invalid_argument("there is no function to call");
    const int32_t id = widget.InstanceId();
    // A second function takes the first one's place in events, but AddListener keeps the listener
    // it already has for an event, and that one holds the first function. The marker component
    // shows on which object it happened.
    if (events.contains(id)) {
        LogMgr::ErrorParam(LogMgr::UI, "AddFunction id conflict, path={0}", widget.Owner()->Path());
        widget.Owner()->AddComponent<NoTransformMesh>();
    }
    events[id] = function;
}

void LuaEventsRegister::RemoveFunction(int32_t id) {
    const auto found = events.find(id);
    if (found == events.end()) return;
    Function function = std::move(found->second);
    events.erase(found);
    function.Release();
}

// Call this after RemoveListener, because a listener still in listenerActions keeps the function.
// With both AddEditChange and AddEditEnd on one field, removing the first event leaves the entry
// under the field's id, and removing the second drops it.
void LuaEventsRegister::RemoveEvent(const engine::Component& widget) {
    const auto isHeard = [&](const auto& entry) { return entry.second->widget == &widget; };
    if (std::ranges::none_of(listenerActions, isHeard)) RemoveFunction(widget.InstanceId());
}

void LuaEventsRegister::RemoveAllEvents() {
    // Each container is emptied before its old content is worked through, so a call back into the
    // register meanwhile finds nothing half done.
    for (auto& [id, function] : std::exchange(events, {})) Function(function).Release();
    for (auto& [id, functions] : std::exchange(attachEvents, {})) {
        for (const Function& function : functions) Function(function).Release();
    }
    for (const auto& [event, listening] : std::exchange(listenerActions, {})) listening->End();
}

void LuaEventsRegister::OnUIControllerUninit() {
    RemoveAllEvents();
    // RemoveAllEvents alone leaves the gestures registered.
    for (const Function& function : std::exchange(sliderFuncs, {})) Function(function).Release();
    runeSliderEvent = onDown = false;
}

void LuaEventsRegister::Disabled() {
    onDown = false;  // nobody would hear of the release
    for (const auto& [button, scale] : caredScaleButton) {
        if (button) button->GetTransform()->SetLocalScale(scale);  // it may have been pressed
    }
}

void LuaEventsRegister::SetSoundRegister(UISoundRegister* sounds) {
    soundRegister = sounds;
}

void LuaEventsRegister::PlayClick() {
    TarnGame::WwiseManager::Instance()->PostEvent("Play_UI_click2");
}

// --- Buttons

// A second finger, or a second press while the first one still works, counts for nothing.
bool LuaEventsRegister::TakeClick() {
    // The time moves on only with a click that counts: after one at 10.0 s, a click at 10.15 is
    // dropped and one at 10.25 counts, since it is measured from 10.0 and not from the dropped
    // one.
    const double now = engine::Time::UiNow();
    if (now - lastCallClickTime < MIN_CLICK_DURA) return false;
    lastCallClickTime = now;
    return true;
}

void LuaEventsRegister::Listen(engine::Button& button, const Function& function, int32_t sound) {
    AddFunction(button, function);
    AddListener(button, button.onClick, [this, &button, function, sound] {
        if (!TakeClick()) return;
        // The script may destroy the window in its own click. Both references are checked after
        // the call, and no sound is played when either has gone.
        const engine::Ref<LuaEventsRegister> self = this;
        const engine::Ref<engine::Button> clicked = &button;
        function.Call(&button);
        if (self && clicked)
            UISoundRegister::PlaySoundEvent(soundRegister.Get(), clicked->Owner(), static_cast<Sound>(sound));
    });
}

void LuaEventsRegister::AddClick(engine::Button& button, const Function& function) {
    Listen(button, function, static_cast<int32_t>(Sound::ButtonClick));
    // The scale is noted once a button, at its first AddClick; a later call could catch the button
    // pressed and make Disabled restore the wrong size.
    for (const auto& [known, scale] : caredScaleButton) {
        if (known == &button) return;
    }
    caredScaleButton.emplace_back(&button, button.GetTransform()->LocalScale());
}

void LuaEventsRegister::AddRawClick(engine::Button& button, const Function& function) {
    Listen(button, function, static_cast<int32_t>(Sound::MaskClick));
}

void LuaEventsRegister::AddAttachClick(engine::Button& button, const Function& function) {
    if (!function) throw std::invalid_argument("there is no function to call");
    // The functions pile up under the button's id while one listener serves them: with three
    // attached, AddListener takes the first listener and ignores the other two, and a click walks
    // the whole list. This listener neither asks TakeClick nor plays a sound.
    attachEvents[button.InstanceId()].push_back(function);
    AddListener(button, button.onClick, [this, &button] {
        const auto attached = attachEvents.find(button.InstanceId());
        if (attached == attachEvents.end()) return;
        // A copy, because a function may attach another one or remove the button's events while
        // the loop runs.
        const std::vector<Function> functions = attached->second;
        for (const Function& each : functions) CallGuarded([&] { each.Call(&button); });
    });
}

// Ends AddClick, AddRawClick and AddAttachClick together, since they share the button's onClick.
void LuaEventsRegister::RemoveClickEvents(engine::Button& button) {
    RemoveListener(button.onClick);
    attachEvents.erase(button.InstanceId());
    RemoveEvent(button);
}

// --- Other controls

void LuaEventsRegister::AddToggleClick(engine::Toggle& toggle, const Function& function) {
    AddFunction(toggle, function);
    // The script gets the toggle's object here, but the toggle itself in AddToggleAClick.
    AddListener(toggle, toggle.onValueChanged, [&toggle, function](bool isOn) {
        function.Call(isOn, toggle.Owner());
        PlayClick();
    });
}

void LuaEventsRegister::AddToggleAClick(CustomToggleA& toggle, const Function& function) {
    AddFunction(toggle, function);
    AddListener(toggle, toggle.onValueChanged, [this, &toggle, function](bool isOn) {
        const engine::Ref<CustomToggleA> clicked = &toggle;
        // Taken before the call, since soundRegister can't be read any more once the script has
        // destroyed this register.
        const engine::Ref<UISoundRegister> sounds = soundRegister;
        function.Call(isOn, &toggle);
        if (clicked) UISoundRegister::PlaySoundEvent(sounds.Get(), clicked->Owner(), Sound::ToggleCheck);
    });
}

void LuaEventsRegister::AddToggleGroupAChange(CustomToggleGroupA& group, const Function& function) {
    AddFunction(group, function);
    group.AddChangeValueListerner(function);
}

void LuaEventsRegister::AddDropDownClick(engine::Dropdown& dropdown, const Function& function) {
    AddFunction(dropdown, function);
    AddListener(dropdown, dropdown.onValueChanged, [function](int index) {
        function.Call(index);
        PlayClick();
    });
}

void LuaEventsRegister::AddEditChange(engine::InputField& field, const Function& function) {
    AddFunction(field, function);
    AddListener(field, field.onValueChanged, [function](const std::string& text) { function.Call(text); });
}

void LuaEventsRegister::AddEditEnd(engine::InputField& field, const Function& function) {
    AddFunction(field, function);
    AddListener(field, field.onEndEdit, [this, &field, function](const std::string& text) {
        const engine::Ref<engine::InputField> edited = &field;
        const engine::Ref<UISoundRegister> sounds = soundRegister;
        function.Call(text);
        if (edited) UISoundRegister::PlaySoundEvent(sounds.Get(), edited->Owner(), Sound::EditEnd);
    });
}

void LuaEventsRegister::AddSliderChange(engine::Slider& slider, const Function& function) {
    AddFunction(slider, function);
    AddListener(slider, slider.onValueChanged, [function](float value) { function.Call(value); });
}

void LuaEventsRegister::AddScrollValueChange(engine::ScrollRect& view, const Function& function) {
    AddFunction(view, function);
    AddListener(view, view.onValueChanged,
                [function](const Vec2& place) { function.Call(place.x, place.y); });
}

void LuaEventsRegister::AddAnimatorStateChange(UIAnimatorBridge& bridge, const Function& function) {
    AddFunction(bridge, function);
    AddListener(bridge, bridge.onValueChanged,
                [function](const std::string& state) { function.Call(state); });
}

void LuaEventsRegister::RemoveToggleEvents(engine::Toggle& toggle) {
    RemoveListener(toggle.onValueChanged);
    RemoveEvent(toggle);
}

void LuaEventsRegister::RemoveToggleAEvents(CustomToggleA& toggle) {
    RemoveListener(toggle.onValueChanged);
    RemoveEvent(toggle);
}

void LuaEventsRegister::RemoveDropDownClickEvent(engine::Dropdown& dropdown) {
    RemoveListener(dropdown.onValueChanged);
    RemoveEvent(dropdown);
}

void LuaEventsRegister::RemoveEditChangeEvents(engine::InputField& field) {
    RemoveListener(field.onValueChanged);
    RemoveEvent(field);
}

void LuaEventsRegister::RemoveEditEndEvent(engine::InputField& field) {
    RemoveListener(field.onEndEdit);
    RemoveEvent(field);
}

void LuaEventsRegister::RemoveScrollValueChangeEevnt(engine::ScrollRect& view) {
    RemoveListener(view.onValueChanged);
    RemoveEvent(view);
}

// --- Gestures

void LuaEventsRegister::AddSlideEvent(const Function& function) {
    if (!function) throw std::invalid_argument("there is no function to call");
    sliderFuncs.push_back(function);
}

// Works only between StartSlideEvent and StopSlideEvent. A press notes the starting point, and
// while it lasts a report goes out whenever timer passes offsetTime: with 0.1 and frames of 0.04 s
// the timer reads 0.04, 0.08, 0.12, so the third frame reports and counting starts again at 0.
// With offsetTime 0, each frame that takes time reports.
void LuaEventsRegister::Update() {
    if (!runeSliderEvent) return;
    const engine::Input& input = engine::Input::Get();
    if (input.IsMousePressed(0)) {
        onDown = true;
        st = input.MousePosition();
    }
    if (onDown) {
        timer += engine::Time::UiDelta();
        if (timer > offsetTime) {
            timer = 0;
            TellSlide(false);
        }
    }
    // The release is reported at once, whatever the timer says, so a short swipe still gets its
    // end.
    if (input.IsMouseReleased(0)) {
        onDown = false;
        TellSlide(true);
    }
}

// The scripts count on left and right being the other way round until the finger is up.
void LuaEventsRegister::TellSlide(bool isReleased) {
    // From (100, 100) to (160, 120) the way is (60, 20), which is sideways: "left" while the
    // finger is down, "right" on release. Vertical ways aren't swapped. Equal distances count as
    // vertical, and no movement at all comes out as "down".
    const Vec2 way = engine::Input::Get().MousePosition() - st;
    const bool isSideways = std::fabs(way.x) > std::fabs(way.y);
    const slideVector towards =
        isSideways ? ((way.x > 0) == isReleased ? right : left) : (way.y > 0 ? up : down);
    // In the order of slideVector, whose values index it; a change there needs the same change
    // here.
    constexpr const char* names[] = {"", "up", "down", "left", "right"};
    // The copy lets a function add gestures or uninitialise the window without upsetting the loop.
    const std::vector<Function> functions = sliderFuncs;
    for (const Function& function : functions)
        CallGuarded([&] { function.Call(std::string(names[towards]), way, isReleased); });
}

// --- The web page

void LuaEventsRegister::OpenUrl(engine::SceneObject& parent, const std::string& url, float, float, float,
                                float, const Function& opened, const Function& closed) {
    engine::Log("WebView");
    if (!page_.Open(parent, url, opened, closed)) engine::Log("已经存在网页");
}

// True whatever the page did, as in the two below, so a script can't read success from it.
bool LuaEventsRegister::UrlGoBack() {
    page_.GoBack();
    return true;
}

bool LuaEventsRegister::UrlGoForward() {
    page_.GoForward();
    return true;
}

bool LuaEventsRegister::UrlReload() {
    page_.Reload();
    return true;
}

void LuaEventsRegister::Destroyed() {
    RemoveAllEvents();
    page_.Drop();
}

void BindLuaEventsRegister(engine::script::Binder& binder) {
    using T = LuaEventsRegister;
    // AddAttachToggleClick, AddAttachToggleAClick and AddDropdownChange are second names of
    // existing operations. Unlike AddAttachClick, the two attach names still keep one function a
    // control.
    binder.Class<T>()
        .Methods<&T::SetSoundRegister, &T::OpenUrl>()
        .TakesNil()
        .Methods<&T::AddClick, &T::AddRawClick, &T::AddAttachClick, &T::AddToggleClick, &T::AddToggleAClick,
                 &T::AddDropDownClick, &T::AddEditChange, &T::AddEditEnd, &T::AddSliderChange,
                 &T::AddScrollValueChange, &T::AddToggleGroupAChange, &T::AddAnimatorStateChange,
                 &T::AddSlideEvent>()
        .Method("AddAttachToggleClick", &T::AddToggleClick)
        .Method("AddAttachToggleAClick", &T::AddToggleAClick)
        .Method("AddDropdownChange", &T::AddDropDownClick)
        .Methods<&T::RemoveClickEvents, &T::RemoveToggleEvents, &T::RemoveToggleAEvents,
                 &T::RemoveDropDownClickEvent, &T::RemoveEditChangeEvents, &T::RemoveEditEndEvent,
                 &T::RemoveScrollValueChangeEevnt, &T::RemoveAllEvents, &T::OnUIControllerUninit>()
        .Methods<&T::StartSlideEvent, &T::StopSlideEvent, &T::CloseUrl, &T::UrlIsOpen, &T::UrlGoBack,
                 &T::UrlGoForward, &T::UrlReload>();
}
