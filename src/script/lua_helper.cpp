#include "script/lua_helper.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/crypto.h"
#include "engine/base/format.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"

std::string LuaHelper::HttpSK(std::string_view url) {
    const std::vector<std::string_view> parts = engine::Split(url, '?');
    std::vector<std::string_view> parameters;
    if (parts.size() > 1) parameters = engine::Split(parts[1], '&');
    const std::string time = engine::Format("reqTime={0}", engine::UtcSeconds());
    parameters.push_back(time);
    std::ranges::sort(parameters);
    const std::string secret = engine::EncryptAes128(
        engine::Join(parameters, "&"), engine::Settings::Text("webKey"), engine::Settings::Text("webVector"));
    return engine::Format("{0}&{1}&sign={2}", url, time, engine::Md5Hex(engine::ToBase64(secret)));
}
