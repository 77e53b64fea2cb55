/*
 * Hosts the client's scripts and offers static calls into them. Created makes the loader and the
 * state and binds the classes; Init then adds the search paths, runs the entry script and sets
 * initOk. The static calls find their host through LiveHost, which gives none before initOk is
 * set, so early calls come back empty or false instead of failing.
 */
#include "script/lua_manager.h"

#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "messages/byte_buffer.h"
#include "resources/vosk_bundle_center.h"
#include "script/bindings.h"
#include "script/util.h"
#include "script/x_lua_loader.h"

namespace TarnGame {

namespace {

constexpr std::string_view entryScript = "Refactoring/Core/main";

// Never makes one: a host without scripts could answer nothing.
LuaManager* LiveHost() {
    if (!LuaManager::initOk) return nullptr;
    // Without a recorded instance the world is searched for the component. That may find nothing
    // either, so the callers test for null.
    return LuaManager::IsInstanceExist() ? LuaManager::Instance()
                                         : engine::World::Get().FindComponent<LuaManager>();
}

std::string Trace() {
    LuaManager* host = LiveHost();
    const engine::script::State* scripts = host ? host->GetState() : nullptr;
    const std::string trace = scripts ? scripts->Trace() : std::string();
    return trace == "stack traceback:" ? std::string() : trace;  // no script runs: only a title
}

}  // namespace

// --- Life

void LuaManager::Created() {
    // Can be set before there is a state, as Trace gives an empty text while it finds no live host
    // or no state.
    upper_rooms::scriptTrace = &Trace;
    LogMgr::LogErrorRuvo("LuaManager : Awake Start");
    LogMgr::LogErrorRuvo("LuaManager : XLuaLoader Start");
    loader = std::make_unique<XLuaLoader>();
    LogMgr::LogErrorRuvo("LuaManager : XLuaLoader End");
    LogMgr::LogErrorRuvo("LuaManager : OpenLibs Start");
    lua.emplace();
    LogMgr::LogErrorRuvo("LuaManager : OpenLibs End");
    LogMgr::LogErrorRuvo("LuaManager : Bind Start");
    BindAll(*lua);
    LogMgr::LogErrorRuvo("LuaManager : Bind End");
    // The state turns functions into callbacks and runs the routines by itself, so these steps are empty.
    LogMgr::LogErrorRuvo("LuaManager : DelegateFactory.Init Start");
    LogMgr::LogErrorRuvo("LuaManager : DelegateFactory.Init End");
    LogMgr::LogErrorRuvo("LuaManager : Register Start");
    LogMgr::LogErrorRuvo("LuaManager : Register End");
    LogMgr::LogErrorRuvo("LuaManager : Awake End");
}

engine::Routine LuaManager::Init() {
    InitStart();
    // Needs the search folder and the bundles from InitStart to be found.
    DoFile(entryScript);
    progress = 100;
    // Comes after the entry script, so on a first start the static calls made while it runs still
    // find no host. If the script throws, this isn't reached and the calls stay empty.
    initOk = true;
    // Makes the function a coroutine, and lets a frame pass between initOk and the end of the
    // routine.
    co_await engine::NextFrame();
}

void LuaManager::InitStart() {
    // The loader comes from Created, which therefore has to run first.
    if (!loader) throw std::logic_error("the script host isn't open");
    loader->AddSearchFolder(Util::DataPath());
    RegisterBundles();
    StartLooper(*Owner());
    gameInited = true;
}

void LuaManager::Update() {
    CallUpdate(engine::Time::Delta());
}

void LuaManager::Destroyed() {
    Super::Destroyed();
    Close();
}

void LuaManager::Close() {
    CloseScripts();
}

// --- Calls

LuaManager::Arguments LuaManager::CallMethod(std::string_view module, std::string_view function,
                                             const Arguments& args) {
    return CallMethodWith(module, function, args);
}

LuaManager::Arguments LuaManager::CallMethodWith(std::string_view module, std::string_view function,
                                                 std::span<const engine::script::Value> args) {
    LuaManager* host = LiveHost();
    if (!host) return {};
    // One buffer for all calls, so they must stay on one thread. A script may call back in here
    // and overwrite it, which does no harm as long as the path is read only for the lookup, before
    // the function runs.
    static std::string path;  // used again, as fights call many times a frame
    // "Game" and "OnEntry" give "Game.OnEntry".
    path.assign(module).append(".").append(function);
    return CallFound(host->CacheFunction(path), args);
}

// False may mean that there is no host as well as that the script said no.
bool LuaManager::CallBoolMethod(std::string_view module, std::string_view function, const Arguments& args) {
    LuaManager* host = LiveHost();
    return host && host->CallBoolFunction(engine::Format("{0}.{1}", module, function), args);
}

// --- Scripts as files

void LuaManager::DoString(std::string_view text) {
    if (lua) lua->RunText(text, "LuaState.cs");
}

void LuaManager::ClearFileCache(std::string_view fileName) {
    std::string name(fileName);
    // Takes a module name: "Refactoring.Core.main" becomes "Refactoring/Core/main". An extension
    // would be changed too, "main.lua" into "main/lua", so the name has to come without one.
    std::ranges::replace(name, '.', '/');
    if (lua) lua->ForgetFile(name);
}

}  // namespace TarnGame
