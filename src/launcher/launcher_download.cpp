// How the launcher brings a new version onto the device: the list of its files, the download pass on a thread
// of its own, and the installation.

#include <algorithm>

#include "core/game_const.h"
#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/settings.h"
#include "engine/reflect/json.h"
#include "engine/web/file_download.h"
#include "launcher/launcher_update.h"
#include "resources/bundle_catalogue.h"

namespace TarnGame::Launcher {

namespace {

constexpr std::string_view configName = "config.json";
constexpr std::string_view unfinishedName = "files.tmp";  // there from the list's arrival to the end

std::string TemporaryPath(const std::string& path) {
    return path + ".tarn";
}

// One run of the download thread.
struct Pass {
    std::string address, folder;
    std::vector<DownFileData> files;
    std::shared_ptr<AsyncData> data;
    std::stop_token stop;

    bool Fetch(const DownFileData& file) const {
        const std::string path = folder + file.url, temporary = TemporaryPath(path);
        engine::MakeFolder(path.substr(0, path.rfind('/')));
        const uint64_t size = static_cast<uint64_t>(file.size);
        const uint64_t present = engine::FileSize(temporary).value_or(0);
        data->allLength = file.size;
        data->nowLength = static_cast<int>(std::min(present, size));
        data->fpercent = 0;
        if (present >= size && engine::FileExists(temporary)) return true;

        engine::HttpClient client;
        std::string error =
            engine::Download(client, {.address = address + file.url,
                                      .path = temporary,
                                      .deletesBroken = true,
                                      .stop = stop,
                                      .onStep = [&](uint64_t length, std::optional<uint64_t>) {
                                          data->fpercent = static_cast<float>(
                                              static_cast<double>(length) / static_cast<double>(size) * 100);
                                          return length <= size;  // more than that is another file
                                      }});
        if (error.empty() && engine::FileSize(temporary) == size) return true;
        if (stop.stop_requested()) return false;
        engine::LogError("size err -> abUrl;{0}{1} {2}", address, file.url, error);
        return false;
    }

    // What an earlier pass has installed needn't be there again.
    bool Check(const DownFileData& file) const {
        const std::string path = folder + file.url, temporary = TemporaryPath(path);
        if (!engine::FileExists(temporary)) return engine::FileExists(path);
        if (engine::Md5HexOfFile(temporary) == file.md5) return true;
        engine::DeletePath(temporary);
        return false;
    }

    void Run() const {
        engine::Log("热更文件数量:{0}", files.size());
        for (const DownFileData& file : files) {
            ++data->nFileIndex;
            if (Fetch(file)) continue;
            data->errorCode = LauncherUpdate::UPDATE_ERROR_CODE_LIST[1];
            data->nstate = LauncherUpdate::UPDATE_STATE_DOWNLOAD_NETERROR;
            return;
        }
        data->nstate = LauncherUpdate::UPDATE_STATE_MD5_DOWNLOADED;
        for (const DownFileData& file : files) {
            if (Check(file)) continue;
            data->nstate = LauncherUpdate::UPDATE_STATE_DOWNLOAD_NETERROR;
            return;
        }
        engine::FlushFolder(folder);  // before anything gets its name
        data->nstate = LauncherUpdate::UPDATE_STATE_FINISH_DOWNLOAD;
    }
};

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

engine::Routine LauncherUpdate::DownloadFiles() {
    co_await FetchFileList();
    ReadLocalFilesList();
    co_await engine::NextFrame{};

    // Comparing reads every file of the update folder.
    const InstalledFiles installed{m_updDataPath, m_updFilesList, m_packageFilesList,
                                   m_updConfig->pack != "mini"};
    const auto changed = std::make_shared<std::vector<DownFileData>>();
    const auto isDone = std::make_shared<bool>(false);
    engine::RunInBackground([=, list = fileList_] { *changed = FindChangedFiles(list, installed); },
                            [isDone] { *isDone = true; });
    co_await engine::WaitUntil([&] { return *isDone; });
    m_vfilelist = std::move(*changed);
    hasCompared_ = true;
    downAllSize = downNowSize = 0;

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
    for (int attempt = 1;; ++attempt) {
        const std::string base = attempt <= ownAttempts
                                     ? m_updConfig->resurl
                                     : engine::Settings::Text("fallbackResurl", m_updConfig->resurl);
        const engine::WebRequest request = engine::WebRequest::Get(
            engine::Format("{0}{1}/{2}/files.txt", base, m_updConfig->pf, serverVersion));
        co_await engine::WaitUntil([&] { return request.Done(); });
        std::string error = request.Error();
        if (error.empty()) {
            auto list = ReadFileList(request.Text(), error);
            if (list && !Names(*list, configName) && m_updConfig->version != serverVersion) {
                error = "The list of files is cut off";
            } else if (list) {
                fileList_ = std::move(*list);
                engine::ReplaceFile(m_updDataPath + std::string(unfinishedName), request.Text());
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

std::string LauncherUpdate::FindListedMd5(std::string_view path) const {
    const auto file = std::find_if(fileList_.begin(), fileList_.end(),
                                   [&](const ListedFile& listed) { return listed.path == path; });
    return file == fileList_.end() ? std::string() : file->md5;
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
    if (!m_updConfig || !m_asyncData) {
        engine::LogError("Nothing can be downloaded before the configuration is there");
        return;
    }
    abUrl = engine::Format("{0}{1}/{2}/", m_updConfig->resurl, m_updConfig->pf, serverVersion);
    engine::MakeFolder(m_updDataPath);
    transfer_.Stop();
    m_asyncData->nFileIndex = 0;
    m_asyncData->fpercent = 0;
    m_asyncData->nstate = UPDATE_STATE_START_DOWNLOAD;
    isDownLoadUpdate = true;
    Pass pass{abUrl, m_updDataPath, m_vfilelist, m_asyncData, {}};
    transfer_ = engine::Thread("update", [=](std::stop_token stop) mutable {
        pass.stop = stop;
        if (engine::SleepUnlessStopped(stop, wait / 1000.0)) pass.Run();
    });
}

void LauncherUpdate::UpdateDownload() {
    constexpr int silentFailures = 100;
    const int state = m_asyncData->nstate;
    if (state < 0) {
        isDownLoadUpdate = false;
        if (++hotupdateFailCount <= silentFailures) {
            StartDownload(0);
        } else {
            Go(AskToDownloadAgain());
        }
    } else if (state < UPDATE_STATE_FINISH_DOWNLOAD) {
        ShowDownload();
    } else if (state == UPDATE_STATE_FINISH_DOWNLOAD) {
        if (!InstallFiles()) {
            m_asyncData->nstate = UPDATE_STATE_DOWNLOAD_NETERROR;
            return;
        }
        hotupdateFailCount = 0;
        SetBar(1);
        ShowInfo("正在解压缩（不消耗网络流量）...");
        m_asyncData->nstate = UPDATE_STATE_START_UNCMP;
        CallLaterRealTime(0.1f, [this] { StartUnCompress(); });
    } else if (state == UPDATE_STATE_FINISH_UNCMP) {
        engine::DeletePath(m_updDataPath + std::string(unfinishedName));
        isDownLoadUpdate = false;
        isFolderWhole_ = true;
        installedVersion_ = serverVersion;
        Go(LoadPackageConfig());
    }
}

engine::Routine LauncherUpdate::AskToDownloadAgain() {
    const int code = m_asyncData->errorCode;
    co_await Ask("错误", engine::Format("资源下载错误，请重新尝试下载！(错误码：{0})", code), "重试");
    hotupdateFailCount = 0;
    StartDownload(200);
}

bool LauncherUpdate::InstallFiles() {
    for (const DownFileData& file : m_vfilelist) {
        const std::string path = m_updDataPath + file.url, temporary = TemporaryPath(path);
        if (!engine::FileExists(temporary)) continue;
        if (file.url == configName) KeepAddonState(temporary);
        if (!engine::MoveFileTo(temporary, path)) return false;
    }
    DeleteReplacedBundles();
    return true;
}

// Once everything is in its place. Looks for them in the folder, as an update that was cut short may have
// left some.
void LauncherUpdate::DeleteReplacedBundles() const {
    const auto text = engine::ReadFile(m_updDataPath + std::string(GameConst::bundleFileGroupName));
    const auto catalogue = text ? BundleFileGroup::FromString(*text) : nullptr;
    if (!catalogue) return;
    for (const std::string& path : engine::ListFiles(m_updDataPath)) {
        const std::string_view name = std::string_view(path).substr(m_updDataPath.size());
        if (!name.ends_with(".resource")) continue;
        const BundleFileInfo* present = catalogue->FindFile(SplitBundleFileName(name).name);
        if (present && present->MakeFileNameWithMD5() != name) engine::DeletePath(path);
    }
}

// An update doesn't make up for the bundles that a smaller package still lacks.
void LauncherUpdate::KeepAddonState(const std::string& configPath) const {
    GameConfig fetched;
    std::string error;
    const auto text = engine::ReadFile(configPath);
    if (!IsMiniState() || !text || !engine::FromJson(*text, fetched, error) || fetched.miniState != 0) return;
    fetched.miniState = m_updConfig->miniState;
    fetched.pack = m_updConfig->pack;
    engine::ReplaceFile(configPath, engine::ToJson(fetched));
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
