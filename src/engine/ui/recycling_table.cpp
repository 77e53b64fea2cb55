/*
 * Fills a scroll view's content with reusable cells, asking a derived table for counts, sizes and
 * cells. ReloadData hides what is shown, measures the first lines and lets their average stand for
 * the rest. LateUpdate then makes up a postponed refill, measures up to the far edge of the view
 * and fills it, in that order, since the range in view follows from the sizes. Cells that leave
 * wait in free_ until GetFreeCell hands them out again. The asked code may call back, so isAsking_
 * postpones a nested refill, and IsUsable is tested again after such calls.
 */
#include "engine/ui/recycling_table.h"

#include <cmath>

#include "engine/base/console.h"
#include "engine/base/frame_budget.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr int mostLines = 100'000;  // the places of more can't be told apart
constexpr int mostInView = 1000;    // more lines in view have no size
constexpr int measuredAtOnce = 100;
constexpr float largestSize = 1e6f;
constexpr float inexact = 0.01f;

// Whoever has divided by zero gets no size.
float Finite(float size) {
    return std::isfinite(size) ? std::clamp(size, -largestSize, largestSize) : 0;
}

// Somebody is being asked, also when he throws.
struct Asking {
    explicit Asking(bool& flag) : isAsking(flag), before(std::exchange(flag, true)) {}
    // Puts back the former value instead of false, so an inner question doesn't end the outer one.
    ~Asking() { isAsking = before; }
    bool& isAsking;
    const bool before;
};

}  // namespace

void RecyclingTable::Created() {
    scroll_ = Owner()->GetComponent<ScrollRect>();
    if (!scroll_ || !scroll_->content) {
        LogError("{0} needs a ScrollRect with a content on its object", DisplayText());
        return;
    }
    scroll_->PinContent(axis_);
}

void RecyclingTable::ReloadData() {
    if (!IsUsable()) return;
    // Called from within a question, it only leaves a note for the next LateUpdate; otherwise it
    // clears an older note.
    isReloading_ = isAsking_;
    if (isAsking_) return;
    const Asking asking(isAsking_);
    const int count = AskForCount();
    while (!shown_.empty()) Hide(shown_.begin());
    if (!IsUsable()) return;
    const Gaps gaps = AskGaps();
    gaps_ = {Finite(gaps.before), Finite(gaps.between), Finite(gaps.after)};
    const int first = std::min(count, measuredAtOnce);
    // Going through zero drops the old sizes, since SetCount lets rows that stay keep theirs.
    lines_.SetCount(0, 0);
    lines_.SetCount(first, 0);
    measured_ = 0;
    Measure(first - 1);
    if (!IsUsable()) return;
    // If 100 lines take 4000 with their gaps, each of the others counts as 40 until it is
    // measured.
    lines_.SetCount(count, first == 0 ? 0 : lines_.Total() / static_cast<float>(first));
    scroll_->content->SetSize(axis_, ContentSize());
    // FillView must go to work even if the range in view comes out as before.
    isPending_ = true;
    Reloaded();
}

void RecyclingTable::LateUpdate() {
    if (isReloading_) ReloadData();
    if (IsUsable()) MeasureView();
    if (IsUsable()) FillView();
}

// --- Sizes

int RecyclingTable::AskForCount() {
    const int count = AskCount();
    if (count > mostLines && !std::exchange(toldOfCount_, true))
        LogError("{0} shows {1} rows or columns, not {2}", DisplayText(), mostLines, count);
    return std::clamp(count, 0, mostLines);
}

float RecyclingTable::AskForSize(int line) {
    float size = 0;
    CallGuarded([&] { size = AskSize(line); });
    return std::max(Finite(size), 0.0f) + gaps_.between;
}

float RecyclingTable::ContentSize() const {
    // Each stored size carries the gap after it, which EndOf takes off the last one: gaps of 10, 5
    // and 10 with three lines of 20 give 10 + 70 + 10 = 90.
    return gaps_.before + (Count() == 0 ? 0 : EndOf(Count() - 1)) + gaps_.after;
}

void RecyclingTable::Measure(int line, float distance) {
    if (isMeasuring_ || measured_ == Count()) return;
    const Asking asking(isAsking_), measuring(isMeasuring_);
    while (IsUsable() && measured_ < Count() && (measured_ <= line || lines_.Begin(measured_) < distance)) {
        const float size = AskForSize(measured_);
        lines_.SetSize(measured_++, size);
    }
    if (IsUsable()) scroll_->content->SetSize(axis_, ContentSize());
}

// Whoever has gone to the end stays there, wherever it turns out to be.
void RecyclingTable::MeasureView() {
    if (measured_ == Count()) return;
    const float hidden = HiddenSize(), beyond = Offset() - hidden;
    if (hidden == 0 || beyond < -1) return Measure(-1, Offset() + ViewSize());
    // At the end with 39500 hidden, beyond is 0; if measuring the rest makes that 41500, the
    // offset follows to 41500.
    Measure(Count() - 1);
    if (IsUsable()) scroll_->SetContentOffset(axis_, HiddenSize() + beyond);
}

void RecyclingTable::SizeChanged(int line) {
    if (!IsUsable() || line < 0 || line >= measured_) return;
    const Asking asking(isAsking_);
    const float size = AskForSize(line);
    if (!IsUsable()) return;
    lines_.SetSize(line, size);
    scroll_->content->SetSize(axis_, ContentSize());
    // Lines before this one keep their place. The asking is still on, so a ReloadData from Place
    // can't empty shown_ during the loop.
    for (const auto& [shown, cell] : shown_) {
        if (cell && shown >= line) Place(*cell, shown);
    }
    isPending_ = true;
}

float RecyclingTable::HiddenSize() const {
    return scroll_ ? std::max(0.0f, ContentSize() - ViewSize()) : 0;
}

float RecyclingTable::Offset() const {
    return scroll_ && scroll_->content ? scroll_->ContentOffset(axis_) : 0;
}

void RecyclingTable::SetOffset(float offset) {
    if (!scroll_ || !scroll_->content) return;
    scroll_->StopMovement();
    scroll_->SetContentOffset(axis_, offset);
}

// --- Cells

TableViewCell* RecyclingTable::CellAt(int line) const {
    const auto shown = shown_.find(line);
    return shown == shown_.end() ? nullptr : shown->second.Get();
}

TableViewCell* RecyclingTable::CellBefore(int line) const {
    for (auto shown = shown_.lower_bound(line); shown != shown_.begin();) {
        if (TableViewCell* cell = (--shown)->second.Get()) return cell;
    }
    return nullptr;
}

void RecyclingTable::FindInView() {
    const float begin = Offset() - gaps_.before, end = begin + ViewSize();
    // A column that only touches the view counts, since scripts go by the first one.
    const float edge = axis_ == 0 ? gaps_.between - inexact : 0;
    // Without a gap before them, columns of 100 with gaps of 10 have the first stride end at 110:
    // at offset 100, 109.99 still finds column 0, while offset 101 finds column 1.
    first_ = lines_.At(begin + edge);
    last_ = Count() == 0 ? -1 : std::min(lines_.At(end + edge - inexact), first_ + mostInView - 1);
}

void RecyclingTable::FillView() {
    const int first = first_, last = last_;
    FindInView();
    if (first == first_ && last == last_ && !isPending_) return;
    {
        const Asking asking(isAsking_);
        HideAllBut(first_, last_);
        AddCells();
    }
    if (!IsUsable()) return;
    PutFreeCellsAway();
    if (IsUsable()) Filled(!isPending_ && !isReloading_);
}

void RecyclingTable::HideAllBut(int first, int last) {
    while (!shown_.empty() && shown_.begin()->first < first) Hide(shown_.begin());
    while (!shown_.empty() && shown_.rbegin()->first > last) Hide(std::prev(shown_.end()));
}

void RecyclingTable::Hide(Shown::iterator shown) {
    const int line = shown->first;
    const Ref<TableViewCell> cell = shown->second;
    // Erased before anything is called, so CellAt no longer finds the line and the loops that hide
    // cells move on.
    shown_.erase(shown);
    GiveBack(cell.Get());
    VisibilityChanged(line, false);
}

// Those before what is shown come first, the nearest at once.
void RecyclingTable::AddCells() {
    isPending_ = false;
    addingEnd_ = SecondsInFrame() + addingSeconds_;
    // With 10 to 20 shown and 7 first in view, 9, 8 and 7 are added; if time runs out after 9, the
    // next call goes on with 8.
    const int next = shown_.empty() ? first_ : shown_.begin()->first;
    for (int line = next - 1; line >= first_; --line) {
        if (!AddCell(line)) return;
    }
    for (int line = next; line <= last_; ++line) {
        if (!CellAt(line) && !AddCell(line)) return;
    }
}

bool RecyclingTable::AddCell(int line) {
    if (SecondsInFrame() >= addingEnd_) {
        isPending_ = true;
        return false;
    }
    Ref<TableViewCell> cell;  // a script may destroy it at once
    CallGuarded([&] { cell = AskCell(line); });
    if (!IsUsable()) return false;  // somebody has ended the list
    if (isReloading_) {             // or changed his mind
        GiveBack(cell.Get());
        return false;
    }
    if (!cell) return true;
    shown_[line] = cell;
    SceneObject* content = scroll_->content->Owner();
    if (cell->Owner()->Parent() != content) cell->Owner()->SetParent(content, false);
    Place(*cell, line);
    VisibilityChanged(line, true);
    return IsUsable();
}

TableViewCell* RecyclingTable::GetFreeCell(std::string_view identifier) {
    for (size_t i = 0; i < free_.size(); ++i) {
        const Ref<TableViewCell> cell = free_[i];
        if (!cell || cell->ReuseIdentifier() != identifier) continue;
        // Leaves the list before TakeOut, so it can't be handed out twice. TakeOut may meet a cell
        // that was never put away, as those given back in this fill are reused before
        // PutFreeCellsAway.
        free_.erase(free_.begin() + static_cast<std::ptrdiff_t>(i));
        TakeOut(*cell);
        return cell.Get();
    }
    return nullptr;
}

void RecyclingTable::GiveBack(TableViewCell* cell) {
    if (!cell) return;
    if (cell->ReuseIdentifier().empty()) return cell->Owner()->Destroy();
    free_.push_back(cell);
}

// Only now, since most of those that leave come back at once for another line.
void RecyclingTable::PutFreeCellsAway() {
    std::erase_if(free_, [](const Ref<TableViewCell>& cell) { return !cell; });
    // A copy, since PutAway may cause a refill that changes free_. The cells stay in free_, so
    // PutAway is called again for those already away.
    const std::vector<Ref<TableViewCell>> waiting = free_;
    for (const Ref<TableViewCell>& cell : waiting) {
        if (cell) PutAway(*cell);
    }
}

}  // namespace engine
