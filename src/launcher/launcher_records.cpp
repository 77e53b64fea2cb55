#include "launcher/launcher_records.h"

#include "engine/base/text.h"

namespace TarnGame::Launcher {

bool GameConfig::GetVersion() {
    const std::vector<std::string_view> parts = engine::Split(version, '.');
    if (parts.size() < 2 || parts[0].empty()) return false;
    const auto first = engine::ParseNumber<int32_t>(parts[0].substr(1));
    const auto second = engine::ParseNumber<int32_t>(parts[1]);
    if (!first || !second) return false;
    versionFirstNum = *first;
    versionSecondNum = *second;
    return true;
}

void GameConfig::Describe(engine::TypeBuilder<GameConfig>& type) {
    using T = GameConfig;
    type.Name("GameConfig")
        .Fields<&T::pf, &T::pack, &T::country, &T::configVersion, &T::version, &T::updateurl, &T::resurl,
                &T::noticeurl, &T::tokenUrl, &T::payUrl, &T::serverList, &T::broadcasturl, &T::collectUrl,
                &T::loginIp, &T::loginPort, &T::loginIpDebug, &T::loginPortDebug, &T::miniState,
                &T::actionRecordServerId, &T::versionFirstNum, &T::versionSecondNum>();
}

void IPConfig::Describe(engine::TypeBuilder<IPConfig>& type) {
    using T = IPConfig;
    type.Name("LauncherUpdate.IPConfig")
        .Fields<&T::webUrl, &T::dataCheckUrl, &T::cdkUrl, &T::loginServerUrl, &T::webKey, &T::webVector,
                &T::dataCheckSalt>();
}

void SdkConfig::Describe(engine::TypeBuilder<SdkConfig>& type) {
    using T = SdkConfig;
    type.Name("TarnGame.Launcher.LauncherUpdate.SdkConfig")
        .Fields<&T::sdk_gameid, &T::sdk_partner, &T::sdk_referer>();
}

void WhiteListConfig::Describe(engine::TypeBuilder<WhiteListConfig>& type) {
    using T = WhiteListConfig;
    type.Name("TarnGame.Launcher.LauncherUpdate.WhiteListConfig")
        .Fields<&T::whiteList, &T::version, &T::status, &T::arraign, &T::isCreate, &T::checkMode,
                &T::checkParam>();
}

void PackFileData::Describe(engine::TypeBuilder<PackFileData>& type) {
    using T = PackFileData;
    type.Name("TarnGame.Launcher.PackFileData").Fields<&T::size, &T::vname, &T::md5, &T::plat, &T::url>();
}

void DownFileData::Describe(engine::TypeBuilder<DownFileData>& type) {
    using T = DownFileData;
    type.Name("TarnGame.Launcher.DownFileData").Fields<&T::url, &T::size, &T::md5>();
}

}  // namespace TarnGame::Launcher
