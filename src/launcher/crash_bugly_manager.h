#pragma once
// Switches on the crash reports. Bare so far.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace Vosk::Manager {

class CrashBuglyManager : public VoskSingleton<CrashBuglyManager>, public ReadyModule {
    TARN_TYPE(CrashBuglyManager, VoskSingleton, "Vosk.Manager.CrashBuglyManager")
  public:
    CrashBuglyManager() : ReadyModule(100) {}
};

}  // namespace Vosk::Manager
