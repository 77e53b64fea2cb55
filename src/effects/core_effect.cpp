/*
 * Runs one effect from the moment it is taken from its pool until it is recycled. OnResetImp
 * clears the old state and registers with the EffectManager, which then calls Update each frame.
 * RemoveSelf begins the end, fading out if the record asks for it, and OnDeleteImp leaves the
 * manager and gives the scene object back. That object can pass to another user in the meantime,
 * so the methods reach it through gameObject(), not through the stored reference.
 */
#include "effects/core_effect.h"

#include "combat/timeline/timeline_assets.h"
#include "effects/effect_manager.h"
#include "engine/base/time.h"
#include "engine/gfx/renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/transform.h"
#include "resources/pool_asset_plus.h"

namespace TarnGame {

// --- Its scene object

void CoreEffect::AssignGameObject(engine::SceneObject* object) {
    _selfGameObject = object;
    auto* marker = object ? object->GetComponent<PoolAssetPlus>() : nullptr;
    marker_ = marker && marker->Spawned() ? marker : nullptr;
    turn_ = marker ? marker->Turn() : 0;
    hadObject_ = object != nullptr;
}

engine::SceneObject* CoreEffect::gameObject() const {
    // Same object, other turn: if turn 4 was noted at assignment and the marker now says 5,
    // somebody else has it. Objects without a spawned marker are tracked by the plain reference
    // alone.
    if (marker_ && (!marker_->Spawned() || marker_->Turn() != turn_)) return nullptr;
    return _selfGameObject.Get();
}

engine::Transform* CoreEffect::transform() const {
    engine::SceneObject* object = gameObject();
    return object ? object->GetTransform() : nullptr;
}

void CoreEffect::Detach() {
    engine::SceneObject* object = gameObject();
    if (!object) return;
    // Otherwise it would go back once more with what it was attached to.
    PoolAssetManager* pools = marker_ ? PoolAssetManager::Instance() : nullptr;
    if (pools) pools->DetachFromParent(object);
    object->SetParent(nullptr, true);
}

void CoreEffect::OnDestroy() {
    // The shared materials go back before the object does, or its next user would start with the
    // faded ones.
    for (const FadingRenderer& fading : std::exchange(renderersNeedFadeOut, {})) {
        if (fading.renderer) fading.renderer->SetSharedMaterials(fading.shared);
    }
    engine::SceneObject* object = gameObject();
    // Dropped before Unload, so a second OnDestroy finds no object and can't return it twice.
    AssignGameObject(nullptr);
    PoolAssetManager* pool = PoolAssetManager::Instance();
    if (object && pool)
        pool->Unload(!prefabUrl.empty() || !effectEle ? prefabUrl : effectEle->prefabPath, object);
}

// --- From the pool and back

void CoreEffect::OnResetImp() {
    EffectManager::Instance()->AddLogic(this);
    enterEventTriggered = false;
    removing = false;
    fadeOutTime = 1;
    removeCountDown = 0;
    age = 0;
    prefabUrl.clear();
    effectEle = nullptr;
    // Also clears hadObject_; otherwise the first Update would take the missing object for a lost
    // one and recycle the effect.
    AssignGameObject(nullptr);
}

void CoreEffect::OnDeleteImp() {
    if (EffectManager* manager = EffectManager::Instance()) manager->RemoveLogic(this);
    OnDestroy();
}

// --- Each frame

void CoreEffect::Update() {
    if (hadObject_ && !gameObject()) return RecycleMe();
    if (isFrozen_) return;
    // The enter hook is virtual and may end this effect; members mustn't be touched once `self` is
    // empty.
    const PoolRef<CoreEffect> self(this);
    if (!enterEventTriggered) OnEnterEventTriggered();
    if (!self) return;
    const float delta = engine::Time::Delta();
    age += delta;
    if (!removing) {
        OnUpdate();
    } else if (removeCountDown > 0) {
        removeCountDown -= delta;
        // Checked before ShowFade, so the fade value can't go negative: from 0.5 in steps of 0.2
        // it runs 0.3, 0.1, then recycles.
        if (removeCountDown <= 0) return RecycleMe();
        ShowFade();
    }
}

void CoreEffect::Freeze(bool freeze) {
    // Freezing twice must do nothing, since a second pass would note speed 0 as the one to
    // restore.
    if (std::exchange(isFrozen_, freeze) == freeze) return;
    for (const FrozenParticles& frozen : std::exchange(frozenParticles_, {})) {
        if (frozen.system) frozen.system->simulationSpeed = frozen.simulationSpeed;
    }
    engine::SceneObject* object = freeze ? gameObject() : nullptr;
    if (!object) return;
    object->ForEachComponent<engine::ParticleSystem>(
        [this](engine::ParticleSystem* system) {
            frozenParticles_.push_back({system, std::exchange(system->simulationSpeed, 0.0f)});
        },
        true);
}

void CoreEffect::OnUpdate() {
    MoveForward();
}

void CoreEffect::MoveForward() {
    engine::Transform* place = effectEle && effectEle->speed > 0 ? transform() : nullptr;
    if (place) {
        place->SetPosition(place->Position() + place->Forward() * (effectEle->speed * engine::Time::Delta()));
    }
}

// --- Its end

void CoreEffect::DeleteEffect(bool) {
    Detach();
    RemoveSelf();
}

void CoreEffect::RemoveSelf() {
    if (std::exchange(removing, true)) return;
    fadeOutTime = removeCountDown = effectEle ? effectEle->fadeOutTime : 0;
    const PoolRef<CoreEffect> self(this);
    OnLeaveEventTriggered();
    if (self) OnRemoveSelf();
    if (!self) return;
    // Also keeps ShowFade from dividing by zero.
    if (fadeOutTime <= 0) return RecycleMe();
    FindRenderersToFade();
    ShowFade();
}

namespace {

const engine::PropertyId& FadeValue() {
    static const engine::PropertyId id = "_FadeOutValue";
    return id;
}

}  // namespace

void CoreEffect::FindRenderersToFade() {
    engine::SceneObject* object = gameObject();
    if (!object) return;
    object->ForEachComponent<engine::Renderer>([this](engine::Renderer* renderer) {
        const auto& materials = renderer->SharedMaterials();
        if (!materials.empty() && materials[0] && materials[0]->HasProperty(FadeValue()))
            renderersNeedFadeOut.push_back({renderer, materials});
    });
}

void CoreEffect::ShowFade() {
    for (const FadingRenderer& fading : renderersNeedFadeOut) {
        const auto material = fading.renderer ? fading.renderer->OwnMaterial() : nullptr;
        // Runs from 1 towards 0: with 0.5 of 2 seconds left it is 0.25.
        if (material) material->SetFloat(FadeValue(), removeCountDown / fadeOutTime);
    }
}

}  // namespace TarnGame
