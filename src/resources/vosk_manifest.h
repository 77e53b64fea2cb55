#pragma once
// A small copy of the engine's list of bundles, which can be stored as bytes: each bundle is named once, and whatever
// depends on it refers to its number. When an update renames bundles, since the hash is a part of the name, it can take
// over the new names. What it is asked about a bundle that it doesn't have it answers with std::out_of_range.

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/asset/asset_bundle_manifest.h"

class VoskManifest {
  public:
    using Names = std::vector<std::string>;
    static void Describe(engine::TypeBuilder<VoskManifest>& type);

    VoskManifest() = default;
    explicit VoskManifest(const engine::AssetBundleManifest& manifest);
    // A file or bytes that can't be read are an exception; what holds something else gives none.
    static std::optional<VoskManifest> CreateManifest(std::string_view path);
    static std::optional<VoskManifest> CreateManifest(std::span<const uint8_t> bytes);
    std::vector<uint8_t> GetBytes() const;

    const Names& GetAllAssetBundles() const { return abList; }
    Names GetAllAssetBundlesWithVariant() const { return NamesOf(variantlist); }
    Names GetAllDependencies(std::string_view name) const;
    Names GetDirectDependencies(std::string_view name) const;
    engine::Hash128 GetAssetBundleHash(std::string_view name) const;
    std::optional<std::string> GetNameFromMd5(std::string_view md5) const;  // the first that begins with it

    // Takes over the new names and hashes of the changed bundles, which `chnage_dirs` has as its keys: their names without
    // hashes. The result has the new hash of each, as it stands in the file's name.
    using ByKey = engine::OrderedMap<std::string, std::string>;
    ByKey ModifyManifest(const VoskManifest& newManifest, const ByKey& chnage_dirs);

  private:
    using Numbers = std::vector<int32_t>;
    bool Init();  // the look-up from the list; false when the parts don't go together
    size_t NumberOf(std::string_view name) const;
    Names NamesOf(const Numbers& numbers) const;

    Names abList;                                          // by number, as what follows
    engine::HashMap<std::string, size_t> allAssetBundles;  // and back
    std::vector<Numbers> allDdependencies, directDependencies;
    Names hashlist;
    Numbers variantlist;
};
