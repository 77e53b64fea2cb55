#pragma once
// A running effect: a pooled object that owns one scene object made from the effect's template. The
// EffectManager makes it, steps it each frame and drops it; when it ends, the scene object goes back to its
// pool.

#include <string>

#include "core/pool.h"
#include "engine/base/callback.h"
#include "engine/scene/scene_object.h"
#include "entity/proxies/entity_proxy.h"

class SEffectItem;
class SkillXContext;
class SpellContext;

namespace TarnGame {

class CoreEffect : public SelfRecyleObject {
  public:
    const SEffectItem* EffectEle() const { return effectEle; }
    engine::SceneObject* gameObject() const { return _selfGameObject.Get(); }
    engine::Transform* transform() const;
    float Age() const { return age; }
    bool IsRemoving() const { return removing; }
    void AssignGameObject(engine::SceneObject* object) { _selfGameObject = object; }
    void ManualUpdate() { Update(); }
    void Update();
    void RemoveSelf();  // once; it may stay a while to fade out
    void Destroy(CoreEffect* who) { who->RecycleMe(); }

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

    bool enterEventTriggered = false;
    bool removing = false;
    float fadeOutTime = 1;
    float removeCountDown = 0;
    engine::Ref<engine::SceneObject> _selfGameObject;
    float age = 0;
    std::string prefabUrl;
    const SEffectItem* effectEle = nullptr;
};

}  // namespace TarnGame
