#pragma once
// The common part of the components that fill a TableView with cells out of a script's hands. They say how many rows there
// are and how high each is, and have the script fill a cell when its row comes into view. With several columns a row
// is an empty object with that many cells side by side.

#include "engine/script/handles.h"
#include "engine/ui/table_view.h"

class ScriptedTableCell : public engine::TableViewCell {
    TARN_TYPE(ScriptedTableCell, engine::TableViewCell, "ScriptedTableCell")
  public:
    static void Describe(engine::TypeBuilder<ScriptedTableCell>& type);
    std::string ReuseIdentifier() const override { return identifier; }

    std::string identifier;  // cells of one identifier can stand for each other; without one they aren't kept
    int32_t rowNumber = 0;
    bool flexibleHeight = false;  // of a template: the script says how high each row is
    int32_t columns = 0;          // cells side by side in it, if it is the empty object of a row
};

// A data source that hands the table on to the scripts.
class ScriptedTable : public engine::Component, public engine::ITableViewDataSource {
    TARN_TYPE(ScriptedTable, engine::Component, "ScriptedTable")
  public:
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    static void Describe(engine::TypeBuilder<ScriptedTable>& type);

    engine::Ref<engine::TableView> m_tableView;
    int32_t m_numInstancesCreated = 0;  // cells and rows made so far

    void ReloadData();
    void ScrollToTop();
    void ScrollToBottom();
    void ScrollToRow(int row);
    void SetScrollY(float y);
    float GetScrollYForRow(int row, bool above) const;  // the top of a row, or its bottom
    float GetVerticalNormalizedPosition() const;        // 0 bottom, 1 top
    float GetVerticalNormalizedPositionForRow(int row, bool above) const;
    bool IsTableViewLoadedFinished() const;
    void SetLoadDataFinishedCallBack(const Function& function);  // function(script's table); one at a time

    void Created() override;

  protected:
    virtual const Table& Controller() const = 0;  // the script's table
    float HeightOf(const ScriptedTableCell* prefab, std::string_view module, int row) const;

  private:
    void ListenToTable();
    void LoadedFinished();
    Function loadedFinished_;
};

class ScriptedRows : public ScriptedTable {
    TARN_TYPE(ScriptedRows, ScriptedTable, "ScriptedRows")
  public:
    static void Describe(engine::TypeBuilder<ScriptedRows>& type);
    engine::Ref<ScriptedTableCell> m_cellPrefab;
    int32_t m_numRows = 0;
    int32_t m_numColumns = 1;  // below 2: one cell a row
    static constexpr int32_t mostColumns = 100;

    int GetNumberOfRowsForTableView(engine::TableView&) override { return m_numRows; }
    float GetHeightForRowInTableView(engine::TableView& table, int row) override;
    engine::TableViewCell* GetCellForRowInTableView(engine::TableView& table, int row) override {
        return GetCellForRow(table, row, nullptr);
    }
    engine::TableViewCell* GetCellForRow(engine::TableView& table, int row, engine::SceneObject* parent);

  protected:
    virtual void UpdateCell(ScriptedTableCell& cell, int row, int column) = 0;
    virtual ScriptedTableCell* AddRowCell(engine::SceneObject& row) = 0;
    static std::vector<engine::Ref<ScriptedTableCell>> CellsOf(const engine::SceneObject& row);

  private:
    ScriptedTableCell* TakeRow(engine::TableView& table);
    ScriptedTableCell* MakeRow(const engine::TableView& table, int row, engine::SceneObject* parent);
    bool toldOfTemplate_ = false;  // that there is none
};
