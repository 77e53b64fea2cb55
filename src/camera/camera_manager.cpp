/*
 * Loads the cameras listed in the static data, chooses which one draws and passes the game's
 * events on to the player's camera. InitConfig waits for the data, LoadAllCameras requests the
 * prefabs, OnCameraLoaded files each arrival by name, and CheckDone runs the waiting callbacks
 * once the expected number is there. The player's camera is the PlayerCameraControl on the default
 * camera; it is null until that has loaded, so the methods below test for it.
 */
#include "camera/camera_manager.h"

#include "camera/view_strategies.h"
#include "core/game_util.h"
#include "core/log.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "data/schema/maps.h"
#include "data/schema/windows.h"
#include "data/static_data_manager.h"
#include "engine/audio/audio_source.h"
#include "engine/base/guard.h"
#include "engine/gfx/camera.h"
#include "engine/scene/template.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/events/level_view.h"
#include "world/game.h"
#include "world/level_manager.h"

CameraManager::CameraManager() = default;
CameraManager::~CameraManager() = default;

// --- Loading

engine::Routine CameraManager::Init() {
    // The wait for the data runs in a routine of its own, so Init itself finishes at once.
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
            // An unknown row never loads, so it mustn't be waited for: five rows with one unknown
            // leave four.
            --expected_;
            continue;
        }
        const auto which = static_cast<CameraName>(name->value);
        if (cameraLoader.contains(which)) {
            LogMgr::ErrorParam(LogMgr::Character, "camera loader already exist:{0}", row.Id);
            continue;
        }
        // Creates the entry before Load runs. In the assignment below the right side is evaluated
        // first, so without this line a callback during Load would find no entry.
        cameraLoader[which];
        cameraLoader[which] = Corvel::AssetFileLoader::Load(
            row.prefabPath,
            {this, [this, which, loading = loading_](bool, const Corvel::LoadedObject& result) {
                 // UnloadAllCameras raises loading_, so a prefab requested in load 3 that arrives
                 // during load 4 is dropped instead of mixing with the new cameras.
                 if (loading == loading_)
                     OnCameraLoaded(which, std::dynamic_pointer_cast<engine::Template>(result));
             }});
    }
    ToggleClearOnlyCamera(false);
    // If results arrive during the loop and a later unknown row then lowers expected_, no further
    // arrival would make this check.
    CheckDone();
}

void CameraManager::CheckDone() {
    if (initDone || cameras.empty() || cameras.size() != expected_) return;
    initDone = true;
    // The flag is set and the list emptied before any callback runs. A callback that calls
    // WaitDone again is thus served at once and can't change the list being walked.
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
    // A name that either map already holds makes the whole new object a duplicate. It is destroyed
    // before anything is registered, so the first one stays untouched.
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
    // The map is emptied before the objects are destroyed, so code that runs during destruction
    // finds no old entries in it.
    for (const auto& [name, camera] : std::exchange(cameras, {})) {
        if (camera) camera->Owner()->Destroy();
    }
    for (const auto& [name, man] : std::exchange(cameramen, {})) {
        if (man) man->Owner()->Destroy();  // also one without a camera
    }
    defaultCameraMan = nullptr;
    cachedPlayerCamera = nullptr;
    cachedClearOnlyCamera = nullptr;
    // Released after the objects made from the loaded templates have been told to go.
    for (const auto& [name, loader] : std::exchange(cameraLoader, {})) {
        if (loader) loader->Release();
    }
    initDone = false;
}

// Calls back at once if the cameras are there, otherwise once when they are, even if the same
// callback is registered twice. UnloadAllCameras keeps the waiting list, so the next load serves
// it.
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
        // A name that no loaded camera has switches them all off. The audio listener follows the
        // selection, so that the cameras left off don't listen too.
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
    // Set whichever camera is meant. A null actor clears it, which also stops the head tracking in
    // Update.
    targetActor = actor;
    if (actor) actor->IKLookAt(man->GetTransform());
    return man->TargetPlayer(tar);
}

void CameraManager::FollowPlayer() {
    MainRole* player = game::PlayerRole();
    if (!player || !player->Proxy() || !PlayerCamera()) return;
    engine::Transform* body = player->Proxy()->GetTransform();
    // Both must match: the same role can get a new body, and another actor may have been targeted
    // in the meantime.
    if (PlayerCamera()->TargetedPlayer() == body && targetActor.Get() == player) return;
    TargetCamera(CameraName::Default, body, player);
    MoveCameraInstantly();
}

// Unlike TargetCamera this leaves targetActor alone, and the actor passed in is ignored.
bool CameraManager::TargetCameraTransform2(CameraName which, engine::Transform* tar, BaseActor*) {
    CameraMan* man = GetCamera(which);
    return man && man->TargetTransform2(tar);
}

void CameraManager::CustomLateUpdate() {
    if (PlayerCamera()) PlayerCamera()->CustomLateUpdate();
}

void CameraManager::ActivateDefaultCameraManually() {
    const LevelManager* level = LevelManager::Instance();
    // The default camera is selected only in a game scene, but the player's camera is brought up
    // to date below in either case.
    if (level->currentScene && level->currentScene->isGame) SelectCamera(CameraName::Default);
    if (!PlayerCamera()) return;
    PlayerCamera()->ActivateViewFrustum(true);
    PlayerCamera()->TriggerInstantePosition();
    PlayerCamera()->UpdatePlayerCamerasState();
}

void CameraManager::SetClearOnlyCount(int count) {
    // Stored even while the camera is missing, so that OnCameraLoaded can apply it later.
    clearCacheOnlyCameraDisableCount = count;
    if (!cachedClearOnlyCamera) return;
    cachedClearOnlyCamera->Owner()->SetActive(count > 0);
    cachedClearOnlyCamera->Toggle(count > 0);
}

// Counts requests, so each on needs its own off: from 0, two on and one off leave 1, and the
// camera keeps running.
void CameraManager::ToggleClearOnlyCamera(bool isOn) {
    SetClearOnlyCount(clearCacheOnlyCameraDisableCount + (isOn ? 1 : -1));
}

// --- The game's flow

// In close views the head looks at the camera.
void CameraManager::Update() {
    PlayerCameraControl* player = PlayerCamera();
    if (GameUtil::IsFocusInputField() || !targetActor || !player) return;
    // Step 0 doesn't count as close, and while the view is switching the head is left alone as
    // well.
    targetActor->ActivateLookAt(BaseActor::LookAtCondition::Camera,
                                player->CurrentCameraDataIndex() > 0 && !player->Switching());
    player->SetTargetOffset(targetActor->GetCameraLookAtOffset());
}

void CameraManager::OnSceneFinished() {
    if (PlayerCamera()) PlayerCamera()->ActivateViewFrustum(false);
}

void CameraManager::OnSceneUnloaded() {
    // Switches off the loaded cameras until another one is selected.
    SelectCamera(CameraName::None);
    if (!PlayerCamera()) return;
    PlayerCamera()->ResetCameraPP();
    ToggleSoulCamera(false, true, false);
}

void CameraManager::OnSceneLoaded() {
    PlayerCameraControl* player = PlayerCamera();
    if (!player) return;
    const LevelManager* level = LevelManager::Instance();
    // Takes the studio layers out of what the player's camera shows; the colour settings after it
    // come from the level just loaded.
    player->Mask(TeleStudioManager::GetAllStudioLayerMask(), false);
    player->SetColorPPLutTexture(level->GetCurrentPPLUT());
    player->SetColorPPAdjust(level->GetCurrentAdjustColor());
    SetOriginalPPParam(level->GetCurrentAdjustColor());
    level_view::ShowSight();
    player->ClearLastStates();
    // Each scene starts from 0, so requests left over from the last one don't keep the camera on.
    SetClearOnlyCount(0);
}
