/*
 * Gives each of these managers a type of its own; all but GameManager add nothing to Manager
 * beyond their type entry. GameManager starts downloads and answers by file name whether they have
 * arrived.
 */
#pragma once
// The framework's managers that only the facade's own start-up adds.

#include <set>
#include <string>

#include "core/facade/base.h"

namespace Velder {

class PanelManager : public Manager {
    TARN_TYPE(PanelManager, Manager, "Velder.PanelManager")
};

class SoundManager : public Manager {
    TARN_TYPE(SoundManager, Manager, "Velder.SoundManager")
};

class NetworkManager : public Manager {
    TARN_TYPE(NetworkManager, Manager, "Velder.NetworkManager")
};

class ResourceManager : public Manager {
    TARN_TYPE(ResourceManager, Manager, "Velder.ResourceManager")
};

class ThreadManager : public Manager {
    TARN_TYPE(ThreadManager, Manager, "Velder.ThreadManager")
};

class ObjectPoolManager : public Manager {
    TARN_TYPE(ObjectPoolManager, Manager, "Velder.ObjectPoolManager")
};

class GameManager : public Manager {
    TARN_TYPE(GameManager, Manager, "Velder.GameManager")
  public:
    void BeginDownload(const std::string& url, const std::string& file);  // in the background
    // Compares the exact text, and false covers both a file still under way and one never asked
    // for.
    bool IsDownOK(const std::string& file) const { return downloadFiles.contains(file); }

  private:
    std::set<std::string> downloadFiles;  // that have arrived
};

}  // namespace Velder
