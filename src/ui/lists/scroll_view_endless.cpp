/*
 * Shows a long list with a fixed stock of items. Created finds out how many lines the view needs
 * and sets maxCount from it, so Init has to come after it. Init places the items for the first
 * entries and makes the content only as long as those lines. From then on each scroll event runs
 * WrapItems, which moves items to other entries, has the script refill them and lets the content
 * grow towards its full length. GridCells does the arithmetic of lines and places.
 */
#include "ui/lists/scroll_view_endless.h"

#include <cmath>

#include "engine/base/console.h"
#include "engine/script/binder.h"

using engine::RectTransform;
using engine::Ref;
using engine::Vec2;

void ScrollViewEndless::Describe(engine::TypeBuilder<ScrollViewEndless>& type) {
    using T = ScrollViewEndless;
    type.Fields<&T::rowSpacing, &T::columnSpacing, &T::itemWidth, &T::itemHeight, &T::constraints>();
}

// Built anew from the fields at each call, so a changed size or spacing counts from the next call
// on. A constraints below 1 is taken as 1, and a view with its vertical flag on counts as vertical
// even if it also scrolls sideways.
GridCells ScrollViewEndless::Cells() const {
    return {{itemWidth, itemHeight},
            {columnSpacing, rowSpacing},
            std::max(constraints, 1),
            mScroll && !mScroll->vertical};
}

void ScrollViewEndless::Created() {
    mTransRect = engine::RectOf(Owner());
    const engine::SceneObject* parent = Owner()->Parent();
    mScroll = parent ? parent->GetComponentInParent<engine::ScrollRect>(true) : nullptr;
    if (!mScroll || !mTransRect) {
        // Clearing mScroll also when only the rect is missing lets the other methods see that the
        // set-up failed.
        mScroll = nullptr;
        return engine::LogError("{0} must stand on the content of a ScrollRect", DisplayText());
    }
    if (!mScroll->content) mScroll->content = mTransRect;
    mScrollRect = mScroll->View();
    mScroll->onValueChanged.Add(this, &ScrollViewEndless::WrapItems);
    mTransRect->SetPivot({0, 1});
    const GridCells cells = Cells();
    // Measured once, for the size the view has now. With 6 lines and 3 items a line, maxCount is
    // 18.
    const int lines = cells.LinesInView(mScrollRect->Size()[cells.Axis()]);
    (cells.isHorizontal ? maxCol : maxRow) = lines;
    maxCount = cells.constraints * lines;
}

// Only places the items: refreshItem isn't called here, so the caller fills the first entries.
// Items beyond maxCount are held but not placed.
void ScrollViewEndless::Init(int itemCount, const std::vector<PoolInsRef*>& itemList) {
    if (!mScroll || !mTransRect) return;
    const GridCells cells = Cells();
    cells.Pin(*mScroll);
    realCount = static_cast<float>(std::max(itemCount, 0));
    childList.assign(itemList.begin(), itemList.end());
    itemOffset = static_cast<float>(cells.isHorizontal ? maxCol : maxRow) * cells.Pitch();
    maxContentSize = static_cast<float>(cells.LinesFor(itemCount)) * cells.Pitch();
    // Starts with the stock's own length. With 6 lines at a pitch of 110 that is 660, even if all
    // the entries need 3740; GrowContent adds the rest. A short list gets its full length at once.
    mTransRect->SetSize(cells.Axis(), std::min(maxContentSize, itemOffset));
    int number = 0;
    for (const PoolRef<PoolInsRef>& item : childList) {
        if (++number > maxCount) break;
        auto* rect = item ? engine::As<RectTransform>(item->Transform()) : nullptr;
        if (rect) cells.Put(*rect, Owner(), number);
    }
}

// Turns a place into a line and a column counted from 1, y running downwards as negative. With
// items 100 high and a spacing of 10, y = -50 gives (50 + 50) / 110 = 0.91, rounded up to row 1,
// and y = -160 gives 1.91, so row 2. The slack keeps a result of 1.001 from becoming 2. Steps of
// at least 1 avoid a division by zero, and the clamp keeps large places within int.
int ScrollViewEndless::GetRealPosition(const engine::Vec3& localPosition) const {
    const Vec2 step(std::max(itemWidth + columnSpacing, 1.0f), std::max(itemHeight + rowSpacing, 1.0f));
    static constexpr float most = 1e9f, slack = 0.01f;  // places aren't exact
    const auto number = [](float place) {
        return static_cast<int>(std::clamp(std::ceil(place - slack), -most, most));
    };
    return Cells().NumberAt(number((itemHeight / 2 - localPosition.y) / step.y),
                            number((localPosition.x + itemWidth / 2) / step.x));
}

void ScrollViewEndless::WrapItems(const Vec2&) {
    if (!mTransRect || !mScroll) return;
    const GridCells cells = Cells();
    std::vector<Ref<RectTransform>> children;  // the script may do anything with them
    for (const engine::SceneObject* child : Owner()->Children()) children.emplace_back(engine::RectOf(child));
    for (const Ref<RectTransform>& child : children) {
        if (!child || !mScroll) continue;
        const int now = GetRealPosition(engine::Vec3(child->AnchoredPosition(), 0));
        const int next = cells.NextNumber(now, cells.isHorizontal ? maxCol : maxRow,
                                          static_cast<int>(realCount), *mScroll);
        if (next == now) continue;
        // The item is moved before the script hears of it, so refreshItem finds it at its new
        // place.
        child->SetAnchoredPosition(cells.PlaceOf(next));
        if (next > now) GrowContent();
        CallGuarded([&] { refreshItem.Call(static_cast<engine::Transform*>(child.Get()), next); });
    }
}

// By a line when less than two are left beyond the view.
void ScrollViewEndless::GrowContent() {
    const GridCells cells = Cells();
    const int axis = cells.Axis();
    const float size = mTransRect->Size()[axis];
    const float left = size - mScroll->ContentOffset(axis) - mScrollRect->Size()[axis];
    // With a pitch of 110, a content of 660 in a view of 500 at offset 0 has 160 left; for items
    // of 100 that is less than 200, so it grows to 770. Start and full length are both whole
    // numbers of pitches, so the steps end at maxContentSize.
    if (left < 2 * cells.size[axis] && maxContentSize > size) mTransRect->SetSize(axis, size + cells.Pitch());
}

void BindScrollViewEndless(engine::script::Binder& binder) {
    using T = ScrollViewEndless;
    binder.Class<T>()
        .Methods<&T::Init, &T::GetRealPosition, &T::Resume, &T::RefreshData>()
        .Fields<&T::maxCount, &T::refreshItem>();
}
