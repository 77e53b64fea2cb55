#include "start/states/create_role_state.h"

#include "camera/camera_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

void CreateRoleState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(101, true);
    CameraManager::Instance()->ToggleShadowCtrl(false);
}

void CreateRoleState::OnLevelLoaded() {
    UIManager::Instance()->Show("CreateRoleWindow");
    GameState::OnLevelLoaded();
}

void CreateRoleState::OnLevelFinish() {
    UIManager::Instance()->HideAllWindows();
    GameState::OnLevelFinish();
}

void CreateRoleState::OnExit() {
    GameState::OnExit();
    game::CallFight("OnCreateRoleStateExit");
}
