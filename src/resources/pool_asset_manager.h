#pragma once
// Hands out scene objects made from templates and takes them back: effects, overhead nodes, parts of
// characters.
//     request_ = PoolAssetManager::Instance()->LoadAsset(PoolType::Effect, path, {this, &Fire::OnLoaded});
//     ...
//     PoolAssetManager::Instance()->UnloadAsset(request_);     // at any time, also while it loads
// While somebody plays, requests wait by type, the newest first, and a frame makes instances for a few
// milliseconds only. Templates stay loaded while they are in use, and after that as their PoolAssetConfig
// says. Main thread only.

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/base/clock.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/spawn_pool.h"
#include "resources/loaders/asset_file_loader.h"
#include "resources/pool_asset_config.h"

class PoolAssetPlus;

// By how soon requests are served
TARN_ENUM(PoolType, int32_t, UI = 0, Map = 1, Character = 2, Effect = 3, MapDeco = 4, General = 5, Count = 6)

using PoolAssetDelegate = engine::Callback<void(bool, engine::SceneObject*)>;

// The loader of one template.
class PoolAssetLoader : public Corvel::AbstractResourceLoader {
  public:
    static constexpr std::string_view typeName = "PoolAssetLoader";
    using Delegate = engine::Callback<void(bool, const std::shared_ptr<engine::Template>&)>;

    static std::shared_ptr<PoolAssetLoader> Load(std::string_view url, Delegate callback = {},
                                                 Corvel::LoaderMode loaderMode = Corvel::LoaderMode::Async);

    PoolAssetLevel level = PoolAssetLevel::Level_1_Cull_Release;
    std::shared_ptr<engine::Template> TheAsset() const {
        return std::dynamic_pointer_cast<engine::Template>(ResultObject());
    }
    float Progress() const override { return assetFileLoader_ ? assetFileLoader_->Progress() : 0; }
    bool IsWaitingForAddon() const override {
        return assetFileLoader_ && assetFileLoader_->IsWaitingForAddon();
    }
    bool HasFailed() const { return IsCompleted() && !TheAsset(); }

  protected:
    void Init(const std::string& path, const Corvel::LoaderArgs& args) override;
    void DoDispose() override;
    std::string_view TypeName() const override { return typeName; }

  private:
    std::shared_ptr<Corvel::AssetFileLoader> assetFileLoader_;
};

// One request. Its maker keeps it to cancel it or to give the instance back.
struct PoolAssetLoadState {
    int tag = 0;  // free for its maker
    std::string TemplateName;
    bool IsLoading = true;
    bool OpenWhenFinish = true;  // false once it was cancelled
    bool startLoadAsset = true;  // whether the callback may run
    bool lazyActive = false;
    PoolAssetDelegate Callback;
    std::shared_ptr<PoolAssetLoader> AssetLoader;
    engine::Ref<engine::SceneObject> TheAsset;  // none until it is made, and again when it has gone back

    void OnLoadedCallback(bool isOk, engine::SceneObject* instance);
};
using PoolAssetLoadStatePtr = std::shared_ptr<PoolAssetLoadState>;

class PoolAssetManager : public VoskSingleton<PoolAssetManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(PoolAssetManager, VoskSingleton, "PoolAssetManager")
  public:
    static constexpr int MAX_LOADING_NUM = 300;  // templates that load at once while a level loads

    PoolAssetLoadStatePtr LoadAsset(PoolType type, std::string_view url, PoolAssetDelegate callback,
                                    Corvel::LoaderMode loaderMode = Corvel::LoaderMode::Async,
                                    bool lazyActive = false);
    void UnloadAsset(const PoolAssetLoadStatePtr& loadState);

    // Without waiting in line: the instance is made as soon as the template is there.
    void Load(std::string_view url, PoolAssetDelegate callback,
              Corvel::LoaderMode loaderMode = Corvel::LoaderMode::Async, bool lazyActive = false);
    void Unload(std::string_view url, engine::SceneObject* obj);
    void Preload(std::string_view url, Corvel::LoaderMode loaderMode = Corvel::LoaderMode::Async);

    void RegisterConfig(std::string_view filename, PoolAssetLevel level, bool cullDespawned, int cullAbove,
                        int preloadAmount);
    void RegisterPathConfig(std::string_view path, PoolAssetLevel level, bool cullDespawned, int cullAbove,
                            int preloadAmount);

    // An instance attached below another one goes back with it.
    void AttachToParent(engine::SceneObject* poolObj, engine::SceneObject* parentObj,
                        bool worldPositionStays = true);
    void DetachFromParent(engine::SceneObject* poolObj);
    void RemoveSpawned(engine::SceneObject* obj);  // it was destroyed, not given back

    void TryReleaseLoader(const std::shared_ptr<PoolAssetLoader>& loader, bool unloadScene);
    void CullPool();
    void AssigneAssetPlusAfterInit();
    engine::SceneObject* SpawnedWorld() const {
        return spawnedWorld_.Get();
    }  // parent of what stands in the world
    engine::SpawnPool* Pool() const { return pool_.Get(); }
    int DebugQueueSize = 0, DebugListSize = 0;  // requests that wait and that load, after the last update

    engine::Routine Init() override;
    double InitProgress() const override { return progress_; }
    void OnSceneUnloaded() override { CullPool(); }
    void Created() override;
    void Update() override;

  private:
    engine::SpawnPool& OpenPool();
    engine::Routine ServeDirectly(PoolAssetLoadStatePtr loadState);
    // The template has come, or can't be had.
    void Serve(const PoolAssetLoadStatePtr& loadState, const std::shared_ptr<engine::Template>& source);
    engine::SceneObject* Make(const PoolAssetLoadStatePtr& loadState, const std::string& url,
                              const std::shared_ptr<engine::Template>& source, bool lazyActive);
    void ServeRunning();
    const PoolAssetConfig* ConfigFor(std::string_view url) const;
    std::shared_ptr<PoolAssetLoader> FindLoader(std::string_view url) const;

    engine::OrderedMap<std::string, std::shared_ptr<PoolAssetLoader>> loaders_;  // by template path
    engine::HashMap<std::string, PoolAssetConfig> configs_, pathConfigs_;        // by file name; by folder
    engine::Ref<engine::SpawnPool> pool_;
    engine::Ref<engine::SceneObject> spawnedWorld_;
    std::array<std::vector<PoolAssetLoadStatePtr>, static_cast<size_t>(PoolType::Count)> waitingQueue_;
    std::vector<PoolAssetLoadStatePtr> runningList_;
    double madeFor_ = 0;  // seconds that this frame has spent on making instances
    double progress_ = 0;
};
