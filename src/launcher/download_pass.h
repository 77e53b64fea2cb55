#pragma once
// One try to bring an update onto the device: a thread fetches the files of its list, each beside its place,
// and checks them; nothing gets its name before all are there. The owner looks in once a frame. Destroying
// the pass ends it; what has arrived serves the next one. Only one at a time works on a folder, the next waits.

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/worker.h"
#include "launcher/launcher_records.h"
#include "launcher/update_folder.h"

namespace TarnGame::Launcher {

// How far a download pass is. Its thread writes, the launcher looks every frame.
struct AsyncData {
    std::atomic<float> fpercent = 0;  // of the file that is being fetched
    std::atomic<int> nstate = 0;      // one of DownloadStates
    std::atomic<int> allLength = 0;   // that file's size
    std::atomic<int> nowLength = 0;   // what of it was there before
    std::atomic<int> errorCode = 0;   // for the player
    std::atomic<int> nFileIndex = 0;  // files begun in this pass; goes on before fpercent does
};

class DownloadPass {
  public:
    // `address` is that of the version's folder, with a "/" at the end.
    DownloadPass(std::string address, UpdateFolder folder, std::vector<DownFileData> files,
                 float waitSeconds);
    ~DownloadPass();

    const std::vector<DownFileData>& Files() const;
    const std::shared_ptr<AsyncData>& Data() const { return data_; }

  private:
    struct Job;

    const std::shared_ptr<AsyncData> data_ = std::make_shared<AsyncData>();
    std::shared_ptr<Job> job_;  // shared with the thread
    engine::Thread thread_;
};

}  // namespace TarnGame::Launcher
