#pragma once
// Facts about this run: where its files are and what it runs on. The folders are set once before the game
// starts and are then read on any thread; none ends with "/". What the device says of itself can be overruled
// by settings of the names given here, so that a desktop can act as a phone.

#include <atomic>
#include <optional>
#include <string>
#include <string_view>

#include "engine/platform/platform.h"

namespace engine {

// How the device reaches the internet.
enum class NetworkKind : uint8_t { None, Mobile, LocalArea };

class Application {
  public:
    static void SetFolders(std::string contentPath, std::string persistentDataPath);
    static const std::string& ContentPath();         // came with the program; read-only
    static const std::string& PersistentDataPath();  // the player's own, kept over updates
    static std::string TemporaryPath();              // anything in it may be gone in the next run
    // The file or folder that holds the installed program and its content: "packagePath".
    static std::string PackagePath();

    // A text of the content that lies in no bundle: "AppConfigs" is the file Resources/AppConfigs.txt.
    static std::optional<std::string> TextResource(std::string_view name);

    static Platform GetPlatform();           // "platform": one of the names that follow
    static std::string_view PlatformName();  // "Android", "IPhone", "Windows", "Linux"
    static bool IsMobile();                  // "isMobile"
    static bool IsEditor();
    static bool IsDebugBuild();
    static NetworkKind GetNetworkKind();  // "network": "none", "mobile", "local"
    static std::string Version();
    static std::string DeviceModel();  // "deviceModel"
    static std::string DeviceId();     // "deviceId"; the same in every run on a device

    static inline int targetFrameRate = 60;  // frames a second at most
    static inline int qualityLevel = 2;      // 0 to 3, the higher the finer

    static void Quit() { wantsToQuit_ = true; }  // after this frame; also from a signal
    static bool WantsToQuit() { return wantsToQuit_; }

  private:
    static inline std::atomic<bool> wantsToQuit_ = false;
};

}  // namespace engine
