#pragma once
// A grid of any length with just enough items to cover the view and one line more. An item that leaves the view goes to the
// other end, and the script fills it anew. The script makes the items:
//     list:SetGridLayout(5, 8, 100, 100, 3, self, self.Fill)     -- gaps, size, items a line
//     list:InitView(count, items)                                -- list:GetMaxCount() PoolInsRefs
// It stands on the object of a ScrollRect, whose setting decides on its direction.

#include <string>
#include <vector>

#include "core/wrap_add.h"
#include "engine/script/handles.h"
#include "engine/ui/scroll_rect.h"
#include "resources/pool_center.h"
#include "ui/lists/grid_cells.h"

class ListView : public engine::Component {
    TARN_TYPE(ListView, engine::Component, "ListView")
  public:
    using Function = engine::script::Function;
    using Items = std::vector<PoolInsRef*>;

    static constexpr int32_t mostAcross = 100;
    int32_t constraints = 1;  // items a line
    int32_t maxCount = 0;     // items that the script has to make
    int32_t realCount = 0;    // entries to show
    float colSpacing = 2, rowSpacing = 2;
    float itemWidth = 50, itemHeight = 50;
    engine::script::Table lTable;
    Function refreshItem;      // (lTable, the item's place in the content from 0, the entry from 1)
    Function luaOnChangeArea;  // (lTable, "Top", "Mid" or "Btm")
    int32_t curIndex = 1;      // the entry that decides on the area

    // rowS lies between columns and colS between rows, as scripts are used to.
    void SetGridLayout(int rowS, int colS, float w, float h, int unitCount, const engine::script::Table& lua,
                       const Function& luaFunc);
    int GetMaxCount() const { return maxCount; }
    void InitView(int itemCount, const Items& items);  // back to the begin; the script fills the items itself
    void RefreshView();                                // shows nothing until the next InitView
    void AddItem() { realCount = WrapAdd(realCount, 1); }
    bool RemoveItem(int) { return true; }
    void Refresh(const engine::script::Value&, const engine::script::Value&, const engine::script::Value&,
                 const engine::script::Value&, const engine::script::Value&) {}
    int GetItemByIdx(int idx) const { return idx >= 1 && idx <= realCount ? idx : -1; }
    int SelectItem(int idx) const { return idx >= 0 && idx <= realCount ? idx : -1; }
    void AddOnChangeArea(const Function& func) { luaOnChangeArea = func; }
    void OnChangeArea();

    void Started() override;

  private:
    void FindParts();
    GridCells Cells() const;
    void Place();
    void ScrollValueChanged(const engine::Vec2& position);
    int PositionAt(const engine::Vec2& place) const;
    void GrowContent(int position);

    engine::Ref<engine::ScrollRect> scroll;
    engine::Ref<engine::RectTransform> scrollRect, contentRect;
    int32_t maxRow = 1, maxCol = 1;  // lines of items, by the direction
    float maxContentSize = 0;
    std::vector<PoolRef<PoolInsRef>> itemList;
    std::string areanTag;
};
