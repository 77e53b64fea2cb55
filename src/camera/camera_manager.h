#pragma once
// Owns every camera of the game: one asset for each row of the camera table, under the row's name. Only the one that
// was selected draws. What concerns the player's camera goes on to its rig, and does nothing while that hasn't
// loaded. Also steps through the views that the player can choose from (view_strategies.h).
// One class in several files: camera_manager.cpp (the cameras, the game's flow), _views, _effects.

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "camera/player_camera_control.h"
#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/pool.h"
#include "core/singleton.h"
#include "resources/loaders/asset_file_loader.h"

class BaseActor;
class BaseViewStrategy;

TARN_ENUM(CameraName, int32_t, None = -1, Default, ClearOnly, TeleStudioSimulation)
enum class FadeMode : int32_t;

class CameraManager : public VoskSingleton<CameraManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(CameraManager, VoskSingleton, "CameraManager")
  public:
    TARN_CLASS_ENUM(ViewMode, int32_t, Normal, AerialView)
    using WaitCameraCallBack = engine::Callback<void()>;

    CameraManager();
    ~CameraManager() override;

    int CurrentViewStrategy = 0;  // in the list that fits the actor now

    // --- The cameras
    void LoadAllCameras();
    void UnloadAllCameras();
    void WaitDone(WaitCameraCallBack cb);  // when all of the table have loaded
    void SelectCamera(CameraName which);
    bool DoesCameraExist(CameraName which) const { return cameras.contains(which); }
    CameraMan* GetCamera(CameraName which) const;
    CameraMan* DefaultCam() const { return defaultCameraMan.Get(); }
    PlayerCameraControl* PlayerCamera() const { return cachedPlayerCamera.Get(); }
    PlayerCameraControl* GetPalyerCameraControl() const { return PlayerCamera(); }
    engine::Camera* SpellVFXCamera() const;
    bool TargetCamera(CameraName which, engine::Transform* tar, BaseActor* actor);
    void FollowPlayer();  // if he has another body than before
    bool TargetCameraTransform2(CameraName which, engine::Transform* tar, BaseActor* actor);
    void CustomLateUpdate();
    void ActivateDefaultCameraManually();
    void ToggleClearOnlyCamera(bool isOn);  // counted

    // --- Views
    void ChangeViewMode(ViewMode vm);
    void ChangeViewStrategy(bool handFlg);  // true: one back
    BaseViewStrategy* GetCurrentViewStrategy() const;
    void ChangeViewIndex(int i, int idx) { SetPlayerCameraIndex(i, idx); }
    void SetPlayerCameraIndex(int i, int index);
    bool IsPassiveMode() const;
    bool IsPlayerCameraScaling() const;
    bool IsPlayerCameraManuallyScaling() const;
    bool IsSwitching() const;
    CameraFollowType ActiveMode() const;
    std::shared_ptr<CameraDiyItem> GetPlayerCurrentCameraData() const;
    int GtePlayerCurrentDameraDataIndex() const;
    void ChangePlayerCameraDistance(float variation);
    void SwitchCameraMode(CameraFollowType type, const PlayerCameraControl::ModeCall& switchOverCallBack);
    PlayerCameraControl::Mode PushPassiveMode(const CameraDiyItem& modeDef);
    bool PopPassiveMode(const PlayerCameraControl::Mode& mode);
    bool PushSenarioMode(int sIndex, engine::Transform* targetNpc);
    bool PopSenarioMode();
    PlayerCameraControl::Mode PushTransformMode(engine::Transform* targetTransform, float distance);
    void CameraTriggerInstantePosition();
    void MoveCameraInstantly();
    void AddPlayerCamListener(engine::Callback<void(float)> callback);
    void TriggerPlayerAction(std::string_view actionEvent);

    // --- Who draws what
    void SwitchPlayerCamera(bool on);
    void ToggleSceneUICamera(bool toggle);
    bool GamePlayerCameraDisable(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier);
    bool GamePlayerCameraEnable(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier);
    bool GamePlayerCameraReset(bool playerCam, bool fxCam, bool soulCam, PlayerCameraOccupier occupier);

    // --- Movement on top of the view
    bool Shake(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
               const engine::Curve& shakeMaxOffsetCurve);
    bool Shake(float v, engine::Vec3 dir, float k, float d) { return true; }
    bool PushAndPull(float offset, float speed);
    bool SwitchMotionBlur(bool on);
    bool FreezePlayerCameraPosition(bool on);
    bool SwitchPlayback(bool on);

    // --- Image effects
    void SwitchEffect(std::string_view name, bool on);  // of the default camera's animator
    void ToggleSoulCamera(bool open, bool immediately, bool needEffect);
    void ToggleColorPP(int filter, bool open, engine::Camera* camera, FadeMode mode, float maxFade,
                       bool immediately, bool changeBloom);
    void SwitchDeadColor(bool open);
    void ToggleBloodScreenPP(bool isOn);
    void ShowWaterDrop();
    void ShowWaterDropScene(engine::Callback<void()> callBack);
    void ToggleShadowCtrl(bool isOn);
    // Scripts may call these; they change nothing.
    void ToggleSoulBrokenPP(bool, bool) {}
    void EnableUberPP(bool) {}
    void ChangeDrawDepthCount(int count);

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }
    void OnEnterGame() override { ToggleShadowCtrl(true); }
    void OnLeaveGame() override {}
    void OnSceneFinished() override;
    void OnSceneUnloaded() override;
    void OnSceneLoaded() override;
    void Update() override;
    void Destroyed() override;

  private:
    enum class CameraSoulState : uint8_t { INITIATE, OPEN, CLOSE };
    using Strategies = std::vector<BaseViewStrategy*>;

    engine::Routine InitConfig();
    void OnCameraLoaded(CameraName name, const std::shared_ptr<engine::Template>& source);
    void CheckDone();
    void SetClearOnlyCount(int count);
    void InitViewStrategy();
    const Strategies& GetModePtr();
    void OnViewStrategyChanged(const Strategies& list);
    void ToggleCameraPP(bool isOn);
    void ToggleCameraPP(bool isOn, float lerpVal);
    void SetOriginalPPParam(engine::Color originalColor);

    UberPPParam ppParamOriginal;
    std::vector<std::unique_ptr<BaseViewStrategy>> strategies_;
    Strategies List_ViewStrategy;
    Strategies List_ViewStrategyRide;
    Strategies List_ViewStrategyBoss;
    Strategies List_ViewStrategyAerial;
    PoolRef<BaseActor> targetActor;
    CameraSoulState lastCameraSoulState = CameraSoulState::INITIATE;
    double progress = 0;
    std::map<CameraName, engine::Ref<engine::Camera>> cameras;
    std::map<CameraName, engine::Ref<CameraMan>> cameramen;
    std::map<CameraName, std::shared_ptr<Corvel::AssetFileLoader>> cameraLoader;
    engine::Ref<CameraMan> defaultCameraMan;
    engine::Ref<PlayerCameraControl> cachedPlayerCamera;
    engine::Ref<CameraMan> cachedClearOnlyCamera;
    int clearCacheOnlyCameraDisableCount = 0;
    uint32_t loading_ = 0;  // tells the answers to the last LoadAllCameras from older ones
    size_t expected_ = 0;   // cameras in the table
    bool initDone = false;
    ViewMode viewMode = ViewMode::Normal;
    std::vector<WaitCameraCallBack> waitingCB;
};
