#pragma once
// A list of rows of any height inside a scroll view, with cells for the rows in view only. A data source
// tells how many rows there are, how high each is and which cell shows it; it takes a cell that has become
// free (GetReusableCell) or makes one. Rows that come into view are added in their order, in each frame until
// 40 ms of it are used; when none is pending any more, the table has finished loading.
//
// Heights are asked for as they are needed: all of a short list at once, of a long one those down to the lower edge of
// the view. The rows below count as high as the average until then, so the content may grow or shrink there.
//
// It stands on the object of a ScrollRect, whose content it fills from the top.

#include <string>
#include <vector>

#include "engine/ui/row_spans.h"
#include "engine/ui/scroll_rect.h"

namespace engine {

class TableViewCell : public Component {
    TARN_TYPE(TableViewCell, Component, "TableViewCell")
  public:
    using NeededTransform = RectTransform;
    // Cells of one identifier can stand for each other. An empty one isn't kept for reuse.
    virtual std::string ReuseIdentifier() const { return Type().name; }
};

class TableView;

class ITableViewDataSource {
  public:
    virtual ~ITableViewDataSource() = default;
    virtual int GetNumberOfRowsForTableView(TableView& table) = 0;
    virtual float GetHeightForRowInTableView(TableView& table, int row) = 0;
    virtual TableViewCell* GetCellForRowInTableView(TableView& table, int row) = 0;
};

class TableView : public Component {
    TARN_TYPE(TableView, Component, "TableView")
  public:
    static void Describe(TypeBuilder<TableView>& type);
    static constexpr bool lateUpdateLast = true;  // after the scroll view has moved its content

    float spacing = 0;  // between two rows; applies from the next reload

    void SetDataSource(ITableViewDataSource* source);
    // Asks for everything anew and begins at the top; with the next frame while the source is being asked.
    void ReloadData();
    void RowHeightChanged(int row);  // asks for that row's height again
    bool IsLoadedFinished() const { return isLoaded_; }
    Event<> onLoadedFinished;

    int RowCount() const { return rows_.Count(); }
    TableViewCell* GetCellAtRow(int row) const;  // null while the row isn't in view
    TableViewCell* GetReusableCell(std::string_view identifier);

    ScrollRect* GetScrollRect() const { return scroll_.Get(); }
    float ScrollY() const;  // from the top of the content to the top of the view
    void SetScrollY(float y);
    float ScrollableHeight() const;
    float GetScrollYForRow(int row, bool above);  // the top of a row, or its bottom
    float GetVerticalNormalizedPositionForRow(int row, bool above);
    void ScrollToRow(int row) { SetScrollY(GetScrollYForRow(row, true)); }
    void ScrollToTop() { SetScrollY(0); }
    void ScrollToBottom();

    void Created() override;
    void LateUpdate() override;

  private:
    struct Shown {
        int row;
        Ref<TableViewCell> cell;
    };
    float AskHeight(int row);  // with the spacing after it
    // Has the heights of the rows down to that one, or to that distance from the top.
    void Measure(int row, float distance = 0);
    void MeasureView();
    float ContentHeight() const { return rows_.Count() == 0 ? 0 : rows_.Total() - spacing; }
    float BottomOf(int row) const { return rows_.End(row) - spacing; }
    bool IsShown(int row) const;
    void AddRows(int first, int last);
    void Place(TableViewCell& cell, int row);
    void GiveBack(TableViewCell* cell);
    void PutFreeCellsAway();

    Ref<ScrollRect> scroll_;
    Ref<ITableViewDataSource> source_;
    RowSpans rows_;     // with the spacing after each
    int measured_ = 0;  // rows whose heights were asked for
    std::vector<Shown> shown_;
    std::vector<Ref<TableViewCell>> free_;  // oldest first
    int first_ = 0, last_ = -1;             // the rows that were last found in view
    // Where the first rows to come are shown, as chosen before the list was active; infinite: at their end.
    float begin_ = 0;
    bool isLoaded_ = false, isReloading_ = false, isPending_ = false, isAsking_ = false, isMeasuring_ = false;
};

}  // namespace engine
