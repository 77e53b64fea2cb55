/*
 * Turns the straight stopping point around the target by an angle taken from the actor's UID, then
 * tries wider turns to both sides until no standing player is closer than roomOfOne.
 */
#include "combat/ai/place_beside.h"

#include <cmath>

#include "entity/manager/entity_manager.h"
#include "entity/model/role.h"
#include "entity/proxies/actor_proxy.h"

namespace {

constexpr float roomOfOne = 0.8f;  // metres

bool IsPlayerStanding(const Actor& except, const engine::Vec3& place) {
    const auto& characters = EntityManager::Instance()->Characters();
    return std::any_of(characters.begin(), characters.end(), [&](const auto& entry) {
        Actor* other = entry.second;
        return other != &except && dynamic_cast<Role*>(other) && other->Proxy() && !other->IsActiveMoving() &&
               engine::HorizontalDistance(other->Proxy()->GetTransform()->Position(), place) < roomOfOne;
    });
}

}  // namespace

engine::Vec3 PlaceBeside(const Actor& who, engine::Vec3 target, float distance) {
    constexpr float farthestTurn = 45;            // degrees
    constexpr double goldenRatio = 0.6180339887;  // keeps ids that follow each other apart
    if (!who.Proxy()) return target;
    // UID 1 gives a share of 0.618 and a turn of about 10.6 degrees, UID 2 gives 0.236 and about
    // -23.8.
    const auto share = static_cast<float>(std::fmod(who.UID * goldenRatio, 1));
    const engine::Vec3 straight = who.Proxy()->GetTargetPosBetweenNpc(target, distance) - target;
    const auto placeAt = [&](float turn) {
        return target + engine::AngleAxis((2 * share - 1) * farthestTurn + turn, engine::up3) * straight;
    };
    for (const float turn : {0, 35, -35, 70, -70}) {
        if (!IsPlayerStanding(who, placeAt(turn))) return placeAt(turn);
    }
    // All five places are taken, so the first is used anyway.
    return placeAt(0);
}
