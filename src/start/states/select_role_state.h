#pragma once

#include "start/game_state.h"

// The player chooses a role.
class SelectRoleState : public GameState {
  public:
    SelectRoleState() : GameState("SelectRoleState") {}
    void OnEnter(const Arguments& args) override;
};
