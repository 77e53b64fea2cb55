#pragma once
// The framework's managers that only the facade's own start-up adds. The empty ones are there to be found by their names.

#include <deque>
#include <functional>
#include <set>
#include <string>

#include "facade/base.h"

namespace Velder {

class PanelManager : public Manager {
    TARN_TYPE(PanelManager, Manager, "Velder.PanelManager")
};

class NetworkManager : public Manager {
    TARN_TYPE(NetworkManager, Manager, "Velder.NetworkManager")
};

// Fetches files in the background, one after another.
class ThreadManager : public Manager {
    TARN_TYPE(ThreadManager, Manager, "Velder.ThreadManager")
  public:
    // `done` runs on the main thread. A file that isn't there then is as it was before.
    void AddDownload(std::string url, std::string file, std::function<void(bool isThere)> done);

  private:
    struct Download {
        std::string url, file;
        std::function<void(bool isThere)> done;
    };
    engine::Routine Work();

    std::deque<Download> downloads_;
    engine::RoutineHandle work_;
};

class ObjectPoolManager : public Manager {
    TARN_TYPE(ObjectPoolManager, Manager, "Velder.ObjectPoolManager")
};

class GameManager : public Manager {
    TARN_TYPE(GameManager, Manager, "Velder.GameManager")
  public:
    void BeginDownload(const std::string& url, const std::string& file);  // in the background
    bool IsDownOK(const std::string& file) const { return downloadFiles.contains(file); }

  private:
    std::set<std::string> downloadFiles;  // that have arrived
};

}  // namespace Velder
