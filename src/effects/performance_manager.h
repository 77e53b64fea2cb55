#pragma once
// Adapts what is shown to what the device can do.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class PerformanceManager : public VoskSingleton<PerformanceManager>, public IModuleInitable {
    TARN_TYPE(PerformanceManager, VoskSingleton, "PerformanceManager")
  public:
    engine::Routine Init() override { co_return; }
    double InitProgress() const override { return 1; }
};
