/*
 * Stands between a horizontal table view and the scripts as the table's data source. ReloadData
 * starts a pass in which the table asks back for the number of columns, their widths and their
 * cells. A cell comes from the table's spare ones or is copied from cellPrefab, and then goes to
 * the script with its column. The calls that scroll or look something up pass straight to the
 * table; without one they do nothing, or give 0 or null.
 */
#include "ui/lists/cs_table_view_h_controller.h"

#include "core/wrap_add.h"
#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "ui/lists/list_scripts.h"

void CSTableViewHCellController::Describe(engine::TypeBuilder<CSTableViewHCellController>& type) {
    using T = CSTableViewHCellController;
    type.Fields<&T::txtColNumber, &T::txtVisibleCountText, &T::numTimesBecameVisible, &T::cachedComponets>();
}

bool CSTableViewHCellController::InitLuaScript(const engine::script::Table& table) {
    if (!table) return false;
    // Kept before the outlet runs, so that GetCellLuatable already gives this table if the script
    // asks during its setup. An empty table leaves the earlier one in place.
    _luaTable = table;
    UILuaOutlet::AttachToLuaTableAndInit(table, this, &cachedComponets);
    return true;
}

void CSTableViewHCellController::SetColNumber(int n) {
    if (txtColNumber) txtColNumber->SetText("Col " + std::to_string(n));
}

void CSTableViewHCellController::NotifyBecameVisible() {
    // Counts even without a text to show it. WrapAdd stands in for ++, whose overflow is undefined
    // for an int32_t.
    numTimesBecameVisible = WrapAdd(numTimesBecameVisible, 1);
    if (txtVisibleCountText)
        txtVisibleCountText->SetText("# cols this cell showed: " + std::to_string(numTimesBecameVisible));
}

void CSTableViewHController::Describe(engine::TypeBuilder<CSTableViewHController>& type) {
    using T = CSTableViewHController;
    type.Fields<&T::cellPrefab, &T::tableView, &T::numCols>();
    type.Fields<&T::numInstancesCreated>(engine::fieldRuntime);
    engine::MayBeStored<T, &T::TableViewCellVisibilityChanged>();
}

void CSTableViewHController::Created() {
    if (tableView) tableView->SetDataSource(this);
}

void CSTableViewHController::ReloadData() {
    if (!tableView) return engine::LogError("{0} has no table to fill", DisplayText());
    // Only reported: the reload still runs, and the table then gets a width of 0 and no cell for
    // each column it asks about.
    if (!cellPrefab) engine::LogError("{0} has no template for its cells", DisplayText());
    if (tableView->DataSource() != this) tableView->SetDataSource(this);
    tableView->ReloadData();
}

void CSTableViewHController::ScrollToRight() {
    if (tableView) tableView->ScrollToBottom();
}

void CSTableViewHController::SetScrollX(float x) {
    if (tableView) tableView->SetScrollX(x);
}

float CSTableViewHController::GetScrollXForCol(int col, bool above) const {
    return tableView ? tableView->GetScrollXForCol(col, above) : 0;
}

TableViewHCell* CSTableViewHController::GetCellDataByIndex(int index) const {
    return tableView ? tableView->GetCellDataByIndex(index) : nullptr;
}

void CSTableViewHController::TableViewCellVisibilityChanged(int col, bool visible) {
    if (!visible || !tableView) return;
    // The cell may be of another class than this one, or the column may have none; neither is
    // counted.
    if (auto* cell = engine::As<CSTableViewHCellController>(tableView->GetCellAtCol(col)))
        cell->NotifyBecameVisible();
}

float CSTableViewHController::GetWidthForColInTableView(TableViewH&, int col) {
    if (!cellPrefab) return 0;
    // The flag named for the height decides on the width here. The script gets the template, not a
    // cell on display, since the width may be wanted before a cell exists.
    if (cellPrefab->flexibleHeight && luaController)
        return AskScriptForSize("LuaTableViewHCtrl", "GetWidthForCell",
                                {luaController, cellPrefab.Get(), col});
    const engine::RectTransform* rect = engine::RectOf(cellPrefab->Owner());
    return rect ? rect->Size().x : 0;
}

TableViewHCell* CSTableViewHController::GetCellForColInTableView(TableViewH& table, int col) {
    if (!cellPrefab) return nullptr;
    engine::Ref<TableViewHCell> cell = table.GetReusableCell(cellPrefab->ReuseIdentifier());
    // Only a copy raises the number, so it tells how many cells were made, not how many columns
    // were shown. A reused cell keeps its old name.
    if (!cell) cell = CopyCell(*cellPrefab, CellName(++numInstancesCreated));
    // A script that fails doesn't stop the cell from being returned; it then shows whatever it
    // showed before.
    if (luaController) CallListScript(*this, "LuaTableViewHCtrl", "UpdateCell", {luaController, cell, col});
    return cell.Get();  // none if the script has destroyed it
}

void BindCSTableViewH(engine::script::Binder& binder) {
    using Cell = CSTableViewHCellController;
    binder.Class<Cell>()
        .Methods<&Cell::InitLuaScript, &Cell::GetCellLuatable, &Cell::SetColNumber,
                 &Cell::NotifyBecameVisible>()
        .TakesNil();
    using T = CSTableViewHController;
    // Scripts can also call the data source's methods themselves. GetCellForColInTableView is no
    // mere query then: it takes or makes a cell and has it filled.
    binder.Class<T>()
        .Methods<&T::SetLuaController, &T::ReloadData, &T::ScrollToRight, &T::SetScrollX,
                 &T::GetScrollXForCol, &T::GetCellDataByIndex, &T::TableViewCellVisibilityChanged>()
        .Method("GetNumberOfColsForTableView",
                [](T& self, TableViewH& table) { return self.GetNumberOfColsForTableView(table); })
        .Method(
            "GetWidthForColInTableView",
            [](T& self, TableViewH& table, int col) { return self.GetWidthForColInTableView(table, col); })
        .Method("GetCellForColInTableView",
                [](T& self, TableViewH& table, int col) { return self.GetCellForColInTableView(table, col); })
        .TakesNil();
}
