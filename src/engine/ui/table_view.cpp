/*
 * Fits a vertical list of rows to RecyclingTable: it places cells, converts between rows and
 * scroll positions, and reports when loading is complete. A position chosen before the list is
 * created is kept in begin_ and applied by Reloaded.
 */
#include "engine/ui/table_view.h"

#include <cmath>
#include <limits>

#include "engine/scene/scene_object.h"

namespace engine {

void TableView::Describe(TypeBuilder<TableView>& type) {
    type.Fields<&TableView::spacing>();
}

void TableView::SetDataSource(ITableViewDataSource* source) {
    source_ = source;
    ReloadLater();  // when the source is ready
}

void TableView::Reloaded() {
    isLoaded_ = false;
    // The exchange empties begin_, so the stored position counts for one reload only.
    if (const auto begin = std::exchange(begin_, std::nullopt)) return SetScrollY(*begin);
    Measure(-1, ScrollY() + ViewSize());
    if (ScrollY() > ScrollableHeight()) SetScrollY(ScrollableHeight());
}

// --- Scrolling

void TableView::SetScrollY(float y) {
    if (std::isnan(y)) return;
    if (!IsCreated()) begin_ = std::max(y, 0.0f);
    if (!GetScrollRect()) return;
    Measure(-1, y + ViewSize());
    // Infinity, as from ScrollToBottom, is clamped to the end of the list.
    SetOffset(std::clamp(y, 0.0f, ScrollableHeight()));
}

void TableView::ScrollToBottom() {
    SetScrollY(std::numeric_limits<float>::infinity());
}

float TableView::GetScrollYForRow(int row, bool above) {
    if (RowCount() == 0) return 0;
    row = std::clamp(row, 0, RowCount() - 1);
    Measure(row);
    return above ? BeginOf(row) : EndOf(row);
}

float TableView::GetVerticalNormalizedPositionForRow(int row, bool above) {
    const float y = GetScrollYForRow(row, above);
    if (GetScrollRect()) Measure(-1, y + ViewSize());
    const float hidden = ScrollableHeight();
    // 1 is the top and 0 the bottom: 25 of 100 hidden units gives 0.75. A list that fits the view
    // gives 1.
    return hidden > 0 ? 1 - Clamp01(y / hidden) : 1;
}

// --- Cells

void TableView::Place(TableViewCell& cell, int row) {
    if (RectTransform* rect = RectOf(cell.Owner()))
        rect->SetInsetAndSize(1, BeginOf(row), EndOf(row) - BeginOf(row));
}

void TableView::PutAway(TableViewCell& cell) {
    cell.Owner()->SetActive(false);
}

void TableView::TakeOut(TableViewCell& cell) {
    cell.Owner()->SetActive(true);
}

void TableView::Filled(bool isComplete) {
    // Raised once for each reload; the flag is set first, so listeners already see the table as
    // loaded.
    if (!isComplete || isLoaded_) return;
    isLoaded_ = true;
    onLoadedFinished();
}

}  // namespace engine
