#include "engine/script/state.h"

#include <algorithm>
#include <sys/resource.h>

#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "engine/script/file_loader.h"
#include "engine/script/native_modules.h"
#include "engine/script/prelude.h"

namespace engine::script {

namespace {

// Scripts by name, as they were compiled.
constexpr const char* filesName = "script files";

std::string FileKey(std::string_view name) {
    if (name.ends_with(".lua")) name.remove_suffix(4);
    return std::string(name);
}

// Leaves the compiled text on the stack, or why it can't be compiled.
bool Compile(lua_State* L, std::string_view text, const std::string& chunkName) {
    return luaL_loadbufferx(L, text.data(), text.size(), chunkName.c_str(), "t") == 0;
}

enum class Found { Yes, No, Faulty };

// Leaves the script as a function on the stack, or the error's text.
Found PushFile(lua_State* L, std::string_view name) {
    const std::string key = FileKey(name);
    lua_getfield(L, LUA_REGISTRYINDEX, filesName);
    lua_getfield(L, -1, key.c_str());
    if (!lua_isnil(L, -1)) {
        lua_remove(L, -2);
        return Found::Yes;
    }
    lua_pop(L, 1);
    std::optional<std::string> text;
    try {
        text = FileLoader::Current().ReadFile(name);
    } catch (const std::exception& error) {
        lua_pop(L, 1);
        lua_pushfstring(L, "%s: %s", key.c_str(), error.what());
        return Found::Faulty;
    }
    if (!text) {
        lua_pop(L, 1);
        lua_pushfstring(L, "there is no script '%s'", key.c_str());
        return Found::No;
    }
    if (!Compile(L, *text, "@" + key + ".lua")) {
        lua_remove(L, -2);
        return Found::Faulty;
    }
    lua_pushvalue(L, -1);
    lua_setfield(L, -3, key.c_str());
    lua_remove(L, -2);
    return Found::Yes;
}

int FindForRequire(lua_State* L) {
    Found found;
    {
        std::string name(GetText(L, 1));
        std::replace(name.begin(), name.end(), '.', '/');
        found = PushFile(L, name);
    }
    if (found == Found::Faulty) return lua_error(L);
    if (found == Found::No) {
        lua_pushliteral(L, "\n\t");
        lua_insert(L, -2);
        lua_concat(L, 2);
    }
    return 1;
}

int DoFile(lua_State* L, const BoundFunction&) {
    if (PushFile(L, GetText(L, 1)) != Found::Yes) throw ScriptError(std::string(GetText(L, -1)));
    const int base = lua_gettop(L) - 1;
    lua_call(L, 0, LUA_MULTRET);
    return lua_gettop(L) - base;
}

int Print(lua_State* L, const BoundFunction&) {
    const int count = lua_gettop(L);
    lua_getglobal(L, "tostring");
    luaL_Buffer line;
    luaL_buffinit(L, &line);
    for (int i = 1; i <= count; ++i) {
        if (i > 1) luaL_addchar(&line, '\t');
        lua_pushvalue(L, count + 1);
        lua_pushvalue(L, i);
        lua_call(L, 1, 1);
        if (!lua_isstring(L, -1)) return luaL_error(L, "'tostring' must return a string");
        luaL_addvalue(&line);
    }
    luaL_pushresult(&line);
    console::Write(LogKind::Log, GetText(L, -1));
    return 0;
}

int Report(lua_State* L, const BoundFunction&) {
    console::Write(LogKind::Error, GetText(L, 1));
    return 0;
}

int Now(lua_State* L) {
    lua_pushnumber(L, Time::NowExact());
    return 1;
}

int Frame(lua_State* L) {
    lua_pushnumber(L, static_cast<lua_Number>(Time::Frame()));
    return 1;
}

// The interpreter bounds its own stack only. Functions that call each other by way of string.gsub or LPeg need up to
// 22 KB of the machine's for each call.
constexpr rlim_t machineStack = 256 << 20;
constexpr intptr_t mostNested = 2 << 20;  // may be used when a coroutine begins, so that it has the rest
const char* stackBase = nullptr;

void EnlargeStack() {
    stackBase = static_cast<const char*>(__builtin_frame_address(0));
    rlimit limit{};
    if (getrlimit(RLIMIT_STACK, &limit) != 0 || limit.rlim_cur >= machineStack) return;
    limit.rlim_cur = std::min(limit.rlim_max, machineStack);
    setrlimit(RLIMIT_STACK, &limit);
}

int IsStackDeep(lua_State* L) {
    lua_pushboolean(L, stackBase - static_cast<const char*>(__builtin_frame_address(0)) > mostNested);
    return 1;
}

// For the prelude's `load`: the function, or nil and why there is none.
int CompileText(lua_State* L) {
    size_t size = 0;
    const char* text = luaL_checklstring(L, 1, &size);
    if (luaL_loadbufferx(L, text, size, luaL_optstring(L, 2, text), "t") == 0) return 1;
    lua_pushnil(L);
    lua_insert(L, -2);
    return 2;
}

// debug.getinfo without the functions that stand behind the client's objects: those trust whoever calls them.
int GetInfo(lua_State* L) {
    const int count = lua_tocfunction(L, lua_upvalueindex(1))(L);
    if (!lua_istable(L, -1)) return count;
    lua_getfield(L, -1, "func");
    if (!lua_isfunction(L, -1)) {
        lua_pop(L, 1);
        return count;
    }
    lua_Debug info{};
    lua_getinfo(L, ">S", &info);  // takes the function off the stack
    if (*info.what == 'C' || std::string_view(info.source) == preludeName) {
        lua_pushnil(L);
        lua_setfield(L, -2, "func");
    }
    return count;
}

int IsNull(lua_State* L) {
    const Box* box = FindBox(L, 1);
    lua_pushboolean(L, box ? !Resolve(L, *box) : lua_isnoneornil(L, 1));
    return 1;
}

int Panic(lua_State* L) {
    const char* message = lua_tostring(L, -1);
    LogError("The scripts' interpreter can't go on: {0}", message ? message : "no message");
    return 0;
}

// What may throw is a member like those of classes; the others need no such care.
struct NativeFunctions {
    Member doFile = NativeMember("dofile", DoFile);
    Member print = NativeMember("print", Print);
    Member report = NativeMember("report", Report);

    static const NativeFunctions& Get() {
        static const NativeFunctions functions;
        return functions;
    }
};

void ReserveRegistry(lua_State* L, Core& core) {
    lua_pushlightuserdata(L, &core);
    lua_rawseti(L, LUA_REGISTRYINDEX, keyCore);
    lua_pushcfunction(L, HandleError);
    lua_rawseti(L, LUA_REGISTRYINDEX, keyErrorHandler);
    for (int key : {keyObjects, keyParts, keyMetatables, keyClasses}) {
        lua_newtable(L);
        if (key == keyObjects || key == keyParts) {
            lua_newtable(L);
            lua_pushliteral(L, "v");
            lua_setfield(L, -2, "__mode");
            lua_setmetatable(L, -2);
        }
        lua_rawseti(L, LUA_REGISTRYINDEX, key);
    }
    for (int key = keyWholeNumber; key < keyPartNames; ++key) {
        lua_pushboolean(L, false);  // the prelude's functions come here
        lua_rawseti(L, LUA_REGISTRYINDEX, key);
    }
    for (int i = 0; i < 8; ++i) {
        lua_pushlstring(L, &"xyzwrgba"[i], 1);
        lua_rawseti(L, LUA_REGISTRYINDEX, keyPartNames + i);
    }
    lua_newtable(L);
    lua_setfield(L, LUA_REGISTRYINDEX, filesName);
}

// require finds native modules first, then scripts through the file loader.
void ReplaceSearchers(lua_State* L) {
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaders");
    lua_pushcfunction(L, FindForRequire);
    lua_rawseti(L, -2, 2);
    for (int i = static_cast<int>(lua_objlen(L, -1)); i > 2; --i) {
        lua_pushnil(L);
        lua_rawseti(L, -2, i);
    }
    lua_pop(L, 2);
}

}  // namespace

Core& CoreOf(lua_State* L) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, keyCore);
    Core& core = *static_cast<Core*>(lua_touserdata(L, -1));
    lua_pop(L, 1);
    return core;
}

State::State() : core_(std::make_shared<Core>()) {
    lua_State* L = lua_newstate(Memory::Change, core_->memory.get());
    if (!L) L = luaL_newstate();  // where the interpreter's pointers are too short for memory from outside
    if (!L) throw std::bad_alloc();
    EnlargeStack();
    core_->main = core_->running = L;
    lua_atpanic(L, Panic);
    // The scripts' memory is small, and every vector leaves some behind: it may grow to three times what is in use
    // before it is searched again.
    lua_gc(L, LUA_GCSETPAUSE, 300);
    ReserveRegistry(L, *core_);
    luaL_openlibs(L);
    ReplaceSearchers(L);
    for (const Member* function : {&NativeFunctions::Get().doFile, &NativeFunctions::Get().print}) {
        PushFunction(L, *core_, *function);
        lua_setglobal(L, function->name.c_str());
    }
    lua_pushcfunction(L, IsNull);
    lua_setglobal(L, "IsNull");
    lua_pushnil(L);
    lua_setglobal(L, "loadfile");
    RunPrelude();
    lua_getglobal(L, "debug");
    lua_getfield(L, -1, "getinfo");
    lua_pushcclosure(L, GetInfo, 1);
    lua_setfield(L, -2, "getinfo");
    lua_pop(L, 1);
    AddNativeModules(L);
}

void State::RunPrelude() {
    ScriptCall call(LoadText(preludeText, preludeName));
    lua_State* L = call.Stack();
    PushFunction(L, *core_, NativeFunctions::Get().report);
    lua_pushcfunction(L, Now);
    lua_pushcfunction(L, Frame);
    lua_pushcfunction(L, CompileText);
    lua_pushcfunction(L, IsStackDeep);
    call.Run(LUA_MULTRET);
    // In the order of the prelude's results.
    int at = call.First();
    for (int key = keyWholeNumber; key < keyPartNames; ++key) {
        lua_pushvalue(L, at++);
        lua_rawseti(L, LUA_REGISTRYINDEX, key);
    }
    for (Function& function : steps_) function = Function(L, at++);
}

void State::Bind(BindFunction bind) {
    static auto& known = *new std::map<BindFunction, Binder>;  // as lasting as the functions in it
    auto [found, isNew] = known.try_emplace(bind);
    if (isNew) bind(found->second);
    if (core_->main) found->second.Install(core_->running);
}

Function State::LoadFile(std::string_view name) {
    lua_State* L = core_->running;
    if (!core_->main) return {};
    const Found found = PushFile(L, name);
    return TakeLoaded(found == Found::Yes);
}

Function State::LoadText(std::string_view text, std::string_view chunkName) {
    if (!core_->main) return {};
    return TakeLoaded(Compile(core_->running, text, std::string(chunkName)));
}

// What stands on the stack as a function, or thrown as an error.
Function State::TakeLoaded(bool isFunction) {
    lua_State* L = core_->running;
    if (isFunction) {
        Function function(L, -1);
        lua_pop(L, 1);
        return function;
    }
    const std::string message(GetText(L, -1));
    lua_pop(L, 1);
    throw ScriptError(message);
}

void State::ForgetFile(std::string_view name) {
    lua_State* L = core_->running;
    if (!core_->main) return;
    std::string key = FileKey(name);
    auto forget = [&](const char* table) {
        lua_getfield(L, LUA_REGISTRYINDEX, table);
        lua_pushnil(L);
        lua_setfield(L, -2, key.c_str());
        lua_pop(L, 1);
    };
    forget(filesName);
    forget("_LOADED");
    std::replace(key.begin(), key.end(), '/', '.');
    forget("_LOADED");
}

// Globals ----------------------------------------------------------------------------------------------

Function State::FindFunction(std::string_view path) {
    lua_State* L = core_->running;
    if (!core_->main) return {};
    const int top = lua_gettop(L);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    for (size_t begin = 0; begin <= path.size();) {
        const size_t end = std::min(path.find('.', begin), path.size());
        lua_pushlstring(L, path.data() + begin, end - begin);
        GetProtected(L);
        begin = end + 1;
    }
    Function result;
    const int type = lua_type(L, -1);
    if (type == LUA_TFUNCTION) {
        // A handle costs a place in the registry, so the same function keeps the one it has.
        auto known = found_.find(path);
        if (known == found_.end()) known = found_.emplace(path, Function()).first;
        if (known->second.Identity() != lua_topointer(L, -1)) known->second = Function(L, -1);
        result = known->second;
    }
    lua_settop(L, top);
    if (type == LUA_TNIL) {
        LogWarning("Lua function {0} not exists", path);
    } else if (type != LUA_TFUNCTION) {
        throw ScriptError(Format("{0} not a lua function", path));
    }
    return result;
}

Table State::Globals() {
    lua_State* L = core_->running;
    if (!core_->main) return {};
    return Table(L, LUA_GLOBALSINDEX);
}

Table State::NewTable() {
    lua_State* L = core_->running;
    if (!core_->main) return {};
    lua_newtable(L);
    Table table(L, -1);
    lua_pop(L, 1);
    return table;
}

// The interpreter --------------------------------------------------------------------------------------

std::string State::Trace() const {
    lua_State* L = core_->running;
    if (!core_->main || !lua_checkstack(L, LUA_MINSTACK)) return {};
    luaL_traceback(L, L, nullptr, 0);
    std::string trace(GetText(L, -1));
    lua_pop(L, 1);
    return trace;
}

void State::CollectGarbage() {
    if (!core_->main) return;
    core_->Sweep(core_->running);
    // What the first pass finalises, the second one frees.
    for (int i = 0; i < 2; ++i) lua_gc(core_->running, LUA_GCCOLLECT, 0);
}

void State::Dispose() {
    lua_State* L = std::exchange(core_->main, nullptr);
    if (!L) return;
    found_.clear();
    if (core_->calls > 0) {
        core_->toClose = L;
        core_->self = core_;
    } else {
        core_->Close(L);
    }
}

}  // namespace engine::script
