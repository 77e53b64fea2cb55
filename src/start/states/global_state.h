#pragma once

#include "start/game_state.h"

// Entered at start and never left; holds the controllers that work in every state.
class GlobalState : public GameState {
  public:
    GlobalState() : GameState("GlobalState") {}
    void OnInit() override;
};
