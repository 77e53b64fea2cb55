/*
 * Creates the client's states and moves between them around the loading of a level. SwitchTo
 * enters the new state at once, while the one left waits in previousState until OnLevelLoaded
 * unloads and exits it. States are stored and looked up in upper case, so case doesn't matter in
 * finding them. Init has to run first, or SwitchTo finds nothing.
 */
#include "core/game_state_manager.h"

#include "core/log.h"
#include "core/states/create_role_state.h"
#include "core/states/game_play_state.h"
#include "core/states/global_state.h"
#include "core/states/login_state.h"
#include "core/states/select_role_state.h"
#include "core/states/video_scene_state.h"
#include "engine/base/text.h"
#include "script/lua_manager.h"

template <class T>
void GameStateManager::AddState(std::string_view name) {
    auto state = std::make_unique<T>();
    // Runs before the state is stored, so one that throws here is freed and leaves no entry.
    state->OnInit();
    states.Set(engine::ToUpper(name), std::move(state));
}

engine::Routine GameStateManager::Init() {
    globalState = std::make_unique<::GlobalState>();
    globalState->OnInit();
    globalState->OnEnter({});
    AddState<LoginState>("Login");
    AddState<CreateRoleState>("CreateRole");
    AddState<SelectRoleState>("SelectRole");
    AddState<VideoSceneState>("VideoScene");
    // A failure of this state is logged and start-up still completes, only without "GamePlay".
    try {
        AddState<GamePlayState>("GamePlay");
    } catch (const std::exception& error) {
        LogMgr::ErrorParam(LogMgr::General, "{0}", error.what());
    }
    progress = 100;
    co_return;
}

void GameStateManager::SwitchTo(std::string_view sName, const GameState::Arguments& args) {
    stateName = sName;
    IsLogin = sName == "Login";
    const auto* found = states.Find(engine::ToUpper(sName));
    if (!found) {
        LogMgr::LogErrorFormat("GameStateManager: cannot find state {0}", sName);
        return;
    }
    // Switching to the state already held starts no transition: OnEnter and OnExit don't run.
    if (found->get() == currentState) {
        currentState->Refresh(args);
        return;
    }
    isTransition = true;
    previousState = currentState;
    currentState = found->get();
    currentState->OnEnter(args);
}

void GameStateManager::OnLevelFinish() {
    // During a transition the level that ends belongs to the state being left. On the first switch
    // there is none, and nobody is told.
    if (GameState* state = isTransition ? previousState : currentState) state->OnLevelFinish();
}

void GameStateManager::OnLevelLoaded() {
    if (isTransition) {
        // Cleared before the calls, so the state left is exited only once.
        if (GameState* left = std::exchange(previousState, nullptr)) {
            left->OnLevelUnloaded();
            left->OnExit();
        }
        isTransition = false;
    } else if (currentState) {
        currentState->OnLevelUnloaded();
    }
    if (currentState) currentState->OnLevelLoaded();
}

void GameStateManager::OnLevelStart() {
    if (currentState) currentState->OnLevelStart();
}

void GameStateManager::OnLevelLoadingFinish() {
    TarnGame::LuaManager::CallMethod("Game.Fight", "LoadingFinish");
    IsLevelNotifyClear = true;
}

// There are no characters to place yet.
void GameStateManager::SetActorPos(int PosX, int PosY, int Dir) {
    TarnGame::LuaManager::CallMethod("Game.Fight", "OnLevelJumpPosition");
    OnLevelLoadingFinish();
}

void GameStateManager::LateUpdate() {
    if (currentState) currentState->LateUpdateLogic();
}
