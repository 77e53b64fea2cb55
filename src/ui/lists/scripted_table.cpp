/*
 * Links a vertical table view to script-filled cells in two layers. ScriptedTable holds the view,
 * passes scrolling on to it, measures templates and reports a finished load; ScriptedRows makes
 * the rows. After ReloadData the view asks for heights and rows, and GetCellForRow takes a spare
 * row or makes one, numbers it and hands its cells to the subclass's UpdateCell. A row is a plain
 * copy of the template or, from two columns on, a container with one copy for each column. Without
 * a controller table the rows are returned unfilled.
 */
#include "ui/lists/scripted_table.h"

#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "ui/lists/list_scripts.h"

using engine::Ref;
using engine::SceneObject;
using engine::TableView;
using engine::Vec2;

void ScriptedTableCell::Describe(engine::TypeBuilder<ScriptedTableCell>& type) {
    using T = ScriptedTableCell;
    type.Fields<&T::identifier, &T::rowNumber, &T::flexibleHeight>();
}

void ScriptedTable::Describe(engine::TypeBuilder<ScriptedTable>& type) {
    type.Fields<&ScriptedTable::m_tableView>();
    // A count kept while running, hence marked apart from the setting above.
    type.Fields<&ScriptedTable::m_numInstancesCreated>(engine::fieldRuntime);
}

void ScriptedRows::Describe(engine::TypeBuilder<ScriptedRows>& type) {
    type.Fields<&ScriptedRows::m_cellPrefab, &ScriptedRows::m_numRows, &ScriptedRows::m_numColumns>();
}

// --- The table

void ScriptedTable::Created() {
    if (m_tableView) m_tableView->SetDataSource(this);
}

void ScriptedTable::ReloadData() {
    if (!m_tableView) return engine::LogError("{0} has no table to fill", DisplayText());
    m_tableView->SetDataSource(this);  // a script may have chosen the table only now
    // Before the reload, so that a load that finishes during the call is reported too.
    ListenToTable();
    m_tableView->ReloadData();
}

void ScriptedTable::ScrollToTop() {
    if (m_tableView) m_tableView->ScrollToTop();
}

void ScriptedTable::ScrollToBottom() {
    if (m_tableView) m_tableView->ScrollToBottom();
}

void ScriptedTable::ScrollToRow(int row) {
    if (m_tableView) m_tableView->ScrollToRow(row);
}

void ScriptedTable::SetScrollY(float y) {
    if (m_tableView) m_tableView->SetScrollY(y);
}

float ScriptedTable::GetScrollYForRow(int row, bool above) const {
    return m_tableView ? m_tableView->GetScrollYForRow(row, above) : 0;
}

float ScriptedTable::GetVerticalNormalizedPosition() const {
    const engine::ScrollRect* scroll = m_tableView ? m_tableView->GetScrollRect() : nullptr;
    // Axis 1 is the vertical one. The result is 0 without a table or a ScrollRect, which can't be
    // told from a real position of 0.
    return scroll ? scroll->NormalizedPosition(1) : 0;
}

float ScriptedTable::GetVerticalNormalizedPositionForRow(int row, bool above) const {
    return m_tableView ? m_tableView->GetVerticalNormalizedPositionForRow(row, above) : 0;
}

bool ScriptedTable::IsTableViewLoadedFinished() const {
    return m_tableView && m_tableView->IsLoadedFinished();
}

// Keeps one function, so a later one replaces it. It may be set before there is a table, as
// ReloadData attaches the listener again.
void ScriptedTable::SetLoadDataFinishedCallBack(const Function& function) {
    loadedFinished_ = function;
    ListenToTable();
}

void ScriptedTable::ListenToTable() {
    if (!m_tableView) return;
    // Removed first because this runs on each reload and each new callback; otherwise one load
    // would call the script several times.
    m_tableView->onLoadedFinished.Remove(this, &ScriptedTable::LoadedFinished);
    m_tableView->onLoadedFinished.Add(this, &ScriptedTable::LoadedFinished);
}

void ScriptedTable::LoadedFinished() {
    // Asks for the controller only when the load ends, so it may be set after the callback.
    // Without one the script isn't told.
    if (Controller()) loadedFinished_.Call(Controller());
}

float ScriptedTable::HeightOf(const ScriptedTableCell* prefab, std::string_view module, int row) const {
    if (!prefab) return 0;
    // Only a template with the flag costs a script call for each row; otherwise all rows take the
    // template's own height. The script is handed the template, as the row may not have a cell
    // yet.
    if (prefab->flexibleHeight && Controller())
        return AskScriptForSize(module, "GetHeightForCell", {Controller(), prefab, row});
    const engine::RectTransform* rect = engine::RectOf(prefab->Owner());
    return rect ? rect->Size().y : 0;
}

// --- Rows

float ScriptedRows::GetHeightForRowInTableView(TableView&, int row) {
    return HeightOf(m_cellPrefab.Get(), "LuaTableViewCtrl", row);
}

// Looks at the row's direct children only, so the container's own cell component isn't among the
// results. They are references because a script that fills one cell may destroy another.
std::vector<Ref<ScriptedTableCell>> ScriptedRows::CellsOf(const SceneObject& row) {
    std::vector<Ref<ScriptedTableCell>> cells;
    for (const SceneObject* child : row.Children()) {
        child->ForEachComponent<ScriptedTableCell>([&](ScriptedTableCell* cell) { cells.push_back(cell); },
                                                   true);
    }
    return cells;
}

ScriptedTableCell* ScriptedRows::MakeRow(const TableView& table, int row, SceneObject* parent) {
    // Counted for each row made, and the cells of a row share its name: row 4 with two columns
    // holds "VisibleCounterCellInstance_4_0" and "VisibleCounterCellInstance_4_1".
    const std::string name = CellName(++m_numInstancesCreated);
    if (m_numColumns < 2) return CopyCell(*m_cellPrefab, name, parent);
    SceneObject* object = SceneObject::Create(name, parent);
    object->AddComponent<engine::RectTransform>();
    ScriptedTableCell* container = AddRowCell(*object);
    // The container takes the template's identifier, since TakeRow asks the table for spare rows
    // by that one.
    container->identifier = m_cellPrefab->ReuseIdentifier();
    // Lets TakeRow see later whether the row still fits the number of columns.
    container->columns = m_numColumns;
    const engine::ScrollRect* scroll = table.GetScrollRect();
    // Taken when the row is made. Without a content it is 0, and the cells all end up in the
    // middle.
    const float width = scroll && scroll->content ? scroll->content->Size().x : 0;
    for (int i = 0; i < m_numColumns; ++i) {
        ScriptedTableCell* cell = CopyCell(*m_cellPrefab, name + "_" + std::to_string(i), object);
        if (engine::RectTransform* rect = engine::RectOf(cell->Owner())) {
            rect->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
            // The middle of the column's equal share of the width. For 3 columns in 600 the shares
            // are 1/6, 1/2 and 5/6, which puts the cells at -200, 0 and 200 from the middle.
            const float share = (static_cast<float>(i) + 0.5f) / static_cast<float>(m_numColumns);
            rect->SetLocalPosition({(share - 0.5f) * width, 0, 0});
        }
        cell->rowNumber = row;
    }
    return container;
}

// The script may have changed the number of columns since a row was made; such a row is of no use any more.
ScriptedTableCell* ScriptedRows::TakeRow(TableView& table) {
    // No column and one column both mean a plain row, recorded as 0, so a change between the two
    // keeps the spare rows.
    const int32_t columns = m_numColumns < 2 ? 0 : m_numColumns;
    // Goes on through the spare rows until one fits or none is left. After a change from 3 columns
    // to 2, the rows of 3 are destroyed here as they turn up.
    while (engine::TableViewCell* waiting = table.GetReusableCell(m_cellPrefab->ReuseIdentifier())) {
        auto* row = engine::As<ScriptedTableCell>(waiting);
        if (row && row->columns == columns) return row;
        waiting->Owner()->SetActive(false);
        waiting->Owner()->Destroy();
    }
    return nullptr;
}

engine::TableViewCell* ScriptedRows::GetCellForRow(TableView& table, int row, SceneObject* parent) {
    if (!m_cellPrefab) {
        // Logged once for each list, because the table may ask for many rows in a single reload.
        if (!std::exchange(toldOfTemplate_, true))
            engine::LogError("{0} has no template for its cells", DisplayText());
        return nullptr;
    }
    if (m_numColumns > mostColumns) {
        engine::LogError("{0} shows {1} columns, not {2}", DisplayText(), mostColumns, m_numColumns);
        // Written back before a row is taken or made, so that both go by the same number and the
        // next row doesn't log the error again.
        m_numColumns = mostColumns;
    }
    engine::Ref<ScriptedTableCell> cell = TakeRow(table);
    // The parent matters for a new row only; a spare one isn't moved to it here.
    if (!cell) cell = MakeRow(table, row, parent);
    // Set on new and reused rows alike, and before the script is called, so that it can read the
    // current row from the cell.
    cell->rowNumber = row;
    if (!Controller()) return cell.Get();
    if (m_numColumns < 2) {
        UpdateCell(*cell, row, 0);
        return cell.Get();  // none if the script has destroyed it
    }
    int column = 0;
    for (const auto& part : CellsOf(*cell->Owner())) {
        // A cell that the script has destroyed in the meantime is passed over, but its column
        // still counts, so the cells after it keep their numbers.
        if (part) UpdateCell(*part, row, column);
        ++column;
    }
    // The reference is read only now, so a row destroyed while its cells were being filled comes
    // back as null.
    return cell.Get();
}

void BindScriptedTables(engine::script::Binder& binder) {
    using T = ScriptedTable;
    binder.Class<engine::TableViewCell>().Property("reuseIdentifier",
                                                   &engine::TableViewCell::ReuseIdentifier);
    binder.Class<T>()
        .Methods<&T::ReloadData, &T::ScrollToBottom, &T::GetScrollYForRow, &T::IsTableViewLoadedFinished,
                 &T::SetLoadDataFinishedCallBack>()
        .Method("GetNumberOfRowsForTableView",
                [](T& self, TableView& table) { return self.GetNumberOfRowsForTableView(table); })
        .Method(
            "GetHeightForRowInTableView",
            [](T& self, TableView& table, int row) { return self.GetHeightForRowInTableView(table, row); })
        .Method("GetCellForRowInTableView",
                [](T& self, TableView& table, int row) { return self.GetCellForRowInTableView(table, row); })
        .Method("GetCellForRowInTableView",
                [](T& self, TableView&, int, const engine::Transform&) -> engine::TableViewCell* {
                    // A script that names a parent gets this error instead of a cell that ends up
                    // somewhere else.
                    throw engine::script::ScriptError(self.DisplayText() + " makes no cells below a parent");
                })
        .TakesNil();
}
