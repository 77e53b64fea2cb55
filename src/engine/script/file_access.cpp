#include "engine/script/file_access.h"

#include <cerrno>
#include <cstring>
#include <unistd.h>

#include "engine/base/file_limits.h"
#include "engine/base/written_over.h"
#include "engine/script/core.h"
#include "engine/script/state.h"

namespace engine::script {

namespace {

constexpr const char* wholeLibraries = "whole libraries";

// The functions below take the place of the interpreter's own. They call those within their own frame, since a script
// can get hold of every function that has one (debug.getinfo).
enum FolderUpvalue { original = 1, ownFolder, contentFolder };

int CallOriginal(lua_State* L) {
    return (*static_cast<lua_CFunction*>(lua_touserdata(L, lua_upvalueindex(original))))(L);
}

bool MayUse(lua_State* L, const char* path, bool writes) {
    const auto liesIn = [&](FolderUpvalue folder) {
        return LiesIn(path, lua_tostring(L, lua_upvalueindex(folder)));
    };
    return liesIn(ownFolder) || (!writes && liesIn(contentFolder));
}

int Refuse(lua_State* L, const char* path) {
    errno = EACCES;
    return luaL_fileresult(L, 0, path);
}

int OpenFile(lua_State* L) {
    const char* path = luaL_checkstring(L, 1);
    const std::string_view mode = luaL_optstring(L, 2, "r");
    if (mode.find_first_of("rwa") != 0 || mode.find_first_not_of("+b", 1) != mode.npos) {
        return luaL_argerror(L, 2, "invalid mode");  // the system's library knows more, such as encodings
    }
    const bool keeps = mode.starts_with('r'), writes = !keeps || mode.find('+') != mode.npos;
    if (!MayUse(L, path, writes)) return Refuse(L, path);
    if (writes && !mode.starts_with('a') && !PrepareToWriteOver(path, keeps))
        return luaL_fileresult(L, 0, path);
    return CallOriginal(L);
}

// io.lines, io.input and io.output also take no path, or a file that is open.
template <bool writes>
int OpenNamed(lua_State* L) {
    const char* path = lua_tostring(L, 1);
    if (!path) return CallOriginal(L);
    if (!MayUse(L, path, writes)) return luaL_error(L, "%s: %s", path, std::strerror(EACCES));
    if (writes && !PrepareToWriteOver(path, false))
        return luaL_error(L, "%s: %s", path, std::strerror(errno));
    return CallOriginal(L);
}

int Remove(lua_State* L) {
    const char* path = luaL_checkstring(L, 1);
    return MayUse(L, path, true) ? CallOriginal(L) : Refuse(L, path);
}

int Rename(lua_State* L) {
    for (int i = 1; i <= 2; ++i) {
        const char* path = luaL_checkstring(L, i);
        if (!MayUse(L, path, true)) return Refuse(L, path);
    }
    return CallOriginal(L);
}

int MakeTemporary(lua_State* L) {
    lua_pushvalue(L, lua_upvalueindex(ownFolder));
    lua_pushliteral(L, "/lua_XXXXXX");
    lua_concat(L, 2);
    char path[4096];
    if (lua_objlen(L, -1) >= sizeof path) return luaL_error(L, "unable to generate a unique filename");
    std::strcpy(path, lua_tostring(L, -1));
    const int file = mkstemp(path);
    if (file < 0) return luaL_error(L, "unable to generate a unique filename");
    close(file);
    lua_pushstring(L, path);
    return 1;
}

struct Replacement {
    const char* library;
    const char* name;
    lua_CFunction function;  // none: scripts do without
};
// getenv shows a desktop's keys to other services, setlocale changes how the whole process reads numbers.
constexpr Replacement replacements[] = {
    {"io", "open", OpenFile},          {"io", "lines", OpenNamed<false>}, {"io", "input", OpenNamed<false>},
    {"io", "output", OpenNamed<true>}, {"io", "popen", nullptr},          {"os", "execute", nullptr},
    {"os", "getenv", nullptr},         {"os", "setlocale", nullptr},      {"os", "remove", Remove},
    {"os", "rename", Rename},          {"os", "tmpname", MakeTemporary},
};

// The function on top of the stack gives way to the one that guards it.
void PushGuard(lua_State* L, lua_CFunction guard, const std::string& own, const std::string& content) {
    const lua_CFunction function = lua_tocfunction(L, -1);
    *static_cast<lua_CFunction*>(lua_newuserdata(L, sizeof function)) = function;
    lua_pushlstring(L, own.data(), own.size());
    lua_pushlstring(L, content.data(), content.size());
    lua_pushcclosure(L, guard, 3);
    lua_getfenv(L, -2);  // there the library finds what makes a file
    lua_setfenv(L, -2);
    lua_remove(L, -2);
}

// Puts a copy in the place of a library, and keeps the library itself out of the scripts' reach.
void ReplaceLibrary(lua_State* L, const char* name) {
    lua_getfield(L, LUA_REGISTRYINDEX, wholeLibraries);
    lua_getglobal(L, name);
    lua_newtable(L);
    for (lua_pushnil(L); lua_next(L, -3);) {
        lua_pushvalue(L, -2);
        lua_insert(L, -2);
        lua_settable(L, -4);
    }
    lua_getfield(L, LUA_REGISTRYINDEX, "_LOADED");
    lua_pushvalue(L, -2);
    lua_setfield(L, -2, name);
    lua_pop(L, 1);
    lua_setglobal(L, name);
    lua_setfield(L, -2, name);
    lua_pop(L, 1);
}

}  // namespace

void ConfineFiles(State& state, const std::string& own, const std::string& content) {
    lua_State* L = state.Globals().GetCore()->running;
    lua_newtable(L);
    lua_setfield(L, LUA_REGISTRYINDEX, wholeLibraries);
    for (const char* library : {"io", "os"}) ReplaceLibrary(L, library);
    for (const Replacement& replacement : replacements) {
        lua_getglobal(L, replacement.library);
        lua_getfield(L, -1, replacement.name);
        if (replacement.function) {
            PushGuard(L, replacement.function, own, content);
        } else {
            lua_pop(L, 1);
            lua_pushnil(L);
        }
        lua_setfield(L, -2, replacement.name);
        lua_pop(L, 1);
    }
}

Table WholeLibrary(State& state, std::string_view name) {
    lua_State* L = state.Globals().GetCore()->running;
    lua_getfield(L, LUA_REGISTRYINDEX, wholeLibraries);
    lua_getfield(L, -1, std::string(name).c_str());
    Table library(L, -1);
    lua_pop(L, 2);
    return library;
}

}  // namespace engine::script
