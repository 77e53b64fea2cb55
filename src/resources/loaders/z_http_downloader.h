#pragma once
// Fetches one file over HTTP in the background. The owner looks in once a frame:
//     const engine::Ref downloader = ZHttpDownloader::Load(address, path, false, false, 1, 5);
//     while (!downloader->IsFinished()) co_await engine::NextFrame{};
//     if (!downloader->IsError()) ...
//     downloader->Dispose();
// The target changes only when the whole file has arrived. FetchFile does all of this at once.

#include <memory>
#include <string>

#include "engine/base/worker.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace Corvel {

// A file with another length or digest is an error.
struct ExpectedFile {
    int64_t length = 0;  // 0: any
    std::string md5;     // empty: any
};

class ZHttpDownloader : public engine::Component {
    TARN_TYPE(ZHttpDownloader, engine::Component, "Corvel.ZHttpDownloader")
  public:
    // useContinue: goes on where an earlier try has stopped. useCache: a target younger than expireDays will
    // do. timeout: seconds of game time until the first bytes must be there.
    static ZHttpDownloader* Load(const std::string& fullUrl, const std::string& saveFullPath,
                                 bool useContinue, bool useCache, int expireDays, int timeout,
                                 const ExpectedFile& expected = {});
    static ZHttpDownloader* Load(const std::string& fullUrl, const std::string& saveFullPath, int expireDays,
                                 int timeout) {
        return Load(fullUrl, saveFullPath, expireDays != 0, true, expireDays, timeout);
    }
    void Init(const std::string& fullUrl, const std::string& saveFullPath, bool useContinue, bool useCache,
              int expireDays, int timeout, const ExpectedFile& expected = {});

    bool IsFinished() const;
    bool IsError() const;
    float Progress() const { return progress_; }
    int TotalSize() const;  // as announced; the largest int until then
    const std::string& Url() const { return url_; }
    const std::string& SaveFullPath() const { return saveFullPath_; }
    // Beside the target. An earlier try that still waits for the server keeps its own.
    const std::string& TmpDownloadPath() const { return temporary_; }
    std::string GetDatas() const;  // throws unless it has finished well
    void OnFinish();
    void Dispose();

    static std::string GetFullSavePath(const std::string& relativePath);

    void Destroyed() override;

  private:
    struct Shared;
    engine::Routine StartDownload();
    bool HasFreshTarget() const;

    std::string url_, saveFullPath_, temporary_;
    ExpectedFile expected_;
    bool useContinue_ = false, useCache_ = false;
    int expireDays_ = 1;
    float timeout_ = 0;
    float progress_ = 0;
    std::shared_ptr<Shared> shared_;  // with the thread
    engine::Thread thread_;
};

// Brings one file into its place, and tells whether it is there. `length` and `md5` as above.
engine::RoutineOf<bool> FetchFile(std::string address, std::string path, int64_t length, std::string md5,
                                  int timeout);

}  // namespace Corvel
