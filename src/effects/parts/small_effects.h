#pragma once
// Small parts of effects: the flight of a picked-up item, after-images, things that turn.

#include "engine/base/maths.h"
#include "engine/scene/component.h"
#include "engine/scene/spawn_pool.h"

namespace engine {
class MeshRenderer;
}
struct PoolAssetLoadState;

// Flies to whoever picked the item up, and gives the effect back there.
class ItemDropAni : public engine::Component {
    TARN_TYPE(ItemDropAni, engine::Component, "TarnGame.ItemDropAni")
  public:
    std::shared_ptr<PoolAssetLoadState> LoadState;
    void SetDropItemSpeed(float value) { m_speed = value; }
    void SetTargetTrans(engine::Transform* value) { m_targetTrans = value; }
    void Update() override;

  private:
    static constexpr float m_rotateSpeed = 60;  // degrees a second
    engine::Ref<engine::Transform> m_targetTrans;
    float m_speed = 0;
};

// An after-image that fades.
class GhostItem : public engine::Component {
    TARN_TYPE(GhostItem, engine::Component, "Vosk.GhostItem")
  public:
    float duration = 0;
    float deleteTime = 0;  // game time
    engine::Ref<engine::MeshRenderer> meshRenderer;
    void Update() override;
};

class Rotate : public engine::Component {
    TARN_TYPE(Rotate, engine::Component, "Rotate")
  public:
    static void Describe(engine::TypeBuilder<Rotate>& type);
    float rotateSpeed = 3;  // degrees a second, about its own axis
    void Update() override;
};

class RotateEffect : public engine::Component {
    TARN_TYPE(RotateEffect, engine::Component, "RotateEffect")
  public:
    static void Describe(engine::TypeBuilder<RotateEffect>& type);
    float rotateSpeed = 1;  // degrees a frame, about the world's axis
    void Update() override;
};

// For animations and scripts that end their own object.
class ObjControlLogic : public engine::Component {
    TARN_TYPE(ObjControlLogic, engine::Component, "ObjControlLogic")
  public:
    void DestroyMyself();
};

// Gives a pooled effect back when whoever holds it goes.
class EffectReleaseDetector : public engine::Component, public engine::SpawnListener {
    TARN_TYPE(EffectReleaseDetector, engine::Component, "Vosk.EffectReleaseDetector")
  public:
    std::shared_ptr<PoolAssetLoadState> PoolRef;
    void OnDespawned() { PoolRef = nullptr; }
    void Despawned() override { OnDespawned(); }
    void OnHolderDestroy();
};
