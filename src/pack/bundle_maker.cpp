/*
 * Brings each bundle up to date at the least cost: first by taking over last run's file whole,
 * then by reusing single slow conversions out of it, and only then by converting the sources anew.
 * The fingerprints of SeenOf decide both kinds of reuse, and what is made goes through WriteBundle
 * to KeepFresh, which leaves it on the disk under a temporary name. Worker threads share the
 * folder's name and last run's records, which they only read, and each bundle belongs to one
 * thread. The destructor deletes the temporary files, so they must be renamed before it runs.
 */
#include "pack/bundle_maker.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <limits>
#include <thread>

#include "engine/base/crypto.h"
#include "engine/base/format.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view freshEnd = ".fresh";  // of bundles that wait for their names

template <class T>
void Append(std::vector<T>& all, const std::vector<T>& more) {
    all.insert(all.end(), more.begin(), more.end());
}

bool MakesObjects(const Bundle& bundle) {
    return std::ranges::any_of(bundle.conversions, [](const auto& conversion) {
        // The first file stands for the whole conversion, here as in Make, so a conversion needs
        // at least one file, and one whose ending has a converter.
        return FindConverter(conversion->files[0].path)->makesObjects;
    });
}

// The client hands out nothing but scenes from a bundle that holds one.
void CheckScenes(Bundle& bundle) {
    const auto isScene = [](const PackedAssetRecord& asset) { return asset.kind == "Scene"; };
    const std::vector<PackedAssetRecord>& assets = bundle.record.assets;
    const auto scene = std::ranges::find_if(assets, isScene);
    const auto other = std::ranges::find_if_not(assets, isScene);
    if (scene == assets.end() || other == assets.end()) return;
    bundle.mistakes.push_back(
        engine::Format("{0}: {1} would share its bundle: a scene needs a folder without other assets",
                       scene->path, other->path));
}

}  // namespace

BundleMaker::BundleMaker(const std::string& folder, const PackRecord& last) : folder_(folder) {
    for (const PackedBundleRecord& bundle : last.bundles) last_.emplace(bundle.name, &bundle);
    DeleteFresh();  // what a killed run has left
}

void BundleMaker::DeleteFresh() const {
    // With the error code, a folder that isn't there ends the loop instead of throwing. Removal
    // has its own, so a file that can't be deleted doesn't stop the others.
    std::error_code error;
    for (fs::directory_iterator entry(folder_, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code ignored;
        if (entry->path().extension() == freshEnd) fs::remove(entry->path(), ignored);
    }
}

std::string BundleMaker::Out(std::string_view name) const {
    return engine::Format("{0}/{1}", folder_, name);
}

void BundleMaker::Make(Bundles& bundles) const {
    std::vector<Bundle*> here, anywhere;
    for (auto& [name, bundle] : bundles) (MakesObjects(bundle) ? here : anywhere).push_back(&bundle);
    std::atomic<size_t> next = 0;
    // The threads are joined when this vector goes out of scope, so it must be declared after
    // `next` and `anywhere`, which they use.
    std::vector<std::jthread> threads;
    // The count may be 0 where it isn't known.
    const size_t cores = std::max(std::thread::hardware_concurrency(), 1u);
    for (size_t i = 0; i < std::min(anywhere.size(), cores); ++i) {
        threads.emplace_back([&] {
            // Each index goes to one thread: with 5 bundles, whoever draws 5 or more stops.
            for (size_t at; (at = next++) < anywhere.size();) Make(*anywhere[at]);
        });
    }
    for (Bundle* bundle : here) Make(*bundle);
}

void BundleMaker::Make(Bundle& bundle) const {
    const auto known = last_.find(bundle.record.name);
    const PackedBundleRecord* last = known == last_.end() ? nullptr : known->second;
    if (last && TakeOver(*last, bundle)) return;
    std::vector<engine::BundleContent> contents;
    bool isSound = true;
    Conversions all;
    for (const auto& conversion : bundle.conversions) {
        const Converter& converter = *FindConverter(conversion->files[0].path);
        // Though the bundle must be made anew, the files of this one conversion may be unchanged.
        const bool isKnown = converter.isSlow && last && TakeLastBake(*last, *conversion);
        if (!isKnown) converter.convert(*conversion);
        std::vector<PackedAssetRecord> made;
        for (Conversion::Asset& asset : conversion->assets) {
            // Copied before the next line moves the content away.
            made.push_back({asset.content.path, asset.content.kind, asset.type, asset.bones});
            contents.push_back(std::move(asset.content));
        }
        Append(bundle.record.assets, made);
        Append(bundle.record.references, conversion->references);
        Append(bundle.record.others, conversion->others);
        if (converter.isSlow) {
            // `made` is moved away here, so the bundle's own list of assets has to take its copy
            // before.
            bundle.record.bakes.push_back({conversion->path, SeenOf({conversion.get()}, conversion->others),
                                           conversion->others, std::move(made)});
        }
        // No stop at the first mistake, so one run tells those of all conversions.
        isSound = isSound && conversion->mistakes.empty();
        all.push_back(conversion.get());
    }
    CheckScenes(bundle);
    if (!isSound || !bundle.mistakes.empty()) return;
    bundle.record.seen = SeenOf(all, bundle.record.others);
    const std::string firstSource = bundle.conversions[0]->files[0].disk;
    // Frees memory before the bundle is packed. The pointers in `all` dangle from here on, so
    // SeenOf and the copy of the first source's name must come before.
    bundle.conversions.clear();
    KeepFresh(bundle, engine::WriteBundle(std::move(contents)), firstSource);
}

// As it was made last time, when none of its sources has changed and the file is still there.
bool BundleMaker::TakeOver(const PackedBundleRecord& last, Bundle& bundle) const {
    Conversions all;
    for (const auto& conversion : bundle.conversions) all.push_back(conversion.get());
    // The others are last time's, since what the sources read besides isn't known before they are
    // converted.
    if (last.seen != SeenOf(all, last.others) || !fs::exists(Out(last.FileName()))) return false;
    bundle.record = last;
    return true;
}

// Fills the conversion with what it made last time, when none of the files that it read has changed.
bool BundleMaker::TakeLastBake(const PackedBundleRecord& last, Conversion& conversion) const {
    const auto bake = std::ranges::find(last.bakes, conversion.path, &PackedBakeRecord::path);
    if (bake == last.bakes.end() || bake->seen != SeenOf({&conversion}, bake->others)) return false;
    std::string error;
    const auto file = engine::BundleFile::Open(Out(last.FileName()), error);
    // Gathered aside, so that a failure halfway leaves the conversion untouched for its converter.
    std::vector<Conversion::Asset> assets;
    for (const PackedAssetRecord& asset : bake->assets) {
        const engine::BundleEntry* entry = file ? file->Find(asset.path) : nullptr;
        std::span<const uint8_t> bytes;
        std::shared_ptr<const void> memory;
        if (!entry || !file->Read(*entry, bytes, memory)) return false;
        assets.push_back({{asset.path, asset.kind, {bytes.begin(), bytes.end()}}, asset.type, asset.bones});
    }
    conversion.assets = std::move(assets);
    // SeenOf in Make needs them to give this bake the same fingerprint again.
    conversion.others = bake->others;
    return true;
}

// On the disk, so that a game may be larger than the memory.
void BundleMaker::KeepFresh(Bundle& bundle, const std::vector<uint8_t>& bytes,
                            const std::string& source) const {
    bundle.record.hash = engine::Md5Hex(bytes);
    bundle.record.size = static_cast<int64_t>(bytes.size());
    // 2147483647 bytes still pass, one more is a mistake.
    if (bytes.size() > std::numeric_limits<int32_t>::max()) {
        bundle.mistakes.push_back(
            engine::Format("{0}: its bundle {1} would have {2} bytes, and clients take 2 GB at most: spread "
                           "it over more folders",
                           source, bundle.record.name, bytes.size()));
        return;
    }
    const std::string file = bundle.record.FileName();
    // An existing file is kept and `fresh` stays empty, except for an own bundle, which is written
    // again.
    if (!bundle.record.IsOwn() && fs::exists(Out(file))) return;
    bundle.fresh = Out(file + std::string(freshEnd));
    std::string error;
    if (!engine::ReplaceFile(bundle.fresh, bytes, error))
        bundle.mistakes.push_back(engine::Format("{0}: {1}", bundle.fresh, error));
}

// Changes whenever one of the files may have changed.
std::string BundleMaker::SeenOf(const Conversions& conversions, const std::vector<std::string>& others) {
    std::string seen;
    const auto add = [&](const std::string& disk) {
        std::error_code error;
        // Size and time stand for the content, so no file has to be read. A missing file doesn't
        // throw: both calls then give fixed values, so its loss changes the fingerprint too.
        const auto time = fs::last_write_time(disk, error).time_since_epoch().count();
        seen += engine::Format("{0}|{1}|{2}\n", disk, fs::file_size(disk, error), time);
    };
    for (const Conversion* conversion : conversions) {
        for (const SourceFile& file : conversion->files) add(file.disk);
    }
    // Needs at least one conversion. `others` are paths below the sources' folder, unlike `disk`,
    // so the folder is put before them.
    const std::string& folder = conversions[0]->AllSources().Folder();
    for (const std::string& other : others) add(engine::Format("{0}/{1}", folder, other));
    return engine::Md5Hex(seen);
}
