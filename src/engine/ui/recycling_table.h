#pragma once
// What lists of rows and lists of columns have in common: any number of lines of any size in the content of a scroll view,
// with cells for those in view only. A table says how many lines there are, how large each is and which cell shows it; it
// takes a cell that has become free (GetReusableCell) or makes one. Whoever answers for it may be wrong, fail, ask for a
// refill or end the list.
//
// Sizes are asked for as they are needed: all of a short list at once, of a long one those up to the far edge of the view.
// The lines beyond count as large as the average until then, so the content may grow or shrink there.
//
// It stands on the object of a ScrollRect, whose content it fills from the top or from the left.

#include <map>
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

class RecyclingTable : public Component {
    TARN_TYPE(RecyclingTable, Component, "RecyclingTable")
  public:
    static constexpr bool lateUpdateLast = true;  // after the scroll view has moved its content

    void ReloadData();  // asks for everything anew; with the next frame while somebody is being asked
    ScrollRect* GetScrollRect() const { return scroll_.Get(); }

    void Created() override;
    void LateUpdate() override;

  protected:
    struct Gaps {
        float before = 0, between = 0, after = 0;  // the first line, two lines, the last one
    };

    // Axis 0: columns. Cells are added until that much of a frame is used.
    RecyclingTable(int axis, double addingSeconds) : axis_(axis), addingSeconds_(addingSeconds) {}

    virtual bool IsUsable() const { return scroll_ && scroll_->content; }  // not once a call has ended it
    virtual int AskCount() = 0;
    virtual float AskSize(int line) = 0;
    virtual TableViewCell* AskCell(int line) = 0;
    virtual Gaps AskGaps() const = 0;
    virtual void Reloaded() = 0;                            // all is known and nothing shown
    virtual void Place(TableViewCell& cell, int line) = 0;  // in the content
    virtual void PutAway(TableViewCell& cell) = 0;          // until it is reused
    virtual void TakeOut(TableViewCell& cell) = 0;
    virtual void VisibilityChanged(int line, bool isVisible) {}
    virtual void Filled(bool isComplete) = 0;  // or for as far as the frame allowed

    void ReloadLater() { isReloading_ = true; }
    void FillView();
    void SizeChanged(int line);  // asks for it again

    int Count() const { return lines_.Count(); }
    int FirstInView() const { return first_; }
    int LastInView() const { return last_; }
    TableViewCell* CellAt(int line) const;  // null while it isn't in view
    TableViewCell* CellBefore(int line) const;
    TableViewCell* GetFreeCell(std::string_view identifier);  // the one that has waited longest

    // Has the sizes up to that line, or to that distance.
    void Measure(int line, float distance = 0);
    const Gaps& GetGaps() const { return gaps_; }
    float BeginOf(int line) const { return lines_.Begin(line); }
    float EndOf(int line) const { return lines_.End(line) - gaps_.between; }
    float ViewSize() const { return scroll_->View()->Size()[axis_]; }
    float HiddenSize() const;  // how far it can be scrolled
    float Offset() const;
    void SetOffset(float offset);

  private:
    using Shown = std::map<int, Ref<TableViewCell>>;
    int AskForCount();
    float AskForSize(int line);  // with the gap after it
    float ContentSize() const;
    void MeasureView();
    void FindInView();
    void HideAllBut(int first, int last);
    void Hide(Shown::iterator shown);
    void AddCells();
    bool AddCell(int line);  // false: no more now
    void GiveBack(TableViewCell* cell);
    void PutFreeCellsAway();

    const int axis_;
    const double addingSeconds_;
    Ref<ScrollRect> scroll_;
    Gaps gaps_;
    RowSpans lines_;    // with the gap after each
    int measured_ = 0;  // lines whose sizes were asked for
    Shown shown_;
    std::vector<Ref<TableViewCell>> free_;  // oldest first
    int first_ = 0, last_ = -1;             // the lines that were last found in view
    double addingEnd_ = 0;
    bool isReloading_ = false, isPending_ = false, isAsking_ = false, isMeasuring_ = false;
    bool toldOfCount_ = false;
};

}  // namespace engine
