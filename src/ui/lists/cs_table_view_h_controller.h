/*
 * Declares a data source for a horizontal table and a cell class that can carry a script table of
 * its own. The controller works with any TableViewHCell as its template; only the count of
 * appearances needs the cell class declared here.
 */
#pragma once
// A horizontal table whose cells are filled by the scripts' module "LuaTableViewHCtrl".

#include "engine/ui/text.h"
#include "ui/lists/table_view_h.h"
#include "ui/scripts/ui_lua_outlet.h"

class CSTableViewHCellController : public TableViewHCell {
    TARN_TYPE(CSTableViewHCellController, TableViewHCell, "CSTableViewHCellController")
  public:
    static void Describe(engine::TypeBuilder<CSTableViewHCellController>& type);
    engine::Ref<engine::Text> txtColNumber, txtVisibleCountText;
    // Goes up with each NotifyBecameVisible, and isn't reset when the cell is reused for another
    // column.
    int32_t numTimesBecameVisible = 0;
    CachedComponents cachedComponets;

    bool InitLuaScript(const engine::script::Table& table);  // false without a table
    const engine::script::Table& GetCellLuatable() const { return _luaTable; }
    void SetColNumber(int n);
    void NotifyBecameVisible();

  private:
    engine::script::Table _luaTable;
};

class CSTableViewHController : public engine::Component, public IHorizontalTableViewDataSource {
    TARN_TYPE(CSTableViewHController, engine::Component, "CSTableViewHController")
  public:
    static void Describe(engine::TypeBuilder<CSTableViewHController>& type);
    engine::Ref<TableViewHCell> cellPrefab;
    engine::Ref<TableViewH> tableView;
    // Handed to the table as it stands, so a change counts from the next time the table asks, as
    // on ReloadData.
    int32_t numCols = 0;
    int32_t numInstancesCreated = 0;

    void SetLuaController(const engine::script::Table& controller) { luaController = controller; }
    void ReloadData();
    void ScrollToRight();  // the last column to the left edge of the view
    void SetScrollX(float x);
    float GetScrollXForCol(int col, bool above) const;
    TableViewHCell* GetCellDataByIndex(int index) const;  // from 1, among those in view
    void TableViewCellVisibilityChanged(int col, bool visible);

    int GetNumberOfColsForTableView(TableViewH&) override { return numCols; }
    float GetWidthForColInTableView(TableViewH& table, int col) override;
    TableViewHCell* GetCellForColInTableView(TableViewH& table, int col) override;

    void Created() override;

  private:
    // While it is empty, cells are shown unfilled and widths come from the template, whatever its
    // flag says.
    engine::script::Table luaController;
};
