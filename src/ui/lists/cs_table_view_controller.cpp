/*
 * Passes a cell that ScriptedRows has ready to the scripts' UpdateCell, together with the
 * controller table, and supplies the component that turns a bare object into a row of several
 * columns.
 */
#include "ui/lists/cs_table_view_controller.h"

#include "engine/script/binder.h"
#include "ui/lists/list_scripts.h"

void CSTableViewController::UpdateCell(ScriptedTableCell& cell, int row, int column) {
    CallListScript(*this, "LuaTableViewCtrl", "UpdateCell", {luaController, &cell, row, column});
}

ScriptedTableCell* CSTableViewController::AddRowCell(engine::SceneObject& row) {
    return row.AddComponent<CSTableViewCell>();
}

void BindCSTableView(engine::script::Binder& binder) {
    using T = CSTableViewController;
    binder.Class<T>()
        .Methods<&T::SetLuaController, &T::SetScrollY, &T::GetVerticalNormalizedPosition>()
        .TakesNil();
}
