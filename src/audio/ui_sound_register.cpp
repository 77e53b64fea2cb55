/*
 * Offers scripts the event that belongs to a control, and a common click sound. Started copies the
 * slots into the table that FindEvent searches, so before it nothing is found, and later changes
 * to the slots have no effect.
 */
#include "audio/ui_sound_register.h"

#include "audio/wwise_manager.h"
#include "engine/script/binder.h"

void UISoundRegister::Describe(engine::TypeBuilder<UISoundRegister>& type) {
    type.Fields<&UISoundRegister::soundEvents>();
}

void UISoundRegister::SoundSlot::Describe(engine::TypeBuilder<SoundSlot>& type) {
    type.Name("UISoundRegister.SoundSlot").Fields<&SoundSlot::targetObject, &SoundSlot::eventName>();
}

void BindUISoundRegister(engine::script::Binder& binder) {
    using T = UISoundRegister;
    binder.Class<T>().Methods<&T::FindEvent, &T::PlaySoundEvent>().TakesNil();
}

void UISoundRegister::Started() {
    for (const SoundSlot& slot : soundEvents)
        eventLookupTable.emplace_back(slot.targetObject, slot.eventName);
}

std::string UISoundRegister::FindEvent(engine::SceneObject* obj) const {
    for (const auto& [object, event] : eventLookupTable) {
        // Null is ruled out first, or it could match a slot that has no target.
        if (obj && object == obj) return event;
    }
    return {};
}

void UISoundRegister::PlaySoundEvent(const UISoundRegister*, engine::SceneObject* ui, EventType) {
    TarnGame::WwiseManager::Instance()->PostEvent("Play_UI_click", ui);
}
