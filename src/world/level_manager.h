#pragma once
// Brings the player into a level and answers what the game asks about it. A level is a row of the map table; its
// scene brings a map loader, which registers here. Asking for the level that is loaded only puts the player back
// into his place; a plane of it switches over; any other scene loads behind the loading screen.
//
// Behind the loading screen two routines go side by side. A newer request begins both anew.
//
//     stage      the level: LoadBehindPanel        the screen: Loading::LoadSceneByLevelManager
//     LOADASSET  the file of its scene loads       tables (once), windows and characters are prepared
//     LOADSCENE  the scene opens
//     LOADMAP    OnLevelLoaded; the map streams in the bar follows it
//     STARTMAP   for a frame
//     NONE       OnLevelStart                      skills are prepared, the last windows load; then isLoading
//                                                  ends, OnLevelLoadingFinish comes and the screen goes
//
// One class in several files: level_manager.cpp (loading), _coordinates (the server's grid, walkable ground),
// _planes (planes, ways out), _places (NPCs, quest points), _facts (flags, areas, light).

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/enum.h"
#include "resources/pool_asset_manager.h"
#include "world/records/places.h"
#include "world/server_unit.h"
#include "world/streaming/i_map_loader.h"

namespace engine {
class Collider;
class Light;
}  // namespace engine
class Actor;
class InstanceLoadCare;
class Loading;
class MapBlockPreloadNextScene;
class MapLoader;
class MapPreloader;
struct EventAreaInfo;
class VoskStaticDataMapEle;
class VoskStaticDataSpawnEle;
struct VoskStaticDataTeleportGroup;
enum class ObjectType : int32_t;

class LevelManager : public VoskSingleton<LevelManager>, public IModuleInitable, public IGameFlow {
    TARN_TYPE(LevelManager, VoskSingleton, "LevelManager")
  public:
    TARN_CLASS_ENUM(LoadStage, int32_t, NONE, LOADASSET, LOADSCENE, LOADMAP, STARTMAP)
    TARN_CLASS_ENUM(SceneCompareResult, int32_t, Same, Plane, Dungeon, Different)
    static constexpr std::string_view loginScenePath =
        "Assets/GameRoot/Level/Map/Login/Login";  // without its end

    // --- Loading
    const VoskStaticDataMapEle* currentScene = nullptr;  // of the loaded or loading level
    std::vector<engine::Ref<engine::SceneObject>> LODS;  // for the scripts

    void LoadLevelScene(int levelId, bool async);  // `async`: behind the loading screen
    void LoadLevelSceneImp(int levelId, bool async);
    SceneCompareResult CompareToLoadSceneId(int toLoadId) const;
    bool IsLevelLoading() const;
    LoadStage Stage() const { return stage; }
    int LoadingLevelId() const { return loadingLevelId; }
    int CurrentLevelId() const { return currentLevelId; }
    bool CurrentLoadingWaitingForFinished() const { return currentLoadingWaitingForFinished; }
    IMapLoader* CurrentMapLoader() const { return currentMapLoader.Get(); }
    void SetCurrentMapLoader(IMapLoader* loader);  // by the map loader of a scene that has started
    void AssignMapLoader(MapLoader* loader);       // a streamed map is laid out
    void AssignLightConfigProvider(IMapLightConfigProvider* provider) { lightConfigProvider = provider; }
    void FreeMemory();

    // --- The server's grid (level_manager_coordinates.cpp). Without a map all answers are zero.
    engine::Vec3 InterpreterFrom(ServerUnit unit, bool raycastToNavMesh, bool* hitCorrectly = nullptr) const {
        return InterpreterFrom(unit.coordX, unit.coordY, raycastToNavMesh, hitCorrectly);
    }
    engine::Vec3 InterpreterFrom(int x, int y, bool raycastToNavMesh, bool* hitCorrectly = nullptr) const;
    engine::Vec3 InterpreterFromNoCorrectXZ(int x, int y) const;
    ServerUnit InterpreterTo(engine::Vec3 v) const;
    int ToLength(float metres) const;
    float FromLength(int serverLength) const;
    int RotationToDivision(const engine::Transform* t) const;  // 1/8192 of a turn, 0 along the x axis
    float DivisionToRotation(int division) const;              // degrees around the y axis
    void DivisionToTransform(int division, engine::Transform* t) const;
    engine::Vec3 RaycastToNavmesh(engine::Vec3 v, bool correctXZ, bool* hitCorrectly = nullptr) const;
    bool IsPositionWalkable(engine::Vec3 pos) const;
    bool IsServerPositionWalkable(int x, int y) const;
    engine::Vec3 FindNearestWalkablePointInCurrentScene(engine::Vec3 input) const;  // zero: there is none
    engine::Vec3 RaycastToNearest(engine::Vec3 start, int x, int y) const;          // as far as one can walk
    engine::Vec3 CalculateSpltPos(const engine::Transform* casterTrans, float maxDistance) const;
    bool OutofBound(engine::Vec3 v) const;
    bool InsidePlaneBound(engine::Vec3 pos) const;
    engine::Vec3 PositionWithinBound(engine::Vec3 pos, engine::Vec3 delta) const;
    int GetAgentTypeIDByName(std::string_view name) const;
    struct ServerDebugPoint {
        engine::Vec3 begin, end;
        engine::Color color;
        bool infinite;
        float remainLife;  // seconds
    };
    void PushDebugLine(int x1, int y1, int x2, int y2, uint32_t col, uint32_t ms);

    // --- Planes and ways out (level_manager_planes.cpp)
    bool IsInPlane() const;
    int FindMainMapForPlane(int planeId) const;
    engine::Vec3 FindPlaneEntrance(int planeId) const;
    bool PlaneNeedGotoEntrance(int planeId) const;
    engine::Bounds FindPlaneBounds(int planeId) const;
    void RefreshTeleportData();
    std::optional<std::vector<engine::Vec3>> ListAllDeparturePoints() const;
    const MapInfoTeleportRoute* FindTeleportRoute(int from, int to) const;
    void SelectTeleportRoute(int from, int to);
    const MapInfoTeleportRoute* SelectedTeleportRoute() const {
        return selectedTeleportRoute ? &*selectedTeleportRoute : nullptr;
    }
    void OnDelEffect();
    void OnDeleFlyShoe();
    void SetFlyShoeFunc() {}
    void SetFlyShoeGameFunc() {}
    void ClearFlyShoeFunc() {}
    bool FlyJumpBool = false;   // automatic play is about to jump
    bool QuestJumpBool = true;  // and may do so for a quest

    // --- Places (level_manager_places.cpp)
    bool FindSpawnData(ObjectType type, int id, engine::Vec3& position) const;
    bool FindNPCPosition(int index, engine::Vec3& position) const;
    bool FindDoodadPosition(int index, engine::Vec3& position) const;
    engine::Vec3 FindNPCPositionEx(int index) const;
    engine::Vec3 FindDoodadPositionEx(int index) const;
    engine::Vec3 FindNPCServerPosition(int index) const;  // (server x, server y, 0)
    engine::Vec3 GetNpcClientPosition(int index) const;
    std::optional<std::vector<const VoskStaticDataSpawnEle*>> ListAllSpawn(ObjectType type) const;
    const std::vector<IndexedPosition>* FindSpawnIndexPosition(ObjectType type);
    const std::vector<IndexedPosition>* ListCurrentAllIndexedNPCPositions();
    const std::vector<IndexedPosition>* ListCurrentAllIndexedDoodadPositions();
    bool FindQuestPointPosition(int index, engine::Vec3& position) const;
    engine::Vec3 FindQuestPointPositionEx(int index) const;
    int FindSceneIDForQuestPointId(int questId) const;
    engine::Vec3 FindPositionForQuestPoint(int questId) const;
    bool IsActorInQuestPoint(int questPointId, const Actor* actor) const;
    void RegisterInstanceLoadCareSet(int instId, InstanceLoadCare* care);
    void OnInstanceLoaded(engine::SceneObject* inst, int instId);
    void OnInstanceUnloaded(int instId);
    engine::SceneObject* FindLoadedInstance(int instId) const;
    int GetAISweepLinePointCount() const;
    engine::Vec3 GetAISweepLinePointAt(int index) const;

    // --- Flags of the server (level_manager_facts.cpp). Those of the role outlive the level.
    void RecieveMapFlagPlaneSupport(int levelId, int index, int value);
    void RecieveMapFlagRolePlaneSupport(int index, int value);
    void RecieveDefaultMapFlagPlaneSupport(int value);
    void RecieveDefaultRoleFlagPlaneSupport(int value);
    int GetMapFlagPlaneSupportValue(int index) const;
    int GetRoleFlagPlaneSupportValue(int index) const;
    void SetMapFlag(int index, int value);
    void SetMapFlagRole(int index, int value);
    void SetDefaultFlags(int value);
    void SetDefaultFlagsRole(int value);

    // --- Facts about the level
    int CurSceneId = -1;  // of the server
    int CurSceneTempId = -1;
    float CurSpValue = 0;
    void SetCurScene(int sceneId, int sceneTemplateId);
    bool SameSceneLoad() const { return sameSceneLoad; }
    bool IsSelRoleScene() const { return currentLevelId == 100; }
    bool IsInMainCity() const;
    void SyncTowerFloorAndBossID(int floor, int bossId);
    bool IsDungeonBoss(int bossID) const;
    int CurrentMapClientAIType() const;
    void EnterLayerDefinedArea(int layer);  // counted; the scripts hear of the first and the last
    void LeaveLayerDefinedArea(int layer);
    bool IsInLayerDefinedArea(int layer) const;
    bool IsPointInsideGridLayer(int layer, engine::Vec3 pos) const;
    const std::vector<BoxArea>* GetFlaggedAreas() const;
    void CacheAreaMapPointPosition(engine::Vec2 position);
    void ClearAreaMapPointPosition() { lastAreaMapPointPosition = engine::Vec2(0); }
    engine::Vec2 GetAreaMapPointPosition() const { return lastAreaMapPointPosition; }
    int LastLevelId() const { return lastLevelId; }
    void GetRoleNavPoint();
    void XpgValueChange(float t, int) { CurSpValue = t; }
    engine::Vec2 GetRunTargetPoint() const;
    bool PreloadingNPCFinished() const;
    float PreloadingNPCProgress() const;
    int64_t GetTimeStamp() const;  // seconds since 1970 on the device's own clock
    void StartPreload(const MapBlockPreloadNextScene& caller);
    void ReleasePreload(const MapBlockPreloadNextScene& caller);
    void ClearPreload();  // those of the level before

    std::shared_ptr<engine::Template> GetCurrentSecondLightPrefab() const;
    std::shared_ptr<engine::Template> GetCurrentPortraitLightPrefab() const;
    std::shared_ptr<engine::Template> GetCurrentMakeupLightPrefab() const;
    bool GetCurrentEnablePP() const;
    std::vector<engine::Ref<engine::Light>> GetCurrentStaticLights() const;
    std::shared_ptr<engine::Texture> GetCurrentPPLUT() const;
    engine::Color GetCurrentAdjustColor() const;
    engine::Color GetExportedSkyColor() const;
    float GetFogHeight() const;
    float GetFogHorizontal() const;
    float GetViewFrustumScale() const;

    engine::Routine Init() override;
    double InitProgress() const override { return 1; }
    void OnEnterGame() override { ClearRoleFlag(); }
    void OnLeaveGame() override;
    void OnSceneFinished() override {}
    void OnSceneUnloaded() override {}
    void OnSceneLoaded() override {}
    void Update() override;
    void Destroyed() override;

  private:
    friend class Loading;

    // Loading
    void SwitchPlane(int levelId);
    void LeaveCurrentLevel();
    void UnloadCurrentLevel();
    engine::Routine LoadBehindPanel(int levelId);
    engine::Routine LoadAtOnce(std::string sceneFilePath);
    bool FindScene(int levelId);
    engine::Routine LoadingScene(std::string sceneFilePath);
    engine::Routine FetchLoginTexts();
    engine::Routine FetchText(std::string command, std::string warning, std::optional<std::string>& text);
    engine::Routine LoadSceneAsset(const std::string& sceneFilePath, float& shown);
    void OpenScene(const std::string& sceneFilePath);
    engine::Routine FinishLoading();
    void ShowProgress(float percent);
    static void ReplayCache();

    // Places
    engine::SceneObject* MakeTriggerSphere(std::string_view name, engine::SceneObject* parent, int x, int y,
                                           int radius, const EventAreaInfo& event) const;
    void PrepareSpawnData();
    void PrepareQuestPoints();
    void PrepareTeleportData();
    void teleportGoFunc(int sceneId);
    const VoskStaticDataTeleportGroup* FindTeleportGroup() const;  // null: the level has no gates
    void CreatePlaneEffect(const engine::Bounds& bounds);
    void OnDeletePlaneEffect();
    const VoskStaticDataSpawnEle* FindSpawn(ObjectType type, int id) const;
    void ClearRoleFlag();
    void DisplayAreaNotification(int layer, bool enter);

    int currentLevelId = 0;
    int loadingLevelId = 0;      // waits for the loading screen
    int requestLoadSceneId = 0;  // refused a second time
    uint32_t request_ = 0;       // what goes on for an older one stops
    LoadStage stage = LoadStage::NONE;
    std::shared_ptr<Corvel::AssetFileLoader> levelAssetLoader;
    engine::Ref<MapLoader> mapLoader;
    engine::Ref<IMapLoader> currentMapLoader;  // until its map is complete
    bool currentLoadingWaitingForFinished = false;
    engine::Ref<IMapLightConfigProvider> lightConfigProvider;
    std::shared_ptr<Corvel::AssetFileLoader> uiLoader;
    engine::Ref<Loading> loadingRoot;
    bool isInitiated_ = false;
    bool isPanelKnown_ = false;  // it has loaded, or there is none
    engine::RoutineHandle sceneRoutine_;
    engine::RoutineHandle panelRoutine_;
    std::optional<std::string> serverList;
    std::optional<std::string> serverNotice;

    std::vector<ServerDebugPoint> debugPoints;

    // Those of the map; its planes have none of their own.
    const VoskStaticDataTeleportGroup* currentTeleportGroup = nullptr;
    std::vector<engine::Ref<engine::SceneObject>> teleList;  // the ways out
    std::optional<MapInfoTeleportRoute> selectedTeleportRoute;
    PoolAssetLoadStatePtr acceptLoadState;  // the effect around a plane

    std::unordered_map<int, std::unordered_map<int, const VoskStaticDataSpawnEle*>>
        spawnFinder;  // by type and id
    std::unordered_map<int, std::vector<const VoskStaticDataSpawnEle*>> spawnsInOrder_;
    bool hasSpawns_ = false;
    std::unordered_map<int, std::vector<IndexedPosition>> dumpedPositionTable;
    struct QuestPoint {
        engine::Vec3 position;
        engine::Ref<engine::Collider> collider;
    };
    std::unordered_map<int, QuestPoint> questPoints_;
    std::unordered_map<int, std::vector<engine::Ref<InstanceLoadCare>>> instLoadCareMap;

    engine::OrderedMap<int, int> roleVariableLookupTable;
    bool sameSceneLoad = false;
    int towerFloor = 0;
    int towerBossId = 0;
    int areaEnterCounter[static_cast<size_t>(MapGridLayer::Count)] = {};
    engine::Vec2 lastAreaMapPointPosition{0};
    int lastLevelId = 0;
    struct Preload {
        engine::Ref<const MapBlockPreloadNextScene> caller;
        engine::Ref<MapPreloader> loader;
    };
    static void End(const Preload& preload);
    std::vector<Preload> preloaders_;
};
