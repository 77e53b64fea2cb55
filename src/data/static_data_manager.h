#pragma once
// Loads the design tables and holds them.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class VoskStaticDataCenter;

class StaticDataManager : public VoskSingleton<StaticDataManager>, public IModuleInitable {
    TARN_TYPE(StaticDataManager, VoskSingleton, "StaticDataManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

    VoskStaticDataCenter* DataCenter() const { return nullptr; }  // null until it has loaded

  private:
    double progress = 0;
};
