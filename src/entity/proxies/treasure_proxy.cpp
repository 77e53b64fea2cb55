/*
 * Lets a treasure trail a point fixed in its parent's space. The parent also carries the object
 * along, so LateUpdate keeps a world position of its own in lastWorldPosition, moves that towards
 * the point and writes it back over the transform. The first pass after Enabled jumps straight to
 * the point.
 */
#include "entity/proxies/treasure_proxy.h"

#include "core/game_const.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation_agent.h"
#include "entity/model/main_role.h"
#include "entity/model/treasure.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

namespace {

constexpr float leftBehind = 1.5f;  // from there on it hurries

// Gives back the argument as long as no player proxy with a navigation agent exists.
float PlayerSpeed(float otherwise) {
    const MainRole* player = game::PlayerRole();
    const engine::NavigationAgent* agent = player && player->Proxy() ? player->Proxy()->NavAgent() : nullptr;
    return agent ? agent->speed : otherwise;
}

}  // namespace

void TreasureProxy::Describe(engine::TypeBuilder<TreasureProxy>& type) {
    type.Fields<&TreasureProxy::showMode, &TreasureProxy::followSpeed, &TreasureProxy::offset>();
}

Entity* TreasureProxy::GetEntity() {
    return treasure;
}

// The remembered position may be far off by now, so the next LateUpdate jumps instead of gliding
// from it.
void TreasureProxy::Enabled() {
    positionInitiated = false;
}

void TreasureProxy::Update() {
    if (treasure) treasure->Update();
}

void TreasureProxy::LateUpdate() {
    if (followSpeed <= 0) return;
    std::exchange(positionInitiated, true) ? FollowPosition() : ResetPosition();
}

// Without a parent the position becomes the world origin and the result is false.
bool TreasureProxy::GetTargetPosition(engine::Vec3& position) const {
    const engine::SceneObject* parent = Owner()->Parent();
    position = parent ? parent->GetTransform()->PointToWorld(offset) : engine::zero3;
    return parent;
}

void TreasureProxy::ResetPosition() {
    GetTargetPosition(lastWorldPosition);
    GetTransform()->SetPosition(lastWorldPosition);
}

void TreasureProxy::FollowPosition() {
    engine::Vec3 target;
    if (!GetTargetPosition(target) || engine::SameVector(target, lastWorldPosition)) return;
    const float delta = engine::Time::Delta();
    const engine::Vec3 gap = target - lastWorldPosition;
    // At speed 1.5 and a delta of 0.02 a step is 0.03, so a smaller gap is closed at once.
    if (glm::length(gap) < delta * followSpeed) {
        lastWorldPosition = target;
    } else {
        const bool hurries = glm::distance(GetTransform()->Position(), target) > leftBehind;
        const float step = delta * (hurries ? PlayerSpeed(followSpeed) : followSpeed);
        lastWorldPosition = engine::MoveTowards(lastWorldPosition, target, step);
    }
    GetTransform()->SetPosition(lastWorldPosition);
}

void TreasureProxy::SyncLayerSelf() {
    Owner()->SetLayer(showMode == ShowMode::Soul ? GameConst::Layers::Soul : GameConst::Layers::Creature,
                      true);
}

void TreasureProxy::ToggleSoulShow(bool value) {
    // Shows when both agree: true with Soul, or false with NotSoul.
    const bool shows = value == (showMode == ShowMode::Soul);
    if (engine::SceneObject* parent = Owner()->Parent()) parent->SetActive(shows);
    SetVisible(shows);
    ResetPosition();
}
