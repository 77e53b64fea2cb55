#pragma once

#include "start/game_state.h"

// Entered at start and never left; holds the controllers that work in every state.
class GlobalState : public GameState {
  public:
    void OnInit() override;
    void OnEnter(const Arguments& args) override;
    void OnLevelLoaded() override;
    void OnLevelStart() override;
    void OnLevelFinish() override;
    void OnLevelUnloaded() override;
    void OnExit() override;
};
