#pragma once
// Loads, near the way out of a level, what stands around the arrival point of the next one, so that it is there
// at once. Nothing of it is shown.

#include <memory>
#include <unordered_map>

#include "resources/loaders/asset_file_loader.h"
#include "world/streaming/map_node.h"

class MapLoader;

class MapPreloader : public engine::Component {
    TARN_TYPE(MapPreloader, engine::Component, "MapPreloader")
  public:
    static constexpr float preloadRadius = 20;  // around the arrival point, in metres

    void StartPreload(int levelId, int levelPoint);
    void StartPreloadByTeleportData(int levelId, int serverX, int serverY);
    void Release();
    bool FindDestPosition(const MapLoader& level, engine::Vec3& position) const;

    void Destroyed() override { Release(); }

  private:
    struct Target {
        int levelId = 0;
        int pointId = 0;  // of an arrival point of that level
        bool useTeleportTable = false;
        int serverX = 0;  // or a place on its grid
        int serverY = 0;
        friend bool operator==(const Target&, const Target&) = default;
    };
    void Start(const Target& target);
    engine::Routine Preload();
    engine::Routine LoadLightmap(const std::string& path);
    engine::Routine LoadInstance(const InstanceNode& node);

    Target target_;
    engine::RoutineHandle loadingCo;
    uint32_t run_ = 0;  // answers of an earlier one are given back
    std::shared_ptr<Corvel::AssetFileLoader> fileLoader;
    std::vector<std::shared_ptr<Corvel::AssetFileLoader>> lightmapLoaders;
    struct Instance {
        std::string path;
        engine::Ref<engine::SceneObject> object;
    };
    std::unordered_map<int, Instance> instances_;  // by the id of the instance; also those that failed
};
