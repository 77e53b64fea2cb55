#pragma once
// Loads a window's template and makes the window's object, which it owns: users of one path share one object. It
// lies out of sight below the windows' canvas until the window module places it.

#include "engine/scene/scene_object.h"
#include "resources/loaders/asset_file_loader.h"

class UIStaticAssetLoader : public Corvel::AbstractResourceLoader {
  public:
    static constexpr std::string_view typeName = "UIStaticAssetLoader";
    using LoaderMode = Corvel::LoaderMode;

    static std::shared_ptr<UIStaticAssetLoader> Load(std::string_view url,
                                                     Corvel::LoaderDelgate callback = {},
                                                     LoaderMode mode = LoaderMode::Async);
    engine::SceneObject* TheAsset() const { return instance_.Get(); }
    float Progress() const override { return _assetFileLoader ? _assetFileLoader->Progress() : 0; }

  protected:
    void Init(const std::string& url, const Corvel::LoaderArgs& args) override;
    void OnFinish(Corvel::LoadedObject result) override;
    void Revive() override;
    void DoDispose() override;
    std::string_view TypeName() const override { return typeName; }

  private:
    std::shared_ptr<Corvel::AssetFileLoader> _assetFileLoader;
    engine::Ref<engine::SceneObject> instance_;
};
