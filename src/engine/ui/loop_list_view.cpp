/*
 * Shows the part of a list that is in view. LateUpdate first applies a change that had to wait;
 * ShowItems then gives up items outside the view and asks the provider, through Add, for those
 * still lacking; Snap or a clamp corrects the offset last. Sizes begin as a guess from the first
 * template and are put right as items arrive, so offsets depend on what has been shown. Provider
 * and listeners may call back in or end the list, hence isShowing_, later_ and the repeated
 * IsUsable. TreeItemCounts stands apart and turns a line number into an item and child.
 */
#include "engine/ui/loop_list_view.h"

#include <cmath>

#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"

namespace engine {

namespace {

constexpr float snapSpeed = 300;  // units a second below which a released list comes to rest
constexpr float snapRate = 12;    // share of the way to the resting place made in a second, as an exponent

}  // namespace

void LoopListView::ItemTemplate::Describe(TypeBuilder<ItemTemplate>& type) {
    type.Name("LoopListView.ItemTemplate").Fields<&ItemTemplate::item, &ItemTemplate::padding>();
}

void LoopListView::Describe(TypeBuilder<LoopListView>& type) {
    type.Fields<&LoopListView::templates, &LoopListView::snaps>();
}

void LoopListView::Created() {
    scroll_ = Owner()->GetComponent<ScrollRect>();
    if (!IsUsable()) return LogError("{0} needs a ScrollRect with a content on its object", DisplayText());
    axis_ = scroll_->vertical ? 1 : 0;
    scroll_->PinContent(axis_);
    for (const ItemTemplate& entry : templates) {
        if (entry.item) entry.item->SetActive(false);
    }
    if (!provider_) return;
    // SetItemCount, called by Init, drops target_, so one set before creation is kept aside and
    // put back. The provider is copied because Init moves its argument into that same member.
    const std::optional<int> target = target_;
    Init(count_, Provider(provider_));
    MoveToItem(beginItem_, beginOffset_);
    if (!target) return;
    SetSnapTarget(*target);
    FinishSnapAtOnce();
}

void LoopListView::Init(int count, Provider provider) {
    provider_ = std::move(provider);
    if (!IsCreated()) count_ = count;
    if (!IsUsable()) return;
    // An item in the middle may need an offset outside the content: the first one, 100 long in a
    // view of 500, rests at -200. A list without a count has negative offsets too.
    if (count < 0 || snaps) scroll_->movementType = ScrollRect::MovementType::Unrestricted;
    SetItemCount(count);
}

void LoopListView::SetItemCount(int count, bool resetPosition) {
    if (!IsCreated()) count_ = count;
    if (!IsUsable()) return;
    // A call from inside ShowItems must not change the lists it is walking. The last count wins,
    // but a reset once asked for stays asked for.
    if (isShowing_) {
        later_ = {count, resetPosition || (later_ && later_->resetPosition)};
        return;
    }
    count_ = std::max(count, -1);
    lowEnd_ = std::numeric_limits<int>::min();
    highEnd_ = std::numeric_limits<int>::max();
    const Ref<SceneObject> first = templates.empty() ? nullptr : templates.front().item;
    const RectTransform* pattern = RectOf(first.Get());
    // An item the provider hasn't given yet counts with the size of the first template.
    items_.SetCount(count_, pattern ? pattern->Size()[axis_] + templates.front().padding : 0);
    scroll_->content->SetSize(axis_, items_.Total());
    if (resetPosition) {
        scroll_->StopMovement();
        nearest_.reset();  // whoever listens hears of the new one, also at the same place
        target_.reset();
        hasSnapped_ = false;
        RecycleAll();
        // RecycleAll calls listeners, and one of them may have ended the list.
        if (!IsUsable()) return;
        SetOffset(0);
        if (snaps) ShowItems();  // the first one tells how large items are
        MoveToItem(0);
    } else {
        RefreshAllShownItems();
    }
}

const LoopListView::ItemTemplate* LoopListView::TemplateOf(std::string_view name) const {
    for (const ItemTemplate& entry : templates) {
        if (entry.item && entry.item->name == name) return &entry;
    }
    return nullptr;
}

LoopListItem* LoopListView::NewItem(std::string_view templateName) {
    // A reused item keeps whatever the provider last put into it, so the provider has to fill it
    // anew.
    for (size_t i = 0; i < free_.size(); ++i) {
        LoopListItem* item = free_[i].Get();
        if (!item || item->templateName_ != templateName) continue;
        free_.erase(free_.begin() + static_cast<std::ptrdiff_t>(i));
        item->Owner()->SetActive(true);
        return item;
    }
    const ItemTemplate* entry = TemplateOf(templateName);
    if (!entry) {
        if (missing_ != templateName)
            LogError("{0} has no item template \"{1}\"", DisplayText(), templateName);
        missing_ = templateName;
        return nullptr;
    }
    SceneObject* object = Instantiate(*entry->item, scroll_->content->Owner());
    object->SetActive(true);
    auto* item = object->GetComponent<LoopListItem>();
    if (!item) item = object->AddComponent<LoopListItem>();
    item->templateName_ = templateName;
    return item;
}

// --- Places

float LoopListView::BeginOf(int index) const {
    return count_ < 0 ? pitch_ * static_cast<float>(index) : items_.Begin(index);
}

float LoopListView::SizeOf(int index) const {
    return count_ < 0 ? pitch_ : index >= 0 && index < count_ ? items_.Size(index) : 0;
}

// Without a count, floor is needed for negative distances: -10 at a pitch of 50 is item -1, where
// a plain cast would give 0. Until a first item has set the pitch, the answer is 0. If the
// provider has nothing at -1 and 0, lowEnd_ is 0 and highEnd_ -1; the max keeps the clamp's bounds
// in order.
int LoopListView::ItemAt(float distance) const {
    if (count_ >= 0) return items_.At(distance);
    if (pitch_ <= 0) return 0;
    return std::clamp(static_cast<int>(std::floor(distance / pitch_)), lowEnd_, std::max(lowEnd_, highEnd_));
}

// A list with a count stops where its last item meets the end of the view: with 10 items of 50 in
// a view of 200, item 8 begins at 400 but gets 300.
float LoopListView::OffsetOf(int index) const {
    if (snaps) return BeginOf(index) + (SizeOf(index) - ViewSize()) / 2;
    return count_ < 0 ? BeginOf(index)
                      : std::clamp(BeginOf(index), 0.0f, std::max(0.0f, items_.Total() - ViewSize()));
}

void LoopListView::MoveToItem(int index, float offset) {
    if (!IsCreated()) {
        beginItem_ = index;
        beginOffset_ = offset;
    }
    if (!provider_ || !IsUsable()) return;
    scroll_->StopMovement();
    SetOffset(OffsetOf(index) + offset);
    ShowItems();
}

// --- Items

LoopListItem* LoopListView::ShownItem(int position) const {
    return position >= 0 && position < ShownItemCount() ? shown_[static_cast<size_t>(position)].Get()
                                                        : nullptr;
}

LoopListItem* LoopListView::ShownItemOf(int index) const {
    for (const Ref<LoopListItem>& item : shown_) {
        if (item && item->index_ == index) return item.Get();
    }
    return nullptr;
}

// Items are recycled before new ones are asked for, so that NewItem can hand them out again in the
// same pass. The flag is cleared by a destructor because the function may be left early.
void LoopListView::ShowItems() {
    if (isShowing_) return;
    if (count_ == 0) return RecycleAll();
    struct Showing {
        explicit Showing(bool& flag) : isShowing(flag) { isShowing = true; }
        ~Showing() { isShowing = false; }
        bool& isShowing;
    } showing(isShowing_);
    const int first = ItemAt(Offset());
    const int last = LastInView();
    // Going backwards, an erase shifts only entries already looked at. Items whose object is gone
    // are dropped here too.
    for (size_t i = shown_.size(); i-- > 0;) {
        LoopListItem* item = shown_[i].Get();
        if (item && item->index_ >= first && item->index_ <= last) continue;
        shown_.erase(shown_.begin() + static_cast<std::ptrdiff_t>(i));
        Recycle(item);
    }
    // Items may turn out smaller than was thought, so the end is looked for anew after each.
    for (int i = first; IsUsable() && i <= LastInView(); ++i) {
        if (!ShownItemOf(i) && !Add(i)) break;
    }
    // The sort reads through each reference, so empty ones must go first.
    std::erase_if(shown_, [](const auto& item) { return !item; });
    std::sort(shown_.begin(), shown_.end(),
              [](const auto& a, const auto& b) { return a->index_ < b->index_; });
    std::erase_if(free_, [](const auto& item) { return !item; });
    // Only what is still free after the asking is switched off; an item reused in this pass stays
    // on throughout.
    for (const auto& item : free_) item->Owner()->SetActive(false);
}

// False where the list ends.
bool LoopListView::Add(int index) {
    const Ref<LoopListItem> item = provider_(*this, index);
    if (!IsUsable()) return false;  // the provider has ended the list
    if (!item) {
        // The end is put beside the index that got nothing: null at 5 sets highEnd_ to 4, null at
        // -3 sets lowEnd_ to -2. ItemAt then keeps to these ends.
        if (count_ < 0) (index < 0 ? lowEnd_ : highEnd_) = index < 0 ? index + 1 : index - 1;
        return count_ < 0 && index < 0;  // what follows a negative end is still wanted
    }
    item->index_ = index;
    const ItemTemplate* entry = TemplateOf(item->templateName_);
    const float size = RectOf(item->Owner())->Size()[axis_] + (entry ? entry->padding : 0);
    if (count_ < 0) {
        // At least one unit, since ItemAt divides by the pitch.
        pitch_ = std::max(size, 1.0f);
    } else if (items_.Size(index) != size) {
        // An item that begins before the view moves the offset by its change. At offset 320, item
        // 3 begins at 300 and grows from 100 to 140: the offset becomes 360, and item 4, now at
        // 440 instead of 400, stays 80 into the view. The offset is read before the content is
        // resized and written after, so the resizing itself can't shift it.
        const float before = Offset(), change = size - items_.Size(index);
        const bool isAbove = items_.Begin(index) < before && index > 0;
        items_.SetSize(index, size);
        scroll_->content->SetSize(axis_, items_.Total());
        SetOffset(isAbove ? before + change : before);  // what is in view stays where it is
        for (const auto& shown : shown_) {
            if (shown) Place(*shown);
        }
    }
    shown_.push_back(item);
    Place(*item);
    return true;
}

void LoopListView::Place(LoopListItem& item) {
    RectTransform* rect = RectOf(item.Owner());
    rect->SetInsetAndSize(axis_, BeginOf(item.index_), rect->Size()[axis_]);
}

void LoopListView::Recycle(LoopListItem* item) {
    if (!item) return;
    free_.push_back(item);
    onItemRecycled(*this, *item);
}

void LoopListView::RecycleAll() {
    // The list is emptied before listeners run, so they find nothing shown and can't disturb the
    // loop.
    const std::vector<Ref<LoopListItem>> all = std::move(shown_);
    shown_.clear();
    for (const auto& item : all) Recycle(item.Get());
}

void LoopListView::RefreshAllShownItems() {
    if (!provider_) return;
    if (isShowing_) {
        // A change already waiting asks for all items anew anyway, so it is left as it is.
        if (!later_) later_ = {count_, false};
        return;
    }
    RecycleAll();
    ShowItems();
}

void LoopListView::LateUpdate() {
    if (!provider_ || !IsUsable()) return;
    // later_ is emptied before the change is applied, so that a request the provider makes
    // meanwhile waits for the next frame and isn't lost.
    if (const auto later = std::exchange(later_, std::nullopt))
        SetItemCount(later->count, later->resetPosition);
    ShowItems();
    if (!IsUsable()) return;
    if (snaps) return Snap();
    if (count_ >= 0 || scroll_->IsDragging() || shown_.empty()) return;
    // The scroll view doesn't know where a list without a count has turned out to end.
    float offset = Offset();
    if (highEnd_ != std::numeric_limits<int>::max())
        offset = std::min(offset, BeginOf(highEnd_ + 1) - ViewSize());
    // The low end is applied last and wins when the items are shorter than the view, which then
    // starts with the first of them.
    if (lowEnd_ != std::numeric_limits<int>::min()) offset = std::max(offset, BeginOf(lowEnd_));
    if (offset != Offset()) SetOffset(offset);
}

// --- Coming to rest

void LoopListView::UpdateSnapData() {
    if (!IsUsable()) return;
    const float middle = Offset() + ViewSize() / 2;
    for (const auto& item : shown_) {
        if (item) item->snapDistance_ = BeginOf(item->index_) + SizeOf(item->index_) / 2 - middle;
    }
}

// Follows the nearest item, lets go while the user drags, and otherwise draws the goal to the
// middle. A target set by SetSnapTarget starts moving at once, whatever the speed; without one, a
// fast list glides on first.
void LoopListView::Snap() {
    UpdateSnapData();
    LoopListItem* nearest = nullptr;
    for (const auto& item : shown_) {
        if (item && (!nearest || std::fabs(item->snapDistance_) < std::fabs(nearest->snapDistance_)))
            nearest = item.Get();
    }
    if (!nearest) return;
    const int index = nearest->index_;
    const float distance = nearest->snapDistance_;
    if (nearest_ != index) {
        nearest_ = index;
        hasSnapped_ = false;
        onSnapNearestChanged(*this, *nearest);
        if (!IsUsable()) return;
    }
    if (scroll_->IsDragging()) {
        target_.reset();
        hasSnapped_ = false;
        return;
    }
    if (!target_ && hasSnapped_ && std::fabs(distance) < 0.5f) return;
    if (!target_ && std::fabs(scroll_->Velocity()[axis_]) > snapSpeed) return;  // it glides on first
    scroll_->StopMovement();
    const int goal = target_.value_or(index);
    const float way = OffsetOf(goal) - Offset();
    if (std::fabs(way) < 0.5f) return FinishSnap(goal);
    // The share depends on the frame time, so the pace is the same at any frame rate: a frame of
    // 1/60 second covers 1 - exp(-0.2), about 18% of the way left.
    SetOffset(Offset() + way * (1 - std::exp(-snapRate * Time::UnscaledDelta())));
}

void LoopListView::FinishSnapAtOnce() {
    if (!provider_ || !IsUsable()) return;
    const int goal = target_ ? *target_ : nearest_.value_or(0);
    // Showing the goal first gives FinishSnap its real size, from which it works out the offset
    // again.
    MoveToItem(goal);
    FinishSnap(goal);
}

void LoopListView::FinishSnap(int index) {
    if (!IsUsable()) return;
    SetOffset(OffsetOf(index));
    UpdateSnapData();
    // Dropped before the events, so a target that a listener sets is kept. If the goal has no
    // item, the target goes without any event.
    target_.reset();
    LoopListItem* item = ShownItemOf(index);
    if (!item) return;
    if (nearest_ != index) {
        nearest_ = index;
        onSnapNearestChanged(*this, *item);
    }
    hasSnapped_ = true;
    onSnapFinished(*this, *item);
}

// --- Trees

void TreeItemCounts::Clear() {
    items_.clear();
    ends_.clear();
    lineCount_ = 0;
}

void TreeItemCounts::Add(int childCount, bool expanded) {
    items_.push_back({std::max(childCount, 0), expanded});
    lineCount_ += items_.back().Lines();
}

void TreeItemCounts::Set(int item, const Item& changed) {
    if (item < 0 || item >= ItemCount()) return;
    Item& now = items_[static_cast<size_t>(item)];
    lineCount_ += changed.Lines() - now.Lines();
    now = changed;
    // Ends before the changed item still hold; its own and all later ones are cut off and added up
    // again when FindLine needs them.
    if (item < static_cast<int>(ends_.size())) ends_.resize(static_cast<size_t>(item));
}

void TreeItemCounts::SetChildCount(int item, int childCount) {
    Set(item, {std::max(childCount, 0), Get(item).isExpanded});
}

void TreeItemCounts::SetExpanded(int item, bool expanded) {
    Set(item, {Get(item).childCount, expanded});
}

void TreeItemCounts::Toggle(int item) {
    SetExpanded(item, !Get(item).isExpanded);
}

void TreeItemCounts::SetAllExpanded(bool expanded) {
    for (int item = 0; item < ItemCount(); ++item) SetExpanded(item, expanded);
}

std::optional<TreeItemCounts::Line> TreeItemCounts::FindLine(int line) const {
    if (line < 0 || line >= lineCount_) return {};
    while (ends_.empty() || ends_.back() <= line)
        ends_.push_back((ends_.empty() ? 0 : ends_.back()) + items_[ends_.size()].Lines());
    const auto item = static_cast<size_t>(std::upper_bound(ends_.begin(), ends_.end(), line) - ends_.begin());
    const int64_t begin = ends_[item] - items_[item].Lines();
    return Line{static_cast<int>(item), static_cast<int>(line - begin - 1), items_[item].isExpanded};
}

}  // namespace engine
