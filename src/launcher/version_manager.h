#pragma once
// The server zones, the one that the player chose, and the version of the installed resources.

#include "core/singleton.h"

namespace Vosk::Manager {

class VersionManager : public VoskSingleton<VersionManager> {
    TARN_TYPE(VersionManager, VoskSingleton, "Vosk.Manager.VersionManager")
};

}  // namespace Vosk::Manager
