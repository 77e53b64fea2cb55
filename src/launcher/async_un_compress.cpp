#include "launcher/async_un_compress.h"

#include "engine/base/archive.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/path_text.h"
#include "engine/script/binder.h"
#include "launcher/download_states.h"

namespace TarnGame {

void AsyncUnCompressData::Describe(engine::TypeBuilder<AsyncUnCompressData>& type) {
    using T = AsyncUnCompressData;
    type.Fields<&T::totalFileNum, &T::uncompressFileCount, &T::errorCode, &T::errorMessage>();
}

void AsyncUnCompress::Describe(engine::TypeBuilder<AsyncUnCompress>& type) {
    using T = AsyncUnCompress;
    type.Fields<&T::m_filePath, &T::m_fileName, &T::m_outDirPath>();
}

// What the thread does.
struct AsyncUnCompress::Job {
    std::string archive, folder, sign;

    void Run(Transfer<AsyncUnCompressProgress>& transfer, const std::stop_token& stop) const {
        std::string error;
        int code = 0;
        if (!engine::FileExists(sign)) {
            engine::Log("LoadPackStream : {0}", archive);
            const bool isThere = engine::FileExists(archive);
            error = isThere ? UnCompressPackStream(transfer, stop) : "zipFilePath is not exist";
            if (stop.stop_requested()) return;
            if (!error.empty())
                code = isThere ? DownloadStates::archiveFault : DownloadStates::noArchiveFault;
        }
        if (code != 0) {
            engine::LogError("AsyncUnCompress.UnCompressPackStream, errorMessage={0}: {1}", archive, error);
        }
        transfer.Set([&](AsyncUnCompressProgress& progress) {
            progress.m_asyncUnCompressData.errorCode = code;
            progress.m_asyncUnCompressData.errorMessage = error;
            progress.m_isFinish = true;
        });
    }

    // Empty, or what is wrong.
    std::string UnCompressPackStream(Transfer<AsyncUnCompressProgress>& transfer,
                                     const std::stop_token& stop) const {
        const auto note = [&](uint64_t reached, uint64_t all) {
            transfer.Set([&](AsyncUnCompressProgress& progress) {
                progress.m_asyncUnCompressData.totalFileNum = static_cast<int64_t>(all);
                progress.m_asyncUnCompressData.uncompressFileCount = static_cast<int64_t>(reached);
            });
        };
        engine::Log("UnCompressPackStream : start");
        std::string error =
            engine::Unpack({.archive = archive, .folder = folder, .stop = stop, .onStep = note});
        if (error.empty() && !engine::ReplaceFile(sign, std::string_view("\1"))) return "it can't be signed";
        return error;
    }
};

void AsyncUnCompress::Started() {
    m_fileName = engine::FileOf(m_filePath);
    const Job job{m_filePath, m_outDirPath, m_outDirPath + "/" + m_fileName + ".uncompress"};
    Begin(job.sign, {}, [job](auto& transfer, const std::stop_token& stop) { job.Run(transfer, stop); });
}

void AsyncUnCompress::Look(const AsyncUnCompressProgress& progress) {
    const AsyncUnCompressData& data = progress.m_asyncUnCompressData;
    if (progress.m_isFinish) {
        if (End(data.errorCode <= 0, data)) Owner()->Destroy();
    } else if (data.totalFileNum > 0) {
        Report("onProgress", data);
    }
}

void AsyncUnCompress::Destroyed() {
    TransferComponent::Destroyed();
    engine::Log("~AsyncUnCompress was destroyed");
}

}  // namespace TarnGame

void BindAsyncUnCompress(engine::script::Binder& binder) {
    using T = TarnGame::AsyncUnCompress;
    binder.Class<T>().Fields<&T::m_luaCallback>();
}
