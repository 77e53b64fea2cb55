#pragma once
// A running effect: a pooled object that owns one scene object made from the effect's template. The
// EffectManager makes it, steps it each frame and drops it; when it ends, the scene object goes back to its
// pool. When somebody else gives that back or destroys it, the effect ends, too.

#include <string>
#include <vector>

#include "core/pool.h"
#include "engine/base/callback.h"
#include "engine/scene/scene_object.h"
#include "entity/proxies/entity_proxy.h"

namespace engine {
class Material;
class ParticleSystem;
class Renderer;
}  // namespace engine
class PoolAssetPlus;
class SEffectItem;
class SkillXContext;
class SpellContext;

namespace TarnGame {

class CoreEffect : public SelfRecyleObject {
  public:
    const SEffectItem* EffectEle() const { return effectEle; }
    engine::SceneObject* gameObject() const;  // null once it is out of this effect's hands
    engine::Transform* transform() const;
    float Age() const { return age; }
    bool IsRemoving() const { return removing; }
    void AssignGameObject(engine::SceneObject* object);
    void ManualUpdate() { Update(); }
    void Update();
    void Freeze(bool freeze);  // neither moves nor ages meanwhile
    void RemoveSelf();         // once; it may stay a while to fade out
    void Destroy(CoreEffect* who) {
        if (who) who->RecycleMe();
    }

    void OnResetImp() override;
    void OnDeleteImp() override;
    virtual void OnEnterEventTriggered() { enterEventTriggered = true; }
    virtual bool OnHitEventTriggered() { return true; }
    virtual void OnLeaveEventTriggered() {}
    virtual void OnUpdate();
    virtual void DeleteEffect(bool force);
    virtual void OnRemoveSelf() {}
    virtual void OnDestroy();

  protected:
    void MoveForward();
    void Detach();  // from whatever it hangs at; it stays where it is

    bool enterEventTriggered = false;
    bool removing = false;
    float fadeOutTime = 1;
    float removeCountDown = 0;
    float age = 0;
    std::string prefabUrl;
    const SEffectItem* effectEle = nullptr;

  private:
    struct FadingRenderer {
        engine::Ref<engine::Renderer> renderer;
        std::vector<std::shared_ptr<engine::Material>> shared;  // what it had before
    };
    struct FrozenParticles {
        engine::Ref<engine::ParticleSystem> system;
        float simulationSpeed;  // what it had before
    };
    void FindRenderersToFade();
    void ShowFade();

    engine::Ref<engine::SceneObject> _selfGameObject;
    engine::Ref<PoolAssetPlus> marker_;  // on an object of the pools, which others get later
    uint32_t turn_ = 0;
    bool hadObject_ = false;
    std::vector<FadingRenderer> renderersNeedFadeOut;
    bool isFrozen_ = false;
    std::vector<FrozenParticles> frozenParticles_;
};

}  // namespace TarnGame
