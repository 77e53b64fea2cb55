/*
 * Fills the gaps that ScriptedRows leaves: which script table goes with the calls, how a cell is
 * filled, and which component holds a row of several columns.
 */
#pragma once
// A table whose cells are filled by the scripts' module "LuaTableViewCtrl".

#include "ui/lists/scripted_table.h"

class CSTableViewCell : public ScriptedTableCell {
    TARN_TYPE(CSTableViewCell, ScriptedTableCell, "CSTableViewCell")
};

class CSTableViewController : public ScriptedRows {
    TARN_TYPE(CSTableViewController, ScriptedRows, "CSTableViewController")
  public:
    void SetLuaController(const Table& controller) { luaController = controller; }

  protected:
    const Table& Controller() const override { return luaController; }
    void UpdateCell(ScriptedTableCell& cell, int row, int column) override;
    ScriptedTableCell* AddRowCell(engine::SceneObject& row) override;

  private:
    // While it is empty, rows still appear but UpdateCell isn't called.
    Table luaController;
};
