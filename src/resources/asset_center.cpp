/*
 * Keeps one record for each path and hands the loaded asset to everybody who asked for it. A query
 * finds or makes the record and adds a holder; the record then delivers at once or has the centre
 * ask the bundle centre, whose answer comes back through OnLoad. When the last holder goes, the
 * record drops its object and tells the bundle centre, but stays in the map for the next query.
 * Holders are pooled, so the same address can later be another use of it.
 */
#include "resources/asset_center.h"

#include <algorithm>

#include "core/game_const.h"
#include "core/log.h"
#include "data/game_data.h"
#include "engine/base/guard.h"
#include "engine/base/time.h"
#include "resources/vosk_bundle_center.h"

// --- Holders

void AssetRef::Reset() {
    callback = {};
    jobDone = false;
    target = nullptr;
    async = true;
}

bool AssetRef::Loaded() const {
    return target && target->Loaded();
}

void AssetRef::Release() {
    if (!target) {
        LogMgr::ErrorParam(LogMgr::Resource, "AssetRef doesnt exist in Hashset");
        return;
    }
    target->ReleaseRef(this);
    jobDone = true;
}

// --- Records

void Asset::Reset() {
    center = nullptr;
    sceneLoaded = false;
    assetName.clear();
    loadedObj = nullptr;
    references.clear();
}

bool Asset::IsSceneAsset() const {
    return assetName.ends_with(GameConst::sceneFileExt);
}

bool Asset::Loaded() const {
    return IsSceneAsset() ? sceneLoaded : static_cast<bool>(engine::Ref(loadedObj.get()));
}

PoolRef<AssetRef> Asset::AddRef(LoadSsetCallback callback, bool async) {
    const PoolRef<AssetRef> ref = Vosk::ObjectPool<AssetRef>::Instance()->New();
    ref->target = this;
    ref->callback = std::move(callback);
    ref->async = async;
    // Listed before the loading starts, because an answer that comes within that call finds its
    // holders only through this list.
    references.push_back(ref.Get());
    if (!Loaded()) {
        // Each holder that comes before the asset is there asks again, so an immediate query
        // doesn't have to wait for an earlier asynchronous one.
        center->RegAssetLoadingTask(assetName, async);
    } else if (!ref->jobDone) {
        Deliver(*ref.Get());
    }
    return ref;  // none when the callback has released it
}

// Whoever is called may release the holder, and its next use may be another asset's.
void Asset::Deliver(AssetRef& ref) {
    // Set before the call, so that an OnLoad or a pass nested in the callback doesn't deliver to
    // this holder twice.
    ref.jobDone = true;
    const LoadSsetCallback callback = std::exchange(ref.callback, {});
    // A copy, because a callback that releases the last holder makes Release clear loadedObj while
    // the callback still uses its argument.
    const std::shared_ptr<engine::Asset> loaded = loadedObj;
    if (callback) engine::CallGuarded("A callback of a loaded asset", [&] { callback(loaded); });
}

int Asset::OnLoad(const std::shared_ptr<engine::Asset>& obj) {
    if (references.empty()) return 0;  // all have let go meanwhile, so nobody would release it
    if (IsSceneAsset()) {
        sceneLoaded = VoskBundleCenter::Instance()->IsSceneOpen(assetName);
    } else {
        loadedObj = obj;
    }
    std::vector<std::pair<AssetRef*, uint32_t>> done;  // with the generation of its use
    // Callbacks can add and release holders, so each pass works on a copy of the list and the
    // passes go on until one meets nobody new. With two holders waiting, of which the first asks
    // for the same path again, the passes meet 2, 1 and 0 holders, and the result is 3.
    for (;;) {
        std::vector<PoolRef<AssetRef>> pending;
        for (AssetRef* ref : references) {
            // The address alone won't do: a holder released and taken again from the pool during a
            // callback has the same one, but another generation.
            const std::pair use(ref, ref->Generation());
            if (std::find(done.begin(), done.end(), use) != done.end()) continue;
            done.push_back(use);
            pending.emplace_back(ref);
        }
        if (pending.empty()) return static_cast<int>(done.size());
        for (const PoolRef<AssetRef>& ref : pending) {
            // An earlier callback may have released this one, or AddRef may have served it
            // already.
            if (ref && !ref->jobDone) Deliver(*ref.Get());
        }
    }
}

void Asset::ReleaseRef(AssetRef* ref) {
    if (!ref) {
        LogMgr::ErrorParam(LogMgr::Resource, "AssetRef is null");
        return;
    }
    const auto known = std::find(references.begin(), references.end(), ref);
    if (known == references.end()) {
        LogMgr::ErrorParam(LogMgr::Resource, "AssetRef doesnt exist in Hashset");
        return;
    }
    // Out of the list before it goes back to the pool, so that the list never points to a holder
    // that is free for another use.
    references.erase(known);
    if (Vosk::ObjectPool<AssetRef>::IsInstanceExist()) Vosk::ObjectPool<AssetRef>::Instance()->Delete(ref);
    if (references.empty()) Release();
}

void Asset::Release() {
    sceneLoaded = false;
    loadedObj = nullptr;
    if (center) {
        center->ReleaseAsset(assetName);
    } else {
        Vosk::ObjectPool<Asset>::Instance()->Delete(this);  // it has outlived the centre
    }
}

// --- The centre

VoskBundleCenter* AssetCenter::Bundles() {
    VoskBundleCenter* bundles = VoskBundleCenter::Instance();
    bundles->LoadAssetSuccess = {this, &AssetCenter::LoadAssetSuccess};
    bundles->LoadAssetImmediateSuccess = {this, &AssetCenter::LoadAssetImmediateSuccess};
    return bundles;
}

// Holders may outlive it: their records learn that there is no centre any more.
void AssetCenter::Destroyed() {
    for (const auto& [path, asset] : activeAssetMap) {
        // A record without holders is deleted here, as nobody is left to do it. The others see the
        // null centre in Release and delete themselves with their last holder.
        asset->center = nullptr;
        if (asset->RefCount() == 0) Vosk::ObjectPool<Asset>::Instance()->Delete(asset);
    }
    activeAssetMap.Clear();
    VoskSingleton::Destroyed();
}

PoolRef<AssetRef> AssetCenter::QueryAsset(const std::string& path, LoadSsetCallback callback) {
    return GetAsset(path)->AddRef(std::move(callback), true);
}

PoolRef<AssetRef> AssetCenter::QueryAssetImmediate(const std::string& path) {
    return GetAsset(path)->AddRef({}, false);
}

Asset* AssetCenter::GetAsset(const std::string& path) {
    if (Asset* const* known = activeAssetMap.Find(path)) return *known;
    Asset* asset = Vosk::ObjectPool<Asset>::Instance()->New();
    // AddRef calls through this without a check, so it must be set before the record is handed
    // out.
    asset->center = this;
    asset->assetName = path;
    activeAssetMap.Add(path, asset);
    return asset;
}

void AssetCenter::RegAssetLoadingTask(const std::string& path, bool async) {
    LogMgr::LogParam(LogMgr::Resource, "RegAssetLoadingTask:{0} {1}", path, "");
    if (async) {
        QueryAssetAsync(path);
    } else {
        QueryAssetSync(path);
    }
}

// With most {"a/", "b/"} and least {"c/", "d/"}, "a/x" gets 2, "b/x" 1, "d/x" -1 and "c/x" -2; a
// path that matches nothing gets 2 - 2 = 0. The first entry of either list is thus the extreme
// one, and a match in the first list wins over one in the second.
int AssetCenter::PriorityOf(std::string_view path, const EnvVar& tuning) {
    const auto placeIn = [&](const std::vector<std::string>& beginnings) {
        const auto match = std::find_if(beginnings.begin(), beginnings.end(),
                                        [&](const std::string& begin) { return path.starts_with(begin); });
        return static_cast<int>(match - beginnings.begin());
    };
    const auto& [most, least] = std::tie(tuning.AssetPriorityMost, tuning.AssetPriorityLeast);
    const int first = static_cast<int>(most.size()) - placeIn(most);  // 0 when none matches
    return first != 0 ? first : placeIn(least) - static_cast<int>(least.size());
}

void AssetCenter::QueryAssetAsync(const std::string& path) {
    LogMgr::LogParam(LogMgr::Resource, "QueryAssetAsync:{0}", path);
    const VoskStaticDataCenter* data = game::Data();
    const int priority = data && data->envVar ? PriorityOf(path, *data->envVar) : 0;
    Bundles()->QueryBundleForAsset(path, true, priority);
}

void AssetCenter::QueryAssetSync(const std::string& path) {
    Bundles()->QueryImmediateAsset(path);
}

void AssetCenter::ReleaseAsset(const std::string& path) {
    if (VoskBundleCenter::IsInstanceExist()) VoskBundleCenter::Instance()->ReleaseAsset(path);
}

void AssetCenter::LoadAssetSuccess(const std::string& path, const std::shared_ptr<engine::Asset>& obj) {
    constexpr double milliseconds = 1000;
    const double begin = engine::Time::RealNow();
    Asset* const* asset = activeAssetMap.Find(path);
    const int count = asset ? (*asset)->OnLoad(obj) : 0;
    // Includes the time of all callbacks that OnLoad ran. A path without a record is reported too,
    // with a count of 0.
    const double cost = (engine::Time::RealNow() - begin) * milliseconds;
    VoskBundleCenter::Instance()->onAssetDelivered(path, cost, count);
}

void AssetCenter::LoadAssetImmediateSuccess(const std::string& path,
                                            const std::shared_ptr<engine::Asset>& obj) {
    if (Asset* const* asset = activeAssetMap.Find(path)) {
        (*asset)->OnLoad(obj);
    } else {
        // GetAsset makes the record before an immediate load begins and only Destroyed clears the
        // map, so a path from this centre is normally found.
        LogMgr::ErrorParam(LogMgr::Resource, "LoadAssetImmediateSuccess failed, no asset found:{0}", path);
    }
}

int AssetCenter::ActiveAssetNumber() const {
    return static_cast<int>(std::count_if(activeAssetMap.begin(), activeAssetMap.end(),
                                          [](const auto& entry) { return entry.second->Loaded(); }));
}
