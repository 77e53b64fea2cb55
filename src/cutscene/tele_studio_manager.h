#pragma once
// The photo studios in which windows show characters, pets and mounts.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class TeleStudioManager : public VoskSingleton<TeleStudioManager>, public IModuleInitable {
    TARN_TYPE(TeleStudioManager, VoskSingleton, "TeleStudioManager")
  public:
    engine::Routine Init() override {
        progress = 1;
        co_return;
    }
    double InitProgress() const override { return progress; }

    void LoadAllStudios() {}

  private:
    double progress = 0;
};
