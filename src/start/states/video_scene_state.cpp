#include "start/states/video_scene_state.h"

#include "world/level_manager.h"

void VideoSceneState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LevelManager::Instance()->LoadLevelScene(103, true);
}
