#pragma once
// The map of a streamed level. Its scene holds no geometry but a MapNode that lists it; this makes a trigger for
// each block, and whatever the player's sight reaches is loaded and placed, a few things a frame. It also holds
// what else the level's designers laid down: light, planes, places, flags. map_loader.cpp streams,
// map_loader_places.cpp answers.

#include <deque>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "engine/base/clock.h"
#include "engine/gfx/texture.h"
#include "resources/pool_asset_manager.h"
#include "world/records/map_flags.h"
#include "world/records/places.h"
#include "world/streaming/i_map_loader.h"
#include "world/streaming/instance_loader.h"

namespace engine {
class Collider;
class Light;
}  // namespace engine
class BlockLoader;
class LevelManager;
class MapInfoBoxArea;
class VoskStaticDataMapEle;

class MapLoader : public engine::Component, public IMapLoader, public IMapLightConfigProvider {
    TARN_TYPE(MapLoader, engine::Component, "MapLoader")
  public:
    static constexpr size_t loadsAtOnce = 4;        // while somebody plays
    static constexpr double unloadSeconds = 0.004;  // of a frame

    static void Describe(engine::TypeBuilder<MapLoader>& type);

    // --- As the scene has them
    std::string spawnPath;  // of the level's spawn text; may be empty
    engine::Ref<MapNode> mapNode;
    bool needLoadLightmap = true;
    engine::Vec2 runTargetsPoint{0};
    engine::Vec3 cornerMin{0};  // where the server's grid begins
    engine::Vec3 cornerMax{0};
    MapInfoTeleportRouteTable teleportTable;
    MapInfoServerMapFlag mapFlagDirector;
    MapInfoServerMapFlag roleFlagDirector;
    std::shared_ptr<engine::Template> secondLightPrefab;
    std::shared_ptr<engine::Template> portraitLightPrefab;
    std::shared_ptr<engine::Template> makeupLightPrefab;
    engine::Ref<engine::SceneObject> localEventRoot;  // off while a plane is active
    std::shared_ptr<engine::Texture> LUT;
    engine::Color adjustColor{0, 0, 0, 0};
    engine::Color skyColor;
    float FogHeight = 1;
    float FogHorizontal = 0;
    bool EnablePP = false;
    std::vector<int> staticNPCIndecies;
    std::vector<engine::Ref<engine::Light>> StaticLights;
    std::vector<ArrivalPoint> arrivalPoints;
    std::vector<engine::Vec3> departurePoints;
    std::vector<PlaneInfo> allPlanes;
    engine::Ref<MapInfoBoxArea> testerBound;  // stands in for the plane's bounds, for designers
    NpcPositionFinder npcPositionFinder;
    NpcPositionFinder doodadPositionFinder;
    NpcPositionFinder questPointPositionFinder;
    NpcPositionFinder manualNpcPositionFinder;
    NpcPositionFinder manualDoodadPositionFinder;
    NpcPositionFinder planeEntranceFinder;
    LinedupPosition aiSweepLine;
    std::vector<BoxArea> flaggedAreas;

    // --- Streaming
    InstanceLoader* LoadInstance(int insId);  // one more reference; null for an unknown id
    void UnloadInstance(InstanceLoader& loader, bool isForce);
    engine::SceneObject* FindLoadedInstance(int instId) const;
    void UnloadMap();  // everything that it holds; answers that are still due change nothing
    // From the loaders; without an instance when there was nothing to place
    void OnInstanceLoaded(InstanceLoader& loader, engine::SceneObject* inst);
    void OnInstanceFailed(InstanceLoader& loader);
    void OnInstanceUnloaded(InstanceLoader& loader);

    float LoadingProgress() const override;
    bool WaitForLoadingFinish() const override { return true; }
    bool NPCPreloadingFinished() const;
    float NPCPreloadingProgress() const;

    engine::Color GetExportedSkyColor() const override { return skyColor; }
    float GetFogHeight() const override { return FogHeight; }
    float GetFogHorizontal() const override { return FogHorizontal; }
    std::shared_ptr<engine::Texture> GetCurrentPPLUT() const override { return LUT; }
    engine::Color GetCurrentAdjustColor() const override { return adjustColor; }

    // --- Planes and places
    TARN_CLASS_ENUM(ListerType, int32_t, NPC, Doodad)
    void SwitchPlane(const VoskStaticDataMapEle& row, const LevelManager& caller);
    engine::Vec3 FindCenterForPlane(const VoskStaticDataMapEle& row, const LevelManager& caller) const;
    const engine::Bounds& GetActivePlaneBounds() const { return activePlaneBounds; }
    bool InsidePlaneBound(engine::Vec3 pos) const { return activePlaneBounds.Contains(pos); }
    engine::Vec3 PositionWithinBound(engine::Vec3 pos, engine::Vec3 delta) const;  // held back at the bounds
    bool FindNPCPosition(int index, engine::Vec3& position) const;
    bool FindDoodadPosition(int index, engine::Vec3& position) const;
    bool FindQuestPointPosition(int index, engine::Vec3& position) const;
    bool FindPlaneEntrance(int levelId, engine::Vec3& position) const;
    std::vector<IndexedPosition> ListAllIndexedPositions(ListerType type, bool includeManual,
                                                         std::string_view surfix) const;
    int GetAISweepLinePointCount() const { return aiSweepLine.GetCount(); }
    engine::Vec3 GetAISweepLinePointAt(int index) const { return aiSweepLine.GetPosition(index); }
    bool IsPointInsideGridLayer(int layer, engine::Vec3 pos) const;
    bool IsDeco(std::string_view path) const;

    // --- Flags of the server
    void SetMapFlags(std::string_view planeSurfix, int index, int value);  // of the level for an empty suffix
    void SetRoleFlag(int index, int value);
    void OnInstanceShown(int instId);  // by a flag that had hidden it
    void SetDefaultMapFlags(int value);
    void SetDefaultRoleFlags(int value);
    int GetMapFlagsValue(int index) const;
    int GetRoleFlagsValue(int index) const;

    void Started() override;
    void FixedUpdate() override { CountStep(); }
    void Update() override;
    void Destroyed() override;

  private:
    void CountStep();
    void InitPlaces();
    void CollectLayers();
    void LoadSpawnText();
    void MakeBlocks();
    void HandOverWhenReady();
    engine::Routine LoadLightmaps();
    engine::Routine LoadLightmap(const std::string& path, std::shared_ptr<engine::Texture>& texture);
    engine::Routine PreloadAll();
    void ReleaseAllPreload();
    void StartLoads();
    void DoUnloads();

    bool blocksLoaded = false;
    bool spawnLoaded = false;
    bool unloaded_ = false;
    std::string spawnContent;
    std::shared_ptr<Corvel::AssetFileLoader> spawnAssetLoader;
    engine::Ref<engine::SceneObject> activeInsRoot;
    std::vector<engine::Ref<BlockLoader>> blockLoaders_;
    // Taken from the map node, which may go before the loaders do.
    std::vector<InstanceNode> instanceNodes_;
    std::vector<BlockNode> blockNodes_;
    std::unordered_map<int, std::unique_ptr<InstanceLoader>> instLoaders;  // by the id of the instance
    std::deque<InstanceLoader*> pendingLoaders_;
    std::unordered_set<InstanceLoader*> workingLoaders_;  // that haven't answered yet
    std::deque<InstanceLoader*> pendingUnloaders_;
    std::unordered_set<int> loadingSet;  // asked for and not given back
    std::unordered_map<int, engine::Ref<engine::SceneObject>> loadedSet;

    int loadCount = 0;  // of the spawn text and the lightmaps
    int loadCompleteCount = 0;
    std::vector<std::shared_ptr<Corvel::AssetFileLoader>> textureLoaders;
    std::vector<PoolAssetLoadStatePtr> preloadStateList;
    int preloadedCount = 0;
    int estimatedNPCCount = 0;
    int fixedSteps_ = 0;  // since the level waits for it

    engine::Bounds activePlaneBounds;
    std::unordered_map<int, std::vector<engine::Ref<engine::Collider>>> layerColliderMap;
    std::unordered_map<int, int> mapFlagValueMap;
    std::unordered_map<int, int> roleFlagValueMap;
};
