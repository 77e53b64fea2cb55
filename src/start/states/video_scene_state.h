#pragma once

#include "start/game_state.h"

// A video is shown.
class VideoSceneState : public GameState {
  public:
    VideoSceneState() : GameState("VideoSceneState") {}
    void OnEnter(const Arguments& args) override;
};
