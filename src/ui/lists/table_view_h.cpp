/*
 * Lays columns out from left to right in the content of a scroll view, with cells only for those
 * in view. RecyclingTable keeps the extents of the columns and the free cells; the methods here
 * turn that into objects. A layout group sets the cells side by side, and a padding at each end
 * takes the room of the columns that have none. Widths are measured as they are needed, so
 * whatever asks for the place of a column calls Measure up to it first.
 */
#include "ui/lists/table_view_h.h"

#include <cmath>
#include <limits>
#include <stdexcept>

#include "engine/base/console.h"
#include "engine/script/binder.h"

using engine::LayoutElement;
using engine::RectOf;
using engine::RectTransform;
using engine::SceneObject;
using engine::TableViewCell;

// A range from 3 with a count of 4 ends at 6. An empty one has no last column, and the subtraction
// would give the one before first, hence the exception.
int RangeExtensions::Last(const ColRange& range) {
    if (range.count == 0) throw std::logic_error("Empty range has no to()");
    return range.first + range.count - 1;
}

void ColRange::Describe(engine::TypeBuilder<ColRange>& type) {
    type.Fields<&ColRange::first, &ColRange::count>();
}

void TableViewHCell::Describe(engine::TypeBuilder<TableViewHCell>& type) {
    type.Fields<&TableViewHCell::flexibleHeight>();
}

void TableViewH::Describe(engine::TypeBuilder<TableViewH>& type) {
    type.Fields<&TableViewH::isHorizontal>().Field("onCellVisibilityChanged", &TableViewH::storedListeners_,
                                                   engine::fieldReadOnly);
}

// --- Set-up

TableViewH::TableViewH() : RecyclingTable(0, std::numeric_limits<double>::infinity()) {}

void TableViewH::Created() {
    Super::Created();
    // Asks the base class, because the own IsUsable also wants the parts that are only found or
    // made below. Returning early leaves them null, and the table then stays unusable.
    if (!Super::IsUsable()) return;
    if (isHorizontal) {
        layoutGroup = Owner()->GetComponentInChildren<engine::HorizontalLayoutGroup>(true);
    } else {
        layoutGroup = Owner()->GetComponentInChildren<engine::VerticalLayoutGroup>(true);
    }
    if (!layoutGroup) return engine::LogError("{0} needs a layout group in its content", DisplayText());
    topPadding = FindPadding("TopPadding");
    bottomPadding = FindPadding("BottomPadding");
    reusableCellContainer = Owner()->Find("ReusableCells");
    if (!reusableCellContainer) {
        reusableCellContainer = SceneObject::Create("ReusableCells", Owner());
        reusableCellContainer->AddComponent<RectTransform>();
    }
    // Cells parked under an inactive object aren't drawn, and TakeOut has to move them away before
    // they are active again.
    reusableCellContainer->SetActive(false);
}

// An object of that name already in the content is used again, and only what it lacks is added. It
// starts inactive; Filled turns it on when there is room to stand for.
LayoutElement* TableViewH::FindPadding(std::string_view name) {
    SceneObject* content = GetScrollRect()->content->Owner();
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

bool TableViewH::IsUsable() const {
    return isHorizontal && dataSource && Super::IsUsable() && layoutGroup && topPadding && bottomPadding &&
           reusableCellContainer;
}

void TableViewH::SetDataSource(IHorizontalTableViewDataSource* source) {
    dataSource = source;
    ReloadLater();
}

engine::RecyclingTable::Gaps TableViewH::AskGaps() const {
    const engine::Vec4 padding = layoutGroup->Padding();
    return {padding.x, layoutGroup->Spacing(), padding.y};
}

void TableViewH::Reloaded() {
    SetOffset(0);
    // The exchange empties begin_, so a start asked for before creation is used for one reload and
    // later ones begin at 0. It comes before FillView so that the cells are made for the final
    // place.
    if (const auto begin = std::exchange(begin_, std::nullopt)) SetScrollX(*begin);
    FillView();
}

// --- Scrolling

float TableViewH::ScrollableWidth() {
    // The content has its full width only once the last column has been measured.
    Measure(Count() - 1);
    const engine::ScrollRect* scroll = GetScrollRect();
    return scroll && scroll->content ? scroll->content->Size().x - RectOf(Owner())->Size().x : 0;
}

// With columns of 100, gaps of 10 and no padding at the start, column 2 gives 210 with above, the
// end of column 1, so the gap before it counts as its own. Without above it gives 320. Column 0
// begins at 0, and a column out of range gives 0 too.
float TableViewH::GetScrollXForCol(int col, bool above) {
    if (col < 0 || col >= Count()) return 0;
    Measure(col);
    if (!above) return EndOf(col);
    return col == 0 ? 0 : EndOf(col - 1);
}

// Before creation the wish is kept for Reloaded. The upper limit is the start of the last column,
// not its end. NaN has to be sorted out first, as a clamp would let it through.
void TableViewH::SetScrollX(float x) {
    if (!IsCreated()) begin_ = x;
    if (IsEmpty() || std::isnan(x)) return;
    const float last = GetScrollXForCol(Count() - 1, true);
    if (HiddenSize() > 0) SetOffset(std::clamp(x, 0.0f, last));
}

void TableViewH::ScrollToBottom() {
    // Before creation the columns aren't known, so infinity stands for the end; SetScrollX later
    // clamps it to the last column.
    SetScrollX(IsCreated() ? GetScrollXForCol(Count() - 1, true) : std::numeric_limits<float>::infinity());
}

// --- Cells

void TableViewH::Place(TableViewCell& cell, int col) {
    SceneObject* object = cell.Owner();
    auto* element = object->GetComponent<LayoutElement>();
    if (!element) element = object->AddComponent<LayoutElement>();
    element->SetPreferred(0, EndOf(col) - BeginOf(col));
    const TableViewCell* before = CellBefore(col);
    // Moved to the end first, so that taking the cell out can't shift its neighbour. With the cell
    // at 1 and the neighbour at 4, index 5 would be one too far once the neighbour slips to 3;
    // from the end, the neighbour is already at 3 and the cell goes to 4.
    object->SetAsLastSibling();
    object->SetSiblingIndex((before ? before->Owner() : topPadding->Owner())->SiblingIndex() + 1);
}

void TableViewH::PutAway(TableViewCell& cell) {
    if (cell.Owner()->Parent() != reusableCellContainer.Get())
        cell.Owner()->SetParent(reusableCellContainer.Get(), false);
}

// To where it is active, so that whoever fills it finds its parts.
void TableViewH::TakeOut(TableViewCell& cell) {
    if (cell.Owner()->Parent() == reusableCellContainer.Get())
        cell.Owner()->SetParent(GetScrollRect()->content->Owner(), false);
}

void TableViewH::VisibilityChanged(int col, bool isVisible) {
    const std::vector<engine::StoredListener> stored = storedListeners_;  // the first ones may end the table
    onCellVisibilityChanged(col, isVisible);
    engine::CallStored(stored, col, isVisible);
}

// The paddings are as wide as the columns without cells, up to the gap that the layout adds.
void TableViewH::Filled(bool) {
    // With ten columns of 100, gaps of 10 and columns 2 to 5 in view, before is 220 - 10 = 210 and
    // after is 1090 - 650 - 10 = 430; the layout adds the missing gap beside each padding. A
    // padding without width is turned off, since the layout would still put a gap next to it.
    const float before = IsEmpty() ? 0 : BeginOf(FirstInView()) - GetGaps().between;
    const float after = IsEmpty() ? 0 : EndOf(Count() - 1) - EndOf(LastInView()) - GetGaps().between;
    topPadding->SetPreferred(0, before);
    topPadding->Owner()->SetActive(before > 0);
    bottomPadding->SetPreferred(0, after);
    bottomPadding->Owner()->SetActive(after > 0);
}

TableViewHCell* TableViewH::GetReusableCell(std::string_view identifier) {
    return engine::As<TableViewHCell>(IsUsable() ? GetFreeCell(identifier) : nullptr);
}

TableViewHCell* TableViewH::GetCellAtCol(int col) const {
    return engine::As<TableViewHCell>(CellAt(col));
}

// The index counts from 1 at the first column in view: if that is column 4, index 1 gives column 4
// and index 3 column 6. An index without a cell logs a warning and gives null.
TableViewHCell* TableViewH::GetCellDataByIndex(int index) const {
    const int64_t col = int64_t{index} + FirstInView() - 1;  // a script may give any index
    TableViewHCell* cell = std::in_range<int>(col) ? GetCellAtCol(static_cast<int>(col)) : nullptr;
    if (!cell) engine::LogWarning("不存在该索引：{0}", col);
    return cell;
}

void BindTableViewH(engine::script::Binder& binder) {
    using T = TableViewH;
    // Writing the scroll position as a property goes through SetScrollX, so it is clamped, or kept
    // for the first reload, just like a call.
    binder.Class<T>()
        .Methods<&T::ReloadData, &T::SetScrollX, &T::GetScrollXForCol, &T::ScrollToBottom,
                 &T::NotifyCellDimensionsChanged, &T::GetCellAtCol, &T::GetCellDataByIndex,
                 &T::GetReusableCell>()
        .Properties<&T::IsEmpty, &T::VisibleColRange, &T::ScrollableWidth>()
        .Property<&T::ScrollX, &T::SetScrollX>()
        .Fields<&T::onCellVisibilityChanged>();
}
