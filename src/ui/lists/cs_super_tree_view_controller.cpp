/*
 * Shows a tree as a flat list of lines, with script code filling the cells. countMgr holds how
 * many lines there are and which tree item or child each one is; the list asks OnGetItemByIndex
 * for a line, which picks the template and passes the numbers on to the cell's script function.
 * Whoever changes countMgr must then have the list count again, which ExpandTreeCell and
 * SetAllExpanded do themselves and UpdateTreeView does for other changes. SetLuaCallback has to
 * come before Init, since new cells are set up through that function.
 */
#include "ui/lists/cs_super_tree_view_controller.h"

#include "core/log.h"
#include "engine/script/binder.h"

using engine::LoopListItem;
using engine::LoopListView;

void CSSuperTreeViewCell::Describe(engine::TypeBuilder<CSSuperTreeViewCell>& type) {
    type.Fields<&CSSuperTreeViewCell::cachedComponets>();
}

bool CSSuperTreeViewCell::InitLuaScript(const engine::script::Table& table,
                                        const engine::script::Function& updateCell) {
    // Without a table isInit stays as it was, so a cell that isn't set up yet is offered to the
    // script again with its next line.
    if (!table) return false;
    isInit = true;
    luaTable = table;
    luaUpdateCell = updateCell;
    UILuaOutlet::AttachToLuaTableAndInit(table, this, &cachedComponets);
    return true;
}

// The script function is the same for both kinds of cell. After the table and treeIndex it gets a
// boolean for a tree item and a number for a child, so it must know which kind its cell is.
void CSSuperTreeViewCell::UpdateCell(int treeIndex, int childIndex, bool expanded, bool isTreeCell) {
    if (isTreeCell) {
        luaUpdateCell.Call(luaTable, treeIndex, expanded);
    } else {
        luaUpdateCell.Call(luaTable, treeIndex, childIndex);
    }
}

void CSSuperTreeViewController::Describe(engine::TypeBuilder<CSSuperTreeViewController>& type) {
    using T = CSSuperTreeViewController;
    type.Fields<&T::loopListView, &T::stickeyHeadCell>();
}

void CSSuperTreeViewController::SetLuaCallback(const engine::script::Table& table,
                                               const engine::script::Function& function) {
    luaTableCtrl = table;
    luaFunction = function;
}

void CSSuperTreeViewController::Init() {
    if (!loopListView) return engine::LogError("{0} has no list", DisplayText());
    if (auto* scroll = loopListView->GetComponent<engine::ScrollRect>()) {
        // Removed first, so that calling Init again doesn't subscribe twice.
        scroll->onValueChanged.Remove(this, &CSSuperTreeViewController::OnScrollContentPosChanged);
        scroll->onValueChanged.Add(this, &CSSuperTreeViewController::OnScrollContentPosChanged);
    }
    // The number of lines is read here, so what countMgr gets later needs UpdateTreeView to show.
    loopListView->Init(countMgr.LineCount(), {this, &CSSuperTreeViewController::OnGetItemByIndex});
}

LoopListItem* CSSuperTreeViewController::OnGetItemByIndex(LoopListView& list, int index) {
    const auto line = countMgr.FindLine(index);
    if (!line) return nullptr;
    // A negative child marks the line of the tree item itself; children count from 0.
    const bool isTreeCell = line->child < 0;
    LoopListItem* item = list.NewItem(isTreeCell ? "TreeViewCell" : "TreeViewChildCell");
    if (!item) return nullptr;
    item->isInitialized = true;
    item->userData1 = line->item;
    // 0 stands for the tree item's own line as well as for its first child, so this number alone
    // doesn't tell them apart.
    item->userData2 = std::max(line->child, 0);
    auto* cell = engine::As<CSSuperTreeViewCell>(item);
    if (!cell) {
        // Logged once for each controller, not for each line scrolled into view. The item is still
        // returned, so the line keeps its place in the list, though nothing fills it.
        if (!std::exchange(toldOfCell_, true))
            engine::LogError("{0}: the template \"{1}\" has no CSSuperTreeViewCell", DisplayText(),
                             item->TemplateName());
        return item;
    }
    CallGuarded([&] {
        // A cell fresh from its template goes to the script once, which is to call InitLuaScript
        // on it. A reused cell has isInit set and goes straight to UpdateCell. This must come
        // first, because UpdateCell calls the function that InitLuaScript stores.
        if (!cell->isInit) luaFunction.Call(luaTableCtrl, cell, isTreeCell);
        cell->UpdateCell(line->item, line->child, line->isExpanded, isTreeCell);
    });
    return item;
}

void CSSuperTreeViewController::CountChanged(bool resetPosition) {
    if (loopListView)
        loopListView->SetItemCount(countMgr.LineCount(), resetPosition);  // refreshes what is shown
}

void CSSuperTreeViewController::ExpandTreeCell(int treeIndex) {
    // The count manager changes first, since CountChanged reads the new number of lines from it.
    // The list keeps its scroll position, so the item that was tapped doesn't jump away.
    countMgr.Toggle(treeIndex);
    CountChanged(false);
}

void CSSuperTreeViewController::SetAllExpanded(bool expanded) {
    countMgr.SetAllExpanded(expanded);
    CountChanged(false);
}

void CSSuperTreeViewController::UpdateTreeView() {
    CountChanged(true);
    // Called by hand to bring the head in line with the new position at once, without waiting for
    // a scroll event. The handler ignores its argument, so any value will do.
    OnScrollContentPosChanged({0, 0});
}

void CSSuperTreeViewController::OnScrollContentPosChanged(const engine::Vec2&) {
    UpdateStickeyHeadPos(0);
}

void CSSuperTreeViewController::DebugLog(std::string_view text) {
    // Goes out as an error, whatever the method's name suggests.
    LogMgr::LogError(text);
}

void BindCSSuperTreeView(engine::script::Binder& binder) {
    using Cell = CSSuperTreeViewCell;
    binder.Class<Cell>()
        .Methods<&Cell::InitLuaScript, &Cell::UpdateCell>()
        .Fields<&Cell::isInit>()
        .TakesNil();
    using T = CSSuperTreeViewController;
    binder.Class<T>()
        .Methods<&T::SetLuaCallback, &T::GetCountMgr, &T::Init, &T::UpdateTreeView, &T::ExpandTreeCell,
                 &T::ExpandAll, &T::CollapseAll, &T::DebugLog>()
        .Fields<&T::UpdateStickeyHeadPos>()
        .TakesNil();
}
