/*
 * Fetches add-on files and installs them while the game runs. RequestDownloadFiles compares the
 * listed files with the folder in the background and then calls StartDownload, which scripts may
 * also call themselves after AddDownloadFile. StartDownload only sets the state; Update does the
 * work frame by frame: it makes a DownloadPass, copies its progress, tries again after a network
 * fault, installs and reports "finish". isDownLoadUpdate says whether Update works at all, and
 * m_asyncData.nstate how far it is. Faults that end the download go through Fail.
 */
#include "launcher/addon_http_download.h"

#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/text.h"
#include "engine/script/binder.h"
#include "launcher/download_pass.h"
#include "launcher/launcher_update.h"

namespace TarnGame {

using Launcher::DownFileData;
using Launcher::DownloadPass;
using Launcher::ListedFile;

namespace {

// Goes by content, not by name or date: a file is fetched again unless its MD5 is the listed one.
// It runs in the background and so touches nothing but its arguments.
std::vector<DownFileData> FindMissingFiles(const std::string& folder, const std::vector<ListedFile>& list) {
    std::vector<DownFileData> missing;
    for (const ListedFile& file : list) {
        if (engine::Md5HexOfFile(folder + file.path) == file.md5) continue;
        missing.push_back({file.path, file.size, file.md5});
    }
    SortForInstallation(missing);
    return missing;
}

int64_t SizeOf(std::span<const DownFileData> files) {
    int64_t size = 0;
    for (const DownFileData& file : files) size += file.size;
    return size;
}

// Whole units, rounded down: 1572864 bytes give "1MB" and 900 give "0KB". Exactly one megabyte
// isn't above the limit and gives "1024KB".
std::string AddonSizeText(int64_t bytes) {
    constexpr int64_t kilobyte = 1024, megabyte = 1024 * kilobyte;
    return bytes > megabyte ? engine::Format("{0}MB", bytes / megabyte)
                            : engine::Format("{0}KB", bytes / kilobyte);
}

}  // namespace

AddonHttpDownload::AddonHttpDownload() = default;
AddonHttpDownload::~AddonHttpDownload() = default;

void AddonHttpDownload::Describe(engine::TypeBuilder<AddonHttpDownload>& type) {
    using T = AddonHttpDownload;
    type.Fields<&T::m_auto, &T::m_downUrl, &T::m_downFileName, &T::m_downFileSize, &T::m_md5,
                &T::m_downDir>();
    type.Fields<&T::m_asyncData, &T::m_updDataPath>(engine::fieldRuntime);
}

void AddonHttpDownload::Created() {
    Owner()->SurviveSceneChanges();
    launch = Launcher::LauncherUpdate::GetInstance();
    if (launch) m_updDataPath = launch->m_updDataPath;
}

// Paths from the list are appended directly, so the folder has to end in a slash.
std::string AddonHttpDownload::FolderPath() const {
    return m_updDataPath.ends_with('/') ? m_updDataPath : m_updDataPath + '/';
}

// --- The list

void AddonHttpDownload::RequestDownloadFiles() {
    // Stays true until the search has ended, which is how Enabled knows that one was cut off and
    // has to begin again.
    isSearching_ = true;
    // An older search would otherwise fill the same list and start the download a second time.
    search_.Stop();
    StartRoutine(search_, FindMissing());
}

// The search ends with an object that becomes inactive, and doesn't begin on one that is.
void AddonHttpDownload::Enabled() {
    if (isSearching_) RequestDownloadFiles();
}

engine::Routine AddonHttpDownload::FindMissing() {
    std::string error;
    // The list is read as one text; if it is refused, none of its files is fetched.
    const auto list = Launcher::ReadFileList(engine::Join(files, "\n"), error);
    if (!list) {
        engine::LogError("An add-on can't be fetched: {0}", error);
        isSearching_ = false;
        Fail(DownloadStates::wrongFileFault);
        co_return;
    }
    // Replaces the whole list, so files added with AddDownloadFile before the search ends are
    // lost.
    m_vfilelist = co_await engine::InBackground(FindMissingFiles, FolderPath(), *list);
    isSearching_ = false;
    engine::Log(
        "继续玩耍需要下载额外资源包，大小{0}，请点击确定按钮进行资源更新！（建议在WIFI环境下进行下载）",
        AddonSizeText(SizeOf(m_vfilelist)));
    StartDownload();
}

// Puts the arguments into a line of the list, in the order path, MD5, size, so that ReadFileList
// checks both ways in alike. A refused file is logged and the others stay.
void AddonHttpDownload::AddDownloadFile(const std::string& url, int size, const std::string& md5) {
    std::string error;
    const auto file = Launcher::ReadFileList(engine::Format("{0}|{1}|{2}", url, md5, size), error);
    if (file) {
        m_vfilelist.push_back({url, size, md5});
    } else {
        engine::LogError("An add-on's file is left out: {0}", error);
    }
}

// --- The download

void AddonHttpDownload::StartDownload() {
    // The one place where the progress goes back to 0; a retry within the same download keeps it.
    totalProgress = 0;
    pass_ = nullptr;
    if (!launch || !launch->m_updConfig) {
        engine::LogError("An add-on can't be fetched: the game has no update server");
        return Fail(DownloadStates::networkFault);
    }
    // A whole new record, so that no state or error code of an earlier download is left for Update
    // to act on.
    m_asyncData = {.nstate = UPDATE_STATE_START_DOWNLOAD};
    isDownLoadUpdate = true;  // the next frame begins
}

// Takes the total and the pass from the same list, as TakeProgress divides one by the other. The
// first pass doesn't wait; one after a lost connection waits a second.
void AddonHttpDownload::StartPass(float waitSeconds) {
    allSize = SizeOf(m_vfilelist);
    pass_ = std::make_unique<DownloadPass>(launch->abUrl, Launcher::UpdateFolder(FolderPath()), m_vfilelist,
                                           waitSeconds);
}

// A pass keeps others off the folder, the launcher's next update, too, until somebody looks in.
void AddonHttpDownload::Disabled() {
    pass_ = nullptr;
}

void AddonHttpDownload::Update() {
    if (!isDownLoadUpdate) return;
    if (m_asyncData.nstate == UPDATE_STATE_FINISH_UNCMP) {
        // Cleared before the report, since the callback may start another download, which sets it
        // again.
        isDownLoadUpdate = false;
        Report("finish");
        return;
    }
    // All is installed, or the launcher is about to set up its folder anew.
    if (m_asyncData.nstate == UPDATE_STATE_START_UNCMP || !launch || !launch->m_updConfig) return;
    // Also makes a new pass after Disabled has dropped the old one in the middle of a download.
    if (!pass_) StartPass(0);
    TakeProgress();
    if (m_asyncData.nstate < 0) {
        // Only a network fault is worth another pass; any other one ends the download.
        if (m_asyncData.errorCode != DownloadStates::networkFault) return Fail(m_asyncData.errorCode);
        StartPass(1);
    } else if (m_asyncData.nstate == UPDATE_STATE_FINISH_DOWNLOAD) {
        // Bundles that are replaced stay until the next start, since the game may still open them.
        const Launcher::UpdateFolder folder(FolderPath());
        if (!folder.Install(pass_->Files(), *launch->m_updConfig)) return Fail(DownloadStates::diskFault);
        // Dropped only now, because Install still reads the list that belongs to the pass.
        pass_ = nullptr;
        totalProgress = 1;
        // In this state Update returns early, so the download rests until the timer below or a
        // script calls StartUnCompress. "finish" follows in the next Update.
        m_asyncData.nstate = UPDATE_STATE_START_UNCMP;
        CallLaterRealTime(0.1f, [this] { StartUnCompress(); });
    } else if (m_asyncData.fpercent > 0 && m_asyncData.fpercent < 100) {
        // Holds for this report only; TakeProgress takes the state from the pass again in the next
        // frame.
        m_asyncData.nstate = UPDATE_STATE_DOWNLOADING;
        Report("onProgress");
    }
}

void AddonHttpDownload::TakeProgress() {
    const Launcher::AsyncData& data = *pass_->Data();
    const auto begun = static_cast<size_t>(data.nFileIndex);  // read before the percentage, which follows it
    m_asyncData = {data.fpercent, data.nstate, data.allLength, data.nowLength, data.errorCode, {}};
    // The index counts from 1, and 0 means that no file has begun: begun - 1 would wrap round. A
    // total of 0 can't be divided by.
    if (begun == 0 || allSize == 0) return;
    const std::span files(pass_->Files());
    // Whole files before the present one, plus its share. With files of 100 and 300 bytes, the
    // second at 50 percent, that is 100 + 150 of 400, or 0.625.
    const double bytes = static_cast<double>(SizeOf(files.first(begun - 1))) +
                         static_cast<double>(files[begun - 1].size) * m_asyncData.fpercent / 100;
    // A new pass may report less than the last one had reached; the larger value stays.
    totalProgress = std::max(totalProgress, static_cast<float>(bytes / static_cast<double>(allSize)));
}

// Both the timer and a script may call this. The first call moves the state on, and the second
// finds another state and changes nothing.
bool AddonHttpDownload::StartUnCompress() {
    if (m_asyncData.nstate != UPDATE_STATE_START_UNCMP) return false;
    m_asyncData.nstate = UPDATE_STATE_FINISH_UNCMP;
    return true;
}

// All faults share one state, and errorCode tells them apart. Everything is set before the report,
// which is written from m_asyncData and whose callback may already start the next download.
void AddonHttpDownload::Fail(int errorCode) {
    pass_ = nullptr;
    isDownLoadUpdate = false;
    m_asyncData.nstate = UPDATE_STATE_DOWNLOAD_NETERROR;
    m_asyncData.errorCode = errorCode;
    Report("error");
}

void AddonHttpDownload::Report(std::string_view state) {
    // The launcher gets the progress even if no script listens.
    if (launch) launch->addonProgress = totalProgress;
    if (!m_luaCallback) return;
    const engine::script::Function callback = m_luaCallback;  // it may set another one
    CallGuarded([&] { callback.Call(ReportText(state, m_asyncData), totalProgress); });
}

void AddonHttpDownload::Destroyed() {
    pass_ = nullptr;
    m_luaCallback = {};
}

}  // namespace TarnGame

void BindAddonHttpDownload(engine::script::Binder& binder) {
    using T = TarnGame::AddonHttpDownload;
    binder.Class<T>()
        .Methods<&T::Init, &T::SetFiles, &T::RequestDownloadFiles, &T::AddDownloadFile, &T::StartDownload,
                 &T::StartUnCompress>()
        .Fields<&T::m_luaCallback>();
}
