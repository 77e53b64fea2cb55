/*
 * Watches, while activated, whether the player is within interaction range and tells the scripts
 * when that changes. Switching on only lets the next UpdatePerception look; switching off or
 * deleting withdraws a prompt at once.
 */
#include "entity/components/npc_interaction_com.h"

#include "core/log.h"
#include "engine/base/time.h"
#include "entity/components/near_player.h"
#include "entity/model/entity.h"
#include "world/game.h"

void NpcInteractionCom::OnResetImp() {
    lastPerceiveTime = 0;
    interval = 0.2f;
    activateState = false;
    interactType = 0;
    detectable = false;
}

void NpcInteractionCom::UpdatePerception() {
    if (!activateState || !PlayerBody() || Entity->Deleted()) return;
    const float now = engine::Time::Now();
    // A time of 0 means that it hasn't looked yet, so the first look after a reset doesn't wait.
    if (lastPerceiveTime > 0 && now - lastPerceiveTime < interval) return;
    lastPerceiveTime = now;
    SetDetectable(IsPlayerWithin(Entity, game::Env().NpcInteractionRange));
}

void NpcInteractionCom::SetDetectable(bool value) {
    // Stores the new value and compares the old one, so repeated looks send nothing.
    if (std::exchange(detectable, value) == value) return;
    game::CallFight("OnNpcInteractionTrigger", Entity->UID, value, interactType);
}

void NpcInteractionCom::OnActivateInteraction(bool value, int npcInteractType) {
    if (value == activateState) return;
    LogMgr::LogFormat("激活npc交互组件 ： {0} ， {1}", Entity->UID, value ? "激活" : "取消");
    activateState = value;
    interactType = npcInteractType;
    // Comes after interactType is set, so the scripts get the type passed with this call.
    if (!value) SetDetectable(false);
}

void NpcInteractionCom::OnDeleteNew() {
    activateState = false;
    SetDetectable(false);
}
