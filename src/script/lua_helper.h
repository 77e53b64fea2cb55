#pragma once

#include <string>
#include <string_view>

#include "engine/reflect/object.h"
#include "engine/script/handles.h"

// Small services for the scripts.
struct LuaHelper {
    static const engine::TypeInfo* GetType(std::string_view classname) { return engine::FindType(classname); }
    // Managers of the command facade; null unless somebody has registered them.
    static engine::Object* GetPanelManager();
    static engine::Object* GetResManager();
    static engine::Object* GetNetManager();
    static engine::Object* GetSoundManager();

    // Hand bytes and texts to a script function.
    static void OnCallLuaFunc(std::string_view data, int length, const engine::script::Function& func);
    static void OnJsonCallFunc(std::string_view data, const engine::script::Function& func);

    // The address with the time of the request and a signature of its query behind it. The settings "webKey"
    // and "webVector", 16 letters each, are shared with the server; without a key there is no signature.
    static std::string HttpSK(std::string_view url);
};
