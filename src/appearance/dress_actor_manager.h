#pragma once
// Display copies of characters for studios and windows.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class DressActorManager : public VoskSingleton<DressActorManager>, public IModuleInitable {
    TARN_TYPE(DressActorManager, VoskSingleton, "DressActorManager")
  public:
    engine::Routine Init() override {
        progress = 100;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
