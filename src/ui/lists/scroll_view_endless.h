#pragma once
// Items that go round: those that leave the view come back at its other end as the next entries, and `refreshItem` fills
// them. It stands on the content of a scroll view, whose direction it takes. Whoever fills it takes maxCount items out of
// the pools and hands them to Init.

#include <vector>

#include "engine/script/handles.h"
#include "engine/ui/scroll_rect.h"
#include "resources/pool_center.h"
#include "ui/lists/grid_cells.h"

class ScrollViewEndless : public engine::Component {
    TARN_TYPE(ScrollViewEndless, engine::Component, "ScrollViewEndless")
  public:
    static void Describe(engine::TypeBuilder<ScrollViewEndless>& type);
    int32_t maxCount = 0;  // items needed
    float rowSpacing = 0, columnSpacing = 0;
    float itemWidth = 0, itemHeight = 0;
    int32_t constraints = 1;               // items a line
    engine::script::Function refreshItem;  // (the item's transform, the entry from 1)

    void Init(int itemCount, const std::vector<PoolInsRef*>& itemList);  // back to the begin
    // The entry that belongs to a place in the content.
    int GetRealPosition(const engine::Vec3& localPosition) const;
    void Resume() {}
    void RefreshData() {}

    void Created() override;

  private:
    GridCells Cells() const;
    void WrapItems(const engine::Vec2& position);
    void GrowContent();

    float maxContentSize = 0;
    float realCount = 0;
    int32_t maxCol = 0, maxRow = 0;  // lines of items, by the direction
    float itemOffset = 0;            // the length of all lines: how far an item jumps
    engine::Ref<engine::RectTransform> mTransRect, mScrollRect;
    engine::Ref<engine::ScrollRect> mScroll;
    std::vector<PoolRef<PoolInsRef>> childList;
};
