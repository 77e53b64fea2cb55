#pragma once
// Small things beside the cameras.

#include <optional>

#include "camera/camera_manager.h"
#include "camera/modes/follow_modes.h"
#include "core/game_controller.h"
#include "engine/director/sequence_item.h"
#include "engine/physics/trigger_listener.h"
#include "engine/ui/event_system.h"

class Actor;
class CutSceneControl;

// A camera above a target, for scenes without the game's rig.
class FollwPlayerCamera : public CameraMan {
    TARN_TYPE(FollwPlayerCamera, CameraMan, "FollwPlayerCamera")
  public:
    static void Describe(engine::TypeBuilder<FollwPlayerCamera>& type);
    bool TargetPlayer(engine::Transform* t) override;
    void Started() override;
    void LateUpdate() override;

  private:
    engine::Ref<engine::Transform> player;
    CameraDiyItem cameraItem;
    std::unique_ptr<CameraTopMode> cameraMode;
    bool needInistantPosition = true;
};

// A moment of a cutscene at which the player's camera looks from one of the actor's bones.
class PlayerCameraTransformMode : public engine::ActorEvent {
    TARN_TYPE(PlayerCameraTransformMode, engine::ActorEvent, "PlayerCameraTransformMode")
  public:
    static void Describe(engine::TypeBuilder<PlayerCameraTransformMode>& type);
    engine::Ref<engine::Transform> targetTransform;
    engine::Ref<CutSceneControl> cutsceneCtrl;
    bool instantPosition = false;
    std::string skeletonName;
    std::string autoTraceTargetName;
    bool useDefaultDistance = true;

    void Trigger(engine::SceneObject* actor) override;
};

// Keeps the soul camera's field of view like the player camera's.
class SoulCameraProxy : public engine::Component {
    TARN_TYPE(SoulCameraProxy, engine::Component, "SoulCameraProxy")
  public:
    void Started() override;
};

class ForceSelectCamera : public engine::Component {
    TARN_TYPE(ForceSelectCamera, engine::Component, "ForceSelectCamera")
  public:
    static void Describe(engine::TypeBuilder<ForceSelectCamera>& type);
    CameraName which = CameraName::None;
    void Started() override { CameraManager::Instance()->SelectCamera(which); }
};

// On a camera track of a cutscene: whose it is.
class AttachCameraDefine : public engine::Component {
    TARN_TYPE(AttachCameraDefine, engine::Component, "AttachCameraDefine")
  public:
    static void Describe(engine::TypeBuilder<AttachCameraDefine>& type);
    bool isAttachCamera = true;
    engine::Ref<engine::Transform> attachTarget;
};

// Keeps a dungeon's boss in view.
class CameraModeController : public GameController {
  public:
    using GameController::GameController;
    void OnEnter() override;
    void OnExit() override;
    void EnterBossTargetingMode(Actor* actor);
    void LeaveBossTargetingMode(Actor* actor);
    bool IsCareDieTargetingNPC(const Actor* actor) const;
    void TargetFocusingNPC(Actor* actor, bool on);

  private:
    void BossEventHandler(uint32_t uid, int eventType);
    bool IsCareTargetingBossAndLevel(const Actor* actor) const;
    void ValidateBossView(Actor* actor);

    int bossViewCount = 0;
    std::vector<uint32_t> inView_;  // bosses that are counted
    uint32_t dying_ = 0;            // at whose death the camera looks
};

// Shakes the object that it is on.
class CameraVibration : public engine::Component {
    TARN_TYPE(CameraVibration, engine::Component, "CameraVibration")
  public:
    void ShakeCamera(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                     const engine::Curve& shakeMaxOffsetCurve);
    void Update() override;

  private:
    Swing swing_;
    std::optional<engine::Vec3> originalCameraPos;
};

class CameraTargetDistanceTracer : public engine::Component {
    TARN_TYPE(CameraTargetDistanceTracer, engine::Component, "CameraTargetDistanceTracer")
  public:
    static void Describe(engine::TypeBuilder<CameraTargetDistanceTracer>& type);
    std::string targetBoneName;
    engine::Ref<engine::Transform> targetBone;
    void Target(const engine::Transform* t);
};

// Turns a camera around a character by dragging, and zooms by the wheel.
class CharacterObserve : public engine::Component {
    TARN_TYPE(CharacterObserve, engine::Component, "CharacterObserve")
  public:
    static void Describe(engine::TypeBuilder<CharacterObserve>& type);
    engine::Ref<engine::Transform> Target;
    engine::Ref<engine::Transform> camera;
    float distance = 5;
    float speedX = 240;
    float speedY = 120;
    float minLimitY = -180;
    float maxLimitY = 180;
    float maxDistance = 10;
    float minDistance = 1.5f;
    float zoomSpeed = 2;
    bool isNeedDamping = false;
    float Damping = 10;

    // Half the screen's width turns it once at the usual speed.
    static constexpr float anglePerPixel = 0.002f;
    static float ClampAngle(float angle, float min, float max);
    void Started() override;
    void LateUpdate() override;

  private:
    float mX = 0;
    float mY = 0;
    engine::Quat mRotation = engine::noRotation;
};

// A screen in the scene: a tap brings the camera before it.
class SceneVideoEvent : public engine::Component, public engine::UiEventHandler {
    TARN_TYPE(SceneVideoEvent, engine::Component, "SceneVideoEvent")
  public:
    SceneVideoEvent()
        : UiEventHandler({engine::UiEventKind::PointerDown, engine::UiEventKind::PointerUp,
                          engine::UiEventKind::Drag}) {}
    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override;
    void Update() override;
};

// Tilts an object with the device.
class Gyro : public engine::Component {
    TARN_TYPE(Gyro, engine::Component, "Gyro")
  public:
    static void Describe(engine::TypeBuilder<Gyro>& type);
    engine::Vec3 limit{0};
    float threshhold = 0;
    float scaler = 1;
    void Enabled() override;
    void Disabled() override;
    void Update() override;
};

// A place of a level with another step of the zoom.
class AKCamCollision : public engine::Component, public engine::TriggerListener {
    TARN_TYPE(AKCamCollision, engine::Component, "AKCamCollision")
  public:
    static void Describe(engine::TypeBuilder<AKCamCollision>& type);
    int camIndex = 0;
    int defaultIndex = 0;
    void TriggerEntered(engine::Collider& other) override;
    void TriggerLeft(engine::Collider& other) override;
};

class LevelCameraDepth : public engine::Component {
    TARN_TYPE(LevelCameraDepth, engine::Component, "LevelCameraDepth")
  public:
    void Enabled() override;
    void Disabled() override;
};

// For scenes of tools, which have no camera manager.
class CameraDrawDepth : public engine::Component {
    TARN_TYPE(CameraDrawDepth, engine::Component, "CameraDrawDepth")
  public:
    void Started() override;
};
