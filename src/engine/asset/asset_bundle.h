#pragma once
// An open bundle: hands out the assets in it. Assets are shared, so asking twice gives the same object while
// somebody holds it. What an asset refers to is looked for in its own bundle, then in all others that are
// open, so a bundle's dependencies are opened before it. One file may be open several times. Main thread
// only.

#include "engine/asset/asset_loader.h"
#include "engine/asset/bundle_file.h"

namespace engine {

class Template;

// A load that goes on in the background. It always ends, with no result when it failed. In a routine:
//     const AssetRequestPtr request = co_await bundle->LoadAsync(path);
struct AssetRequest {
    bool isDone = false;
    bool Done() const { return isDone; }
    std::vector<std::shared_ptr<Asset>> results;
    double cost = 0;  // seconds of the main thread that making the assets took

    template <class T>
    std::shared_ptr<T> Result() const {
        return results.empty() ? nullptr : std::dynamic_pointer_cast<T>(results.front());
    }
};
using AssetRequestPtr = std::shared_ptr<const AssetRequest>;

class AssetBundle : public Asset {
    TARN_TYPE(AssetBundle, Asset, "AssetBundle")
  public:
    // None, with one log line, for a missing, cut or altered file.
    static std::shared_ptr<AssetBundle> Open(std::string_view path);
    static AssetRequestPtr OpenAsync(std::string_view path);
    static std::shared_ptr<AssetBundle> FromMemory(std::vector<uint8_t> bytes, std::string_view name);
    AssetBundle();
    ~AssetBundle() override;

    std::vector<std::string> AssetNames() const;  // full paths in lower case, sorted
    bool Contains(std::string_view path) const;
    bool HoldsScenes() const;  // then its scenes are found by name, and nothing else is to be had from it

    // By full path or by file name alone, with or without its extension; case is ignored. None when there is
    // no such asset of that type.
    std::shared_ptr<Asset> Load(std::string_view path, const TypeInfo& type = TypeOf<Asset>());
    template <class T>
    std::shared_ptr<T> Load(std::string_view path) {
        return std::static_pointer_cast<T>(Load(path, TypeOf<T>()));
    }
    std::vector<std::shared_ptr<Asset>> LoadAll(const TypeInfo& type = TypeOf<Asset>());
    AssetRequestPtr LoadAsync(std::string_view path, const TypeInfo& type = TypeOf<Asset>());
    AssetRequestPtr LoadAllAsync(const TypeInfo& type = TypeOf<Asset>());
    // Those whose kind is read by a worker (AssetKind::fill), so that nobody has to wait for them later. None
    // when there are none. Keep the results until what refers to them is loaded.
    AssetRequestPtr LoadSlowAsync();

    // Ends it; loading from it gives nothing from now on. The objects taken from it stay, or count as
    // destroyed for every handle.
    void Unload(bool withObjects);

    // A scene of any open bundle, by its file's name without folder and extension.
    static std::shared_ptr<Template> FindScene(std::string_view name);

  private:
    class Neighbours;
    struct Unpacked {
        const BundleEntry* entry;
        std::span<const uint8_t> bytes;
        std::shared_ptr<const void> memory;
        bool isSound;
        std::shared_ptr<Asset> filled;
    };

    static std::shared_ptr<AssetBundle> Make(std::shared_ptr<const BundleFile> file, std::string_view path,
                                             const std::string& error);
    static void Fill(const BundleFile& file, Unpacked& one);
    const BundleEntry* Find(std::string_view path) const;
    std::vector<const BundleEntry*> EntriesOf(const TypeInfo& type) const;
    std::weak_ptr<Asset>& Loaded(const BundleEntry& entry) {
        return loaded_[&entry - file_->Entries().data()];
    }
    static Unpacked Unpack(const BundleFile& file, const BundleEntry& entry);
    std::shared_ptr<Asset> LoadEntry(const BundleEntry& entry, const Unpacked* unpacked = nullptr);
    AssetRequestPtr LoadAsync(std::vector<const BundleEntry*> entries, const TypeInfo& type);

    std::shared_ptr<const BundleFile> file_;
    std::vector<std::weak_ptr<Asset>> loaded_;  // by entry
};

}  // namespace engine
