/*
 * Sizes and positions nested rectangles from what their components report, and redoes that work
 * only for trees in which something was marked. Setters, enabling and size changes put the topmost
 * rectangle concerned into one shared list, which RebuildLayouts empties with a measuring and a
 * placing walk for each axis. Measuring leaves the totals of a group in min_, preferred_ and
 * flexible_, and placing reads them, so placing an axis relies on its measuring having run first.
 * Placing sets sizes, which may call back into groups and fitters; the isBeingSized flag and a
 * fixed number of passes keep that from going round forever.
 */
#include "engine/ui/layout.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// Roots waiting for RebuildLayouts, each held once. An entry may be null by the time its turn
// comes, so it is tested before use.
std::vector<Ref<RectTransform>> marked;

template <class T, class F>
void ForEachActive(const SceneObject& object, F&& call) {
    // Goes by index and asks for the size each time, since a call may change the list of
    // components.
    for (size_t i = 0; i < object.Components().size(); ++i) {
        Component* component = object.Components()[i];
        if (!component->IsActiveAndEnabled()) continue;
        if (T* found = As<T>(component)) call(*found);
    }
}

// Children go first because a group's MeasureLayout reads the wishes of its children, which for
// nested groups are the totals just computed.
void Measure(const SceneObject& object, int axis) {
    if (!object.IsActiveInHierarchy() || object.IsGoing()) return;
    for (const SceneObject* child : object.Children()) Measure(*child, axis);
    ForEachActive<LayoutSource>(object, [&](LayoutSource& source) { source.MeasureLayout(axis); });
}

void Place(const SceneObject& object, int axis) {
    if (!object.IsActiveInHierarchy() || object.IsGoing()) return;
    // The object's own size comes before those of its children.
    ForEachActive<ContentSizeFitter>(object, [&](ContentSizeFitter& fitter) { fitter.PlaceLayout(axis); });
    // Groups size the direct children here, before the walk enters them, so that each child
    // divides a size that is already settled.
    ForEachActive<LayoutGroup>(object, [&](LayoutGroup& group) { group.PlaceLayout(axis); });
    for (size_t i = 0; i < object.Children().size(); ++i) Place(*object.Children()[i], axis);
}

// What the sources of an object say together about one of its sizes.
class Wish {
  public:
    // A higher priority replaces what was heard, an equal one keeps the larger size, a lower one
    // is ignored. Hearing 50 at priority 0, then 30 and 40 at priority 1, ends at 40. A negative
    // size leaves the priority alone too, so it can't silence weaker sources.
    void Hear(float size, int priority) {
        if (size < 0 || priority < priority_) return;
        size_ = priority > priority_ ? size : std::max(size_, size);
        priority_ = priority;
    }
    float Size() const { return std::max(size_, 0.0f); }

  private:
    float size_ = -1;
    int priority_ = std::numeric_limits<int>::min();
};

struct Wishes {
    float least, preferred, flexible;
};

// The three sizes are settled separately: an element that sets only its minimum still leaves the
// preferred size to a group on the same object.
Wishes WishesOf(const SceneObject& object, int axis) {
    Wish least, preferred, flexible;
    ForEachActive<LayoutSource>(object, [&](LayoutSource& source) {
        const int priority = source.LayoutPriority();
        least.Hear(source.MinSize(axis), priority);
        preferred.Hear(source.PreferredSize(axis), priority);
        flexible.Hear(source.FlexibleSize(axis), priority);
    });
    // Preferred never falls below least: 80 and 50 give 80 and 80. PlaceAlong needs this order to
    // blend between the two.
    return {least.Size(), std::max(least.Size(), preferred.Size()), flexible.Size()};
}

}  // namespace

// Only reads what the sources say at the moment; it measures nothing, so a group answers with its
// last measured totals.
float LayoutSizeOf(const SceneObject& object, int axis, LayoutWish wish) {
    const Wishes wishes = WishesOf(object, axis);
    return wish == LayoutWish::Min         ? wishes.least
           : wish == LayoutWish::Preferred ? wishes.preferred
                                           : wishes.flexible;
}

void MarkForLayout(RectTransform& rect) {
    // The topmost group above decides, since every size on the way up may change.
    const auto takesPart = [](const RectTransform& at) { return at.layout.groups + at.layout.fitters > 0; };
    // A rectangle without group or fitter still climbs, since its parent may lay it out. The climb
    // ends at the first ancestor that takes no part, and if none was found nothing is marked.
    RectTransform* topRect = takesPart(rect) ? &rect : nullptr;
    for (RectTransform* at = RectOf(rect.Owner()->Parent()); at && takesPart(*at);
         at = RectOf(at->Owner()->Parent()))
        topRect = at;
    if (!topRect) return;
    // Catches the frequent case of one tree marked many times in a row without searching the list.
    if (!marked.empty() && marked.back() == topRect) return;
    if (std::find(marked.begin(), marked.end(), topRect) == marked.end()) marked.push_back(topRect);
}

// Widths are finished before heights are measured because a height may depend on the width, as the
// number of rows in a grid does.
void RebuildLayoutNow(RectTransform& rect) {
    for (int axis = 0; axis < 2; ++axis) {
        Measure(*rect.Owner(), axis);
        Place(*rect.Owner(), axis);
    }
}

void RebuildLayouts() {
    // What a component changes when it hears of its new size gets a second look.
    for (int pass = 0; pass < 3 && !marked.empty(); ++pass) {
        // The list is taken over first, so marks made during this pass collect in the emptied list
        // for the next one.
        const std::vector<Ref<RectTransform>> now = std::move(marked);
        marked.clear();
        for (const Ref<RectTransform>& rect : now) {
            if (rect) RebuildLayoutNow(*rect);
        }
    }
    // Marks left after the third pass are dropped, so components that keep changing each other's
    // sizes can't carry the work on without end.
    marked.clear();
}

// --- LayoutElement

void LayoutElement::Describe(TypeBuilder<LayoutElement>& type) {
    type.Fields<&LayoutElement::min_, &LayoutElement::preferred_, &LayoutElement::flexible_,
                &LayoutElement::ignoreLayout_>(fieldReadOnly);
}

void LayoutElement::SetIgnoreLayout(bool ignore) {
    ignoreLayout_ = ignore;
    MarkForLayout(*RectOf(Owner()));
}

void LayoutElement::Set(float& field, float size) {
    if (field == size) return;
    field = size;
    MarkForLayout(*RectOf(Owner()));
}

// --- Groups

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) {
    type.Fields<&LayoutGroup::padding_, &LayoutGroup::childAlignment_>(fieldReadOnly);
}

void LayoutGroup::SetPadding(const Vec4& padding) {
    padding_ = padding;
    Changed();
}

void LayoutGroup::SetChildAlignment(TextAnchor alignment) {
    childAlignment_ = alignment;
    Changed();
}

// A group that is not active marks nothing; the new value is kept and counts once Enabled marks
// the rectangle.
void LayoutGroup::Changed() {
    if (IsActiveAndEnabled()) MarkForLayout(*rect_);
}

// Sizes set by the layout itself are passed over, otherwise every placing would mark the tree
// again.
void LayoutGroup::RectChanged() {
    if (!rect_->layout.isBeingSized) Changed();
}

void LayoutGroup::SizeChild(RectTransform& child, int axis, float inset, float size) {
    child.layout.isBeingSized = true;
    child.SetInsetAndSize(axis, inset, size);
    child.layout.isBeingSized = false;
}

void LayoutGroup::Enabled() {
    // Counted before marking, because MarkForLayout looks only at rectangles with a count above
    // zero.
    ++rect_->layout.groups;
    // Shown again, it settles at once: whoever shows it may read sizes right away.
    if (wasPlaced_) RebuildLayoutNow(*rect_);
    wasPlaced_ = true;
    MarkForLayout(*rect_);
}

void LayoutGroup::Disabled() {
    // Marked while still counted: the other way round, a lone group with nothing above it would
    // leave nothing marked.
    MarkForLayout(*rect_);
    --rect_->layout.groups;
}

// Refills placed_ and returns it, so the result changes with the next call. A disabled
// LayoutElement can't keep its object out.
const std::vector<RectTransform*>& LayoutGroup::FindChildren() {
    placed_.clear();
    for (const SceneObject* child : Owner()->Children()) {
        RectTransform* rect = RectOf(child);
        if (!rect || !child->IsActiveInHierarchy() || child->IsGoing()) continue;
        const auto* element = child->GetComponent<LayoutElement>();
        if (!element || !element->IsEnabled() || !element->IgnoresLayout()) placed_.push_back(rect);
    }
    return placed_;
}

void LineLayoutGroup::Describe(TypeBuilder<LineLayoutGroup>& type) {
    type.Fields<&LineLayoutGroup::spacing_>(fieldReadOnly)
        .Fields<&LineLayoutGroup::controlChildWidth, &LineLayoutGroup::controlChildHeight,
                &LineLayoutGroup::forceExpandWidth, &LineLayoutGroup::forceExpandHeight>();
}

void LineLayoutGroup::SetSpacing(float spacing) {
    spacing_ = spacing;
    Changed();
}

void LineLayoutGroup::MeasureLayout(int axis) {
    float least = 0, preferred = 0, flexible = 0;
    for (const RectTransform* child : FindChildren()) {
        const float size = child->Size()[axis];
        // A child whose size is not controlled counts with its present size as both least and
        // preferred.
        Wishes wishes = Controls(axis) ? WishesOf(*child->Owner(), axis) : Wishes{size, size, 0};
        if (Expands(axis)) wishes.flexible = std::max(wishes.flexible, 1.0f);
        // Along the line sizes add up; across it the largest child decides.
        if (axis == along_) {
            least += wishes.least + spacing_;
            preferred += wishes.preferred + spacing_;
            flexible += wishes.flexible;
        } else {
            least = std::max(least, wishes.least);
            preferred = std::max(preferred, wishes.preferred);
            flexible = std::max(flexible, wishes.flexible);
        }
    }
    // Each child added one spacing, which is one too many. Three children of 50 with spacing 10
    // sum to 180 and need 170; without children there is nothing to take back.
    const float beyond = axis == along_ && !placed_.empty() ? spacing_ : 0;
    min_[axis] = least - beyond + PaddingAlong(axis);
    preferred_[axis] = std::max(min_[axis], preferred - beyond + PaddingAlong(axis));
    flexible_[axis] = flexible;
}

void LineLayoutGroup::PlaceLayout(int axis) {
    FindChildren();
    if (axis == along_) {
        PlaceAlong(axis);
    } else {
        PlaceAcross(axis);
    }
}

void LineLayoutGroup::PlaceAcross(int axis) {
    const float room = rect_->Size()[axis] - PaddingAlong(axis);
    for (size_t i = 0; i < placed_.size();
         ++i) {  // what hears of its new size may have the group placed anew
        RectTransform* child = placed_[i];
        float size = child->Size()[axis];
        if (Controls(axis)) {
            const Wishes wishes = WishesOf(*child->Owner(), axis);
            const float most = Expands(axis) || wishes.flexible > 0 ? room : wishes.preferred;
            // With room 200, least 50 and preferred 120 the child gets 120, or 200 if it
            // stretches. With room 30 it keeps 50 and runs over; the inner max is needed there, as
            // clamp requires its upper bound not to lie below the lower.
            size = std::clamp(room, wishes.least, std::max(wishes.least, most));
        }
        SizeChild(*child, axis, PaddingBefore(axis) + (room - size) * AlignmentOf(ChildAlignment(), axis),
                  size);
    }
}

void LineLayoutGroup::PlaceAlong(int axis) {
    const float room = rect_->Size()[axis];
    // Room and preferred size both include the padding, so the difference is truly free.
    const float left = room - preferred_[axis];
    float at = PaddingBefore(axis);
    float share = 0;  // of the room that is left, for each unit of flexibility
    if (left > 0) {
        if (flexible_[axis] > 0) {
            // With 200 left and children of flexibility 1 and 3, a unit is worth 50 and they grow
            // by 50 and 150. Nothing then remains to align as a whole.
            share = left / flexible_[axis];
        } else {
            at += left * AlignmentOf(ChildAlignment(), axis);
        }
    }
    const float span = preferred_[axis] - min_[axis];
    // How far children get from least to preferred when room is short. For a least total of 100, a
    // preferred of 300 and room 200 it is 0.5, so a child wishing 40 to 120 gets 80. Below the
    // least total it stays 0 and the children run over.
    const float toPreferred = span > 0 ? Clamp01((room - min_[axis]) / span) : 0;
    for (size_t i = 0; i < placed_.size();
         ++i) {  // what hears of its new size may have the group placed anew
        RectTransform* child = placed_[i];
        float size = child->Size()[axis], slot = size;
        const Wishes wishes = Controls(axis) ? WishesOf(*child->Owner(), axis) : Wishes{size, size, 0};
        // Must follow the same rule as MeasureLayout, or the shares would not add up to the room
        // that is left.
        const float flexible = std::max(wishes.flexible, Expands(axis) ? 1.0f : 0.0f);
        if (Controls(axis)) {
            size = Lerp(wishes.least, wishes.preferred, toPreferred) + flexible * share;
            slot = size;
        } else {
            // A child that keeps its own size gets a wider slot instead and is aligned within it.
            slot += flexible * share;
        }
        SizeChild(*child, axis, at + (slot - size) * AlignmentOf(ChildAlignment(), axis), size);
        at += slot + spacing_;
    }
}

void GridLayoutGroup::Describe(TypeBuilder<GridLayoutGroup>& type) {
    type.Fields<&GridLayoutGroup::cellSize_, &GridLayoutGroup::spacing_, &GridLayoutGroup::columns_>(
        fieldReadOnly);
}

void GridLayoutGroup::SetCellSize(const Vec2& size) {
    cellSize_ = size;
    Changed();
}

void GridLayoutGroup::SetSpacing(const Vec2& spacing) {
    spacing_ = spacing;
    Changed();
}

void GridLayoutGroup::SetColumns(int columns) {
    columns_ = columns;
    Changed();
}

// The result is at least 1 unless a positive column count is set, which is returned as it is;
// callers divide by it. Cells of 100 with spacing 10 in a width of 320 give 330 / 110, so 3
// columns.
int GridLayoutGroup::ColumnsFor(float width) const {
    if (columns_ > 0) return columns_;
    const float step = cellSize_.x + spacing_.x;
    if (step <= 0) return 1;
    // A rectangle that fits exactly must not lose a column to rounding.
    return std::max(1, static_cast<int>(std::floor((width - PaddingAlong(0) + spacing_.x + 0.001f) / step)));
}

void GridLayoutGroup::MeasureLayout(int axis) {
    const int count = static_cast<int>(FindChildren().size());
    int cells = 1;
    if (axis == 0) {
        // Without a set number the wish is for a nearly square grid: 10 children ask for 4
        // columns.
        cells = columns_ > 0 ? columns_ : std::max(1, static_cast<int>(std::ceil(std::sqrt(count))));
    } else {
        // The width has been placed by now, so the rows follow from the real columns, rounded up:
        // 7 children in 3 columns need 3 rows.
        const int columns = ColumnsFor(rect_->Size().x);
        cells = (count + columns - 1) / columns;
    }
    const float size =
        PaddingAlong(axis) +
        std::max(0.0f, (cellSize_[axis] + spacing_[axis]) * static_cast<float>(cells) - spacing_[axis]);
    preferred_[axis] = size;
    // With free columns the grid can wrap down to a single one, so only one cell is its least
    // width.
    min_[axis] = axis == 0 && columns_ <= 0 ? PaddingAlong(0) + cellSize_.x : size;
}

void GridLayoutGroup::PlaceLayout(int axis) {
    const int count = static_cast<int>(FindChildren().size());
    const int columns = ColumnsFor(rect_->Size().x);
    // Only columns in use count for the alignment: two children in room for five are aligned as a
    // block of two.
    const int cells = axis == 0 ? std::min(columns, count) : (count + columns - 1) / columns;
    const float used = (cellSize_[axis] + spacing_[axis]) * static_cast<float>(cells) - spacing_[axis];
    const float start = PaddingBefore(axis) + (rect_->Size()[axis] - PaddingAlong(axis) - used) *
                                                  AlignmentOf(ChildAlignment(), axis);
    for (int i = 0; i < count; ++i) {
        // Child 7 in 3 columns lands in column 1 and row 2, both counted from 0.
        const int cell = axis == 0 ? i % columns : i / columns;
        // Sizing a child may have the group placed anew, which refills placed_, perhaps with fewer
        // children than were counted.
        if (static_cast<size_t>(i) >= placed_.size()) return;
        SizeChild(*placed_[static_cast<size_t>(i)], axis,
                  start + (cellSize_[axis] + spacing_[axis]) * static_cast<float>(cell), cellSize_[axis]);
    }
}

void ContentSizeFitter::Describe(TypeBuilder<ContentSizeFitter>& type) {
    type.Fields<&ContentSizeFitter::fitWidth, &ContentSizeFitter::fitHeight>();
}

void ContentSizeFitter::Enabled() {
    RectTransform* rect = RectOf(Owner());
    ++rect->layout.fitters;
    MarkForLayout(*rect);
}

void ContentSizeFitter::Disabled() {
    --RectOf(Owner())->layout.fitters;
}

void ContentSizeFitter::RectChanged() {
    RectTransform* rect = RectOf(Owner());
    if (!rect->layout.isBeingSized) MarkForLayout(*rect);
}

void ContentSizeFitter::PlaceLayout(int axis) {
    if (!(axis == 0 ? fitWidth : fitHeight)) return;
    RectTransform* rect = RectOf(Owner());
    // Reads the sources on this same object, which the measuring walk has just brought up to date.
    const float size = LayoutSizeOf(*Owner(), axis, LayoutWish::Preferred);
    // The former value is put back afterwards, since this may run inside a sizing by the group
    // above, which still needs the flag set.
    const bool isInner = rect->layout.isBeingSized;
    rect->layout.isBeingSized = true;
    rect->SetSize(axis, size);
    rect->layout.isBeingSized = isInner;
}

}  // namespace engine
