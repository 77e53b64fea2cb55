/*
 * Lays a trail of effects along a navigation path and takes away what the player has already
 * passed. SetPreViewPath computes a path to a place, SetCurrentPath cuts it into steps of
 * unitLength, and Update prunes the trail and keeps the start arrow at the player's feet. The
 * waypoints stand in walking order, and the effect of each must go back to the pool when it is
 * removed, which DropFirst sees to.
 */
#include "world/path_manager.h"

#include "combat/quests/quest_manager.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation_agent.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Vec3;

namespace {

constexpr int wayEffect = 225, endEffect = 226, startEffect = 694;
constexpr float pruneSeconds = 0.5f;

const ActorProxy* Player() {
    const MainRole* player = game::PlayerRole();
    return player ? player->Proxy() : nullptr;
}

PoolAssetLoadStatePtr ShowEffect(int id, Vec3 position, EffectManager::OnEffectLoaded onLoaded = {}) {
    return EffectManager::Instance()->CreateEffectAtWorld(id, position, std::move(onLoaded));
}

void GiveBack(const PoolAssetLoadStatePtr& effect) {
    if (effect) PoolAssetManager::Instance()->UnloadAsset(effect);
}

}  // namespace

void PathManager::SetUnitLength(float metres) {
    // Zero and negative lengths are ignored and the earlier step stays.
    if (metres > 0) unitLength = metres;
}

// What is left of one stretch counts for the next as the side of a right angle, so that trails keep to the corners.
bool PathManager::FindNextPoint(Vec3 from, Vec3 corner, float& length, Vec3& next) const {
    const float distance = engine::Distance(from, corner);
    // With a unitLength of 5, a rest of 3 and a corner 4 away give 9 + 16 = 25, which still fits:
    // no point is set and the rest becomes 5. With the corner 6 away, 9 + 36 is too much, and a
    // point is set 5 - 3 = 2 along the stretch.
    if (length * length + distance * distance <= unitLength * unitLength) {
        length = std::sqrt(length * length + distance * distance);
        return false;
    }
    const Vec3 point = from + engine::Normalized(corner - from) * (unitLength - length);
    // Moves the point onto the navmesh, or keeps it as computed when nothing is near.
    next = engine::Navigation::NearestPoint(point, 32).value_or(point);
    // On rough ground the nearest point may lie behind: the stretch ends there.
    return engine::Distance(next, corner) < distance;
}

void PathManager::SetCurrentPath(const engine::NavigationPath* path) {
    ClearWaypoints();
    // Set before the checks, so a missing or invalid path still clears the old trail and counts as
    // showing until Update finds neither a traced quest nor a preview.
    pathShowing = true;
    if (!path || path->status == engine::PathStatus::Invalid || !Player()) return;
    Vec3 at = Player()->GetTransform()->Position(), next;
    float length = 0;
    for (const Vec3& corner : path->corners) {
        while (FindNextPoint(at, corner, length, next)) {
            // The corner is captured by value, since the effect may load after the loop has moved
            // on.
            waypoints.push_back({next, ShowEffect(wayEffect, next, [corner](BaseEffect* effect) {
                                     if (!effect || !effect->gameObject()) return;
                                     effect->gameObject()->GetTransform()->LookAt(corner);
                                 })});
            at = next;
            length = 0;
        }
        at = corner;
    }
    // The end mark stands on the last corner, however short the path is.
    if (!path->corners.empty()) waypoints.push_back({at, ShowEffect(endEffect, at)});
}

void PathManager::SetPreViewPath(Vec3 pos, bool needNavEnable) {
    const ActorProxy* player = Player();
    if (!player) return;
    const Vec3 end = LevelManager::Instance()->FindNearestWalkablePointInCurrentScene(
        player->GetTargetPosBetweenNpc(pos, 2));
    auto* agent = player->NavAgent();
    if (end == engine::zero3 || player->CheckDistance(end, minDis) || !agent) return;  // zero: nowhere near
    agent->SetEnabled(true);
    engine::NavigationPath path;
    agent->CalculatePath(end, path);
    // With needNavEnable, a preview that is already laid stays. Update resets the flag when the
    // trail ends, and so does a call without needNavEnable that gets this far.
    if (needNavEnable && haveSetPreviewPath) return;
    SetCurrentPath(&path);
    haveSetPreviewPath = needNavEnable;
}

void PathManager::ClearWaypoints() {
    DropFirst(waypoints.size());
    GiveBack(std::exchange(waystart, nullptr));
}

void PathManager::DropFirst(size_t count) {
    // The effects go back before the erase, which would drop the handles. The count must not
    // exceed the size.
    for (size_t i = 0; i < count; ++i) GiveBack(waypoints[i].effect);
    waypoints.erase(waypoints.begin(), waypoints.begin() + static_cast<ptrdiff_t>(count));
}

void PathManager::Update() {
    if (!Player()) return;
    const Vec3 player = Player()->GetTransform()->Position();
    // Runs even when no trail shows, because it is also what hides the arrow.
    UpdateStart(player);
    if (!pathShowing) return;
    if (!QuestManager::Instance()->CurTraceQuest() && !showPreViewPath) {
        pathShowing = haveSetPreviewPath = false;
        waitTime = 0;
        ClearWaypoints();
        return;
    }
    waitTime += engine::Time::Delta();
    if (waitTime <= pruneSeconds) return;
    waitTime = 0;
    DropPassed(player);
}

void PathManager::DropPassed(Vec3 player) {
    // A point is still ahead if it is nearer than the one after it and both lie on the same side
    // of the player. On a line with the player at 0, points at 2 and 7 pass; with points at -1 and
    // 4 the product is -4, so the first has been passed.
    const auto isNext = [&](size_t i) {
        const Vec3 here = waypoints[i].position - player, next = waypoints[i + 1].position - player;
        return glm::dot(here, here) < glm::dot(next, next) && glm::dot(here, next) > 0;
    };
    size_t passed = 0;
    while (passed + 1 < waypoints.size() && !isNext(passed)) ++passed;
    DropFirst(passed);
    // The loop above never removes the last point, so the end mark goes here, once the player is
    // within 1 of it.
    if (waypoints.size() == 1 && engine::Distance(player, waypoints[0].position) < 1) DropFirst(1);
}

void PathManager::UpdateStart(Vec3 player) {
    if (pathShowing && !waystart) {
        waystart = ShowEffect(startEffect, player);
        return;
    }
    // Null until the effect has loaded; a later frame then places the arrow.
    engine::SceneObject* arrow = waystart ? waystart->TheAsset.Get() : nullptr;
    if (!arrow) return;
    arrow->SetActive(pathShowing && !waypoints.empty());
    if (!arrow->IsActive()) return;
    arrow->GetTransform()->SetPosition(player);
    // Aims a few points ahead where it can, so that the arrow does not swing with the nearest one:
    // ten points use index 3, three use index 1. With a single point it keeps its direction.
    if (waypoints.size() > 1) arrow->GetTransform()->LookAt(waypoints[waypoints.size() > 3 ? 3 : 1].position);
}
