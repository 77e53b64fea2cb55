#include "launcher/async_un_compress.h"

#include "engine/base/archive.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/left_thread.h"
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

    void Run(Transfer<Progress>& transfer, const std::stop_token& stop) const {
        if (!transfer.claim.Take(sign, stop)) return;
        AsyncUnCompressData result;
        if (!engine::FileExists(sign)) {
            Unpack(transfer, stop, result);
            if (stop.stop_requested()) return;
        }
        transfer.Set([&](Progress& progress) {
            progress.data.errorCode = result.errorCode;
            progress.data.errorMessage = result.errorMessage;
            progress.isFinished = true;
        });
    }

    void Unpack(Transfer<Progress>& transfer, const std::stop_token& stop,
                AsyncUnCompressData& result) const {
        constexpr int missing = DownloadStates::UPDATE_ERROR_CODE_LIST[4];
        constexpr int damaged = DownloadStates::UPDATE_ERROR_CODE_LIST[5];
        engine::Log("LoadPackStream : {0}", archive);
        if (!engine::FileExists(archive)) {
            result.errorCode = missing;
            result.errorMessage = "zipFilePath is not exist";
        } else {
            engine::Log("UnCompressPackStream : start");
            result.errorMessage =
                engine::Unpack({.archive = archive,
                                .folder = folder,
                                .stop = stop,
                                .onStep = [&](uint64_t reached, uint64_t all) {
                                    transfer.Set([&](Progress& progress) {
                                        progress.data.totalFileNum = static_cast<int64_t>(all);
                                        progress.data.uncompressFileCount = static_cast<int64_t>(reached);
                                    });
                                }});
            if (result.errorMessage.empty() && !engine::ReplaceFile(sign, std::string_view("\1"))) {
                result.errorMessage = "the sign can't be written";
            }
            if (!result.errorMessage.empty()) result.errorCode = damaged;
        }
        if (result.errorCode == 0 || stop.stop_requested()) return;
        engine::LogError("AsyncUnCompress.UnCompressPackStream, errorMessage={0}: {1}", archive,
                         result.errorMessage);
    }
};

void AsyncUnCompress::Created() {
    Owner()->SurviveSceneChanges();
}

void AsyncUnCompress::Started() {
    m_fileName = m_filePath.substr(m_filePath.rfind('/') + 1);
    transfer_ = std::make_shared<Transfer<Progress>>();
    const Job job{m_filePath, m_outDirPath, m_outDirPath + "/" + m_fileName + ".uncompress"};
    thread_ = engine::Thread(
        "unpack", [job, transfer = transfer_](const std::stop_token& stop) { job.Run(*transfer, stop); });
}

void AsyncUnCompress::Update() {
    if (!transfer_) return;
    const Progress progress = transfer_->Get();
    if (progress.isFinished) {
        engine::LeaveThread(std::move(thread_), std::exchange(transfer_, nullptr));
        const engine::Ref self(this);
        Report(progress.data.errorCode > 0 ? "error" : "finish", progress.data);
        if (self) Owner()->Destroy();
    } else if (progress.data.totalFileNum > 0) {
        Report("onProgress", progress.data);
    }
}

void AsyncUnCompress::Report(std::string_view state, const AsyncUnCompressData& data) {
    if (!m_luaCallback) return;
    const engine::script::Function callback = m_luaCallback;  // it may set another one
    CallGuarded([&] { callback.Call(ReportText(state, data)); });
}

void AsyncUnCompress::Destroyed() {
    if (transfer_) engine::LeaveThread(std::move(thread_), std::exchange(transfer_, nullptr));
    m_luaCallback = {};
    engine::Log("~AsyncUnCompress was destroyed");
}

}  // namespace TarnGame

void BindAsyncUnCompress(engine::script::Binder& binder) {
    using T = TarnGame::AsyncUnCompress;
    binder.Class<T>().Fields<&T::m_luaCallback>();
}
