#pragma once
// A cell of a list whose table of functions comes from the list's script.

#include "ui/scripts/ui_lua_outlet.h"

class LuaCellController : public engine::Component {
    TARN_TYPE(LuaCellController, engine::Component, "LuaCellController")
  public:
    static void Describe(engine::TypeBuilder<LuaCellController>& type);
    CachedComponents cachedComponets;
    bool InitLuaScript(const engine::script::Table& table);  // false without a table

  private:
    engine::script::Table _luaTable;
};
