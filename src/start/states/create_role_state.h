#pragma once

#include "start/game_state.h"

// The player makes a new role.
class CreateRoleState : public GameState {
  public:
    CreateRoleState() : GameState("CreateRoleState") {}
    void OnEnter(const Arguments& args) override;
    void OnLevelLoaded() override;
    void OnLevelFinish() override;
    void OnExit() override;
};
