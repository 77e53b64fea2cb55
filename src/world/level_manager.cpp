#include "world/level_manager.h"

#include "core/game_state_manager.h"

// No level is loaded yet: each counts as loaded in the next frame.
void LevelManager::LoadLevelScene(int, bool) {
    GameStateManager::Instance()->OnLevelFinish();
    StartRoutine(ReportLoaded());
}

engine::Routine LevelManager::ReportLoaded() {
    co_await engine::NextFrame{};
    GameStateManager::Instance()->OnLevelLoaded();
    GameStateManager::Instance()->OnLevelStart();
    GameStateManager::Instance()->OnLevelLoadingFinish();
}
