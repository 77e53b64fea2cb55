#include "start/game_state_manager.h"

#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/base/text.h"
#include "entity/components/server_cache_com.h"
#include "entity/model/actor.h"
#include "start/states/create_role_state.h"
#include "start/states/game_play_state.h"
#include "start/states/global_state.h"
#include "start/states/login_state.h"
#include "start/states/select_role_state.h"
#include "start/states/video_scene_state.h"
#include "world/game.h"

namespace {

// What goes wrong in a state keeps nobody from the next level.
void Tell(const std::shared_ptr<GameState>& state, void (GameState::*notice)()) {
    if (state) engine::CallGuarded("A game state", [=] { (state.get()->*notice)(); });
}

}  // namespace

void GameStateManager::AddState(std::string_view name, std::shared_ptr<GameState> state) {
    state->OnInit();
    states.Set(engine::ToUpper(name), std::move(state));
}

engine::Routine GameStateManager::Init() {
    if (progress > 0) co_return;  // the scripts may ask again
    globalState = std::make_shared<::GlobalState>();
    globalState->OnInit();
    globalState->OnEnter({});
    AddState("Login", std::make_shared<LoginState>());
    AddState("CreateRole", std::make_shared<CreateRoleState>());
    AddState("SelectRole", std::make_shared<SelectRoleState>());
    AddState("VideoScene", std::make_shared<VideoSceneState>());
    try {
        AddState("GamePlay", std::make_shared<GamePlayState>());
    } catch (const std::exception& error) {
        LogMgr::ErrorParam(LogMgr::General, "{0}", error.what());
    }
    progress = 100;
    co_return;
}

void GameStateManager::SwitchTo(std::string_view sName, const GameState::Arguments& args) {
    IsLogin = sName == "Login";
    const auto* found = states.Find(engine::ToUpper(sName));
    if (!found) {
        LogMgr::LogErrorFormat("GameStateManager: cannot find state {0}", sName);
        return;
    }
    if (*found == currentState) {
        currentState->Refresh(args);
        return;
    }
    isTransition = true;
    previousState = currentState;
    currentState = *found;
    currentState->OnEnter(args);
}

void GameStateManager::OnLevelFinish() {
    Tell(isTransition ? previousState : currentState, &GameState::OnLevelFinish);
}

void GameStateManager::OnLevelLoaded() {
    const std::shared_ptr<GameState> entered = currentState;
    if (std::exchange(isTransition, false)) {
        const std::shared_ptr<GameState> left = std::exchange(previousState, nullptr);
        // Another switch may have come before the level of the last one, as after a lost connection. Nobody else has told
        // the game then that it is over, and the next role would go on with what the last one did.
        const auto* play = states.Find("GAMEPLAY");
        if (IsGamePlayState && play && *play != entered && *play != left) {
            Tell(*play, &GameState::OnLevelUnloaded);
            Tell(*play, &GameState::OnExit);
        }
        Tell(left, &GameState::OnLevelUnloaded);
        Tell(left, &GameState::OnExit);
    } else {
        Tell(currentState, &GameState::OnLevelUnloaded);
    }
    // Those may have switched to another state, whose level is still to come.
    if (currentState == entered) Tell(entered, &GameState::OnLevelLoaded);
}

void GameStateManager::OnLevelStart() {
    Tell(currentState, &GameState::OnLevelStart);
}

void GameStateManager::OnLevelLoadingFinish() {
    IsLevelNotifyClear = true;  // before the scripts, which may ask for the next level
    game::CallFight("LoadingFinish");
}

void GameStateManager::SetActorPos(int PosX, int PosY, int Dir) {
    if (Actor* actor = game::Controlled()) {
        actor->CacheCom()->CacheStop(PosX, PosY, Dir);
        actor->CacheCom()->ApplyCache(actor);
    }
    game::CallFight("OnLevelJumpPosition");
    OnLevelLoadingFinish();
    SkillMonitor::Instance()->OnSceneRefresh();
}

void GameStateManager::LateUpdate() {
    if (currentState) currentState->LateUpdateLogic();
}

void GameStateManager::Quitting() {
    upper_rooms::isQuitting = true;
}

void GameStateManager::Destroyed() {
    VoskSingleton::Destroyed();
    upper_rooms::isGamePlaying = upper_rooms::isLoading = false;
    s_IsPosteriorDatasInitiated = false;  // the tables have gone, too
}
