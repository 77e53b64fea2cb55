/*
 * Checks at intervals, while active, whether the player stands within capture range, and passes a
 * change on to the skill monitor.
 */
#include "entity/components/capture_trigger_com.h"

#include "combat/skills/skill_monitor.h"
#include "engine/base/time.h"
#include "entity/components/near_player.h"
#include "entity/model/main_role.h"
#include "world/game.h"

void CaptureTriggerCom::OnResetImp() {
    detectable = isAvtive = false;
    lastPerceiveTime = 0;
    interval = 0.1f;
}

void CaptureTriggerCom::SetDetectable(bool value) {
    const MainRole* player = game::PlayerRole();
    // A repeated value ends here, so the monitor hears of changes only. Without a player who can
    // use the capture spell the state stays as it was.
    if (!player || !player->CanUseCaptureSpell() || value == detectable) return;
    detectable = value;
    SkillMonitor::Instance()->CaptureEventTrigger(Entity->UID, value);
}

void CaptureTriggerCom::UpdatePerception() {
    const float now = engine::Time::Real();
    if (!isAvtive || !PlayerBody() || now - lastPerceiveTime < interval) return;
    lastPerceiveTime = now;
    SetDetectable(IsPlayerWithin(Entity, game::Env().CaptureTriggerRange));
}

void CaptureTriggerCom::OnDeleteNew() {
    isAvtive = false;
    SetDetectable(false);
}
