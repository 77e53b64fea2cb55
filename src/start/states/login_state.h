#pragma once

#include "start/game_state.h"

// The log-in and the choice of a server zone.
class LoginState : public GameState {
  public:
    LoginState() : GameState("LoginState") {}
    void OnEnter(const Arguments& args) override;
    void OnLevelLoaded() override;
    void OnLevelStart() override;
    void OnLevelFinish() override;

  private:
    static constexpr std::string_view bankBgmReady = "BGM_Hero", bankHeroShow = "role_show";
};
