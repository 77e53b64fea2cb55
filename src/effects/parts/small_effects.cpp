/*
 * Implements several small components that share no state, and the random choice from a death
 * effect's lists. Most work in Update on their own object: they fly to a target, fade or turn. Two
 * of them hold the load state of a pooled effect and give it up when they hand the effect back, so
 * that this happens once.
 */
#include "effects/parts/small_effects.h"

#include "core/log.h"
#include "effects/parts/death_effect_config.h"
#include "engine/base/random.h"
#include "engine/base/time.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/transform.h"
#include "entity/manager/entity_manager.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"
#include "world/loading.h"

using engine::Vec3;

void DeathEffectConfig::Describe(engine::TypeBuilder<DeathEffectConfig>& type) {
    type.Fields<&DeathEffectConfig::DeathEffect, &DeathEffectConfig::ExplodeEffect>();
}

// The pointer still belongs to the list, so it must not outlive the entry; an empty list gives
// null.
const SEffectItem* DeathEffectConfig::Any(const std::vector<std::shared_ptr<SEffectItem>>& effects) {
    if (effects.empty()) return nullptr;
    return effects[static_cast<size_t>(engine::Random::Get().Range(0, static_cast<int>(effects.size())))]
        .get();
}

void ItemDropAni::Update() {
    // Waits until speed, target and LoadState are all set. Arrival empties LoadState, which also
    // ends the flight.
    if (m_speed == 0 || !m_targetTrans || !LoadState) return;
    engine::Transform* place = GetTransform();
    const Vec3 goal = m_targetTrans->Position() + Vec3(0, 0.8f, 0);
    const Vec3 aim = engine::Normalized(goal - place->Position());
    const float delta = engine::Time::Delta();
    const float turnSeconds = engine::Angle(place->Forward(), aim) / m_rotateSpeed;
    // Only small turns are smoothed: 3 degrees take 0.05 seconds, so a frame of 0.02 covers 0.4 of
    // them, while 9 degrees would take 0.15 and are done at once. The second test also keeps a
    // turn of zero out of the division.
    const bool turnsAtOnce = turnSeconds > 0.1f || turnSeconds <= delta;
    place->SetRotation(engine::LookRotation(
        turnsAtOnce ? aim : engine::Normalized(engine::Slerp(place->Forward(), aim, delta / turnSeconds))));
    const float step = m_speed * delta;
    const bool reachesGoal =
        engine::Distance(place->Position(), goal) <= step;  // else it would fly around it
    place->SetPosition(reachesGoal ? goal : place->Position() + place->Forward() * step);
    const bool hasArrived = engine::Distance(place->Position(), goal) <= 0.1f;
    // Leaving play or starting to load ends the flight wherever it is, so the effect is still
    // given back.
    if (!hasArrived && game::IsPlaying() && !Loading::isLoading) return;
    EntityManager* entities = EntityManager::Instance();
    entities->ShowGetDropEffect();
    entities->UnloadEffectAssets(std::exchange(LoadState, nullptr));
}

void GhostItem::Update() {
    const float left = deleteTime - engine::Time::Now();
    if (left <= 0) return Owner()->Destroy();
    // With a duration of 2 and 0.5 seconds left, the alpha is 0.25; a duration of zero must not
    // reach the division.
    if (!meshRenderer || duration <= 0) return;
    // The content may have no material for ghosts.
    if (const auto material = meshRenderer->OwnMaterial()) material->SetFloat("_AlphaValue", left / duration);
}

void Rotate::Describe(engine::TypeBuilder<Rotate>& type) {
    type.Fields<&Rotate::rotateSpeed>();
}

void Rotate::Update() {
    GetTransform()->Rotate({0, rotateSpeed * engine::Time::Delta(), 0});
}

void RotateEffect::Describe(engine::TypeBuilder<RotateEffect>& type) {
    type.Fields<&RotateEffect::rotateSpeed>();
}

void RotateEffect::Update() {
    GetTransform()->SetRotation(engine::AngleAxis(rotateSpeed, engine::up3) * GetTransform()->Rotation());
}

void ObjControlLogic::DestroyMyself() {
    Owner()->Destroy();
}

void EffectReleaseDetector::OnHolderDestroy() {
    // Emptied before unloading, so a second call, or one after OnDespawned, finds nothing to give
    // back and logs the error instead.
    if (const auto instance = std::exchange(PoolRef, nullptr)) {
        PoolAssetManager::Instance()->UnloadAsset(instance);
    } else {
        LogMgr::ErrorParam(LogMgr::Effect, "Effect OnHolderDestroy but PoolRef is null");
    }
}
