#pragma once
// A table whose cells are filled by "UpdateCell" of the window's own script table. A cell has a table of its own, too, which
// hears when it is selected.

#include "ui/lists/scripted_table.h"
#include "ui/scripts/ui_lua_outlet.h"

class SXTableViewCell : public ScriptedTableCell {
    TARN_TYPE(SXTableViewCell, ScriptedTableCell, "SXTableViewCell")
  public:
    static void Describe(engine::TypeBuilder<SXTableViewCell>& type);
    CachedComponents cachedComponents;

    bool InitLuaScript(const engine::script::Table& table);  // false without a table
    void OnSelect();
    void OnDeselect();

  private:
    engine::script::Table _luaTable;
};

class SXTableViewController : public ScriptedRows {
    TARN_TYPE(SXTableViewController, ScriptedRows, "SXTableViewController")
  public:
    bool InitLuaScript(const Table& table);  // false without a table
    void OnSelect(int row, int column);
    void OnDeselct(int row, int column);
    SXTableViewCell* GetTableViewCell(int row, int column) const;  // null while it isn't in view

  protected:
    const Table& Controller() const override { return _luaTable; }
    void UpdateCell(ScriptedTableCell& cell, int row, int column) override;
    ScriptedTableCell* AddRowCell(engine::SceneObject& row) override;

  private:
    Table _luaTable;
};
