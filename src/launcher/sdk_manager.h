#pragma once
// Commands to and from the device's own side: log-in, payment, notch.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class SDKManager : public VoskSingleton<SDKManager>, public IModuleInitable {
    TARN_TYPE(SDKManager, VoskSingleton, "SDKManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
