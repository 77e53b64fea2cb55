/*
 * Hands out managers from two sources and reads the tuning values for dropped items. Most getters
 * go straight to a singleton's Instance(), while three ask the command facade for what was added
 * under a name, as VoskStartupCommand does. The drop values come by way of GetStaticDataCenter and
 * fall back to zeros, so callers outside the real game still get defined numbers.
 */
#include "start/game_helper.h"

#include "appearance/looks/appearance_manager.h"
#include "audio/wwise_manager.h"
#include "camera/camera_manager.h"
#include "combat/items/item_manager.h"
#include "core/log.h"
#include "core/timer_manager.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "data/game_data.h"
#include "data/language_manager.h"
#include "data/static_data_manager.h"
#include "effects/lighting/light_manager.h"
#include "effects/performance_manager.h"
#include "engine/scene/template.h"
#include "facade/facade.h"
#include "facade/manager_names.h"
#include "launcher/action_record_manager.h"
#include "launcher/sdk_manager.h"
#include "launcher/version_manager.h"
#include "net/network_manager.h"
#include "resources/asset_center_wrapper.h"
#include "resources/pool_center.h"
#include "script/lua_manager.h"
#include "ui/ui_util_manager.h"
#include "world/level_manager.h"
#include "world/path_manager.h"

// Asks game::Data() first, so the manager isn't touched at all when that gives nothing.
VoskStaticDataCenter* GameHelper::GetStaticDataCenter() {
    return game::Data() ? StaticDataManager::Instance()->DataCenter() : nullptr;
}

UIUtilManager* GameHelper::GetUIUtilManager() {
    return UIUtilManager::Instance();
}

Vosk::Manager::VersionManager* GameHelper::GetVersionManager() {
    return Vosk::Manager::VersionManager::Instance();
}

LevelManager* GameHelper::GetLevelManager() {
    return LevelManager::Instance();
}

CameraManager* GameHelper::GetCameraManager() {
    return CameraManager::Instance();
}

TarnGame::LuaManager* GameHelper::GetLuaManager() {
    return TarnGame::LuaManager::Instance();
}

LanguageManager* GameHelper::GetLanguageManager() {
    return LanguageManager::Instance();
}

LightManager* GameHelper::GetLightManager() {
    return LightManager::Instance();
}

Vosk::Manager::CutSceneManager* GameHelper::GetCutSceneManager() {
    return Vosk::Manager::CutSceneManager::Instance();
}

ItemManager* GameHelper::GetItemManager() {
    return ItemManager::Instance();
}

TeleStudioManager* GameHelper::GetTeleStudioManager() {
    return TeleStudioManager::Instance();
}

AppearanceManager* GameHelper::GetAppearanceManager() {
    return AppearanceManager::Instance();
}

PerformanceManager* GameHelper::GetPerformanceManager() {
    return PerformanceManager::Instance();
}

// This is TarnGame's network manager, not the Velder one that StartUpCommand adds to the facade.
TarnGame::NetworkManager* GameHelper::GetNetManager() {
    return TarnGame::NetworkManager::Instance();
}

// Here too the class differs from the facade's, which is Velder::TimerManager.
Manager::TimerManager* GameHelper::GetTimerManager() {
    return Manager::TimerManager::Instance();
}

SDKManager* GameHelper::GetSDKManager() {
    return SDKManager::Instance();
}

ActionRecordManager* GameHelper::GetActionRecordManager() {
    return ActionRecordManager::Instance();
}

PathManager* GameHelper::GetPathManager() {
    return PathManager::Instance();
}

// Looked up by name on each call, unlike the singletons above. Null is an ordinary result here and
// in the next two getters, so callers have to check.
TarnGame::WwiseManager* GameHelper::GetWwiseManager() {
    return AppFacade::Instance()->GetManager<TarnGame::WwiseManager>(Vosk::ManagerName::WwiseManager);
}

PoolCenter* GameHelper::GetPoolCenter() {
    return AppFacade::Instance()->GetManager<PoolCenter>(Vosk::ManagerName::PoolCenter);
}

AssetCenterWrapper* GameHelper::GetAssetCenterWrapper() {
    return AppFacade::Instance()->GetManager<AssetCenterWrapper>(Vosk::ManagerName::AssetCenterWrapper);
}

namespace {

// The tuning values for dropped items; all zero when there are none.
const EnvVar& DropItemValues() {
    // Either the centre or its envVar can be missing, and both cases lead to the log line and the
    // zeros. The line is written at each such call, not just the first.
    const VoskStaticDataCenter* center = GameHelper::GetStaticDataCenter();
    if (const EnvVar* values = center ? center->envVar.Get() : nullptr) return *values;
    LogMgr::ErrorParam(LogMgr::General, "Dropped items are laid out without the tuning values");
    // Made once, when first needed, and kept on the heap without being deleted, so the returned
    // reference stays valid even while the program's statics are destroyed.
    static EnvVar& none = *[] {
        auto* values = new EnvVar;
        // The six values that this file reads are set one by one; another one read through
        // DropItemValues needs its zero here too.
        values->DropItemRingStartRadius = values->DropItemRingRadiusStep = 0;
        values->DropItemRingItemNumber = values->DropItemRingItemNumberStep = 0;
        values->DropItemLocalEventDelayTime = values->DropItemDelayDungeonAndQuest = 0;
        return values;
    }();
    return none;
}

}  // namespace

// All five results are written in either case, so callers needn't set them beforehand. The values
// are fetched once, which takes them from a single source and logs one line at most.
void GameHelper::GetDropItemRingData(int& ringRadiusStart, int& ringRadiusStep, int& ringNumberStart,
                                     int& ringNumberStep, float& delay) {
    const EnvVar& values = DropItemValues();
    ringRadiusStart = values.DropItemRingStartRadius;
    ringRadiusStep = values.DropItemRingRadiusStep;
    ringNumberStart = values.DropItemRingItemNumber;
    ringNumberStep = values.DropItemRingItemNumberStep;
    delay = values.DropItemLocalEventDelayTime;
}

// Fetches the values anew, so outside the real game it returns 0 and logs a line of its own.
float GameHelper::GetDropItemDelayDungeonAndQuest() {
    return DropItemValues().DropItemDelayDungeonAndQuest;
}

// A null template gives null; the parent is passed on as it is.
engine::SceneObject* GameHelper::InstantiateToParent(const engine::Template* object,
                                                     engine::SceneObject* parent) {
    return object ? object->Instantiate(parent) : nullptr;
}
