#include "start/states/video_scene_state.h"

#include "core/log.h"
#include "world/level_manager.h"

void VideoSceneState::OnEnter(const Arguments& args) {
    GameState::OnEnter(args);
    LogMgr::Log("Game State:VideoSceneState on enter");
    LevelManager::Instance()->LoadLevelScene(103, true);
}
