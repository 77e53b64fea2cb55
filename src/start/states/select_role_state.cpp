#include "start/states/select_role_state.h"

#include "world/level_manager.h"

void SelectRoleState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(100, true);
}
