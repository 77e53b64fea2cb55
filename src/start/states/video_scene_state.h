/*
 * Declares a state that reacts to entering, level loaded and level finish; level start stays with
 * GameState.
 */
#pragma once

#include "start/game_state.h"

// A video shows.
class VideoSceneState : public GameState {
  public:
    VideoSceneState() : GameState("VideoSceneState") {}
    void OnEnter(const Arguments& args) override;
    void OnLevelLoaded() override;
    void OnLevelFinish() override;
};
