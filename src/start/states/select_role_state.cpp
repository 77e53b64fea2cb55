/*
 * Runs the scene in which a role is chosen: entering requests level 100, its start shows the
 * window, and finishing stops the sound and hides all windows. The clear-only camera is switched
 * on in OnLevelFinish and off in OnExit, so the two belong together.
 */
#include "start/states/select_role_state.h"

#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

void SelectRoleState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(100, true);
    CameraManager::Instance()->ToggleShadowCtrl(false);
}

void SelectRoleState::OnLevelStart() {
    GameState::OnLevelStart();
    UIManager::Instance()->Show("SelectRoleWindow");
}

// Until the next level has loaded an empty picture is behind the windows.
void SelectRoleState::OnLevelFinish() {
    TarnGame::WwiseManager::Instance()->PostEvent("Stop_All");
    UIManager::Instance()->HideAllWindows();
    CameraManager::Instance()->ToggleClearOnlyCamera(true);
    GameState::OnLevelFinish();
}

// Without the first call the clear-only camera would stay on into the next state.
void SelectRoleState::OnExit() {
    CameraManager::Instance()->ToggleClearOnlyCamera(false);
    GameState::OnExit();
    game::CallFight("OnSelectRoleStateExit");
}
