#pragma once
// All sound: banks, events, volumes.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace TarnGame {

class WwiseManager : public VoskSingleton<WwiseManager>, public IModuleInitable {
    TARN_TYPE(WwiseManager, VoskSingleton, "TarnGame.WwiseManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};

}  // namespace TarnGame
