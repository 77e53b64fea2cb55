/*
 * Shows a long grid with a fixed set of items that move on as it scrolls. SetGridLayout comes
 * first, since it works out how many items the script has to supply; InitView then places them and
 * sizes the content. From there each scroll event works out from an item's position which entry it
 * shows, moves it by whole blocks if it has left the view, and asks the script to fill it anew.
 * Vertical lists also report whether they are near the top, in the middle or near the bottom.
 */
#include "ui/lists/list_view.h"

#include <cmath>

#include "engine/base/console.h"
#include "engine/script/binder.h"

using engine::RectTransform;
using engine::Ref;
using engine::Vec2;

void ListView::Started() {
    // SetGridLayout may have found the parts already; a second search would add the scroll
    // listener twice.
    if (!scroll) FindParts();
}

void ListView::FindParts() {
    scroll = Owner()->GetComponent<engine::ScrollRect>();
    scrollRect = engine::RectOf(Owner());
    if (!scroll || !scrollRect)
        return engine::LogError("{0} needs a ScrollRect on its object", DisplayText());
    scroll->onValueChanged.Add(this, &ListView::ScrollValueChanged);
    contentRect = scroll->content;
    // A ScrollRect without a content gets the viewport's first child, written back so that both
    // work on the same object.
    if (!contentRect && scroll->viewport && !scroll->viewport->Owner()->Children().empty())
        contentRect = scroll->content = engine::RectOf(scroll->viewport->Owner()->Children().front());
    if (!contentRect) engine::LogError("{0} needs a content in its ScrollRect", DisplayText());
}

GridCells ListView::Cells() const {
    // Built from the current fields on each call, so a changed size or gap needs no further update
    // here. Without a ScrollRect it counts as vertical.
    return {{itemWidth, itemHeight}, {colSpacing, rowSpacing}, constraints, scroll && !scroll->vertical};
}

void ListView::SetGridLayout(int rowS, int colS, float w, float h, int unitCount,
                             const engine::script::Table& lua, const Function& luaFunc) {
    if (!scroll) FindParts();
    colSpacing = static_cast<float>(rowS);
    rowSpacing = static_cast<float>(colS);
    itemWidth = w;
    itemHeight = h;
    if (unitCount < 1 || unitCount > mostAcross)
        engine::LogError("{0} shows 1 to {1} items a line, not {2}", DisplayText(), mostAcross, unitCount);
    constraints = std::clamp(unitCount, 1, mostAcross);
    lTable = lua;
    refreshItem = luaFunc;
    // The layout is kept even so, but maxCount stays as it was.
    if (!scroll || !scrollRect) return;
    const GridCells cells = Cells();
    const int lines = cells.LinesInView(scrollRect->Size()[cells.Axis()]);
    (cells.isHorizontal ? maxCol : maxRow) = lines;
    // Items of 100 with gaps of 8 in a view of 500 give 5 lines and a spare one; with 3 a line
    // that makes 18. The view needs its final size by now.
    maxCount = constraints * lines;
}

void ListView::InitView(int itemCount, const Items& items) {
    // Set before Place, which derives the content's length from it.
    realCount = std::max(itemCount, 0);
    itemList.assign(items.begin(), items.end());
    Place();
}

void ListView::RefreshView() {
    maxContentSize = 0;
    realCount = 0;
    Place();
}

void ListView::Place() {
    if (!scroll || !contentRect) return;
    curIndex = 1;  // it begins at the top again
    const GridCells cells = Cells();
    const int lines = cells.isHorizontal ? maxCol : maxRow;
    cells.Pin(*scroll);
    maxContentSize = static_cast<float>(cells.LinesFor(realCount)) * cells.Pitch();
    // The content begins no longer than the lines of items there are, and GrowContent lengthens it
    // later. With 20 lines of 108 and 6 lines of items, it starts at 648 of 2160.
    contentRect->SetSize(cells.Axis(), std::min(maxContentSize, cells.Pitch() * static_cast<float>(lines)));
    int number = 0;
    for (const PoolRef<PoolInsRef>& item : itemList) {
        // An empty reference still uses up its number, so the items after it keep their entries.
        // Items beyond the block are left where they are.
        if (++number > lines * constraints) break;
        auto* rect = item ? engine::As<RectTransform>(item->Transform()) : nullptr;
        if (rect) cells.Put(*rect, contentRect->Owner(), number);
    }
}

// Reverses PlaceOf. A middle lies past its line's start but before its end, so rounding up gives
// the line: with a pitch of 52, 79 / 52 becomes 2.
int ListView::PositionAt(const Vec2& place) const {
    const auto lineAt = [](float at, float pitch) {
        return static_cast<int>(std::ceil(at / std::max(pitch, 1.0f)));
    };
    return Cells().NumberAt(lineAt(-place.y, itemHeight + rowSpacing),
                            lineAt(place.x, itemWidth + colSpacing));
}

void ListView::GrowContent(int position) {
    const GridCells cells = Cells();
    const float size = contentRect->Size()[cells.Axis()];
    // One line at a time, and only if the entry's line doesn't fit yet; further items on the same
    // line then find enough room.
    if (size < cells.Pitch() * static_cast<float>(cells.LinesFor(position)) && maxContentSize > size)
        contentRect->SetSize(cells.Axis(), size + cells.Pitch());
}

void ListView::ScrollValueChanged(const Vec2&) {
    if (!contentRect || !scroll) return;
    const GridCells cells = Cells();
    // Collects the lowest entry that an item moves to in this pass. If none moves below realCount,
    // curIndex keeps its value.
    int least = realCount;
    std::vector<Ref<RectTransform>> children;  // the script may do anything with them
    for (const engine::SceneObject* child : contentRect->Owner()->Children())
        children.emplace_back(engine::RectOf(child));
    for (size_t i = 0; i < children.size(); ++i) {
        // A child without a rectangle is skipped but still counts, so i remains its place among
        // the content's children.
        if (!children[i] || !scroll) continue;
        const int now = PositionAt(children[i]->AnchoredPosition());
        const int next = cells.NextNumber(now, cells.isHorizontal ? maxCol : maxRow, realCount, *scroll);
        if (next == now) continue;
        // The item is in its new place, and curIndex is up to date, before the script is called.
        children[i]->SetAnchoredPosition(cells.PlaceOf(next));
        if (next < least && !cells.isHorizontal) curIndex = least = next;
        if (next > now) GrowContent(next);
        // Guarded one by one, so that an error in filling one item doesn't keep the others from
        // moving.
        CallGuarded([&] { refreshItem.Call(lTable, static_cast<int>(i), next); });
    }
    if (!cells.isHorizontal) OnChangeArea();
}

void ListView::OnChangeArea() {
    if (!luaOnChangeArea) return;
    // With 3 a line, 60 entries and 18 items, entries 1 to 3 are "Top", 4 to 41 "Mid" and the rest
    // "Btm".
    const char* area = curIndex <= constraints ? "Top" : curIndex < realCount - maxCount ? "Mid" : "Btm";
    if (areanTag == area) return;
    // Noted before the call, so that a script that calls OnChangeArea from its handler doesn't set
    // off the same report again.
    areanTag = area;
    luaOnChangeArea.Call(lTable, areanTag);
}

void BindListView(engine::script::Binder& binder) {
    using T = ListView;
    binder.Class<T>()
        .Methods<&T::SetGridLayout, &T::GetMaxCount, &T::InitView, &T::RefreshView, &T::AddItem,
                 &T::RemoveItem, &T::Refresh, &T::GetItemByIdx, &T::SelectItem, &T::AddOnChangeArea,
                 &T::OnChangeArea>()
        .Fields<&T::constraints, &T::maxCount, &T::realCount, &T::colSpacing, &T::rowSpacing, &T::itemWidth,
                &T::itemHeight, &T::lTable, &T::refreshItem, &T::luaOnChangeArea, &T::curIndex>()
        .TakesNil();
}
