#include "start/states/create_role_state.h"

#include "core/log.h"
#include "world/level_manager.h"

void CreateRoleState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LogMgr::Log("Game State:CreateRoleState on enter");
    LevelManager::Instance()->LoadLevelScene(101, true);
}
