#include "engine/script/native_modules.h"

#include <algorithm>
#include <cmath>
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

// What tells the values of one module from those of another. Scripts that reach it could pass off a file as a connection,
// and its bytes as pointers.
void HideMetatable(lua_State* L, const char* kind) {
    luaL_getmetatable(L, kind);
    lua_pushstring(L, kind);
    lua_setfield(L, -2, "__metatable");
    lua_pop(L, 1);
}

// A file answers `file.__index` with its metatable, unless its methods get a table of their own.
void HideFileMetatable(lua_State* L) {
    HideMetatable(L, LUA_FILEHANDLE);
    luaL_getmetatable(L, LUA_FILEHANDLE);
    lua_newtable(L);
    for (lua_pushnil(L); lua_next(L, -3); lua_pop(L, 1)) {
        if (GetText(L, -2).starts_with("__")) continue;
        lua_pushvalue(L, -2);
        lua_pushvalue(L, -2);
        lua_settable(L, -5);
    }
    lua_setfield(L, -2, "__index");
    lua_pop(L, 1);
}

constexpr const char* socketKinds[] = {"tcp{master}", "tcp{client}", "tcp{server}", "udp{connected}",
                                       "udp{unconnected}"};

bool IsSocket(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || !lua_getmetatable(L, index)) return false;
    const int top = lua_gettop(L);
    const bool isSocket = std::ranges::any_of(socketKinds, [&](const char* kind) {
        luaL_getmetatable(L, kind);
        return lua_rawequal(L, top, -1) != 0;
    });
    lua_settop(L, top - 1);
    return isSocket;
}

// In place of socket.select, which takes any object's word for its number and marks that in a short list. What it gets are
// lists of sockets alone, which answer by themselves.
int SelectSockets(lua_State* L) {
    lua_settop(L, 3);
    for (int list = 1; list <= 2; ++list) {
        if (!lua_istable(L, list)) continue;
        lua_newtable(L);
        for (int i = 1;; ++i) {
            lua_rawgeti(L, list, i);
            if (lua_isnil(L, -1)) break;
            if (!IsSocket(L, -1)) return luaL_argerror(L, list, "only sockets can be waited for");
            lua_rawseti(L, -2, i);
        }
        lua_pop(L, 1);
        lua_replace(L, list);
    }
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

int OpenSocket(lua_State* L) {
    const int count = luaopen_socket_core(L);
    lua_getfield(L, -1, "select");
    lua_pushcclosure(L, SelectSockets, 1);
    lua_setfield(L, -2, "select");
    for (const char* kind : socketKinds) {
        HideMetatable(L, kind);
        luaL_getmetatable(L, kind);
        lua_getfield(L, -1, "__index");
        lua_pushnil(L);
        lua_setfield(L, -2, "setfd");  // takes over any connection of the process, also those to the desktop
        lua_pop(L, 2);
    }
    return count;
}

// LPeg works out the size of a pattern in 32 bits and writes beyond it when that is too little.
constexpr size_t largestPattern = size_t{32} << 20;
constexpr lua_Number longestPattern = 1 << 20;

void CheckPatternNumber(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TNUMBER) return;
    const lua_Number number = lua_tonumber(L, index);
    if (!(number >= -longestPattern && number <= longestPattern)) luaL_error(L, "too long a pattern");
}

// In place of a function whose first arguments are patterns, numbers or tables of both.
template <int patterns>
int CallPatternFunction(lua_State* L) {
    for (int i = 1; i <= patterns; ++i) {
        CheckPatternNumber(L, i);
        if (!lua_istable(L, i)) continue;
        for (lua_pushnil(L); lua_next(L, i); lua_pop(L, 1)) CheckPatternNumber(L, -1);
    }
    const lua_CFunction function = lua_tocfunction(L, lua_upvalueindex(1));
    const int count = function(L);
    if (count > 0 && lua_type(L, -1) == LUA_TUSERDATA && lua_objlen(L, -1) > largestPattern) {
        return luaL_error(L, "too long a pattern");
    }
    return count;
}

int RepeatPattern(lua_State* L) {
    CheckPatternNumber(L, 1);
    CheckPatternNumber(L, 2);
    const double times = std::abs(lua_tonumber(L, 2)) + 1;
    if (times * static_cast<double>(lua_objlen(L, 1)) > largestPattern)
        return luaL_error(L, "too long a pattern");
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// Of the table on top of the stack
void GuardPatterns(lua_State* L, std::initializer_list<const char*> names, lua_CFunction guard) {
    for (const char* name : names) {
        lua_getfield(L, -1, name);
        lua_pushcclosure(L, guard, 1);
        lua_setfield(L, -2, name);
    }
}

int OpenPatterns(lua_State* L) {
    luaopen_lpeg(L);
    for (const char* name : {"ptree", "pcode"}) {  // for LPeg's own authors
        lua_pushnil(L);
        lua_setfield(L, -2, name);
    }
    GuardPatterns(L, {"P", "B", "C", "Cf", "Cg", "Cmt", "Cs", "Ct", "match"}, CallPatternFunction<1>);
    constexpr const char* kind = "lpeg-pattern";
    HideMetatable(L, kind);
    luaL_getmetatable(L, kind);
    GuardPatterns(L, {"__add", "__sub", "__mul", "__div", "__unm", "__len"}, CallPatternFunction<2>);
    GuardPatterns(L, {"__pow"}, RepeatPattern);
    lua_pop(L, 1);
    return 1;
}

}  // namespace

void AddSocketModules(State& state) {
    if (const Core* core = state.Globals().GetCore()) {
        AddModules(core->running, {{"socket.core", OpenSocket}, {"mime.core", luaopen_mime_core}});
    }
}

void AddNativeModules(lua_State* L) {
    HideFileMetatable(L);
    AddModules(L, {
                      {"pb", OpenProtobuf},
                      {"protobuf_c", OpenProtobuf},
                      {"lpeg", OpenPatterns},
                      {"socket.core", OpenSocket},
                      {"cjson", luaopen_cjson},
                      {"cjson.safe", luaopen_cjson_safe},
                  });
}

}  // namespace engine::script
