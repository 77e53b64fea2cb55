#pragma once
// A catalogue of the bundles of one build. The client makes one from the manifest of its own content and one
// from that of the update folder, and reads a third from "bundlefiles.txt", which the packer writes. Bundles
// go by two names: the bundle name, and the name of its file, which ends in the bundle's hash. Main thread
// only.

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/asset/asset_bundle_manifest.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/routine.h"

struct BundleFileInfo {
    std::string name;
    std::string md5;  // the bundle's hash
    bool isLua = false;
    bool isShader = false;
    bool isInAddonPackage = false;  // comes as a later download to a small install package
    std::string originalName;       // what it was built from
    int64_t fileSize = 0;

    std::string MakeFileNameWithMD5() const;
    std::string MakeFileNameWithMD5NoExt() const;

    static void Describe(engine::TypeBuilder<BundleFileInfo>& type);
};

class BundleFileGroup {
  public:
    static void Describe(engine::TypeBuilder<BundleFileGroup>& type);

    // For whoever builds bundles. The marks go to the bundle called `file` in lower case and answer false
    // when there is none.
    bool AddMD5(std::string_view file, std::string_view md5);
    bool MarkLuaBundle(std::string_view file);
    bool MarkShaderBundle(std::string_view file);
    bool MarkSize(std::string_view file, int64_t size);
    bool MarkOriginalName(std::string_view file, std::string_view originalName);
    bool MarkInAddonPackage(std::string_view file);

    // As text. None for a text that is no catalogue, names a bundle twice, or has a name that leads out of
    // the bundles' folder. The same goes for the names in a manifest.
    static std::unique_ptr<BundleFileGroup> FromString(std::string_view content);
    static std::unique_ptr<BundleFileGroup> FromFile(std::string_view fileName);
    bool BuildMap();  // from infoArray; false when that isn't sound
    void ToFile(std::string_view fileName);
    void ToFileByArray(std::string_view fileName);
    std::vector<BundleFileInfo>& RetrieveArray();

    // From the manifest `maniName` in the bundle file at `path`, which then serves all catalogues. The second
    // form goes on over several frames.
    bool LoadManifest(std::string_view path, std::string_view maniName);
    engine::RoutineOf<bool> AsnycLoadManifest(std::string path, std::string maniName);
    void MakeInfoByManifest();
    engine::Routine AsyncMakeInfoByManifest();

    // By bundle name
    const BundleFileInfo* FindFile(std::string_view fileName) const;
    bool IsInAddonPackage(std::string_view fullBundleName) const;
    std::string MakeFileNameWithMD5(
        std::string_view bundleName) const;  // itself when there is no such bundle
    int ListSize() const { return static_cast<int>(bundleMD5.Size()); }

    // By file name
    bool ContainsBundleWithMD5(std::string_view fullBundleName) const;
    bool IsShaderBundle(std::string_view fullBundleName) const;  // known only to catalogues from a manifest
    std::vector<std::string> GetLuaBundleNamesWithMD5() const;
    std::vector<std::string> GetShaderBundleNameWithMD5() const;
    std::vector<std::string> ReportAllFullNames() const;
    // None while no manifest is loaded.
    std::optional<std::vector<std::string>> GetDirectDependencies(std::string_view bundleName) const;
    std::optional<std::vector<std::string>> GetAllDependencies(std::string_view bundleName) const;

    engine::OrderedMap<std::string, BundleFileInfo> bundleMD5;              // by bundle name
    std::optional<engine::HashMap<std::string, std::string>> fullNameInfo;  // file name to bundle name
    std::set<std::string, std::less<>> fullNames;                           // file names
    std::vector<BundleFileInfo> infoArray;  // filled only while a text is read or written
    static inline std::shared_ptr<engine::AssetBundleManifest>
        manifest;  // the latest that any catalogue loaded

  private:
    BundleFileInfo* Marked(std::string_view file);
    void AddFromManifest(const engine::AssetBundleManifest::Bundle& bundle);
    void MarkKinds();
};
