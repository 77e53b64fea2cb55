/*
 * Decides which catalogue and which folder answer for a bundle. Set-up reads the packaged manifest
 * first and that of the update folder second, because all groups share the manifest read last.
 * Dependencies and hashed names then come from the update group where there is one, else from the
 * packaged group, while paths are sought in all three catalogues. IsFileAvailable tells whether an
 * add-on has arrived and notes it through AddDownAddonPackages, and a noted name sends
 * GetAssetBundleFullPath straight to the update folder.
 */
#include "resources/bundle_director.h"

#include <fstream>

#include "core/game_const.h"
#include "core/log.h"
#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/text.h"
#include "engine/web/http.h"
#include "facade/facade.h"
#include "launcher/launcher_update.h"
#include "resources/bundle_names.h"

namespace {

using TarnGame::Launcher::LauncherUpdate;

template <class List>
BundleDirector::NameSet ToSet(const List& names) {
    return {names.begin(), names.end()};
}

}  // namespace

// --- Paths

std::string BundleDirector::GetLocalABFileInstantPath(std::string_view filePath) {
    const bool isPackaged =
        engine::Application::IsMobile() && engine::Application::GetPlatform() == engine::Platform::Android;
    const std::string folder =
        isPackaged ? engine::Format("jar:file://{0}!assets", engine::Application::PackagePath())
                   : engine::Application::ContentPath();
    std::string path = engine::Format("{0}/{1}", folder, filePath);
    LogMgr::LogParam(LogMgr::Resource, "getLocalFilePath: {0} for:{1}", path, filePath);
    return path;
}

std::string BundleDirector::GetUpdatedABFileInstantPath(std::string_view filePath) {
    // An empty filePath gives the folder itself, "<data>/upd/", which AddDownAddonPackages uses to
    // create it.
    return engine::Format("{0}/upd/{1}", engine::Application::PersistentDataPath(), filePath);
}

std::string BundleDirector::GetLocalWWWFilePath(std::string_view assetPath) {
    // Where the read-only content has no address of its own, it is a plain folder.
    const std::string& content = engine::Application::ContentPath();
    const bool isAddress = content.find("://") != std::string::npos;
    return engine::Format("{0}{1}/{2}", isAddress ? "" : "file://", content, assetPath);
}

// --- Set-up

engine::Routine BundleDirector::initResources(InitResourceCallback successCall,
                                              InitResourceCallback failCall) {
    const bool isReady = co_await initLocalBundleGroup();
    (isReady ? successCall : failCall)({});
}

// The groups take their places when they are whole: a second set-up may run beside this one.
engine::RoutineOf<bool> BundleDirector::initLocalBundleGroup() {
    auto packaged = std::make_unique<BundleFileGroup>();
    const std::string manifestName(GameConst::ManifestAssetName);
    const bool isLoaded =
        co_await packaged->AsnycLoadManifest(GetLocalABFileInstantPath(manifestBundle), manifestName);
    // The group is put in place after a failed load too, so finding it set doesn't prove that its
    // manifest could be read; the returned value tells that.
    localBundleGroup = std::move(packaged);
    co_await engine::NextFrame();
    AppFacade::Instance()->SendMessageCommand(
        NotiConst::UPDATE_MESSAGE,
        std::string("localBundleGroup.LoadManifest") + (isLoaded ? "成功" : "失败"));
    if (!isLoaded) co_return false;
    co_await engine::NextFrame();
    const std::string updated = GetUpdatedABFileInstantPath(manifestBundle);
    // A device without an update manifest is ready as well. updatedBundleGroup then stays as it
    // was, and while it is null the lookups turn to the packaged group.
    if (!engine::FileExists(updated)) co_return true;
    co_await engine::NextFrame();
    auto group = std::make_unique<BundleFileGroup>();
    const bool isSound = co_await group->AsnycLoadManifest(updated, manifestName);
    updatedBundleGroup = std::move(group);
    co_return isSound;
}

// Does the work of initLocalBundleGroup within one call. The groups can be put in place before
// they are loaded, since this never yields and no other main-thread code sees them half filled.
void BundleDirector::initLocalBunldeGroup(const InitResourceCallback& successCall,
                                          const InitResourceCallback& failCall) {
    localBundleGroup = std::make_unique<BundleFileGroup>();
    bool isSound = localBundleGroup->LoadManifest(GetLocalABFileInstantPath(manifestBundle),
                                                  GameConst::ManifestAssetName);
    if (isSound) {
        LogMgr::LogFormat("init local file count:{0}", localBundleGroup->ListSize());
        if (const std::string updated = GetUpdatedABFileInstantPath(manifestBundle);
            engine::FileExists(updated)) {
            updatedBundleGroup = std::make_unique<BundleFileGroup>();
            isSound = updatedBundleGroup->LoadManifest(updated, GameConst::ManifestAssetName);
        }
    }
    (isSound ? successCall : failCall)({});
}

// The list is read by a web request because the packaged content may lie at an address instead of
// in a folder. A failed request and a text that is no catalogue both end in failCall with a
// reason.
engine::Routine BundleDirector::initCheckBundleGroup(InitResourceCallback successCall,
                                                     InitResourceCallback failCall) {
    const engine::WebRequest request =
        co_await engine::WebRequest::Get(GetLocalWWWFilePath(GameConst::bundleFileGroupName));
    std::string error = request.Error();
    if (error.empty()) {
        LogMgr::LogParam(LogMgr::Resource, "{0}", request.Text());
        // An unusable text leaves checkBundleGroup null, even if an earlier one was sound, and
        // IsFileAvailable then answers true for every bundle. A failed request doesn't get here
        // and keeps the earlier group.
        checkBundleGroup = BundleFileGroup::FromString(request.Text());
        if (!checkBundleGroup) error = engine::Format("{0} is no catalogue", GameConst::bundleFileGroupName);
    }
    if (!error.empty()) {
        failCall(error);
        co_return;
    }
    LogMgr::LogFormat("init local file count:{0}", checkBundleGroup->ListSize());
    successCall({});
}

// --- Where bundles are and what they hold

std::string BundleDirector::GetAssetBundleFullPath(std::string_view bundleName) {
    // Noted add-ons come first: their path is given without asking a catalogue or the disk.
    if (IsDownAddonPackages(bundleName)) return GetUpdatedABFileInstantPath(bundleName);
    const auto holds = [bundleName](const auto& group) {
        return group && group->ContainsBundleWithMD5(bundleName);
    };
    if (holds(localBundleGroup) || holds(checkBundleGroup)) {
        std::string updated = GetUpdatedABFileInstantPath(bundleName);
        // A copy in the update folder wins over the packaged file. The packaged path is returned
        // untested, as on Android it points into the archive.
        return engine::FileExists(updated) ? updated : GetLocalABFileInstantPath(bundleName);
    }
    if (holds(updatedBundleGroup)) return GetUpdatedABFileInstantPath(bundleName);
    LogMgr::ErrorParam(LogMgr::Resource, "Bundle not exist:{0}", bundleName);
    return {};
}

std::shared_ptr<engine::AssetBundle> BundleDirector::GetInstantBundle(std::string_view bundleName) {
    const std::string path = GetAssetBundleFullPath(bundleName);
    return path.empty() ? nullptr : engine::AssetBundle::Open(path);
}

BundleDirector::NameSet BundleDirector::GetAllLuaBundleNames() const {
    // The first catalogue that names any script bundle answers alone; the lists aren't merged. One
    // without script bundles passes the question on.
    for (const auto* group : {&updatedBundleGroup, &checkBundleGroup, &localBundleGroup}) {
        if (!*group) continue;
        if (NameSet names = ToSet((*group)->GetLuaBundleNamesWithMD5()); !names.empty()) return names;
    }
    return {};
}

BundleDirector::NameSet BundleDirector::GetAllShaderBundleNames() const {
    // checkBundleGroup isn't asked, since a catalogue read from text doesn't know shader bundles.
    // Unlike with the script bundles, an empty list from the update group is final.
    const auto& group = updatedBundleGroup ? updatedBundleGroup : localBundleGroup;
    return group ? ToSet(group->GetShaderBundleNameWithMD5()) : NameSet();
}

bool BundleDirector::IsShaderBundle(std::string_view bundleName) const {
    for (const auto* group : {&localBundleGroup, &updatedBundleGroup}) {
        // The first catalogue that holds the file settles it, even when its answer is false.
        if (*group && (*group)->ContainsBundleWithMD5(bundleName))
            return (*group)->IsShaderBundle(bundleName);
    }
    return false;
}

std::optional<std::vector<std::string>> BundleDirector::GetDirectDependencies(
    std::string_view bundleName) const {
    // When an update group exists it answers alone, also for a bundle it doesn't know; the
    // packaged group isn't tried after it.
    const auto& group = updatedBundleGroup ? updatedBundleGroup : localBundleGroup;
    return group ? group->GetDirectDependencies(bundleName) : std::nullopt;
}

std::optional<std::vector<std::string>> BundleDirector::GetAllDependencies(
    std::string_view bundleName) const {
    const auto& group = updatedBundleGroup ? updatedBundleGroup : localBundleGroup;
    return group ? group->GetAllDependencies(bundleName) : std::nullopt;
}

std::string BundleDirector::MakeFileNameWithMD5(std::string_view bundleName) const {
    const auto& group = updatedBundleGroup ? updatedBundleGroup : localBundleGroup;
    return group ? group->MakeFileNameWithMD5(bundleName) : std::string(bundleName);
}

// --- Add-ons

void BundleDirector::initDownAddonPackages() {
    if (isDownAddonPackages) return;
    m_downAddonTxtPath = GetUpdatedABFileInstantPath("isDownAddonPackages.txt");
    // Set before the file is read: an empty set means "read, nothing noted", so a missing file
    // isn't looked for again at each question.
    isDownAddonPackages.emplace();
    const std::optional<std::string> text = engine::ReadFile(m_downAddonTxtPath);
    if (!text) return;
    for (std::string_view name : engine::Split(*text, '|')) isDownAddonPackages->emplace(name);
}

bool BundleDirector::IsDownAddonPackages(std::string_view bundleName) {
    initDownAddonPackages();
    return isDownAddonPackages->contains(bundleName);
}

void BundleDirector::AddDownAddonPackages(std::string_view bundleName) {
    initDownAddonPackages();
    m_newAddons.clear();
    const auto add = [this](std::string_view name) {
        if (isDownAddonPackages->emplace(name).second) m_newAddons.emplace_back(name);
    };
    add(bundleName);
    // Both forms are noted, so either finds the add-on later: "ui_ab12.resource" adds itself and
    // "ui". A name without that ending comes back whole, and the second add changes nothing.
    add(BundleNames::SplitFileName(bundleName).name);
    if (m_newAddons.empty()) return;
    std::string line;
    // Each name brings its own separator in front, so a line can be appended without knowing what
    // the file holds: "|ui_ab12.resource|ui".
    for (const std::string& name : m_newAddons) line += "|" + name;
    engine::MakeFolder(GetUpdatedABFileInstantPath({}));
    std::ofstream file(m_downAddonTxtPath, std::ios::app | std::ios::binary);
    // The flush makes a failed write show here and not at closing. The names stay in the set, so a
    // failure is felt from the next start on.
    if (!file.write(line.data(), static_cast<std::streamsize>(line.size())).flush()) {
        LogMgr::ErrorParam(LogMgr::Resource, "{0} can't be written: {1} will be asked for again",
                           m_downAddonTxtPath, bundleName);
    }
    m_newAddons.clear();
}

// Expects the bundle name, not the file name. False means that the bundle is a marked add-on of a
// small package, hasn't been noted, and has no file in the update folder under its present hash.
bool BundleDirector::IsFileAvailable(std::string_view bundleName) {
    if (!checkBundleGroup) {
        engine::Log("checkBundleGroup is null");
        return true;
    }
    const LauncherUpdate* launcher = LauncherUpdate::GetInstance();
    if (!launcher || launcher->m_packageConfig.pack.empty()) return true;  // a full package
    const BundleFileInfo* known = checkBundleGroup->FindFile(bundleName);
    // An unknown name counts as available, so this check doesn't hold it back.
    if (!known || !known->isInAddonPackage || IsDownAddonPackages(bundleName)) return true;
    // The text catalogue tells that the bundle is an add-on, but the hash to look for is that of
    // the update catalogue. Without an entry there, no file name can be made and the answer is
    // false.
    const BundleFileInfo* updated = updatedBundleGroup ? updatedBundleGroup->FindFile(bundleName) : nullptr;
    if (!updated) return false;
    const std::string file = updated->MakeFileNameWithMD5();
    if (!engine::FileExists(GetUpdatedABFileInstantPath(file))) return false;
    // Passing the file name notes the bundle name too, so the next question is answered from the
    // set without touching the disk.
    AddDownAddonPackages(file);
    return true;
}
