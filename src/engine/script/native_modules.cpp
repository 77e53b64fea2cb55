#include "engine/script/native_modules.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>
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

// In place of socket.skip, which with a number below 0 hands out what else lies on the interpreter's stack.
int SkipValues(lua_State* L) {
    const lua_Integer count = luaL_checkinteger(L, 1);
    luaL_argcheck(L, count >= 0, 1, "number from 0 expected");
    return static_cast<int>(std::max<lua_Integer>(lua_gettop(L) - 1 - count, 0));
}

int OpenSocket(lua_State* L) {
    const int count = luaopen_socket_core(L);
    lua_pushcfunction(L, SkipValues);
    lua_setfield(L, -2, "skip");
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
// Each level of a pattern and of a match takes some of the machine's stack.
constexpr double deepestPattern = 10000, largestStack = 10000;
constexpr double longestWay = 50000;  // less for each level

// How far LPeg calls itself for a pattern. It walks from rule to rule, and takes each V once on its way.
struct Depth {
    double levels = 0;
    double rules = 0;  // named by V
    double way = 0;    // the levels above all of these
    bool endsInGrammar = false;

    void Add(const Depth& other) {
        rules += other.rules;
        way += other.way;
    }
};
constexpr const char* depthsName = "pattern depths";

Depth DepthAt(lua_State* L, int index) {
    Depth depth;
    lua_getfield(L, LUA_REGISTRYINDEX, depthsName);
    lua_pushvalue(L, index);
    lua_rawget(L, -2);
    if (const char* bytes = lua_tostring(L, -1)) std::memcpy(&depth, bytes, sizeof depth);
    lua_pop(L, 2);
    return depth;
}

void SetDepth(lua_State* L, int index, const Depth& depth) {
    lua_getfield(L, LUA_REGISTRYINDEX, depthsName);
    lua_pushvalue(L, index);
    lua_pushlstring(L, reinterpret_cast<const char*>(&depth), sizeof depth);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

void CheckPatternNumber(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TNUMBER) return;
    const lua_Number number = lua_tonumber(L, index);
    if (!(number >= -longestPattern && number <= longestPattern)) luaL_error(L, "too long a pattern");
}

// Calls the function that a guard stands for, with patterns that are so deep.
int CallWithDepth(lua_State* L, Depth depth) {
    ++depth.levels;
    depth.way += depth.rules;
    if (depth.levels > deepestPattern || depth.way > longestWay) return luaL_error(L, "too deep a pattern");
    const int count = lua_tocfunction(L, lua_upvalueindex(1))(L);
    if (count == 0 || lua_type(L, -1) != LUA_TUSERDATA) return count;
    if (lua_objlen(L, -1) > largestPattern) return luaL_error(L, "too long a pattern");
    const int result = lua_gettop(L);
    if (DepthAt(L, result).levels == 0) SetDepth(L, result, depth);
    return count;
}

constexpr const char* makeGrammarName = "make grammar";
constexpr const char* alwaysName = "always matches";

// LPeg takes a table wherever it takes a pattern.
void TakeGrammar(lua_State* L, int index) {
    if (!lua_istable(L, index)) return;
    lua_getfield(L, LUA_REGISTRYINDEX, makeGrammarName);
    lua_pushvalue(L, index);
    lua_call(L, 1, 1);
    lua_replace(L, index);
}

// LPeg takes it for granted that a grammar at a pattern's end moves on in the text. In a look ahead, a repetition or a second
// choice it then overlooks that a rule calls itself without end, as in P {V(1) - P {P "a"}}. What always matches, put
// behind the grammar, opens its eyes. It also has LPeg measure the grammar, which can take very long, so only there.
void CloseGrammar(lua_State* L, int index) {
    if (!DepthAt(L, index).endsInGrammar) return;
    luaL_getmetatable(L, "lpeg-pattern");
    lua_getfield(L, -1, "__mul");
    lua_pushvalue(L, index);
    lua_getfield(L, LUA_REGISTRYINDEX, alwaysName);
    lua_call(L, 2, 1);
    lua_replace(L, index);
    lua_pop(L, 1);
}

// In place of a function whose first arguments are patterns, numbers or tables of both. The result ends as the one at `last`
// does.
template <int patterns, int last = patterns>
int CallPatternFunction(lua_State* L) {
    Depth whole;
    for (int i = 1; i <= patterns; ++i) {
        CheckPatternNumber(L, i);
        TakeGrammar(L, i);
        if (i > last) CloseGrammar(L, i);
        const Depth depth = DepthAt(L, i);
        whole.levels = std::max(whole.levels, depth.levels);
        whole.Add(depth);
        if (i == last) whole.endsInGrammar = depth.endsInGrammar;
    }
    return CallWithDepth(L, whole);
}

// In place of lpeg.P for a table.
int MakeGrammar(lua_State* L) {
    Depth whole{.endsInGrammar = true};
    lua_newtable(L);
    for (lua_pushnil(L); lua_next(L, 1);) {
        const int rule = lua_gettop(L);
        CheckPatternNumber(L, rule);
        TakeGrammar(L, rule);
        CloseGrammar(L, rule);
        const Depth depth = DepthAt(L, rule);
        whole.levels += depth.levels;  // they lead to each other
        whole.Add(depth);
        lua_pushvalue(L, rule - 1);
        lua_insert(L, rule);
        lua_rawset(L, 2);
    }
    lua_replace(L, 1);
    return CallWithDepth(L, whole);
}

int RepeatPattern(lua_State* L) {
    CheckPatternNumber(L, 1);
    CheckPatternNumber(L, 2);
    TakeGrammar(L, 1);
    CloseGrammar(L, 1);
    const double times = lua_tonumber(L, 2), copies = std::abs(times) + 1;
    if (copies * static_cast<double>(lua_objlen(L, 1)) > largestPattern)
        return luaL_error(L, "too long a pattern");
    Depth depth = DepthAt(L, 1);
    depth.rules *= copies;
    depth.way *= copies;
    if (times < 0) {  // at most so often: each copy within the one before
        depth.levels -= times;
        depth.way -= times * depth.rules;
    }
    return CallWithDepth(L, depth);
}

int NameRule(lua_State* L) {
    return CallWithDepth(L, {.rules = 1});
}

// Of the table on top of the stack
void GuardFunctions(lua_State* L, std::initializer_list<const char*> names, lua_CFunction guard) {
    for (const char* name : names) {
        lua_getfield(L, -1, name);
        lua_pushcclosure(L, guard, 1);
        lua_setfield(L, -2, name);
    }
}

int SetPatternStack(lua_State* L) {
    luaL_argcheck(L, luaL_checknumber(L, 1) <= largestStack, 1, "out of range");
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// LPeg ends the process when it looks for captures in what names a rule of no grammar. Putting the pattern together finds
// that: here behind a letter that isn't there, so that nothing of it runs.
int LookBehind(lua_State* L) {
    lua_settop(L, 1);
    CheckPatternNumber(L, 1);
    lua_pushvalue(L, lua_upvalueindex(3));
    lua_pushvalue(L, lua_upvalueindex(2));
    lua_pushliteral(L, "x");
    lua_pushvalue(L, 1);
    lua_call(L, 2, 1);
    lua_pushliteral(L, "");
    lua_call(L, 2, 0);
    return CallPatternFunction<1>(L);
}

// In place of #pattern, which ends the process when a function of Cmt within it gives values. What doesn't fail to match
// matches, too.
int LookAhead(lua_State* L) {
    lua_settop(L, 1);
    for (int i = 0; i < 2; ++i) {
        lua_pushvalue(L, lua_upvalueindex(1));
        lua_insert(L, 1);
        lua_call(L, 1, 1);
    }
    return 1;
}

// CJSON ends the process when a text outgrows 32 bits. While it works, each byte may take six.
constexpr double largestJson = 1 << 30;
constexpr double jsonValue = 32;  // at most, for a number or what stands around a value

// What a list takes for the numbers that it lacks. The options tell whether they are filled in.
double GapsInJson(lua_State* L, double entries, double last) {
    if (last <= 2 * entries || last > INT_MAX) return 0;
    lua_pushvalue(L, lua_upvalueindex(2));
    lua_call(L, 0, 3);
    const double ratio = lua_tonumber(L, -2), always = lua_tonumber(L, -1);
    lua_pop(L, 3);
    const bool areFilled = ratio == 0 || last <= ratio * entries || last <= always;
    return areFilled ? last * static_cast<double>(sizeof "null") : 0;
}

// Why the value on top of the stack can't be written; none if it can.
const char* FindJsonFault(lua_State* L, double& size) {
    size += jsonValue;
    if (lua_type(L, -1) == LUA_TSTRING) size += 6.0 * static_cast<double>(lua_objlen(L, -1));
    if (lua_istable(L, -1)) {
        if (!lua_checkstack(L, 6)) return "Cannot serialise, excessive nesting";
        double entries = 0, last = 0;
        for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1), ++entries) {
            const int key = lua_type(L, -2);
            if (key == LUA_TNUMBER) last = std::max(last, lua_tonumber(L, -2));
            if (key == LUA_TSTRING) size += 6.0 * static_cast<double>(lua_objlen(L, -2));
            if (const char* fault = FindJsonFault(L, size)) return fault;
        }
        size += GapsInJson(L, entries, last);
    }
    return size > largestJson ? "Cannot serialise, too long" : nullptr;
}

// Its functions know their options by themselves, so they run in a frame of their own.
int CallJson(lua_State* L) {
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_insert(L, 1);
    lua_call(L, lua_gettop(L) - 1, LUA_MULTRET);
    return lua_gettop(L);
}

template <bool isSafe>
int EncodeJson(lua_State* L) {
    double size = 0;
    const char* fault = lua_gettop(L) == 1 ? FindJsonFault(L, size) : nullptr;
    if (!fault) return CallJson(L);
    if (!isSafe) return luaL_error(L, "%s", fault);
    lua_settop(L, 0);
    lua_pushnil(L);
    lua_pushstring(L, fault);
    return 2;
}

template <bool isSafe>
int NewJson(lua_State* L) {
    CallJson(L);
    lua_getfield(L, -1, "encode");
    lua_getfield(L, -2, "encode_sparse_array");
    lua_pushcclosure(L, EncodeJson<isSafe>, 2);
    lua_setfield(L, -2, "encode");
    GuardFunctions(L, {"new"}, NewJson<isSafe>);
    return 1;
}

template <bool isSafe>
int OpenJson(lua_State* L) {
    lua_pushcfunction(L, isSafe ? luaopen_cjson_safe : luaopen_cjson);
    lua_pushcclosure(L, NewJson<isSafe>, 1);
    lua_call(L, 0, 1);
    return 1;
}

int GiveModule(lua_State* L) {
    lua_pushvalue(L, lua_upvalueindex(1));
    return 1;
}

// Before any script runs, since LPeg puts its functions into `package.loaded.lpeg`, where a script could have laid a table
// that passes them on.
void OpenPatterns(lua_State* L) {
    lua_newtable(L);
    lua_newtable(L);
    lua_pushliteral(L, "k");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_setfield(L, LUA_REGISTRYINDEX, depthsName);
    lua_pushcfunction(L, luaopen_lpeg);
    lua_call(L, 0, 1);
    for (const char* name : {"ptree", "pcode"}) {  // for LPeg's own authors
        lua_pushnil(L);
        lua_setfield(L, -2, name);
    }
    lua_getfield(L, -1, "P");
    lua_pushcclosure(L, MakeGrammar, 1);
    lua_setfield(L, LUA_REGISTRYINDEX, makeGrammarName);
    GuardFunctions(L, {"P", "C", "Cf", "Cg", "Cmt", "Cs", "Ct", "match"}, CallPatternFunction<1>);
    GuardFunctions(L, {"V"}, NameRule);
    GuardFunctions(L, {"setmaxstack"}, SetPatternStack);
    luaL_getmetatable(L, "lpeg-pattern");
    GuardFunctions(L, {"__mul"}, CallPatternFunction<2>);
    GuardFunctions(L, {"__add", "__sub"}, CallPatternFunction<2, 1>);
    GuardFunctions(L, {"__div"}, CallPatternFunction<1>);
    GuardFunctions(L, {"__unm"}, CallPatternFunction<1, 0>);
    lua_getfield(L, -1, "__unm");
    lua_pushboolean(L, false);
    lua_call(L, 1, 1);
    lua_setfield(L, LUA_REGISTRYINDEX, alwaysName);
    lua_getfield(L, -1, "__unm");
    lua_pushcclosure(L, LookAhead, 1);
    lua_setfield(L, -2, "__len");
    GuardFunctions(L, {"__pow"}, RepeatPattern);
    lua_newtable(L);  // LPeg's companion module, re, takes the operators from there
    for (const char* name : {"__add", "__sub", "__mul", "__div", "__unm", "__len", "__pow", "__index"}) {
        lua_getfield(L, -2, name);
        lua_setfield(L, -2, name);
    }
    lua_setfield(L, -2, "__metatable");
    lua_getfield(L, -2, "B");
    lua_getfield(L, -2, "__mul");
    lua_getfield(L, -4, "match");
    lua_pushcclosure(L, LookBehind, 3);
    lua_setfield(L, -3, "B");
    lua_pop(L, 1);
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    lua_pushvalue(L, -3);
    lua_pushcclosure(L, GiveModule, 1);
    lua_setfield(L, -2, "lpeg");  // for scripts that forget what is loaded
    lua_pop(L, 3);
}

}  // namespace

void AddSocketModules(State& state) {
    if (const Core* core = state.Globals().GetCore()) {
        AddModules(core->running, {{"socket.core", OpenSocket}, {"mime.core", luaopen_mime_core}});
    }
}

void AddNativeModules(lua_State* L) {
    HideFileMetatable(L);
    OpenPatterns(L);
    AddModules(L, {
                      {"pb", OpenProtobuf},
                      {"protobuf_c", OpenProtobuf},
                      {"socket.core", OpenSocket},
                      {"cjson", OpenJson<false>},
                      {"cjson.safe", OpenJson<true>},
                  });
}

}  // namespace engine::script
