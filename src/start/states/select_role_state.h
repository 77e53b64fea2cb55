#pragma once

#include "start/game_state.h"

// The player chooses one of his roles.
class SelectRoleState : public GameState {
  public:
    SelectRoleState() : GameState("SelectRoleState") {}
    void OnEnter(const Arguments& args) override;
    void OnLevelStart() override;
    void OnLevelFinish() override;
    void OnExit() override;
};
