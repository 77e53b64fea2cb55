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
    type.Name("GameConfig").Field("pf", &T::pf).Field("pack", &T::pack).Field("country", &T::country);
    type.Field("configVersion", &T::configVersion).Field("version", &T::version);
    type.Field("updateurl", &T::updateurl).Field("resurl", &T::resurl).Field("noticeurl", &T::noticeurl);
    type.Field("tokenUrl", &T::tokenUrl).Field("payUrl", &T::payUrl).Field("serverList", &T::serverList);
    type.Field("broadcasturl", &T::broadcasturl).Field("collectUrl", &T::collectUrl);
    type.Field("loginIp", &T::loginIp).Field("loginPort", &T::loginPort);
    type.Field("loginIpDebug", &T::loginIpDebug).Field("loginPortDebug", &T::loginPortDebug);
    type.Field("miniState", &T::miniState).Field("actionRecordServerId", &T::actionRecordServerId);
    type.Field("versionFirstNum", &T::versionFirstNum).Field("versionSecondNum", &T::versionSecondNum);
}

void IPConfig::Describe(engine::TypeBuilder<IPConfig>& type) {
    using T = IPConfig;
    type.Name("LauncherUpdate.IPConfig").Field("webUrl", &T::webUrl).Field("dataCheckUrl", &T::dataCheckUrl);
    type.Field("cdkUrl", &T::cdkUrl).Field("loginServerUrl", &T::loginServerUrl);
    type.Field("webKey", &T::webKey).Field("webVector", &T::webVector);
}

void SdkConfig::Describe(engine::TypeBuilder<SdkConfig>& type) {
    using T = SdkConfig;
    type.Name("TarnGame.Launcher.LauncherUpdate.SdkConfig").Field("sdk_gameid", &T::sdk_gameid);
    type.Field("sdk_partner", &T::sdk_partner).Field("sdk_referer", &T::sdk_referer);
}

void WhiteListConfig::Describe(engine::TypeBuilder<WhiteListConfig>& type) {
    using T = WhiteListConfig;
    type.Name("TarnGame.Launcher.LauncherUpdate.WhiteListConfig").Field("whiteList", &T::whiteList);
    type.Field("version", &T::version).Field("status", &T::status).Field("arraign", &T::arraign);
    type.Field("isCreate", &T::isCreate)
        .Field("checkMode", &T::checkMode)
        .Field("checkParam", &T::checkParam);
}

void PackFileData::Describe(engine::TypeBuilder<PackFileData>& type) {
    using T = PackFileData;
    type.Name("TarnGame.Launcher.PackFileData").Field("size", &T::size).Field("vname", &T::vname);
    type.Field("md5", &T::md5).Field("plat", &T::plat).Field("url", &T::url);
}

void DownFileData::Describe(engine::TypeBuilder<DownFileData>& type) {
    using T = DownFileData;
    type.Name("TarnGame.Launcher.DownFileData").Field("url", &T::url).Field("size", &T::size);
    type.Field("md5", &T::md5);
}

}  // namespace TarnGame::Launcher
