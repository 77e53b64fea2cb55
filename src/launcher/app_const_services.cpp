#include "core/app_const.h"
#include "data/game_data.h"
#include "data/schema/texts.h"
#include "engine/base/console.h"
#include "engine/base/text.h"
#include "launcher/launcher_update.h"
#include "script/lua_helper.h"

namespace TarnGame {

namespace {

std::string FindText(std::string_view id) {
    const VoskStaticDataCenter* center = game::Data();
    const auto* row =
        center && center->locazationTable ? center->locazationTable->findItemWithId(id) : nullptr;
    return row ? row->cn.Str() : std::string();
}

}  // namespace

std::string AppConst::YouMeAppKey() {
    return FindText("YouMeAppKey");
}

std::string AppConst::YouMeAppSecret() {
    return FindText("YouMeAppSecret");
}

}  // namespace TarnGame

namespace Velder {

std::string AppConst::getWebUrl(std::string_view cmd, const std::vector<std::string>& args) {
    std::string g = gid;
    auto* launcher = TarnGame::Launcher::LauncherUpdate::GetInstance();
    const std::string reviewed = launcher ? launcher->whiteList.arraign : std::string();
    if (cmd == "setserver" && !reviewed.empty() && reviewed == launcher->m_packageConfig.version) {
        g = "-" + gid;
        launcher->IsArraign = true;
        engine::Log("// 提审包 修改gid为负数 {0} >> {1}", gid, g);
    }
    std::string address = engine::Format("http://{0}/tarn/api?pid_gid={1}_{2}&cmd={3}", webUrl, pid, g, cmd);
    if (!args.empty()) {
        std::vector<std::string> pairs;
        for (size_t i = 0; i + 1 < args.size(); i += 2) pairs.push_back(args[i] + "=" + args[i + 1]);
        address += "&" + engine::Join(pairs, "&");
    }
    return LuaHelper::HttpSK(address);
}

}  // namespace Velder
