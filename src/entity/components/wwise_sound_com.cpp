#include "entity/components/wwise_sound_com.h"

#include "audio/wwise_manager.h"
#include "engine/scene/transform.h"

using TarnGame::WwiseManager;

void WwiseSoundCom::SetBankName(std::string_view name) {
    bankName = name;
    if (WwiseManager* sound = WwiseManager::Instance()) sound->IsValidBankName(Entity, bankName, true);
}

void WwiseSoundCom::LoadBank() {
    WwiseManager* sound = WwiseManager::Instance();
    if (sound && sound->IsValidBankName(Entity, bankName, false)) sound->LoadBank(bankName);
}

void WwiseSoundCom::UnLoadBank() {
    WwiseManager* sound = WwiseManager::Instance();
    if (sound && sound->IsValidBankName(Entity, bankName, false)) sound->UnLoadBank(bankName);
}

void WwiseSoundCom::BindListener() {
    WwiseManager* sound = WwiseManager::Instance();
    if (sound && Transform) sound->GetWwiseListener(Transform.Get());
}

void WwiseSoundCom::UnBindListener() {
    WwiseManager* sound = WwiseManager::Instance();
    if (sound && Transform) sound->GiveBackWwiseListener(Transform.Get());
}
