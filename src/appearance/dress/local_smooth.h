#pragma once
// Objects that glide to a place of their parent instead of jumping there.

#include "engine/scene/spawn_pool.h"

class BaseActor;

// Mostly a camera, which goes from one parent to another. It looks against its parent's forward axis.
class LocalSmoothAnchor : public engine::Component {
    TARN_TYPE(LocalSmoothAnchor, engine::Component, "LocalSmoothAnchor")
  public:
    static void Describe(engine::TypeBuilder<LocalSmoothAnchor>& type);
    float lerpTime = 1;  // seconds

    void Init(engine::Transform* parent);      // is there at once
    void Reparent(engine::Transform* parent);  // glides there

    void LateUpdate() override;

  private:
    void Arrive();

    bool isUnderWay_ = false;
    engine::Vec3 beginLocalPosition{0, 0, 0};
    engine::Quat beginLocalRotation = engine::noRotation;
    float elapsedTime = 0;
};

// Trails a point of its parent at a limited speed.
class LocalSmoothFollow : public engine::Component, public engine::SpawnListener {
    TARN_TYPE(LocalSmoothFollow, engine::Component, "LocalSmoothFollow")
  public:
    static void Describe(engine::TypeBuilder<LocalSmoothFollow>& type);
    float followSpeed = 3;         // units a second
    engine::Vec3 offset{0, 0, 0};  // of the point, as the parent sees it

    void ResetPosition();                                   // is at the point at once
    void TriggerResetPosition() { hasPosition_ = false; }   // with the next frame
    std::optional<engine::Vec3> GetTargetPosition() const;  // none without a parent

    void OnSpawned() { TriggerResetPosition(); }
    void OnDespawned() {}
    void OnSceneReset() { ResetPosition(); }
    void OnSoulStateTrigger(BaseActor*) { TriggerResetPosition(); }
    void OnForceStopMove() { TriggerResetPosition(); }

    void Spawned() override { OnSpawned(); }
    void Despawned() override { OnDespawned(); }
    void LateUpdate() override;

  private:
    engine::Vec3 lastWorldPosition{0, 0, 0};
    bool hasPosition_ = false;
};
