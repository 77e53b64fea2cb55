#include "start/states/login_state.h"

#include "resources/pool_asset_manager.h"
#include "ui/ui_manager.h"
#include "world/level_manager.h"

void LoginState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(102, true);
}

// Whatever the game that was left has pooled isn't needed here.
void LoginState::OnLevelLoaded() {
    GameState::OnLevelLoaded();
    PoolAssetManager::Instance()->CullPool();
}

void LoginState::OnLevelStart() {
    GameState::OnLevelStart();
    UIManager::Instance()->Show("LoginWindowV2");
}

void LoginState::OnLevelFinish() {
    UIManager::Instance()->HideAllWindows();
    GameState::OnLevelFinish();
}
