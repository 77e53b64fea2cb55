#pragma once
// What the launcher reads: the configuration files of the content and the update server's answers. Their
// keys are the fields' names.

#include <cstdint>
#include <string>

#include "engine/reflect/type_info.h"

namespace TarnGame::Launcher {

// "config.json", once with the program and once in the update folder, where updates replace it. What isn't
// explained here is for the scripts.
struct GameConfig {
    std::string pf;    // folder on the update server
    std::string pack;  // empty: a full package; anything else lacks some bundles, and "mini" has none
    std::string country;
    std::string configVersion;
    std::string version;  // "v1.2", perhaps with further parts
    std::string updateurl;
    std::string resurl;  // the update server, with a "/" at the end
    std::string noticeurl;
    std::string tokenUrl;
    std::string payUrl;
    std::string serverList;
    std::string broadcasturl;
    std::string collectUrl;
    std::string loginIp;
    std::string loginPort;
    std::string loginIpDebug;
    std::string loginPortDebug;
    int32_t miniState = 0;  // not 0 while bundles of a smaller package are missing
    std::string actionRecordServerId;
    int32_t versionFirstNum = 0;  // both follow from `version`
    int32_t versionSecondNum = 0;

    bool GetVersion();  // false, and nothing changes, when `version` has another form
    static void Describe(engine::TypeBuilder<GameConfig>& type);
};

// "ip_config.json": hosts with their ports, and what goes with them
struct IPConfig {
    std::string webUrl, dataCheckUrl, cdkUrl, loginServerUrl;
    std::string webKey, webVector, dataCheckSalt;  // sign the scripts' requests; may be missing
    static void Describe(engine::TypeBuilder<IPConfig>& type);
};

// Who publishes this copy of the game
struct SdkConfig {
    std::string sdk_gameid, sdk_partner, sdk_referer;
    static void Describe(engine::TypeBuilder<SdkConfig>& type);
};

// Which versions are out, and who gets the next one before the others
struct WhiteListConfig {
    std::string whiteList;  // a text with the addresses of these players
    std::string version;    // theirs, then everybody's, with a comma between
    std::string status;     // "0": the list counts
    std::string arraign;    // the version that a store is reviewing
    std::string isCreate, checkMode, checkParam;
    static void Describe(engine::TypeBuilder<WhiteListConfig>& type);
};

struct PackFileData {
    int32_t size = 0;
    std::string vname, md5, plat, url;
    static void Describe(engine::TypeBuilder<PackFileData>& type);
};

// One file to fetch. `url` is its path below the version's folder.
struct DownFileData {
    std::string url;
    int32_t size = 0;
    std::string md5;
    static void Describe(engine::TypeBuilder<DownFileData>& type);
};

}  // namespace TarnGame::Launcher
