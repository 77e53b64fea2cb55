#pragma once
// Switches on the crash reports.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace Vosk::Manager {

class CrashBuglyManager : public VoskSingleton<CrashBuglyManager>, public IModuleInitable {
    TARN_TYPE(CrashBuglyManager, VoskSingleton, "Vosk.Manager.CrashBuglyManager")
  public:
    engine::Routine Init() override {
        progress = 100;
        co_return;
    }
    double InitProgress() const override { return progress; }

  private:
    double progress = 0;
};

}  // namespace Vosk::Manager
