/*
 * A click reaches HandleEvent, which flips the toggle by itself or hands it to the group above it;
 * either way SetIsOn changes the state and tells onValueChanged.
 */
#include "ui/input/custom_toggle_a.h"

#include "engine/script/binder.h"

void CustomToggleA::Describe(engine::TypeBuilder<CustomToggleA>& type) {
    type.Field("isOn", &CustomToggleA::isOn, engine::fieldReadOnly);
}

void CustomToggleA::SetIsOn(bool on) {
    if (isOn == on) return;
    // Set before telling, so a listener that reads IsOn gets the new state.
    isOn = on;
    onValueChanged(on);
}

void CustomToggleA::HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) {
    if (kind != engine::UiEventKind::PointerClick) {
        Super::HandleEvent(kind, event);
        return;
    }
    if (!IsInteractable()) return;
    auto* group = Owner()->GetComponentInParent<CustomToggleGroupA>();
    group ? group->SetToggleOn(*this) : SetIsOn(!isOn);
}

void CustomToggleGroupA::SetToggleOn(CustomToggleA& toggle) {
    // A click on the toggle that is on ends here, so clicks can't switch a group's last one off.
    if (toggle.IsOn()) return;
    Owner()->ForEachComponent<CustomToggleA>([&](CustomToggleA* other) {
        if (other != &toggle) other->SetIsOn(false);
    });
    toggle.SetIsOn(true);
    listener_.Call(&toggle);
}

void BindCustomToggles(engine::script::Binder& binder) {
    binder.Class<CustomToggleA>()
        .Setter("isOn", &CustomToggleA::SetIsOn)
        .Field("onValueChanged", &CustomToggleA::onValueChanged);
    using Group = CustomToggleGroupA;
    binder.Class<Group>().Methods<&Group::AddChangeValueListerner, &Group::SetToggleOn>().TakesNil();
}
