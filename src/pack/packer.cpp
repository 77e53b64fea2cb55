#include "pack/packer.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <limits>
#include <map>
#include <set>
#include <thread>

#include "core/game_const.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/asset/asset_loader.h"
#include "engine/asset/resource_folder.h"
#include "engine/base/bytes.h"
#include "engine/base/crypto.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "launcher/build_info.h"
#include "launcher/launcher_records.h"
#include "pack/bone_checks.h"
#include "pack/pack_record.h"
#include "pack/source_checks.h"
#include "resources/bundle_names.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view recordName = ".packed";
constexpr std::string_view freshEnd = ".fresh";  // of bundles that wait for their names
constexpr std::string_view manifestName = "StreamingAssets";
constexpr std::string_view addonName = "addon.txt";
constexpr std::string_view ownFolder = "Resources/";  // what the program needs before it knows any bundle

// One bundle on its way: what goes in, and what came out.
struct Bundle {
    std::string originalName;
    std::vector<std::unique_ptr<Conversion>> conversions;
    PackedBundleRecord record;
    std::string fresh;                  // where a new one waits for its name
    std::vector<std::string> mistakes;  // besides those of its conversions
    bool isAddon = false;

    bool IsOwn() const { return record.name == ownFolder; }
    std::string FileName() const { return FileNameOf(record); }
    static std::string FileNameOf(const PackedBundleRecord& record) {
        if (record.name == ownFolder) return std::string(engine::ResourceFolder::fileName);
        return BundleNames::MakeFileName(record.name, record.hash);
    }
};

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

class Packer {
  public:
    explicit Packer(const PackOptions& options) : options_(options), sources_(options.sources) {}
    ~Packer() { DeleteFresh(); }

    PackResult Run() {
        DeleteFresh();  // what a killed run has left
        ReadRecord();
        SortSources();
        if (result_.mistakes.empty()) ConvertBundles();
        if (result_.mistakes.empty()) {
            CheckReferences();
            CheckBones();
            MarkAddons();
            MakeFiles();
        }
        if (result_.mistakes.empty()) WriteAll();
        return std::move(result_);
    }

  private:
    void Fail(std::string_view file, std::string_view mistake) {
        result_.mistakes.push_back(engine::Format("{0}: {1}", file, mistake));
    }
    void Fail(const SourceFile& file, size_t line, std::string_view mistake) {
        Fail(engine::Format("{0}:{1}", file.disk, line), mistake);
    }

    std::string Out(std::string_view name) const { return engine::Format("{0}/{1}", options_.out, name); }

    void ReadRecord() {
        std::string ignored;
        const std::optional<std::string> text = engine::ReadFile(Out(recordName));
        if (text) engine::FromJson(*text, last_, ignored);
        if (last_.program != options_.program) last_.bundles.clear();
        for (PackedBundleRecord& bundle : last_.bundles) lastBundles_.emplace(bundle.name, &bundle);
    }

    void DeleteFresh() const {
        std::error_code error;
        for (fs::directory_iterator entry(options_.out, error), end; !error && entry != end;
             entry.increment(error)) {
            std::error_code ignored;
            if (entry->path().extension() == freshEnd) fs::remove(entry->path(), ignored);
        }
    }

    // What belongs together

    void SortSources() {
        std::map<std::string, std::vector<SourceFile>> assets;
        const std::string bankInfo =
            engine::Format("{0}{1}.bytes", GameConst::SoundBankPath, GameConst::SoundBankInfoFileName);
        std::map<std::string, std::string> spellings;  // lower-case path to the path as written first
        for (const SourceFile& file : sources_.Files()) {
            if (const std::string fault = FindNameFault(file.path); !fault.empty()) {
                Fail(file.disk, fault);
                continue;
            }
            const bool isOwnText = file.path.ends_with(".txt");
            if (!file.path.starts_with("Assets/") && (isOwnText || !file.path.starts_with(ownFolder))) {
                looseFiles_.push_back(file);
                continue;
            }
            if (file.path.ends_with(".bin")) continue;  // the data of a model
            const Converter* converter = FindConverter(file.path);
            if (!converter) {
                Fail(file.disk,
                     "nothing is known to be made of such a file; what isn't for the client lies elsewhere");
                continue;
            }
            const std::string asset = converter->assetOf(file.path);
            const std::string& spelling = spellings.emplace(engine::ToLower(asset), asset).first->second;
            if (spelling != asset) Fail(file.disk, engine::Format("there is also {0}", spelling));
            if (asset.size() > 1000) Fail(file.disk, "its path is too long");
            assets[asset].push_back(file);
            if (IsSoundBankList(file.path)) assets[bankInfo].push_back(file);
        }
        for (auto& [asset, files] : assets) AddToBundle(asset, std::move(files));
    }

    void AddToBundle(const std::string& asset, std::vector<SourceFile> files) {
        const std::string name = BundleOf(asset, options_.md5Names);
        const std::string anyHash(32, '0');
        if (!FindNameFault(BundleNames::MakeFileName(name, anyHash)).empty()) {
            Fail(files[0].disk, "its folders' names are too long together, since they name its bundle");
        }
        Bundle& bundle = bundles_[name];
        bundle.record.name = name;
        bundle.originalName = BundleOf(asset, false);
        bundle.conversions.push_back(std::make_unique<Conversion>(asset, std::move(files), sources_));
    }

    static std::string BundleOf(const std::string& asset, bool md5Names) {
        if (asset.starts_with(ownFolder)) return std::string(ownFolder);
        if (asset.starts_with("Assets/Lua/")) return std::string(GameConst::luaUniBundleName);
        bool isShader = false;
        return BundleNames::MappingAssetToBundle(md5Names, asset, isShader);
    }

    // Bundles

    void ConvertBundles() {
        std::vector<Bundle*> here, anywhere;
        for (auto& [name, bundle] : bundles_) (MakesObjects(bundle) ? here : anywhere).push_back(&bundle);
        std::atomic<size_t> next = 0;
        std::vector<std::jthread> threads;
        for (size_t i = 0; i < std::min<size_t>(anywhere.size(), std::thread::hardware_concurrency()); ++i) {
            threads.emplace_back([&] {
                for (size_t at; (at = next++) < anywhere.size();) ConvertBundle(*anywhere[at]);
            });
        }
        for (Bundle* bundle : here) ConvertBundle(*bundle);
        threads.clear();
        ReportMistakes();
    }

    // Whatever was made with the help of a faulty file stays silent: its own mistakes may only come from there.
    void ReportMistakes() {
        std::set<std::string_view> faulty;
        std::vector<const Conversion*> failed;
        for (const auto& [name, bundle] : bundles_) {
            Append(result_.mistakes, bundle.mistakes);
            for (const auto& conversion : bundle.conversions) {
                if (conversion->mistakes.empty()) continue;
                failed.push_back(conversion.get());
                for (const SourceFile& file : conversion->files) faulty.insert(file.path);
            }
        }
        const auto isCaused = [&](const Conversion* conversion) {
            return std::any_of(conversion->others.begin(), conversion->others.end(),
                               [&](const std::string& other) { return faulty.contains(other); });
        };
        // Files that copy each other have nobody else to blame.
        const bool isRing = std::all_of(failed.begin(), failed.end(), isCaused);
        for (const Conversion* conversion : failed) {
            if (isRing || !isCaused(conversion)) Append(result_.mistakes, conversion->mistakes);
        }
    }

    static bool MakesObjects(const Bundle& bundle) {
        return std::any_of(bundle.conversions.begin(), bundle.conversions.end(), [](const auto& conversion) {
            return FindConverter(conversion->files[0].path)->makesObjects;
        });
    }

    void ConvertBundle(Bundle& bundle) const {
        const auto last = lastBundles_.find(bundle.record.name);
        if (last != lastBundles_.end() && last->second->seen == SeenOf(bundle, last->second->others)) {
            const std::string name = bundle.record.name;
            bundle.record = *last->second;
            if (fs::exists(Out(bundle.FileName()))) return;
            bundle.record = {};
            bundle.record.name = name;
        }
        std::vector<engine::BundleContent> contents;
        bool isSound = true;
        for (const auto& conversion : bundle.conversions) {
            const Converter& converter = *FindConverter(conversion->files[0].path);
            const bool isKnown =
                converter.isSlow && last != lastBundles_.end() && TakeLastBake(*last->second, *conversion);
            if (!isKnown) converter.convert(*conversion);
            std::vector<PackedAssetRecord> made;
            for (Conversion::Asset& asset : conversion->assets) {
                made.push_back({asset.content.path, asset.content.kind, asset.type, asset.bones});
                contents.push_back(std::move(asset.content));
            }
            Append(bundle.record.assets, made);
            Append(bundle.record.references, conversion->references);
            Append(bundle.record.others, conversion->others);
            if (converter.isSlow) {
                bundle.record.bakes.push_back({conversion->path, SeenOf(*conversion, conversion->others),
                                               conversion->others, std::move(made)});
            }
            isSound = isSound && conversion->mistakes.empty();
        }
        CheckScenes(bundle);
        if (!isSound || !bundle.mistakes.empty()) return;
        bundle.record.seen = SeenOf(bundle, bundle.record.others);
        const std::string firstSource = bundle.conversions[0]->files[0].disk;
        bundle.conversions.clear();
        KeepFresh(bundle, engine::WriteBundle(std::move(contents)), firstSource);
    }

    // Fills the conversion with what it made last time, when none of the files that it read has changed.
    bool TakeLastBake(const PackedBundleRecord& last, Conversion& conversion) const {
        const auto bake =
            std::find_if(last.bakes.begin(), last.bakes.end(),
                         [&](const PackedBakeRecord& one) { return one.path == conversion.path; });
        if (bake == last.bakes.end() || bake->seen != SeenOf(conversion, bake->others)) return false;
        std::string error;
        const auto file = engine::BundleFile::Open(Out(Bundle::FileNameOf(last)), error);
        std::vector<Conversion::Asset> assets;
        for (const PackedAssetRecord& asset : bake->assets) {
            const engine::BundleEntry* entry = file ? file->Find(asset.path) : nullptr;
            std::span<const uint8_t> bytes;
            std::shared_ptr<const void> memory;
            if (!entry || !file->Read(*entry, bytes, memory)) return false;
            assets.push_back(
                {{asset.path, asset.kind, {bytes.begin(), bytes.end()}}, asset.type, asset.bones});
        }
        conversion.assets = std::move(assets);
        conversion.others = bake->others;
        return true;
    }

    // On the disk, so that a game may be larger than the memory.
    void KeepFresh(Bundle& bundle, const std::vector<uint8_t>& bytes, const std::string& source) const {
        bundle.record.hash = engine::Md5Hex(bytes);
        bundle.record.size = static_cast<int64_t>(bytes.size());
        if (bytes.size() > std::numeric_limits<int32_t>::max()) {
            bundle.mistakes.push_back(engine::Format(
                "{0}: its bundle {1} would have {2} bytes, and clients take 2 GB at most: spread "
                "it over more folders",
                source, bundle.record.name, bytes.size()));
            return;
        }
        const std::string file = bundle.FileName();
        if (!bundle.IsOwn() && fs::exists(Out(file))) return;
        bundle.fresh = Out(file + std::string(freshEnd));
        std::string error;
        if (!engine::ReplaceFile(bundle.fresh, bytes, error)) {
            bundle.mistakes.push_back(engine::Format("{0}: {1}", bundle.fresh, error));
        }
    }

    template <class T>
    static void Append(std::vector<T>& all, const std::vector<T>& more) {
        all.insert(all.end(), more.begin(), more.end());
    }

    // The client hands out nothing but scenes from a bundle that holds one.
    static void CheckScenes(Bundle& bundle) {
        const auto isScene = [](const PackedAssetRecord& asset) { return asset.kind == "Scene"; };
        const std::vector<PackedAssetRecord>& assets = bundle.record.assets;
        const auto scene = std::find_if(assets.begin(), assets.end(), isScene);
        const auto other = std::find_if_not(assets.begin(), assets.end(), isScene);
        if (scene == assets.end() || other == assets.end()) return;
        bundle.mistakes.push_back(
            engine::Format("{0}: {1} would share its bundle: a scene needs a folder without other assets",
                           scene->path, other->path));
    }

    // Changes whenever one of the files may have changed.
    std::string SeenOf(const Bundle& bundle, const std::vector<std::string>& others) const {
        std::vector<const Conversion*> conversions;
        for (const auto& conversion : bundle.conversions) conversions.push_back(conversion.get());
        return SeenOf(conversions, others);
    }
    std::string SeenOf(const Conversion& conversion, const std::vector<std::string>& others) const {
        return SeenOf(std::vector{&conversion}, others);
    }
    std::string SeenOf(const std::vector<const Conversion*>& conversions,
                       const std::vector<std::string>& others) const {
        std::string seen;
        const auto add = [&](const std::string& disk) {
            std::error_code error;
            const auto time = fs::last_write_time(disk, error).time_since_epoch().count();
            seen += engine::Format("{0}|{1}|{2}\n", disk, fs::file_size(disk, error), time);
        };
        for (const Conversion* conversion : conversions) {
            for (const SourceFile& file : conversion->files) add(file.disk);
        }
        for (const std::string& other : others) add(engine::Format("{0}/{1}", sources_.Folder(), other));
        return engine::Md5Hex(seen);
    }

    void CheckReferences() {
        struct Target {
            const PackedAssetRecord* asset;
            size_t bundle;
        };
        engine::HashMap<std::string, Target> targets;
        size_t number = 0;  // in the manifest, which doesn't know the program's own
        for (const auto& [name, bundle] : bundles_) {
            for (const PackedAssetRecord& asset : bundle.record.assets) {
                if (!targets.emplace(engine::ToLower(asset.path), Target{&asset, number}).second) {
                    Fail(asset.path, "two sources make an asset of this name");
                } else if (BundleOf(asset.path, options_.md5Names) != name) {
                    Fail(asset.path, "the client would look for it in another bundle");
                }
            }
            number += !bundle.IsOwn();
        }
        number = 0;
        for (const auto& [name, bundle] : bundles_) {
            std::set<int32_t> needed;
            for (const PackedReference& reference : bundle.record.references) {
                // "Icons.sheet:sword" is a part of an asset.
                const size_t end = reference.isPath ? reference.path.find(':') : std::string::npos;
                const auto target = targets.find(engine::ToLower(reference.path.substr(0, end)));
                if (target == targets.end()) {
                    FailReference(reference, "there is no such asset");
                } else if (!Suits(*target->second.asset, reference.type)) {
                    FailReference(reference, engine::Format("it takes a {0}", reference.type));
                } else if (const bool isOwn = target->second.asset->path.starts_with(ownFolder);
                           bundle.IsOwn()) {
                    if (!isOwn) FailReference(reference, "the program's own resources can't need a bundle");
                } else if (!isOwn && !reference.isPath && target->second.bundle != number) {
                    needed.insert(static_cast<int32_t>(target->second.bundle));
                }
            }
            if (bundle.IsOwn()) continue;
            dependencies_.emplace_back(needed.begin(), needed.end());
            ++number;
        }
    }

    void CheckBones() {
        std::vector<const PackedBundleRecord*> records;
        for (const auto& [name, bundle] : bundles_) records.push_back(&bundle.record);
        for (const BoneFault& fault : FindBoneFaults(records)) FailReference(*fault.reference, fault.cause);
    }

    void FailReference(const PackedReference& reference, std::string_view mistake) {
        Fail(engine::Format("{0}/{1}", sources_.Folder(), reference.source),
             engine::Format("{0}: {1}: {2}", reference.place, reference.path, mistake));
    }

    static bool Suits(const PackedAssetRecord& asset, const std::string& wanted) {
        const engine::AssetKind* kind = engine::FindAssetKind(asset.kind);
        const engine::TypeInfo* type = engine::FindType(asset.type);
        if (!type) type = kind ? kind->type : nullptr;
        if (!type || wanted.empty()) return true;
        const engine::TypeInfo* needed = engine::FindType(wanted);
        if (needed) return engine::CanBeTakenAs(*type, *needed);
        while (type && type->name != wanted) type = type->base;  // a base class that goes by no name
        return type;
    }

    // Lists

    // The bundles with assets in that folder, or with that one asset, by name.
    std::vector<Bundle*> BundlesBelow(const std::string& path) {
        if (byAsset_.empty()) {
            for (auto& [name, bundle] : bundles_) {
                for (const auto& asset : bundle.record.assets)
                    byAsset_[engine::ToLower(asset.path)] = &bundle;
            }
        }
        std::string folder = engine::ToLower(path);
        std::map<std::string_view, Bundle*> found;
        const auto add = [&](const auto& entry) { found.emplace(entry->second->record.name, entry->second); };
        if (const auto asset = byAsset_.find(folder); asset != byAsset_.end()) add(asset);
        if (!folder.ends_with('/')) folder += '/';
        for (auto asset = byAsset_.lower_bound(folder);
             asset != byAsset_.end() && asset->first.starts_with(folder); ++asset) {
            add(asset);
        }
        std::vector<Bundle*> bundles;
        for (const auto& [name, bundle] : found) bundles.push_back(bundle);
        return bundles;
    }

    void MarkAddons() {
        for (const SourceFile& file : looseFiles_) {
            if (file.path != addonName) continue;
            for (const auto& [number, line] : LinesOf(engine::ReadFile(file.disk).value_or(""))) {
                const std::vector<Bundle*> found = BundlesBelow(line);
                if (found.empty()) Fail(file, number, engine::Format("there is no asset {0}", line));
                for (Bundle* bundle : found) bundle->isAddon = true;
            }
        }
    }

    void MakeFiles() {
        engine::AssetBundleManifest manifest;
        manifest.name = GameConst::ManifestAssetName;
        BundleFileGroup catalogue;
        for (const auto& [name, bundle] : bundles_) {
            if (bundle.IsOwn()) continue;
            const engine::Hash128 hash =
                engine::Hash128::Parse(bundle.record.hash).value_or(engine::Hash128());
            manifest.bundles.push_back(
                {bundle.FileName(), hash, dependencies_[manifest.bundles.size()], false});
            catalogue.AddMD5(name, bundle.record.hash);
            catalogue.MarkSize(name, bundle.record.size);
            catalogue.MarkOriginalName(name, bundle.originalName);
            if (bundle.isAddon) catalogue.MarkInAddonPackage(name);
        }
        catalogue.MarkLuaBundle(GameConst::luaUniBundleName);
        catalogue.MarkShaderBundle(GameConst::shaderUniBundleName);
        catalogue.RetrieveArray();
        SetFile(
            manifestName,
            engine::AsText(engine::WriteBundle({{manifest.name, "Data", engine::PackPlainAsset(manifest)}})));
        SetFile(GameConst::bundleFileGroupName, engine::ToJson(catalogue));
        for (const SourceFile& file : looseFiles_) MakeLooseFile(file);
        if (!files_.contains(std::string(GameConst::versionFileName))) {
            SetFile(GameConst::versionFileName, VersionText(VoskBuildInfo()));
        }
        if (configText_) SetFile("config.json", ConfigText());
        SetFile(GameConst::fileListFileName, ListFiles());
    }

    void SetFile(std::string_view name, std::string_view content) { files_[std::string(name)] = content; }

    void MakeLooseFile(const SourceFile& file) {
        const std::optional<std::string> text = engine::ReadFile(file.disk);
        if (!text) {
            Fail(file.disk, "it can't be read");
        } else if (file.path == GameConst::versionFileName) {
            VoskBuildInfo info;
            std::string error;
            if (!engine::FromJson(*text, info, error)) Fail(file.disk, error);
            SetFile(file.path, VersionText(info));
        } else if (file.path == "config.json") {
            configText_ = *text;
        } else if (file.path == "mustAddon.txt" || file.path == "priorityAddon.txt") {
            SetFile(file.path, BundleLines(file, *text));
        } else if (files_.contains(file.path) || file.path == GameConst::fileListFileName ||
                   file.path.ends_with(".resource")) {
            Fail(file.disk, "the packer itself writes a file of this name");
        } else if (file.path != addonName) {
            SetFile(file.path, *text);
        }
    }

    // Every change of the content makes another version.
    std::string ConfigText() {
        constexpr size_t partLength = 8;
        TarnGame::Launcher::GameConfig config;
        std::string error;
        if (!engine::FromJson(*configText_, config, error)) Fail(sources_.Folder() + "/config.json", error);
        config.version += "." + engine::Md5Hex(ListFiles()).substr(0, partLength);
        return engine::ToJson(config);
    }

    std::string VersionText(VoskBuildInfo info) {
        info.bundleMapFileHash = engine::Md5Hex(files_[std::string(GameConst::bundleFileGroupName)]);
        return engine::ToJson(info);
    }

    std::string BundleLines(const SourceFile& file, const std::string& text) {
        std::string lines;
        for (const auto& [number, line] : LinesOf(text)) {
            const std::vector<Bundle*> found = BundlesBelow(line);
            if (found.empty()) Fail(file, number, engine::Format("there is no asset {0}", line));
            for (const Bundle* bundle : found) lines += bundle->FileName() + "\n";
        }
        return lines;
    }

    // The configuration comes last, so that a list which was cut off on its way lacks it.
    std::string ListFiles() const {
        std::string list, last;
        for (const auto& [name, bundle] : bundles_) {
            if (bundle.IsOwn()) continue;  // it comes with the program and isn't updated
            list += engine::Format("{0}|{1}|{2}{3}\n", bundle.FileName(), bundle.record.hash,
                                   bundle.record.size, bundle.isAddon ? "|1" : "");
        }
        for (const auto& [name, content] : files_) {
            std::string& place = name == "config.json" ? last : list;
            place += engine::Format("{0}|{1}|{2}\n", name, engine::Md5Hex(content), content.size());
        }
        return list + last;
    }

    // Bundles go first, since their names are new whenever they are; then the lists that name them, and only
    // then what no list names any more. Whoever reads meanwhile always finds what is listed.
    void WriteAll() {
        PackRecord record;
        record.program = options_.program;
        for (const auto& [name, bundle] : bundles_) {
            const std::string file = bundle.FileName();
            record.bundles.push_back(bundle.record);
            record.files.push_back(file);
            ++result_.bundles;
        }
        for (const auto& [name, content] : files_) record.files.push_back(name);
        NoteBegin(record.files);
        for (const auto& [name, bundle] : bundles_) {
            if (bundle.fresh.empty() || !result_.mistakes.empty()) continue;
            std::error_code error;
            fs::rename(bundle.fresh, Out(bundle.FileName()), error);
            if (error) Fail(bundle.fresh, error.message());
            ++result_.writtenBundles;
        }
        for (const auto& [name, content] : files_) {
            if (engine::ReadFile(Out(name)) != content) Write(name, engine::AsBytes(content));
        }
        if (!result_.mistakes.empty()) return;
        std::sort(record.files.begin(), record.files.end());
        for (const std::string& old : last_.files) {
            const std::optional<std::string> path = engine::JoinInside(options_.out, old);
            std::error_code ignored;
            if (path && !std::binary_search(record.files.begin(), record.files.end(), old))
                fs::remove(*path, ignored);
        }
        Write(recordName, engine::AsBytes(engine::ToJson(record)));
    }

    // Should this run be cut short, the next one still knows of every file that may be there.
    void NoteBegin(const std::vector<std::string>& files) {
        const std::set<std::string> known(last_.files.begin(), last_.files.end());
        PackRecord begun = last_;
        std::copy_if(files.begin(), files.end(), std::back_inserter(begun.files),
                     [&](const std::string& file) { return !known.contains(file); });
        if (begun.files.size() > known.size()) Write(recordName, engine::AsBytes(engine::ToJson(begun)));
    }

    void Write(std::string_view name, std::span<const uint8_t> bytes) {
        std::string error;
        if (!engine::ReplaceFile(Out(name), bytes, error)) Fail(Out(name), error);
    }

    const PackOptions& options_;
    const Sources sources_;
    PackRecord last_;
    engine::HashMap<std::string, const PackedBundleRecord*> lastBundles_;
    std::map<std::string, Bundle> bundles_;   // by name
    std::map<std::string, Bundle*> byAsset_;  // by lower-case path, once it is needed
    std::vector<std::vector<int32_t>> dependencies_;
    std::vector<SourceFile> looseFiles_;
    std::optional<std::string> configText_;
    std::map<std::string, std::string> files_;  // everything but the bundles, by name
    PackResult result_;
};

}  // namespace

PackResult Pack(const PackOptions& options) {
    return Packer(options).Run();
}
