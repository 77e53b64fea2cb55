/*
 * Starts the scripts of a host and starts them again after an update. Created has to come first,
 * since it makes the loader and the state; without a state the start-ups return at once. The entry
 * points run the game script in this state, but announce it through the static
 * TarnGame::LuaManager::CallMethod, which reaches the live host.
 */
#include "script/game_lua_manager.h"

#include "core/log.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "launcher/util.h"
#include "script/bindings.h"
#include "script/lua_manager.h"

namespace {

constexpr std::string_view mainScript = "Main.lua", gameScript = "Logic/Game";

}  // namespace

namespace Velder {

void LuaManager::InitStart() {
    if (!lua) return;
    // Must come before StartMain, which looks for the main script.
    loader->AddSearchFolder(Util::DataPath() + "lua");
    if (loader->beZip) loader->AddBundle("lua/lua.resource");
    StartMain();
    StartLooper(*Owner());
}

void LuaManager::StartMain() {
    RunAnew(mainScript);
    const engine::script::Function main = CacheFunction("Main");
    if (!main) throw engine::script::ScriptError("The scripts have no function Main");
    main.Call();
    // Reached only when Main has returned; an exception leaves the flag as it was.
    gameInited = true;
}

void LuaManager::RunAnew(std::string_view script) {
    if (!lua) return;
    lua->ForgetFile(script);
    lua->RunFile(script);
}

void LuaManager::CallVoidFunction(std::string_view function, const Arguments& args) {
    CallFunction(function, args);
}

void LuaManager::Close() {
    CloseScripts();
}

void LuaManager::Destroyed() {
    Close();
}

}  // namespace Velder

void GameLuaManager::Created() {
    loader = std::make_unique<GameLuaLoader>();
    lua.emplace();
    BindAll(*lua);
}

void GameLuaManager::Update() {
    CallUpdate(engine::Time::UnscaledDelta());
}

void GameLuaManager::InitGameStart() {
    if (!lua) return;
    loader->AddSearchFolder(Velder::Util::DataPath());
    RegisterBundles();
    StartMain();
    StartLooper(*Owner());
    luaUpdateFuncInCache = {};
}

void GameLuaManager::DoEntryPoint() {
    RunAnew(gameScript);
    TarnGame::LuaManager::CallMethod("Game", "OnEntry");
}

void GameLuaManager::ReInitGameStart() {
    // Neither the search folder nor the looper is set up again, so InitGameStart must have run
    // before.
    if (!lua) return;
    RegisterBundles();
    StartMain();
}

void GameLuaManager::DoReEntryPoint() {
    RunAnew(gameScript);
    TarnGame::LuaManager::CallMethod("Game", "OnReEntry");
}

void GameLuaManager::InitLuaBundleWithListFile() {
    // Without a loader the list isn't even read, so a missing one doesn't throw then.
    if (!loader) return;
    const std::string list = Velder::Util::GetFileText(Velder::Util::DataPath() + "luabundles.txt");
    for (std::string_view line : engine::Split(list, '\n')) {
        const std::string_view bundle = engine::Trim(line);
        if (bundle.empty()) continue;
        LogMgr::WarningParam(LogMgr::General, "Load Lua Bundle---->>>{0}", bundle);
        loader->AddBundle(bundle);
    }
}

std::string GameLuaManager::FindFilePath(std::string_view path) const {
    // No loader and no match look the same to the caller.
    return loader ? loader->FindFilePath(path).value_or("") : std::string();
}
