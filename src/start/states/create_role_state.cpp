#include "start/states/create_role_state.h"

#include "world/level_manager.h"

void CreateRoleState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(101, true);
}
