/*
 * Answers questions about the bundles of a build from one list, in which bundles point to each
 * other by index. FieldsLoaded has to run after the list is filled and before a lookup by name: it
 * maps names to places and drops dependencies that point outside the list. Queries by name go
 * through Find and then follow the indices without checking them again, so a change to the list
 * needs another FieldsLoaded.
 */
#include "engine/asset/asset_bundle_manifest.h"

#include <algorithm>
#include <charconv>

namespace engine {

void Hash128::Describe(TypeBuilder<Hash128>& type) {
    type.Name("Hash128").Fields<&Hash128::high, &Hash128::low>();
}

std::string Hash128::Text() const {
    std::string text(32, '0');
    for (int i = 0; i < 32; ++i) {
        // The highest digit comes first: digit 0 takes bits 63 to 60 of high, digit 15 bits 3 to
        // 0, and digit 16 starts again at the top of low.
        text[i] = "0123456789abcdef"[(i < 16 ? high : low) >> (60 - i % 16 * 4) & 15];
    }
    return text;
}

std::optional<Hash128> Hash128::Parse(std::string_view text) {
    Hash128 hash;
    if (text.size() != 32) return std::nullopt;
    const char* middle = text.data() + 16;
    const auto high = std::from_chars(text.data(), middle, hash.high, 16);
    const auto low = std::from_chars(middle, middle + 16, hash.low, 16);
    // from_chars stops at the first character that isn't a hexadecimal digit, so each half must
    // have been read to its end. 16 digits can't overflow 64 bits.
    if (high.ptr != middle || low.ptr != middle + 16) return std::nullopt;
    return hash;
}

void AssetBundleManifest::Bundle::Describe(TypeBuilder<Bundle>& type) {
    type.Name("AssetBundleManifest.Bundle")
        .Fields<&Bundle::name, &Bundle::hash, &Bundle::dependencies, &Bundle::hasVariant>();
}

void AssetBundleManifest::Describe(TypeBuilder<AssetBundleManifest>& type) {
    type.Fields<&AssetBundleManifest::bundles>();
}

void AssetBundleManifest::FieldsLoaded() {
    places_.clear();
    for (size_t i = 0; i < bundles.size(); ++i) {
        places_.emplace(bundles[i].name, i);
        // The numbers come from a file.
        std::erase_if(bundles[i].dependencies, [&](int32_t place) {
            return place < 0 || static_cast<size_t>(place) >= bundles.size();
        });
    }
}

const AssetBundleManifest::Bundle* AssetBundleManifest::Find(std::string_view name) const {
    const auto found = places_.find(name);
    return found == places_.end() ? nullptr : &bundles[found->second];
}

std::vector<std::string> AssetBundleManifest::GetAllAssetBundles() const {
    std::vector<std::string> names;
    for (const Bundle& bundle : bundles) names.push_back(bundle.name);
    return names;
}

std::vector<std::string> AssetBundleManifest::GetAllAssetBundlesWithVariant() const {
    std::vector<std::string> names;
    for (const Bundle& bundle : bundles) {
        if (bundle.hasVariant) names.push_back(bundle.name);
    }
    return names;
}

std::vector<std::string> AssetBundleManifest::GetDirectDependencies(std::string_view bundle) const {
    std::vector<std::string> names;
    if (const Bundle* found = Find(bundle)) {
        for (const int32_t place : found->dependencies) names.push_back(bundles[place].name);
    }
    return names;
}

std::vector<std::string> AssetBundleManifest::GetAllDependencies(std::string_view bundle) const {
    std::vector<std::string> names;
    const Bundle* first = Find(bundle);
    if (!first) return names;
    // Depth first, without calls into itself: a chain may be as long as the list.
    std::vector<bool> seen(bundles.size());
    // Each pair is a bundle and the position of its next dependency to visit. If A needs B and C,
    // and B needs C, the names come out as C, B.
    std::vector<std::pair<const Bundle*, size_t>> open = {{first, 0}};
    seen[first - bundles.data()] = true;
    while (!open.empty()) {
        // Both names refer into the vector, so neither is used after emplace_back or pop_back.
        auto& [at, next] = open.back();
        if (next < at->dependencies.size()) {
            const int32_t place = at->dependencies[next++];
            if (!seen[place]) {
                // Marked on entry, not on leaving, so a ring of dependencies ends and a shared one
                // is listed once.
                seen[place] = true;
                open.emplace_back(&bundles[place], 0);
            }
        } else {
            if (at != first) names.push_back(at->name);
            open.pop_back();
        }
    }
    return names;
}

Hash128 AssetBundleManifest::GetAssetBundleHash(std::string_view bundle) const {
    const Bundle* found = Find(bundle);
    return found ? found->hash : Hash128();
}

}  // namespace engine
