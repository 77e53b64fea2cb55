/*
 * Gives out numbers for assets and pooled instances and keeps what stands behind them in two maps.
 * A query takes a number, enters it in its map and starts the load, whose callback gets the number
 * along with the object. The sign of a number leads its release to the right map, where the entry
 * goes and the number becomes free for a later query. A handle must therefore not be used after
 * its release: it may already stand for something else.
 */
#include "resources/asset_center_wrapper.h"

#include <limits>

#include "core/log.h"
#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "facade/manager_names.h"
#include "resources/pool_center.h"

int AssetCenterWrapper::QueryAssetToHandle(bool fromPool, const std::string& assetPath,
                                           const engine::script::Table& obj,
                                           const engine::script::Function& func) {
    if (!func) {
        LogMgr::ErrorParam(LogMgr::Resource, "QueryAssetToHandle fail, no function could be called");
        return 0;
    }
    // The table and the function are captured by value, as the load may end long after this call.
    return QueryAssetToHandleCS(fromPool, assetPath,
                                [=](int, engine::Object* object) { func.Call(obj, object); });
}

int AssetCenterWrapper::QueryAssetToHandleCS(bool fromPool, const std::string& assetPath,
                                             AssetLoadedCallback cb) {
    const int handle = queryHandle(fromPool);
    // The callback isn't called in this case; the 0 is the only answer.
    if (handle == 0) {
        LogMgr::ErrorParam(LogMgr::Resource, "No handle is left for {0}", assetPath);
    } else if (fromPool) {
        PoolInsRef* const instance = PoolCenter::CreateEmptyRef();
        // Entered before StartLoad, so that a callback that runs at once can already release its
        // handle.
        poolResInUse[handle] = instance;
        instance->StartLoad(assetPath, [=](PoolInsRef*, engine::Transform* transform) {
            cb(handle, transform ? transform->Owner() : nullptr);
        });
    } else {
        QueryAsset(handle, assetPath, cb);
    }
    return handle;
}

// What is there already calls back at once, so the handle must be known before. If it is released then, that waits for the
// asset's own holder.
void AssetCenterWrapper::QueryAsset(int handle, const std::string& assetPath, const AssetLoadedCallback& cb) {
    assetsInUse[handle] = {};
    const auto ref =
        AssetCenter::Instance()->QueryAsset(assetPath, [=](const std::shared_ptr<engine::Asset>& asset) {
            cb(handle, engine::As<engine::Template>(asset.get()));
        });
    // The entry is still there even if the callback released the handle: while isAsking is set,
    // ReleaseAsset only notes the wish and neither erases the entry nor frees the number.
    AssetInUse& asset = assetsInUse[handle];
    asset.ref = ref;
    asset.isAsking = false;
    // The mark has to be cleared first, or ReleaseAsset would take this for a second release and
    // refuse it.
    if (std::exchange(asset.isReleased, false)) ReleaseAssetHandle(handle);
}

bool AssetCenterWrapper::ReleaseAssetHandle(int handle) {
    if (!(isPoolHandle(handle) ? ReleaseInstance(handle) : ReleaseAsset(handle)))
        LogMgr::ErrorParam(LogMgr::Resource, "ReleaseAssetHandle failed, handle not found");
    return false;
}

bool AssetCenterWrapper::ReleaseAsset(int handle) {
    const auto known = assetsInUse.find(handle);
    if (known == assetsInUse.end() || known->second.isReleased) return false;
    if (known->second.isAsking) return known->second.isReleased = true;
    // Copied out, since erasing the entry destroys its own. The map and the number are settled
    // before the holder is released, so whatever that sets off finds the handle gone.
    const PoolRef<AssetRef> ref = known->second.ref;
    assetsInUse.erase(known);
    recycleHandle(handle);
    if (ref) ref->Release();
    return true;
}

bool AssetCenterWrapper::ReleaseInstance(int handle) {
    const auto known = poolResInUse.find(handle);
    if (known == poolResInUse.end()) return false;
    const PoolRef<PoolInsRef> instance = known->second;
    poolResInUse.erase(known);
    recycleHandle(handle);
    if (instance) instance->Release();
    return true;
}

int AssetCenterWrapper::queryHandle(bool fromPool) {
    using Limits = std::numeric_limits<int>;
    int& border = fromPool ? currentPoolHandleBorder : currentHandleBorder;
    std::deque<int>& unused = fromPool ? unusedPoolHandles : unusedHandles;
    if (border == (fromPool ? Limits::min() : Limits::max())) return 0;
    // Numbers given back are used first, the oldest before the others. New ones count away from 0:
    // assets get 1, 2, 3 and instances -1, -2, -3. If 1 is released while the border is 3, the
    // next asset gets 1 and the border stays.
    if (unused.empty()) return border += fromPool ? -1 : 1;
    const int handle = unused.front();
    unused.pop_front();
    return handle;
}

void AssetCenterWrapper::recycleHandle(int handle) {
    (isPoolHandle(handle) ? unusedPoolHandles : unusedHandles).push_back(handle);
}

void AssetCenterWrapper::ClearPool() {
    AppFacade* facade = AppFacade::Instance();
    if (auto* pools = facade->GetManager<PoolCenter>(Vosk::ManagerName::PoolCenter))
        pools->QueryGroup(PoolCenter::Group::General)->DespawnAll();
}

void BindAssetCenterWrapper(engine::script::Binder& binder) {
    using T = AssetCenterWrapper;
    binder.Class<T>()
        .Methods<&T::QueryAssetToHandle>()
        .TakesNil()
        .Methods<&T::ReleaseAssetHandle, &T::isPoolHandle, &T::ClearPool>();
}
