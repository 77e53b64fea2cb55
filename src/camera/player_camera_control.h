#pragma once
// The rig of the camera that follows the player. Each frame, after all updates, it asks its active mode where to
// be: a scenario's if there is one, else the last passive one that was pushed (bosses, places, cutscenes), else
// that of the chosen view. It goes there around what it looks at, and shakes and pulls come on top.

#include <functional>
#include <memory>
#include <unordered_map>

#include "camera/camera_man.h"
#include "camera/modes/overlays.h"
#include "engine/base/callback.h"
#include "engine/reflect/enum.h"

namespace engine {
class BoxCollider;
class RectTransform;
}  // namespace engine
class ColorFilter;

// A part of the rig, and who may switch it: a cutscene before the studio before the windows.
TARN_ENUM(PlayerCameraGroupCell, int32_t, PLAYERCAM, FXCAM, SOULCAM, SCENEUICAM)
TARN_ENUM(PlayerCameraOccupier, int32_t, CutScene, Studio, UI)
TARN_ENUM(PlayerCameraControlState, int32_t, NotUse, UseActive, UseDisactive)

struct PlayerCameraControlMode {
    PlayerCameraControlState cutScene = PlayerCameraControlState::NotUse;
    PlayerCameraControlState studio = PlayerCameraControlState::NotUse;
    PlayerCameraControlState ui = PlayerCameraControlState::NotUse;
};

class PlayerCameraControl : public CameraMan {
    TARN_TYPE(PlayerCameraControl, CameraMan, "PlayerCameraControl")
  public:
    // Whoever pushes a mode may keep it beyond its end, and pop it twice.
    using Mode = std::shared_ptr<CameraMode>;
    using ModeCall = std::function<void(Mode)>;
    TARN_CLASS_ENUM(ScalingMode, int32_t, Stop, Init, Manual)
    static constexpr size_t bossView = 4, videoView = 13;

    static void Describe(engine::TypeBuilder<PlayerCameraControl>& type);

    engine::Event<float> onFOVChanged;
    std::function<void()> callBackWheneScaleEnd;  // once, when the camera has come to rest
    ScalingMode IsScaling = ScalingMode::Stop;
    bool isSoul = false;
    bool isLookVideo = false;

    // --- What it follows
    bool TargetPlayer(engine::Transform* t) override;
    const engine::Transform* TargetedPlayer() const { return mainRole.Get(); }
    bool TargetTransform2(engine::Transform* t) override;  // a boss, to be kept in view; null: no more
    void TargetTransform2Imp(engine::Transform* t);
    bool TargetVideo(engine::RectTransform* rect);
    void SetTargetOffset(engine::Vec3 offset) { targetOffset = offset; }

    // --- Views
    void SetCurrentCaremaIndex(int i, bool init,
                               int index);  // -1: the present one; `index` forces a zoom step
    static Mode CreateModeByType(CameraFollowType type);
    void SwitchCameraMode(CameraFollowType type, const ModeCall& switchOverCallBack);
    Mode PushPassiveMode(const CameraDiyItem& item);
    bool PopPassiveMode(const Mode& mode);
    Mode CurrentPassiveMode() const;
    bool IsPassiveMode() const { return !passiveCameraMode.empty(); }
    bool PushSenarioMode(int sIndex, engine::Transform* targetNpc);
    bool PopSenarioMode();
    Mode ActivatedCameraMode() const;
    CameraFollowType ActivatedMode() const;
    void OnPlayerAction(std::string_view actionEvent);
    int CurrentCameraDataIndex() const { return currentCameraDataIndex; }
    const std::shared_ptr<CameraDiyItem>& CurrentCameraDiyItem() const { return currentCameraDiyItem; }
    void SetCurrentCameraDiyItem(std::shared_ptr<CameraDiyItem> item) {
        currentCameraDiyItem = std::move(item);
    }

    void ChangeCameraDistance(float variation);
    void ChangeGroundAngle(float variation);
    float GetCurrentDistance() override;

    // --- Movement
    void CustomLateUpdate() override;
    bool Switching() const { return switching || switchingRemaing > 0.05f; }
    void TriggerInstantePosition();  // the next update jumps
    void MovePositionInstantly();
    void FreezePosition(bool on) override { freezedPosition = on; }
    void ClearLastStates();
    engine::Vec3 LastNoAddPosition() const;
    void SetLastNoAddPosition(engine::Vec3 position);

    // While somebody else moves the camera
    void QueryExternalControll() { ++externalControll; }
    void ReleaseExternalControll();
    void ClearExternalControll();
    bool ExternalControlling() const { return externalControll > 0; }

    void SwitchPlayback(bool on) override;
    void Shake(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
               const engine::Curve& shakeMaxOffsetCurve) override;
    void Pull(float offset, float speed) override;

    // --- Its cameras
    engine::Camera* Camera() const { return cam.Get(); }
    const std::vector<engine::Ref<engine::Camera>>& Cams();
    ColorFilter* CF() const;
    bool IsEnableCamera() const { return isEnableCamera; }
    bool DisableCameras(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier);
    bool EnableCameras(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier);
    bool ResetCameras(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier);
    void SetCameraControllerMode(PlayerCameraGroupCell cell, PlayerCameraControlState state,
                                 PlayerCameraOccupier occupier);
    void UpdatePlayerCamerasState();
    void ResetEnableCamera() { UpdatePlayerCamerasState(); }
    static bool CheckPlayerCameraState(const PlayerCameraControlMode& mode);
    void ToggleSceneUICamera(bool on);

    // --- How far it sees
    void SetViewFrustumScale(float s);
    float GetViewFrustumScale() const { return currentFrustumScale; }
    void ActivateViewFrustum(bool on);  // with it, blocks of the level load that come into view

    void EnableDOF(bool on) override;
    void ChangeDrawDepthCount(int count) override;
    void SetSoulState(bool open);
    void ResetCameraPP() override;
    void SetPPParam(const UberPPParam& param) override;
    // Scripts may call these; the picture has neither a blur nor a last pass that could be switched.
    void SetDofBlur(float) {}
    void EnableUberPP(bool) {}

    void Started() override;

  private:
    friend class CameraManager;
    using View = std::shared_ptr<CameraDiyItem>;

    void Initialize();
    Mode MakeMode(CameraFollowType type) const;
    void Prepare();  // the first use may come before Started
    const EnvVar* Tuning() const;
    void FollowMode(CameraMode& mode, const EnvVar& tuning, engine::Vec3& aim);
    engine::Vec3 SwingAround(const UpdateOutput& output, engine::Vec3 aim, float step, float way) const;
    void MoveTo(engine::Vec3 position);
    void TellChanges();
    void ApplyFieldOfView(float fov, float speed);
    void ApplyOverlays(engine::Vec3& aim);
    bool Claim(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier,
               PlayerCameraControlState state);

    std::vector<CameraDiyItem> cameraDataList;         // the views, by their index
    std::vector<CameraDiyItem> senarioCameraDataList;  // and those of scenarios
    std::vector<View> views_;                          // the first list, as its modes share it
    std::vector<Mode> passiveCameraMode;               // the last one pushed first
    Mode senarioCameraMode;
    std::unordered_map<int, Mode> cameraModeDic;  // by follow type
    Mode currentCameraMode;
    int currentCameraDataIndex = 0;
    View currentCameraDiyItem;
    engine::Ref<engine::Transform> player;
    engine::Ref<engine::Transform> transform2;
    engine::Ref<engine::Transform> mainRole;
    Mode bossMode, videoMode;
    bool onMoveLook = false;
    engine::Ref<EnvVar> envVar;  // for scenes of tools, which have no static data

    std::unique_ptr<PlaybackCameraMode> playbackCameraMode;
    std::unique_ptr<CameraVibrationMode> shakeCameraMode;
    std::unique_ptr<PullPushCameraMode> pullPushCameraMode;

    bool needInistantPosition = false;
    bool freezedPosition = false;
    bool hasArrived_ = false, hasNewFieldOfView_ = false;  // in this update
    engine::Vec3 targetOffset{0};
    engine::Vec3 lastNoAddPosition{0};  // before shakes and pulls
    bool hasLastNoAddPosition = false;
    engine::Vec3 lastAim{0};
    Mode lastMode;
    bool lastExternalControlling = false;
    int externalControll = 0;
    bool switching = false;
    float switchingRemaing = 0;  // seconds

    engine::Ref<engine::Camera> cam;
    std::vector<engine::Ref<engine::Camera>> cams;  // by PlayerCameraGroupCell
    PlayerCameraControlMode camsMode[3];            // all but the last of them
    engine::Ref<engine::Camera> lastRenderCamera;
    int drawDepthCount = 0;
    bool isDOFOn = false;
    bool isEnableCamera = true;
    float originalFarClip = 0;
    engine::Vec3 originalColliderScale{0};
    engine::Vec3 orignialColliderCenter{0};
    float currentFrustumScale = 1;
};
