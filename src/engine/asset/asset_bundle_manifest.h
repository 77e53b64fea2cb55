#pragma once
// The list of all bundles of one build, with their hashes and what they depend on. It lies under the name
// "AssetBundleManifest" in the bundle "StreamingAssets" and outlives that bundle. Bundles go by their file
// names.

#include <optional>

#include "engine/base/ordered_map.h"
#include "engine/reflect/object.h"

namespace engine {

struct Hash128 {
    uint64_t high = 0, low = 0;

    std::string Text() const;  // 32 lower-case hexadecimal digits
    static std::optional<Hash128> Parse(std::string_view text);
    friend bool operator==(const Hash128&, const Hash128&) = default;
    static void Describe(TypeBuilder<Hash128>& type);
};

class AssetBundleManifest : public Asset {
    TARN_TYPE(AssetBundleManifest, Asset, "AssetBundleManifest")
  public:
    static void Describe(TypeBuilder<AssetBundleManifest>& type);

    struct Bundle {
        std::string name;
        Hash128 hash;
        std::vector<int32_t> dependencies;  // their places in the list
        bool hasVariant = false;
        static void Describe(TypeBuilder<Bundle>& type);
    };
    std::vector<Bundle> bundles;

    std::vector<std::string> GetAllAssetBundles() const;
    std::vector<std::string> GetAllAssetBundlesWithVariant() const;
    // Empty for an unknown bundle. With the indirect ones, each comes before those that need it.
    std::vector<std::string> GetDirectDependencies(std::string_view bundle) const;
    std::vector<std::string> GetAllDependencies(std::string_view bundle) const;
    Hash128 GetAssetBundleHash(std::string_view bundle) const;  // zero for an unknown one

    void FieldsLoaded() override;

  private:
    const Bundle* Find(std::string_view name) const;

    HashMap<std::string, size_t> places_;
};

}  // namespace engine
