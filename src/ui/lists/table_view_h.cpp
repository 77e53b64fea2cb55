#include "ui/lists/table_view_h.h"

#include <cmath>
#include <stdexcept>
#include <utility>

#include "engine/base/console.h"
#include "engine/script/binder.h"

using engine::LayoutElement;
using engine::RectOf;
using engine::RectTransform;
using engine::SceneObject;
using engine::Vec2;

namespace {

// Set for as long as it lives, also when something is thrown.
class Flag {
  public:
    explicit Flag(bool& flag) : flag_(flag) { flag_ = true; }
    ~Flag() { flag_ = false; }

  private:
    bool& flag_;
};

}  // namespace

int RangeExtensions::Last(const ColRange& range) {
    if (range.count == 0) throw std::logic_error("Empty range has no to()");
    return range.first + range.count - 1;
}

void TableViewHCell::Describe(engine::TypeBuilder<TableViewHCell>& type) {
    type.Fields<&TableViewHCell::flexibleHeight>();
}

void TableViewH::Describe(engine::TypeBuilder<TableViewH>& type) {
    type.Fields<&TableViewH::isHorizontal>().Field("onCellVisibilityChanged", &TableViewH::storedListeners_,
                                                   engine::fieldReadOnly);
}

// --- Set-up

void TableViewH::Created() {
    scrollRect = Owner()->GetComponent<engine::ScrollRect>();
    if (isHorizontal) {
        layoutGroup = Owner()->GetComponentInChildren<engine::HorizontalLayoutGroup>(true);
    } else {
        layoutGroup = Owner()->GetComponentInChildren<engine::VerticalLayoutGroup>(true);
    }
    if (!scrollRect || !scrollRect->content || !layoutGroup) {
        engine::LogError("{0} needs a ScrollRect on its object and a layout group in its content",
                         DisplayText());
        scrollRect = nullptr;
        return;
    }
    if (isHorizontal) scrollRect->PinContent(0);
    topPadding = FindPadding("TopPadding");
    bottomPadding = FindPadding("BottomPadding");
    reusableCellContainer = Owner()->Find("ReusableCells");
    if (!reusableCellContainer) {
        reusableCellContainer = SceneObject::Create("ReusableCells", Owner());
        reusableCellContainer->AddComponent<RectTransform>();
    }
    reusableCellContainer->SetActive(false);
}

LayoutElement* TableViewH::FindPadding(std::string_view name) {
    SceneObject* content = scrollRect->content->Owner();
    SceneObject* object = content->Find(name);
    if (!object) {
        object = SceneObject::Create(name, content);
        object->AddComponent<RectTransform>();
    }
    auto* element = object->GetComponent<LayoutElement>();
    if (!element) element = object->AddComponent<LayoutElement>();
    object->SetActive(false);
    return element;
}

void TableViewH::Enabled() {
    if (scrollRect) scrollRect->onValueChanged.Add(this, &TableViewH::ScrollViewValueChanged);
}

void TableViewH::Disabled() {
    if (scrollRect) scrollRect->onValueChanged.Remove(this, &TableViewH::ScrollViewValueChanged);
}

// Not once a call-back has ended it.
bool TableViewH::IsUsable() const {
    return dataSource && scrollRect && scrollRect->content && layoutGroup && topPadding && bottomPadding &&
           reusableCellContainer;
}

void TableViewH::SetDataSource(IHorizontalTableViewDataSource* source) {
    dataSource = source;
    requiresReload = true;
}

// --- Widths

float TableViewH::WidthOf(int col) {
    if (!dataSource) return 0;
    return dataSource->GetWidthForColInTableView(*this, col) + (col > 0 ? Spacing() : 0);
}

void TableViewH::SetContentWidth() {
    const engine::Vec4 padding = layoutGroup->Padding();
    scrollRect->content->SetSize(0, colWidths.Total() + padding.x + padding.y);
}

void TableViewH::NotifyCellDimensionsChanged(int col) {
    if (col < 0 || col >= Count() || !dataSource) return;
    colWidths.SetSize(col, WidthOf(col));
    if (TableViewHCell* cell = GetCellAtCol(col)) {
        cell->Owner()->GetComponent<LayoutElement>()->SetPreferred(
            0, colWidths.Size(col) - (col > 0 ? Spacing() : 0));
    }
    SetContentWidth();
    requiresRefresh = true;
}

float TableViewH::ScrollableWidth() const {
    return scrollRect && scrollRect->content ? scrollRect->content->Size().x - RectOf(Owner())->Size().x : 0;
}

float TableViewH::GetScrollXForCol(int col, bool above) const {
    if (col < 0 || col >= Count()) return 0;
    return above ? colWidths.End(col) - colWidths.Size(col) : colWidths.End(col);
}

// --- Scrolling

void TableViewH::SetScrollX(float x) {
    if (isEmpty || !scrollRect || std::isnan(x)) return;
    x = std::clamp(x, 0.0f, GetScrollXForCol(Count() - 1, true));
    if (x == scrollX) return;
    scrollX = x;
    requiresRefresh = true;
    if (const float hidden = ScrollableWidth(); hidden > 0) scrollRect->SetNormalizedPosition(0, x / hidden);
}

void TableViewH::ScrollToBottom() {
    SetScrollX(GetScrollXForCol(Count() - 1, true));
}

void TableViewH::ScrollViewValueChanged(const Vec2& position) {
    if (position == Vec2(1, 1)) return;
    scrollX = position.x * std::max(ScrollableWidth(), 0.0f);
    requiresRefresh = true;
}

// --- Which columns are in view

int TableViewH::FindColAt(float x) const {
    int low = 0, high = Count() - 1;
    while (low < high) {
        const int middle = (low + high) / 2;
        if (x <= colWidths.End(middle)) {
            high = middle;
        } else {
            low = middle + 1;
        }
    }
    return low;
}

ColRange TableViewH::FindVisibleCols() const {
    const float padding = layoutGroup->Padding().x;
    const float start = std::max(scrollX - padding, 0.0f), lead = std::max(padding - scrollX, 0.0f);
    const int first = FindColAt(start), last = FindColAt(start + RectOf(Owner())->Size().x - lead);
    constexpr int most = 1000;  // more columns in view have no width
    return {first, std::min(last - first + 1, most)};
}

void TableViewH::Update() {
    if (requiresReload && isHorizontal) ReloadData();
}

void TableViewH::ReloadData() {
    if (isAsking_) {
        requiresReload = true;
        return;
    }
    if (!isHorizontal || !IsUsable()) return;
    requiresReload = false;
    {
        const Flag asking(isAsking_);
        const int count = std::max(dataSource->GetNumberOfColsForTableView(*this), 0);
        ClearAllCols();
        colWidths.SetCount(0, 0);
        const int asked =
            dataSource->HasEqualCols() ? std::min(count, 2) : count;  // the first has no spacing
        colWidths.SetCount(asked, 0);
        isEmpty = count == 0;
        for (int col = 0; col < asked; ++col) colWidths.SetSize(col, WidthOf(col));
        if (!IsUsable()) return;
        colWidths.SetCount(count, isEmpty ? 0 : colWidths.Size(asked - 1));
        SetContentWidth();
        scrollRect->StopMovement();
        scrollRect->SetContentOffset(0, 0);
        scrollX = 0;
        if (!isEmpty) {
            ShowInitialCols();
        } else {
            topPadding->Owner()->SetActive(false);
            bottomPadding->Owner()->SetActive(false);
        }
        PutWaitingCellsAway();
    }
    ScrollViewValueChanged({0, 1});
}

void TableViewH::LateUpdate() {
    if (!requiresRefresh) return;
    requiresRefresh = false;
    if (isEmpty || !IsUsable()) return;
    const Flag asking(isAsking_);
    Refresh();
    PutWaitingCellsAway();
}

void TableViewH::Refresh() {
    const ColRange next = FindVisibleCols();
    const int nextLast = RangeExtensions::Last(next);
    if (visibleColRange.count == 0 || next.first > RangeExtensions::Last(visibleColRange) ||
        nextLast < visibleColRange.first) {
        ClearAllCols();
        ShowInitialCols();
        return;
    }
    const int first = visibleColRange.first, last = RangeExtensions::Last(visibleColRange);
    for (int i = first; i < next.first; ++i) HideCol(false);
    for (int i = last; i > nextLast; --i) HideCol(true);
    visibleColRange = next;
    for (int col = first - 1; col >= next.first; --col) AddCol(col, false);
    for (int col = last + 1; col <= nextLast; ++col) AddCol(col, true);
    UpdatePaddings();
}

void TableViewH::ShowInitialCols() {
    if (!IsUsable()) return;
    visibleColRange = FindVisibleCols();
    for (int i = 0; i < visibleColRange.count; ++i) AddCol(visibleColRange.first + i, true);
    UpdatePaddings();
}

void TableViewH::UpdatePaddings() {
    if (visibleColRange.count == 0 || !IsUsable()) return;
    const engine::Vec4 padding = layoutGroup->Padding();
    const float before = colWidths.Begin(visibleColRange.first);
    const float after = scrollRect->content->Size().x -
                        colWidths.End(RangeExtensions::Last(visibleColRange)) - padding.x - padding.y -
                        Spacing();
    topPadding->SetPreferred(0, before);
    topPadding->Owner()->SetActive(before > 0);
    bottomPadding->SetPreferred(0, after);
    bottomPadding->Owner()->SetActive(after > 0);
}

// --- Cells

void TableViewH::AddCol(int col, bool atEnd) {
    if (!IsUsable()) return;
    engine::Ref<TableViewHCell> cell;  // the script may destroy it at once
    CallGuarded([&] { cell = dataSource->GetCellForColInTableView(*this, col); });
    if (!cell || !IsUsable()) return;
    SceneObject* object = cell->Owner();
    SceneObject* content = scrollRect->content->Owner();
    if (object->Parent() != content) object->SetParent(content, false);
    auto* element = object->GetComponent<LayoutElement>();
    if (!element) element = object->AddComponent<LayoutElement>();
    element->SetPreferred(0, colWidths.Size(col) - (col > 0 ? Spacing() : 0));
    visibleCells[col] = cell;
    object->SetAsLastSibling();
    object->SetSiblingIndex(atEnd ? bottomPadding->Owner()->SiblingIndex()
                                  : topPadding->Owner()->SiblingIndex() + 1);
    TellVisibility(col, true);
}

void TableViewH::HideCol(bool last) {
    const int col = last ? RangeExtensions::Last(visibleColRange) : visibleColRange.first;
    --visibleColRange.count;
    if (!last) ++visibleColRange.first;
    if (const auto shown = visibleCells.find(col); shown != visibleCells.end()) {
        StoreForReuse(shown->second.Get());
        visibleCells.erase(shown);
    }
    TellVisibility(col, false);
}

void TableViewH::ClearAllCols() {
    while (visibleColRange.count > 0) HideCol(false);
    visibleColRange = {};
}

void TableViewH::StoreForReuse(TableViewHCell* cell) {
    if (!cell) return;
    const std::string identifier = cell->ReuseIdentifier();
    if (identifier.empty()) return cell->Owner()->Destroy();
    reusableCells[identifier].push_back(cell);
}

// Only now, since most of those that leave come back at once for another column.
void TableViewH::PutWaitingCellsAway() {
    if (!IsUsable()) return;
    for (auto& [identifier, cells] : reusableCells) {
        std::erase_if(cells, [](const auto& cell) { return !cell; });
        for (const auto& cell : cells) {
            if (cell->Owner()->Parent() != reusableCellContainer.Get())
                cell->Owner()->SetParent(reusableCellContainer.Get(), false);
        }
    }
}

TableViewHCell* TableViewH::GetReusableCell(std::string_view identifier) {
    const auto waiting = reusableCells.find(identifier);
    if (waiting == reusableCells.end()) return nullptr;
    while (!waiting->second.empty()) {
        const engine::Ref<TableViewHCell> cell = waiting->second.front();
        waiting->second.erase(waiting->second.begin());
        if (!cell) continue;
        // Where it is active, so that whoever fills it finds its parts.
        if (cell->Owner()->Parent() == reusableCellContainer.Get())
            cell->Owner()->SetParent(scrollRect->content->Owner(), false);
        return cell.Get();
    }
    return nullptr;
}

TableViewHCell* TableViewH::GetCellAtCol(int col) const {
    const auto shown = visibleCells.find(col);
    return shown == visibleCells.end() ? nullptr : shown->second.Get();
}

TableViewHCell* TableViewH::GetCellDataByIndex(int index) const {
    const int64_t col = int64_t{index} + visibleColRange.first - 1;  // a script may give any index
    if (std::in_range<int>(col) && visibleCells.contains(static_cast<int>(col)))
        return GetCellAtCol(static_cast<int>(col));
    engine::LogWarning("不存在该索引：{0}", col);
    return nullptr;
}

void TableViewH::TellVisibility(int col, bool isVisible) {
    const std::vector<engine::StoredListener> stored = storedListeners_;  // the first ones may end the table
    onCellVisibilityChanged(col, isVisible);
    engine::CallStored(stored, col, isVisible);
}

void BindTableViewH(engine::script::Binder& binder) {
    binder.Class<TableViewHCell>().Property("reuseIdentifier", &TableViewHCell::ReuseIdentifier);
    using T = TableViewH;
    binder.Class<T>()
        .Methods<&T::ReloadData, &T::SetScrollX, &T::GetScrollXForCol, &T::ScrollToBottom,
                 &T::NotifyCellDimensionsChanged, &T::GetCellAtCol, &T::GetCellDataByIndex,
                 &T::GetReusableCell>()
        .Properties<&T::IsEmpty, &T::ScrollableWidth>()
        .Property<&T::ScrollX, &T::SetScrollX>()
        .Fields<&T::onCellVisibilityChanged>();
}
