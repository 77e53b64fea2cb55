/*
 * Turns the click of a button or the change of a toggle into a named event. Started hooks the
 * component to its control and writes the owner's name and object into mData; each press then
 * passes that same data to the event through SendEvent. GetButtonData hands out the shared data
 * itself and no copy, so what others write there goes along with the next press.
 */
#include "ui/ui_button_event.h"

#include "core/log.h"
#include "engine/ui/selectable.h"
#include "messages/events/event_center.h"
#include "messages/game_common.h"
#include "ui/input/custom_toggle_a.h"

namespace {

void SendEvent(const engine::Component& button, const std::shared_ptr<NiceData>& data) {
    // Built at each press, so an object renamed to Close starts "Button_Close" from then on.
    const std::string name = "Button_" + button.Owner()->name;
    const EventPtr event = EventCenter::Start(name);
    if (!event) {
        LOG::logError("No exist button event > " + name);
        return;
    }
    event->setData(data);
    event->DoEvent();
}

void WriteOwner(const engine::Component& button, NiceData& data) {
    data.set("NAME", button.Owner()->name);
    data.set("BUTTON", button.Owner());
}

}  // namespace

void UIButtonEvent::Describe(engine::TypeBuilder<UIButtonEvent>& type) {
    type.Fields<&UIButtonEvent::mFlag, &UIButtonEvent::trigger>();
    engine::MayBeStored<UIButtonEvent, &UIButtonEvent::Send, &UIButtonEvent::OnClick, &UIButtonEvent::OnDrag,
                        &UIButtonEvent::OnDoubleClick>();
}

void UIButtonEvent::Started() {
    if (auto* button = GetComponent<engine::Button>()) {
        button->onClick.Add(this, &UIButtonEvent::Send);
    } else {
        LOG::logError("Now is not UI Button >" + Owner()->name);
    }
    // Needed without a button too, since OnClick, OnDrag and OnDoubleClick can still send the
    // data.
    WriteOwner(*this, *mData);
    // Copied once: a later change of mFlag doesn't reach the data.
    mData->set("FLAG", mFlag);
}

void UIButtonEvent::Send() {
    SendEvent(*this, mData);
}

void CustomButtonEvent::Started() {
    if (auto* toggle = GetComponent<CustomToggleA>()) {
        toggle->onValueChanged.Add(this, &CustomButtonEvent::RunButtonEvent);
    } else {
        LOG::logError("Now is not UI CustomToggleA >" + Owner()->name);
    }
    WriteOwner(*this, *mData);
}

void CustomButtonEvent::RunButtonEvent(bool bSelect) {
    // Set before the event starts, so that its handlers find the new state.
    mData->set("SELECT", bSelect);
    SendEvent(*this, mData);
}

std::shared_ptr<NiceData> GameCommon::GetButtonData(engine::SceneObject* parent,
                                                    std::string_view buttonName) {
    const auto* button = FindComponent<UIButtonEvent>(parent, buttonName);
    return button ? button->mData : nullptr;
}
