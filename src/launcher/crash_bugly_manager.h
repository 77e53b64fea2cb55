#pragma once
// Switches on the crash reports, before anything else of the game starts.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace Vosk::Manager {

class CrashBuglyManager : public VoskSingleton<CrashBuglyManager>, public ReadyModule {
    TARN_TYPE(CrashBuglyManager, VoskSingleton, "Vosk.Manager.CrashBuglyManager")
  public:
    CrashBuglyManager() : ReadyModule(100) {}
    engine::Routine Init() override;
};

}  // namespace Vosk::Manager
