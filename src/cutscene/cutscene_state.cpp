/*
 * Runs a cutscene through its states: born, preparatory, play, pause and finished. UpdateState
 * polls for what a state waits on, while EventHandler takes requests from outside; both move on
 * through Change. Actors are loaded on leaving the born state, and the sequence starts in the play
 * state once the actors, the level and, where it has a say, the director allow it. Waits for the
 * actors, the player's role and the director are cut short by HasWaitedLong for cutscenes with
 * movie data.
 */
#include "cutscene/cutscene_state.h"

#include "appearance/dress/dress_actor_loader.h"
#include "core/log.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cutscene_load_actor.h"
#include "engine/base/time.h"
#include "engine/director/sequence.h"
#include "entity/model/main_role.h"
#include "start/game_state_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::SequenceState;
using EventType = CutsceneState::EventType;

namespace {

// Makes a new state object each time, so waiting time and flags such as playing don't carry over
// from an earlier stay in the same state.
template <class State>
void Change(CutSceneControl& control) {
    control.GetFsm()->ChangeCutsceneState(std::make_shared<State>());
}

// A script may have had them come already.
void LoadActors(CutSceneControl& control) {
    Change<CutscenePreparatoryState>(control);  // whoever hears that they are there may want it to play
    if (!control.hadInitActors) control.InitActors();
}

bool IsLevelReady() {
    return GameStateManager::Instance()->IsLevelNotifyClear && !LevelManager::Instance()->IsLevelLoading();
}

bool IsIn(const CutSceneControl& control, SequenceState state) {
    return control.cutscene && control.cutscene->State() == state;
}

}  // namespace

// True in just one call, the one in which the sum passes 15 s: 14.99 plus a frame of 0.02 gives
// 15.01 and true, and the next call gives false. Callers must act on it at once. Time adds up only
// when this is called, and a long frame counts for no more than longestFrame.
bool CutsceneState::HasWaitedLong(const CutSceneControl& control, std::string_view reason) {
    constexpr float longest = 15;
    if (!control.StaticMovieData() || waited_ > longest) return false;
    waited_ += std::min(engine::Time::UnscaledDelta(), static_cast<float>(engine::Time::longestFrame));
    if (waited_ <= longest) return false;
    LogMgr::LogErrorFormat("{0} waits no longer: {1} for {2} s", control.DisplayText(), reason, longest);
    return true;
}

// --- Born

void CutscenBornState::Enter(CutSceneControl& control) {
    manualLoadActor = control.manualLoadActor;
    for (CutsceneLoadActor* slot : control.Owner()->GetComponentsInChildren<CutsceneLoadActor>()) {
        // A place bound to a creature of the game loads no model of the player, so it is no reason
        // to wait for his data.
        const DressActorLoader* loader = slot->bindProxyInGame ? nullptr : slot->Loader();
        if (loader && loader->loadEntityType == DressActorLoader::LoadEntityType::mainRole)
            waitForMainRoleData = true;
    }
}

void CutscenBornState::UpdateState(CutSceneControl& control) {
    if (manualLoadActor) {
        if (HasWaitedLong(control, "nobody has called its actors")) LoadActors(control);
        return;
    }
    const MainRole* player = waitForMainRoleData ? game::PlayerRole() : nullptr;
    const bool isThere = !waitForMainRoleData || (player && player->DetailData());
    if (!isThere && !HasWaitedLong(control, "the player's role hasn't come")) return;
    // HasWaitedLong won't say true again, so the wait is marked as over here.
    waitForMainRoleData = false;
    EventHandler(control, EventType::InitActor);
}

void CutscenBornState::EventHandler(CutSceneControl& control, EventType event) {
    switch (event) {
        case EventType::InitActor:
            if (!manualLoadActor) LoadActors(control);
            break;
        case EventType::ManualLoadActors:
            if (manualLoadActor) LoadActors(control);
            break;
        // A request to play loads the actors in either mode, without waiting for the player's
        // data. The preparatory state then goes on to play by itself once they are there.
        case EventType::Play:
        case EventType::DirectorPlay:
            LoadActors(control);
            break;
        default:
            LogMgr::LogFormat("cutscene 出生状态时收到一个事件{0}", event);
    }
}

// --- Preparatory

void CutscenePreparatoryState::UpdateState(CutSceneControl& control) {
    if (!control.LoadActorsComplete() && HasWaitedLong(control, "its actors haven't come"))
        return control.SetLoadActorsComplete(true);  // whoever hears of it may lead to the next state
    // Tried on every update; the handler lets it through once the actors are complete.
    EventHandler(control, EventType::Play);
}

void CutscenePreparatoryState::EventHandler(CutSceneControl& control, EventType event) {
    switch (event) {
        case EventType::Play:
            if (control.LoadActorsComplete()) Change<CutscenePlayState>(control);
            break;
        case EventType::DirectorPlay:
            if (!control.LoadActorsComplete()) break;
            Change<CutscenePlayState>(control);
            // The event is passed on because the new state has to learn of the director's
            // permission itself; otherwise it would go on holding the sequence back.
            if (const auto state = control.GetFsm()->GetCurrentState()) state->EventHandler(control, event);
            break;
        default:
            LogMgr::LogFormat("cutscene 准备状态时收到一个事件{0}", event);
    }
}

// --- Play

void CutscenePlayState::Enter(CutSceneControl& control) {
    directorControlPlay = control.directorControlPlay;
    // May do nothing yet, for instance while the level is loading; UpdateState tries again as long
    // as the sequence is inactive.
    StartSequence(control);
}

void CutscenePlayState::UpdateState(CutSceneControl& control) {
    if (!control.cutscene && control.StaticMovieData()) {
        LogMgr::LogErrorFormat("{0} has nothing to play", control.DisplayText());
        control.DestroyCutscene(false);
    } else if (IsIn(control, SequenceState::Inactive)) {
        const bool isHeldBack = directorControlPlay && !directorUsePlay;
        // After the wait the director's permission is taken as given, and the call below can start
        // the sequence.
        if (isHeldBack && HasWaitedLong(control, "nobody has let it begin")) directorUsePlay = true;
        StartSequence(control);
    } else if (IsIn(control, SequenceState::Paused)) {
        Change<CutscenePauseState>(control);
    }
}

void CutscenePlayState::EventHandler(CutSceneControl& control, EventType event) {
    switch (event) {
        case EventType::Play:
            StartSequence(control);
            break;
        case EventType::DirectorPlay:
            // Sets the permission only; the next update that finds the sequence inactive starts
            // it.
            directorUsePlay = true;
            break;
        case EventType::Pause:
            // The state doesn't change here: UpdateState sees the paused sequence and moves on,
            // which also covers a pause that came from elsewhere.
            if (control.cutscene) control.cutscene->Pause();
            break;
        case EventType::EndPlay:
            Change<CutsceneFinishPlayState>(control);
            break;
        default:
            LogMgr::LogFormat("cutscene 播放状态时收到一个事件{0}", event);
    }
}

void CutscenePlayState::StartSequence(CutSceneControl& control) {
    if (playing || !control.cutscene || IsIn(control, SequenceState::Playing) || !IsLevelReady() ||
        (directorControlPlay && !directorUsePlay)) {
        return;
    }
    // Set before BeginPlay, so that a call that leads back here can't start it twice. It stays
    // set, so this state object starts the sequence at most once.
    playing = true;
    control.BeginPlay();
}

// --- Pause

void CutscenePauseState::UpdateState(CutSceneControl& control) {
    // If the sequence is gone, the play state takes over, since its update deals with having
    // nothing to play.
    if (!control.cutscene || IsIn(control, SequenceState::Playing)) Change<CutscenePlayState>(control);
}

void CutscenePauseState::EventHandler(CutSceneControl& control, EventType event) {
    switch (event) {
        case EventType::Play:
        case EventType::DirectorPlay:
            if (!IsIn(control, SequenceState::Playing)) Change<CutscenePlayState>(control);
            break;
        case EventType::Continue:
            // Resumes the sequence itself; UpdateState notices that it is playing and changes the
            // state.
            if (control.cutscene) control.cutscene->Resume();
            break;
        default:
            LogMgr::LogFormat("cutscene 暂停状态时收到一个事件{0}", event);
    }
}

// --- FinishPlay

void CutsceneFinishPlayState::EventHandler(CutSceneControl& control, EventType event) {
    if (event != EventType::Play) {
        LogMgr::LogFormat("cutscene 播放完成状态时收到一个事件{0}", event);
    } else if (IsIn(control, SequenceState::Inactive)) {
        Change<CutscenePlayState>(control);
    }
}
