/*
 * Works on an actor's sound bank by its stored name and lends the actor's Transform to the
 * WwiseManager as the place of a listener. SetBankName has to come before LoadBank and UnLoadBank,
 * which both use that name. Without a Transform, binding and unbinding do nothing.
 */
#include "entity/components/wwise_sound_com.h"

#include "audio/wwise_manager.h"
#include "engine/scene/transform.h"

using TarnGame::WwiseManager;

void WwiseSoundCom::SetBankName(std::string_view name) {
    bankName = name;
    WwiseManager::Instance()->IsValidBankName(Entity, bankName, true);
}

void WwiseSoundCom::LoadBank() {
    WwiseManager* sound = WwiseManager::Instance();
    if (sound->IsValidBankName(Entity, bankName, false)) sound->LoadBank(bankName);
}

void WwiseSoundCom::UnLoadBank() {
    WwiseManager* sound = WwiseManager::Instance();
    // With no manager left there is nothing to unload from, and the call ends quietly.
    if (sound && sound->IsValidBankName(Entity, bankName, false)) sound->UnLoadBank(bankName);
}

void WwiseSoundCom::BindListener() {
    if (Transform) WwiseManager::Instance()->GetWwiseListener(Transform.Get());
}

void WwiseSoundCom::UnBindListener() {
    WwiseManager* sound = Transform ? WwiseManager::Instance() : nullptr;
    if (sound) sound->GiveBackWwiseListener(Transform.Get());
}
