/*
 * Keeps the small state that belongs to the level and the role, and answers questions about it.
 * Many answers are read straight from the map loader, the light provider or the level's row, with
 * a default when there is none, so they can be asked between levels too. Role flags go both to the
 * map and to a table here, which is emptied on entering and leaving the game. Area entries are
 * counted by layer, and the scripts are called when a layer is entered or left. Preloads of a next
 * level are held by the object that asked, and end through it or, once it is gone, through
 * ClearPreload.
 */
#include <chrono>

#include "camera/input/input_manager.h"
#include "core/log.h"
#include "data/schema/maps.h"
#include "engine/base/format.h"
#include "engine/gfx/light.h"
#include "engine/scene/template.h"
#include "world/events/trigger_volumes.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/streaming/map_loader.h"
#include "world/streaming/map_preloader.h"

// --- Flags

void LevelManager::RecieveMapFlagPlaneSupport(int levelId, int index, int value) {
    // A flag for some other level must not land on this map, so it is dropped without a message. A
    // plane passes, because it shares the loader of its main map; the row's `sufix` goes along
    // with the flag.
    const SceneCompareResult level = CompareToLoadSceneId(levelId);
    if (!mapLoader || (level != SceneCompareResult::Same && level != SceneCompareResult::Plane)) return;
    if (const auto* row = game::Row(&VoskStaticDataCenter::mapTable, levelId)) {
        mapLoader->SetMapFlags(row->sufix, index, value);
    } else {
        LogMgr::ErrorParam(LogMgr::Map, "SetMapFlagPlaneSupport failed, no leveldata found for levelId {0}",
                           levelId);
    }
}

// The table is written even without a map, since the role's flags outlive the level. Map flags
// have no such copy here.
void LevelManager::RecieveMapFlagRolePlaneSupport(int index, int value) {
    if (mapLoader) mapLoader->SetRoleFlag(index, value);
    roleVariableLookupTable.Set(index, value);
}

// The default is not stored here: without a map it is lost and only the log tells of it.
void LevelManager::RecieveDefaultMapFlagPlaneSupport(int value) {
    if (mapLoader) return mapLoader->SetDefaultMapFlags(value);
    LogMgr::ErrorParam(LogMgr::Map, "RecieveDefaultMapFlagPlaneSupport failed, no mapLoader exist");
}

void LevelManager::RecieveDefaultRoleFlagPlaneSupport(int value) {
    if (mapLoader) return mapLoader->SetDefaultRoleFlags(value);
    LogMgr::ErrorParam(LogMgr::Map, "RecieveDefaultRoleFlagPlaneSupport failed, no mapLoader exist");
}

// A missing map also answers 0, so 0 does not prove that the flag was received.
int LevelManager::GetMapFlagPlaneSupportValue(int index) const {
    return mapLoader ? mapLoader->GetMapFlagsValue(index) : 0;
}

int LevelManager::GetRoleFlagPlaneSupportValue(int index) const {
    return mapLoader ? mapLoader->GetRoleFlagsValue(index) : 0;
}

void LevelManager::SetMapFlag(int index, int value) {
    if (mapLoader) mapLoader->mapFlagDirector.OnFlag(index, value);
}

// Reaches the director alone; unlike RecieveMapFlagRolePlaneSupport it leaves the role's table as
// it was.
void LevelManager::SetMapFlagRole(int index, int value) {
    if (mapLoader) mapLoader->roleFlagDirector.OnFlag(index, value);
}

void LevelManager::SetDefaultFlags(int value) {
    if (mapLoader) mapLoader->mapFlagDirector.OnDefault(value);
}

void LevelManager::SetDefaultFlagsRole(int value) {
    if (mapLoader) mapLoader->roleFlagDirector.OnDefault(value);
}

// Runs on entering as well as on leaving the game, so the flags of one role do not carry over to
// the next. The list of ways out is emptied with them.
void LevelManager::ClearRoleFlag() {
    teleList.clear();
    roleVariableLookupTable.Clear();
}

void LevelManager::OnLeaveGame() {
    ClearRoleFlag();
    OnDeletePlaneEffect();
}

// --- The level

void LevelManager::SetCurScene(int sceneId, int sceneTemplateId) {
    // The comparison has to come before the two ids are overwritten. Both must match: the same
    // template under a new scene id is not the same scene.
    sameSceneLoad = sceneId == CurSceneId && sceneTemplateId == CurSceneTempId;
    CurSceneId = sceneId;
    CurSceneTempId = sceneTemplateId;
}

bool LevelManager::IsInMainCity() const {
    return currentScene && (currentScene->sceneType == ENUM_SCENE_TYPE::estLine ||
                            currentScene->sceneType == ENUM_SCENE_TYPE::estPlane);
}

void LevelManager::SyncTowerFloorAndBossID(int floor, int bossId) {
    towerFloor = floor;
    towerBossId = bossId;
}

// A synced tower boss goes before the level's row and ignores the scene type: with 501 synced only
// 501 is a boss, even if the row names 77. The row counts only while the synced id is 0. Its test
// for more than 0 keeps a bossID of 0 from matching a row that names none.
bool LevelManager::IsDungeonBoss(int bossID) const {
    if (!currentScene) return false;
    if (towerBossId != 0) return bossID == towerBossId;
    const bool isDungeon = currentScene->sceneType == ENUM_SCENE_TYPE::estDungeon ||
                           currentScene->sceneType == ENUM_SCENE_TYPE::estSoloDungeon;
    return isDungeon && currentScene->FinalBossClient > 0 && currentScene->FinalBossClient == bossID;
}

int LevelManager::CurrentMapClientAIType() const {
    return currentScene ? static_cast<int>(currentScene->sceneClientAIType) : 0;
}

// --- Areas. A way out that nobody came in by counts, too.

namespace {

// The layer arrives as a plain int and is used as an index into `areaEnterCounter`, so anything
// outside the enum is ignored.
bool IsLayer(int layer) {
    return layer >= 0 && layer < static_cast<int>(MapGridLayer::Count);
}

}  // namespace

// Areas of one layer may overlap. Two entries and two exits take the count through 1, 2, 1, 0, and
// only the first and the last step call the scripts.
void LevelManager::EnterLayerDefinedArea(int layer) {
    if (IsLayer(layer) && areaEnterCounter[layer]++ < 1) DisplayAreaNotification(layer, true);
}

void LevelManager::LeaveLayerDefinedArea(int layer) {
    if (IsLayer(layer) && --areaEnterCounter[layer] <= 0) DisplayAreaNotification(layer, false);
}

bool LevelManager::IsInLayerDefinedArea(int layer) const {
    return IsLayer(layer) && areaEnterCounter[layer] > 0;
}

// One script function serves both directions, with `enter` telling them apart. The layer goes over
// by its enum name, so renaming an entry changes what the scripts receive.
void LevelManager::DisplayAreaNotification(int layer, bool enter) {
    game::CallFight("OnEnterFlaggedArea", std::string(DescribeEnum(MapGridLayer()).NameOf(layer)), enter);
}

bool LevelManager::IsPointInsideGridLayer(int layer, engine::Vec3 pos) const {
    return mapLoader && mapLoader->IsPointInsideGridLayer(layer, pos);
}

// Points into the map loader: do not keep it beyond the level. Null means no map, an empty list a
// map without such areas.
const std::vector<BoxArea>* LevelManager::GetFlaggedAreas() const {
    return mapLoader ? &mapLoader->flaggedAreas : nullptr;
}

// The level is noted with the point, so LastLevelId tells which map it was set on. Clearing the
// point leaves that level unchanged.
void LevelManager::CacheAreaMapPointPosition(engine::Vec2 position) {
    lastAreaMapPointPosition = position;
    lastLevelId = currentLevelId;
}

void LevelManager::GetRoleNavPoint() {
    InputManager::Instance()->isAreaMapClick = true;
}

engine::Vec2 LevelManager::GetRunTargetPoint() const {
    return mapLoader ? mapLoader->runTargetsPoint : engine::Vec2(0);
}

// No map counts as finished, and its progress as 1, so whoever waits for both is not held up.
bool LevelManager::PreloadingNPCFinished() const {
    return !mapLoader || mapLoader->NPCPreloadingFinished();
}

float LevelManager::PreloadingNPCProgress() const {
    return mapLoader ? mapLoader->NPCPreloadingProgress() : 1;
}

// The offset from UTC, summer time included, is added to the count: at UTC+8 the result is 28800
// ahead of time(). Do not compare it with plain UTC stamps.
int64_t LevelManager::GetTimeStamp() const {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return now + local.tm_gmtoff;
}

// --- The next level

void LevelManager::StartPreload(const MapBlockPreloadNextScene& caller) {
    // One preload for each caller: a second request is ignored, even if its target has changed
    // since. Release the first one before asking anew.
    const auto isOfCaller = [&](const Preload& preload) { return preload.caller == &caller; };
    if (std::any_of(preloaders_.begin(), preloaders_.end(), isOfCaller)) return;
    // The object hangs below the manager, not below the caller, so the preload does not go down
    // with the caller's object.
    engine::SceneObject* object =
        engine::SceneObject::Create(engine::Format("MapPreloaderOf{0}", caller.Owner()->name), Owner());
    auto* loader = object->AddComponent<MapPreloader>();
    preloaders_.push_back({&caller, loader});
    if (caller.useTeleportTable) {
        loader->StartPreloadByTeleportData(caller.nextLevelId, caller.nextLevelServerX,
                                           caller.nextLevelServerY);
    } else {
        loader->StartPreload(caller.nextLevelId, caller.nextLevelPointId);
    }
}

// What it holds goes back before its object goes, and those below with it.
void LevelManager::End(const Preload& preload) {
    // The reference can be empty when the loader has already gone; then nothing is left to
    // release.
    if (!preload.loader) return;
    preload.loader->Release();
    preload.loader->Owner()->Destroy();
}

void LevelManager::ReleasePreload(const MapBlockPreloadNextScene& caller) {
    const auto found = std::find_if(preloaders_.begin(), preloaders_.end(),
                                    [&](const Preload& preload) { return preload.caller == &caller; });
    if (found == preloaders_.end()) return;
    // End comes before the erase, which would invalidate `found`. A caller without a preload has
    // returned above, so releasing twice does no harm.
    End(*found);
    preloaders_.erase(found);
}

void LevelManager::ClearPreload() {
    std::erase_if(preloaders_, [](const Preload& preload) {
        // An empty caller means that its object is gone, and nobody else would release this entry.
        // Entries whose caller still exists stay. The predicate runs once for each entry, so
        // ending the preload inside it happens once.
        if (!preload.caller) End(preload);
        return !preload.caller;
    });
}

// --- Its light

std::shared_ptr<engine::Template> LevelManager::GetCurrentSecondLightPrefab() const {
    // The three light templates come from the map loader and are null without a map, so callers
    // must check.
    return mapLoader ? mapLoader->secondLightPrefab : nullptr;
}
std::shared_ptr<engine::Template> LevelManager::GetCurrentPortraitLightPrefab() const {
    return mapLoader ? mapLoader->portraitLightPrefab : nullptr;
}
std::shared_ptr<engine::Template> LevelManager::GetCurrentMakeupLightPrefab() const {
    return mapLoader ? mapLoader->makeupLightPrefab : nullptr;
}
bool LevelManager::GetCurrentEnablePP() const {
    return mapLoader && mapLoader->EnablePP;
}
std::vector<engine::Ref<engine::Light>> LevelManager::GetCurrentStaticLights() const {
    return mapLoader ? mapLoader->StaticLights : std::vector<engine::Ref<engine::Light>>();
}
std::shared_ptr<engine::Texture> LevelManager::GetCurrentPPLUT() const {
    // From here the answers depend on the light provider, which is assigned apart from the map
    // loader; one can be there without the other.
    return lightConfigProvider ? lightConfigProvider->GetCurrentPPLUT() : nullptr;
}
engine::Color LevelManager::GetCurrentAdjustColor() const {
    return lightConfigProvider ? lightConfigProvider->GetCurrentAdjustColor() : engine::Color{0, 0, 0, 1};
}
engine::Color LevelManager::GetExportedSkyColor() const {
    return lightConfigProvider ? lightConfigProvider->GetExportedSkyColor() : engine::Color{1, 1, 1, 1};
}
float LevelManager::GetFogHeight() const {
    return lightConfigProvider ? lightConfigProvider->GetFogHeight() : 1;
}
float LevelManager::GetFogHorizontal() const {
    return lightConfigProvider ? lightConfigProvider->GetFogHorizontal() : 0;
}
// Read from the level's row, so it already holds while the level is loading; 1 leaves the size as
// it is.
float LevelManager::GetViewFrustumScale() const {
    return currentScene ? currentScene->viewFrustumScale : 1;
}
