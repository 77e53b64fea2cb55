/*
 * Hands a controller's calls on to a Lua table that is loaded at first use. Each public call goes
 * through CheckInitScript, so one that comes before OnInit loads the script itself. Loading,
 * OnEnter and OnExit run under a guard that names the script's path; CallLuaMethod has no guard
 * here.
 */
#include "script/lua_game_controller.h"

#include "core/debuger.h"
#include "core/log.h"
#include "engine/base/guard.h"
#include "engine/script/binder.h"
#include "script/lua_manager.h"
#include "script/table_functions.h"

using Corvel::Debuger;
using engine::script::Function;
using engine::script::Table;
using engine::script::Value;

std::string LuaGameController::LuaPath() const {
    // State "Fight" and controller "Hud" give "Refactoring/Controller/Fight/HudCtrl".
    return engine::Format("Refactoring/Controller/{0}/{1}Ctrl", stateName, controllerName);
}

// A controller that fails leaves the others and the start of the game alone.
bool LuaGameController::CheckInitScript() {
    // After the first attempt the table alone gives the answer: an empty one means that loading
    // failed.
    if (isLoaded) return static_cast<bool>(_luaTable);
    TarnGame::LuaManager* host = TarnGame::LuaManager::Instance();
    // Comes before isLoaded is set, so a call made too early doesn't use up the one attempt.
    if (!host->GetState()) return false;
    // Set before the script runs. Otherwise a call back into this controller from "new" or
    // "OnInit" would load the script a second time.
    isLoaded = true;
    engine::CallGuarded([this] { return LuaPath(); },
                        [&] {
                            _luaTable = host->DoFile<Value>(LuaPath()).As<Table>();
                            Debuger::Assert(_luaTable, "{0} Script Must Return Lua Table with functions!",
                                            controllerName);
                            if (!_luaTable) return;
                            if (const Function make = FindTableFunction(_luaTable, "new"))
                                _luaTable = make.Call<Table>(this);
                            // Looked up in the table that "new" has made, if there was one. By now
                            // _luaTable is set, so an error in OnInit still leaves the controller
                            // counted as loaded.
                            const Function init = FindTableFunction(_luaTable, "OnInit");
                            Debuger::Assert(init, "Must have OnInit function - {0}", controllerName);
                            // Done before OnInit is called, so that the script can already use the
                            // field there.
                            _luaTable.Set("Controller", this);
                            if (init) init.Call(_luaTable, this);
                        });
    return static_cast<bool>(_luaTable);
}

void LuaGameController::OnInit() {
    CheckInitScript();
}

void LuaGameController::OnEnter() {
    if (!CheckInitScript()) return;
    if (const Function enter = FindTableFunction(_luaTable, "OnEnter")) {
        engine::CallGuarded([this] { return LuaPath(); }, [&] { enter.Call(_luaTable); });
    } else {
        LogMgr::LogErrorFormat("Not Exists `OnEnter` in lua: {0}", controllerName);
    }
}

void LuaGameController::OnExit() {
    if (!CheckInitScript()) return;
    // Unlike OnEnter, a missing OnExit isn't reported here.
    engine::CallGuarded([this] { return LuaPath(); }, [this] { CallTableFunction(_luaTable, "OnExit"); });
}

LuaGameController::Arguments LuaGameController::CallLuaMethod(std::string_view name, const Arguments& args) {
    const Function function = CheckInitScript() ? FindTableFunction(_luaTable, name) : Function();
    if (!function) return {};
    // The table goes first, as Lua's self: arguments (1, 2) arrive as (table, 1, 2).
    std::vector<Value> all{_luaTable};
    all.insert(all.end(), args.begin(), args.end());
    const std::vector<Value> results = function.CallWith(all);
    return Arguments(results.begin(), results.end());
}

void LuaGameController::CallLuaPattern4Int(std::string_view name, int32_t a, int32_t b, int32_t c,
                                           int32_t d) {
    if (CheckInitScript()) CallTableFunction(_luaTable, name, a, b, c, d);
}

void LuaGameController::CallLuaPatternBIIU(std::string_view name, bool stop, int32_t x, int32_t y,
                                           uint32_t angle) {
    if (CheckInitScript()) CallTableFunction(_luaTable, name, stop, x, y, angle);
}

// Of the calls by name, this binding shows the scripts CallLuaMethod alone, not the two with fixed
// parameters.
void BindLuaGameController(engine::script::Binder& binder) {
    binder.Class<LuaGameController>("LuaGameController")
        .Base<GameController>()
        .Methods<&LuaGameController::CallLuaMethod>();
}
