#pragma once
// The scene object of a display actor. Skills and effects find it by the id under which it is registered.

#include "appearance/dress/dress_actor.h"
#include "entity/proxies/entity_proxy.h"

class DressActorProxy : public EntityProxy {
    TARN_TYPE(DressActorProxy, EntityProxy, "DressActorProxy")
  public:
    DressActor* Actor() const { return actor.Get(); }
    void SetActor(DressActor* value) { actor = value; }
    int Layer() const { return layer; }
    void SetLayer(int value);  // also its own object's, not that of what hangs below
    engine::Transform* FindSocket(std::string_view name) const;

    void Update() override;
    SkillPlayMode GetSkillPlayMode() override { return SkillPlayMode::InDress; }
    void Show() override;
    void Hide() override;
    Entity* GetEntity() override { return Actor(); }
    engine::Transform* FindCustomSocketTransform(std::string_view boneName) override;

  private:
    int layer = 0;
    PoolRef<DressActor> actor;
};
