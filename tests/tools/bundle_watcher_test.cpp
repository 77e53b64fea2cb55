/*
 * Checks the debug panel that lists expensive bundle loads. Costs passes on what Load reports, and
 * each BundleWatcher whose switch is on takes it into its table. The fixture builds the panel, its
 * table and the pattern for a row by hand; the tests then read the rows as text. The button
 * doesn't show this panel but a copy of it, which the last test follows.
 */
#include "tools/bundle_watcher.h"

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/scene/world.h"

namespace {

using engine::SceneObject;

class BundleWatcherTest : public testing::Test {
  protected:
    // Needs no real bundles: each one is said to have no dependencies.
    struct Costs : BundleCostWatch {
        int CountDirectDependencies(const std::string&) const override { return 0; }
    };
    BundleWatcherTest() {
        panel->AddComponent<engine::RectTransform>()->SetSize({300, 300});
        SceneObject* content = SceneObject::Create("content", panel);
        auto* scroll = panel->AddComponent<engine::ScrollRect>();
        scroll->content = content->AddComponent<engine::RectTransform>();
        SceneObject* row = SceneObject::Create("row", panel);
        row->AddComponent<engine::RectTransform>()->SetSize({300, 40});
        auto* cell = row->AddComponent<PeekCostWarningCell>();
        for (auto* label : {&cell->txtType, &cell->txtName, &cell->txtCost}) {
            *label = SceneObject::Create("text", row)->AddComponent<engine::Text>();
        }
        // Inactive while the watcher is added, so it first becomes active with its switch, table
        // and cell in place.
        panel->SetActive(false);
        watcher = panel->AddComponent<BundleWatcher>();
        watcher->check = SceneObject::Create("check", panel)->AddComponent<engine::Toggle>();
        watcher->tvPeekCostWarning = panel->AddComponent<engine::TableView>();
        watcher->tcPeekCostWarning = cell;
        panel->SetActive(true);
        // The row is just the pattern for the table's cells and isn't shown itself.
        row->SetActive(false);
    }
    ~BundleWatcherTest() override { engine::World::Get().Clear(); }

    // Plays one load through: the cost is queued first, since the last call sends out what has
    // been queued. The 4 is the number of loading tasks that a DebugMessage shows.
    void Load(const std::string& name, double cost, int counter) {
        costs.AddToOnLoadCostQueue(name, cost, counter);
        costs.DispatchBundlerWatcherEvent(4, "bundle");
        costs.DispatchPeekCostWaringEvent();
    }
    // Runs a frame first, so that the table has made its cells for the current list.
    std::vector<std::string> Rows() const {
        engine::RunFrame(0.01);
        std::vector<std::string> rows;
        for (int i = 0; i < watcher->tvPeekCostWarning->RowCount(); ++i) {
            auto* cell = engine::As<PeekCostWarningCell>(watcher->tvPeekCostWarning->GetCellAtRow(i));
            rows.push_back(cell->txtType->GetText() + " " + cell->txtName->GetText() + " " +
                           cell->txtCost->GetText());
        }
        return rows;
    }

    Costs costs;
    SceneObject* panel = SceneObject::Create("watcher");
    BundleWatcher* watcher;
};

TEST_F(BundleWatcherTest, WhileTheSwitchIsOnPeaksAreListedTheDearestFirst) {
    auto* label = SceneObject::Create("label")->AddComponent<DebugMessage>();
    label->loadingTaskCount = label->Owner()->AddComponent<engine::Text>();
    // Dear enough for the list, but the switch is still off, and turning it on later doesn't bring
    // it back.
    Load("early", 11, 1);
    watcher->check->SetIsOn(true);
    Load("a", 12.5, -1);
    Load("b", 30.3456789, 3);
    // Too cheap to be listed, unlike 12.5 and 30.3.
    Load("c", 9, -1);
    EXPECT_EQ(label->loadingTaskCount->GetText(), "LoadingTask:4");
    // The dearest is on top although it came second. Its cost is rounded to five decimals, and a
    // count of -1, as for a, leaves out the AssetRefCount.
    EXPECT_EQ(Rows(), (std::vector<std::string>{"Type:Callback Name:b Cost:30.34568    AssetRefCount:3",
                                                "Type:Callback Name:a Cost:12.5"}));
    watcher->check->SetIsOn(false);
    Load("late", 100, 1);
    // Switching off stops the list from growing but keeps the two rows that it has.
    EXPECT_EQ(Rows().size(), 2u);
}

TEST_F(BundleWatcherTest, TheButtonShowsAndHidesOneCopyWhichWatches) {
    // Switched on before the copy is made, and the copy then takes in the load below.
    watcher->check->SetIsOn(true);
    watcher->OnBtnBundleWatcherClick();  // without a place for it
    SceneObject* shown = nullptr;
    EXPECT_FALSE(BundleWatcher::IsExist(shown));
    // The button looks for an object of this name to put the copy into; without it the first click
    // had no effect.
    SceneObject* place = SceneObject::Create("Panel");
    watcher->OnBtnBundleWatcherClick();
    // Also hands back the object of the copy through its argument.
    ASSERT_TRUE(BundleWatcher::IsExist(shown));
    BundleWatcher* copy = BundleWatcher::Inst();
    EXPECT_EQ(copy->Owner(), shown);
    Load("a", 12, -1);
    EXPECT_EQ(copy->PeekCostWarnings().size(), 1u);
    watcher->OnBtnBundleWatcherClick();
    EXPECT_FALSE(shown->IsActive());
    watcher->OnBtnBundleWatcherClick();
    EXPECT_TRUE(shown->IsActive());
    // Three clicks showed, hid and showed the same copy, with no second one made.
    EXPECT_EQ(place->Children().size(), 1u);
}

}  // namespace
