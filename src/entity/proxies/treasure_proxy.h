#pragma once
// The scene object of a treasure. It follows a point beside its actor smoothly, and lies on the actor's
// model.

#include "engine/reflect/enum.h"
#include "entity/proxies/entity_proxy.h"

class Treasure;

class TreasureProxy : public EntityProxy {
    TARN_TYPE(TreasureProxy, EntityProxy, "TreasureProxy")
  public:
    TARN_CLASS_ENUM(ShowMode, int32_t, NotSoul, Soul)

    ShowMode showMode = ShowMode::NotSoul;
    float followSpeed = 1.5f;             // 0: it stays where it was put
    engine::Vec3 offset{0.5f, 1, -0.5f};  // of the point that it follows, in its parent's space

    static void Describe(engine::TypeBuilder<TreasureProxy>& type);

    ::Treasure* Treasure() const { return treasure; }
    void SetTreasure(::Treasure* value) { treasure = value; }
    void FollowPosition();
    using EntityProxy::ResetPosition;
    void ResetPosition();
    bool GetTargetPosition(engine::Vec3& position) const;
    void SyncLayerSelf();
    void ToggleSoulShow(bool value);

    void Enabled() override;
    void Update() override;
    void LateUpdate() override;
    Entity* GetEntity() override;

  private:
    ::Treasure* treasure = nullptr;
    bool positionInitiated = false;
    engine::Vec3 lastWorldPosition{0};
};
