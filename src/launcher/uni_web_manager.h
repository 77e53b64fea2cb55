#pragma once
// Shows a web page inside the game.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class UniWebManager : public VoskSingleton<UniWebManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(UniWebManager, VoskSingleton, "UniWebManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
