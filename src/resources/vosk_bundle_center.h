#pragma once
// Finds the bundle of every asset and opens bundles with what they depend on.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class VoskBundleCenter : public VoskSingleton<VoskBundleCenter>, public IModuleInitable {
    TARN_TYPE(VoskBundleCenter, VoskSingleton, "VoskBundleCenter")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};
