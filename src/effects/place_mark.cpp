/*
 * Shows one effect at a place by loading its prefab from the pool and wrapping the object in an
 * ActionEffect once it has arrived. request_ carries the state: null means nothing is shown,
 * otherwise it is loading or holds the object. Show starts or moves the mark, OnLoaded finishes
 * it, and Hide returns everything and makes a new start possible.
 */
#include "effects/place_mark.h"

#include "combat/skills/skill_contexts.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "effects/kinds/simple_effects.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"

void PlaceMark::Show(engine::Vec3 place) {
    place_ = place;
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, effectId_);
    const SEffectItem* item = row ? row->effectItem.Get() : nullptr;
    if (!item) return LogMgr::LogAlertFormat("{0}号特效的effectItem为空", effectId_);
    // Loading is over and yet there is no object. Hide clears the request, so that the branch
    // below loads afresh.
    const bool isGone = request_ && !request_->IsLoading && !request_->TheAsset;
    if (isGone) Hide();  // it has ended by itself
    if (!request_) {
        request_ = PoolAssetManager::Instance()->LoadAsset(
            PoolType::UI, item->prefabPath,
            {owner_, [this](bool isLoaded, engine::SceneObject* object) { OnLoaded(isLoaded, object); }});
    } else if (request_->TheAsset) {
        // While loading neither branch runs: a call then only changes place_, which OnLoaded
        // reads, so the mark appears at the latest place.
        request_->TheAsset->GetTransform()->SetPosition(place + item->offset);
    }
}

void PlaceMark::OnLoaded(bool isLoaded, engine::SceneObject* object) {
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, effectId_);
    if (!isLoaded || !object || !row) return Hide();  // the next call tries again
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(0, 0, 0, 0);
    cast->Position = place_;
    auto* effect = SelfRecycleObjectPool<TarnGame::ActionEffect>::Instance()->SpawnObject();
    effect_ = effect;
    effect->AssignGameObject(object);
    effect->Init(row->effectItem.Get(), cast.Get(), nullptr, {});
}

void PlaceMark::Hide() {
    // Both members are emptied before anything is given back, so a call that comes back here finds
    // nothing to release twice. The effect goes before the request that supplied its object.
    const auto request = std::exchange(request_, nullptr);
    if (BaseEffect* effect = std::exchange(effect_, {}).Get()) effect->RecycleMe();  // gives the object back
    if (request) PoolAssetManager::Instance()->UnloadAsset(request);
}
