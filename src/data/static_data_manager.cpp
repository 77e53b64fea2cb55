#include "data/static_data_manager.h"

#include "core/game_const.h"
#include "core/log.h"
#include "data/static_data_center.h"
#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/asset/asset_bundle_manifest.h"
#include "engine/scene/scene_object.h"
#include "resources/bundle_names.h"

// The asset on its way, with the bundles that it needs.
struct StaticDataManager::Load {
    Load() {
        const std::string folder = engine::Application::ContentPath() + "/";
        const auto list = engine::AssetBundle::Open(folder + "StreamingAssets");
        const auto manifest = list ? list->Load<engine::AssetBundleManifest>("AssetBundleManifest") : nullptr;
        if (!manifest) return;
        bool isShader = false;
        const std::string name =
            BundleNames::MappingAssetToBundle(GameConst::MD5Bundle, GameConst::staticDataAssetPath, isShader);
        for (const std::string& file : manifest->GetAllAssetBundles()) {
            if (!file.starts_with(name + "_")) continue;
            for (const std::string& needed : manifest->GetAllDependencies(file)) Open(folder + needed);
            Open(folder + file);
            if (!bundles.empty()) {
                request = bundles.back()->LoadAsync(GameConst::staticDataAssetPath,
                                                    engine::TypeOf<engine::Template>());
            }
            return;
        }
    }
    ~Load() {
        for (const auto& bundle : bundles) bundle->Unload(false);
    }

    void Open(const std::string& path) {
        if (auto bundle = engine::AssetBundle::Open(path)) bundles.push_back(std::move(bundle));
    }
    bool IsCompleted() const { return !request || request->isDone; }
    std::shared_ptr<engine::Template> Asset() const {
        return request ? request->Result<engine::Template>() : nullptr;
    }

    std::vector<std::shared_ptr<engine::AssetBundle>> bundles;
    engine::AssetRequestPtr request;
};

StaticDataManager::StaticDataManager() = default;
StaticDataManager::~StaticDataManager() = default;

VoskStaticDataCenter* StaticDataManager::DataCenter() const {
    return dataCenter.Get();
}

engine::Routine StaticDataManager::Init() {
    progress = 0;
    ReleaseAssets();
    fileLoader = std::make_unique<Load>();
    while (fileLoader && !fileLoader->IsCompleted()) co_await engine::NextFrame{};
    if (TakeCenter()) progress = 1;
}

void StaticDataManager::InitAllConfig() {
    StartRoutine(InitConfig());
}

engine::Routine StaticDataManager::InitConfig() {
    fileLoader = std::make_unique<Load>();
    while (fileLoader && !fileLoader->IsCompleted()) co_await engine::NextFrame{};
    if (TakeCenter()) allDataOk = true;
}

bool StaticDataManager::TakeCenter() {
    const std::shared_ptr<engine::Template> asset = fileLoader ? fileLoader->Asset() : nullptr;
    auto* center = asset && asset->root ? asset->root->GetComponent<VoskStaticDataCenter>() : nullptr;
    if (!center) {
        LogMgr::ErrorParam(LogMgr::General, "init datacenter from ab failed");
        return !asset && dataCenter;
    }
    if (std::find(kept_.begin(), kept_.end(), asset) == kept_.end()) kept_.push_back(asset);
    dataCenter = center;
    StartRoutine(center->InitPriorTables());
    return true;
}

void StaticDataManager::InitAllTables() {
    if (dataCenter) dataCenter->InitAllTables();
}

void StaticDataManager::ReleaseAssets() {
    fileLoader.reset();
}

void StaticDataManager::Destroyed() {
    VoskSingleton::Destroyed();
    ReleaseAssets();
}
