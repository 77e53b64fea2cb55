#pragma once
// The front door of the bundle centre for code that wants one asset by its path and a call when it is there.
// There is one record for each path; everybody who asks gets a holder, and when the last one lets go, the
// bundle may be unloaded:
//     const PoolRef<AssetRef> holder = AssetCenter::Instance()->QueryAsset(path, {this, &Window::OnLoaded});
//     ...
//     if (holder) holder->Release();
// An asset that is there already calls back before QueryAsset returns. Only the facade's own start-up adds
// the centre; most of the client loads through AssetFileLoader. Main thread only.

#include <memory>
#include <string>
#include <vector>

#include "core/pool.h"
#include "core/singleton.h"
#include "engine/base/callback.h"
#include "engine/base/ordered_map.h"

class Asset;
class AssetCenter;
class EnvVar;
class VoskBundleCenter;

// Takes the loaded asset, or none when it can't be had.
using LoadSsetCallback = engine::Callback<void(const std::shared_ptr<engine::Asset>&)>;

class AssetRef : public RenewObject {
  public:
    void Release();
    bool Loaded() const;

    LoadSsetCallback callback;
    bool jobDone = false;  // it was called, or isn't wanted any more
    Asset* target = nullptr;
    bool async = true;

    void Reset() override;
    void OnDelete() override { Reset(); }
};

class Asset : public RenewObject {
  public:
    PoolRef<AssetRef> AddRef(LoadSsetCallback callback, bool async);
    void ReleaseRef(AssetRef* ref);
    // Gives it to all who wait, also to those who come while it does. The count of holders that it met.
    int OnLoad(const std::shared_ptr<engine::Asset>& obj);
    void Release();

    bool IsSceneAsset() const;  // the level loader opens scenes: nobody gets an object
    bool Loaded() const;
    int RefCount() const { return static_cast<int>(references.size()); }

    AssetCenter* center = nullptr;
    bool sceneLoaded = false;
    std::string assetName;
    std::shared_ptr<engine::Asset> loadedObj;

    void Reset() override;
    void OnDelete() override { Reset(); }

  private:
    void Deliver(AssetRef& ref);

    std::vector<AssetRef*> references;  // in the order of their coming
};

class AssetCenter : public VoskSingleton<AssetCenter> {
    TARN_TYPE(AssetCenter, VoskSingleton, "AssetCenter")
  public:
    PoolRef<AssetRef> QueryAsset(const std::string& path, LoadSsetCallback callback);
    // Loads before it returns; the holder's Loaded tells whether that went well.
    PoolRef<AssetRef> QueryAssetImmediate(const std::string& path);
    Asset* GetAsset(const std::string& path);

    int ActiveAssetNumber() const;
    int TotalAssetNumber() const { return static_cast<int>(activeAssetMap.Size()); }

    // For the records
    void RegAssetLoadingTask(const std::string& path, bool async);
    void QueryAssetAsync(const std::string& path);
    void QueryAssetSync(const std::string& path);
    void ReleaseAsset(const std::string& path);

    // From the bundle centre
    void LoadAssetSuccess(const std::string& path, const std::shared_ptr<engine::Asset>& obj);
    void LoadAssetImmediateSuccess(const std::string& path, const std::shared_ptr<engine::Asset>& obj);

    // Higher ones load first. The tuning values name the beginnings of paths that come before or after
    // others.
    static int PriorityOf(std::string_view path, const EnvVar& tuning);

    void Destroyed() override;

  private:
    VoskBundleCenter* Bundles();  // which hands over what it has loaded for us from then on

    engine::OrderedMap<std::string, Asset*> activeAssetMap;  // a record stays when its asset goes
};
