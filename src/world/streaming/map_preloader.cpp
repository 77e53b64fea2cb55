#include "world/streaming/map_preloader.h"

#include <filesystem>

#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/maps.h"
#include "engine/base/format.h"
#include "engine/scene/template.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"
#include "world/streaming/map_loader.h"

void MapPreloader::StartPreload(int levelId, int levelPoint) {
    Start({.levelId = levelId, .pointId = levelPoint});
}

void MapPreloader::StartPreloadByTeleportData(int levelId, int serverX, int serverY) {
    Start({.levelId = levelId, .useTeleportTable = true, .serverX = serverX, .serverY = serverY});
}

void MapPreloader::Start(const Target& target) {
    if (target == target_) return;
    Release();
    target_ = target;
    StartRoutine(loadingCo, Preload());
}

void MapPreloader::Release() {
    loadingCo.Stop();
    ++run_;
    target_ = {};
    if (const auto loader = std::exchange(fileLoader, nullptr)) loader->Release();
    PoolAssetManager* pools = PoolAssetManager::Instance();
    for (auto& [id, instance] : std::exchange(instances_, {})) {
        if (instance.object && pools) pools->Unload(instance.path, instance.object.Get());
    }
    for (const auto& loader : std::exchange(lightmapLoaders, {})) loader->Release();
}

bool MapPreloader::FindDestPosition(const MapLoader& level, engine::Vec3& position) const {
    if (target_.useTeleportTable) {
        const float unit = game::Env().meterPerServerUnit;
        position = level.cornerMin + engine::Vec3(static_cast<float>(target_.serverX) * unit, 0,
                                                  static_cast<float>(target_.serverY) * unit);
        return true;
    }
    for (const ArrivalPoint& point : level.arrivalPoints) {
        if (point.id != target_.pointId) continue;
        position = point.position;
        return true;
    }
    position = engine::zero3;
    return false;
}

// The level's template is only read, and fileLoader keeps it as long as this runs.
engine::Routine MapPreloader::Preload() {
    const auto* row = game::Row(&VoskStaticDataCenter::mapTable, target_.levelId);
    if (!row) co_return;
    const std::string folder = std::filesystem::path(std::string(row->path)).parent_path().generic_string();
    fileLoader =
        Corvel::AssetFileLoader::Load(engine::Format("{0}/{1}", folder, GameConst::mapLoaderPrefabName));
    co_await engine::WaitUntil([this] { return fileLoader->IsCompleted(); });
    const auto source = fileLoader->Asset<engine::Template>();
    const auto* level = source && source->root ? source->root->GetComponent<MapLoader>() : nullptr;
    const MapNode* node = level ? level->mapNode.Get() : nullptr;
    if (!node) co_return;
    for (const LightmapData& lightmap : node->lightmaps) {
        co_await LoadLightmap(lightmap.farPath);
        co_await LoadLightmap(lightmap.nearPath);
        co_await LoadLightmap(lightmap.shadowMask);
    }
    engine::Vec3 arrival;
    if (!FindDestPosition(*level, arrival)) co_return;
    std::unordered_map<int, const InstanceNode*> nodes;
    for (const InstanceNode& instance : node->insNodes) nodes.emplace(instance.instanceId, &instance);
    for (const BlockNode& block : node->blockNodes) {
        if (engine::HorizontalDistance(arrival, block.position) >= preloadRadius) continue;
        for (const int id : block.insIds) {
            const auto found = nodes.find(id);
            if (found != nodes.end() && !instances_.contains(id)) co_await LoadInstance(*found->second);
        }
    }
}

engine::Routine MapPreloader::LoadLightmap(const std::string& path) {
    if (path.empty()) co_return;
    const auto loader = Corvel::AssetFileLoader::Load(path);
    lightmapLoaders.push_back(loader);
    co_await engine::WaitUntil([&] { return loader->IsCompleted(); });
}

engine::Routine MapPreloader::LoadInstance(const InstanceNode& node) {
    const auto answered = std::make_shared<bool>(false);
    instances_[node.instanceId].path = node.prefabPath;
    // Also answered when this has gone: the instance has to go back.
    PoolAssetManager::Instance()->Load(
        node.prefabPath, [self = engine::Ref<MapPreloader>(this), answered, run = run_, id = node.instanceId,
                          path = node.prefabPath](bool, engine::SceneObject* object) {
            *answered = true;
            if (!object) {
                LogMgr::LogErrorFormat("InstancePreloader fail: prefabPath={0}", path);
            } else if (!self || run != self->run_) {
                PoolAssetManager::Instance()->Unload(path, object);
            } else {
                object->SetParent(self->Owner(), false);
                object->SetActive(false);
                self->instances_[id].object = object;
            }
        });
    co_await engine::WaitUntil([&answered] { return *answered; });
}
