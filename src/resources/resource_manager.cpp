/*
 * Answers requests for assets out of bundles, opening each bundle on demand. The first request for
 * a file starts a routine that counts in the bundles it needs, opens them all and then serves the
 * file's queue, which later requests join. Each answer adds one user, and each UnloadAssetBundle
 * takes one off; with no user and no queue left, the dependencies are let go and the bundle is
 * closed unless another needs it. The three maps are keyed by the file name that GetRealAssetPath
 * gives. Initialize has to finish first, since plain names are looked up in the manifest's list.
 */
#include "resources/resource_manager.h"

#include <algorithm>

#include "core/app_const.h"
#include "core/game_const.h"
#include "engine/base/guard.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "launcher/util.h"
#include "resources/bundle_names.h"

namespace Velder {

namespace {

// A file's name has the digest of the bundle, which whoever asks for it doesn't know.
bool IsFileOf(std::string_view path, std::string_view wanted) {
    // Fits either the file name as it stands or the name without its digest, with the ending put
    // back.
    const std::string_view file = engine::FileOf(path);
    return file == wanted || BundleNames::SplitFileName(file).name.append(BundleNames::fileEnd) == wanted;
}

}  // namespace

// --- Requests

void ResourceManager::Initialize(const std::string& manifestName, engine::Callback<void()> initOK) {
    m_BaseDownloadingURL = Util::GetRelativePath();
    const auto take = [this, initOK](const std::vector<std::shared_ptr<engine::Asset>>& loaded) {
        // One name was asked for, so there is exactly one element. It is null if the bundle lacks
        // the manifest; the cast then gives null too, and the lists stay as they were.
        if (auto manifest = std::dynamic_pointer_cast<engine::AssetBundleManifest>(loaded.front())) {
            m_AssetBundleManifest = std::move(manifest);
            m_AllManifest = m_AssetBundleManifest->GetAllAssetBundles();
        }
        initOK();
    };
    LoadAsset(manifestName, {engine::TypeOf<engine::AssetBundleManifest>(),
                             {std::string(GameConst::ManifestAssetName)},
                             ObjectsLoaded(this, take)});
}

void ResourceManager::LoadPrefab(const std::string& abName, const Names& assetNames, ObjectsLoaded func) {
    LoadAsset(abName, {engine::TypeOf<engine::Template>(), assetNames, std::move(func)});
}

void ResourceManager::LoadAsset(const std::string& abName, LoadAssetRequest request) {
    const std::optional<std::string> file = GetRealAssetPath(abName);
    if (!file) return;
    auto& requests = m_LoadRequests[*file];
    requests.push_back(std::move(request));
    // A running routine serves the whole queue and erases it at the end, so a size of 1 means that
    // none runs for this file. A second one would answer the same requests again.
    if (requests.size() == 1) StartRoutine(OnLoadAsset(*file));
}

std::optional<std::string> ResourceManager::GetRealAssetPath(std::string_view abName) const {
    // This name needs no list, so it can be resolved before any manifest has been loaded.
    if (abName == AppConst::AssetDir) return std::string(abName);
    std::string name = engine::ToLower(abName);
    if (!name.ends_with(BundleNames::fileEnd)) name.append(BundleNames::fileEnd);
    // A name with a slash is taken as the full path and isn't checked against the manifest; an
    // unknown one shows only when it fails to open.
    if (name.find('/') != std::string::npos) return name;
    const auto known =
        std::ranges::find_if(m_AllManifest, [&](const std::string& path) { return IsFileOf(path, name); });
    if (known != m_AllManifest.end()) return *known;
    engine::LogError("GetRealAssetPath Error:>>{0}", name);
    return std::nullopt;
}

// More requests may come while it waits or calls back; a failed bundle leaves them all without an answer.
engine::Routine ResourceManager::OnLoadAsset(std::string abName) {
    // Hold comes first, as it fills the list that OnLoadAssetBundle opens. Its counts also keep
    // those bundles from being closed by another's unload during the wait.
    Hold(abName);
    co_await OnLoadAssetBundle(abName);
    const AssetBundleInfo* info = GetLoadedAssetBundle(abName);
    if (!info) {
        engine::LogError("OnLoadAsset--->>>{0}", abName);
    } else {
        const std::shared_ptr<engine::AssetBundle> bundle = info->Bundle();
        // The size and the element are read anew each round and the request is copied, because new
        // requests may grow the vector during a wait or a callback.
        for (size_t i = 0; i < m_LoadRequests[abName].size(); ++i) {
            const LoadAssetRequest request = m_LoadRequests[abName][i];
            std::vector<std::shared_ptr<engine::Asset>> loaded;
            for (const std::string& name : request.assetNames) {
                const engine::AssetRequestPtr asset = co_await bundle->LoadAsync(name, request.assetType);
                loaded.push_back(asset->Result<engine::Asset>());
            }
            AssetBundleInfo& used = m_LoadedAssetBundles[abName];
            // Counted before the callback, which may itself call UnloadAssetBundle, and that needs
            // a user to take off. The queue still exists then, so the bundle stays open for the
            // rest of the loop.
            ++used.m_ReferencedCount;
            ++used.users;
            engine::CallGuarded(abName, [&] { request.func(loaded); });
        }
    }
    // The queue has to go first, since ReleaseUnused leaves a bundle with a queue alone. After a
    // failure, or when the callbacks have unloaded everything, there are no users and the counts
    // from Hold are undone here.
    m_LoadRequests.erase(abName);
    ReleaseUnused(abName, false);
}

// --- Bundles

// Counts the bundle in for everything that it needs.
void ResourceManager::Hold(const std::string& abName) {
    // An entry stays until UnloadDependencies takes it out, so a bundle counts once for each one
    // it needs, however many assets are loaded from it.
    if (m_Dependencies.contains(abName)) return;
    Names& needed = m_Dependencies[abName];
    if (m_AssetBundleManifest) needed = m_AssetBundleManifest->GetAllDependencies(abName);
    for (const std::string& dependency : needed) ++m_LoadedAssetBundles[dependency].m_ReferencedCount;
}

// Opens it and what it needs, each once, whoever else waits for the same.
engine::Routine ResourceManager::OnLoadAssetBundle(std::string abName) {
    Names files = m_Dependencies[abName];
    files.push_back(abName);
    std::vector<engine::AssetRequestPtr> openings;
    for (const std::string& file : files) {
        engine::AssetRequestPtr& opening = m_LoadedAssetBundles[file].opening;
        if (!opening) opening = engine::AssetBundle::OpenAsync(m_BaseDownloadingURL + file);
        openings.push_back(opening);
    }
    // All openings are started before the first wait, so they run side by side. The vector shares
    // the requests, which keeps them alive even if an entry of the map goes meanwhile.
    for (const engine::AssetRequestPtr& opening : openings) {
        if (!opening->isDone) co_await opening;
    }
}

const AssetBundleInfo* ResourceManager::GetLoadedAssetBundle(const std::string& abName) const {
    const auto find = [this](const std::string& file) -> const AssetBundleInfo* {
        const auto known = m_LoadedAssetBundles.find(file);
        return known != m_LoadedAssetBundles.end() && known->second.Bundle() ? &known->second : nullptr;
    };
    const auto needed = m_Dependencies.find(abName);
    // One dependency that failed or is still opening makes the whole bundle count as not loaded.
    if (needed != m_Dependencies.end() && !std::ranges::all_of(needed->second, find)) return nullptr;
    return find(abName);
}

void ResourceManager::UnloadAssetBundle(const std::string& abName, bool isThorough) {
    const std::optional<std::string> file = GetRealAssetPath(abName);
    if (!file) return;
    engine::Log("{0} assetbundle(s) in memory before unloading {1}", m_LoadedAssetBundles.size(), *file);
    const auto known = m_LoadedAssetBundles.find(*file);
    // A bundle that is open only because others need it has no users, so an unload too many can't
    // take away their count.
    if (known != m_LoadedAssetBundles.end() && known->second.users > 0) {
        --known->second.users;
        --known->second.m_ReferencedCount;
        ReleaseUnused(*file, isThorough);
    }
    engine::Log("{0} assetbundle(s) in memory after unloading {1}", m_LoadedAssetBundles.size(), *file);
}

void ResourceManager::ReleaseUnused(const std::string& abName, bool isThorough) {
    if (m_LoadedAssetBundles[abName].users > 0 || m_LoadRequests.contains(abName)) return;
    // With one user and two other bundles that need it, the count is 3; the last unload leaves 2,
    // and it stays open. Its own dependencies are let go all the same, because Hold counted those
    // of the other two separately.
    UnloadAssetBundleInternal(abName, isThorough);
    UnloadDependencies(abName, isThorough);
}

void ResourceManager::UnloadAssetBundleInternal(const std::string& abName, bool isThorough) {
    const auto known = m_LoadedAssetBundles.find(abName);
    // A dependency may have a queue of its own that is being served before its first user is
    // counted, so a count of 0 isn't enough.
    if (known->second.m_ReferencedCount > 0 || m_LoadRequests.contains(abName)) return;
    // Taken before the erase, which drops the map's hold on it. It is null if the opening failed
    // or isn't done.
    const std::shared_ptr<engine::AssetBundle> bundle = known->second.Bundle();
    m_LoadedAssetBundles.erase(known);
    if (!bundle) return;
    bundle->Unload(isThorough);
    engine::Log("{0} has been unloaded successfully", abName);
}

void ResourceManager::UnloadDependencies(const std::string& abName, bool isThorough) {
    // Taking the node out keeps the list alive for the loop and lets the next Hold count afresh.
    const auto needed = m_Dependencies.extract(abName);
    if (!needed) return;
    for (const std::string& dependency : needed.mapped()) {
        --m_LoadedAssetBundles[dependency].m_ReferencedCount;
        UnloadAssetBundleInternal(dependency, isThorough);
    }
}

}  // namespace Velder

void BindResourceManager(engine::script::Binder& binder) {
    using T = Velder::ResourceManager;
    // Scripts may pass one asset name or a list, so both overloads are bound; isThorough is false
    // unless given.
    binder.Class<T>()
        .Methods<&T::Initialize>()
        .Methods<engine::script::Overload<const std::string&, const std::string&, T::ObjectsLoaded>(
                     &T::LoadPrefab),
                 engine::script::Overload<const std::string&, const T::Names&, T::ObjectsLoaded>(
                     &T::LoadPrefab)>()
        .Method<&T::UnloadAssetBundle>(false);
}
