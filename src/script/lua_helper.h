#pragma once

#include <string>
#include <string_view>

// Small services for the scripts.
struct LuaHelper {
    // The address with the time of the request and a signature of its query behind it. The settings "webKey"
    // and "webVector", 16 letters each, are shared with the server.
    static std::string HttpSK(std::string_view url);
};
