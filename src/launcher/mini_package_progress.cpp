/*
 * Keeps a record for each bundle still to be fetched, which up to four queues share by pointer.
 * Prepare reads the catalogue in the update folder and fills the queues. The routine begun by
 * StartDownloadExPack then takes one due record after another, fetches it, and either drops it
 * from the queues or puts it at their end with a pause. Prepare must have succeeded before that
 * loop runs, and may run again while a fetch is under way.
 */
#include "launcher/mini_package_progress.h"

#include <cmath>

#include "core/game_const.h"
#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/guard.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/web/http.h"
#include "launcher/launcher_update.h"
#include "resources/bundle_names.h"
#include "resources/loaders/z_http_downloader.h"
#include "resources/vosk_bundle_center.h"
#include "script/lua_manager.h"

namespace TarnGame::Launcher {

// Entries of m_successCall and m_failCall with the same index come from one request.
// RenewFirstAddons pairs them that way, so both must grow and empty together.
struct MiniPackageProgress::DownloadAddonInfo {
    BundleFileInfo m_bundleInfo;
    std::string m_abName;  // the name of its file
    std::vector<InitResourceCallback> m_successCall, m_failCall;
    int m_downloadFailCount = 0;
    double nextTry = 0;  // real time

    // The list is emptied before the first call, so a callback that asks for the same bundle again
    // can append to it without disturbing the loop.
    static void CallAll(std::vector<InitResourceCallback>& calls) {
        for (const InitResourceCallback& call : std::exchange(calls, {})) {
            engine::CallGuarded("An add-on's answer", [&] { call({}); });
        }
    }
};

namespace {

std::string NameOf(std::string_view path) {
    return BundleNames::SplitFileName(engine::Trim(path)).name;
}

std::string InstalledPath(std::string_view fileName) {
    return BundleDirector::GetUpdatedABFileInstantPath(fileName);
}

}  // namespace

MiniPackageProgress::MiniPackageProgress(LauncherUpdate* launcher) : m_launcherUpdate(launcher) {}
MiniPackageProgress::~MiniPackageProgress() = default;

// Ends at once when Prepare fails; otherwise it never ends. Prepare comes before the wait, so
// requests can be queued while the bundle centre is still missing.
engine::Routine MiniPackageProgress::StartDownloadExPack() {
    if (!Prepare()) co_return;
    // The bundle centre keeps the record of what has been fetched.
    co_await engine::WaitUntil([] { return VoskBundleCenter::IsInstanceExist(); });
    // For a run that has nothing to fetch from the start: the loop gets to this call only after
    // taking something off a queue.
    PackageLevelUp();
    co_await UpdateAddonResource();
}

// The order matters: PrepareAllAddonInfo leaves out the fetched names, so they are read first, and
// the three steps after it look up records in m_normalAddons. For a full package that queue isn't
// filled, so both list queues come out empty.
bool MiniPackageProgress::Prepare() {
    if (!ReadCatalogue()) return false;
    const bool isSmall = !m_launcherUpdate->m_packageConfig.pack.empty();
    engine::SavedSettings& saved = engine::SavedSettings::Get();
    // Written only while the key is missing, so a value saved earlier survives.
    if (isSmall && !saved.HasKey("AddonOkReward")) {
        saved.SetInt("AddonOkReward", 0);
        engine::Log("设置小包奖励标识 0 AddonOkReward");
    }
    if (const auto text = engine::ReadFile(InstalledPath("isDownAddonPackages.txt"))) {
        for (std::string_view name : engine::Split(*text, '|')) m_downloadFile.emplace(name);
        engine::Log("已下载分包文件:{0}", (m_downloadFile.size() - 1) / 2);
    }
    if (isSmall) PrepareAllAddonInfo();
    RenewFirstAddons();
    PrepareDownloadQueue("mustAddon.txt", m_mustAddons);
    PrepareDownloadQueue("priorityAddon.txt", m_priorityAddons);
    return true;
}

// A missing or empty file leaves the earlier catalogue in place; one that can't be parsed leaves
// null, which AddUpdateAddonResource checks for.
bool MiniPackageProgress::ReadCatalogue() {
    if (!m_launcherUpdate->m_updConfig) return false;  // the content is played as it is
    const auto text = engine::ReadFile(InstalledPath(GameConst::bundleFileGroupName));
    if (!text) {
        engine::LogError("小包流程,bundlefiles.txt文件不存在,无法开启小包流程");
        return false;
    }
    if (text->empty()) {
        engine::LogError("小包流程,初始化bundlefiles.txt失败,文件无内容");
        return false;
    }
    m_udpBundleFile = BundleFileGroup::FromString(*text);
    if (!m_udpBundleFile) {
        engine::LogError("小包流程,初始化失败,,m_udpBundleFile = null");
        return false;
    }
    if (const auto& updated = m_launcherUpdate->m_updFilesList) {
        engine::Log("获取updFileList:{0}, 对比:{1}", updated->ListSize(), m_udpBundleFile->ListSize());
    }
    return true;
}

// Whoever waits for a bundle that an update has replaced would wait for ever: the server has only the new one.
void MiniPackageProgress::RenewFirstAddons() {
    // The queue is emptied first because AddUpdateAddonResource fills it again, under the names of
    // the new catalogue. Only callbacks are carried over, so a record without them isn't renewed.
    for (const auto& [name, addon] : std::exchange(m_firstDownloadAddon, {})) {
        const auto succeeded = std::exchange(addon->m_successCall, {});
        const auto failed = std::exchange(addon->m_failCall, {});
        for (size_t i = 0; i < succeeded.size(); ++i) AddUpdateAddonResource(name, succeeded[i], failed[i]);
    }
}

// The content's own list says which files are add-ons; the catalogue gives their present name,
// size and checksum. An add-on that the catalogue lacks is left out. Two missing bundles of
// 3145728 bytes make downAllSize 6291456, logged as 6.
void MiniPackageProgress::PrepareAllAddonInfo() {
    m_launcherUpdate->downAllSize = m_launcherUpdate->downNowSize = 0;
    m_normalAddons.Clear();
    std::string error;
    const auto text = LauncherUpdate::ReadPackagedFile(GameConst::fileListFileName);
    const auto list = ReadFileList(text.value_or(""), error);
    if (!list) engine::LogError("{0} of the content: {1}", GameConst::fileListFileName, error);
    int fetched = 0;
    for (const ListedFile& file : list.value_or(std::vector<ListedFile>())) {
        if (!file.isAddon) continue;
        const BundleFileInfo* info = m_udpBundleFile->FindFile(NameOf(file.path));
        if (!info) continue;
        const std::string fileName = info->MakeFileNameWithMD5();
        if (m_downloadFile.contains(fileName)) {
            ++fetched;
            continue;
        }
        if (engine::FileExists(InstalledPath(fileName))) continue;
        const auto addon = std::make_shared<DownloadAddonInfo>();
        // A copy, since Prepare can replace the catalogue while this record is still being
        // fetched.
        addon->m_bundleInfo = *info;
        addon->m_abName = fileName;
        if (m_normalAddons.Add(fileName, addon)) m_launcherUpdate->downAllSize += info->fileSize;
    }
    engine::Log("准备分包普通下载的资源:{0},大小:{1}mb,已下载资源数量:{2}", m_normalAddons.Size(),
                m_launcherUpdate->downAllSize / 1024 / 1024, fetched);
}

// Takes only records that m_normalAddons holds, so names already fetched or unknown drop out: five
// lines, two of them fetched, give a queue of three. A missing file gives an empty queue.
void MiniPackageProgress::PrepareDownloadQueue(const std::string& fileName, Queue& queue) {
    queue.Clear();
    const std::string text = engine::ReadFile(InstalledPath(fileName)).value_or("");
    const std::vector<std::string_view> lines = engine::Split(text, '\n');
    for (std::string_view line : lines) {
        const BundleFileInfo* info = m_udpBundleFile->FindFile(NameOf(line));
        const auto* normal = info ? m_normalAddons.Find(info->MakeFileNameWithMD5()) : nullptr;
        if (normal) queue.Add((*normal)->m_abName, *normal);
    }
    engine::Log("读取文件:{0},文件行数:{1},取得下载队列数量:{2}", fileName, lines.size(), queue.Size());
}

// m_firstDownloadAddon isn't asked: a request for a bundle that the package lacks is in
// m_normalAddons too, and others don't bear on completeness.
void MiniPackageProgress::PackageLevelUp() {
    if (m_launcherUpdate->assetSyncState == 0) return;
    if (m_normalAddons.IsEmpty() && m_mustAddons.IsEmpty() && m_priorityAddons.IsEmpty()) {
        m_launcherUpdate->PackageLevelUp();
    }
}

// --- The download loop

engine::Routine MiniPackageProgress::UpdateAddonResource() {
    constexpr double addonQueueWait = 0.3;
    for (;;) {
        // Requested bundles are fetched without asking LuaIsAllowDownload; the permission counts
        // only for the other three queues.
        std::shared_ptr<DownloadAddonInfo> addon = FindDue(m_firstDownloadAddon);
        if (!addon && LuaIsAllowDownload()) addon = GetDownloadFile();
        if (addon) {
            co_await Fetch(addon);
            // Gives the frame back even if the fetch ended without suspending.
            co_await engine::EndOfFrame{};
        } else {
            // In real time: scripts may have stopped the game's clock while it loads.
            const double end = engine::Time::RealExact() + addonQueueWait;
            co_await engine::WaitUntil([&] { return engine::Time::RealExact() >= end; });
        }
    }
}

// A queue whose records are all waiting out a pause is passed over, so failures in the first list
// don't hold up the next.
std::shared_ptr<MiniPackageProgress::DownloadAddonInfo> MiniPackageProgress::GetDownloadFile() {
    for (Queue* queue : {&m_mustAddons, &m_priorityAddons, &m_normalAddons}) {
        if (auto addon = GetMustOrPriorityAddonInfo(*queue)) return addon;
    }
    return nullptr;
}

// The first that needn't wait after a failure.
std::shared_ptr<MiniPackageProgress::DownloadAddonInfo> MiniPackageProgress::FindDue(const Queue& queue) {
    // A new record has nextTry 0 and is due at once. Null means that the queue is empty or that
    // all in it are waiting.
    const double now = engine::Time::RealNow();
    for (const auto& [name, addon] : queue) {
        if (addon->nextTry <= now) return addon;
    }
    return nullptr;
}

// Passes over what is there already.
std::shared_ptr<MiniPackageProgress::DownloadAddonInfo> MiniPackageProgress::GetMustOrPriorityAddonInfo(
    Queue& queue) {
    while (const std::shared_ptr<DownloadAddonInfo> addon = FindDue(queue)) {
        if (!m_downloadFile.contains(addon->m_abName) &&
            !engine::FileExists(InstalledPath(addon->m_abName))) {
            return addon;
        }
        // Only this queue lets go of the record; the others do so at their own turn. `addon` keeps
        // the name alive meanwhile.
        queue.Remove(addon->m_abName);
        RecordFetched(addon->m_abName);
        PackageLevelUp();
    }
    return nullptr;
}

// Needs m_updConfig, without which ReadCatalogue fails and the loop never starts. The pointer is
// taken by value, so the record outlives a clearing of the queues during the download.
engine::Routine MiniPackageProgress::Fetch(std::shared_ptr<DownloadAddonInfo> addon) {
    constexpr int patienceSeconds = 5;
    const GameConfig& config = *m_launcherUpdate->m_updConfig;
    // Nothing is put between resurl and pf: "R/", "p", version "1.2.3" and file "f" give
    // "R/p/1.2.3/f".
    const std::string address =
        engine::Format("{0}{1}/{2}/{3}", config.resurl, config.pf, m_launcherUpdate->serverVersion,
                       engine::EscapePath(addon->m_abName));
    const BundleFileInfo& info = addon->m_bundleInfo;
    const bool isThere = co_await Corvel::FetchFile(address, InstalledPath(addon->m_abName), info.fileSize,
                                                    info.md5, patienceSeconds);
    // An update may have made its record anew meanwhile.
    if (const auto* asked = m_firstDownloadAddon.Find(addon->m_abName)) addon = *asked;
    if (isThere) {
        DownloadSuccess(*addon);
    } else {
        DownloadFail(addon);
    }
}

// The queues and the record of fetched names are brought up to date before the callbacks run, so
// these already see the bundle as fetched.
void MiniPackageProgress::DownloadSuccess(DownloadAddonInfo& addon) {
    for (Queue* queue : {&m_firstDownloadAddon, &m_normalAddons, &m_mustAddons, &m_priorityAddons}) {
        queue->Remove(addon.m_abName);
    }
    RecordFetched(addon.m_abName);
    m_launcherUpdate->downNowSize += addon.m_bundleInfo.fileSize;
    DownloadAddonInfo::CallAll(addon.m_successCall);
    addon.m_failCall.clear();
    PackageLevelUp();
}

// It goes behind the others, and waits the longer the more often it has failed.
void MiniPackageProgress::DownloadFail(std::shared_ptr<DownloadAddonInfo> addon) {
    constexpr int patience = 10000;
    constexpr double shortestWait = 0.3, longestWait = 30;
    engine::LogError("下载分包资源出错\n,abUrl:{0}\n,originName:{1}", addon->m_abName,
                     addon->m_bundleInfo.originalName);
    for (Queue* queue : {&m_firstDownloadAddon, &m_normalAddons, &m_mustAddons, &m_priorityAddons}) {
        if (queue->Remove(addon->m_abName)) queue->Add(addon->m_abName, addon);
    }
    // The pauses run 0.3, 0.6, 1.2 seconds and so on; the seventh is 19.2, and the eighth, at
    // 38.4, is cut to 30. The limit of 10 on the exponent only keeps the power small.
    const int failures = ++addon->m_downloadFailCount;
    addon->nextTry =
        engine::Time::RealNow() + std::min(shortestWait * std::exp2(std::min(failures - 1, 10)), longestWait);
    if (failures < patience) return;
    // The callers are told, but the record stays in its queues and is tried further, with short
    // pauses again from the next failure.
    addon->m_downloadFailCount = 0;
    // Cleared before the calls: a callback that asks again finds this same record, and its new
    // success call must not be lost.
    addon->m_successCall.clear();
    DownloadAddonInfo::CallAll(addon->m_failCall);
}

// Needs the bundle centre's instance, hence the wait in StartDownloadExPack.
void MiniPackageProgress::RecordFetched(const std::string& fileName) {
    m_downloadFile.insert(fileName);
    VoskBundleCenter::Instance()->Director().AddDownAddonPackages(fileName);
}

// Doesn't interrupt a running fetch. A record that is already queued is shared and keeps its
// nextTry, so a bundle that has just failed still waits out its pause. An unknown name gets its
// failure answer before this returns.
void MiniPackageProgress::AddUpdateAddonResource(std::string_view bundleName,
                                                 InitResourceCallback successCall,
                                                 InitResourceCallback failCall) {
    engine::Log("添加插队热更资源:{0}", bundleName);
    // The running game may ask by the name that the file had before an update.
    const BundleFileInfo* info = m_udpBundleFile ? m_udpBundleFile->FindFile(NameOf(bundleName)) : nullptr;
    if (!info) {
        engine::CallGuarded("An add-on's answer", [&] { failCall("资源不存在"); });
        return;
    }
    const std::string fileName = info->MakeFileNameWithMD5();
    std::shared_ptr<DownloadAddonInfo> addon;
    if (const auto* first = m_firstDownloadAddon.Find(fileName)) {
        addon = *first;
    } else if (const auto* normal = m_normalAddons.Find(fileName)) {
        addon = *normal;
    } else {
        addon = std::make_shared<DownloadAddonInfo>();
        addon->m_bundleInfo = *info;
        addon->m_abName = fileName;
    }
    m_firstDownloadAddon.Add(addon->m_abName, addon);
    addon->m_successCall.push_back(std::move(successCall));
    addon->m_failCall.push_back(std::move(failCall));
}

bool MiniPackageProgress::LuaIsAllowDownload() {
    // A local network doesn't set m_allowDownload, so after a change to a mobile one the question
    // is put anew.
    if (m_allowDownload || engine::Application::GetNetworkKind() == engine::NetworkKind::LocalArea)
        return true;
    m_allowDownload = engine::SavedSettings::Get().GetInt("UpdateAllowed") == 1;
    if (m_allowDownload || !LuaManager::initOk) return m_allowDownload;
    try {
        m_allowDownload = LuaManager::CallBoolMethod("Game.Fight", "NeedUpdateAllowed", {1});
        // The first answer is logged, as loggedAnswer_ is still empty, then only a change: false,
        // false, true makes two lines. After a script error the answer stays false and is asked
        // for again.
        if (loggedAnswer_ != m_allowDownload) {  // it is asked several times a second
            engine::Log(
                "Lua是否允许下载分包文件:{0},原因:luaManager是否已经初始化完成:{1},Lua端是否允许下载分包资源:"
                "{2}",
                m_allowDownload, true, m_allowDownload);
        }
        loggedAnswer_ = m_allowDownload;
    } catch (const engine::script::ScriptError& error) {
        engine::LogError("LuaManager允许下载分包文件报错:{0}\n{1}", error.Message(), error.Trace());
    }
    return m_allowDownload;
}

}  // namespace TarnGame::Launcher
