/*
 * Keeps the look of a row of toggles in step with their state and tells the script which tab was
 * chosen. ShowToggle only paints a tab, while ChangeValue paints it and may call the script.
 * LastOn holds the tab last reported, which is what keeps a repeated choice quiet. SetTabOn and
 * EnableToggle let scripts choose or lock a tab by its place among the children.
 */
#include "ui/widgets/tab_group.h"

#include <algorithm>
#include <utility>

#include "engine/animation/animator.h"
#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/scripts/lua_events_register.h"

using engine::SceneObject;
using engine::Toggle;

void TabGroup::Describe(engine::TypeBuilder<TabGroup>& type) {
    using T = TabGroup;
    type.Fields<&T::onSelFadeOut, &T::onImageDisable, &T::IsScale, &T::ScaleOn, &T::ScaleOff, &T::textChange,
                &T::onColr, &T::offColor, &T::disColor, &T::hasAnimator, &T::EnableReCallSameTab, &T::Tabs>();
    type.Fields<&T::LastOn>(engine::fieldRuntime | engine::fieldReadOnly);
}

void TabGroup::AddChangeValueListener(const Table& lua, const Function& func) {
    // There is one listener at a time: a new one replaces the old. The table, if there is one,
    // becomes the callback's first argument.
    lTable = lua;
    lCallBack = func;
}

void TabGroup::Enabled() {
    // A copy, so that the loop holds even if Tabs changes while a tab is being set up.
    const auto tabs = Tabs;
    for (const auto& tab : tabs) {
        if (auto* toggle = tab ? tab->GetComponent<Toggle>() : nullptr) {
            Follow(*toggle);
        } else {
            engine::LogError("{0} has a tab without a Toggle: {1}", DisplayText(), tab ? tab->name : "none");
        }
    }
}

void TabGroup::ShowToggle(Toggle& toggle) {
    SceneObject& tab = *toggle.Owner();
    // Neither LastOn nor the callback is touched here, so showing the present state doesn't count
    // as a choice.
    SetTextAnimatorBool(tab, toggle.IsOn());
    SetTogState(tab);
    if (onImageDisable) ChangeChildren(tab);
    if (onSelFadeOut && toggle.IsOn()) HandleTabOffImage(&tab);
}

void TabGroup::ChangeValue(bool ison, SceneObject& tab) {
    // Done before the check for hidden tabs, so their pictures are right when they come into view.
    if (onImageDisable) ChangeChildren(tab);
    if (!tab.IsActiveInHierarchy()) return;
    SetTextAnimatorBool(tab, ison);
    if (textChange == TextChange::TextGray) {
        // All labels are coloured anew, not just this one's, so each matches its own toggle.
        for (const auto& each : Tabs) {
            if (each) SetTogState(*each);
        }
    }
    // A switch changes two toggles, one off and one on. Only the second gets past here, so the
    // script hears of it once.
    if (!ison) return;
    if (onSelFadeOut) HandleTabOffImage(&tab);
    // LastOn outlives the tab's being off: turning the same tab off and on again is reported only
    // with EnableReCallSameTab.
    if (LastOn == &tab && !EnableReCallSameTab) return;
    // Set before the call, so a callback that picks another tab isn't overwritten afterwards.
    LastOn = &tab;
    // A copy, since the callback may itself register a new listener.
    const Function callback = lCallBack;
    if (lTable) {
        callback.Call(lTable, &tab);
    } else {
        callback.Call(&tab);
    }
}

void TabGroup::SetTogState(SceneObject& tab) {
    const auto* toggle = tab.GetComponent<Toggle>();
    if (!toggle) return;
    if (IsScale) tab.GetTransform()->SetLocalScale(engine::Vec3(toggle->IsOn() ? ScaleOn : ScaleOff));
    if (textChange != TextChange::TextGray) return;
    // Being locked goes before on and off: a locked tab gets disColor even while it is on.
    const engine::Color& color = !toggle->Interactable() ? disColor : toggle->IsOn() ? onColr : offColor;
    if (auto* text = tab.GetComponentInChildren<engine::Text>()) text->SetColor(color);
}

void TabGroup::SetTextAnimatorBool(const SceneObject& tab, bool ison) {
    if (hasAnimator != HasAnimator::YES) return;
    const auto* text = tab.GetComponentInChildren<engine::Text>();
    // The animator is looked for on the label's object, not on the tab's.
    if (auto* animator = text ? text->GetComponent<engine::Animator>() : nullptr)
        animator->SetBool("isOn", ison);
}

void TabGroup::ChangeChildren(SceneObject& tab) {
    const auto* toggle = tab.GetComponent<Toggle>();
    if (!toggle) return;
    for (const engine::Image* image : tab.GetComponentsInChildren<engine::Image>(true)) {
        // The search includes the tab itself, whose own picture must stay. The test goes by name,
        // so a child named like its tab is left alone too.
        if (image->Owner()->name != tab.name) image->Owner()->SetActive(toggle->IsOn());
    }
}

void TabGroup::HandleTabOffImage(const SceneObject* ontab) {
    constexpr float opaque = 255;  // whatever the picture's own transparency
    for (const auto& tab : Tabs) {
        auto* image = tab ? tab->GetComponent<engine::Image>() : nullptr;
        if (!image) continue;
        engine::Color color = image->GetColor();
        // The chosen tab's own picture vanishes and the others show. With a null ontab no tab
        // matches, so all of them show.
        color.a = tab == ontab ? 0 : opaque;
        image->SetColor(color);
    }
}

SceneObject* TabGroup::Child(int idx) const {
    // Counts the owner's children from 1, not the entries of Tabs. Place 1 is children[0], while 0
    // or a place past the end gives null.
    const auto children = Owner()->Children();
    return idx >= 1 && static_cast<size_t>(idx) <= children.size() ? children[static_cast<size_t>(idx) - 1]
                                                                   : nullptr;
}

// Also the only one that is on.
static void TurnOff(Toggle& toggle) {
    engine::ToggleGroup* group = toggle.Group();
    // A group that forbids switching off would keep its last toggle on, so the ban is lifted for
    // this one change and then put back.
    const bool allowed = group && std::exchange(group->allowSwitchOff, true);
    toggle.SetIsOn(false);
    if (group) group->allowSwitchOff = allowed;
}

void TabGroup::EnableToggle(int idx, bool enable) {
    SceneObject* tab = Child(idx);
    auto* toggle = tab ? tab->GetComponent<Toggle>() : nullptr;
    if (!toggle) return;
    // Happens on unlocking as well, so a tab comes back unselected either way.
    TurnOff(*toggle);
    toggle->SetInteractable(enable);
    if (auto* text = tab->GetComponentInChildren<engine::Text>(true)) {
        const auto own =
            std::ranges::find(ownColors_, engine::Ref(text), &decltype(ownColors_)::value_type::first);
        // Saved on the first lock only. A second lock in a row would otherwise store disColor as
        // the label's own colour, and unlocking could not bring the real one back.
        if (!enable && own == ownColors_.end()) ownColors_.emplace_back(text, text->GetColor());
        if (!enable) text->SetColor(disColor);
        if (enable && own != ownColors_.end()) {
            text->SetColor(own->second);
            // Forgotten once it is restored, so the next lock saves the colour the label has by
            // then.
            ownColors_.erase(own);
        }
    }
    // Comes after the label's own colour is back: with TextGray the colour for on or off takes its
    // place.
    if (enable) SetTogState(*tab);
    // Lets the next choice of this tab be reported even without EnableReCallSameTab.
    if (LastOn == tab) LastOn = nullptr;
}

void TabGroup::SetTabOn(SceneObject* tab) {
    // Leaves the rest to the toggle's own change. Unlike the overload by place, it doesn't check
    // whether the tab is hidden or locked, and doesn't call ChangeValue itself.
    if (auto* toggle = tab ? tab->GetComponent<Toggle>() : nullptr) toggle->SetIsOn(true);
}

void TabGroup::SetTabOn(int idx) {
    SceneObject* tab = Child(idx);
    auto* toggle = tab ? tab->GetComponent<Toggle>() : nullptr;
    if (!toggle || !tab->IsActiveInHierarchy() || !toggle->Interactable()) return;
    // One that was on already is told of again, if it may be.
    const bool isHeard = !toggle->IsOn() && IsFollowed(*toggle);
    // What isHeard needs had to be read before this line, since afterwards the toggle is on in any
    // case.
    toggle->SetIsOn(true);
    // Only if the toggle's change told nobody; otherwise ChangeValue would run twice for one
    // choice. LastOn still decides whether the script is called.
    if (!isHeard) ChangeValue(true, *tab);
}

void BindTabGroup(engine::script::Binder& binder) {
    using T = TabGroup;
    using engine::script::Overload;
    // Scripts see one SetTabOn for two cases: a number is a place counted from 1, an object is the
    // tab itself.
    binder.Class<T>()
        .Methods<&T::AddChangeValueListener, &T::AddChangeValueListerner, &T::EnableToggle,
                 &T::HandleTabOffImage>()
        .Method("SetTabOn", Overload<int>(&T::SetTabOn))
        .Method("SetTabOn", Overload<SceneObject*>(&T::SetTabOn))
        .Fields<&T::lTable, &T::lCallBack>()
        .TakesNil();
    binder.Class<LuaEventsRegister>().Method(
        "AddTabGroupChange", [](LuaEventsRegister& events, T& tabs, const T::Function& function) {
            events.AddFunction(tabs, function);
            tabs.AddChangeValueListerner(function);
        });
}
