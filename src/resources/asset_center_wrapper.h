#pragma once
// Assets and pooled instances by plain numbers, for the scripts: whoever asks gets a handle, later the object, and gives the
// handle back when it isn't needed any more. What the object is depends on the handle: positive ones are assets, of which
// only templates are told, negative ones instances out of the General pool; 0 is none. Only the facade's own start-up adds
// it. Main thread only.

#include <deque>
#include <map>
#include <string>

#include "engine/script/handles.h"
#include "facade/base.h"
#include "resources/asset_center.h"

class PoolInsRef;

// Takes the handle and the object, which is null when it can't be had.
using AssetLoadedCallback = engine::Callback<void(int, engine::Object*)>;

class AssetCenterWrapper : public Velder::View {
    TARN_TYPE(AssetCenterWrapper, View, "AssetCenterWrapper")
  public:
    // The callback may run before the handle is returned.
    int QueryAssetToHandleCS(bool fromPool, const std::string& assetPath, AssetLoadedCallback cb);
    // For scripts: calls func(obj, object).
    int QueryAssetToHandle(bool fromPool, const std::string& assetPath, const engine::script::Table& obj,
                           const engine::script::Function& func);
    bool ReleaseAssetHandle(int handle);  // always false
    static bool isPoolHandle(int handle) { return handle < 0; }
    static void ClearPool();  // the instances go back; their handles stay

  private:
    struct AssetInUse {
        PoolRef<AssetRef> ref;
        bool isAsking = true, isReleased = false;  // while it is still being asked for
    };
    int queryHandle(bool fromPool);  // 0 once all numbers have been used
    void recycleHandle(int handle);
    void QueryAsset(int handle, const std::string& assetPath, const AssetLoadedCallback& cb);
    bool ReleaseAsset(int handle);
    bool ReleaseInstance(int handle);

    std::map<int, AssetInUse> assetsInUse;
    std::map<int, PoolRef<PoolInsRef>> poolResInUse;
    std::deque<int> unusedHandles, unusedPoolHandles;          // given back, the oldest first
    int currentHandleBorder = 0, currentPoolHandleBorder = 0;  // the last new ones
};
