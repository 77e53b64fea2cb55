/*
 * Loads level 103 and shows "CgWindow" as soon as that level has loaded, not at its start as the
 * log-in does.
 */
#include "start/states/video_scene_state.h"

#include "ui/ui_manager.h"
#include "world/level_manager.h"

void VideoSceneState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(103, true);
}

void VideoSceneState::OnLevelLoaded() {
    GameState::OnLevelLoaded();
    UIManager::Instance()->Show("CgWindow");
}

void VideoSceneState::OnLevelFinish() {
    GameState::OnLevelFinish();
    UIManager::Instance()->HideAllWindows();
}
