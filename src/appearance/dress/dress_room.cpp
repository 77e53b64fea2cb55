/*
 * Takes a hero from his intro to the free view. TryInit hooks callbacks to the intro: its start
 * hides the hero and the windows, its pause sets the camera loop going, and its end marks the room
 * as ready and lets the player turn the hero. The flags loadActor and loopPlayed, set by those
 * callbacks, also hold back the preloading routine. A room with needCreateProxy hooks up no intro
 * and shows a pooled role instead.
 */
#include "appearance/dress/dress_room.h"

#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/dress/local_smooth.h"
#include "appearance/dress/turntables.h"
#include "camera/camera_parts.h"
#include "core/game_const.h"
#include "cutscene/cut_scene_control.h"
#include "engine/director/sequence.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/render_settings.h"
#include "resources/pool_asset_manager.h"
#include "ui/ui_manager.h"
#include "world/level_manager.h"

using engine::Ref;

namespace {

constexpr std::string_view appearing = "appearing";

void ShowNothing(const Ref<engine::Camera>& camera) {
    if (camera) camera->cullingMask = 0;
}

}  // namespace

void DressRoom::Describe(engine::TypeBuilder<DressRoom>& type) {
    using D = DressRoom;
    type.Fields<&D::id, &D::sex, &D::seat, &D::observerCamera, &D::faceCamera, &D::ComeOnAni, &D::CamLoopAni,
                &D::loopCamParent, &D::cameraDistanceTracer, &D::needCreateProxy, &D::shape, &D::job>();
}

void DressRoom::TryInit() {
    // Started and DressUpForActor both come here, so the flag is set at once: a second pass would
    // add every callback twice.
    if (std::exchange(inited, true)) return;
    dressCount = 0;
    if (faceCamera) faceCamera->Owner()->SetActive(false);
    camAnchor = observerCamera ? observerCamera->GetComponent<LocalSmoothAnchor>() : nullptr;
    if (needCreateProxy) {
        dressProxy = engine::SceneObject::Create("DressActorProxy");
        dressProxy->AddComponent<DressActorProxy>();
        dressProxy->SetParent(seat ? seat->Owner() : Owner(), true);
        dressProxy->GetTransform()->SetLocalPosition(engine::zero3);
        return;
    }
    if (!ComeOnAni) return;
    ComeOnAni->playAndAutoEnd = false;  // it will be seen again
    ComeOnAni->onPlayCompleted.Add(this, &DressRoom::OnPlayCompletedCallBack);
    ComeOnAni->onLoadHeroCompleted.Add(this, &DressRoom::OnActorCompleteCall);
    ComeOnAni->onPlayPaused.Add(this, &DressRoom::OnPlayPausedCall);
    ComeOnAni->onWillPlay.Add(this, &DressRoom::OnWillPlay);
    WillPlayAnimation();
    if (!LevelManager::Instance()->IsLevelLoading()) HideWindows(true);
}

void DressRoom::Enabled() {
    // Before the intro has ended once there is nothing to repeat; its first start comes from
    // TryInit.
    if (!loadActor) return;
    WillPlayAnimation();
    if (!CamLoopAni) return;
    if (observerCamera) observerCamera->SetEnabled(true);
    CamLoopAni->Stop();
}

void DressRoom::Disabled() {
    ShowCameraActor(false);
    // The room may be disabled when the UI manager has already gone, and asking for it then must
    // be avoided.
    if (UIManager::IsInstanceExist()) HideWindows(false);
}

// A scene that changes by itself calls no BeforeDestroy.
void DressRoom::Destroyed() {
    // After BeforeDestroy this finds the list of loads and the role already empty, so running both
    // does no harm.
    if (PoolAssetManager::IsInstanceExist()) ReleasePreload();
    ReleaseEntity();
}

// --- The intro

void DressRoom::WillPlayAnimation() {
    LetTurn(false);
    ShowCameraActor(false);
    if (observerCamera) observerCamera->SetEnabled(true);
    if (ComeOnAni) ComeOnAni->Play();
}

// The hero appears a little later, when he stands where he begins.
void DressRoom::OnWillPlay(CutSceneControl*) {
    HideWindows(true);
    ShowCameraActor(false);
    const auto show = [this] { ShowCameraActor(); };
    // The call has a name so that ShowCameraActor can cancel it while it still waits.
    CallLater(0.4f, show, appearing);
}

void DressRoom::ShowCameraActor(bool isShown) {
    // Whoever decides now overrules the waiting call. Otherwise a hero hidden during those 0.4 s
    // would come back by himself.
    CancelCalls(appearing);
    constexpr uint32_t actors = 1u << GameConst::Layers::Actor;
    if (!observerCamera) return;
    // A reference into the camera, so that only the actor bit changes and the other layers stay.
    // Were the actor layer 3, its bit would be 8: a mask of 5 becomes 13 when shown and 5 again
    // when hidden.
    uint32_t& shown = observerCamera->cullingMask;
    shown = isShown ? shown | actors : shown & ~actors;
}

void DressRoom::OnActorCompleteCall(BaseActor* actor, CutSceneControl*) {
    if (ComeOnAni && ComeOnAni->cutscene) HideWindows(true);  // the intro begins as soon as the level shows
    if (!actor) return;
    // An actor of another kind gives null here; IsLoaded then goes by LoadActorsComplete.
    dressedActor = dynamic_cast<DressActor*>(actor);
    const EntityProxy* proxy = actor->EntityProxy();
    if (cameraDistanceTracer && proxy) cameraDistanceTracer->Target(proxy->GetTransform());
}

void DressRoom::OnPlayCompletedCallBack(BaseActor*, CutSceneControl*) {
    // ReplayIntro stops the sequence only to start it elsewhere, and that must not count as the
    // intro's end.
    if (isReplaying_) return;
    loadActor = true;
    HideWindows(false);
    LetTurn(isSelected_);
    if (!observerCamera) return;
    // The camera leaves what the intro moved it with before its pose is noted. Until the first end
    // BodyCamPos gives zero and BodyCamRot no rotation.
    observerCamera->Owner()->SetParent(Owner(), true);
    bodyCamPos = observerCamera->GetTransform()->Position();
    bodyCamRot = observerCamera->GetTransform()->Rotation();
}

void DressRoom::OnPlayPausedCall() {
    HideWindows(false);
    if (!HasCameraLoop()) return;
    const engine::SceneObject* parent = camAnchor->Owner()->Parent();
    // When the camera already hangs on the loop's parent, as at a second pause, the parent noted
    // before is kept. Otherwise Resume would bring the camera back to the loop.
    if (parent && parent != loopCamParent->Owner()) aniCamParent = parent->GetTransform();
    CamLoopAni->Play();
    camAnchor->Init(loopCamParent.Get());
    // Lets PreloadCo begin. A room without a camera loop never gets here and preloads after the
    // intro's end.
    loopPlayed = true;
}

void DressRoom::Resume() {
    engine::RenderSettings::Get().shadowDistance = 10;
    if (!ComeOnAni || ComeOnAni->IsFinished()) return;
    // Undoes OnPlayPausedCall: the camera glides back to its old parent, which is known only if a
    // pause has noted it.
    if (HasCameraLoop() && aniCamParent) {
        camAnchor->Reparent(aniCamParent.Get());
        CamLoopAni->Stop();
    }
    HideWindows(true);
    // Not by its control, for which an intro that is seen again has ended.
    if (ComeOnAni->cutscene) ComeOnAni->cutscene->Resume();
}

void DressRoom::ReplayIntro(float seconds) {
    const Ref<engine::Sequence> intro = ComeOnAni ? ComeOnAni->cutscene : nullptr;
    if (!intro) return;
    // Set just around Stop, so that OnPlayCompletedCallBack ignores an end that comes from it. The
    // sequence and its control are tested again below, as they may not outlast the stop.
    isReplaying_ = true;
    intro->Stop();
    isReplaying_ = false;
    LetTurn(false);
    if (intro) intro->SetTime(seconds);
    // As long as its actors load it waits there: the control plays it once the player can see it.
    if (intro && ComeOnAni && ComeOnAni->LoadActorsComplete()) intro->Play();
    if (observerCamera) observerCamera->Owner()->SetActive(false);
}

// While nobody may turn the hero he faces forward.
void DressRoom::LetTurn(bool isOn) {
    auto* turntable = seat ? seat->GetComponent<Seat>() : nullptr;
    if (!turntable) return;
    turntable->EnableSeat = isOn;
    if (!isOn) turntable->Reset();
}

void DressRoom::HideWindows(bool areHidden) {
    // Only the chosen room may hide the windows, but any room may give them back, so one that has
    // just been deselected can still undo its own hiding.
    if (areHidden && (!isSelected_ || LevelManager::Instance()->IsSelRoleScene())) return;
    // The manager hears of changes only: hide, hide, show makes two calls, one to disable and one
    // to enable. Each hiding thus has one showing to match.
    if (std::exchange(hidesWindows_, areHidden) != areHidden)
        UIManager::Instance()->EnableGameUIRdendererAndTouchEvent(!areHidden, this);
}

// --- Coming and going

bool DressRoom::IsLoaded() const {
    return !ComeOnAni || dressedActor || ComeOnAni->LoadActorsComplete();  // some intros have no hero
}

void DressRoom::OnSelected() {
    dressCount = 0;
    isSelected_ = true;
}

void DressRoom::OnDeselected() {
    dressCount = 0;
    // From here on callbacks of the still running intro can neither hide the windows nor let the
    // seat turn.
    isSelected_ = false;
    HideWindows(false);
    LetTurn(false);
}

void DressRoom::BeforeDisable() {
    if (ComeOnAni && !ComeOnAni->IsFinished()) {
        ComeOnAni->Resume();
        if (ComeOnAni) ComeOnAni->Stop();
    }
    if (CamLoopAni) CamLoopAni->Stop();
}

void DressRoom::BeforeDestroy() {
    // Must come before the masks are cleared for good: the waiting call would put the actor bit
    // back into the observer camera's mask.
    CancelCalls(appearing);
    ShowNothing(observerCamera);
    ShowNothing(faceCamera);
    HideWindows(false);
    UIManager::Instance()->EnableGameUIRdendererAndTouchEvent(true);
    ReleasePreload();
    ReleaseEntity();
}

void DressRoom::ReleaseEntity() {
    DressRole* role = entity.Get();
    // Cleared before the role is given back, so that another call can't recycle the same role
    // twice.
    entity = nullptr;
    if (!role) return;
    role->OnDelete(0);
    role->RecycleMe();
}

// --- Looks

void DressRoom::DressUpForActor(int newShape, int newJob, int face, int hair, int clothes,
                                const std::vector<int>& equips) {
    // Three ways to a new look: a room with its own role makes that anew from the room's shape and
    // job, a hero who is there is reloaded in place, and without him the intro swaps its main
    // actor, though only after it has ended once.
    if (needCreateProxy) {
        TryInit();
        ShowOwnRole();
    } else if (DressActor* hero = dressedActor.Get()) {
        hero->ReloadAppearance(DressRole::Record(newShape, newJob, sex, face, hair, clothes));
    } else if (ComeOnAni && loadActor) {
        ComeOnAni->ReplaceMainActorProperty(newShape, newJob, face, hair, equips);
        TryInit();
    }
}

void DressRoom::ShowOwnRole() {
    // The old role goes back first, so that two never stand in the room and the pool may hand out
    // the same one again.
    ReleaseEntity();
    if (!dressProxy) return;
    DressRole* role = SelfRecycleObjectPool<DressRole>::Instance()->SpawnObject();
    entity = role;
    role->SetDetailData(DressRole::Record(shape, job, sex, 1, 1, 0));
    role->ShowAppearance(dressProxy->GetTransform(), GameConst::Layers::Actor);
}

void DressRoom::PreloadAssetsForActor(int newShape, int newJob, int face, int hair, int clothes,
                                      const std::vector<int>&) {
    preloadSyncDataQueue.push_back(DressRole::Record(newShape, newJob, sex, face, hair, clothes));
    // One routine serves all requests. It doesn't end by itself, so a record queued while it runs
    // is picked up on a later turn.
    if (!preloading_.IsRunning()) StartRoutine(preloading_, PreloadCo());
}

// One at a time, so that the model which the player sees doesn't wait for those that he may never choose.
engine::Routine DressRoom::PreloadCo() {
    while (!loopPlayed && !loadActor) co_await engine::NextFrame();  // some intros have no pause
    co_await engine::WaitSeconds{1};
    for (;;) {
        DressActor* hero = dressedActor.Get();
        // Each turn unpacks at most one record and then loads at most one path. With two records,
        // the first giving three paths, turn one loads the first path; turn two adds the second
        // record's paths behind the remaining two and loads the next.
        if (hero && !preloadSyncDataQueue.empty()) {
            std::ranges::move(hero->ReportPreloadAssets(&preloadSyncDataQueue.front()),
                              std::back_inserter(preloadTaskQueue));
            preloadSyncDataQueue.pop_front();
        }
        // Only the hero can tell which assets a record needs, so without him both queues wait, and
        // are looked at again in the next frame.
        if (!hero || preloadTaskQueue.empty()) {
            co_await engine::NextFrame();
            continue;
        }
        const std::string path = std::move(preloadTaskQueue.front());
        preloadTaskQueue.pop_front();
        // Looks share many assets; the set lets a path through only the first time it comes up.
        if (path.empty() || !loadedAssets.insert(path).second) continue;
        const PoolAssetLoadStatePtr load =
            PoolAssetManager::Instance()->LoadAsset(PoolType::General, path, {});
        // Kept before the wait, so that ReleasePreload also finds a load that is still under way.
        preloader.push_back(load);
        while (load->IsLoading) co_await engine::NextFrame();
    }
}

void DressRoom::ReleasePreload() {
    // The routine stops first, or it could add a load after the list has been emptied. Since the
    // list is swapped for an empty one, a second call unloads nothing.
    preloading_.Stop();
    for (const PoolAssetLoadStatePtr& load : std::exchange(preloader, {}))
        PoolAssetManager::Instance()->UnloadAsset(load);
}
