/*
 * Runs one cutscene from its start to its end, and keeps account of what it takes from the player
 * meanwhile. A small state machine is updated each frame and hears of events; BeginPlay starts the
 * sequence, whose end comes back through HandleStopCutscene. All ways out, be it the end, a skip
 * or the loss of the object, meet in GiveBack, which runs once and returns cameras, windows, focus
 * and actors. Listeners may destroy the control while it calls them, so a reference to itself is
 * tested after such calls.
 */
#include "cutscene/cut_scene_control.h"

#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "camera/camera_parts.h"
#include "camera/player_camera_control.h"
#include "core/game_util.h"
#include "core/log.h"
#include "cutscene/bind_player_camera.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/cutscene_load_actor.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "cutscene/studio/tele_studio_simulation.h"
#include "data/schema/quests.h"
#include "effects/lighting/light_manager.h"
#include "engine/audio/audio_source.h"
#include "engine/base/time.h"
#include "engine/director/sequence.h"
#include "engine/director/standard_items.h"
#include "engine/gfx/camera.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "entity/model/base_actor.h"
#include "script/call_fight.h"
#include "ui/scripts/lua_ui_controller.h"
#include "ui/ui_manager.h"

using TarnGame::WwiseManager;
using Vosk::Manager::CutSceneManager;

// --- States

void CutSceneControl::Fsm::ChangeCutsceneState(State state) {
    if (!targetCtrl) return;
    CutSceneControl& control = *targetCtrl;
    // The field is emptied before Leave runs, so an event sent meanwhile finds no state to handle
    // it. The local copy keeps the old state alive until it has left.
    if (const State left = std::exchange(currentCutsceneState, nullptr)) {
        LogMgr::LogFormat("{0} 移除状态：{1}", control.Owner()->name, left->Name());
        left->Leave(control);
    }
    // Set before Enter, which may already send events to the new state or change it.
    currentCutsceneState = state;
    if (!state) return;
    LogMgr::LogFormat("{0} 进入状态：{1}", control.Owner()->name, state->Name());
    state->Enter(control);
}

void CutSceneControl::Fsm::EventHandle(EventType event) {
    const State state = currentCutsceneState;  // which may end with the event
    if (!targetCtrl || !state) return;
    state->EventHandler(*targetCtrl, event);
    // The handler may have ended the scene, and the log line needs both the control and a state.
    // The name it prints is that of the state after the event.
    if (!targetCtrl || !currentCutsceneState) return;
    LogMgr::LogFormat("{0} 状态{1}：事件{2}", targetCtrl->Owner()->name, currentCutsceneState->Name(), event);
}

// Below an inactive object it is asked for before anything has been created.
const std::shared_ptr<CutSceneControl::Fsm>& CutSceneControl::GetFsm() {
    if (!fsm) {
        // Stored before the first state is entered: if that state asks for the machine, it gets
        // this one and not another.
        fsm = std::make_shared<Fsm>(this);
        fsm->ChangeCutsceneState(std::make_shared<CutscenBornState>());
    }
    return fsm;
}

// --- From start to end

void CutSceneControl::Describe(engine::TypeBuilder<CutSceneControl>& type) {
    using C = CutSceneControl;
    type.Fields<&C::cutscene, &C::manualLoadActor, &C::directorControlPlay, &C::playAndAutoEnd,
                &C::autoOffOnUI, &C::playWithoutVFXCamera, &C::resetLoadActor, &C::uiLogicCtrl, &C::bankName,
                &C::soundStartEventName, &C::soundStopEventName, &C::needAdaptiveObjs>();
}

void CutSceneControl::Started() {
    if (hasEnded_) return;
    ListenToSequence();
    MakeObjsToAdaptSrceen();
    if (!bankName.empty() && bankName != noBank) {
        hasBank_ = true;
        WwiseManager::Instance()->LoadBank(bankName);  // counts: the level or another scene may have it, too
    }
    InitCamera();
    playerCameraBinding_ = Owner()->GetComponentInChildren<TarnGame::BindPlayerCamera>();
    if (playerCameraBinding_) playerCameraBinding_->Bind();
}

void CutSceneControl::ListenToSequence() {
    // Both Started and SkipAndEndPlay come here. Listening twice would handle each end and pause
    // twice.
    if (!cutscene || std::exchange(isListening_, true)) return;
    cutscene->onFinished.Add(this, &CutSceneControl::HandleStopCutscene);
    cutscene->onPaused.Add(this, &CutSceneControl::HandlePauseCutScene);
}

void CutSceneControl::MakeObjsToAdaptSrceen() {
    const engine::Vec2 screen = engine::Window::Size();
    // Widens objects on screens broader than 16:9 and leaves them alone on narrower ones. 2560 by
    // 1080 gives 2.37 / 1.78, about 1.33; 1024 by 768 would give 0.75 and is raised to 1. The
    // inner max keeps a height of zero out of the division.
    const float factor = std::max(1.f, screen.x / std::max(1.f, screen.y) / (16.f / 9));
    for (const engine::Ref<engine::SceneObject>& object : needAdaptiveObjs) {
        if (!object) continue;
        engine::Transform* place = object->GetTransform();
        place->SetLocalScale(place->LocalScale() * engine::Vec3(factor, factor, 1));
    }
}

void CutSceneControl::InitCamera() {
    Owner()->ForEachComponent<engine::Camera>([](engine::Camera* camera) {
        camera->antiAliasing = false;
        if (auto* listener = camera->GetComponent<engine::AudioListener>()) listener->SetEnabled(false);
    });
}

void CutSceneControl::Update() {
    if (const State state = GetFsm()->GetCurrentState()) state->UpdateState(*this);
}

void CutSceneControl::BeginPlay() {
    const engine::Ref<CutSceneControl> self = this;  // anybody who hears of it may end it
    onWillPlay(this);
    // The reference has to be tested first: once the object has gone, its members can't be read.
    if (!self || hasEnded_ || !cutscene) return;
    cutscene->Play();
    if (!self || hasEnded_) return;
    OnEnterMovie();
    if (self && !hasEnded_ && !soundStartEventName.empty())
        WwiseManager::Instance()->PostEvent(soundStartEventName);
}

void CutSceneControl::Stop() {
    if (cutscene && loadActorsComplete) cutscene->Stop();
}

// The player may skip before the first frame.
void CutSceneControl::SkipAndEndPlay() {
    if (!cutscene || !cutscene->canSkip) return;
    // Before Started has run nobody listens yet, and the end that Skip brings about would go
    // unheard.
    ListenToSequence();
    if (!soundStopEventName.empty()) WwiseManager::Instance()->PostEvent(soundStopEventName);
    // Set before Skip, because HandleStopCutscene reads it to destroy the scene even without
    // playAndAutoEnd, and to tell the manager that it was skipped.
    hasUsedSkip = true;
    if (hasToldEnd_ && IsFinished()) return DestroyCutscene(true);  // only its last picture still stands
    cutscene->Skip();
}

bool CutSceneControl::IsFinished() const {
    return cutscene && cutscene->State() == engine::SequenceState::Inactive;
}

float CutSceneControl::GetCutSceneTime() const {
    return cutscene ? cutscene->Duration() : 0;
}

void CutSceneControl::HandleStopCutscene() {
    // GiveBack stops the sequence itself; an end reported from there must not start the whole
    // course again.
    if (hasEnded_) return;
    const engine::Ref<CutSceneControl> self = this;
    hasToldEnd_ = true;  // who hears of it may skip the rest
    GetFsm()->EventHandle(EventType::EndPlay);
    onPlayCompleted(mainActor.Get(), this);
    // Otherwise the scene stays, with its last picture, until somebody calls DestroyCutscene or
    // skips.
    if (self && (playAndAutoEnd || hasUsedSkip)) DestroyCutscene(hasUsedSkip);
}

void CutSceneControl::DestroyCutscene(bool skip) {
    if (hasEnded_) return;
    const engine::Ref<CutSceneControl> self = this;
    GiveBack(skip);
    if (!self) return;
    Owner()->SetActive(false);  // its cameras would draw this frame without actors
    if (self) Owner()->Destroy();
}

// A scene change, for one, asks nobody. The movies that would follow belong to the scene that has gone.
void CutSceneControl::Destroyed() {
    if (engine::World::Get().IsQuitting() || !CutSceneManager::IsInstanceExist()) return;
    // After DestroyCutscene everything has been given back already. Only a scene that was removed
    // some other way still has it to do.
    if (!hasEnded_) GiveBack(true);
    // OnExitMovie returns early for a scene without staticMovieData, though OnEnterMovie did tell
    // the scripts. This call reaches them in that case, too; after an ordinary end they may hear
    // it a second time.
    game::CallFight("OnExitMovie");
    engine::Time::SetScale(1);
}

// A step that fails keeps the player from nothing that the others give back.
void CutSceneControl::GiveBack(bool skip) {
    // Comes first, since OnEnterMovie and the methods that take the player's camera or its focus
    // refuse once it is set. The steps below could otherwise lead to something being taken again.
    hasEnded_ = true;
    // One of its own items may have ended the scene: those behind it would take what nobody gives back.
    CallGuarded([this] {
        if (cutscene) cutscene->Stop();
    });
    CallGuarded([this] { PutCamerasBack(); });
    CallGuarded([this] { UnBindPlayerCamera(); });
    CallGuarded([this] { UnBindTracks(); });
    CallGuarded([this] { PlayerCameraPopPassiveMode(); });
    CallGuarded([this] { PlayerCameraPopAutoTraceDOF(); });
    CallGuarded([this] { ClearActors(); });
    // Comes before OnExitMovie, so the manager hears of the end while this scene is still among
    // those that have the cameras.
    CallGuarded([this, skip] { EndCurrentMovie(skip); });
    CallGuarded([this] { OnExitMovie(); });
    // Only now, so that the steps above can still reach whoever listens.
    ForgetListeners();
    GetFsm()->ChangeCutsceneState(nullptr);
}

void CutSceneControl::PutCamerasBack() {
    const engine::SceneObject* stage = cutscene ? cutscene->Owner() : nullptr;
    if (!stage) return;
    for (engine::SetParentEvent* event : stage->GetComponentsInChildren<engine::SetParentEvent>(true))
        event->PutBack();
}

void CutSceneControl::UnBindPlayerCamera() {
    if (playerCameraBinding_) playerCameraBinding_->UnBind();
    playerCameraBinding_ = nullptr;
}

void CutSceneControl::EndCurrentMovie(bool skip) {
    if (!CutSceneManager::IsInstanceExist()) return;
    CutSceneManager* movies = CutSceneManager::Instance();
    // Another movie may have become the current one, and that must not end with this scene.
    if (movies->CurCutscene() == this) movies->EndMovie(skip);
}

void CutSceneControl::ForgetListeners() {
    onWillPlay.Clear();
    onLoadHeroCompleted.Clear();
    onPlayCompleted.Clear();
    onPlayPaused.Clear();
}

// --- What a movie takes from the player

namespace {

// It draws over the whole screen while a window shows it.
TeleStudioSimulation* SimulatedStudio() {
    return TeleStudioManager::IsInstanceExist() ? TeleStudioManager::Instance()->GetTeleStudioSimulation()
                                                : nullptr;
}

// The scenes that have the player's cameras now: one without a window plays on when the next movie begins.
std::vector<engine::Ref<CutSceneControl>> scenesWithCameras;

}  // namespace

// Applies this scene's wishes to the shared cameras. It runs again when a later scene leaves, so
// it sets everything anew and relies on nothing from the first time. It needs staticMovieData,
// which OnEnterMovie tests before it lists a scene.
void CutSceneControl::TakeCameras() const {
    constexpr auto occupier = PlayerCameraOccupier::CutScene;
    CameraManager* cameras = CameraManager::Instance();
    if (TeleStudioSimulation* studio = SimulatedStudio()) studio->StduioEnableCamera(false);
    if (staticMovieData->usePlayerCamera != 0) {
        cameras->GamePlayerCameraEnable(true, false, true, occupier);
    } else {
        cameras->GamePlayerCameraDisable(true, false, true, occupier);
    }
    // The middle flag picks the VFX camera, which is switched apart from the others.
    if (playWithoutVFXCamera) {
        cameras->GamePlayerCameraDisable(false, true, false, occupier);
    } else {
        cameras->GamePlayerCameraEnable(false, true, false, occupier);
    }
}

void CutSceneControl::OnEnterMovie() {
    if (hadDisposedCameraController || hasEnded_) return;
    if (staticMovieData) {
        hadDisposedCameraController = true;
        // Kept apart from autoOffOnUI, which may change while the scene plays: what was switched
        // off has to come back on.
        hasTakenWindows_ = autoOffOnUI;
        if (autoOffOnUI) UIManager::Instance()->EnableGameUIRdendererAndTouchEvent(false, this);
        scenesWithCameras.emplace_back(this);
        TakeCameras();
        // Any value but 0 leaves the player's camera on, but only 1 also takes it out of the
        // player's hands. With 2, say, it stays on and nothing is steered.
        if (staticMovieData->usePlayerCamera == 1) {
            steeredCamera_ = CameraManager::Instance()->PlayerCamera();
            if (steeredCamera_) steeredCamera_->QueryExternalControll();
            hasStoppedTracing_ = true;
            LightManager::Instance()->DisableTracingMode();
        }
    }
    game::CallFight("OnEnterMovie");
}

void CutSceneControl::OnExitMovie() {
    // Scripts may call this as well as GiveBack, and only the first call after an OnEnterMovie
    // that took something gives it back.
    if (!std::exchange(hadDisposedCameraController, false)) return;
    if (std::exchange(hasTakenWindows_, false))
        UIManager::Instance()->EnableGameUIRdendererAndTouchEvent(true, this);
    // Scenes that have gone are dropped along with this one, so the last in the list is one that
    // still exists.
    std::erase_if(scenesWithCameras, [this](const auto& scene) { return !scene || scene == this; });
    if (scenesWithCameras.empty()) {
        TeleStudioSimulation* studio = SimulatedStudio();
        if (studio && studio->IsUsing()) studio->StduioEnableCamera(true);
        CameraManager::Instance()->GamePlayerCameraReset(true, true, true, PlayerCameraOccupier::CutScene);
    } else {
        // If A began before B and B ends, A's settings apply again; if A ends first, B's are
        // simply renewed. The player's own view returns with the last of them.
        scenesWithCameras.back()->TakeCameras();
    }
    // The very camera that was taken is released, even if the player has been given another since.
    if (steeredCamera_) steeredCamera_->ReleaseExternalControll();
    steeredCamera_ = nullptr;
    if (std::exchange(hasStoppedTracing_, false)) LightManager::Instance()->EnableTracingMode();
    game::CallFight("OnExitMovie");
}

void CutSceneControl::PlayerCameraPushTransformMode(engine::Transform* targetTransform,
                                                    std::string_view skeletonName, float distance) {
    // One pushed mode at a time: the old one goes even if there is no new target.
    PlayerCameraPopPassiveMode();
    if (!targetTransform || hasEnded_) return;
    if (!skeletonName.empty()) {
        const engine::SceneObject* bone =
            GameUtil::FindChildRecursive(targetTransform->Owner(), skeletonName);
        if (bone) {
            targetTransform = bone->GetTransform();
        } else {
            // Without the bone the camera follows the target itself.
            LogMgr::LogErrorFormat("没有找到目标名：{0}的骨骼节点", skeletonName);
        }
    }
    cameraMode = CameraManager::Instance()->PushTransformMode(targetTransform, distance);
}

void CutSceneControl::PlayerCameraPopPassiveMode() {
    if (cameraMode) CameraManager::Instance()->PopPassiveMode(cameraMode);
}

void CutSceneControl::PlayerCameraAutoTraceDOF(engine::Transform* targetTransform,
                                               std::string_view skeletonName) {
    if (hasEnded_) return;
    if (skeletonName.empty()) {
        // An empty name means no focus tracing at all. The flag lets repeated calls switch it off
        // once, to match the single switch back on in PlayerCameraPopAutoTraceDOF.
        if (!std::exchange(dofDisabled, true)) LightManager::Instance()->DisableTracingMode();
        return;
    }
    PlayerCameraPopAutoTraceDOF();
    const PlayerCameraControl* camera = CameraManager::Instance()->PlayerCamera();
    if (!camera) return;
    dofAutoTracer = camera->Owner()->AddComponent<CameraTargetDistanceTracer>();
    dofAutoTracer->targetBoneName = skeletonName;
    dofAutoTracer->Target(targetTransform);
}

void CutSceneControl::PlayerCameraPopAutoTraceDOF() {
    if (std::exchange(dofDisabled, false)) LightManager::Instance()->EnableTracingMode();
    // Removed at once, because PlayerCameraAutoTraceDOF adds the next tracer to the same object
    // right afterwards, and two would work side by side.
    if (dofAutoTracer) dofAutoTracer->DestroyNow();
    dofAutoTracer = nullptr;
}
