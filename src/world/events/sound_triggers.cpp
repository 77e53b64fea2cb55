/*
 * Answers the player's walking into a trigger volume with calls to the sound manager.
 * WwiseBoxTrigger makes one switch, state or event call and then stays silent for good, while
 * AkManager starts its music anew at each entry and can show the area's name. AkManager notes the
 * banks it loads and gives them back when destroyed.
 */
#include "world/events/sound_triggers.h"

#include "audio/wwise_manager.h"
#include "core/game_const.h"
#include "engine/base/console.h"
#include "engine/physics/collider.h"
#include "ui/ui_manager.h"
#include "world/events/trigger_volumes.h"

using TarnGame::WwiseManager;

namespace TarnGame {

void WwiseBoxTrigger::Describe(engine::TypeBuilder<WwiseBoxTrigger>& type) {
    using T = WwiseBoxTrigger;
    type.Fields<&T::triggerType, &T::switchGroup, &T::switchName, &T::stateGroup, &T::stateName,
                &T::eventName>();
}

// No distance is measured: the collider must be on the Creature layer and belong to the main role.
bool WwiseBoxTrigger::IsMainRoleClose(const engine::Collider& other) {
    return other.Owner()->Layer() == GameConst::Layers::Creature && IsMainRole(other);
}

void WwiseBoxTrigger::TriggerEntered(engine::Collider& other) {
    if (!isValid || !IsMainRoleClose(other)) return;
    // Used up only by a collider that passed the check, so others walking through don't spend it.
    // Nothing sets it back.
    isValid = false;
    WwiseManager* sounds = WwiseManager::Instance();
    switch (triggerType) {
        case TriggerType::Switch:
            // A switch is set on the body that came in, a state is passed with the trigger's own
            // object, and an event is posted with no object.
            sounds->SetSwitch(switchGroup, switchName, other.Owner());
            break;
        case TriggerType::State:
            sounds->SetState(stateGroup, stateName, Owner());
            break;
        case TriggerType::Event:
            sounds->PostEvent(eventName);
            break;
    }
}

}  // namespace TarnGame

void AkManager::Describe(engine::TypeBuilder<AkManager>& type) {
    type.Fields<&AkManager::bankName, &AkManager::eventName, &AkManager::areaName>();
}

void AkManager::TriggerEntered(engine::Collider& other) {
    if (!IsMainRole(other)) return;
    WwiseManager* sounds = WwiseManager::Instance();
    sounds->PostEvent("Stop_All");
    engine::Log("bankName{0}", bankName);
    if (!bankName.empty()) {
        // Loaded before its event is posted, since Wwise can play an event only when its bank is
        // there. Each entry loads again and adds to the list.
        sounds->LoadBank(bankName);
        loadedBanks_.push_back(bankName);
    }
    sounds->PostEventCoroutine(bankName, eventName, nullptr);
    if (areaName.empty()) return;
    engine::Log("{0}", areaName);
    UIManager::Instance()->PresentInclusive("TipMapNamePop", {areaName});
}

void AkManager::Destroyed() {
    WwiseManager* sounds = WwiseManager::Instance();
    if (!sounds) return;
    // Gives back one load for each entry: a player who came in three times leaves the same name
    // three times, and it is unloaded three times.
    for (const std::string& bank : loadedBanks_) sounds->UnLoadBank(bank);
}

void SoundArtistConfig::Describe(engine::TypeBuilder<SoundArtistConfig>& type) {
    type.Fields<&SoundArtistConfig::needDestroy, &SoundArtistConfig::persist>();
}
