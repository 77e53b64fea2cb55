/*
 * Binds a list cell to the table it is given: InitLuaScript keeps the table and has UILuaOutlet
 * attach the cell and its cached components, while an empty table changes nothing.
 */
#include "ui/scripts/lua_cell_controller.h"

#include "engine/script/binder.h"

void LuaCellController::Describe(engine::TypeBuilder<LuaCellController>& type) {
    type.Fields<&LuaCellController::cachedComponets>();
}

bool LuaCellController::InitLuaScript(const engine::script::Table& table) {
    if (!table) return false;
    _luaTable = table;
    UILuaOutlet::AttachToLuaTableAndInit(_luaTable, this, &cachedComponets);
    return true;
}

void BindLuaCellController(engine::script::Binder& binder) {
    binder.Class<LuaCellController>().Methods<&LuaCellController::InitLuaScript>().TakesNil();
}
