#pragma once
// The server zones, the one that the player chose, and the version of the installed resources.

#include <string>

#include "core/singleton.h"

namespace Vosk::Manager {

class VersionManager : public VoskSingleton<VersionManager> {
    TARN_TYPE(VersionManager, VoskSingleton, "Vosk.Manager.VersionManager")
  public:
    void ReadCurrentVersion() {}
    void WriteCurrentVersion() {}
    bool NeedUpdateResource() const { return false; }  // no zone is known yet
    std::string UpdateResourceBaseUrl() const { return {}; }
    std::string CurrentVersionName() const { return {}; }
};

}  // namespace Vosk::Manager
