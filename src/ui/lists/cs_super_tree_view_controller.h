#pragma once
// A tree that unfolds inside a loop list. Scripts add the items with their child counts to GetCountMgr(), then call Init.
// The list has two templates, "TreeViewCell" and "TreeViewChildCell". A new cell first goes to the script's function,
// which is to call the cell's InitLuaScript; from then on the cell's own function fills it.

#include "engine/ui/loop_list_view.h"
#include "ui/scripts/ui_lua_outlet.h"

class CSSuperTreeViewCell : public engine::LoopListItem {
    TARN_TYPE(CSSuperTreeViewCell, engine::LoopListItem, "CSSuperTreeViewCell")
  public:
    static void Describe(engine::TypeBuilder<CSSuperTreeViewCell>& type);
    bool isInit = false;
    CachedComponents cachedComponets;

    // False without a table
    bool InitLuaScript(const engine::script::Table& table, const engine::script::Function& updateCell);
    void UpdateCell(int treeIndex, int childIndex, bool expanded, bool isTreeCell);

  private:
    engine::script::Table luaTable;
    engine::script::Function luaUpdateCell;
};

class CSSuperTreeViewController : public engine::Component {
    TARN_TYPE(CSSuperTreeViewController, engine::Component, "CSSuperTreeViewController")
  public:
    static void Describe(engine::TypeBuilder<CSSuperTreeViewController>& type);
    engine::Ref<engine::LoopListView> loopListView;
    engine::Ref<CSSuperTreeViewCell> stickeyHeadCell;  // only the scripts use it
    engine::Callback<void(int)> UpdateStickeyHeadPos;  // after each scroll, with 0

    void SetLuaCallback(const engine::script::Table& table, const engine::script::Function& function);
    engine::TreeItemCounts& GetCountMgr() { return countMgr; }
    void Init();
    void UpdateTreeView();               // back to the top
    void ExpandTreeCell(int treeIndex);  // or folds it
    void ExpandAll() { SetAllExpanded(true); }
    void CollapseAll() { SetAllExpanded(false); }
    void DebugLog(std::string_view text);

  private:
    engine::LoopListItem* OnGetItemByIndex(engine::LoopListView& list, int index);
    void OnScrollContentPosChanged(const engine::Vec2& position);
    void SetAllExpanded(bool expanded);
    void CountChanged(bool resetPosition);

    engine::TreeItemCounts countMgr;
    engine::script::Table luaTableCtrl;
    engine::script::Function luaFunction;
    bool toldOfCell_ = false;  // that a template has none
};
