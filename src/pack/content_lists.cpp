/*
 * Produces the files that lie beside the bundles, as texts by name in files_. Make fixes the
 * order, because later texts hash earlier ones: the add-on marks go first, then the catalogue that
 * carries them, the loose sources, a version file that hashes the catalogue, the configuration
 * with a hash over the list so far, and at last the full list. Mistakes are noted through Fail and
 * the work goes on, so one run gathers many. Bundles named by an asset or a folder are found
 * through byAsset_.
 */
#include "pack/content_lists.h"

#include "core/game_const.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/base/bytes.h"
#include "engine/base/crypto.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "launcher/launcher_records.h"

namespace {

constexpr std::string_view manifestName = "StreamingAssets";
constexpr std::string_view addonName = "addon.txt", configName = "config.json";

// Empty lines are dropped but counted, so that mistakes show the right number: "a\r\n\nb" gives 1
// with "a" and 3 with "b".
std::vector<std::pair<size_t, std::string>> LinesOf(std::string_view text) {
    std::vector<std::pair<size_t, std::string>> lines;
    for (size_t number = 1; !text.empty(); ++number) {
        std::string line(text.substr(0, text.find('\n')));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        while (!line.empty() && (line.back() == '\r' || line.back() == ' ')) line.pop_back();
        if (!line.empty()) lines.emplace_back(number, line);
    }
    return lines;
}

}  // namespace

// The bundles must be made by now: assets that are recorded later aren't in the index.
ContentLists::ContentLists(Bundles& bundles, const std::vector<std::vector<int32_t>>& dependencies,
                           const std::string& sourceFolder, std::vector<std::string>& mistakes)
    : bundles_(bundles), dependencies_(dependencies), sourceFolder_(sourceFolder), mistakes_(mistakes) {
    for (auto& [name, bundle] : bundles_) {
        for (const auto& asset : bundle.record.assets) byAsset_[engine::ToLower(asset.path)] = &bundle;
    }
}

void ContentLists::Fail(std::string_view file, std::string_view mistake) {
    mistakes_.push_back(engine::Format("{0}: {1}", file, mistake));
}

ContentLists::Files ContentLists::Make(const std::vector<SourceFile>& looseFiles) {
    for (const SourceFile& file : looseFiles) {
        if (file.path != addonName) continue;
        // A file that can't be read counts as empty here; MakeLooseFile reads it again and notes
        // the mistake.
        for (Bundle* bundle : BundlesOfLines(file, engine::ReadFile(file.disk).value_or("")))
            bundle->isAddon = true;
    }
    MakeCatalogue();
    for (const SourceFile& file : looseFiles) MakeLooseFile(file);
    // Written even without a source for it, from a default VoskBuildInfo.
    if (!files_.contains(std::string(GameConst::versionFileName)))
        SetFile(GameConst::versionFileName, VersionText(VoskBuildInfo()));
    if (configText_) SetFile(configName, ConfigText());
    // The list is made before it is stored, so it doesn't name itself.
    SetFile(GameConst::fileListFileName, ListFiles());
    return std::move(files_);
}

// --- Bundles by what is in them

// Those with assets in that folder, or with that one asset, by name.
std::vector<Bundle*> ContentLists::BundlesBelow(const std::string& path) const {
    std::string folder = engine::ToLower(path);
    // Keyed by name, so that a bundle with several matching assets comes once.
    std::map<std::string_view, Bundle*> found;
    const auto add = [&](const auto& entry) { found.emplace(entry->second->record.name, entry->second); };
    if (const auto asset = byAsset_.find(folder); asset != byAsset_.end()) add(asset);
    // With the slash, "Assets/UI" doesn't also take in "Assets/UIOld/a.png".
    if (!folder.ends_with('/')) folder += '/';
    // Paths with the same beginning stand together in a sorted map, so the walk may stop at the
    // first that differs.
    for (auto asset = byAsset_.lower_bound(folder);
         asset != byAsset_.end() && asset->first.starts_with(folder); ++asset) {
        add(asset);
    }
    std::vector<Bundle*> bundles;
    for (const auto& [name, bundle] : found) bundles.push_back(bundle);
    return bundles;
}

std::vector<Bundle*> ContentLists::BundlesOfLines(const SourceFile& file, std::string_view text) {
    std::vector<Bundle*> all;
    for (const auto& [number, line] : LinesOf(text)) {
        const std::vector<Bundle*> found = BundlesBelow(line);
        if (found.empty())
            Fail(engine::Format("{0}:{1}", file.disk, number), engine::Format("there is no asset {0}", line));
        all.insert(all.end(), found.begin(), found.end());
    }
    return all;
}

// --- The files

void ContentLists::MakeCatalogue() {
    engine::AssetBundleManifest manifest;
    manifest.name = GameConst::ManifestAssetName;
    BundleFileGroup catalogue;
    for (const auto& [name, bundle] : bundles_) {
        const PackedBundleRecord& record = bundle.record;
        if (record.IsOwn()) continue;
        const engine::Hash128 hash = engine::Hash128::Parse(record.hash).value_or(engine::Hash128());
        // The index counts only the bundles already in the manifest, so `dependencies_` must leave
        // out own bundles too and keep the order by name: if the second of three is own, the third
        // takes dependencies_[1].
        manifest.bundles.push_back({record.FileName(), hash, dependencies_[manifest.bundles.size()], false});
        catalogue.AddMD5(name, record.hash);
        catalogue.MarkSize(name, record.size);
        catalogue.MarkOriginalName(name, bundle.originalName);
        if (bundle.isAddon) catalogue.MarkInAddonPackage(name);
    }
    catalogue.MarkLuaBundle(GameConst::luaUniBundleName);
    catalogue.MarkShaderBundle(GameConst::shaderUniBundleName);
    catalogue.RetrieveArray();
    SetFile(manifestName,
            engine::AsText(engine::WriteBundle({{manifest.name, "Data", engine::PackPlainAsset(manifest)}})));
    SetFile(GameConst::bundleFileGroupName, engine::ToJson(catalogue));
}

void ContentLists::MakeLooseFile(const SourceFile& file) {
    const std::optional<std::string> text = engine::ReadFile(file.disk);
    if (!text) {
        Fail(file.disk, "it can't be read");
    } else if (file.path == GameConst::versionFileName) {
        VoskBuildInfo info;
        std::string error;
        if (!engine::FromJson(*text, info, error)) Fail(file.disk, error);
        SetFile(file.path, VersionText(info));
    } else if (file.path == configName) {
        // Only kept here; its version depends on all the other files, so Make writes it later.
        configText_ = *text;
    } else if (file.path == "mustAddon.txt" || file.path == "priorityAddon.txt") {
        std::string names;
        // The source names assets or folders, the written file the bundles' files, one per line.
        for (const Bundle* bundle : BundlesOfLines(file, *text)) names += bundle->record.FileName() + "\n";
        SetFile(file.path, names);
    } else if (files_.contains(file.path) || file.path == GameConst::fileListFileName ||
               file.path.ends_with(".resource")) {
        // The manifest and the catalogue are in files_ by now, while the file list comes later and
        // has to be compared by name.
        Fail(file.disk, "the packer itself writes a file of this name");
    } else if (file.path != addonName) {
        SetFile(file.path, *text);
    }
}

// Every change of the content makes another version.
std::string ContentLists::ConfigText() {
    constexpr size_t partLength = 8;
    TarnGame::Launcher::GameConfig config;
    std::string error;
    if (!engine::FromJson(*configText_, config, error))
        Fail(engine::Format("{0}/{1}", sourceFolder_, configName), error);
    // A version "1.2" becomes "1.2." and eight hex digits. The configuration isn't in files_ yet,
    // so the hash doesn't depend on itself.
    config.version += "." + engine::Md5Hex(ListFiles()).substr(0, partLength);
    return engine::ToJson(config);
}

std::string ContentLists::VersionText(VoskBuildInfo info) {
    // The catalogue must be in files_ already, or [] would add an empty one and hash that.
    info.bundleMapFileHash = engine::Md5Hex(files_[std::string(GameConst::bundleFileGroupName)]);
    return engine::ToJson(info);
}

// The configuration comes last, so that a list which was cut off on its way lacks it.
std::string ContentLists::ListFiles() const {
    // Both maps are sorted, so the same content gives the same text, and ConfigText the same
    // version.
    std::string list, last;
    for (const auto& [name, bundle] : bundles_) {
        const PackedBundleRecord& record = bundle.record;
        if (record.IsOwn()) continue;  // it comes with the program and isn't updated
        // An add-on of 500 bytes ends in "|500|1", another bundle of that size in "|500".
        list += engine::Format("{0}|{1}|{2}{3}\n", record.FileName(), record.hash, record.size,
                               bundle.isAddon ? "|1" : "");
    }
    for (const auto& [name, content] : files_) {
        std::string& place = name == configName ? last : list;
        place += engine::Format("{0}|{1}|{2}\n", name, engine::Md5Hex(content), content.size());
    }
    return list + last;
}
