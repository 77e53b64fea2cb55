#pragma once
// Names, bars and numbers over the heads of characters.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class HudNodeManager : public VoskSingleton<HudNodeManager>, public IModuleInitable {
    TARN_TYPE(HudNodeManager, VoskSingleton, "HudNodeManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
