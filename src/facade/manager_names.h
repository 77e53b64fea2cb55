/*
 * Keeps the names as compile-time constants in two structs that are both called ManagerName, one
 * in Vosk and one in Velder. Unqualified, the name means the set of the namespace that the code
 * stands in; code outside both has to qualify it. The views point at string literals, so they stay
 * valid for the whole run and can be used in static initialisers.
 */
#pragma once
// Under which names the facade knows its managers.

#include <string_view>

namespace Vosk {

struct ManagerName {
    static constexpr std::string_view Version = "VersionManager";
    static constexpr std::string_view BundleCenter = "BundleCenter";
    // The text is longer than the constant's name here, so neither can be worked out from the
    // other.
    static constexpr std::string_view UI = "UIManager";
    static constexpr std::string_view StaticData = "StaticData";
    static constexpr std::string_view AssetCenter = "AssetCenter";
    static constexpr std::string_view CameraManager = "CameraManager";
    static constexpr std::string_view PoolCenter = "PoolCenter";
    static constexpr std::string_view GameSoundManager = "GameSoundManager";
    static constexpr std::string_view WwiseManager = "WwiseManager";
    static constexpr std::string_view CrashManager = "CrashManager";
    static constexpr std::string_view AssetCenterWrapper = "AssetCenterWrapper";
    static constexpr std::string_view LanguageManager = "LanguageManager";
    static constexpr std::string_view LightManager = "LightManager";
    static constexpr std::string_view PerformanceManager = "PerformanceManager";
    static constexpr std::string_view CutSceneManager = "CutSceneManager";
    // The constant ends in Manager, its text doesn't.
    static constexpr std::string_view TeleStudioManager = "TeleStudio";
    static constexpr std::string_view AppearanceManager = "AppearanceManager";
    static constexpr std::string_view LocalizationManager = "LocalizationManager";
};

}  // namespace Vosk

namespace Velder {

struct ManagerName {
    static constexpr std::string_view Lua = "LuaManager";
    static constexpr std::string_view Game = "GameManager";
    // The text is "TimeManager", though the class that goes by it is TimerManager.
    static constexpr std::string_view Timer = "TimeManager";
    static constexpr std::string_view Sound = "SoundManager";
    static constexpr std::string_view Panel = "PanelManager";
    static constexpr std::string_view Network = "NetworkManager";
    static constexpr std::string_view Resource = "ResourceManager";
    // GameManager::BeginDownload puts this name into its error when there is no thread manager.
    static constexpr std::string_view Thread = "ThreadManager";
    static constexpr std::string_view ObjectPool = "ObjectPoolManager";
};

}  // namespace Velder
