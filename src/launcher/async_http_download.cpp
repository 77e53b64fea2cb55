#include "launcher/async_http_download.h"

#include <climits>

#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/script/binder.h"
#include "engine/web/file_download.h"

namespace TarnGame {

void AsyncData::Describe(engine::TypeBuilder<AsyncData>& type) {
    using T = AsyncData;
    type.Name("TarnGame.AsyncData")
        .Fields<&T::fpercent, &T::nstate, &T::allLength, &T::nowLength, &T::errorCode, &T::errorMessage>();
}

void AsyncHttpDownload::Describe(engine::TypeBuilder<AsyncHttpDownload>& type) {
    using T = AsyncHttpDownload;
    type.Fields<&T::m_auto, &T::m_downUrl, &T::m_downFileName, &T::m_downFileSize, &T::m_md5,
                &T::m_downDir>();
    type.Fields<&T::m_asyncData>(engine::fieldRuntime);
}

// What the thread does.
struct AsyncHttpDownload::Job {
    std::string address, path;
    uint64_t size;  // 0: any

    std::string Folder() const { return path.substr(0, path.rfind('/')); }

    void Note(AsyncDownloadProgress& progress, uint64_t length) const {
        progress.data.nowLength = static_cast<int32_t>(std::min<uint64_t>(length, INT_MAX));
        const double share = size > 0 ? static_cast<double>(length) / static_cast<double>(size) : 1;
        progress.data.fpercent = static_cast<float>(share * 100);
    }

    void AsyncDownload(Transfer<AsyncDownloadProgress>& transfer, const std::stop_token& stop) const {
        const bool isThere = Fetch(transfer, stop);
        const std::string md5 = isThere ? engine::Md5HexOfFile(path).value_or("") : "";
        if (isThere) engine::Log("计算MD5 : {0} {1}", path, md5);
        if (isThere) engine::FlushFolder(Folder());  // before it gets its name
        transfer.Set([&](AsyncDownloadProgress& progress) {
            progress.m_computedMd5 = md5;
            progress.data.nstate = isThere ? UPDATE_STATE_FINISH_DOWNLOAD : UPDATE_STATE_DOWNLOAD_NETERROR;
            if (!isThere) progress.data.errorCode = networkFault;
        });
    }

    bool Fetch(Transfer<AsyncDownloadProgress>& transfer, const std::stop_token& stop) const {
        constexpr int firstBadStatus = 300;
        const auto note = [&](uint64_t length) {
            transfer.Set([&](AsyncDownloadProgress& progress) { Note(progress, length); });
        };
        engine::MakeFolder(Folder());
        note(std::min(engine::FileSize(path).value_or(0), size));
        bool isEndless = false;
        const auto takeStep = [&](uint64_t length, std::optional<uint64_t> whole) {
            note(length);
            // Nobody has said how long it will be, and it might never end.
            isEndless = size == 0 && !whole && length > engine::WebRequest::longestBody;
            return !isEndless;
        };
        const engine::FileDownload download{.address = address,
                                            .path = path,
                                            .length = size > 0 ? std::optional(size) : std::nullopt,
                                            .stop = stop,
                                            .onStep = takeStep};
        engine::HttpClient client;
        const engine::DownloadResult result = engine::Download(client, download);
        if (isEndless) engine::DeletePath(path);
        if (result.error.empty() || stop.stop_requested()) return result.error.empty();
        if (result.status >= firstBadStatus) {
            engine::LogError("AsyncHttpDownload.Download, httpCode={0}", result.status);
        } else {
            engine::LogError("下载错误：{0}", result.error);
        }
        return false;
    }
};

void AsyncHttpDownload::Started() {
    if (m_auto) StartDownload();
}

void AsyncHttpDownload::Init() {
    m_auto = false;
    StartDownload();
}

std::string AsyncHttpDownload::FinalPath() const {
    std::string folder = m_downDir;
    if (folder.ends_with('/')) folder.pop_back();
    return folder + "/" + m_downFileName;
}

void AsyncHttpDownload::StartDownload() {
    const Job job{m_downUrl + "/" + engine::EscapePath(m_downFileName), FinalPath() + ".temp",
                  static_cast<uint64_t>(std::max(m_downFileSize, 0))};
    engine::Log("AsyncHttpDownload.Download, outFileTempName={0}", job.path);
    m_asyncData = {.nstate = UPDATE_STATE_START_DOWNLOAD, .allLength = m_downFileSize};
    Begin(job.path, {m_asyncData, {}},
          [job](auto& transfer, const std::stop_token& stop) { job.AsyncDownload(transfer, stop); });
}

void AsyncHttpDownload::Look(const AsyncDownloadProgress& progress) {
    m_asyncData = progress.data;
    if (m_asyncData.nstate < 0) {
        Finish(false);
    } else if (m_asyncData.nstate == UPDATE_STATE_FINISH_DOWNLOAD) {
        Finish(Install(progress.m_computedMd5));
    } else if (m_asyncData.fpercent > 0 && m_asyncData.fpercent < 100) {
        m_asyncData.nstate = UPDATE_STATE_DOWNLOADING;
        Report("onProgress", m_asyncData);
    }
}

bool AsyncHttpDownload::Install(const std::string& computedMd5) const {
    const std::string path = FinalPath(), temporary = path + ".temp";
    if (m_md5.empty() || m_md5 == computedMd5) return engine::MoveFileTo(temporary, path);
    engine::LogError("md5错误导致下载失败, MD5={0}, 下载的Md5={1}\t{2}", m_md5, computedMd5,
                     m_downUrl + "/" + m_downFileName);
    engine::DeletePath(temporary);
    return false;
}

void AsyncHttpDownload::Finish(bool isThere) {
    if (End(isThere, m_asyncData) && m_auto) Owner()->Destroy();
}

}  // namespace TarnGame

void BindAsyncHttpDownload(engine::script::Binder& binder) {
    using T = TarnGame::AsyncHttpDownload;
    binder.Class<TarnGame::AsyncData>().Constructor<>();
    binder.Class<T>().Methods<&T::Init>().Fields<&T::m_luaCallback>();
}
