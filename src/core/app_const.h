#pragma once
// Constants of the two application layers, and the addresses of the web services that the launcher fills in
// before the first request. What needs the tables, the launcher or the scripts is defined in
// launcher/app_const_services.cpp.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/reflect/constants.h"

namespace TarnGame {

struct AppConst {
    static constexpr bool ShowDebugMessage = true;
    static constexpr bool UpdateMode = false;
    static constexpr bool LuaByteMode = false;
    static constexpr bool luaBundleMode = true;
    static constexpr int TimerInterval = 1;
    static constexpr int GameFrameRate = 30;
    static constexpr std::string_view AppName = "Velder";
    static constexpr std::string_view ExtName = ".resource";
    static constexpr std::string_view AssetDir = "StreamingAssets";

    static constexpr bool DebugMode = false;
    static constexpr bool LuaBundleMode = true;  // scripts are read from bundles

    static std::string SoundBankDir();
    static std::string SoundTempDir();
    static std::string VoiceAudioCachePath();
    // The voice service's key and secret; the localised texts of these names hold them.
    static std::string YouMeAppKey();
    static std::string YouMeAppSecret();
    static inline std::string UserId;
    static inline int SocketPort = 0;
    static inline std::string SocketAddress;
};

}  // namespace TarnGame

namespace Velder {

struct AppConst {
    TARN_CONSTANTS(AppConst)
    static constexpr bool DebugMode = false;
    static constexpr bool ShowDebugMessage = true;
    static constexpr bool ExampleMode = true;
    static constexpr bool UpdateMode = false;
    static constexpr bool LuaByteMode = false;
    static constexpr bool luaBundleMode = true;
    static constexpr int TimerInterval = 1;
    static constexpr int GameFrameRate = 60;
    static constexpr std::string_view AppName = "Velder";
    static constexpr std::string_view LuaTempDir = "Lua/";
    static constexpr std::string_view SoundBankDir = "Zadu/GeneratedSoundBanks/";
    static constexpr std::string_view SoundTempDir = "TempBank/";
    static constexpr std::string_view AppPrefix = "Velder_";
    static constexpr std::string_view ExtName = ".resource";
    static constexpr std::string_view AssetDir = "StreamingAssets";
    static constexpr std::string_view WebUrl = "http://127.0.0.1:6688/";

    static constexpr bool LuaBundleMode = true;
    static std::string FrameworkRoot();  // where an editor looks for scripts

    // Hosts with their ports. The settings of these names hold until the launcher has read its configuration.
    static std::string webUrl, dataCheckUrl, cdkUrl, loginServerUrl;
    static inline std::string pid = "-1";  // the publisher's partner and game
    static inline std::string gid = "-100";
    static inline std::string UserId;
    static inline int SocketPort = 0;
    static inline std::string SocketAddress;
    // The signed address of a command of the web service. `args` are keys and values in turn.
    static std::string getWebUrl(std::string_view cmd, const std::vector<std::string>& args = {});
    static std::string getDataCheckUrl() { return "http://" + dataCheckUrl; }
    static std::string getCdkUrl() { return "http://" + cdkUrl; }

    static inline int StandardHeight = 720;  // of the screen that the windows are designed for
    static inline int StandardWeight = 1280;
};

}  // namespace Velder
