#pragma once
// Opens one bundle file, wherever the catalogues say it lies, and fetches it first when it is an add-on that
// isn't on the device. Bundles go by file names. What was taken from a bundle stays when its loader is
// disposed.

#include "engine/asset/asset_bundle.h"
#include "engine/scene/routine.h"
#include "resources/loaders/resource_loader.h"

namespace Corvel {

class AssetBundleLoader : public AbstractResourceLoader {
  public:
    static constexpr std::string_view typeName = "AssetBundleLoader";
    using CAssetBundleLoaderDelegate =
        engine::Callback<void(bool, const std::shared_ptr<engine::AssetBundle>&)>;

    // Hold it until Release. None for an empty name.
    static std::shared_ptr<AssetBundleLoader> Load(std::string_view url, bool loadDep = false,
                                                   CAssetBundleLoaderDelegate callback = {},
                                                   LoaderMode loaderMode = LoaderMode::Async);

    std::shared_ptr<engine::AssetBundle> Bundle() const {
        return std::dynamic_pointer_cast<engine::AssetBundle>(ResultObject());
    }
    const std::string& RelativeResourceUrl() const { return Url(); }
    static engine::Event<const std::string&> NewAssetBundleLoaderEvent;  // a bundle load begins

    CoroutionName StartKind(const LoaderArgs& args) const override {
        return args.mode == LoaderMode::Sync ? CoroutionName::ForceSync : CoroutionName::Bundle;
    }

  protected:
    void Init(const std::string& url, const LoaderArgs& args) override;
    void DoDispose() override;
    std::string_view TypeName() const override { return typeName; }

  private:
    using Self = std::shared_ptr<AssetBundleLoader>;
    static engine::Routine LoadBundle(Self self, std::string file, LoaderArgs args);
    static engine::Routine WarmUpShaders(std::shared_ptr<engine::AssetBundle> bundle, std::string path,
                                         LoaderMode mode);

    std::vector<Self> depLoaders_;
    bool shaderViriantWarmupDone_ = false;
};

// Asks the launcher for an add-on bundle and waits for it. Empty when the bundle has come, else the reason.
// With `keepsTrying` a file that the server doesn't have yet is asked for again. Meanwhile the loader leaves
// its place in the queue to others.
engine::RoutineOf<std::string> FetchAddon(std::shared_ptr<AbstractResourceLoader> loader, std::string file,
                                          bool keepsTrying);

}  // namespace Corvel
