/*
 * Shows one of two sets of an object's parts by activating one list and deactivating the other. A
 * spawn always brings back the body set.
 */
#include "appearance/dress/state_switch_ctrl.h"

#include "core/game_const.h"

void StateSwitchCtrl::Describe(engine::TypeBuilder<StateSwitchCtrl>& type) {
    type.Fields<&StateSwitchCtrl::SoulStateObjList, &StateSwitchCtrl::BodyStateObjList>();
}

void StateSwitcherConfig::Describe(engine::TypeBuilder<StateSwitcherConfig>& type) {
    type.Fields<&StateSwitcherConfig::SoulStateObjNameList, &StateSwitcherConfig::BodyStateObjNameList>();
}

void StateSwitchCtrl::ToggleSoulStateObj(bool isOn) {
    for (const engine::Ref<engine::SceneObject>& part : SoulStateObjList) {
        if (part) part->SetActive(isOn);
    }
    for (const engine::Ref<engine::SceneObject>& part : BodyStateObjList) {
        if (part) part->SetActive(!isOn);
    }
}

void StateSwitchCtrl::OnSpawned() {
    ToggleSoulStateObj(false);
    // The layer goes on the soul parts though they were just hidden, so they already have it when
    // a toggle shows them.
    for (const engine::Ref<engine::SceneObject>& part : SoulStateObjList) {
        if (part) part->SetLayer(GameConst::Layers::Soul, true);
    }
}
