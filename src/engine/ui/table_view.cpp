#include "engine/ui/table_view.h"

#include <cmath>
#include <limits>

#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr double addingSeconds = 0.04;  // of one frame
constexpr size_t mostShown = 1000;      // more rows in view have no height
constexpr int measuredAtOnce = 100;

// The source is being asked, also when it throws.
struct Asking {
    explicit Asking(bool& flag) : isAsking(flag), before(std::exchange(flag, true)) {}
    ~Asking() { isAsking = before; }
    bool& isAsking;
    const bool before;
};

}  // namespace

void TableView::Describe(TypeBuilder<TableView>& type) {
    type.Fields<&TableView::spacing>();
}

void TableView::Created() {
    scroll_ = Owner()->GetComponent<ScrollRect>();
    if (!scroll_ || !scroll_->content) {
        LogError("{0} needs a ScrollRect with a content on its object", DisplayText());
        return;
    }
    scroll_->PinContent(1);
}

void TableView::SetDataSource(ITableViewDataSource* source) {
    source_ = source;
    isReloading_ = true;  // with the next late update, when the source is ready
}

void TableView::ReloadData() {
    if (!source_ || !scroll_ || !scroll_->content) return;
    isReloading_ = isAsking_;
    if (isAsking_) return;
    const Asking asking(isAsking_);
    isLoaded_ = false;
    for (const Shown& shown : shown_) GiveBack(shown.cell.Get());
    shown_.clear();
    const int count = source_->GetNumberOfRowsForTableView(*this);
    const int first = std::clamp(count, 0, measuredAtOnce);
    rows_.SetCount(0, 0);
    rows_.SetCount(first, 0);
    measured_ = 0;
    Measure(first - 1);
    if (!scroll_ || !scroll_->content) return;  // the source has ended the list
    double height = 0;
    for (int row = 0; row < first; ++row) height += rows_.Size(row);
    rows_.SetCount(count, first == 0 ? 0 : static_cast<float>(height / first));
    scroll_->content->SetSize(1, ContentHeight());
    isPending_ = true;
    const float begin = std::exchange(begin_, 0.0f);
    std::isinf(begin) ? ScrollToBottom() : SetScrollY(begin);
}

// --- Heights

float TableView::AskHeight(int row) {
    return source_->GetHeightForRowInTableView(*this, row) + spacing;
}

void TableView::Measure(int row, float distance) {
    if (isMeasuring_ || measured_ == rows_.Count()) return;
    const Asking asking(isAsking_), measuring(isMeasuring_);
    while (source_ && measured_ < rows_.Count() && (measured_ <= row || rows_.Begin(measured_) < distance)) {
        const float height = AskHeight(measured_);
        rows_.SetSize(measured_++, height);
    }
    if (scroll_ && scroll_->content) scroll_->content->SetSize(1, ContentHeight());
}

// Whoever has gone to the end stays there, wherever it turns out to be.
void TableView::MeasureView() {
    if (measured_ == rows_.Count()) return;
    const float hidden = ScrollableHeight(), beyond = ScrollY() - hidden;
    if (hidden == 0 || beyond < -1) return Measure(-1, ScrollY() + scroll_->View()->Size().y);
    Measure(rows_.Count() - 1);
    if (scroll_ && scroll_->content) scroll_->SetContentOffset(1, ScrollableHeight() + beyond);
}

void TableView::RowHeightChanged(int row) {
    if (!source_ || row < 0 || row >= measured_) return;
    rows_.SetSize(row, AskHeight(row));
    if (!scroll_ || !scroll_->content) return;
    scroll_->content->SetSize(1, ContentHeight());
    for (const Shown& shown : shown_) {
        if (shown.cell && shown.row >= row) Place(*shown.cell, shown.row);
    }
    isPending_ = true;
}

TableViewCell* TableView::GetCellAtRow(int row) const {
    for (const Shown& shown : shown_) {
        if (shown.row == row) return shown.cell.Get();
    }
    return nullptr;
}

TableViewCell* TableView::GetReusableCell(std::string_view identifier) {
    for (size_t i = 0; i < free_.size(); ++i) {
        TableViewCell* cell = free_[i].Get();
        if (!cell || cell->ReuseIdentifier() != identifier) continue;
        free_.erase(free_.begin() + static_cast<std::ptrdiff_t>(i));
        cell->Owner()->SetActive(true);
        return cell;
    }
    return nullptr;
}

float TableView::ScrollY() const {
    return scroll_ && scroll_->content ? scroll_->ContentOffset(1) : 0;
}

float TableView::ScrollableHeight() const {
    return scroll_ ? std::max(0.0f, ContentHeight() - scroll_->View()->Size().y) : 0;
}

void TableView::SetScrollY(float y) {
    if (std::isnan(y)) return;
    if (!IsCreated()) begin_ = std::max(y, 0.0f);
    if (!scroll_ || !scroll_->content) return;
    Measure(-1, y + scroll_->View()->Size().y);
    if (!scroll_ || !scroll_->content) return;
    scroll_->StopMovement();
    scroll_->SetContentOffset(1, std::clamp(y, 0.0f, ScrollableHeight()));
}

void TableView::ScrollToBottom() {
    if (!IsCreated()) begin_ = std::numeric_limits<float>::infinity();
    if (!scroll_) return;
    Measure(rows_.Count() - 1);
    SetScrollY(ScrollableHeight());
}

float TableView::GetScrollYForRow(int row, bool above) {
    if (rows_.Count() == 0) return 0;
    row = std::clamp(row, 0, rows_.Count() - 1);
    Measure(row);
    return above ? rows_.Begin(row) : BottomOf(row);
}

float TableView::GetVerticalNormalizedPositionForRow(int row, bool above) {
    const float y = GetScrollYForRow(row, above);
    if (scroll_) Measure(-1, y + scroll_->View()->Size().y);
    const float hidden = ScrollableHeight();
    return hidden > 0 ? 1 - Clamp01(y / hidden) : 1;
}

void TableView::LateUpdate() {
    if (isReloading_) ReloadData();
    if (!source_ || !scroll_ || !scroll_->content) return;
    MeasureView();
    if (!scroll_ || !scroll_->content) return;
    const float top = ScrollY();
    const int first = rows_.At(top),
              last = rows_.Count() == 0 ? -1 : rows_.At(top + scroll_->View()->Size().y - 0.01f);
    if (first == first_ && last == last_ && !isPending_) return;
    first_ = first;
    last_ = last;
    std::erase_if(shown_, [&](const Shown& shown) {
        if (shown.cell && shown.row >= first && shown.row <= last) return false;
        GiveBack(shown.cell.Get());
        return true;
    });
    AddRows(first, last);
    if (!scroll_) return;
    PutFreeCellsAway();
    if (isPending_ || isLoaded_ || isReloading_) return;
    isLoaded_ = true;
    onLoadedFinished();
}

bool TableView::IsShown(int row) const {
    return std::any_of(shown_.begin(), shown_.end(), [row](const Shown& shown) { return shown.row == row; });
}

void TableView::AddRows(int first, int last) {
    const double begin = Time::RealNow();
    const Asking asking(isAsking_);
    isPending_ = false;
    for (int row = first; row <= last && source_; ++row) {
        if (IsShown(row)) continue;
        if (shown_.size() >= mostShown) return;
        if (Time::RealNow() - begin >= addingSeconds) {
            isPending_ = true;
            return;
        }
        TableViewCell* cell = source_->GetCellForRowInTableView(*this, row);
        if (!scroll_ || !scroll_->content) return;  // the source has ended the list
        if (isReloading_) return GiveBack(cell);    // or changed its mind
        shown_.push_back({row, cell});
        if (cell) Place(*cell, row);
    }
}

void TableView::Place(TableViewCell& cell, int row) {
    if (cell.Owner()->Parent() != scroll_->content->Owner())
        cell.Owner()->SetParent(scroll_->content->Owner(), false);
    if (RectTransform* rect = RectOf(cell.Owner())) {
        rect->SetInsetAndSize(1, rows_.Begin(row), BottomOf(row) - rows_.Begin(row));
    }
}

void TableView::GiveBack(TableViewCell* cell) {
    if (!cell) return;
    if (cell->ReuseIdentifier().empty()) return cell->Owner()->Destroy();
    free_.push_back(cell);
}

// Only now, since most of those that leave come back at once for another row.
void TableView::PutFreeCellsAway() {
    std::erase_if(free_, [](const Ref<TableViewCell>& cell) { return !cell; });
    for (const Ref<TableViewCell>& cell : free_) cell->Owner()->SetActive(false);
}

}  // namespace engine
