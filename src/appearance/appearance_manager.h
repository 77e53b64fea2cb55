#pragma once
// Which models and parts a character wears, by its shape, face and class.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class AppearanceManager : public VoskSingleton<AppearanceManager>, public IModuleInitable {
    TARN_TYPE(AppearanceManager, VoskSingleton, "AppearanceManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

    void LoadAllAppearanceConfig() {}

  private:
    double progress = 0;
};
