#pragma once
// Loads templates out of bundles for the scripts of the command framework. It knows the bundles by the manifest alone and
// keeps its own books, apart from the bundle centre's. A bundle stays open, with all that it needs, until it was unloaded as
// often as something was loaded from it. Main thread only.

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/asset/asset_bundle.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/base/callback.h"
#include "facade/base.h"

struct AssetBundleInfo {
    engine::AssetRequestPtr opening;  // done at once, or some frames later
    int m_ReferencedCount = 0;        // its own users and the bundles in use that need it
    int users = 0;

    std::shared_ptr<engine::AssetBundle> Bundle() const {
        return opening ? opening->Result<engine::AssetBundle>() : nullptr;
    }
};

namespace Velder {

class ResourceManager : public Manager {
    TARN_TYPE(ResourceManager, Manager, "Velder.ResourceManager")
  public:
    using Names = std::vector<std::string>;
    // In the order of the names; none in the place of what the bundle lacks. It isn't called when there is no such bundle.
    using ObjectsLoaded = engine::Callback<void(const std::vector<std::shared_ptr<engine::Asset>>&)>;

    // First of all. `initOK` also hears when the bundle has no manifest.
    void Initialize(const std::string& manifestName, engine::Callback<void()> initOK);
    void LoadPrefab(const std::string& abName, const std::string& assetName, ObjectsLoaded func) {
        LoadPrefab(abName, Names{assetName}, std::move(func));
    }
    void LoadPrefab(const std::string& abName, const Names& assetNames, ObjectsLoaded func);
    // `isThorough`: with what was taken from it.
    void UnloadAssetBundle(const std::string& abName, bool isThorough = false);

    // The file of a bundle by its name, or by the last part of a name with "/". None for an unknown one.
    std::optional<std::string> GetRealAssetPath(std::string_view abName) const;
    // None unless it is open with everything that it needs. Goes by the file's name.
    const AssetBundleInfo* GetLoadedAssetBundle(const std::string& abName) const;

  private:
    struct LoadAssetRequest {
        const engine::TypeInfo& assetType;
        Names assetNames;
        ObjectsLoaded func;
    };
    void LoadAsset(const std::string& abName, LoadAssetRequest request);
    engine::Routine OnLoadAsset(std::string abName);
    engine::Routine OnLoadAssetBundle(std::string abName);
    void Hold(const std::string& abName);
    void ReleaseUnused(const std::string& abName, bool isThorough);
    void UnloadAssetBundleInternal(const std::string& abName, bool isThorough);
    void UnloadDependencies(const std::string& abName, bool isThorough);

    std::string m_BaseDownloadingURL;
    Names m_AllManifest;
    std::shared_ptr<engine::AssetBundleManifest> m_AssetBundleManifest;
    std::map<std::string, Names> m_Dependencies;  // of the bundles in use
    std::map<std::string, AssetBundleInfo> m_LoadedAssetBundles;
    std::map<std::string, std::vector<LoadAssetRequest>> m_LoadRequests;  // of those being served
};

}  // namespace Velder
