#pragma once
// Leads a new player through the game step by step.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class GuideManager : public VoskSingleton<GuideManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(GuideManager, VoskSingleton, "GuideManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
