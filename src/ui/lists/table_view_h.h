#pragma once
// A list of columns of any width inside a scroll view, with cells for the columns in view only. Its content holds a
// horizontal layout group; two padding elements in it stand in for the columns at both ends that have no cell. Cells that
// leave wait in an object of their own until the data source asks for one again.

#include "engine/ui/recycling_table.h"
#include "engine/ui/stored_listener.h"

class TableViewH;

class TableViewHCell : public engine::TableViewCell {
    TARN_TYPE(TableViewHCell, engine::TableViewCell, "TableViewHCell")
  public:
    static void Describe(engine::TypeBuilder<TableViewHCell>& type);
    bool flexibleHeight = false;  // of a template: the script says how wide each column is
};

class IHorizontalTableViewDataSource {
  public:
    virtual ~IHorizontalTableViewDataSource() = default;
    virtual int GetNumberOfColsForTableView(TableViewH& tableView) = 0;
    virtual float GetWidthForColInTableView(TableViewH& tableView, int col) = 0;
    virtual TableViewHCell* GetCellForColInTableView(TableViewH& tableView, int col) = 0;
};

struct ColRange {
    static void Describe(engine::TypeBuilder<ColRange>& type);
    int32_t first = 0, count = 0;
};

struct RangeExtensions {
    static int Last(const ColRange& range);  // throws for an empty one
    static bool Contains(const ColRange& range, int n) {
        return n >= range.first && n - range.first < range.count;
    }
};

class TableViewH : public engine::RecyclingTable {
    TARN_TYPE(TableViewH, engine::RecyclingTable, "TableViewH")
  public:
    static void Describe(engine::TypeBuilder<TableViewH>& type);
    TableViewH();

    engine::Event<int, bool> onCellVisibilityChanged;  // the column, and whether it has come into view
    bool isHorizontal = true;                          // reloads only run then

    // Filled anew, the list begins at the left, and all columns in view have their cells at once.
    IHorizontalTableViewDataSource* DataSource() const { return dataSource.Get(); }
    void SetDataSource(IHorizontalTableViewDataSource* source);

    bool IsEmpty() const { return Count() == 0; }
    ColRange VisibleColRange() const { return {FirstInView(), LastInView() - FirstInView() + 1}; }
    float ScrollX() const { return Offset(); }  // from the content's left edge
    void SetScrollX(float x);
    float ScrollableWidth();
    float GetScrollXForCol(int col, bool above);  // the left edge of a column, or its right one
    void ScrollToBottom();                        // the last column to the left edge of the view
    void NotifyCellDimensionsChanged(int col) { SizeChanged(col); }  // asks for that column's width again

    TableViewHCell* GetCellAtCol(int col) const;                   // null while it isn't in view
    TableViewHCell* GetCellDataByIndex(int index) const;           // from 1, among those in view
    TableViewHCell* GetReusableCell(std::string_view identifier);  // the one that has waited longest

    void Created() override;

  private:
    bool IsUsable() const override;
    int AskCount() override { return dataSource->GetNumberOfColsForTableView(*this); }
    float AskSize(int col) override { return dataSource->GetWidthForColInTableView(*this, col); }
    engine::TableViewCell* AskCell(int col) override {
        return dataSource->GetCellForColInTableView(*this, col);
    }
    Gaps AskGaps() const override;
    void Reloaded() override;
    void Place(engine::TableViewCell& cell, int col) override;
    void PutAway(engine::TableViewCell& cell) override;
    void TakeOut(engine::TableViewCell& cell) override;
    void VisibilityChanged(int col, bool isVisible) override;
    void Filled(bool isComplete) override;
    engine::LayoutElement* FindPadding(std::string_view name);

    engine::Ref<IHorizontalTableViewDataSource> dataSource;
    std::optional<float> begin_;                           // asked for before the list was shown
    std::vector<engine::StoredListener> storedListeners_;  // "onCellVisibilityChanged" of the content
    engine::Ref<engine::SceneObject> reusableCellContainer;
    engine::Ref<engine::LineLayoutGroup> layoutGroup;
    engine::Ref<engine::LayoutElement> topPadding, bottomPadding;
};
