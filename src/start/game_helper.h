#pragma once
// The managers and the static data in one place, for code and scripts that don't want to name each singleton.
// Like X::Instance(), a getter is null only while the application quits; the exceptions are said. Main
// thread.

#include <cstdint>

namespace engine {
class SceneObject;
class Template;
}  // namespace engine
namespace Manager {
class TimerManager;
}
namespace TarnGame {
class LuaManager;
class NetworkManager;
class WwiseManager;
}  // namespace TarnGame
namespace Vosk::Manager {
class CutSceneManager;
class VersionManager;
}  // namespace Vosk::Manager
class ActionRecordManager;
class AppearanceManager;
class AssetCenterWrapper;
class CameraManager;
class ItemManager;
class LanguageManager;
class LevelManager;
class LightManager;
class PathManager;
class PerformanceManager;
class PoolCenter;
class SDKManager;
class TeleStudioManager;
class UIUtilManager;
class VoskStaticDataCenter;

struct GameHelper {
    // Null outside the real game, such as in tools' scenes.
    static VoskStaticDataCenter* GetStaticDataCenter();

    static UIUtilManager* GetUIUtilManager();
    static Vosk::Manager::VersionManager* GetVersionManager();
    static LevelManager* GetLevelManager();
    static CameraManager* GetCameraManager();
    static TarnGame::LuaManager* GetLuaManager();
    static LanguageManager* GetLanguageManager();
    static LightManager* GetLightManager();
    static Vosk::Manager::CutSceneManager* GetCutSceneManager();
    static ItemManager* GetItemManager();
    static TeleStudioManager* GetTeleStudioManager();
    static AppearanceManager* GetAppearanceManager();
    static PerformanceManager* GetPerformanceManager();
    static TarnGame::NetworkManager* GetNetManager();
    static Manager::TimerManager* GetTimerManager();
    static SDKManager* GetSDKManager();
    static ActionRecordManager* GetActionRecordManager();
    static PathManager* GetPathManager();

    // Only what the command facade has under that name; with the ordinary start-up that is nothing.
    static TarnGame::WwiseManager* GetWwiseManager();
    static PoolCenter* GetPoolCenter();
    static AssetCenterWrapper* GetAssetCenterWrapper();

    // How dropped items lie in rings around their place, and after which time they appear. Zeros, with a line
    // in the log, outside the real game.
    static void GetDropItemRingData(int& ringRadiusStart, int& ringRadiusStep, int& ringNumberStart,
                                    int& ringNumberStep, float& delay);
    static float GetDropItemDelayDungeonAndQuest();

    static engine::SceneObject* InstantiateToParent(const engine::Template* object,
                                                    engine::SceneObject* parent);
    static uint32_t UniformedUID(uint32_t id) { return id; }
    static void BeginProfileSample(const char*) {}
    static void EndProfileSample() {}
};
