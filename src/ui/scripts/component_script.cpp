/*
 * Runs a component's script file, obtains the table for the component from it and passes that on
 * to UILuaOutlet to be filled and started.
 */
#include "ui/scripts/component_script.h"

#include "core/debuger.h"
#include "script/lua_manager.h"
#include "script/table_functions.h"

using engine::script::Table;

bool StartComponentScript(Table& table, const std::string& path, std::string_view name,
                          engine::Component& component, const CachedComponents* cache) {
    const Table script = TarnGame::LuaManager::Instance()->DoFile<engine::script::Value>(path).As<Table>();
    Corvel::Debuger::Assert(script, "{0} Script Must Return Lua Table with functions!", name);
    if (!script) return false;
    const auto make = FindTableFunction(script, "new");
    // Goes straight into the caller's table, so a "new" that gives nothing leaves that one empty,
    // too.
    table = make ? make.Call<Table>(&component) : script;
    if (!table) {
        LogMgr::LogErrorFormat("{0}: new gives no table", name);
        return false;
    }
    UILuaOutlet::AttachToLuaTableAndInit(table, &component, cache);
    return true;
}
