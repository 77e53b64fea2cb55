/*
 * Turns the physics engine's trigger calls into messages to the fight scripts, the UI and the
 * level manager. PlayerVolume remembers between calls that the player is inside, so that a stay
 * ends with at most one false, whichever of exit, per-frame check or disabling notices it first.
 * The other volumes react on the spot and keep no state; they choose who counts by role or by
 * layer.
 */
#include "world/events/trigger_volumes.h"

#include "core/game_const.h"
#include "core/upper_rooms.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Collider;

void ArtifactManager::Describe(engine::TypeBuilder<ArtifactManager>& type) {
    type.Fields<&ArtifactManager::artifactId>();
}

void BoxColiderManager::Describe(engine::TypeBuilder<BoxColiderManager>& type) {
    type.Fields<&BoxColiderManager::areaName>();
}

void InterServerColiderManager::Describe(engine::TypeBuilder<InterServerColiderManager>& type) {
    type.Fields<&InterServerColiderManager::areaName>();
}

void MapBlockPreloadNextScene::Describe(engine::TypeBuilder<MapBlockPreloadNextScene>& type) {
    using M = MapBlockPreloadNextScene;
    // A field that is added to the component has to be named here too, or the type builder isn't
    // told of it.
    type.Fields<&M::enterRadius, &M::nextLevelId, &M::nextLevelPointId, &M::useTeleportTable,
                &M::nextLevelServerX, &M::nextLevelServerY, &M::openSceneName>();
}

// Compares ids, not objects. A collider without an ActorProxy, or a moment without a player, gives
// false.
bool IsMainRole(const Collider& other) {
    const auto* body = other.GetComponent<ActorProxy>();
    const MainRole* player = game::PlayerRole();
    return body && player && body->roleUid == player->UID;
}

void PlayerVolume::TriggerEntered(Collider& other) {
    if (!IsMainRole(other)) return;
    isInside_ = true;
    // Kept so that Update can notice when this collider vanishes without an exit call.
    player_ = &other;
    game::CallFight(function_, true);
}

void PlayerVolume::TriggerLeft(Collider& other) {
    if (IsMainRole(other)) Leave();
}

// A body goes without a word when its owner dies or is taken out of the level.
void PlayerVolume::Update() {
    if (isInside_ && !(player_ && player_->IsActiveAndEnabled())) Leave();
}

void PlayerVolume::Disabled() {
    if (!upper_rooms::isQuitting) Leave();
}

void PlayerVolume::Leave() {
    // The flag is cleared before the script is called, so a second way of leaving finds it false
    // and stays silent.
    if (std::exchange(isInside_, false)) game::CallFight(function_, false);
}

// The player's sight and the blocks of the level are no things.
void ArtifactManager::TriggerEntered(engine::Collider& other) {
    const int layer = other.Owner()->Layer();
    if (layer == GameConst::Layers::SightRange || layer == GameConst::Layers::BlockRange) return;
    game::CallFight("OnFetterBoxTrigger", artifactId);
}

void ArtifactManager::reset() {
    game::CallFight("OnFetterBoxTrigger", 0);
}

void BoxColiderManager::TriggerEntered(Collider& other) {
    if (IsMainRole(other)) UIManager::Instance()->PresentInclusive("TipMapMessage", {areaName});
}

void MapBlockPreloadNextScene::Started() {
    auto* sphere = Owner()->AddComponent<engine::SphereCollider>();
    // The sphere reaches 10 units beyond enterRadius: with a radius of 30 it is 40.
    sphere->SetShape(engine::zero3, enterRadius + 10);
    sphere->SetTrigger(true);
    Owner()->SetLayer(GameConst::Layers::BlockRange);
}

void MapBlockPreloadNextScene::TriggerEntered(Collider& other) {
    if (other.Owner()->Layer() == GameConst::Layers::SightRange)
        LevelManager::Instance()->StartPreload(*this);
}

void MapBlockPreloadNextScene::TriggerLeft(Collider& other) {
    if (other.Owner()->Layer() == GameConst::Layers::SightRange)
        LevelManager::Instance()->ReleasePreload(*this);
}
