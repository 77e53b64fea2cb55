/*
 * Loads the static data template and takes its centre into use. Init and InitConfig both drop the
 * previous loader, start a new one and poll it once a frame, then let TakeCenter judge the result;
 * they differ in what success sets, progress or allDataOk. InitAllTables is a separate step and
 * does nothing until a centre has been taken.
 */
#include "data/static_data_manager.h"

#include "core/game_const.h"
#include "core/log.h"
#include "data/static_data_center.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "resources/loaders/asset_file_loader.h"

StaticDataManager::StaticDataManager() = default;
StaticDataManager::~StaticDataManager() = default;

VoskStaticDataCenter* StaticDataManager::DataCenter() const {
    return dataCenter.Get();
}

engine::Routine StaticDataManager::Init() {
    progress = 0;
    ReleaseAssets();
    fileLoader = Corvel::AssetFileLoader::Load(GameConst::staticDataAssetPath);
    while (fileLoader && !fileLoader->IsCompleted()) co_await engine::NextFrame{};
    if (TakeCenter()) progress = 1;
}

void StaticDataManager::InitAllConfig() {
    StartRoutine(InitConfig());
}

engine::Routine StaticDataManager::InitConfig() {
    ReleaseAssets();
    fileLoader = Corvel::AssetFileLoader::Load(GameConst::staticDataAssetPath);
    while (fileLoader && !fileLoader->IsCompleted()) co_await engine::NextFrame{};
    if (TakeCenter()) allDataOk = true;
}

bool StaticDataManager::TakeCenter() {
    const std::shared_ptr<engine::Asset> loaded = fileLoader ? fileLoader->Asset() : nullptr;
    const auto asset = std::dynamic_pointer_cast<engine::Template>(loaded);
    auto* center = asset && asset->root ? asset->root->GetComponent<VoskStaticDataCenter>() : nullptr;
    // A centre without its tables is none: they stand in a bundle of their own, which may be missing or
    // damaged.
    if (!center || !center->tables) {
        LogMgr::ErrorParam(LogMgr::General, "init datacenter from ab failed");
        // True only when the load brought no asset at all and an earlier centre is there to go on
        // with. An asset that arrived without a centre or its tables gives false, though
        // dataCenter keeps its old value.
        return !loaded && dataCenter;
    }
    if (std::find(kept_.begin(), kept_.end(), asset) == kept_.end()) kept_.push_back(asset);
    dataCenter = center;
    // Only started here: the routine waits a frame before its first table, so progress can be 1
    // before the map table is initialised.
    StartRoutine(center->InitPriorTables());
    return true;
}

void StaticDataManager::InitAllTables() {
    if (dataCenter) dataCenter->InitAllTables();
}

void StaticDataManager::ReleaseAssets() {
    if (fileLoader) fileLoader->Release();
    fileLoader = nullptr;
}

void StaticDataManager::Destroyed() {
    VoskSingleton::Destroyed();
    ReleaseAssets();
}
