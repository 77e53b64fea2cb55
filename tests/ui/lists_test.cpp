/*
 * Opens one window that holds six kinds of lists and lets its script fill them as the game would.
 * Lists describes the window as text, the fixture opens it, and the script then reaches the lists
 * through W, the window itself. Script functions write what they are asked into log, and Log hands
 * that text over and empties it, so an expectation sees only what came since the last call. Most
 * lists fill their cells during the frames after a reload, which is why Step stands between Run
 * and the checks.
 */
#include "../data/table_fixture.h"
#include "ui/lists/cs_loop_list_view_controller.h"
#include "ui/lists/cs_super_tree_view_controller.h"
#include "ui/lists/cs_table_view_controller.h"
#include "ui/lists/cs_table_view_h_controller.h"
#include "ui/lists/sx_table_view_controller.h"
#include "ui/lists/tree_view_controller.h"
#include "window_stage.h"

namespace {

using engine::RectOf;
using engine::SceneObject;

// A window whose script finds all lists in W. Views are 300 by 400; cells of rows are 50 high.
std::vector<PackedContent::Source> Lists() {
    // The outlet has the name of the object it points to, and under this name the list is a field
    // of W.
    const auto outlet = [](const std::string& name, const std::string& type) {
        return R"({"Name": ")" + name + R"(", "ComponentType": ")" + type + R"(", "Object": ")" + name +
               R"("})";
    };
    // more is put between two commas and must not begin or end with one. cells holds the content
    // first and then the prefabs beside it, so CellsIn does not count the prefabs.
    const auto view = [](const std::string& name, const std::string& more, const std::string& cells) {
        return R"({"name": ")" + name + R"(", "size": [300, 400], )" + more + R"(, "children": [)" + cells +
               "]}";
    };
    // The content has no height of its own here; the lists with vertical scrolling give it one
    // from their rows.
    const std::string vertical = R"("ScrollRect": {"content": "content", "horizontal": false})";
    const std::string content = R"({"name": "content", "size": [300, 0]}, )";
    return {
        {"Assets/GameRoot/UI/AWindow.prefab.json",
         R"({"size": [640, 480], "UILuaOutlet": {"OutletInfos": [)" +
             outlet("table", "SXTableViewController") + "," + outlet("module", "CSTableViewController") +
             "," + outlet("tree", "TreeViewController") + "," + outlet("columns", "CSTableViewHController") +
             "," + outlet("super", "CSSuperTreeViewController") + "," +
             outlet("wheel", "CSLoopListViewController") + R"(]}, "children": [)" +
             view(
                 "table",
                 vertical +
                     R"(, "TableView": {}, "SXTableViewController": {"m_tableView": ".", "m_cellPrefab": "row"})",
                 content +
                     R"({"name": "row", "active": false, "size": [90, 50], "SXTableViewCell": {"identifier": "row"}})") +
             "," +
             view(
                 "module",
                 vertical +
                     R"(, "TableView": {}, "CSTableViewController": {"m_tableView": ".", "m_cellPrefab": "row"})",
                 content +
                     R"({"name": "row", "active": false, "size": [300, 50],
                         "CSTableViewCell": {"identifier": "row", "flexibleHeight": true}})") +
             "," +
             view(
                 "tree",
                 vertical +
                     R"(, "TableView": {}, "TreeViewController": {"m_tableView": ".", "m_cellPrefabs": ["node", "leaf"]})",
                 content +
                     R"({"name": "node", "active": false, "size": [300, 50], "TreeViewCell": {"identifier": "node"}},
                         {"name": "leaf", "active": false, "size": [300, 30], "TreeViewCell": {"identifier": "leaf"}})") +
             "," +
             view("columns",
                  R"("ScrollRect": {"content": "content", "vertical": false},
                     "TableViewH": {"onCellVisibilityChanged": [
                         {"target": ".:CSTableViewHController", "method": "TableViewCellVisibilityChanged"}]},
                     "CSTableViewHController": {"tableView": ".", "cellPrefab": "col"})",
                  R"({"name": "content", "size": [300, 400],
                      "HorizontalLayoutGroup": {"spacing": 10, "forceExpandWidth": false}},
                     {"name": "col", "active": false, "size": [100, 400], "CSTableViewHCellController": {}})") +
             "," +
             view(
                 "super",
                 vertical +
                     R"(, "LoopListView": {"templates": [{"item": "TreeViewCell"}, {"item": "TreeViewChildCell"}]},
                         "CSSuperTreeViewController": {"loopListView": "."})",
                 content +
                     R"({"name": "TreeViewCell", "size": [300, 50], "CSSuperTreeViewCell": {}},
                         {"name": "TreeViewChildCell", "size": [300, 50], "CSSuperTreeViewCell": {}})") +
             "," +
             view("wheel",
                  vertical +
                      R"(, "LoopListView": {"templates": [{"item": "entry"}], "snaps": true},
                         "CSLoopListViewController": {"m_ListView": ".", "listCell": "entry", "NeedTweenScal": true,
                                                      "CenterDistance": 200})",
                  content +
                      R"({"name": "entry", "size": [300, 100], "CSLoopListViewCell": {"mScalCurent": "face"},
                          "children": [{"name": "face", "CanvasGroup": {}}]})") +
             "]}"},
        {"Assets/Lua/Refactoring/UI/A/AWindowCtrl.lua",
         "local window = Window 'AWindow'; function window:OnInit() W = self end; return window"}};
}

// A test works on a window that is already open. The constructor lets two frames pass and throws
// away what was logged until then, so that the first Log of a test holds nothing but its own
// lines.
class ListsTest : public WindowStage {
  protected:
    ListsTest() : WindowStage(Lists()) {
        windows->OpenWindow(true, "AWindow");
        Step(2);
        Log();
    }
    SceneObject* View(std::string_view name) const {
        return module->GetUIBase("AWindow")->Owner()->Find(name);
    }
    template <class T>
    T* Find(std::string_view name) const {
        return View(name)->GetComponent<T>();
    }
    // Counts the children of the content whether they are active or not, so cells that are hidden
    // but not given back count too.
    static size_t CellsIn(const SceneObject* view) { return view->Find("content")->Children().size(); }
};

// A row holds three cells, and the table in the window's script is asked for them one by one, with
// row and column counted from 0. The finish callback gets that same kind of table, as its
// UpdateCell is a function, and comes after the last cell.
TEST_F(ListsTest, ARowOfSeveralCellsIsFilledByTheWindowsTable) {
    Run(R"(W.table:InitLuaScript({UpdateCell = function(self, cell, row, column)
               log = log .. row .. ":" .. column .. " "
               cell:InitLuaScript({OnSelect = function() log = log .. "selected " .. row .. ":" .. column end})
           end})
           W.table.m_numRows, W.table.m_numColumns = 10000, 3
           W.table:SetLoadDataFinishedCallBack(function(controller) log = log .. type(controller.UpdateCell) end)
           W.table:ReloadData())");
    Step();
    const std::string log = Log();
    // Rows of 50 in a view of 400 make eight, 0 to 7, out of 10000. The last 16 letters show that
    // nothing was filled after 7:2 and that the callback came at the end.
    EXPECT_EQ(log.substr(0, 16), "0:0 0:1 0:2 1:0 ");
    EXPECT_EQ(log.substr(log.size() - 16), "7:1 7:2 function");
    const SceneObject* second = View("table")->Find("content/VisibleCounterCellInstance_2");
    ASSERT_TRUE(second);
    for (int i = 0; i < 3; ++i) {
        const SceneObject* cell = second->Find("VisibleCounterCellInstance_2_" + std::to_string(i));
        ASSERT_TRUE(cell && cell->IsActiveInHierarchy());
        // The row of 300 is split into three parts of 100. Measured from the middle of the row
        // their middles lie at -100, 0 and 100, though the cells are only 90 wide.
        EXPECT_NEAR(cell->GetTransform()->LocalPosition().x, -100 + 100 * i, 0.1f);
        EXPECT_NEAR(cell->GetTransform()->LocalPosition().y, 0, 0.1f);
    }
    // Only the first call names a cell that is there: column 3 does not exist and row 8 is out of
    // view. The cell's script has no function for being deselected, and the last call must pass
    // without one.
    Run("W.table:OnSelect(7, 2) W.table:OnSelect(7, 3) W.table:OnSelect(8, 0) W.table:OnDeselct(7, 2)");
    EXPECT_EQ(Log(), "selected 7:2");
    // The jumps of 300 rows leave no row in view from one stop to the next, so cells pile up here
    // if they are not used again.
    for (int row = 0; row < 9000; row += 300) {
        Find<SXTableViewController>("table")->ScrollToRow(row);
        Step();
    }
    EXPECT_LE(CellsIn(View("table")), 16u) << "rows that leave give their cells to those that come";
}

// The cell gets a script table of its own, and this must not share the uiEventRegister of the
// window. The log would say "the window's" in place of a row and column if it did.
TEST_F(ListsTest, ARowMayGetAnotherNumberOfCells) {
    Run(R"(W.table:InitLuaScript({UpdateCell = function(self, cell, row, column)
               local own = {}
               cell:InitLuaScript(own)
               log = log .. (own.uiEventRegister == W.uiEventRegister and "the window's" or row .. ":" .. column) .. " "
           end})
           W.table.m_numRows = 2)");
    // The numbers go down, up and below zero, so cells of a row are both taken away and added
    // again. -1 counts as one column.
    const std::pair<const char*, const char*> cases[] = {
        {"3", "0:0 0:1 0:2 1:0 1:1 1:2 "}, {"1", "0:0 1:0 "}, {"2", "0:0 0:1 1:0 1:1 "}, {"-1", "0:0 1:0 "}};
    for (const auto& [columns, expected] : cases) {
        Run("W.table.m_numColumns = " + std::string(columns) + " W.table:ReloadData()");
        Step(2);
        EXPECT_EQ(Log(), expected) << columns;
        EXPECT_EQ(CellsIn(View("table")), 2u) << columns;
    }
    // The columns of a row are limited to 100, so the last cell asked for is 1:99, however many
    // the script names.
    Run("W.table.m_numColumns = 1000000 W.table:ReloadData()");
    Step(5);
    EXPECT_TRUE(Log().ends_with("1:99 "));
}

// Row 1 always fails, and row 3 reloads the list twice from within its own UpdateCell. An error
// costs only the cell it happens in, and a reload waits until the running call has returned.
TEST_F(ListsTest, AScriptMayFailOrReloadWhileItIsAsked) {
    const LogLines lines;
    Run(R"(local reloads = 0
           W.table:InitLuaScript({UpdateCell = function(self, cell, row)
               if row == 1 then error("no such item") end
               if row == 3 and reloads < 2 then
                   reloads, W.table.m_numRows = reloads + 1, 5
                   W.table:ReloadData()
               end
               log = log .. row .. " "
           end})
           W.table.m_numRows = 20
           W.table:ReloadData())");
    Step(5);
    // Each "3" is written after ReloadData has come back, and then the pass is dropped and begins
    // anew, so row 4 appears only in the third one. A reload nested in the call would give "0 2 0
    // 2 0 2 3 4 3 3 ".
    EXPECT_EQ(Log(), "0 2 3 0 2 3 0 2 3 4 ");
    EXPECT_EQ(CellsIn(View("table")), 5u);
    ASSERT_FALSE(lines.lines.empty());
    EXPECT_NE(lines.lines.front().find("no such item"), std::string::npos);
}

// The functions stand in the global LuaTableViewCtrl, and the table given to SetLuaController is
// passed to them first, which is how name gets into the log. In the table of heights row 0 has
// "100", row 1 "high", row 2 the number 80 and row 3 nothing.
TEST_F(ListsTest, TheModuleSaysHowHighRowsAreAndFillsThem) {
    Run(R"(LuaTableViewCtrl = {
               GetHeightForCell = function(controller, cell, row)
                   return ({[0] = "100", "high", 80})[row]
               end,
               UpdateCell = function(controller, cell, row, column)
                   log = log .. controller.name .. row .. column .. cell.reuseIdentifier .. " "
               end}
           W.module:SetLuaController({name = "w"})
           W.module.m_numRows = 4
           W.module:ReloadData())");
    Step();
    // One word is the name, the row, the column 0 and the identifier of the prefab. Row 1 has no
    // height but is filled all the same.
    EXPECT_EQ(Log(), "w00row w10row w20row w30row ");
    const auto* table = Find<CSTableViewController>("module");
    // A text that reads as a number counts as that number, so row 2 begins at 100 + 0.
    EXPECT_FLOAT_EQ(table->GetScrollYForRow(2, true), 100) << "a text that is no number gives 0";
    // 100 + 0 + 80 are the heights of the rows before row 3.
    EXPECT_FLOAT_EQ(table->GetScrollYForRow(3, false), 180);
}

// Only the first row and column have a size, so by size alone the other 19999 would fit into the
// view as well. The lists have to stop at a number of cells instead of making one for every entry.
TEST_F(ListsTest, RowsAndColumnsWithoutASizeAreNotAllFilled) {
    // With the spacing of 10 the columns would still take up room without a width of their own.
    View("columns")->Find("content")->GetComponent<engine::HorizontalLayoutGroup>()->SetSpacing(0);
    Run(R"(local function size(controller, cell, index) return index == 0 and 50 or 0 end
           LuaTableViewCtrl = {GetHeightForCell = size, UpdateCell = function() end}
           LuaTableViewHCtrl = {GetWidthForCell = size, UpdateCell = function() end}
           W.module:SetLuaController({})
           W.module.m_numRows = 20000
           W.module:ReloadData()
           W.columns.cellPrefab.flexibleHeight = true
           W.columns:SetLuaController({})
           W.columns.numCols = 20000
           W.columns:ReloadData())");
    // Many frames pass, so a list that goes on adding cells little by little would be found out
    // too.
    Step(60);
    EXPECT_LE(CellsIn(View("module")), 1001u);
    EXPECT_LE(CellsIn(View("columns")), 1003u);
}

// A reload keeps the scroll place as long as the new length allows it, and otherwise moves it to
// the new end.
TEST_F(ListsTest, AListThatIsFilledAnewStaysWhereItIs) {
    auto* rows = Find<SXTableViewController>("table");
    auto* table = Find<engine::TableView>("table");
    rows->m_numRows = 2000;
    rows->ReloadData();
    Step();
    table->SetScrollY(80'020);
    // Rows are 50 high, so 1606 of them end at 80300 and the view of 400 can go down to 79900,
    // while 10 rows leave 500 - 400 = 100. The place that was lost at 0 rows does not come back
    // with 2000.
    const std::pair<int, float> lengths[] = {{2000, 80'020}, {3000, 80'020}, {1606, 79'900},
                                             {10, 100},      {0, 0},         {2000, 0}};
    for (const auto& [count, place] : lengths) {
        rows->m_numRows = count;
        rows->ReloadData();
        Step();
        EXPECT_FLOAT_EQ(table->ScrollY(), place) << count;
        // The row at the top of the view must have its cell, 80020 / 50 being row 1600. An empty
        // list has none.
        EXPECT_EQ(table->GetCellAtRow(static_cast<int>(place) / 50) != nullptr, count > 0) << count;
    }
}

// Row 1 and column 1 get the odd size and the others 50. One infinite or undefined size would
// spoil the sums of the heights behind it, so the scrollable length has to stay finite.
TEST_F(ListsTest, AScriptMayNameAnySizeAndNumber) {
    Run(R"(size = 1 / 0
           local module = {GetHeightForCell = function(_, _, i) return i == 1 and size or 50 end, UpdateCell = function() end}
           module.GetWidthForCell = module.GetHeightForCell
           LuaTableViewCtrl, LuaTableViewHCtrl = module, module
           W.columns.cellPrefab.flexibleHeight = true
           W.module:SetLuaController({}) W.columns:SetLuaController({})
           function Fill(count)
               W.module.m_numRows, W.columns.numCols = count, count
               W.module:ReloadData() W.columns:ReloadData()
           end)");
    auto* table = Find<engine::TableView>("module");
    auto* columns = Find<TableViewH>("columns");
    // 3e38 is still a number, but close to the largest float, so that adding to it or doubling it
    // may overflow. 50 comes last, since the lengths checked below the loop are those of a plain
    // list.
    for (const char* size : {"1 / 0", "-1 / 0", "0 / 0", "3e38", "50"}) {
        Run("size = " + std::string(size) + " Fill(20) W.module:SetScrollY(0)");
        Step();
        EXPECT_TRUE(table->GetCellAtRow(0) && columns->GetCellAtCol(0)) << size;
        EXPECT_TRUE(std::isfinite(table->ScrollableHeight() + columns->ScrollableWidth())) << size;
    }
    EXPECT_FLOAT_EQ(table->ScrollableHeight(), 20 * 50 - 400);
    // A column takes 50 and a spacing of 10, except that no spacing follows the last one, and 300
    // are in view.
    EXPECT_FLOAT_EQ(columns->ScrollableWidth(), 20 * 60 - 10 - 300);

    const LogLines log;
    // A million rows of 50 would end at 50,000,000, where neighbouring floats lie 4 apart. The
    // last row has to be found there nevertheless.
    Run("Fill(2000000000) W.module:ScrollToBottom() W.columns:ScrollToRight()");
    Step();
    EXPECT_LE(table->RowCount(), 1'000'000);
    EXPECT_TRUE(table->GetCellAtRow(table->RowCount() - 1));
    // The count is cut down with one line for each of the two lists, and not with one per frame or
    // per cell.
    EXPECT_EQ(log.lines.size(), 2u);

    // A script may still hold the list after its content has gone. The calls below have nothing to
    // work on and must simply return.
    View("columns")->Find("content")->DestroyNow();
    Run("W.columns.tableView:NotifyCellDimensionsChanged(0) W.columns:SetScrollX(5) W.columns:ReloadData()");
    Step();
}

// Nodes name their parent by its index, with -1 for the top level. Selecting a node that has
// others below it opens or folds it and fills the list again; the log shows which nodes are then
// visible, from top to bottom.
TEST_F(ListsTest, ATreeOpensAndFoldsBelowItsNodes) {
    Run(R"(LuaTreeViewCtrl = {UpdateCell = function(controller, cell, index) log = log .. index .. " " end}
           W.tree:SetLuaController({})
           W.tree:SetShowLeaf(false)
           local function node(parent) return {parentIndex = parent, identifier = parent < 0 and "node" or "leaf"} end
           W.tree:SetData({node(-1), node(0), node(1), node(0), "no node", node(-1)}))");
    Step();
    // The text among the nodes is left out and takes no index, so the sixth entry of the table
    // becomes node 4. With the leaves hidden only the two top nodes are shown.
    EXPECT_EQ(Log(), "0 4 ");
    const auto shows = [&](const std::string& script, const char* expected) {
        Run(script);
        Step();
        EXPECT_EQ(Log(), expected) << script;
    };
    shows("W.tree:OnCellSelected(0)", "0 1 3 4 ");
    shows("W.tree:OnCellSelected(1)", "0 1 2 3 4 ");
    shows("W.tree:OnCellSelected(0)", "0 4 ");
    // Node 1 was open when node 0 was folded, and is folded itself when node 0 opens again: node 2
    // does not come back.
    shows("W.tree:OnCellSelected(0)", "0 1 3 4 ");
    // Node 4 has nothing below it, so the list is not filled again and the log stays empty.
    shows("W.tree:OnCellSelected(4)", "");
    // Indexes outside of the data are ignored at both ends.
    shows("W.tree:OnCellSelected(17) W.tree:OnCellDeselected(-1)", "");
    shows("W.tree:OnCellDeselected(4)", "0 1 3 4 ");
    // What the player has tapped stays where it is.
    Run(R"(local nodes = {} for i = 1, 60 do nodes[i] = {parentIndex = -1, identifier = "node"} end
           nodes[61] = {parentIndex = 59, identifier = "leaf"} W.tree:SetData(nodes))");
    Step();
    auto* scrolled = Find<engine::TableView>("tree");
    scrolled->SetScrollY(300);
    scrolled->SetScrollY(NAN);
    EXPECT_EQ(scrolled->ScrollY(), 300) << "what is no number leaves it where it is";
    // Node 59 is the last of the top level and the leaf opens right below it, out of view. The
    // rows get one more, but the place must not jump.
    Run("W.tree:OnCellSelected(59)");
    Step();
    EXPECT_FLOAT_EQ(scrolled->ScrollY(), 300);
    Run(R"(W.tree:SetData({{parentIndex = -1, identifier = "node"}, {parentIndex = 0, identifier = "leaf"},
        {parentIndex = 1, identifier = "leaf"}, {parentIndex = 0, identifier = "leaf"}, {parentIndex = -1, identifier = "node"}})
        W.tree:OnCellSelected(0))");
    Step();
    Log();
    // The third row is node 3, and a button of the cell says so.
    auto* table = Find<engine::TableView>("tree");
    // Rows count the visible nodes from 0. With 0, 1, 3 and 4 shown row 3 holds node 4, so a cell
    // has to report its node and not its row.
    engine::As<TreeViewCell>(table->GetCellAtRow(3))->onSelected();
    Step();
    EXPECT_EQ(Log(), "") << "the last node has nothing below it";
    engine::As<TreeViewCell>(table->GetCellAtRow(0))->onSelected();
    Step();
    EXPECT_EQ(Log(), "0 4 ");
}

// Columns are 100 wide and 10 apart. At x 0 the first three begin at 0, 110 and 220 and so reach
// into the view of 300.
TEST_F(ListsTest, AHorizontalTableHasCellsForTheColumnsInView) {
    Run(R"(LuaTableViewHCtrl = {UpdateCell = function(controller, cell, column) log = log .. column .. " " end}
           W.columns:SetLuaController({})
           W.columns.numCols = 10000
           W.columns:ReloadData())");
    Step(2);
    EXPECT_EQ(Log(), "0 1 2 ");
    auto* table = Find<TableViewH>("columns");
    // This count goes up through the onCellVisibilityChanged entry in the description of the
    // window, so it also proves that the event is wired.
    EXPECT_EQ(engine::As<CSTableViewHCellController>(table->GetCellAtCol(2))->numTimesBecameVisible, 1);
    const auto* content = RectOf(View("columns")->Find("content"));
    EXPECT_FLOAT_EQ(content->Size().x, 10000 * 110 - 10);
    // The local zero of the table is in its middle, so 150, half of its width, turns the left edge
    // of the cell into a distance from the left edge of the view.
    const auto placeOf = [&](int column) {
        const auto* rect = RectOf(table->GetCellAtCol(column)->Owner());
        return table->GetTransform()->PointToLocal(rect->WorldCorners()[0]).x + 150;
    };
    for (int x = 0; x <= 3000; x += 60) {
        table->SetScrollX(static_cast<float>(x));
        Step();
        // Starts with the first column whose left edge is in view and ends with the last one that
        // begins in it. At x 60 this is (60 + 109) / 110 = 1, and columns 1 to 3 stand at 50, 160
        // and 270.
        for (int column = (x + 109) / 110; column * 110 < x + 300; ++column) {
            ASSERT_TRUE(table->GetCellAtCol(column)) << x;
            ASSERT_NEAR(placeOf(column), column * 110 - x, 0.5f) << x;
        }
    }
    table->SetScrollX(550);
    Step();
    EXPECT_NEAR(placeOf(5), 0, 0.5f);
    // At most four columns are in view at once, so going through the first 30 or so needs no more
    // than a spare cell.
    EXPECT_LE(Find<CSTableViewHController>("columns")->numInstancesCreated, 5);
    // GetCellDataByIndex counts the visible cells from 1, so 2 is the one after the first.
    EXPECT_EQ(table->GetCellDataByIndex(2), table->GetCellAtCol(table->VisibleColRange().first + 1));
    // The largest index must not overflow when the start of the visible range is added to it.
    EXPECT_EQ(table->GetCellDataByIndex(INT32_MAX), nullptr);
    table->ScrollToBottom();
    Step();
    EXPECT_TRUE(table->GetCellAtCol(9999));
    // An empty list has no last column, so scrolling to the right end must not ask for one.
    Run("W.columns.numCols = 0; W.columns:ReloadData(); W.columns:ScrollToRight()");
    Step(2);
    EXPECT_TRUE(table->IsEmpty());
    EXPECT_EQ(table->GetScrollXForCol(-1, true), 0);
    const ColRange none;
    EXPECT_THROW(RangeExtensions::Last(none), std::logic_error);
}

// Orders that come before a list has been active for the first time must be kept and carried out
// once it is shown.
TEST_F(ListsTest, ListsThatWereNeverShownBeginWhereTheyWereTold) {
    // Switches the original off before copying it. The copy is then born inactive, and none of its
    // components has woken up when the test talks to it.
    const auto hidden = [&](const char* name) {
        View(name)->SetActive(false);
        return engine::Instantiate(*View(name), View(name)->Parent());
    };
    SceneObject *rows = hidden("table"), *columns = hidden("columns"), *wheel = hidden("wheel");
    auto* across = columns->GetComponent<CSTableViewHController>();
    across->numCols = 100;
    across->ReloadData();
    across->ScrollToRight();
    auto* table = rows->GetComponent<SXTableViewController>();
    table->m_numRows = 100;
    table->ReloadData();
    table->ScrollToBottom();
    auto* entries = wheel->GetComponent<CSLoopListViewController>();
    // Setting the list up with no entries first makes sure that a later count still takes effect.
    entries->SetMaxLoopCount(0);
    entries->InitListView();
    entries->SetMaxLoopCount(20);
    entries->MoveListToTargetItem(12);
    for (SceneObject* list : {rows, columns, wheel}) list->SetActive(true);
    Step(2);
    EXPECT_TRUE(columns->GetComponent<TableViewH>()->GetCellAtCol(99));
    EXPECT_TRUE(rows->GetComponent<engine::TableView>()->GetCellAtRow(99));
    const auto* list = wheel->GetComponent<engine::LoopListView>();
    // MoveListToTargetItem counts from 1 and the items from 0, so target 12 is item 11.
    EXPECT_TRUE(list->ShownItemOf(11));
    // The same once more on a list that has been shown, gone empty and grown again.
    entries->SetMaxLoopCount(0);
    Step();
    entries->SetMaxLoopCount(5);
    entries->MoveListToTargetItem(2);
    Step();
    EXPECT_TRUE(list->ShownItemOf(1)) << "the list had met its end before";
}

// The callback runs once for a cell that is made and writes "T" for a node or "c" for a child. The
// function it hands to InitLuaScript runs at every filling and gets the node and then either the
// child's number or whether the node is open.
TEST_F(ListsTest, ATreeInALoopListUnfoldsWhereItStands) {
    Run(R"(W.super:SetLuaCallback({}, function(owner, cell, isTree)
               log = log .. (isTree and "T" or "c")
               cell:InitLuaScript({}, function(self, tree, second)
                   log = log .. tree .. (type(second) == "number" and "." .. second or second and "+" or "-") .. " "
               end)
           end)
           for i = 1, 3 do W.super:GetCountMgr():Add(2, false) end
           W.super.UpdateStickeyHeadPos = function(at) log = log .. "at" .. at end
           W.super:Init())");
    EXPECT_EQ(Log(), "T0- T1- T2- ");
    Run("W.super:ExpandTreeCell(1)");
    // The three nodes are filled again without a "T", as their cells are used anew. Only the two
    // children of node 1 need new ones.
    EXPECT_EQ(Log(), "0- 1+ c1.0 c1.1 2- ");
    Run("W.super:CollapseAll()");
    EXPECT_EQ(Log(), "0- 1- 2- ");
    Run("W.super:UpdateTreeView()");
    // UpdateTreeView also reports the node at the top for the sticky head, which the calls before
    // did not do.
    EXPECT_EQ(Log(), "0- 1- 2- at0");
}

TEST_F(ListsTest, AWheelGoesRoundAndTellsWhatIsInItsMiddle) {
    // note makes a function that writes its name and the last of its arguments, so that one line
    // serves three callbacks with different numbers of them.
    Run(R"(local function note(name) return function(self, a, b, c) log = log .. name .. (c or b or "") .. " " end end
           W.wheel.IsLoop = true
           W.wheel:SetLuaController({UpdateCell = note "", UpdateSelectedIndex = note "at", OnListSnapFinished = note "rest"})
           W.wheel:SetMaxLoopCount(5)
           W.wheel:InitListView())");
    Step(60);
    EXPECT_NE(Log().find("at0 rest "), std::string::npos);
    // Targets count from 1, so 4 brings entry 3 into the middle, and the list tells the entry
    // first and its rest afterwards.
    Run("W.wheel:SmoothMoveToTarget(4)");
    Step();
    const std::string log = Log();
    EXPECT_NE(log.find("at3 rest "), std::string::npos) << log;
    const auto* list = Find<engine::LoopListView>("wheel");
    for (int i = 0; i < list->ShownItemCount(); ++i) {
        const engine::LoopListItem* item = list->ShownItem(i);
        // Entries are 100 high and CenterDistance is 200, so a step away from the middle costs
        // half of the size: 1, then 0.5, and then the lower limit of 0.4 in place of 0.
        const float expected = std::max(0.4f, 1 - std::fabs(static_cast<float>(item->Index() - 3)) / 2);
        EXPECT_NEAR(item->Owner()->Find("face")->GetTransform()->LocalScale().x, expected, 0.01f);
    }
    // The remainder of a negative number is negative in C++: -6 % 5 is -1 and needs 5 added to
    // become 4. -5 % 5 is 0 and must stay 0, not turn into 5.
    const std::pair<int, int> entries[] = {{0, 0}, {5, 0}, {-1, 4}, {-5, 0}, {-6, 4}};
    for (const auto& [index, entry] : entries)
        EXPECT_EQ(CSLoopListViewController::DataIndex(index, 5), entry);
    EXPECT_NEAR(CSLoopListViewController::GetPosi(14).x, -72.5766f, 0.001f);
    EXPECT_NEAR(CSLoopListViewController::GetPosi(14).y, 41.5860f, 0.001f);
}

// Scripts change the list that is just asking them for a cell, first by opening a node or lowering
// the count, then by destroying the whole list.
TEST_F(ListsTest, ListsMayChangeOrGoWhileTheyAreFilled) {
    Run(R"(local changes = 0
           local function once(change) if changes == 0 then changes = 1; change() end end
           W.super:SetLuaCallback({}, function(owner, cell, isTree)
               cell:InitLuaScript({}, function(self, tree, second)
                   log = log .. tree .. " "
                   if tree == 1 then once(function() W.super:ExpandTreeCell(0) end) end
               end)
           end)
           for i = 1, 3 do W.super:GetCountMgr():Add(1, false) end
           W.super:Init()
           LuaTableViewHCtrl = {UpdateCell = function(controller, cell, column)
               if column == 1 then once(function() W.columns.numCols = 2; W.columns:ReloadData() end) end
           end}
           W.columns:SetLuaController({})
           W.columns.numCols = 3
           changes = 0
           W.columns:ReloadData())");
    Step(2);
    // The end, "0 0 1 2 ", is the list as it should be after the change: node 0, its child, which
    // writes the node's number too, and nodes 1 and 2. These are the four items counted below.
    EXPECT_EQ(Log(), "0 1 1 0 0 1 2 ");
    EXPECT_EQ(Find<engine::LoopListView>("super")->ShownItemCount(), 4);
    EXPECT_TRUE(Find<TableViewH>("columns")->GetCellAtCol(1));
    // Column 2 was still to come when the count fell from 3 to 2, so the filling must not go on to
    // it.
    EXPECT_FALSE(Find<TableViewH>("columns")->GetCellAtCol(2));

    for (const char* list : {"table", "columns", "super", "wheel"}) {
        // go looks up the global list when it is called, so the lists take their turns and frames
        // pass before the next is named. Being asked again after the object is gone is harmless
        // because of IsNull. The branches differ only in how a kind of list is given its function
        // and started.
        Run("list = W." + std::string(list) + R"(
             local function go() if not IsNull(list) then list.sceneObject:DestroyNow() end end
             if list == W.table then
                 list:InitLuaScript({UpdateCell = go}); list.m_numRows = 9; list:ReloadData()
             elseif list == W.columns then
                 LuaTableViewHCtrl.UpdateCell = go; list.numCols = 5; list:ReloadData()
             elseif list == W.super then
                 list:SetLuaCallback({}, go); list:GetCountMgr():Clear(); list:GetCountMgr():Add(5, true); list:Init()
             else
                 list:SetLuaController({UpdateCell = go}); list:SetMaxLoopCount(5); list:InitListView()
             end)");
        Step(3);
        // The object must be gone from the window, and the filling that was under way must have
        // ended without touching it.
        EXPECT_FALSE(View(list)) << list;
    }
}

}  // namespace
