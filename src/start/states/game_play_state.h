#pragma once

#include <array>

#include "engine/scene/routine.h"
#include "start/game_state.h"

class VoskStaticDataMapEle;

// The player plays in a level. The scripts ask for each level by switching to this state once more, with the level's
// id, the place and the direction.
class GamePlayState : public GameState {
  public:
    void OnInit() override;
    void Refresh(const Arguments& args) override;
    void OnEnter(const Arguments& args) override;
    void OnLevelLoaded() override;
    void OnLevelStart() override;
    void OnLevelFinish() override;
    void OnLevelUnloaded() override;
    void OnExit() override;
    void LateUpdateLogic() override;  // what follows the camera comes after it

    void LoadeLevelScene(const Arguments& args);

    // The level's music has a sound bank of its own: the first that the level names.
    std::string GetBGMBankName();
    void LoadBank();
    void PlayBGM();
    void UnloadBank();

  private:
    std::string bgmBank;
    int curLevelId = 0;
    const VoskStaticDataMapEle* curMapData = nullptr;
    bool dirty = false;  // no level has started since the state was entered
    std::array<double, 4> enterData = {};
};
