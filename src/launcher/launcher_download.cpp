// How the launcher brings a new version onto the device: the list of its files, the download pass, and the
// installation.

#include <algorithm>

#include "core/game_const.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/settings.h"
#include "engine/base/worker.h"
#include "engine/web/http.h"
#include "launcher/launcher_update.h"
#include "resources/bundle_catalogue.h"

namespace TarnGame::Launcher {

namespace {

bool Names(const std::vector<ListedFile>& list, std::string_view path) {
    return std::any_of(list.begin(), list.end(), [&](const ListedFile& file) { return file.path == path; });
}

std::string SizeText(int64_t bytes) {
    constexpr int64_t kilobyte = 1024, megabyte = 1024 * kilobyte;
    if (bytes > megabyte) return engine::Format("{0}MB", bytes / megabyte);
    if (bytes > kilobyte) return engine::Format("{0}KB", bytes / kilobyte);
    return engine::Format("{0}字节", bytes);
}

}  // namespace

// --- What has changed

engine::Routine LauncherUpdate::FindChanges() {
    co_await FetchFileList();
    ReadLocalFilesList();
    co_await engine::NextFrame{};

    const InstalledFiles installed{m_updDataPath, m_updFilesList, m_packageFilesList,
                                   m_updConfig->pack != "mini"};
    m_vfilelist = co_await folder_.Compare(fileList_, installed);
    hasCompared_ = true;
    downAllSize = downNowSize = 0;
}

engine::Routine LauncherUpdate::DownloadFiles() {
    co_await FindChanges();
    int64_t total = 0;
    for (const DownFileData& file : m_vfilelist) total += file.size;
    constexpr int64_t mostUnasked = int64_t{1} << 40;
    if (isWhite || total > mostUnasked) {
        const std::string text = engine::Format(
            "检测到{0}版本更新，大小{1}，请点击确定按钮进行资源更新！（建议在WIFI环境下进行下载）",
            serverVersion, SizeText(total));
        co_await Ask("白名单提示", text, "更新");
    }
    StartDownload(0);
}

engine::Routine LauncherUpdate::FetchFileList() {
    constexpr int attempts = 6, ownAttempts = 3;
    constexpr size_t longestList = 16 << 20;  // about a hundred thousand files
    for (int attempt = 1;; ++attempt) {
        const std::string base = attempt <= ownAttempts
                                     ? m_updConfig->resurl
                                     : engine::Settings::Text("fallbackResurl", m_updConfig->resurl);
        const std::string address =
            engine::Format("{0}{1}/{2}/files.txt", base, m_updConfig->pf, serverVersion);
        const engine::WebRequest request = co_await engine::WebRequest::Get(address, longestList);
        std::string error = request.Error();
        if (error.empty()) {
            auto list = ReadFileList(request.Text(), error);
            if (list && !Names(*list, UpdateFolder::configName) && m_updConfig->version != serverVersion) {
                error = "The list of files is cut off";
            } else if (list) {
                fileList_ = std::move(*list);
                folder_.Begin(request.Text());
                co_return;
            }
        }
        if (attempt < attempts) continue;
        co_await Ask("网络错误", "网络未连接，请检查网络状况\n" + error, "重试");
        attempt = 0;
    }
}

void LauncherUpdate::ReadLocalFilesList() {
    const std::string packaged = ReadPackagedFile(GameConst::bundleFileGroupName).value_or("");
    m_packageFilesList = BundleFileGroup::FromString(packaged);
    const std::string path = m_updDataPath + std::string(GameConst::bundleFileGroupName);
    const auto updated = engine::ReadFile(path);
    m_updFilesList = updated ? BundleFileGroup::FromString(*updated) : nullptr;
    if (m_updFilesList) return;
    engine::ReplaceFile(path, packaged);
    m_updFilesList = m_packageFilesList;
}

// --- A pass

void LauncherUpdate::AddDownloadFile(const std::string& url, int size, const std::string& md5) {
    if (!engine::JoinInside(m_updDataPath, url)) {
        engine::LogError("{0} is no file of an update", url);
        return;
    }
    m_vfilelist.push_back({url, size, md5});
}

void LauncherUpdate::StartDownload(int wait) {
    if (!m_updConfig) {
        engine::LogError("Nothing can be downloaded before the configuration is there");
        return;
    }
    SetServerVersion(serverVersion);  // the scripts may have set another address
    pass_ = std::make_unique<DownloadPass>(abUrl, folder_, m_vfilelist, static_cast<float>(wait) / 1000);
    m_asyncData = pass_->Data();
    isDownLoadUpdate = true;
}

void LauncherUpdate::EndDownload() {
    pass_ = nullptr;
    m_asyncData = nullptr;
    isDownLoadUpdate = false;
}

void LauncherUpdate::UpdateDownload() {
    constexpr int silentFailures = 100, pauseStep = 50, longestPause = 3000;  // milliseconds
    const int state = m_asyncData->nstate;
    if (state < 0) {
        isDownLoadUpdate = false;
        // Without room on the disk, or with a damaged file on the server, another try would only fetch the same again.
        if (++hotupdateFailCount <= silentFailures &&
            m_asyncData->errorCode == DownloadStates::networkFault) {
            StartDownload(std::min(hotupdateFailCount * pauseStep, longestPause));
        } else {
            Go(AskToDownloadAgain());
        }
    } else if (state < UPDATE_STATE_FINISH_DOWNLOAD) {
        ShowDownload();
    } else if (state == UPDATE_STATE_FINISH_DOWNLOAD) {
        if (!folder_.Install(pass_->Files(), *m_updConfig)) {
            m_asyncData->errorCode = DownloadStates::diskFault;
            m_asyncData->nstate = UPDATE_STATE_DOWNLOAD_NETERROR;
            return;
        }
        hotupdateFailCount = 0;
        SetBar(1);
        ShowInfo("正在解压缩（不消耗网络流量）...");
        m_asyncData->nstate = UPDATE_STATE_START_UNCMP;
        CallLaterRealTime(0.1f, [this, data = m_asyncData] {
            if (data == m_asyncData) StartUnCompress();
        });
    } else if (state == UPDATE_STATE_FINISH_UNCMP) {
        EndDownload();
        folder_.End();
        installedVersion_ = serverVersion;
        Go(LoadPackageConfig());
    }
}

engine::Routine LauncherUpdate::AskToDownloadAgain() {
    const int code = m_asyncData->errorCode;
    const std::string text = code == DownloadStates::diskFault
                                 ? "存储空间不足，请清理后重新尝试下载！(错误码：{0})"
                                 : "资源下载错误，请重新尝试下载！(错误码：{0})";
    co_await Ask("错误", engine::Format(text, code), "重试");
    hotupdateFailCount = 0;
    co_await FindChanges();  // the list may have been what was damaged on its way
    StartDownload(200);
}

// Everything arrives unpacked.
void LauncherUpdate::StartUnCompress() {
    if (!m_asyncData) return;
    m_asyncData->nstate = UPDATE_STATE_START_UNCMP;
    engine::RunInBackground([data = m_asyncData] { data->nstate = UPDATE_STATE_FINISH_UNCMP; });
}

void LauncherUpdate::DeleteFile(const std::string& fileName) {
    const auto path = engine::JoinInside(m_updDataPath, fileName);
    if (path && engine::FileExists(*path)) engine::DeletePath(*path);
}

}  // namespace TarnGame::Launcher
