/*
 * Looks at intervals whether the player can sense this entity and keeps the shared counts up to
 * date. UpdatePerception decides, UpdateDetectable lets only changes through, and OnPerceived adds
 * them to the count for roles or to the one for everything else.
 */
#include "entity/components/sensor_com.h"

#include "data/schema/npcs.h"
#include "engine/base/time.h"
#include "entity/components/near_player.h"
#include "entity/manager/doodad_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/main_role.h"
#include "world/game.h"

void SensorCom::OnResetImp() {
    lastPerceiveTime = -1;
    interval = 1;
    detectable = false;
}

void SensorCom::UpdatePerception() {
    const float now = engine::Time::Now();
    // A negative time means that it hasn't looked yet, so the first look isn't held back.
    if (now - lastPerceiveTime < interval && lastPerceiveTime >= 0) return;
    const MainRole* player = game::PlayerRole();
    if (!player || player == Entity || player->soulSensorLevel < 1 || !PlayerBody()) return;
    if (Entity->Deleted()) return;  // a captured one isn't counted again
    const auto* doodad = dynamic_cast<Doodad*>(Entity);
    const auto* row = doodad ? doodad->DoodadEle() : nullptr;
    const bool isPicked = row && DoodadManager::Instance()->IsOnceOperatedDoodad(row->Id);
    // Returns before the time is noted, so such an entity is looked at again at the next call,
    // without waiting for the interval.
    if (isPicked || !Entity->IsVisibleUnderQuest()) return UpdateDetectable(false);
    lastPerceiveTime = now;
    const EnvVar& env = game::Env();
    const float range = player->soulSensorLevel == 1   ? env.SoulDetectRange1
                        : player->soulSensorLevel == 2 ? env.SoulDetectRange2
                                                       : env.SoulDetectRange3;
    UpdateDetectable(player->IsSoulDetectable(Entity) && IsPlayerWithin(Entity, range));
}

void SensorCom::UpdateDetectable(bool value) {
    if (std::exchange(detectable, value) != value) OnPerceived(value ? 1 : -1);
}

void SensorCom::OnPerceived(int change) {
    const bool isRole = dynamic_cast<Role*>(Entity);
    int& count = isRole ? rolePerceivedCount : npcDoodadPerceivedCount;
    const int before = count;
    // Only the sign of the change counts, and the sum stops at 0.
    count = std::max(0, count + (change > 0) - (change < 0));
    // The scripts hear of the steps between 0 and 1 alone: counts of 0, 1, 2, 1, 0 give one call
    // with true and, at the end, one with false.
    if (count != before && (count == 0 || before == 0))
        game::CallFight("OnPerceivedUpdate", isRole, count > 0);
}

void SensorCom::OnDeleteNew() {
    if (detectable) OnPerceived(-1);
}
