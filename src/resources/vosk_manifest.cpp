/*
 * Keeps the bundles' names in one list and uses a name's position there as its number in the lists
 * of hashes and dependencies beside it. The data comes from the engine's manifest or from JSON;
 * for JSON, Init rebuilds the look-up and checks what the queries later take for granted. A query
 * goes from name to number, and from the numbers stored there back to names. Renaming happens in
 * place, so numbers held by other bundles stay right.
 */
#include "resources/vosk_manifest.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/reflect/json.h"
#include "resources/bundle_names.h"

void VoskManifest::Describe(engine::TypeBuilder<VoskManifest>& type) {
    // The list of names is stored under the key "allAssetBundles", not under its member's name.
    // The look-up member that is called so isn't stored, which is why Init has to rebuild it.
    type.Field("allAssetBundles", &VoskManifest::abList)
        .Fields<&VoskManifest::allDdependencies, &VoskManifest::directDependencies, &VoskManifest::hashlist,
                &VoskManifest::variantlist>();
}

VoskManifest::VoskManifest(const engine::AssetBundleManifest& manifest)
    : abList(manifest.GetAllAssetBundles()) {
    // The look-up must be complete before any dependency is translated, since a bundle can depend
    // on one further down the list. With a, b and c listed, a dependency on c and a becomes 2, 0.
    // A name outside the list makes NumberOf throw.
    for (size_t i = 0; i < abList.size(); ++i) allAssetBundles.emplace(abList[i], i);
    const auto numbersOf = [this](const Names& names) {
        Numbers numbers;
        for (const std::string& name : names) numbers.push_back(static_cast<int32_t>(NumberOf(name)));
        return numbers;
    };
    for (const std::string& name : abList) {
        hashlist.push_back(manifest.GetAssetBundleHash(name).Text());
        allDdependencies.push_back(numbersOf(manifest.GetAllDependencies(name)));
        directDependencies.push_back(numbersOf(manifest.GetDirectDependencies(name)));
    }
    variantlist = numbersOf(manifest.GetAllAssetBundlesWithVariant());
}

bool VoskManifest::Init() {
    allAssetBundles.clear();
    const size_t count = abList.size();
    for (size_t i = 0; i < count; ++i) {
        // A name that occurs twice would need two numbers, so such a list is refused.
        if (!allAssetBundles.emplace(abList[i], i).second) return false;
    }
    // NamesOf uses the numbers as indexes without a check, so they are checked here: with three
    // bundles, 0 to 2 pass and 3 or -1 fail.
    const auto areInside = [=](const Numbers& numbers) {
        return std::ranges::all_of(
            numbers, [=](int32_t number) { return number >= 0 && static_cast<size_t>(number) < count; });
    };
    // GetAssetBundleHash dereferences the parsed hash unchecked and depends on this test.
    const auto isHash = [](const std::string& text) { return engine::Hash128::Parse(text).has_value(); };
    return count > 0 && allDdependencies.size() == count && directDependencies.size() == count &&
           hashlist.size() == count && std::ranges::all_of(allDdependencies, areInside) &&
           std::ranges::all_of(directDependencies, areInside) && areInside(variantlist) &&
           std::ranges::all_of(hashlist, isHash);
}

std::optional<VoskManifest> VoskManifest::CreateManifest(std::string_view path) {
    std::string error;
    const auto file = engine::FileView::Open(path, error);
    if (!file) throw std::runtime_error(engine::Format("{0}: {1}", path, error));
    return CreateManifest(file->Bytes());
}

std::optional<VoskManifest> VoskManifest::CreateManifest(std::span<const uint8_t> bytes) {
    VoskManifest manifest;
    std::string error;
    if (!engine::FromJson({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, manifest, error))
        throw std::runtime_error(error);
    if (!manifest.Init()) return std::nullopt;
    return manifest;
}

std::vector<uint8_t> VoskManifest::GetBytes() const {
    const std::string text = engine::ToJson(*this);
    return {text.begin(), text.end()};
}

size_t VoskManifest::NumberOf(std::string_view name) const {
    const auto known = allAssetBundles.find(name);
    if (known == allAssetBundles.end()) throw std::out_of_range("No such bundle: " + std::string(name));
    return known->second;
}

VoskManifest::Names VoskManifest::NamesOf(const Numbers& numbers) const {
    Names names;
    for (const int32_t number : numbers) names.push_back(abList[static_cast<size_t>(number)]);
    return names;
}

VoskManifest::Names VoskManifest::GetAllDependencies(std::string_view name) const {
    // This only logs; for an unknown name NumberOf throws in the next statement.
    if (!allAssetBundles.contains(name)) engine::LogError("所有资源不存在该资源 {0}", name);
    return NamesOf(allDdependencies[NumberOf(name)]);
}

VoskManifest::Names VoskManifest::GetDirectDependencies(std::string_view name) const {
    return NamesOf(directDependencies[NumberOf(name)]);
}

engine::Hash128 VoskManifest::GetAssetBundleHash(std::string_view name) const {
    return *engine::Hash128::Parse(hashlist[NumberOf(name)]);
}

std::optional<std::string> VoskManifest::GetNameFromMd5(std::string_view md5) const {
    const auto found =
        std::ranges::find_if(abList, [=](const std::string& name) { return name.starts_with(md5); });
    return found == abList.end() ? std::nullopt : std::optional(*found);
}

VoskManifest::ByKey VoskManifest::ModifyManifest(const VoskManifest& newManifest, const ByKey& chnage_dirs) {
    ByKey hashes;
    for (const std::string& name : newManifest.abList) {
        const auto [key, hash] = BundleNames::SplitFileName(name);
        if (!chnage_dirs.Contains(key)) continue;
        const auto old = std::ranges::find_if(abList, [&key = key](const std::string& known) {
            // Compared without the hash, because the hash is the part that differs between the old
            // and the new name.
            return BundleNames::SplitFileName(known).name == key;
        });
        // A bundle that this manifest doesn't have is skipped and is missing from the result too.
        if (old == abList.end()) {
            engine::LogError("必须是已修改");
            continue;
        }
        const size_t number = static_cast<size_t>(old - abList.begin());
        // Erased while the list still has the old name, which is the key to remove; the number
        // passes on to the new name.
        allAssetBundles.erase(*old);
        allAssetBundles.emplace(name, number);
        *old = name;
        // The two manifests number their bundles independently: one that is 7 here and 4 there
        // gets hashlist[7] from the new entry 4.
        hashlist[number] = newManifest.hashlist[newManifest.NumberOf(name)];
        hashes.Set(key, hash);
    }
    return hashes;
}
