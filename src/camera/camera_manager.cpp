#include "camera/camera_manager.h"

#include "camera/input/input_manager.h"
#include "camera/view_strategies.h"
#include "core/game_util.h"
#include "core/log.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "data/schema/maps.h"
#include "data/schema/windows.h"
#include "data/static_data_manager.h"
#include "effects/image/image_effects.h"
#include "effects/performance_manager.h"
#include "effects/scene/scene_rendering.h"
#include "effects/ui/ui_effect_helper.h"
#include "engine/animation/animator.h"
#include "engine/audio/audio_source.h"
#include "engine/base/guard.h"
#include "engine/gfx/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/rect_transform.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "ui/ui_manager.h"
#include "world/events/level_view.h"
#include "world/game.h"
#include "world/level_manager.h"

CameraManager::CameraManager() = default;
CameraManager::~CameraManager() = default;

// --- Loading

engine::Routine CameraManager::Init() {
    StartRoutine(InitConfig());
    co_return;
}

engine::Routine CameraManager::InitConfig() {
    progress = 0;
    co_await engine::WaitUntil([] { return StaticDataManager::Instance()->InitProgress() >= 1; });
    LoadAllCameras();
    InitViewStrategy();
    progress = 1;
}

void CameraManager::LoadAllCameras() {
    UnloadAllCameras();
    const VoskStaticDataCenter* data = game::Data();
    if (!data || !data->camTable) return;
    expected_ = data->camTable->datalist.size();
    for (const auto& row : data->camTable->datalist) {
        const auto* name = DescribeEnum(CameraName()).Find(row.Id);
        if (!name) {
            LogMgr::ErrorParam(LogMgr::Character, "unknown camera:{0}", row.Id);
            --expected_;
            continue;
        }
        const auto which = static_cast<CameraName>(name->value);
        if (cameraLoader.contains(which)) {
            LogMgr::ErrorParam(LogMgr::Character, "camera loader already exist:{0}", row.Id);
            continue;
        }
        cameraLoader[which];
        cameraLoader[which] = Corvel::AssetFileLoader::Load(
            row.prefabPath,
            {this, [this, which, loading = loading_](bool, const Corvel::LoadedObject& result) {
                 if (loading == loading_)
                     OnCameraLoaded(which, std::dynamic_pointer_cast<engine::Template>(result));
             }});
    }
    ToggleClearOnlyCamera(false);
    CheckDone();
}

void CameraManager::CheckDone() {
    if (initDone || cameras.empty() || cameras.size() != expected_) return;
    initDone = true;
    for (const WaitCameraCallBack& cb : std::exchange(waitingCB, {})) engine::CallGuarded("Cameras", cb);
}

void CameraManager::OnCameraLoaded(CameraName which, const std::shared_ptr<engine::Template>& source) {
    if (!source) return;
    const std::string name(DescribeEnum(which).NameOf(static_cast<int64_t>(which)));
    engine::SceneObject* object = source->Instantiate(Owner());
    auto* camera = object->GetComponent<engine::Camera>();
    auto* man = object->GetComponent<CameraMan>();
    const auto refuse = [&](std::string_view message) {
        LogMgr::ErrorParam(LogMgr::Character, message, name);
    };
    if (!man) refuse("camera prefab not contains CameraMan behaviour:{0}");
    if (!camera) refuse("camera prefab not contains camera behaviour:{0}");
    if (man && cameramen.contains(which)) refuse("CameraMan already exist:{0}");
    if (camera && cameras.contains(which)) refuse("camera already exist:{0}");
    const bool isKnown = cameramen.contains(which) || cameras.contains(which);
    if (isKnown || (!man && !camera)) return object->Destroy();
    if (man) {
        man->LinkCamara(camera);
        cameramen[which] = man;
        if (which == CameraName::ClearOnly) {
            cachedClearOnlyCamera = man;
            // Somebody waits for it already. Else it stays as its asset has it until a scene has loaded.
            if (clearCacheOnlyCameraDisableCount > 0) SetClearOnlyCount(clearCacheOnlyCameraDisableCount);
        }
        if (which == CameraName::Default) {
            defaultCameraMan = man;
            cachedPlayerCamera = object->GetComponent<PlayerCameraControl>();
        }
    }
    if (!camera) return;
    cameras[which] = camera;
    CheckDone();
}

void CameraManager::UnloadAllCameras() {
    ++loading_;
    for (const auto& [name, camera] : std::exchange(cameras, {})) {
        if (camera) camera->Owner()->Destroy();
    }
    for (const auto& [name, man] : std::exchange(cameramen, {})) {
        if (man) man->Owner()->Destroy();  // also one without a camera
    }
    defaultCameraMan = nullptr;
    cachedPlayerCamera = nullptr;
    cachedClearOnlyCamera = nullptr;
    for (const auto& [name, loader] : std::exchange(cameraLoader, {})) {
        if (loader) loader->Release();
    }
    initDone = false;
}

void CameraManager::WaitDone(WaitCameraCallBack cb) {
    if (initDone) return cb();
    if (std::find(waitingCB.begin(), waitingCB.end(), cb) == waitingCB.end())
        waitingCB.push_back(std::move(cb));
}

void CameraManager::Destroyed() {
    VoskSingleton::Destroyed();
    if (cachedPlayerCamera) cachedPlayerCamera->ResetCameraPP();
}

// --- Which one draws

void CameraManager::SelectCamera(CameraName which) {
    for (const auto& [name, camera] : std::map(cameras)) {  // hooks run here
        if (!camera) continue;
        const bool isSelected = name == which;
        camera->SetEnabled(false);  // off and on starts it anew
        camera->SetEnabled(isSelected);
        camera->Owner()->SetActive(isSelected);
        if (auto* listener = camera->GetComponent<engine::AudioListener>()) listener->SetEnabled(isSelected);
    }
    const engine::Camera* main = engine::Camera::Main();
    LogMgr::LogParam(LogMgr::Character, "main cam is {0}", main ? main->Owner()->name : "null");
}

CameraMan* CameraManager::GetCamera(CameraName which) const {
    const auto found = cameramen.find(which);
    return found == cameramen.end() ? nullptr : found->second.Get();
}

engine::Camera* CameraManager::SpellVFXCamera() const {
    const engine::SceneObject* object =
        PlayerCamera() ? PlayerCamera()->Owner()->Find("CameraGroup/FXCamera") : nullptr;
    return object ? object->GetComponent<engine::Camera>() : nullptr;
}

bool CameraManager::TargetCamera(CameraName which, engine::Transform* tar, BaseActor* actor) {
    CameraMan* man = GetCamera(which);
    if (!man) return false;
    targetActor = actor;
    if (actor) actor->IKLookAt(man->GetTransform());
    return man->TargetPlayer(tar);
}

void CameraManager::FollowPlayer() {
    MainRole* player = game::PlayerRole();
    if (!player || !player->Proxy() || !PlayerCamera()) return;
    engine::Transform* body = player->Proxy()->GetTransform();
    if (PlayerCamera()->TargetedPlayer() == body && targetActor.Get() == player) return;
    TargetCamera(CameraName::Default, body, player);
    MoveCameraInstantly();
}

bool CameraManager::TargetCameraTransform2(CameraName which, engine::Transform* tar, BaseActor*) {
    CameraMan* man = GetCamera(which);
    return man && man->TargetTransform2(tar);
}

void CameraManager::CustomLateUpdate() {
    if (PlayerCamera()) PlayerCamera()->CustomLateUpdate();
}

void CameraManager::ActivateDefaultCameraManually() {
    const LevelManager* level = LevelManager::Instance();
    if (level->currentScene && level->currentScene->isGame) SelectCamera(CameraName::Default);
    if (!PlayerCamera()) return;
    PlayerCamera()->ActivateViewFrustum(true);
    PlayerCamera()->TriggerInstantePosition();
    PlayerCamera()->UpdatePlayerCamerasState();
}

void CameraManager::SetClearOnlyCount(int count) {
    clearCacheOnlyCameraDisableCount = count;
    if (!cachedClearOnlyCamera) return;
    cachedClearOnlyCamera->Owner()->SetActive(count > 0);
    cachedClearOnlyCamera->Toggle(count > 0);
}

void CameraManager::ToggleClearOnlyCamera(bool isOn) {
    SetClearOnlyCount(clearCacheOnlyCameraDisableCount + (isOn ? 1 : -1));
}

// --- The views that the player steps through

void CameraManager::InitViewStrategy() {
    CurrentViewStrategy = 0;
    if (!strategies_.empty()) return;  // scripts may hold them
    using Windows = BaseViewStrategy::Windows;
    const auto make = [this](auto... arguments) {
        return strategies_.emplace_back(std::make_unique<BaseViewStrategy>(arguments...)).get();
    };
    BaseViewStrategy* normal = make(0, Windows::Show, "OnNormalViewStrategy");
    List_ViewStrategy = {normal, make(7, Windows::Hide, "OnFullBodyViewStrategy"),
                         make(8, Windows::Hide, "OnHalfBodyViewStrategy")};
    List_ViewStrategyRide = {normal, make(6, Windows::Hide)};
    List_ViewStrategyBoss = {normal, make(9, Windows::Hide)};
    List_ViewStrategyAerial = {make(10, Windows::Keep)};
}

const CameraManager::Strategies& CameraManager::GetModePtr() {
    if (viewMode == ViewMode::AerialView) {
        CurrentViewStrategy = 0;
        return List_ViewStrategyAerial;
    }
    Actor* actor = game::Controlled();
    if (actor && actor->IsTransforming()) return List_ViewStrategyBoss;
    return actor && actor->HasMount() ? List_ViewStrategyRide : List_ViewStrategy;
}

void CameraManager::ChangeViewMode(ViewMode vm) {
    viewMode = vm;
    CurrentViewStrategy = 0;
    OnViewStrategyChanged(GetModePtr());
}

void CameraManager::ChangeViewStrategy(bool handFlg) {
    if (IsPassiveMode()) return;
    const Strategies& list = GetModePtr();
    if (IsPlayerCameraScaling() || !game::Controlled()) return;
    const int last = static_cast<int>(list.size()) - 1;
    if (handFlg ? CurrentViewStrategy < 1 : CurrentViewStrategy >= last) return;
    CurrentViewStrategy += handFlg ? -1 : 1;
    OnViewStrategyChanged(list);
}

void CameraManager::OnViewStrategyChanged(const Strategies& list) {
    if (Actor* actor = game::Controlled()) actor->ForceStopAllCommands();
    if (list.empty()) return;
    CurrentViewStrategy = std::clamp(CurrentViewStrategy, 0, static_cast<int>(list.size()) - 1);
    list[static_cast<size_t>(CurrentViewStrategy)]->InitViewAlgorithm();
}

BaseViewStrategy* CameraManager::GetCurrentViewStrategy() const {
    Actor* actor = game::Controlled();
    if (!actor) return nullptr;
    const Strategies& list = actor->HasMount() ? List_ViewStrategyRide : List_ViewStrategy;
    const bool isInside = CurrentViewStrategy >= 0 && CurrentViewStrategy < static_cast<int>(list.size());
    return isInside ? list[static_cast<size_t>(CurrentViewStrategy)] : nullptr;
}

void CameraManager::SetPlayerCameraIndex(int i, int index) {
    if (PlayerCamera()) PlayerCamera()->SetCurrentCaremaIndex(i, false, index);
}

bool CameraManager::IsPassiveMode() const {
    return PlayerCamera() && PlayerCamera()->IsPassiveMode();
}
bool CameraManager::IsPlayerCameraScaling() const {
    return PlayerCamera() && PlayerCamera()->IsScaling != PlayerCameraControl::ScalingMode::Stop;
}
bool CameraManager::IsPlayerCameraManuallyScaling() const {
    return PlayerCamera() && PlayerCamera()->IsScaling == PlayerCameraControl::ScalingMode::Manual;
}
bool CameraManager::IsSwitching() const {
    return PlayerCamera() && PlayerCamera()->Switching();
}
CameraFollowType CameraManager::ActiveMode() const {
    return PlayerCamera() ? PlayerCamera()->ActivatedMode() : CameraFollowType::Top;
}
std::shared_ptr<CameraDiyItem> CameraManager::GetPlayerCurrentCameraData() const {
    return PlayerCamera() ? PlayerCamera()->CurrentCameraDiyItem() : nullptr;
}
int CameraManager::GtePlayerCurrentDameraDataIndex() const {
    return PlayerCamera() ? PlayerCamera()->CurrentCameraDataIndex() : -1;
}
void CameraManager::ChangePlayerCameraDistance(float variation) {
    if (PlayerCamera()) PlayerCamera()->ChangeCameraDistance(variation);
}
void CameraManager::SwitchCameraMode(CameraFollowType type, const PlayerCameraControl::ModeCall& callBack) {
    if (PlayerCamera()) PlayerCamera()->SwitchCameraMode(type, callBack);
}
PlayerCameraControl::Mode CameraManager::PushPassiveMode(const CameraDiyItem& modeDef) {
    return PlayerCamera() ? PlayerCamera()->PushPassiveMode(modeDef) : nullptr;
}
bool CameraManager::PopPassiveMode(const PlayerCameraControl::Mode& mode) {
    return PlayerCamera() && PlayerCamera()->PopPassiveMode(mode);
}
bool CameraManager::PushSenarioMode(int sIndex, engine::Transform* targetNpc) {
    return PlayerCamera() && PlayerCamera()->PushSenarioMode(sIndex, targetNpc);
}
bool CameraManager::PopSenarioMode() {
    return PlayerCamera() && PlayerCamera()->PopSenarioMode();
}

PlayerCameraControl::Mode CameraManager::PushTransformMode(engine::Transform* targetTransform,
                                                           float distance) {
    if (!PlayerCamera()) return nullptr;
    PlayerCamera()->TargetTransform2Imp(targetTransform);
    CameraDiyItem item;
    item.name = "AutoTransformItem";
    item.type = CameraFollowType::Transform;
    item.cameraDataList.emplace_back().distance = distance;
    return PushPassiveMode(item);
}

void CameraManager::CameraTriggerInstantePosition() {
    if (PlayerCamera()) PlayerCamera()->TriggerInstantePosition();
}
void CameraManager::MoveCameraInstantly() {
    if (PlayerCamera()) PlayerCamera()->MovePositionInstantly();
}
void CameraManager::AddPlayerCamListener(engine::Callback<void(float)> callback) {
    if (PlayerCamera()) PlayerCamera()->onFOVChanged.Add(std::move(callback));
}
void CameraManager::TriggerPlayerAction(std::string_view actionEvent) {
    if (PlayerCamera()) PlayerCamera()->OnPlayerAction(actionEvent);
}
void CameraManager::SwitchPlayerCamera(bool on) {
    if (PlayerCamera()) PlayerCamera()->Owner()->SetActive(on);
}
void CameraManager::ToggleSceneUICamera(bool toggle) {
    if (PlayerCamera()) PlayerCamera()->ToggleSceneUICamera(toggle);
}
void CameraManager::ChangeDrawDepthCount(int count) {
    if (PlayerCamera()) PlayerCamera()->ChangeDrawDepthCount(count);
}
bool CameraManager::GamePlayerCameraDisable(bool playerCam, bool fxCam, bool soulCam,
                                            PlayerCameraOccupier occupier) {
    return PlayerCamera() && PlayerCamera()->DisableCameras(playerCam, fxCam, soulCam, occupier);
}
bool CameraManager::GamePlayerCameraEnable(bool playerCam, bool fxCam, bool soulCam,
                                           PlayerCameraOccupier occupier) {
    return PlayerCamera() && PlayerCamera()->EnableCameras(playerCam, fxCam, soulCam, occupier);
}
bool CameraManager::GamePlayerCameraReset(bool playerCam, bool fxCam, bool soulCam,
                                          PlayerCameraOccupier occupier) {
    return PlayerCamera() && PlayerCamera()->ResetCameras(playerCam, fxCam, soulCam, occupier);
}

// --- Movement of the default camera

bool CameraManager::Shake(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                          const engine::Curve& shakeMaxOffsetCurve) {
    if (!defaultCameraMan) return false;
    defaultCameraMan->Shake(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
    return true;
}

bool CameraManager::PushAndPull(float offset, float speed) {
    if (defaultCameraMan) defaultCameraMan->Pull(offset, speed);
    return static_cast<bool>(defaultCameraMan);
}

bool CameraManager::SwitchMotionBlur(bool on) {
    if (!defaultCameraMan || PerformanceManager::Instance()->CurrentQuality() <= 1) return false;
    defaultCameraMan->MotionBlur(on);
    return true;
}

bool CameraManager::FreezePlayerCameraPosition(bool on) {
    if (defaultCameraMan) defaultCameraMan->FreezePosition(on);
    return static_cast<bool>(defaultCameraMan);
}

bool CameraManager::SwitchPlayback(bool on) {
    if (defaultCameraMan) defaultCameraMan->SwitchPlayback(on);
    return static_cast<bool>(defaultCameraMan);
}

// --- Image effects

void CameraManager::SwitchEffect(std::string_view name, bool on) {
    auto* animator = defaultCameraMan ? defaultCameraMan->GetComponent<engine::Animator>() : nullptr;
    if (animator) animator->SetBool(name, on);
}

void CameraManager::ToggleColorPP(int filter, bool open, engine::Camera* camera, FadeMode mode, float maxFade,
                                  bool immediately, bool) {
    auto* colors = camera ? camera->GetComponent<ColorFilter>() : nullptr;
    if (!colors) return;
    colors->SwitchFadeMode(mode);
    colors->filterchoice = static_cast<ColorFilter::filters>(filter);
    if (immediately || !camera->Owner()->IsActiveInHierarchy()) {
        colors->StopAllRoutines();  // a fade that runs would have the last word
        if (open) colors->ChangeFilters();
        colors->SetEnabled(open);
        colors->_FadeFX = open ? maxFade : 0;
        return;
    }
    colors->SetMaxFade(maxFade);
    if (open) colors->SetEnabled(true);
    colors->StartFade(open ? 1 : -1);
}

void CameraManager::SwitchDeadColor(bool open) {
    if (!PlayerCamera()) return;
    ToggleColorPP(static_cast<int>(ColorFilter::filters::BlackAndWhite_Orange), open,
                  PlayerCamera()->Camera(), FadeMode::Normal, 1, false, false);
}

void CameraManager::ToggleBloodScreenPP(bool isOn) {
    auto* blood = PlayerCamera() ? PlayerCamera()->GetComponent<BloodScreen>() : nullptr;
    if (blood) blood->SetEnabled(isOn);
}

void CameraManager::ShowWaterDrop() {
    auto* wave = PlayerCamera() ? PlayerCamera()->GetComponent<ShockWaveDistortion>() : nullptr;
    if (!wave) return;
    wave->SetEnabled(false);
    wave->SetEnabled(true);
}

// Without the filter the change is over at once.
void CameraManager::ShowWaterDropScene(engine::Callback<void()> callBack) {
    auto* drop = PlayerCamera() ? PlayerCamera()->GetComponent<WaterDropDistortion>() : nullptr;
    if (!drop) return callBack();
    drop->SetEnabled(false);
    if (callBack) drop->SetStopCallback(std::move(callBack));
    drop->SetEnabled(true);
}

void CameraManager::ToggleShadowCtrl(bool isOn) {
    auto* fitter = PlayerCamera() ? PlayerCamera()->GetComponent<FitterShadowDistance>() : nullptr;
    if (fitter) fitter->SetEnabled(isOn);
}

void CameraManager::ToggleSoulCamera(bool open, bool immediately, bool needEffect) {
    const CameraSoulState state = open ? CameraSoulState::OPEN : CameraSoulState::CLOSE;
    if (state == std::exchange(lastCameraSoulState, state)) return;
    UIManager* ui = UIManager::Instance();
    if (ui->SoulParticle()) ui->SoulParticle()->SetActive(open);
    if (needEffect && !open && ui->CanvasRoot()) {
        TarnGame::UIEffectHelper::CreateTopEffect(ui->CanvasRoot(), "shenshijieshutexiao");
    }
    PlayerCameraControl* player = PlayerCamera();
    if (!player) return;
    if (auto* distortion = player->Owner()->GetComponentInChildren<CameraFilterPack_Distortion>(true)) {
        distortion->SetEnabled(open);
    }
    if (immediately) {
        ToggleCameraPP(open);
    } else {
        ToggleCameraPP(open, 0);
    }
    ToggleColorPP(static_cast<int>(ColorFilter::filters::BlackAndWhite_Yellow), open, player->Camera(),
                  FadeMode::Distance, 1, immediately, true);
    player->EnableDistanceFade(open);
    player->SetSoulState(open);
}

void CameraManager::ToggleCameraPP(bool isOn) {
    if (PlayerCamera()) PlayerCamera()->SetPPParam(isOn ? game::Env().ppParamInSoul : ppParamOriginal);
}

void CameraManager::ToggleCameraPP(bool isOn, float lerpVal) {
    if (!PlayerCamera()) return;
    const UberPPParam& soul = game::Env().ppParamInSoul;
    UberPPParam param;
    param.BloomThreshold = engine::Lerp(ppParamOriginal.BloomThreshold, soul.BloomThreshold, lerpVal);
    param.BloomIntensity = isOn ? soul.BloomIntensity : ppParamOriginal.BloomIntensity;
    param.BloomThresholdColor =
        engine::Lerp(ppParamOriginal.BloomThresholdColor, soul.BloomThresholdColor, lerpVal);
    PlayerCamera()->SetPPParam(param);
}

void CameraManager::SetOriginalPPParam(engine::Color originalColor) {
    ppParamOriginal = game::Env().ppParamInNormal;
    ppParamOriginal.ColorAdjustR = originalColor.r;
    ppParamOriginal.ColorAdjustG = originalColor.g;
    ppParamOriginal.ColorAdjustB = originalColor.b;
    ppParamOriginal.ColorAdjustBrightness = originalColor.a;
}

// --- The game's flow

// In close views the head looks at the camera.
void CameraManager::Update() {
    PlayerCameraControl* player = PlayerCamera();
    if (GameUtil::IsFocusInputField() || !targetActor || !player) return;
    targetActor->ActivateLookAt(BaseActor::LookAtCondition::Camera,
                                player->CurrentCameraDataIndex() > 0 && !player->Switching());
    player->SetTargetOffset(targetActor->GetCameraLookAtOffset());
}

void CameraManager::OnSceneFinished() {
    if (PlayerCamera()) PlayerCamera()->ActivateViewFrustum(false);
}

void CameraManager::OnSceneUnloaded() {
    SelectCamera(CameraName::None);
    if (!PlayerCamera()) return;
    PlayerCamera()->ResetCameraPP();
    ToggleSoulCamera(false, true, false);
}

void CameraManager::OnSceneLoaded() {
    PlayerCameraControl* player = PlayerCamera();
    if (!player) return;
    const LevelManager* level = LevelManager::Instance();
    player->Mask(TeleStudioManager::GetAllStudioLayerMask(), false);
    player->SetColorPPLutTexture(level->GetCurrentPPLUT());
    player->SetColorPPAdjust(level->GetCurrentAdjustColor());
    SetOriginalPPParam(level->GetCurrentAdjustColor());
    level_view::ShowSight();
    player->ClearLastStates();
    SetClearOnlyCount(0);
}
