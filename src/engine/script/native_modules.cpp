#include "engine/script/native_modules.h"

#include <lua.hpp>
#include <utility>

#include "engine/script/core.h"
#include "engine/script/protobuf_module.h"
#include "engine/script/state.h"

extern "C" {
int luaopen_lpeg(lua_State* L);
int luaopen_socket_core(lua_State* L);
int luaopen_mime_core(lua_State* L);
int luaopen_cjson(lua_State* L);
int luaopen_cjson_safe(lua_State* L);
}

namespace engine::script {

namespace {

using Module = std::pair<const char*, lua_CFunction>;

void AddModules(lua_State* L, std::initializer_list<Module> modules) {
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    for (const auto& [name, open] : modules) {
        lua_pushcfunction(L, open);
        lua_setfield(L, -2, name);
    }
    lua_pop(L, 2);
}

}  // namespace

void AddSocketModules(State& state) {
    if (const Core* core = state.Globals().GetCore()) {
        AddModules(core->running, {{"socket.core", luaopen_socket_core}, {"mime.core", luaopen_mime_core}});
    }
}

void AddNativeModules(lua_State* L) {
    AddModules(L, {
                      {"pb", OpenProtobuf},
                      {"protobuf_c", OpenProtobuf},
                      {"lpeg", luaopen_lpeg},
                      {"socket.core", luaopen_socket_core},
                      {"cjson", luaopen_cjson},
                      {"cjson.safe", luaopen_cjson_safe},
                  });
}

}  // namespace engine::script
