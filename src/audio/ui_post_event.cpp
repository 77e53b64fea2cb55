/*
 * Posts a component's events to the WwiseManager; isAuto decides whether showing and hiding
 * trigger them or a click does, never both.
 */
#include "audio/ui_post_event.h"

#include "audio/wwise_manager.h"
#include "engine/ui/stored_listener.h"

namespace {

void Post(const std::string& eventName) {
    // An empty name means no sound, and a manager that isn't there is passed over.
    TarnGame::WwiseManager* sounds = eventName.empty() ? nullptr : TarnGame::WwiseManager::Instance();
    if (sounds) sounds->PostEvent(eventName);
}

}  // namespace

void UIPostEvent::Describe(engine::TypeBuilder<UIPostEvent>& type) {
    type.Fields<&UIPostEvent::eventName, &UIPostEvent::stopEventName, &UIPostEvent::isAuto>();
    engine::MayBeStored<UIPostEvent, &UIPostEvent::OnClick>();
}

void UIPostEvent::OnClick() {
    if (!isAuto) Post(eventName);
}

void UIPostEvent::Enabled() {
    if (isAuto) Post(eventName);
}

void UIPostEvent::Disabled() {
    if (isAuto) Post(stopEventName);
}
