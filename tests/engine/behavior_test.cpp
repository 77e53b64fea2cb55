/*
 * Compiles behavior trees from JSON, loads them into a scene object, ticks them by hand and
 * compares what the tasks wrote down with the expected text. The test tasks share one string,
 * which shows who ran and in what order. Make gives a tree that doesn't run yet; EnableBehavior
 * starts it, and Run or single calls of Update drive it. The string and the static pointer of Stop
 * outlive a test, so both must be set anew before a tree is ticked.
 */
#include <gtest/gtest.h>

#include "engine/asset/asset_loader.h"
#include "engine/asset/object_compiler.h"
#include "engine/behavior/behavior_tree.h"
#include "engine/engine_types.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

// A begun task leaves its letter and an ended one a dot, so "a." has finished while a lone "a"
// still runs.
std::string told;

// Tells what happens to it and takes as many ticks as its variable says.
class Work : public BehaviorTask {
    TARN_TYPE(Work, BehaviorTask, "Test.Work")
  public:
    static void Describe(TypeBuilder<Work>& type) {
        type.Field("name", &Work::letter).Field("ticks", &Work::ticks).Field("fails", &Work::fails);
    }
    std::string letter;
    SharedFloat ticks = 1;
    bool fails = false;

    void OnStart() override { told += letter; }
    TaskStatus OnUpdate() override {
        // The count is written back through the shared variable. Bound to "long", which begins at
        // 3, it goes to 2, 1 and 0, and only the third tick ends the task; the default of 1 ends
        // in the first.
        ticks.Set(ticks.Get() - 1);
        if (ticks.Get() > 0) return TaskStatus::Running;
        return fails ? TaskStatus::Failure : TaskStatus::Success;
    }
    void OnEnd() override { told += "."; }
};

// Switches the tree off, as an attack that has no target left does, and perhaps on again.
class Stop : public BehaviorTask {
    TARN_TYPE(Stop, BehaviorTask, "Test.Stop")
  public:
    static void Describe(TypeBuilder<Stop>& type) { type.Field("again", &Stop::again); }
    // Static because the tasks are built from JSON, which can't name the tree. It must be set
    // before the first Update, as OnUpdate doesn't check it.
    static inline BehaviorTree* tree = nullptr;
    bool again = false;

    TaskStatus OnUpdate() override {
        tree->DisableBehavior();
        if (again) tree->EnableBehavior();
        return TaskStatus::Success;
    }
};

class NoAssets : public AssetSource {
  public:
    std::shared_ptr<Asset> LoadAsset(std::string_view) override { return nullptr; }
};

class BehaviorTest : public testing::Test {
  protected:
    BehaviorTest() {
        RegisterEngineTypes();
        RegisterTypes<Work, Stop>();
        told.clear();
    }
    ~BehaviorTest() override { World::Get().Clear(); }

    // From the JSON of its root, as content has it.
    BehaviorTree* Make(const std::string& root) {
        const CompiledObjects compiled = CompileObjects(
            R"({ "class": "ExternalBehavior", "behaviorName": "Test", "variables": [["long", 3]], "root": )" +
                root + "}",
            "Assets/Test.behavior", false);
        EXPECT_TRUE(compiled.errors.empty()) << compiled.errors[0];
        NoAssets none;
        auto* tree = SceneObject::Create("tree")->AddComponent<BehaviorTree>();
        tree->SetExternalBehavior(std::dynamic_pointer_cast<ExternalBehavior>(
            LoadPacked("Data", {"Assets/Test.behavior", compiled.bytes, nullptr}, none)));
        return tree;
    }
    static int Run(BehaviorTree& tree, int most = 50) {
        int ticks = 0;
        // The limit lets a tree that repeats for ever return too; the result is then the limit
        // itself.
        for (; tree.IsRunning() && ticks < most; ++ticks) tree.Update();
        return ticks;
    }
};

TEST_F(BehaviorTest, CompositesRunTheirChildren) {
    const std::string good = R"({ "class": "Test.Work", "name": "a" })",
                      bad = R"({ "class": "Test.Work", "name": "b", "fails": true })",
                      slow = R"({ "class": "Test.Work", "name": "c", "ticks": ["long"] })";
    const auto of = [](const std::string& type, const std::string& children, const std::string& more = "") {
        return R"({ "class": "Behavior)" + type + R"(", "children": [)" + children + "]" + more + "}";
    };
    // Children that finish at once share a tick: in the first case a ends and c begins in tick 1,
    // c is done in tick 3 and b fails in that same tick, so the last a never starts. A Repeater
    // takes a new tick for each round, hence 3 ticks for a count of 3.
    const struct {
        std::string root;
        std::string_view expected;
        int ticks;
    } cases[] = {
        {of("Sequence", good + "," + slow + "," + bad + "," + good), "a.c.b.", 3},
        {of("Selector", bad + "," + good + "," + slow), "b.a.", 1},
        {of("Sequence", of("Inverter", bad) + "," + good), "b.a.", 1},
        {of("Repeater", good, R"(, "count": 3)"), "a.a.a.", 3},
        {of("Repeater", of("Sequence", good + "," + bad), R"(, "endOnFailure": true)"), "a.b.", 1},
        {of("Repeater", bad), "b.b.b.b.b.", 5},  // for ever
    };
    for (const auto& item : cases) {
        told.clear();
        BehaviorTree* tree = Make(item.root);
        EXPECT_FALSE(tree->IsRunning());
        tree->EnableBehavior();
        EXPECT_TRUE(tree->IsRunning());
        EXPECT_EQ(Run(*tree, 5), item.ticks) << item.root;
        EXPECT_EQ(told, item.expected) << item.root;
    }
}

TEST_F(BehaviorTest, SwitchingOffEndsWhatRunsAndValuesBeginAnew) {
    BehaviorTree* tree = Make(R"({ "class": "BehaviorSequence", "children": [
        { "class": "Test.Work", "name": "a", "ticks": ["long"] }, { "class": "Test.Work", "name": "b" } ] })");
    tree->DisableBehavior();
    for (int i = 0; i < 2; ++i) {
        tree->EnableBehavior();
        // Enabling sets the variable back to 3, though the round before left it at 2.
        EXPECT_EQ(*tree->FindVariable("long"), 3);
        tree->Update();
        EXPECT_EQ(*tree->FindVariable("long"), 2);
        tree->DisableBehavior();
        EXPECT_FALSE(tree->IsRunning());
    }
    EXPECT_EQ(told, "a.a.");
    tree->EnableBehavior();
    EXPECT_EQ(Run(*tree), 3);
    EXPECT_EQ(told, "a.a.a.b.");
}

TEST_F(BehaviorTest, ATaskMaySwitchItsTreeOff) {
    for (const bool again : {false, true}) {
        for (const bool resets : {false, true}) {
            told.clear();
            Stop::tree = Make(R"({ "class": "BehaviorSequence", "children": [
                { "class": "Test.Work", "name": "a" }, { "class": "Test.Stop", "again": )" +
                              std::string(again ? "true" : "false") + R"( },
                { "class": "Test.Work", "name": "b", "ticks": ["long"] } ] })");
            Stop::tree->resetValuesOnRestart = resets;
            Stop::tree->EnableBehavior();
            Stop::tree->Update();
            EXPECT_EQ(told, "a.") << "nothing behind it begins";
            EXPECT_EQ(Stop::tree->IsRunning(), again);
            Stop::tree->Update();
            // With "again" the tree starts over at its first child in the next tick; without it
            // this Update does nothing.
            EXPECT_EQ(told, again ? "a.a." : "a.");
        }
    }
}

}  // namespace
