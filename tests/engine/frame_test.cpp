/*
 * Checks the order of work within a frame and the lists that collect changed scene objects. In the
 * first test a component and a registered step write their names into one shared record, which is
 * then compared. The others move, relayer, reparent and destroy objects and take the changes from
 * lists that watch them. Taking empties a list, so each expectation covers what happened since the
 * one before.
 */
#include "engine/frame.h"

#include <gtest/gtest.h>

#include "engine/base/time.h"
#include "engine/scene/change_list.h"
#include "engine/scene/world.h"
#include "engine/ui/rect_transform.h"

namespace {

using namespace engine;

std::vector<std::string> steps;

class Walker : public Component {
    TARN_TYPE(Walker, Component, "Test.Walker")
  public:
    void FixedUpdate() override { steps.push_back("FixedUpdate"); }
    void Update() override { steps.push_back("Update"); }
    void LateUpdate() override { steps.push_back("LateUpdate"); }
};

class FrameTest : public testing::Test {
  protected:
    // Steps and world outlive a test, so both are reset; otherwise later frames would still run
    // the registered function.
    ~FrameTest() override {
        RegisterFrameStep("FixedPhysics", nullptr);
        World::Get().Clear();
    }
};

TEST_F(FrameTest, RegisteredStepsRunAtTheirPlaceAndAreTimed) {
    SceneObject::Create("walker")->AddComponent<Walker>();
    RunFrame(0.02);
    steps.clear();
    RegisterFrameStep("FixedPhysics", [] {
        steps.push_back("FixedPhysics");
        const double begin = Time::RealNow();
        // Burns 2 ms in each of the two fixed steps, which is where the 4 ms expected below come
        // from.
        while (Time::RealNow() < begin + 0.002) {
        }
        // The second fixed step and both updates must still run, and the time spent before the
        // throw must count.
        throw std::runtime_error("holds nobody up");
    });
    RunFrame(0.041);
    EXPECT_EQ(steps, (std::vector<std::string>{"FixedUpdate", "FixedPhysics", "FixedUpdate", "FixedPhysics",
                                               "Update", "LateUpdate"}));
    EXPECT_GE(FrameStepMilliseconds("FixedPhysics"), 4);
    EXPECT_NE(FrameCosts().find("FixedPhysics "), std::string::npos) << FrameCosts();
    // The name is what is refused here: the destructor passes nullptr for "FixedPhysics" without
    // harm.
    EXPECT_THROW(RegisterFrameStep("Physics", nullptr), std::logic_error);
}

struct Mirrored {
    ChangeWatch watch;
    std::string name;
};

std::vector<std::string> Names(ChangeList<Mirrored>& changes) {
    std::vector<std::string> names;
    // The names are sorted because the order in which changes are handed over is left open.
    changes.Take([&](Mirrored& mirror) { names.push_back(mirror.name); });
    std::sort(names.begin(), names.end());
    return names;
}
using List = std::vector<std::string>;

TEST_F(FrameTest, EveryWatcherHearsOfEachChangeOnce) {
    ChangeList<Mirrored> physics, bounds;
    SceneObject* parent = SceneObject::Create("parent");
    SceneObject* child = SceneObject::Create("child", parent);
    SceneObject* other = SceneObject::Create("other");
    Mirrored a{{}, "child"}, b{{}, "other"}, c{{}, "child"};
    physics.Watch(a.watch, *child, a);
    physics.Watch(b.watch, *other, b);
    bounds.Watch(c.watch, *child, c);
    EXPECT_EQ(Names(physics), (List{"child", "other"}));  // what is new counts
    EXPECT_EQ(Names(physics), List{});

    // Nobody reads the place between the moves.
    for (int i = 0; i < 3; ++i) parent->GetTransform()->SetPosition({1, 0, float(i)});
    // The child moves along with its parent, and three moves make one entry.
    EXPECT_EQ(Names(physics), List{"child"});
    parent->GetTransform()->SetPosition({2, 0, 0});
    EXPECT_EQ(Names(physics), List{"child"});
    // This list was never taken before, so the child's arrival and all the moves have merged into
    // one entry.
    EXPECT_EQ(Names(bounds), List{"child"});

    // Without the second argument the layer stays with the parent; with true it reaches the child
    // too.
    parent->SetLayer(3);
    EXPECT_EQ(Names(physics), List{});
    parent->SetLayer(4, true);
    other->SetParent(parent);
    EXPECT_EQ(Names(physics), (List{"child", "other"}));

    // Another kind of transform takes over, and what ends leaves the list.
    other->AddComponent<RectTransform>();
    // The watch survives the exchange of the transform and also hears the moves of the new one.
    EXPECT_EQ(Names(physics), List{"other"});
    other->GetTransform()->SetPosition({5, 5, 5});
    child->GetTransform()->SetPosition({5, 5, 5});
    a.watch.End();
    EXPECT_EQ(Names(physics), List{"other"});
    other->GetTransform()->SetPosition({6, 5, 5});
    // The object goes while its move is still waiting in the list. Both the entry and the watch
    // must end with it.
    other->DestroyNow();
    World::Get().DestroyMarked();
    EXPECT_FALSE(b.watch.IsOn());
    EXPECT_EQ(Names(physics), List{});

    // What ends before anybody has looked leaves nothing behind.
    physics.Watch(a.watch, *child, a);
    physics.Watch(b.watch, *parent, b);
    a.watch.End();
    // Mirror b now watches the parent but keeps its own name, hence "other".
    EXPECT_EQ(Names(physics), List{"other"});
    physics.Watch(a.watch, *child, a);
    a.watch.End();
    EXPECT_TRUE(physics.IsEmpty());
}

}  // namespace
