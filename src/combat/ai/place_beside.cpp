#include "combat/ai/place_beside.h"

#include <cmath>

#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"

engine::Vec3 PlaceBeside(const Actor& who, engine::Vec3 target, float distance) {
    constexpr float farthestTurn = 45;            // degrees
    constexpr double goldenRatio = 0.6180339887;  // keeps ids that follow each other apart
    if (!who.Proxy()) return target;
    const auto share = static_cast<float>(std::fmod(who.UID * goldenRatio, 1));
    const engine::Vec3 straight = who.Proxy()->GetTargetPosBetweenNpc(target, distance) - target;
    return target + engine::AngleAxis((2 * share - 1) * farthestTurn, engine::up3) * straight;
}
