#pragma once
// Loads levels and tells the game states how far that has come.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class LevelManager : public VoskSingleton<LevelManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(LevelManager, VoskSingleton, "LevelManager")
  public:
    engine::Routine Init() override { co_return; }
    double InitProgress() const override { return 1; }

    // `levelId` stands in the map table; `async` loads behind the loading screen.
    void LoadLevelScene(int levelId, bool async);

  private:
    engine::Routine OpenLevel(int levelId);
    engine::Routine OpenScene(int levelId);
};
