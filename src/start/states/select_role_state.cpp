#include "start/states/select_role_state.h"

#include "core/log.h"
#include "world/level_manager.h"

void SelectRoleState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LogMgr::Log("Game State:SelectRoleState on enter");
    LevelManager::Instance()->LoadLevelScene(100, true);
}
