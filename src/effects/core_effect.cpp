#include "effects/core_effect.h"

#include "combat/timeline/timeline_assets.h"
#include "effects/effect_manager.h"
#include "engine/base/time.h"
#include "engine/scene/transform.h"
#include "resources/pool_asset_manager.h"

namespace TarnGame {

engine::Transform* CoreEffect::transform() const {
    return _selfGameObject ? _selfGameObject->GetTransform() : nullptr;
}

void CoreEffect::OnResetImp() {
    EffectManager::Instance()->AddLogic(this);
    enterEventTriggered = false;
    removing = false;
    fadeOutTime = 1;
    removeCountDown = 0;
    age = 0;
    prefabUrl.clear();
    effectEle = nullptr;
    _selfGameObject = nullptr;
}

void CoreEffect::OnDeleteImp() {
    if (EffectManager* manager = EffectManager::Instance()) manager->RemoveLogic(this);
    OnDestroy();
}

void CoreEffect::OnDestroy() {
    engine::SceneObject* object = _selfGameObject.Get();
    _selfGameObject = nullptr;
    PoolAssetManager* pool = PoolAssetManager::Instance();
    if (object && pool)
        pool->Unload(!prefabUrl.empty() || !effectEle ? prefabUrl : effectEle->prefabPath, object);
}

void CoreEffect::Update() {
    if (!enterEventTriggered) OnEnterEventTriggered();
    const float delta = engine::Time::Delta();
    age += delta;
    if (!removing) {
        OnUpdate();
    } else if (removeCountDown > 0) {
        removeCountDown -= delta;
        if (removeCountDown <= 0) RecycleMe();
    }
}

void CoreEffect::OnUpdate() {
    MoveForward();
}

void CoreEffect::MoveForward() {
    if (!effectEle || effectEle->speed <= 0 || !_selfGameObject) return;
    engine::Transform* place = transform();
    place->SetPosition(place->Position() + place->Forward() * (effectEle->speed * engine::Time::Delta()));
}

void CoreEffect::DeleteEffect(bool) {
    if (_selfGameObject) _selfGameObject->SetParent(nullptr, true);
    RemoveSelf();
}

void CoreEffect::RemoveSelf() {
    if (std::exchange(removing, true)) return;
    fadeOutTime = removeCountDown = effectEle ? effectEle->fadeOutTime : 0;
    const PoolRef<CoreEffect> self(this);
    OnLeaveEventTriggered();
    if (self) OnRemoveSelf();
    if (self && fadeOutTime <= 0) RecycleMe();
}

}  // namespace TarnGame
