#pragma once
// Passes the notices of the game flow on to the managers that follow it. GameStart is the one that lives.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class GameFlow : public VoskSingleton<GameFlow> {
    TARN_TYPE(GameFlow, VoskSingleton, "GameFlow")
  public:
    // Takes note of the managers on its own scene object, in the order in which they were added.
    virtual void InitManagers();

    void OnEnterGame() { Tell(&IGameFlow::OnEnterGame); }
    void OnLeaveGame() { Tell(&IGameFlow::OnLeaveGame); }
    void OnSceneFinished() { Tell(&IGameFlow::OnSceneFinished); }
    void OnSceneUnloaded() { Tell(&IGameFlow::OnSceneUnloaded); }
    void OnSceneLoaded() { Tell(&IGameFlow::OnSceneLoaded); }

  private:
    void Tell(void (IGameFlow::*notice)());

    std::vector<engine::Ref<IGameFlow>> managers;
};
