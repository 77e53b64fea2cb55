#pragma once
// Loads one asset by its project path: the way in which most of the client gets scenes, canvases, tables and
// templates. It opens the asset's bundle and all that this depends on, and holds them until it is disposed;
// an add-on bundle that isn't on the device is fetched first. A Sync load is complete when Load returns.
//     loader_ = Corvel::AssetFileLoader::Load(path, {this, &Window::OnLoaded});   ...   loader_->Release();

#include "resources/loaders/asset_bundle_loader.h"

namespace engine {
class Renderer;
}

namespace Corvel {

class AssetFileLoader : public AbstractResourceLoader {
  public:
    static constexpr std::string_view typeName = "AssetFileLoader";
    using AssetFileBridgeDelegate = LoaderDelgate;

    // Hold it until Release. None for an empty path. AssetType::Sprite gives all assets of the bundle as an
    // AssetList.
    static std::shared_ptr<AssetFileLoader> Load(std::string_view path, AssetFileBridgeDelegate callback = {},
                                                 LoaderMode loaderMode = LoaderMode::Async,
                                                 AssetType type = AssetType::One);

    std::shared_ptr<engine::Asset> Asset() const {
        return std::dynamic_pointer_cast<engine::Asset>(ResultObject());
    }
    template <class T>
    std::shared_ptr<T> Asset() const {
        return std::dynamic_pointer_cast<T>(ResultObject());
    }
    bool IsLoadAssetBundle() const { return isLoadAssetBundle_; }
    bool IsSceneAsset() const {
        return isSceneAsset_;
    }  // then the result only says that the scene can be opened
    float Progress() const override { return bundleLoader_ ? bundleLoader_->Progress() : 0; }

    static bool IsEditorLoadAsset(std::string_view path);
    static bool IsKnown(std::string_view path);  // some catalogue names it, be it here or an add-on
    static void RefreshMaterialsShaders(engine::Renderer& renderer);  // finds each shader again by its name

    bool IsWaitingForAddon() const override;
    CoroutionName StartKind(const LoaderArgs& args) const override {
        return args.mode == LoaderMode::Sync ? CoroutionName::ForceSync : CoroutionName::AssetFile;
    }

  protected:
    void Init(const std::string& url, const LoaderArgs& args) override;
    void DoDispose() override;
    std::string_view TypeName() const override { return typeName; }

  private:
    using Self = std::shared_ptr<AssetFileLoader>;
    static engine::Routine LoadAsset(Self self, std::string path, LoaderArgs args);
    static engine::Routine LoadFromBundle(Self self, std::string path, LoaderArgs args);
    static engine::Routine TakeAsset(Self self, std::string path, LoaderArgs args);
    // The file of the asset's bundle, which is fetched first when it is an add-on; empty when it can't be
    // had.
    static engine::RoutineOf<std::string> FindBundle(Self self, std::string path);
    void FinishWatched(const LoadedObject& result, const std::string& path, double cost);
    void GiveBackBundles();

    std::shared_ptr<AssetBundleLoader> bundleLoader_;
    std::vector<std::shared_ptr<AssetBundleLoader>> depBundleLoaders_;
    bool isLoadAssetBundle_ = false, isSceneAsset_ = false;
};

}  // namespace Corvel
