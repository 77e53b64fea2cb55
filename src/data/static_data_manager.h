#pragma once
// Loads the design tables and holds them.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class StaticDataManager : public VoskSingleton<StaticDataManager>, public IModuleInitable {
    TARN_TYPE(StaticDataManager, VoskSingleton, "StaticDataManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
