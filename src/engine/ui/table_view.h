#pragma once
// A list of rows of any height inside a scroll view, with cells for the rows in view only. Rows that come into view are
// added in each frame until 40 ms of it are used; when none is pending any more, the table has finished loading.

#include <optional>

#include "engine/ui/recycling_table.h"

namespace engine {

class TableView;

class ITableViewDataSource {
  public:
    virtual ~ITableViewDataSource() = default;
    virtual int GetNumberOfRowsForTableView(TableView& table) = 0;
    virtual float GetHeightForRowInTableView(TableView& table, int row) = 0;
    virtual TableViewCell* GetCellForRowInTableView(TableView& table, int row) = 0;
};

class TableView : public RecyclingTable {
    TARN_TYPE(TableView, RecyclingTable, "TableView")
  public:
    static void Describe(TypeBuilder<TableView>& type);
    TableView() : RecyclingTable(1, 0.04) {}

    float spacing = 0;  // between two rows; applies from the next reload

    // The list stays where it is when it is filled anew, as far as its new length allows.
    void SetDataSource(ITableViewDataSource* source);
    void RowHeightChanged(int row) { SizeChanged(row); }  // asks for that row's height again
    bool IsLoadedFinished() const { return isLoaded_; }
    Event<> onLoadedFinished;

    int RowCount() const { return Count(); }
    TableViewCell* GetCellAtRow(int row) const { return CellAt(row); }  // null while the row isn't in view
    TableViewCell* GetReusableCell(std::string_view identifier) { return GetFreeCell(identifier); }

    float ScrollY() const { return Offset(); }  // from the top of the content to the top of the view
    void SetScrollY(float y);
    float ScrollableHeight() const { return HiddenSize(); }
    float GetScrollYForRow(int row, bool above);  // the top of a row, or its bottom
    float GetVerticalNormalizedPositionForRow(int row, bool above);
    void ScrollToRow(int row) { SetScrollY(GetScrollYForRow(row, true)); }
    void ScrollToTop() { SetScrollY(0); }
    void ScrollToBottom();

  private:
    bool IsUsable() const override { return source_ && RecyclingTable::IsUsable(); }
    int AskCount() override { return source_->GetNumberOfRowsForTableView(*this); }
    float AskSize(int row) override { return source_->GetHeightForRowInTableView(*this, row); }
    TableViewCell* AskCell(int row) override { return source_->GetCellForRowInTableView(*this, row); }
    Gaps AskGaps() const override { return {.between = spacing}; }
    void Reloaded() override;
    void Place(TableViewCell& cell, int row) override;
    void PutAway(TableViewCell& cell) override;
    void TakeOut(TableViewCell& cell) override;
    void Filled(bool isComplete) override;

    Ref<ITableViewDataSource> source_;
    // Where the first rows to come are shown, as chosen before the list was active; infinite: at their end.
    std::optional<float> begin_;
    bool isLoaded_ = false;
};

}  // namespace engine
