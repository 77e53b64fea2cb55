/*
 * Passes what happens to a table and its cells on to functions of script tables, found by name.
 * "UpdateCell" goes to the controller's table, "OnSelect" and "OnDeselect" to the one of the cell
 * concerned. Both kinds get their table through InitLuaScript, which refuses an empty one and
 * keeps what it had. Rows and columns are the business of ScriptedRows.
 */
#include "ui/lists/sx_table_view_controller.h"

#include "engine/script/binder.h"
#include "script/table_functions.h"

void SXTableViewCell::Describe(engine::TypeBuilder<SXTableViewCell>& type) {
    type.Fields<&SXTableViewCell::cachedComponents>();
}

bool SXTableViewCell::InitLuaScript(const engine::script::Table& table) {
    if (!table) return false;
    // Stored before the outlet is attached, so a selection during that step already reaches the
    // new table.
    _luaTable = table;
    UILuaOutlet::AttachToLuaTableAndInit(table, this, &cachedComponents);
    return true;
}

void SXTableViewCell::OnSelect() {
    CallTableFunction(_luaTable, "OnSelect");
}

void SXTableViewCell::OnDeselect() {
    CallTableFunction(_luaTable, "OnDeselect");
}

bool SXTableViewController::InitLuaScript(const Table& table) {
    if (!table) return false;
    _luaTable = table;
    return true;
}

// Below two columns the table's cell is the entry itself and column is ignored. Otherwise that
// cell is only the row's empty object, and column picks among the cells in it, from 0: with three
// of them, 2 is the last and 3 gives null.
SXTableViewCell* SXTableViewController::GetTableViewCell(int row, int column) const {
    engine::TableViewCell* cell = m_tableView ? m_tableView->GetCellAtRow(row) : nullptr;
    if (!cell || m_numColumns < 2) return engine::As<SXTableViewCell>(cell);
    const auto cells = CellsOf(*cell->Owner());
    if (column < 0 || column >= static_cast<int>(cells.size())) return nullptr;
    return engine::As<SXTableViewCell>(cells[static_cast<size_t>(column)].Get());
}

void SXTableViewController::OnSelect(int row, int column) {
    if (SXTableViewCell* cell = GetTableViewCell(row, column)) cell->OnSelect();
}

void SXTableViewController::OnDeselct(int row, int column) {
    if (SXTableViewCell* cell = GetTableViewCell(row, column)) cell->OnDeselect();
}

void SXTableViewController::UpdateCell(ScriptedTableCell& cell, int row, int column) {
    CallGuarded([&] { CallTableFunction(_luaTable, "UpdateCell", &cell, row, column); });
}

ScriptedTableCell* SXTableViewController::AddRowCell(engine::SceneObject& row) {
    return row.AddComponent<SXTableViewCell>();
}

void BindSXTableView(engine::script::Binder& binder) {
    using Cell = SXTableViewCell;
    binder.Class<Cell>().Methods<&Cell::InitLuaScript, &Cell::OnSelect, &Cell::OnDeselect>().TakesNil();
    using T = SXTableViewController;
    binder.Class<T>()
        .Methods<&T::InitLuaScript, &T::ScrollToTop, &T::ScrollToRow, &T::OnSelect, &T::OnDeselct,
                 &T::GetTableViewCell, &T::GetVerticalNormalizedPosition,
                 &T::GetVerticalNormalizedPositionForRow>()
        .Method("GetCellForRowInTableView", [](T& self, engine::TableView& table,
                                               int row) { return self.GetCellForRow(table, row, nullptr); })
        .Method("GetCellForRowInTableView",
                [](T& self, engine::TableView& table, int row, const engine::Transform& parent) {
                    // The same script name as above with one argument more: the row is made for
                    // the given parent, where the shorter form passes none.
                    return self.GetCellForRow(table, row, parent.Owner());
                })
        .TakesNil();
}
