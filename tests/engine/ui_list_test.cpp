/*
 * Checks two kinds of long lists that hold items only for what is in view, and the counting of
 * lines in a tree. TableView asks a data source for the number of rows, their heights and their
 * cells; LoopListView asks a provider for an item by its index and can run without end in both
 * directions. Both work on the fixture's vertical ScrollRect, whose view is 400 high. The counters
 * in Rows show how many cells were made and how many heights were asked for.
 */
#include "engine/scene/template.h"
#include "engine/ui/loop_list_view.h"
#include "engine/ui/table_view.h"
#include "ui_stage.h"

namespace {

using namespace engine;

class ListTest : public UiStage {
  protected:
    ListTest() {
        view = Box(canvas, "view", {0, 0, 200, 400});
        scroll = view->AddComponent<ScrollRect>();
        // Starts with no height; the list under test sets it from its rows or items.
        scroll->content = RectOf(Box(view, "content", {0, 0, 200, 0}));
        scroll->horizontal = false;
    }
    SceneObject* view;
    ScrollRect* scroll;
};

class Cell : public TableViewCell {
    TARN_TYPE(Cell, TableViewCell, "Test.Cell")
  public:
    int row = -1;
};

class Rows : public Component, public ITableViewDataSource {
    TARN_TYPE(Rows, Component, "Test.Rows")
  public:
    int GetNumberOfRowsForTableView(TableView&) override { return count; }
    float GetHeightForRowInTableView(TableView&, int row) override {
        ++asked;
        // The tall row wins over the rule below it. With the defaults, low equals count, so every
        // row is 50 high.
        return row == tall ? 200 : row < low ? 50 : 80;
    }
    TableViewCell* GetCellForRowInTableView(TableView& table, int row) override {
        // Gives null while no cell is free, and only then is a new one made. A cell that comes
        // back still carries its old row, so the number is set in either case.
        auto* cell = As<Cell>(table.GetReusableCell("Test.Cell"));
        if (!cell) {
            SceneObject* object = SceneObject::Create("cell");
            object->AddComponent<RectTransform>();
            cell = object->AddComponent<Cell>();
            ++made;
        }
        cell->row = row;
        return cell;
    }
    int count = 10000, tall = -1, low = 10000, made = 0, asked = 0;
};

TEST_F(ListTest, ATableHasCellsForTheRowsInViewOnly) {
    auto* rows = view->AddComponent<Rows>();
    auto* table = view->AddComponent<TableView>();
    int finished = 0;
    // Added before the data source, so that the first load is counted too.
    table->onLoadedFinished.Add([&] { ++finished; });
    table->spacing = 10;
    table->SetDataSource(rows);
    Step(2);
    EXPECT_EQ(finished, 1);
    // 60 is a row with its spacing; there is none after the last row.
    EXPECT_FLOAT_EQ(scroll->content->Size().y, 10000 * 60 - 10);
    // Row 6 begins at 360, still within the 400, and row 7 only at 420.
    EXPECT_EQ(rows->made, 7);
    for (int i = 0; i < 200; ++i) {
        table->SetScrollY(static_cast<float>(i) * 33);
        Step();
    }
    // Between two rows, up to eight can be partly in view: scrolled by 45, rows 0 to 7 are. The
    // limit leaves room for one more.
    EXPECT_LE(rows->made, 9) << "rows that leave give their cells to those that come";
    table->ScrollToRow(5000);
    Step();
    auto* cell = As<Cell>(table->GetCellAtRow(5000));
    ASSERT_TRUE(cell);
    EXPECT_EQ(cell->row, 5000);
    const std::array<Vec3, 4> corners = RectOf(cell->Owner())->WorldCorners();
    // Corner 1 is the upper left and corner 0 the lower left, and the view's top is at 400.
    EXPECT_NEAR(corners[1].y, 400, 0.1f) << "at the top of the view";
    EXPECT_NEAR(corners[0].y, 350, 0.1f);
    EXPECT_FALSE(table->GetCellAtRow(0));

    rows->tall = 5000;
    table->RowHeightChanged(5000);
    Step();
    EXPECT_NEAR(RectOf(table->GetCellAtRow(5000)->Owner())->Size().y, 200, 0.1f);
    // The next row hangs below the new height of 200 and the spacing of 10.
    EXPECT_NEAR(RectOf(table->GetCellAtRow(5001)->Owner())->WorldCorners()[1].y, 400 - 210, 0.1f);
    table->ScrollToBottom();
    Step();
    EXPECT_TRUE(table->GetCellAtRow(9999));
    EXPECT_NEAR(scroll->NormalizedPosition(1), 0, 0.001f);
    rows->count = 0;
    table->ReloadData();
    Step();
    EXPECT_FALSE(table->GetCellAtRow(0));
    // Only the first load and ReloadData count, not the scrolling or the changed height in
    // between.
    EXPECT_EQ(finished, 2);
}

TEST_F(ListTest, ALongTableLearnsItsHeightsOnTheWay) {
    auto* rows = view->AddComponent<Rows>();
    rows->low = 200;  // the ones below are higher than those that are known at first
    auto* table = view->AddComponent<TableView>();
    table->SetDataSource(rows);
    Step(2);
    // The table may not ask all 10000 heights at the start; it has to get along with an assumption
    // for the rest.
    EXPECT_LE(rows->asked, 100);
    const auto topOf = [&](int row) {
        const TableViewCell* cell = table->GetCellAtRow(row);
        return cell ? RectOf(cell->Owner())->WorldCorners()[1].y : -1;
    };
    table->ScrollToRow(5000);
    Step();
    EXPECT_NEAR(topOf(5000), 400, 0.1f);
    // The exact sum of the rows above, 200 of 50 and 4800 of 80, so the heights before the target
    // have been learned by now.
    EXPECT_FLOAT_EQ(table->ScrollY(), 200 * 50 + 4800 * 80);
    for (int i = 1; i <= 20; ++i) {
        table->SetScrollY(table->ScrollY() + 40);
        Step();
        // Each frame scrolls by half a row. For i = 1, row 5001 has risen from 320 to 360; for i =
        // 2, row 5002 stands at 320. A height learned on the way must not make the rows jump.
        ASSERT_NEAR(topOf(5001 + i / 2), 400 - 80 + i % 2 * 40, 0.1f) << i;
    }
    EXPECT_LT(rows->asked, 5100);
    scroll->SetNormalizedPosition(1, 0);  // as the player does with the bar
    Step();
    EXPECT_NEAR(topOf(9999), 80, 0.1f);
    EXPECT_FLOAT_EQ(scroll->content->Size().y, 200 * 50 + 9800 * 80);
    // By the end each height is known, at the cost of one question a row.
    EXPECT_EQ(rows->asked, 10000);
}

class LoopListTest : public ListTest {
  protected:
    LoopListTest() {
        pattern = Box(view, "item", {0, 0, 200, 100});
        list = view->AddComponent<LoopListView>();
        // Must be there before Init, as the providers ask for items by the pattern's name.
        list->templates.push_back({pattern, 0});
    }
    // The indices in view, in their order.
    std::string Shown() const {
        std::string text;
        for (int i = 0; i < list->ShownItemCount(); ++i)
            text += std::to_string(list->ShownItem(i)->Index()) + " ";
        return text;
    }
    SceneObject* pattern;
    LoopListView* list;
};

TEST_F(LoopListTest, AnEndlessListRunsBothWaysAndComesToRestOnAnItem) {
    list->snaps = true;
    std::string told;
    list->onSnapNearestChanged.Add(
        [&](LoopListView&, LoopListItem& item) { told += "near " + std::to_string(item.Index()) + " "; });
    list->onSnapFinished.Add(
        [&](LoopListView&, LoopListItem& item) { told += "rests " + std::to_string(item.Index()) + " "; });
    // -1 stands for no fixed count, so indices below 0 are valid too.
    list->Init(-1, LoopListView::Provider([](LoopListView& at, int) { return at.NewItem("item"); }));
    Step(3);
    // The item at rest sits in the middle, from 150 to 250. One whole item and half of another fit
    // on either side, which makes five.
    EXPECT_EQ(Shown(), "-2 -1 0 1 2 ");
    EXPECT_EQ(told, "near 0 rests 0 ");
    told.clear();
    Press({100, 180});
    MoveTo({100, 200});
    // 60 is more than half an item of 100, so item 1 becomes the nearest.
    MoveTo({100, 260});
    Step(30);  // held still, so that it doesn't glide on
    Release({100, 260});
    Step(100);
    EXPECT_EQ(told, "near 1 rests 1 ");
    EXPECT_NEAR(list->ShownItemOf(1)->SnapDistance(), 0, 0.01f);
    list->SetSnapTarget(-7);
    // Takes effect without a frame, so Shown can be compared right away.
    list->FinishSnapAtOnce();
    EXPECT_EQ(Shown(), "-9 -8 -7 -6 -5 ");
}

TEST_F(LoopListTest, AListEndsWhereItsProviderHasNothingOrItsCountSays) {
    list->Init(-1, LoopListView::Provider([](LoopListView& at, int i) {
        // With no count given, null is what marks the end, in both directions.
        return i < 0 || i >= 6 ? nullptr : at.NewItem("item");
    }));
    Step(3);
    EXPECT_EQ(Shown(), "0 1 2 3 ");
    // Item 4 can't reach the top, since only item 5 follows it. The view stops with the last four
    // items.
    list->MoveToItem(4);
    Step(3);
    EXPECT_EQ(Shown(), "2 3 4 5 ") << "no further than the end";
    // The three items left are shorter than the view, so it also has to come back from where it
    // was scrolled to.
    list->SetItemCount(3);
    Step(2);
    EXPECT_EQ(Shown(), "0 1 2 ");
    EXPECT_FLOAT_EQ(scroll->content->Size().y, 300);
}

TEST(TreeItemCounts, TellsWhatStandsInEachLine) {
    TreeItemCounts tree;
    tree.Add(2, true);
    tree.Add(3, false);
    tree.Add(1, true);
    const auto at = [&](int line) {
        const auto found = tree.FindLine(line);
        return found ? std::to_string(found->item) + "/" + std::to_string(found->child) : "none";
    };
    // An item takes a line of its own and one for each child while it is open: 3 + 1 + 2. A child
    // of -1 means the item's own line.
    EXPECT_EQ(tree.LineCount(), 6);
    EXPECT_EQ(at(0) + " " + at(2) + " " + at(3) + " " + at(5) + " " + at(6) + " " + at(-1),
              "0/-1 0/1 1/-1 2/0 none none");
    tree.Toggle(1);
    EXPECT_EQ(at(6), "1/2");
    tree.SetAllExpanded(false);
    EXPECT_EQ(tree.LineCount(), 3);
}

}  // namespace
