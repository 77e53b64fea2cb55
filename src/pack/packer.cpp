/*
 * Packs in stages that share one list of mistakes. Run reads the record of the last run, sorts the
 * sources into bundles and loose files, has the bundles made, checks names and references across
 * them, lets ContentLists work out the other files and writes at the end. A stage behind IsSound
 * starts only while result_.mistakes is empty, so faults of one stage are reported together and
 * WriteAll isn't reached with one. Later stages read what earlier ones left in last_, bundles_,
 * looseFiles_ and files_, so their order matters.
 */
#include "pack/packer.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "core/game_const.h"
#include "engine/base/bytes.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "pack/bone_checks.h"
#include "pack/content_lists.h"
#include "pack/reference_checks.h"
#include "pack/source_checks.h"
#include "resources/bundle_names.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view recordName = ".packed";

class Packer {
  public:
    explicit Packer(const PackOptions& options) : options_(options), sources_(options.sources) {}

    PackResult Run() {
        ReadRecord();
        const BundleMaker maker(options_.out, last_);
        SortSources();
        if (IsSound()) {
            maker.Make(bundles_);
            ReportMistakes();
        }
        if (IsSound()) {
            CheckNames();
            // The faults point at references inside bundles_, which must not change before Fail
            // has made text of them. The dependencies are numbered in the order of bundles_, so
            // ContentLists has to get the same bundles.
            const ReferenceFindings references = CheckReferences(Records());
            for (const ReferenceFault& fault : references.faults) Fail(fault);
            for (const ReferenceFault& fault : FindBoneFaults(Records())) Fail(fault);
            files_ = ContentLists(bundles_, references.dependencies, sources_.Folder(), result_.mistakes)
                         .Make(looseFiles_);
        }
        if (IsSound()) WriteAll();
        return std::move(result_);
    }

  private:
    bool IsSound() const { return result_.mistakes.empty(); }
    void Fail(std::string_view file, std::string_view mistake) {
        result_.mistakes.push_back(engine::Format("{0}: {1}", file, mistake));
    }
    void Fail(const ReferenceFault& fault) {
        const PackedReference& reference = *fault.reference;
        Fail(engine::Format("{0}/{1}", sources_.Folder(), reference.source),
             engine::Format("{0}: {1}: {2}", reference.place, reference.path, fault.cause));
    }
    void AddMistakes(const std::vector<std::string>& more) {
        result_.mistakes.insert(result_.mistakes.end(), more.begin(), more.end());
    }

    std::string Out(std::string_view name) const { return engine::Format("{0}/{1}", options_.out, name); }

    std::vector<const PackedBundleRecord*> Records() const {
        std::vector<const PackedBundleRecord*> records;
        for (const auto& [name, bundle] : bundles_) records.push_back(&bundle.record);
        return records;
    }

    // Without a record last_ stays empty. When another program made it, only the bundles are
    // forgotten; the names of the files stay, so that WriteAll can still remove those that are no
    // longer listed.
    void ReadRecord() {
        std::string ignored;
        const std::optional<std::string> text = engine::ReadFile(Out(recordName));
        if (text) engine::FromJson(*text, last_, ignored);
        if (last_.program != options_.program) last_.bundles.clear();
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
            // Example: "version.txt" and a .txt below ownFolder are loose, while other files below
            // ownFolder and whatever lies below Assets/ go on to the converters.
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
            // emplace keeps the first entry: after "Assets/UI/A" the asset "Assets/ui/a" gets the
            // first spelling back, which differs and is reported. There is no continue after it,
            // so one run names as many faults as it can.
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
        // Any 32 digits do for the hash, since the check is about the length of the file name. It
        // comes this early so that no bundle is made in vain.
        const std::string anyHash(32, '0');
        if (!FindNameFault(BundleNames::MakeFileName(name, anyHash)).empty()) {
            Fail(files[0].disk, "its folders' names are too long together, since they name its bundle");
        }
        Bundle& bundle = bundles_[name];
        bundle.record.name = name;
        bundle.originalName = BundleOf(asset, false);
        bundle.conversions.push_back(std::make_unique<Conversion>(asset, std::move(files), sources_));
    }

    // Also asked by CheckNames with the paths of finished assets, so sorting and checking follow
    // one rule. The flag isShader is only there because the mapping wants to set one.
    static std::string BundleOf(const std::string& asset, bool md5Names) {
        if (asset.starts_with(ownFolder)) return std::string(ownFolder);
        if (asset.starts_with("Assets/Lua/")) return std::string(GameConst::luaUniBundleName);
        bool isShader = false;
        return BundleNames::MappingAssetToBundle(md5Names, asset, isShader);
    }

    // What is wrong with it

    // Whatever was made with the help of a faulty file stays silent: its own mistakes may only come from there.
    void ReportMistakes() {
        std::set<std::string_view> faulty;
        std::vector<const Conversion*> failed;
        for (const auto& [name, bundle] : bundles_) {
            AddMistakes(bundle.mistakes);
            for (const auto& conversion : bundle.conversions) {
                if (conversion->mistakes.empty()) continue;
                failed.push_back(conversion.get());
                for (const SourceFile& file : conversion->files) faulty.insert(file.path);
            }
        }
        // Example: a scene reads a broken model. The model's path is in faulty and among the
        // scene's others, so only the model's mistakes are reported.
        const auto isCaused = [&](const Conversion* conversion) {
            return std::any_of(conversion->others.begin(), conversion->others.end(),
                               [&](const std::string& other) { return faulty.contains(other); });
        };
        // Files that copy each other have nobody else to blame.
        const bool isRing = std::all_of(failed.begin(), failed.end(), isCaused);
        // If two conversions name each other's files and both fail, both are caused. Without
        // isRing neither would be reported, and Run would go on as if the failed bundles were
        // sound.
        for (const Conversion* conversion : failed) {
            if (isRing || !isCaused(conversion)) AddMistakes(conversion->mistakes);
        }
    }

    void CheckNames() {
        // These are the paths of finished assets, not of sources, in lower case: two that differ
        // only in case count as the same name.
        std::set<std::string> known;
        for (const auto& [name, bundle] : bundles_) {
            for (const PackedAssetRecord& asset : bundle.record.assets) {
                if (!known.insert(engine::ToLower(asset.path)).second) {
                    Fail(asset.path, "two sources make an asset of this name");
                } else if (BundleOf(asset.path, options_.md5Names) != name) {
                    // The client works out the bundle from the asset's path, so an asset packed
                    // under a path that maps elsewhere would not be found.
                    Fail(asset.path, "the client would look for it in another bundle");
                }
            }
        }
    }

    // What is written

    // Bundles go first, since their names are new whenever they are; then the lists that name them, and only
    // then what no list names any more. Whoever reads meanwhile always finds what is listed.
    void WriteAll() {
        PackRecord record;
        record.program = options_.program;
        for (const auto& [name, bundle] : bundles_) {
            const std::string file = bundle.record.FileName();
            record.bundles.push_back(bundle.record);
            record.files.push_back(file);
            ++result_.bundles;
        }
        for (const auto& [name, content] : files_) record.files.push_back(name);
        NoteBegin(record.files);
        for (const auto& [name, bundle] : bundles_) {
            if (bundle.fresh.empty() || !result_.mistakes.empty()) continue;
            std::error_code error;
            // The bundle is already complete under another name, so readers don't meet half a
            // file. A rename can't cross file systems: fresh has to lie on the same one as the
            // output folder.
            fs::rename(bundle.fresh, Out(bundle.record.FileName()), error);
            if (error) Fail(bundle.fresh, error.message());
            ++result_.writtenBundles;
        }
        for (const auto& [name, content] : files_) {
            if (engine::ReadFile(Out(name)) != content) Write(name, engine::AsBytes(content));
        }
        // After a failure no old file is removed, and the record on disk still names the old ones.
        if (!result_.mistakes.empty()) return;
        std::sort(record.files.begin(), record.files.end());
        for (const std::string& old : last_.files) {
            const std::optional<std::string> path = engine::JoinInside(options_.out, old);
            std::error_code ignored;
            if (path && !std::binary_search(record.files.begin(), record.files.end(), old))
                fs::remove(*path, ignored);
        }
        // This comes last: its bundles are what the next run starts from, so they must not be
        // recorded before the files are in place.
        Write(recordName, engine::AsBytes(engine::ToJson(record)));
    }

    // Should this run be cut short, the next one still knows of every file that may be there.
    void NoteBegin(const std::vector<std::string>& files) {
        const std::set<std::string> known(last_.files.begin(), last_.files.end());
        // Example: the last run left a and b, this one makes b and c. The record then lists a, b
        // and c beside the old bundles, and is written because 3 > 2. With no new name it is left
        // alone.
        PackRecord begun = last_;
        std::copy_if(files.begin(), files.end(), std::back_inserter(begun.files),
                     [&](const std::string& file) { return !known.contains(file); });
        if (begun.files.size() > known.size()) Write(recordName, engine::AsBytes(engine::ToJson(begun)));
    }

    void Write(std::string_view name, std::span<const uint8_t> bytes) {
        std::string error;
        if (!engine::ReplaceFile(Out(name), bytes, error)) Fail(Out(name), error);
    }

    // Kept by reference, so the options have to outlive the packer, as they do in Pack.
    const PackOptions& options_;
    const Sources sources_;
    PackRecord last_;
    Bundles bundles_;
    std::vector<SourceFile> looseFiles_;
    ContentLists::Files files_;  // everything but the bundles
    PackResult result_;
};

}  // namespace

PackResult Pack(const PackOptions& options) {
    return Packer(options).Run();
}

std::string ThisProgram() {
    // Errors aren't reported: file_size then gives the largest number and last_write_time the
    // earliest time, so the text stays the same from run to run.
    std::error_code ignored;
    const fs::path self = "/proc/self/exe";
    return engine::Format("{0} {1}", fs::file_size(self, ignored),
                          fs::last_write_time(self, ignored).time_since_epoch().count());
}
