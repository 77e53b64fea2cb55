/*
 * Entering this state has the LevelManager load level scene 102, after the base's own entry.
 */
#include "core/states/login_state.h"

#include "core/log.h"
#include "world/level_manager.h"

void LoginState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LogMgr::Log("Game State:LoginState on enter");
    LevelManager::Instance()->LoadLevelScene(102, true);
}
