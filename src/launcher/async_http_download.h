#pragma once
// Fetches one file while the game runs, for scripts: they add it to a scene object of its own, set its fields, and
// it begins with the next frame. What an earlier try has left is gone on with. The file gets its name once it is
// whole and has the expected digest.

#include "launcher/download_states.h"
#include "launcher/transfer.h"

namespace TarnGame {

// How far a download is.
struct AsyncData {
    float fpercent = 0;     // of the file
    int32_t nstate = 0;     // one of DownloadStates
    int32_t allLength = 0;  // bytes
    int32_t nowLength = 0;  // of these, on the disk
    int32_t errorCode = 0;  // among UPDATE_ERROR_CODE_LIST
    std::string errorMessage;
    static void Describe(engine::TypeBuilder<AsyncData>& type);
};

struct AsyncDownloadProgress {
    AsyncData data;
    std::string m_computedMd5;
};

class AsyncHttpDownload : public TransferComponent<AsyncDownloadProgress>, public DownloadStates {
    TARN_TYPE(AsyncHttpDownload, engine::Component, "TarnGame.AsyncHttpDownload")
  public:
    static void Describe(engine::TypeBuilder<AsyncHttpDownload>& type);

    void Init();  // begins now; the scene object then stays at the end

    bool m_auto = true;     // begins by itself, and removes its scene object at the end
    std::string m_downUrl;  // without the file's name
    std::string m_downFileName;
    int32_t m_downFileSize = 0;  // 0: any
    std::string m_md5;           // empty: any
    std::string m_downDir;
    AsyncData m_asyncData;

    void Started() override;

  private:
    struct Job;

    void StartDownload();
    void Look(const AsyncDownloadProgress& progress) override;
    bool Install(const std::string& computedMd5) const;
    std::string FinalPath() const;
    void Finish(bool isThere);
};

}  // namespace TarnGame
