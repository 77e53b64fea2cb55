#pragma once
// Turns the launcher's scene object into the game: adds every manager to it in nine groups, one a frame,
// initialises the modules one after the other, waits for the launcher's progress and enters the state
// "Login".

#include "start/game_flow.h"

class GameStart : public GameFlow {
    TARN_TYPE(GameStart, GameFlow, "GameStart")
  public:
    float InitProgress = 0;  // how much of the managers is there, up to 1

    void Started() override;
    void Destroyed() override;

  private:
    engine::Routine StartGame();
    engine::Routine AddManagers();

    engine::Ref<engine::SceneObject> curtainObject;  // covers the screen until the game is up
};
