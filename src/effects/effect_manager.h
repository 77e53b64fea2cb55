#pragma once
// Turns an effect record into a running effect: checks the record, loads its template through the asset
// pools, places the effect and hands it to the caller. A callback gets null when the load failed; a record
// that is missing or invalid loads nothing and calls nobody.

#include <functional>
#include <memory>
#include <vector>

#include "core/pool.h"
#include "core/singleton.h"
#include "engine/base/maths.h"
#include "entity/proxies/entity_proxy.h"

namespace engine {
class RectTransform;
}
namespace TarnGame {
class CoreEffect;
}
struct PoolAssetLoadState;
class SkillXContext;
class SpellContext;

class EffectManager : public VoskSingleton<EffectManager> {
    TARN_TYPE(EffectManager, VoskSingleton, "TarnGame.EffectManager")
  public:
    using OnEffectLoaded = std::function<void(BaseEffect*)>;

    const SEffectItem* GetEffectItem(int effectId) const;
    bool IsEffectValid(const SEffectItem* item) const;
    // Between two entities, outside of a skill.
    void CreateEffectWithoutSkill(int effectId, uint32_t sponsorId, uint32_t targetId,
                                  OnEffectLoaded callback = {});
    void CreateEffectWithoutSkill(const SEffectItem* item, uint32_t sponsorId, uint32_t targetId,
                                  OnEffectLoaded callback = {});
    void CreateWorldEffect(int effectId, engine::Vec3 position, OnEffectLoaded callback = {});
    void CreateWorldEffect(const SEffectItem* item, engine::Vec3 position, OnEffectLoaded callback = {});
    // These can be cancelled.
    std::shared_ptr<PoolAssetLoadState> CreateEffectAtWorld(int effectId, engine::Vec3 position,
                                                            OnEffectLoaded callback);
    std::shared_ptr<PoolAssetLoadState> CreateEffectAtWorldEx(int effectId, engine::Vec3 position,
                                                              OnEffectLoaded callback);  // left inactive
    std::shared_ptr<PoolAssetLoadState> CreateEffectOnCanvas(int effectId, engine::RectTransform* rootUI,
                                                             engine::Vec2 localPoint, float scale,
                                                             OnEffectLoaded callback);
    void OnEffect(const SEffectItem* item, uint32_t sponsorId, uint32_t targetId, OnEffectLoaded callback,
                  SkillPlayMode mode);
    void OnEffect(const SEffectItem* item, engine::Vec3 position, OnEffectLoaded callback,
                  SkillPlayMode mode);
    void OnEffect(const SEffectItem* item, OnEffectLoaded callback, SkillPlayMode mode);
    // Of a cast; `assetPath` replaces the record's when it isn't empty.
    void OnEffect(const SEffectItem* item, SkillXContext* ctx, SpellContext* spellCtx,
                  std::string_view assetPath, OnEffectLoaded callback = {});

    void AddLogic(TarnGame::CoreEffect* effect);
    void RemoveLogic(TarnGame::CoreEffect* effect);  // at the end of the next update
    // The first that `fits`, with force.
    void DeleteFirst(const std::function<bool(const TarnGame::CoreEffect&)>& fits);
    size_t RunningCount() const { return runningEffects.size(); }

    void Update() override;

  private:
    // One that ended and was taken again stands here twice; its old entry is empty then.
    std::vector<PoolRef<TarnGame::CoreEffect>> runningEffects;
    std::vector<PoolRef<TarnGame::CoreEffect>> toRemoveEffects;
};
