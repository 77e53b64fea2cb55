/*
 * Opens bundles and turns their entries into shared assets. Each way of loading ends in LoadEntry,
 * which hands out the object that is still alive or makes a new one, from bytes read on the spot
 * or by a worker beforehand. References inside an asset come back to LoadEntry through Neighbours,
 * so loading is recursive. The list of open bundles and the chain of entries in loading are shared
 * by all bundles without a lock. Unloading swaps the file for an empty one, so comparing file
 * pointers tells whether a bundle was unloaded in between.
 */
#include "engine/asset/asset_bundle.h"

#include <algorithm>

#include "engine/asset/damage.h"
#include "engine/base/clock.h"
#include "engine/base/console.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "engine/base/worker.h"
#include "engine/scene/template.h"

namespace engine {

Event<const std::string&> onBundleDamage;

namespace {

// Plain pointers that keep no bundle alive: Make adds them, and Unload, which the destructor calls
// too, takes them out.
std::vector<AssetBundle*> openBundles;      // the latest last
std::vector<const BundleEntry*> inLoading;  // from the outermost to the one that it refers to

// Stands in for the file of a bundle that is new or unloaded, so file_ is never null and the
// methods need no check for it.
const std::shared_ptr<const BundleFile>& NoFile() {
    static const std::shared_ptr<const BundleFile> none = std::make_shared<BundleFile>();
    return none;
}

}  // namespace

// Where the assets of one bundle find what they refer to.
class AssetBundle::Neighbours : public AssetSource {
  public:
    explicit Neighbours(AssetBundle& home) : home_(home) {}

    std::shared_ptr<Asset> LoadAsset(std::string_view path) override {
        if (const BundleEntry* entry = home_.file_->Find(path)) return home_.LoadEntry(*entry);
        // From the latest to the oldest: when two open bundles have the same path, the one opened
        // last wins. The search by bare file name in AssetBundle::Find isn't used for references.
        for (size_t i = openBundles.size(); i-- > 0;) {
            if (const BundleEntry* entry = openBundles[i]->file_->Find(path))
                return openBundles[i]->LoadEntry(*entry);
        }
        return nullptr;
    }

  private:
    AssetBundle& home_;
};

// The common end of all ways to open. It changes the list of open bundles, so OpenAsync calls it
// only in the part that runs on the main thread.
std::shared_ptr<AssetBundle> AssetBundle::Make(std::shared_ptr<const BundleFile> file, std::string_view path,
                                               const std::string& error) {
    if (!file) {
        LogError("The bundle {0} can't be opened: {1}", path, error);
        onBundleDamage(std::string(path));
        return nullptr;
    }
    auto bundle = std::make_shared<AssetBundle>();
    bundle->name = path;
    // One slot for each entry, since Loaded uses an entry's position in the file as the index. The
    // file is moved away in the next line, so its size is needed first.
    bundle->loaded_.resize(file->Entries().size());
    bundle->file_ = std::move(file);
    openBundles.push_back(bundle.get());
    return bundle;
}

std::shared_ptr<AssetBundle> AssetBundle::Open(std::string_view path) {
    std::string error;
    std::shared_ptr<const BundleFile> file = BundleFile::Open(path, error);
    return Make(std::move(file), path, error);
}

AssetRequestPtr AssetBundle::OpenAsync(std::string_view path) {
    struct Opened {
        std::shared_ptr<const BundleFile> file;
        std::string error;
    };
    auto request = std::make_shared<AssetRequest>();
    auto opened = std::make_shared<Opened>();
    // The worker touches nothing but the file and the error text; the bundle itself is made in the
    // second function.
    RunInBackground([=, path = std::string(path)] { opened->file = BundleFile::Open(path, opened->error); },
                    [=, path = std::string(path)] {
                        if (auto bundle = Make(opened->file, path, opened->error))
                            request->results = {bundle};
                        // Set after a failure too, so that whoever waits goes on with empty
                        // results.
                        request->isDone = true;
                    });
    return request;
}

std::shared_ptr<AssetBundle> AssetBundle::FromMemory(std::vector<uint8_t> bytes, std::string_view name) {
    std::string error;
    std::shared_ptr<const BundleFile> file = BundleFile::FromMemory(std::move(bytes), error);
    return Make(std::move(file), name, error);
}

AssetBundle::AssetBundle() : file_(NoFile()) {}

AssetBundle::~AssetBundle() {
    Unload(false);
}

void AssetBundle::Unload(bool withObjects) {
    std::erase(openBundles, this);
    if (withObjects) {
        for (const std::weak_ptr<Asset>& loaded : loaded_) {
            // Only objects that somebody still holds are left to retire; the others have expired.
            if (const std::shared_ptr<Asset> asset = loaded.lock()) asset->Retire();
        }
    }
    loaded_.clear();
    file_ = NoFile();
}

std::vector<std::string> AssetBundle::AssetNames() const {
    std::vector<std::string> names;
    for (const BundleEntry& entry : file_->Entries()) names.push_back(ToLower(file_->PathOf(entry)));
    std::sort(names.begin(), names.end());
    return names;
}

bool AssetBundle::Contains(std::string_view path) const {
    return Find(path) != nullptr;
}

bool AssetBundle::HoldsScenes() const {
    const std::span<const BundleEntry> entries = file_->Entries();
    return std::any_of(entries.begin(), entries.end(),
                       [&](const BundleEntry& entry) { return file_->KindOf(entry) == "Scene"; });
}

const BundleEntry* AssetBundle::Find(std::string_view path) const {
    if (const BundleEntry* entry = file_->Find(path)) return entry;
    // A path with a folder has to match in the file's own search. A bare name is compared with
    // each entry: "Hero" and "hero.png" both find "ui/Hero.png". Among several alike the first in
    // the file's order is taken.
    if (path.find('/') != std::string_view::npos) return nullptr;
    const std::string name = ToLower(path);
    for (const BundleEntry& entry : file_->Entries()) {
        const std::string other = ToLower(FileOf(file_->PathOf(entry)));
        if (other == name || WithoutEnding(other) == name) return &entry;
    }
    return nullptr;
}

AssetBundle::Unpacked AssetBundle::Unpack(const BundleFile& file, const BundleEntry& entry) {
    Unpacked unpacked{&entry, {}, nullptr, false, nullptr};
    // The bytes are only a view, so the memory is handed on together with them.
    unpacked.isSound = file.Read(entry, unpacked.bytes, unpacked.memory);
    return unpacked;
}

// Runs on a worker, for entries whose kind gave an object to fill. A failure clears isSound, and
// LoadEntry later reports the entry as damaged on the main thread.
void AssetBundle::Fill(const BundleFile& file, Unpacked& one) {
    const AssetKind* kind = FindAssetKind(file.KindOf(*one.entry));
    const std::string error =
        kind->fill(*one.filled, {reinterpret_cast<const char*>(one.bytes.data()), one.bytes.size()});
    if (error.empty()) return;
    LogError("{0}: {1}", file.PathOf(*one.entry), error);
    one.isSound = false;
}

std::shared_ptr<Asset> AssetBundle::LoadEntry(const BundleEntry& entry, const Unpacked* unpacked) {
    if (std::shared_ptr<Asset> loaded = Loaded(entry).lock()) return loaded;
    const std::string_view path = file_->PathOf(entry);
    // If A refers to B and B to A, the chain holds A and B when A is asked for again. The slot
    // can't show this, as it is filled only after loading; without the check the recursion
    // wouldn't end.
    if (std::find(inLoading.begin(), inLoading.end(), &entry) != inLoading.end()) {
        LogError("{0} refers to itself through other assets", path);
        return nullptr;
    }
    const std::shared_ptr<const BundleFile> file = file_;  // a loader may unload the bundle
    const Unpacked own = unpacked ? *unpacked : Unpack(*file, entry);
    if (!own.isSound) {
        LogError("{0} in the bundle {1} is damaged", path, name);
        onBundleDamage(name);
        return nullptr;
    }
    inLoading.push_back(&entry);
    Neighbours neighbours(*this);
    std::shared_ptr<Asset> asset =
        LoadPacked(file->KindOf(entry), {path, own.bytes, own.memory, own.filled}, neighbours);
    inLoading.pop_back();
    // Unload empties the slots, so after it there is no place to write to. The asset is still
    // returned.
    if (file == file_) Loaded(entry) = asset;
    return asset;
}

std::shared_ptr<Asset> AssetBundle::Load(std::string_view path, const TypeInfo& type) {
    const BundleEntry* entry = Find(path);
    return entry ? TakeAs(LoadEntry(*entry), type) : nullptr;
}

// By path. Whatever can't be of the type is left out without being loaded.
std::vector<const BundleEntry*> AssetBundle::EntriesOf(const TypeInfo& type) const {
    std::vector<const BundleEntry*> entries;
    for (const BundleEntry& entry : file_->Entries()) {
        const AssetKind* kind = FindAssetKind(file_->KindOf(entry));
        // Kept are unknown kinds, kinds that can be taken as the type, and kinds whose type is a
        // base of it. In the last case only the loaded object shows what it is, so callers still
        // pass it through TakeAs.
        if (!kind || CanBeTakenAs(*kind->type, type) || type.IsA(*kind->type)) entries.push_back(&entry);
    }
    std::sort(entries.begin(), entries.end(), [&](const BundleEntry* a, const BundleEntry* b) {
        return file_->PathOf(*a) < file_->PathOf(*b);
    });
    return entries;
}

std::vector<std::shared_ptr<Asset>> AssetBundle::LoadAll(const TypeInfo& type) {
    std::vector<std::shared_ptr<Asset>> all;
    for (const BundleEntry* entry : EntriesOf(type)) {
        // Entries that fail or turn out to be of another type are skipped, so there may be fewer
        // results than entries.
        if (std::shared_ptr<Asset> asset = TakeAs(LoadEntry(*entry), type)) all.push_back(std::move(asset));
    }
    return all;
}

AssetRequestPtr AssetBundle::LoadAsync(std::string_view path, const TypeInfo& type) {
    const BundleEntry* entry = Find(path);
    // An unknown path becomes an empty list, so the caller still gets a request that ends, without
    // results.
    return LoadAsync(entry ? std::vector{entry} : std::vector<const BundleEntry*>(), type);
}

AssetRequestPtr AssetBundle::LoadAllAsync(const TypeInfo& type) {
    return LoadAsync(EntriesOf(type), type);
}

AssetRequestPtr AssetBundle::LoadSlowAsync() {
    std::vector<const BundleEntry*> slow;
    for (const BundleEntry& entry : file_->Entries()) {
        const AssetKind* kind = FindAssetKind(file_->KindOf(entry));
        // What is still alive needs no second reading.
        if (kind && kind->begin && Loaded(entry).expired()) slow.push_back(&entry);
    }
    return slow.empty() ? nullptr : LoadAsync(slow, TypeOf<Asset>());
}

// Workers read and unpack the bytes; the objects are made on the main thread.
AssetRequestPtr AssetBundle::LoadAsync(std::vector<const BundleEntry*> entries, const TypeInfo& type) {
    auto request = std::make_shared<AssetRequest>();
    auto unpacked = std::make_shared<std::vector<Unpacked>>();
    for (const BundleEntry* entry : entries) {
        const AssetKind* kind = FindAssetKind(file_->KindOf(*entry));
        // The empty object is made here, before the worker starts, and the worker only fills it.
        // An entry that is already loaded gets none, because LoadEntry will return the living
        // object.
        const bool isSlow = kind && kind->begin && Loaded(*entry).expired();
        unpacked->push_back({entry, {}, nullptr, false, isSlow ? kind->begin() : nullptr});
    }
    RunInBackground(
        [=, file = file_] {
            for (Unpacked& one : *unpacked) {
                one.isSound = file->Read(*one.entry, one.bytes, one.memory);
                if (one.isSound && one.filled) Fill(*file, one);
            }
        },
        [=, this, self = Ref<AssetBundle>(this), file = file_, &type] {
            const Stopwatch making;
            if (self && file == file_) {
                for (const Unpacked& one : *unpacked) {
                    std::shared_ptr<Asset> asset = TakeAs(LoadEntry(*one.entry, &one), type);
                    if (asset) request->results.push_back(std::move(asset));
                }
            }
            request->cost = making.Seconds();
            unpacked->clear();  // assets may end on this thread only
            request->isDone = true;
        });
    return request;
}

std::shared_ptr<Template> AssetBundle::FindScene(std::string_view name) {
    const std::string wanted = ToLower(name);
    for (size_t i = openBundles.size(); i-- > 0;) {
        AssetBundle& bundle = *openBundles[i];
        for (const BundleEntry& entry : bundle.file_->Entries()) {
            if (bundle.file_->KindOf(entry) != "Scene") continue;
            if (ToLower(StemOf(bundle.file_->PathOf(entry))) != wanted) continue;
            // The first match decides: if it can't be loaded, the result is null and no older
            // bundle is tried. The cast relies on the kind "Scene" being loaded as a Template.
            return std::static_pointer_cast<Template>(bundle.LoadEntry(entry));
        }
    }
    return nullptr;
}

}  // namespace engine
