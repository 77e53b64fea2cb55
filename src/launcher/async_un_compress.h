#pragma once
// Unpacks a zip archive while the game runs, for scripts: they add it to a scene object of its own, set its fields,
// and it begins with the next frame; at the end the object goes. A sign file beside what was unpacked keeps it from
// being done again.

#include "launcher/transfer.h"

namespace TarnGame {

struct AsyncUnCompressData {
    int64_t totalFileNum = 0;  // folders count, too
    int64_t uncompressFileCount = 0;
    int32_t errorCode = 0;
    std::string errorMessage;
    static void Describe(engine::TypeBuilder<AsyncUnCompressData>& type);
};

struct AsyncUnCompressProgress {
    AsyncUnCompressData m_asyncUnCompressData;
    bool m_isFinish = false;
};

class AsyncUnCompress : public TransferComponent<AsyncUnCompressProgress> {
    TARN_TYPE(AsyncUnCompress, engine::Component, "TarnGame.AsyncUnCompress")
  public:
    static void Describe(engine::TypeBuilder<AsyncUnCompress>& type);

    std::string m_filePath;  // the archive
    std::string m_fileName;  // its name alone
    std::string m_outDirPath;

    void Started() override;
    void Destroyed() override;

  private:
    struct Job;

    void Look(const AsyncUnCompressProgress& progress) override;
};

}  // namespace TarnGame
