#include "ui/lists/tree_view_controller.h"

#include <set>

#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "engine/ui/stored_listener.h"
#include "ui/lists/list_scripts.h"

void TreeViewCell::Describe(engine::TypeBuilder<TreeViewCell>& type) {
    type.Fields<&TreeViewCell::index>();
    engine::MayBeStored<TreeViewCell, &TreeViewCell::onSelected>();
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
        const int parent = element.Get<int>("parentIndex", -1);
        const auto identifier = element.Get<std::string>("identifier");
        if (!PrefabOf(identifier) && missing.insert(identifier).second)
            engine::LogError("{0} has no template \"{1}\" for its cells", DisplayText(), identifier);
        treeNodes.push_back(
            {parent, static_cast<int32_t>(treeNodes.size()), identifier, showLeaf || parent < 0});
    }
    Refresh();
}

void TreeViewController::Refresh() {
    expandedTreeNodes.clear();
    for (const TreeNode& node : treeNodes) {
        if (node.expanded) expandedTreeNodes.push_back(node.index);
    }
    ReloadData();
}

bool TreeViewController::IsInSight(int node) const {
    return node >= 0 && node < static_cast<int>(treeNodes.size()) &&
           treeNodes[static_cast<size_t>(node)].expanded;
}

// What stands below a node follows it, up to the first one whose parent stands before it.
void TreeViewController::FoldBelow(int node) {
    for (size_t i = static_cast<size_t>(node) + 1; i < treeNodes.size(); ++i) {
        if (treeNodes[i].parentIndex < node) return;
        treeNodes[i].expanded = false;
    }
}

// Its children; what they had open before is closed.
void TreeViewController::ExpandBelow(int node) {
    for (size_t i = static_cast<size_t>(node) + 1; i < treeNodes.size(); ++i) {
        if (treeNodes[i].parentIndex == node) treeNodes[i].expanded = true;
    }
}

void TreeViewController::OnCellSelected(int row) {
    if (!IsInSight(row) || row + 1 == static_cast<int>(treeNodes.size())) return;
    IsInSight(row + 1) ? FoldBelow(row) : ExpandBelow(row);
    Refresh();
}

void TreeViewController::OnCellDeselected(int row) {
    if (!IsInSight(row)) return;
    if (IsInSight(row + 1)) FoldBelow(row);
    Refresh();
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
    engine::Ref<TreeViewCell> cell = engine::As<TreeViewCell>(table.GetReusableCell(node->reuseIdentifier));
    if (!cell) {
        cell = CopyCell(*prefab, CellName(++m_numInstancesCreated));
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
