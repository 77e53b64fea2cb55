/*
 * Keeps a tree as a flat list of nodes and shows those in sight as table rows. SetData fills the
 * list; a selected cell hands its node's place to OnCellSelected, ShowBelow changes the flags
 * below that node, and Refresh carries the flags over into the row list and reloads the table. The
 * table then asks for heights and cells by row, while cells and scripts work with places among all
 * nodes, so the two numbers must be kept apart.
 */
#include "ui/lists/tree_view_controller.h"

#include <algorithm>
#include <set>

#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "ui/lists/list_scripts.h"

void TreeViewCell::Describe(engine::TypeBuilder<TreeViewCell>& type) {
    type.Fields<&TreeViewCell::index>().Field("onCellSelected", &TreeViewCell::storedSelections_,
                                              engine::fieldReadOnly);
    engine::MayBeStored<TreeViewCell, &TreeViewCell::onSelected>();
}

void TreeViewCell::onSelected() {
    // Both are copied before the event: a listener may change the tree, and with it the node that
    // this cell shows.
    const auto stored = storedSelections_;
    const int place = index;
    onCellSelected(place);
    engine::CallStored(stored, place);
}

void TreeViewController::Describe(engine::TypeBuilder<TreeViewController>& type) {
    type.Fields<&TreeViewController::m_cellPrefabs>();
}

void TreeViewController::SetData(const Table& data) {
    treeNodes.clear();
    std::set<std::string> missing;  // templates, each told once
    const int count = data ? data.Length() : 0;
    for (int i = 1; i <= count; ++i) {
        const Table element = data.Get<Table>(i);
        if (!element) continue;
        // An element without a parent counts as a root. Places run from 0 here, though the
        // script's list runs from 1.
        const int parent = element.Get<int>("parentIndex", -1);
        const auto identifier = element.Get<std::string>("identifier");
        if (!PrefabOf(identifier) && missing.insert(identifier).second)
            engine::LogError("{0} has no template \"{1}\" for its cells", DisplayText(), identifier);
        treeNodes.push_back(
            {parent, static_cast<int32_t>(treeNodes.size()), identifier, showLeaf || parent < 0});
    }
    // Refresh replaces only rows inside its range. After a change from ten nodes to four, places 4
    // to 9 would stay behind and point past the end of the list.
    expandedTreeNodes.clear();
    Refresh(0, static_cast<int>(treeNodes.size()));
}

void TreeViewController::Refresh(int first, int end) {
    std::vector<int32_t> rows;
    for (int node = first; node < end; ++node) {
        if (IsInSight(node)) rows.push_back(node);
    }
    // The row list is sorted by place, which both searches rely on. With rows 0, 4 and nodes 1 and
    // 3 newly in sight, Refresh(1, 4) puts them between and gives 0, 1, 3, 4.
    const auto begin = std::ranges::lower_bound(expandedTreeNodes, first);
    const auto after = expandedTreeNodes.erase(begin, std::ranges::lower_bound(expandedTreeNodes, end));
    expandedTreeNodes.insert(after, rows.begin(), rows.end());
    ReloadData();
}

bool TreeViewController::IsInSight(int node) const {
    return node >= 0 && node < static_cast<int>(treeNodes.size()) &&
           treeNodes[static_cast<size_t>(node)].expanded;
}

// What stands below a node follows it, up to the first one whose parent stands before it.
int TreeViewController::EndBelow(int node) const {
    // With parents -1, 0, 1, 0, -1, the nodes below 0 end at 4 and those below 1 at 3. A leaf
    // gives the place right after its own. The node itself must exist, which callers check with
    // IsInSight.
    const auto isElsewhere = [node](const TreeNode& other) { return other.parentIndex < node; };
    return static_cast<int>(std::find_if(treeNodes.begin() + node + 1, treeNodes.end(), isElsewhere) -
                            treeNodes.begin());
}

// Only its children come into sight; what is below them stays folded.
void TreeViewController::ShowBelow(int node, bool isOpen) {
    const int end = EndBelow(node);
    for (int i = node + 1; i < end; ++i) {
        TreeNode& below = treeNodes[static_cast<size_t>(i)];
        // Closing clears the flags of the whole subtree, so that opening the node again brings
        // back no grandchildren.
        below.expanded = isOpen && (below.expanded || below.parentIndex == node);
    }
    Refresh(node + 1, end);
}

void TreeViewController::OnCellSelected(int row) {
    // The argument is a place among all nodes, not a table row. The next node tells whether this
    // one is open, since a first child comes right behind its parent.
    if (IsInSight(row) && row + 1 < static_cast<int>(treeNodes.size())) ShowBelow(row, !IsInSight(row + 1));
}

void TreeViewController::OnCellDeselected(int row) {
    if (IsInSight(row)) ShowBelow(row, false);
}

const TreeViewController::TreeNode* TreeViewController::NodeOfRow(int row) const {
    if (row < 0 || row >= static_cast<int>(expandedTreeNodes.size())) return nullptr;
    return &treeNodes[static_cast<size_t>(expandedTreeNodes[static_cast<size_t>(row)])];
}

TreeViewCell* TreeViewController::PrefabOf(std::string_view identifier) const {
    for (const auto& prefab : m_cellPrefabs) {
        if (prefab && prefab->identifier == identifier) return prefab.Get();
    }
    return nullptr;
}

float TreeViewController::GetHeightForRowInTableView(engine::TableView&, int row) {
    const TreeNode* node = NodeOfRow(row);
    return node ? HeightOf(PrefabOf(node->reuseIdentifier), "LuaTreeViewCtrl", node->index) : 0;
}

engine::TableViewCell* TreeViewController::GetCellForRowInTableView(engine::TableView& table, int row) {
    const TreeNode* node = NodeOfRow(row);
    const TreeViewCell* prefab = node ? PrefabOf(node->reuseIdentifier) : nullptr;
    if (!prefab) return nullptr;
    const int32_t index = node->index;  // making a cell may run scripts that change the tree
    // A cell may only be reused for the same template, hence the search by identifier.
    engine::Ref<TreeViewCell> cell = engine::As<TreeViewCell>(table.GetReusableCell(node->reuseIdentifier));
    if (!cell) {
        cell = CopyCell(*prefab, CellName(++m_numInstancesCreated));
        // Only a new copy gets the listener. A reused cell still has it, and a second one would
        // open and close the node with a single click.
        cell->onCellSelected.Add(this, &TreeViewController::OnCellSelected);
    }
    cell->rowNumber = row;
    cell->index = index;
    if (luaController) CallListScript(*this, "LuaTreeViewCtrl", "UpdateCell", {luaController, cell, index});
    return cell.Get();  // none if the script has destroyed it
}

void BindTreeView(engine::script::Binder& binder) {
    using Cell = TreeViewCell;
    binder.Class<Cell>().Methods<&Cell::onSelected>().Fields<&Cell::onCellSelected>();
    using T = TreeViewController;
    binder.Class<T>()
        .Methods<&T::SetLuaController, &T::SetScrollY, &T::SetData, &T::SetShowLeaf, &T::OnCellSelected,
                 &T::OnCellDeselected>()
        .TakesNil();
}
