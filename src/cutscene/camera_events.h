#pragma once
// What cutscenes make of cameras. The actor of such an event is the camera's object.

#include <optional>

#include "core/game_const.h"
#include "engine/director/sequence_item.h"

class PlayerCameraControl;
namespace engine {
class Camera;
}

namespace TarnGame {

// The player's camera shows again what it did when the sequence stops.
class CameraChangeCullingMask : public engine::ActorEvent {
    TARN_TYPE(CameraChangeCullingMask, engine::ActorEvent, "TarnGame.CameraChangeCullingMask")
  public:
    static void Describe(engine::TypeBuilder<CameraChangeCullingMask>& type);
    GameConst::Layers::Name layerName = GameConst::Layers::Default;
    bool enableLayer = true;
    void Trigger(engine::SceneObject* actor) override;
    void SetTimeTo(engine::SceneObject* actor, float) override { Trigger(actor); }
    void Stop(engine::SceneObject* actor) override;

  private:
    void Remember(const engine::Camera& camera);
    std::optional<bool> wasShown_;  // by the player's camera, before the first event for that layer
};

// Glides round to the target, looking at it, and stops where it is.
class CameraLookAtTargetInGameWay : public engine::ActorEvent {
    TARN_TYPE(CameraLookAtTargetInGameWay, engine::ActorEvent, "TarnGame.CameraLookAtTargetInGameWay")
  public:
    static void Describe(engine::TypeBuilder<CameraLookAtTargetInGameWay>& type);
    engine::Ref<engine::Transform> targetTransfrom;
    void Trigger(engine::SceneObject* actor) override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::Transform> actorTransfrom;
    bool updateMove = false;
};

class CameraMoveToTransform : public engine::ActorEvent {
    TARN_TYPE(CameraMoveToTransform, engine::ActorEvent, "TarnGame.CameraMoveToTransform")
  public:
    static void Describe(engine::TypeBuilder<CameraMoveToTransform>& type);
    engine::Ref<engine::Transform> targetTransform;
    float moveTime = 1;
    engine::Ref<engine::Transform> lookAtTransform;  // kept in view on the way
    void Trigger(engine::SceneObject* actor) override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::Transform> actorTransfrom;
    float duringTime = 0;
};

class CameraOnVibratePlus : public engine::ActorEvent {
    TARN_TYPE(CameraOnVibratePlus, engine::ActorEvent, "TarnGame.CameraOnVibratePlus")
  public:
    static void Describe(engine::TypeBuilder<CameraOnVibratePlus>& type);
    bool positionShake = false;
    float durationPos = 1;
    float strengthPos = 3;
    int vibratoPos = 10;
    float randomnessPos = 90;
    bool retationShake = false;
    float durationRetattion = 1;
    float strengthRetattion = 90;
    int vibratoRetattion = 10;
    float randomnessRetattion = 90;
    void Trigger(engine::SceneObject* actor) override;
    void Stop(engine::SceneObject* actor) override;
};

// Takes the player's camera out of the player's hands, or gives it back. What a skipped event would have given back
// comes back with the end of the sequence.
class CutsceneQueryExternalControll : public engine::ActorEvent {
    TARN_TYPE(CutsceneQueryExternalControll, engine::ActorEvent, "TarnGame.CutsceneQueryExternalControll")
  public:
    static void Describe(engine::TypeBuilder<CutsceneQueryExternalControll>& type);
    bool controllPlayCamera = false;
    void Trigger(engine::SceneObject* actor) override;
    void Reverse(engine::SceneObject* actor) override;
    void Stop(engine::SceneObject*) override { GiveBack(); }
    void Disabled() override { GiveBack(); }

  private:
    void Take();
    void GiveBack();
    engine::Ref<PlayerCameraControl> taken_;
    engine::Ref<CutsceneQueryExternalControll> ended_;  // the event whose hold this one has ended
};

}  // namespace TarnGame
