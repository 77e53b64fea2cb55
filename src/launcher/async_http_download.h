#pragma once
// Fetches one file while the game runs, for scripts: they add it to a scene object of its own, set its fields, and
// it begins with the next frame. What an earlier try has left is gone on with. The file gets its name once it is
// whole and has the expected digest.

#include "engine/base/worker.h"
#include "engine/scene/component.h"
#include "engine/script/handles.h"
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

class AsyncHttpDownload : public engine::Component, public DownloadStates {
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
    engine::script::Function
        m_luaCallback;  // gets a JSON text; its "state" is "onProgress", "finish" or "error"

    void Created() override;
    void Started() override;
    void Update() override;
    void Destroyed() override;

  private:
    struct Progress {
        AsyncData data;
        std::string m_computedMd5;
    };
    struct Job;

    void StartDownload();
    bool Install(const std::string& computedMd5) const;
    std::string FinalPath() const;
    void Report(std::string_view state);
    void End(bool isThere);
    void Leave();

    std::shared_ptr<Transfer<Progress>> transfer_;  // while a download is being watched
    engine::Thread thread_;
};

}  // namespace TarnGame
