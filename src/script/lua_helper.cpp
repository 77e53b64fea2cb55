/*
 * Serves the scripts with lookups of managers, calls that hand data to a function, and web
 * addresses completed with a time and a signature. The calls don't depend on each other; all that
 * is kept between them is whether the missing key has been reported.
 */
#include "script/lua_helper.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/format.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "facade/facade.h"
#include "facade/manager_names.h"

namespace {

engine::Object* Managed(std::string_view name) {
    return AppFacade::Instance()->GetManager<engine::Object>(name);
}

}  // namespace

engine::Object* LuaHelper::GetPanelManager() {
    return Managed(Velder::ManagerName::Panel);
}
engine::Object* LuaHelper::GetResManager() {
    return Managed(Velder::ManagerName::Resource);
}
engine::Object* LuaHelper::GetNetManager() {
    return Managed(Velder::ManagerName::Network);
}
engine::Object* LuaHelper::GetSoundManager() {
    return Managed(Velder::ManagerName::Sound);
}

void LuaHelper::OnCallLuaFunc(std::string_view data, int length, const engine::script::Function& func) {
    // Keeps the length within the data: of 4 bytes, a length of 10 gives 4 and one of -1 gives
    // none. The log line below reports the full size all the same.
    const size_t given = std::min(data.size(), static_cast<size_t>(std::max(length, 0)));
    if (func) func.Call(data.substr(0, given));
    engine::LogWarning("OnCallLuaFunc length:>>{0}", data.size());
}

void LuaHelper::OnJsonCallFunc(std::string_view data, const engine::script::Function& func) {
    engine::LogWarning("OnJsonCallback data:>>{0} lenght:>>{1}", data, engine::CountUtf16(data));
    if (func) func.Call(data);
}

std::string LuaHelper::HttpSK(std::string_view url) {
    const std::vector<std::string_view> parts = engine::Split(url, '?');
    std::vector<std::string_view> parameters;
    if (parts.size() > 1) parameters = engine::Split(parts[1], '&');
    const std::string time = engine::Format("reqTime={0}", engine::UtcSeconds());
    // The list holds views, so `time` must live as long as the list does.
    parameters.push_back(time);
    // Makes the signature independent of the order of the parameters: "b=2&a=1" at time 5 is
    // signed as "a=1&b=2&reqTime=5", while the address keeps its own order.
    std::ranges::sort(parameters);
    const std::string key = engine::Settings::Text("webKey"), vector = engine::Settings::Text("webVector");
    if (key.empty()) {  // anybody could make such a signature
        // Reported once per run, not for each request.
        if (static bool isSaid = false; !std::exchange(isSaid, true))
            engine::LogError("Web requests aren't signed: neither ip_config.json nor a setting has webKey");
        return engine::Format("{0}&{1}", url, time);
    }
    // The address carries only the MD5 of the encrypted text in Base64, not the text itself.
    const std::string secret = engine::EncryptAes128(engine::Join(parameters, "&"), key, vector);
    return engine::Format("{0}&{1}&sign={2}", url, time, engine::Md5Hex(engine::ToBase64(secret)));
}
