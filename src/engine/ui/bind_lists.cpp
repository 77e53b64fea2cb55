/*
 * Makes the two list views, the items of the looping one and the item counts of a tree known to
 * scripts, by handing the binder pointers to their members, so that the lists keep their C++
 * behaviour and nothing is stored here.
 */
#include "engine/script/binder.h"
#include "engine/ui/loop_list_view.h"
#include "engine/ui/table_view.h"

namespace engine {

void BindLists(script::Binder& binder) {
    using Table = TableView;
    binder.Class<Table>()
        .Methods<&Table::ReloadData, &Table::RowHeightChanged, &Table::GetCellAtRow, &Table::GetReusableCell,
                 &Table::SetScrollY, &Table::GetScrollYForRow, &Table::ScrollToRow, &Table::ScrollToTop,
                 &Table::ScrollToBottom>()
        .Properties<&Table::RowCount, &Table::ScrollY, &Table::IsLoadedFinished>()
        .Fields<&Table::onLoadedFinished>();
    using Item = LoopListItem;
    binder.Class<Item>()
        .Properties<&Item::Index, &Item::SnapDistance>()
        .Fields<&Item::userData1, &Item::userData2>();
    using Loop = LoopListView;
    // A pointer to a member function carries no default arguments, so SetItemCount and MoveToItem
    // are bound one by one, each with a value stated beside it.
    binder.Class<Loop>()
        .Methods<&Loop::RefreshAllShownItems, &Loop::ShownItem, &Loop::ShownItemOf, &Loop::SetSnapTarget,
                 &Loop::FinishSnapAtOnce>()
        .Method<&Loop::SetItemCount>(true)
        .Method<&Loop::MoveToItem>(0.0f)
        .Properties<&Loop::ItemCount, &Loop::ShownItemCount>();
    using Tree = TreeItemCounts;
    binder.Class<Tree>("TreeItemCounts")
        .Methods<&Tree::Clear, &Tree::Add, &Tree::SetChildCount, &Tree::SetExpanded, &Tree::Toggle,
                 &Tree::SetAllExpanded>()
        .Properties<&Tree::ItemCount, &Tree::LineCount>();
}

}  // namespace engine
