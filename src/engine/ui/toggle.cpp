/*
 * Switches toggles on and off and keeps the toggles of a group in step. Clicks and calls from code
 * meet in Toggle::Set, which asks the group whether going off is allowed, changes the state and
 * the mark, lets the group switch the others off and then raises the event. A group knows only
 * toggles that are enabled; they join in Enabled and leave in Disabled. When one that is on joins,
 * chosen_ decides which stays on.
 */
#include "engine/ui/toggle.h"

#include <algorithm>

namespace engine {

void Toggle::Describe(TypeBuilder<Toggle>& type) {
    type.Fields<&Toggle::isOn_>(fieldReadOnly)
        .Field("graphic", &Toggle::mark_, fieldReadOnly)
        .Fields<&Toggle::group_>(fieldReadOnly);
}

Toggle::Toggle() {
    AlsoHandle({UiEventKind::PointerClick, UiEventKind::Submit});
}

void Toggle::Enabled() {
    Super::Enabled();
    if (group_) group_->Add(this);
    // Needed even if Add changed nothing, as a loaded isOn_ hasn't passed through Set.
    ShowMark();
}

void Toggle::Disabled() {
    if (group_) group_->Remove(this);
    Super::Disabled();
}

void Toggle::SetGroup(ToggleGroup* group) {
    if (group_) group_->Remove(this);
    group_ = group;
    // An inactive toggle only remembers its group and joins when it is enabled.
    if (group && IsActiveAndEnabled()) group->Add(this);
}

void Toggle::SetIsOn(bool on) {
    Set(on, true);
}
void Toggle::SetIsOnSilently(bool on) {
    Set(on, false);
}

void Toggle::Set(bool on, bool tell) {
    static uint64_t chosen = 0;
    // The count is shared by all toggles and rises even if this one is on already, so choosing it
    // again makes it the latest.
    if (on) chosen_ = ++chosen;
    if (isOn_ == on) return;
    ToggleGroup* group = group_.Get();
    const bool grouped = group && group->IsActiveAndEnabled() && IsActiveAndEnabled();
    // The last one that is on stays on; it goes off when another one comes on.
    if (!on && grouped && !group->allowSwitchOff && !group->IsAnotherOn(this)) return;
    // Must come before TurnedOn: the others may go off only because IsAnotherOn finds this one on.
    isOn_ = on;
    ShowMark();
    if (on && grouped) group->TurnedOn(this);
    if (tell) onValueChanged(isOn_);
}

void Toggle::ShowMark() {
    if (mark_) mark_->CrossFadeAlpha(isOn_ ? 1 : 0, 0);
}

void Toggle::HandleEvent(UiEventKind kind, UiEvent& event) {
    if (kind != UiEventKind::PointerClick && kind != UiEventKind::Submit)
        return Super::HandleEvent(kind, event);
    // A click on a toggle that can't be used ends here too, without reaching the base class.
    if (IsActiveAndEnabled() && IsInteractable()) SetIsOn(!isOn_);
}

void ToggleGroup::Describe(TypeBuilder<ToggleGroup>& type) {
    type.Fields<&ToggleGroup::allowSwitchOff>();
}

Toggle* ToggleGroup::Active() const {
    for (const Ref<Toggle>& toggle : toggles_) {
        if (toggle && toggle->IsOn()) return toggle.Get();
    }
    return nullptr;
}

bool ToggleGroup::IsAnotherOn(const Toggle* toggle) const {
    return std::any_of(toggles_.begin(), toggles_.end(), [toggle](const Ref<Toggle>& other) {
        return other && other != toggle && other->IsOn();
    });
}

void ToggleGroup::Add(Toggle* toggle) {
    // Keeps a toggle from standing in the list twice.
    Remove(toggle);
    toggles_.push_back(toggle);
    if (!toggle->IsOn()) return;
    // While a window is hidden several may be turned on; the one chosen last stays.
    const Toggle* latest = toggle;
    // If A has 3 and B has 5, B stays whichever joins first. With equal numbers, as when both were
    // loaded on, the one joining now stays.
    for (const Ref<Toggle>& other : toggles_) {
        if (other && other->IsOn() && other->chosen_ > latest->chosen_) latest = other.Get();
    }
    if (latest == toggle) {
        TurnedOn(toggle);
    } else {
        toggle->SetIsOn(false);
    }
}

void ToggleGroup::Remove(Toggle* toggle) {
    std::erase_if(toggles_, [toggle](const Ref<Toggle>& known) { return !known || known == toggle; });
}

void ToggleGroup::TurnedOn(Toggle* toggle) {
    // A copy, because listeners of onValueChanged may add or remove toggles during the loop. The
    // others raise their events even when this toggle was switched silently.
    const std::vector<Ref<Toggle>> others = toggles_;
    for (const Ref<Toggle>& other : others) {
        if (other && other != toggle) other->SetIsOn(false);
    }
}

void ToggleGroup::SwitchAllOff() {
    const bool allowed = allowSwitchOff;
    // Otherwise Set would refuse to switch off the last one that is on.
    allowSwitchOff = true;
    const std::vector<Ref<Toggle>> all = toggles_;
    for (const Ref<Toggle>& toggle : all) {
        if (toggle) toggle->SetIsOn(false);
    }
    allowSwitchOff = allowed;
}

}  // namespace engine
