#pragma once
// A list of columns of any width inside a scroll view, with cells for the columns in view only. Its content holds a
// horizontal layout group; two padding elements in it stand in for the columns at both ends that have no cell. Cells that
// leave wait, by identifier, until the data source asks for one again.
//
// It stands on the object of a ScrollRect.

#include <map>
#include <string>
#include <vector>

#include "engine/ui/layout.h"
#include "engine/ui/row_spans.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/stored_listener.h"

class TableViewH;

class TableViewHCell : public engine::Component {
    TARN_TYPE(TableViewHCell, engine::Component, "TableViewHCell")
  public:
    using NeededTransform = engine::RectTransform;
    static void Describe(engine::TypeBuilder<TableViewHCell>& type);
    bool flexibleHeight = false;  // of a template: the script says how wide each column is
    // Cells of one identifier can stand for each other. An empty one isn't kept for reuse.
    virtual std::string ReuseIdentifier() const { return Type().name; }
};

class IHorizontalTableViewDataSource {
  public:
    virtual ~IHorizontalTableViewDataSource() = default;
    virtual int GetNumberOfColsForTableView(TableViewH& tableView) = 0;
    virtual float GetWidthForColInTableView(TableViewH& tableView, int col) = 0;
    virtual bool HasEqualCols() const {
        return false;
    }  // then it is asked for the width of the first ones only
    virtual TableViewHCell* GetCellForColInTableView(TableViewH& tableView, int col) = 0;
};

struct ColRange {
    int32_t first = 0, count = 0;
};

struct RangeExtensions {
    static int Last(const ColRange& range);  // throws for an empty one
    static bool Contains(const ColRange& range, int n) {
        return n >= range.first && n - range.first < range.count;
    }
};

class TableViewH : public engine::Component {
    TARN_TYPE(TableViewH, engine::Component, "TableViewH")
  public:
    static void Describe(engine::TypeBuilder<TableViewH>& type);
    static constexpr bool lateUpdateLast = true;  // after the scroll view has moved its content

    engine::Event<int, bool> onCellVisibilityChanged;  // the column, and whether it has come into view
    bool isHorizontal = true;                          // reloads only run then

    IHorizontalTableViewDataSource* DataSource() const { return dataSource.Get(); }
    void SetDataSource(IHorizontalTableViewDataSource* source);
    void ReloadData();  // inside of a call to the data source: with the next update

    bool IsEmpty() const { return isEmpty; }
    const ColRange& VisibleColRange() const { return visibleColRange; }
    float ScrollX() const { return scrollX; }  // from the content's left edge
    void SetScrollX(float x);
    float ScrollableWidth() const;
    float GetScrollXForCol(int col, bool above) const;  // the left edge of a column, or its right one
    void ScrollToBottom();                              // the last column to the left edge of the view
    void NotifyCellDimensionsChanged(int col);          // asks for that column's width again

    TableViewHCell* GetCellAtCol(int col) const;                   // null while it isn't in view
    TableViewHCell* GetCellDataByIndex(int index) const;           // from 1, among those in view
    TableViewHCell* GetReusableCell(std::string_view identifier);  // the one that has waited longest

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;
    void LateUpdate() override;

  private:
    bool IsUsable() const;
    int Count() const { return colWidths.Count(); }
    float Spacing() const { return layoutGroup ? layoutGroup->Spacing() : 0; }
    float WidthOf(int col);  // with the spacing before it
    void SetContentWidth();
    void ScrollViewValueChanged(const engine::Vec2& position);
    engine::LayoutElement* FindPadding(std::string_view name);

    int FindColAt(float x) const;
    ColRange FindVisibleCols() const;
    void Refresh();
    void ShowInitialCols();
    void AddCol(int col, bool atEnd);
    void HideCol(bool last);
    void ClearAllCols();
    void StoreForReuse(TableViewHCell* cell);
    void PutWaitingCellsAway();
    void UpdatePaddings();
    void TellVisibility(int col, bool isVisible);

    engine::Ref<IHorizontalTableViewDataSource> dataSource;
    std::vector<engine::StoredListener> storedListeners_;  // "onCellVisibilityChanged" of the content
    float scrollX = 0;
    ColRange visibleColRange;
    bool isEmpty = true;
    std::map<std::string, std::vector<engine::Ref<TableViewHCell>>, std::less<>>
        reusableCells;  // oldest first
    engine::Ref<engine::SceneObject> reusableCellContainer;
    engine::Ref<engine::LineLayoutGroup> layoutGroup;
    engine::Ref<engine::ScrollRect> scrollRect;
    engine::Ref<engine::LayoutElement> topPadding, bottomPadding;
    engine::RowSpans colWidths;
    std::map<int, engine::Ref<TableViewHCell>> visibleCells;
    bool requiresReload = false, requiresRefresh = false;
    bool isAsking_ = false;  // the data source or a listener is being called
};
