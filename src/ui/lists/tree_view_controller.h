#pragma once
// A tree as a table: each node in sight is a row, filled by the scripts' module "LuaTreeViewCtrl". A selected node unfolds
// its children or hides all that is below it. Nodes come parent first, each with its whole subtree behind it.

#include "engine/ui/stored_listener.h"
#include "ui/lists/scripted_table.h"

class TreeViewCell : public ScriptedTableCell {
    TARN_TYPE(TreeViewCell, ScriptedTableCell, "TreeViewCell")
  public:
    static void Describe(engine::TypeBuilder<TreeViewCell>& type);
    int32_t index = 0;                  // the node's place among all
    engine::Event<int> onCellSelected;  // with that place
    void onSelected();                  // for a button of the cell, or a script

  private:
    std::vector<engine::StoredListener> storedSelections_;
};

class TreeViewController : public ScriptedTable {
    TARN_TYPE(TreeViewController, ScriptedTable, "TreeViewController")
  public:
    static void Describe(engine::TypeBuilder<TreeViewController>& type);
    struct TreeNode {
        int32_t parentIndex;  // below 0: a root
        int32_t index;
        std::string reuseIdentifier;  // that of its template
        bool expanded;                // in sight: a root, or its parent is open
    };
    std::vector<engine::Ref<TreeViewCell>> m_cellPrefabs;  // one for each identifier

    void SetLuaController(const Table& controller) { luaController = controller; }
    void SetData(const Table& data);                  // a list of {parentIndex, identifier}
    void SetShowLeaf(bool isOn) { showLeaf = isOn; }  // whether nodes added from now on are in sight at first
    void OnCellSelected(int row);                     // opens or closes the node at that place among all
    void OnCellDeselected(int row);                   // closes it

    int GetNumberOfRowsForTableView(engine::TableView&) override {
        return static_cast<int>(expandedTreeNodes.size());
    }
    float GetHeightForRowInTableView(engine::TableView& table, int row) override;
    engine::TableViewCell* GetCellForRowInTableView(engine::TableView& table, int row) override;

  protected:
    const Table& Controller() const override { return luaController; }

  private:
    const TreeNode* NodeOfRow(int row) const;
    TreeViewCell* PrefabOf(std::string_view identifier) const;
    bool IsInSight(int node) const;
    int EndBelow(int node) const;
    void ShowBelow(int node, bool isOpen);
    void Refresh(int first, int end);  // those nodes have come into sight or gone

    Table luaController;
    bool showLeaf = true;
    std::vector<TreeNode> treeNodes;
    std::vector<int32_t> expandedTreeNodes;  // the places of those in sight
};
