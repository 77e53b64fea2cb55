#pragma once
// Owns the client's three bundle catalogues: that of the application's own content, that of the update
// folder, and the list that tells which bundles come as add-ons. It answers where a bundle's file lies, what
// it depends on, and whether it may be loaded yet. The names of downloaded add-ons are kept in a file that
// only ever grows. Bundles go by file names ("lua_<hash>.resource") unless an operation says otherwise. Main
// thread only.

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/callback.h"
#include "engine/scene/routine.h"
#include "resources/bundle_catalogue.h"

namespace engine {
class AssetBundle;
}

// Takes an error text, which is empty on success.
using InitResourceCallback = engine::Callback<void(const std::string&)>;

class BundleDirector {
  public:
    static constexpr std::string_view manifestBundle = "StreamingAssets";

    using NameSet = std::set<std::string, std::less<>>;

    static std::string GetLocalABFileInstantPath(std::string_view filePath);
    static std::string GetUpdatedABFileInstantPath(std::string_view filePath);
    static std::string GetLocalWWWFilePath(std::string_view assetPath);

    // Set-up
    engine::Routine initResources(InitResourceCallback successCall, InitResourceCallback failCall);
    engine::RoutineOf<bool> initLocalBundleGroup();
    engine::Routine initCheckBundleGroup(InitResourceCallback successCall, InitResourceCallback failCall);
    void initLocalBunldeGroup(const InitResourceCallback& successCall, const InitResourceCallback& failCall);
    void InitUpdateBundleGroup(const InitResourceCallback&, const InitResourceCallback&) {}

    // Where bundles are and what they hold
    std::string GetAssetBundleFullPath(std::string_view bundleName);  // empty when no catalogue knows it
    std::shared_ptr<engine::AssetBundle> GetInstantBundle(std::string_view bundleName);
    NameSet GetAllLuaBundleNames() const;
    NameSet GetAllShaderBundleNames() const;
    bool IsShaderBundle(std::string_view bundleName) const;
    std::optional<std::vector<std::string>> GetDirectDependencies(std::string_view bundleName) const;
    std::optional<std::vector<std::string>> GetAllDependencies(std::string_view bundleName) const;
    std::string MakeFileNameWithMD5(std::string_view bundleName) const;  // from the bundle name to its file's

    // Add-ons, by bundle name
    void initDownAddonPackages();
    bool IsDownAddonPackages(std::string_view bundleName);
    void AddDownAddonPackages(std::string_view bundleName);
    bool IsFileAvailable(std::string_view bundleName);

    // First run: "version.txt" and the script bundles are copied to the writable data folder.
    void CheckExtractResource(InitResourceCallback successCall, InitResourceCallback failCall);
    engine::Routine OnExtractResource(InitResourceCallback successCall, InitResourceCallback failCall);
    // Fetches a version's catalogue and every bundle in it that the device lacks.
    void UpdateResources(std::string_view resourceBaseUrl, std::string_view version,
                         InitResourceCallback successCall, InitResourceCallback failCall);
    engine::Routine OnUpdateResource(std::string resourceBaseUrl, std::string version,
                                     InitResourceCallback successCall, InitResourceCallback failCall);
    static void OnResourceInited(const InitResourceCallback& successCall, const InitResourceCallback&) {
        successCall({});
    }

    const BundleFileGroup* LocalBundleGroup() const { return localBundleGroup.get(); }
    const BundleFileGroup* UpdatedBundleGroup() const { return updatedBundleGroup.get(); }
    const BundleFileGroup* CheckBundleGroup() const { return checkBundleGroup.get(); }

  private:
    std::optional<NameSet> isDownAddonPackages;
    std::vector<std::string> m_newAddons;
    std::string m_downAddonTxtPath;
    std::unique_ptr<BundleFileGroup> localBundleGroup, updatedBundleGroup, checkBundleGroup;
};
