#pragma once
// Unpacks a zip archive while the game runs, for scripts: they add it to a scene object of its own, set its fields,
// and it begins with the next frame; at the end the object goes. A sign file beside what was unpacked keeps it from
// being done again.

#include "engine/base/worker.h"
#include "engine/scene/component.h"
#include "engine/script/handles.h"
#include "launcher/transfer.h"

namespace TarnGame {

struct AsyncUnCompressData {
    int64_t totalFileNum = 0;  // folders count, too
    int64_t uncompressFileCount = 0;
    int32_t errorCode = 0;
    std::string errorMessage;
    static void Describe(engine::TypeBuilder<AsyncUnCompressData>& type);
};

class AsyncUnCompress : public engine::Component {
    TARN_TYPE(AsyncUnCompress, engine::Component, "TarnGame.AsyncUnCompress")
  public:
    static void Describe(engine::TypeBuilder<AsyncUnCompress>& type);

    std::string m_filePath;  // the archive
    std::string m_fileName;  // its name alone
    std::string m_outDirPath;
    engine::script::Function
        m_luaCallback;  // gets a JSON text; its "state" is "onProgress", "finish" or "error"

    void Created() override;
    void Started() override;
    void Update() override;
    void Destroyed() override;

  private:
    struct Progress {
        AsyncUnCompressData m_asyncUnCompressData;
        bool m_isFinish = false;
    };
    struct Job;

    void Report(std::string_view state, const AsyncUnCompressData& data);

    std::shared_ptr<Transfer<Progress>> transfer_;  // while it is being watched
    engine::Thread thread_;
};

}  // namespace TarnGame
