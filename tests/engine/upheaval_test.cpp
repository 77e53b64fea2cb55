// Hooks, routines and destructors that change the scene while the scene is changing.

#include <cmath>
#include <gtest/gtest.h>

#include "engine/base/time.h"
#include "engine/frame.h"
#include "engine/scene/spawn_pool.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

namespace {

using namespace engine;

// Runs whatever a test has put into its hooks. Most hooks belong to one actor and are set after
// Add returns. Those for loading, creating and despawning are static: Created already runs inside
// AddComponent, and copies from a template or a pool go through these hooks before a test could
// reach them.
class Actor : public Component, public SpawnListener, public RectListener {
    TARN_TYPE(Actor, Component, "Test.Actor")
  public:
    using Action = std::function<void(Actor&)>;
    ~Actor() override {
        if (onFreed) onFreed(*this);
    }
    void FieldsLoaded() override { Do(onLoaded); }
    void Created() override { Do(onCreated); }
    void Started() override { Do(onStarted); }
    void Update() override { Do(onUpdate); }
    void Disabled() override { Do(onDisabled); }
    void Destroyed() override { Do(onDestroyed); }
    void Despawned() override { Do(onDespawned); }
    void RectChanged() override { Do(onRectChanged); }
    void Do(const Action& action) {
        if (action) action(*this);
    }
    Action onStarted, onUpdate, onDisabled, onDestroyed, onFreed, onRectChanged;
    static inline Action onLoaded, onCreated, onDespawned;
};

// Counts fixed steps into a variable of the test. The pointer has to be set before the next frame,
// since FixedUpdate doesn't check it for null.
class Counter : public Component {
    TARN_TYPE(Counter, Component, "Test.Counter")
  public:
    void FixedUpdate() override { ++*count; }
    int* count = nullptr;
};

class UpheavalTest : public testing::Test {
  protected:
    ~UpheavalTest() override {
        // The static hooks outlive the test body and may refer to its locals, which are gone by
        // now. They are emptied before anything else can run them.
        Actor::onLoaded = Actor::onCreated = Actor::onDespawned = nullptr;
        World::Get().Clear();
    }
    static Actor* Add(std::string_view name, SceneObject* parent = nullptr) {
        return SceneObject::Create(name, parent)->AddComponent<Actor>();
    }
    static void Frame() { RunFrame(0.1); }
};

// The last part of this type's name is the whole name of the next type, so "Upheaval" fits both.
class Scoped : public Component {
    TARN_TYPE(Scoped, Component, "Test.Inner.Upheaval")
};
class Plain : public Component {
    TARN_TYPE(Plain, Component, "Upheaval")
};

// Plain must not be registered before the first lookup. Until then "Upheaval" finds Scoped by the
// last part of its name; afterwards the full match wins, though it was registered later, and
// Scoped is still found by its own full name.
TEST(TypeNames, AFullNameCountsBeforeAShortOne) {
    RegisterTypes<Scoped>();
    EXPECT_EQ(FindType("Upheaval"), &TypeOf<Scoped>());
    RegisterTypes<Plain>();
    EXPECT_EQ(FindType("Upheaval"), &TypeOf<Plain>());
    EXPECT_EQ(FindType("Test.Inner.Upheaval"), &TypeOf<Scoped>());
}

// A chain within one frame: the end of the first marks a component and an object, and freeing the
// third destroys the fourth. One call of Frame has to deal with them all, including those marked
// while it is already removing others.
TEST_F(UpheavalTest, WhatIsMarkedWhileOthersGoGoesToo) {
    Actor* first = Add("first");
    const Ref<Actor> component = Add("second"), object = Add("third"), fourth = Add("fourth");
    first->onDestroyed = [=](Actor&) {
        component->Destroy();
        object->Owner()->Destroy();
    };
    // Called from the destructor, so this one asks for a removal while memory is being freed, not
    // just while hooks run.
    object->onFreed = [=](Actor&) { fourth->Owner()->DestroyNow(); };
    first->Owner()->Destroy();
    Frame();
    EXPECT_FALSE(component);
    EXPECT_FALSE(object);
    EXPECT_FALSE(fourth);
}

// While the tree goes, its last child still adds to it: a new child and a copy below its sibling,
// components on the sibling and the parent, and a rectangle in place of the parent's transform.
// DestroyNow must take all of them along, so no component is left when it returns. The two frames
// afterwards would stumble over anything still listed somewhere.
TEST_F(UpheavalTest, WhatJoinsATreeThatIsGoingGoesWithIt) {
    SceneObject* parent = Add("parent")->Owner();
    SceneObject* first = Add("first", parent)->Owner();
    Actor* last = Add("last", parent);
    last->onDestroyed = [=](Actor&) {
        Add("late", first);
        Instantiate(*last->Owner(), first);
        first->AddComponent<Actor>();
        parent->AddComponent<Actor>();
        parent->AddComponent<RectTransform>();
    };
    parent->DestroyNow();
    EXPECT_EQ(World::Get().ComponentCount(), 0u);
    Frame();
    Frame();
}

// Switching the parent off and on activates what is below it. The object that is being destroyed
// must be passed over, or the component it has just received would get its Created.
TEST_F(UpheavalTest, WhatIsGoingIsNotActivatedAgain) {
    SceneObject* parent = SceneObject::Create("parent");
    SceneObject* going = SceneObject::Create("going", parent);
    int created = 0;
    Add("child", going)->onDestroyed = [&](Actor&) {
        // Set only here, so that the child's own creation isn't counted.
        Actor::onCreated = [&](Actor&) { ++created; };
        going->AddComponent<Actor>();
        parent->SetActive(false);
        parent->SetActive(true);
    };
    going->DestroyNow();
    EXPECT_EQ(created, 0);
}

// Follows one actor through three frames. It switches itself off in Created, so the first frame
// brings neither Started nor Update. Once enabled, it starts, is disabled and enabled again within
// Started, and still updates in that same frame. The third frame adds just an update, as Started
// doesn't come twice.
TEST_F(UpheavalTest, ComponentsMaySwitchThemselvesInTheirOwnHooks) {
    std::string hooks;
    Actor::onCreated = [&](Actor& self) {
        hooks += "created ";
        self.SetEnabled(false);
    };
    Actor* actor = Add("actor");
    actor->onStarted = [&](Actor& self) {
        hooks += "started ";
        self.SetEnabled(false);
    };
    actor->onUpdate = [&](Actor& self) {
        hooks += "update ";
        self.Owner()->SetActive(false);
        self.Owner()->SetActive(true);
    };
    // Runs inside the SetEnabled(false) of Started and turns the component on again. It then
    // removes itself, so switching the owner off and on in Update leaves nothing in the text.
    actor->onDisabled = [&](Actor& self) {
        hooks += "disabled ";
        if (self.IsEnabled()) return;
        self.SetEnabled(true);
        self.onDisabled = nullptr;
    };
    Frame();
    EXPECT_EQ(hooks, "created ");
    actor->SetEnabled(true);
    Frame();
    EXPECT_EQ(hooks, "created started disabled update ");
    Frame();
    EXPECT_EQ(hooks, "created started disabled update update ");
}

// The counter serves both the sibling's start and the child's own update. Zero shows that neither
// came after the child's Started had destroyed the tree they belong to.
TEST_F(UpheavalTest, AParentMayGoInAChildsStart) {
    SceneObject* parent = Add("parent")->Owner();
    Actor* child = Add("child", parent);
    const Ref<Actor> sibling = Add("sibling", parent);
    int starts = 0;
    sibling->onStarted = [&](Actor&) { ++starts; };
    child->onStarted = [=](Actor&) { parent->DestroyNow(); };
    child->onUpdate = [&](Actor&) { ++starts; };
    Frame();
    EXPECT_EQ(starts, 0);
    EXPECT_EQ(World::Get().ComponentCount(), 0u);
}

// Starts routines in the last hooks of a component and after its end; if one of them took even its
// first step, count would no longer be 0. Two more routines end on their own, one by destroying
// its actor and one by an exception, and after three frames none may be left.
TEST_F(UpheavalTest, RoutinesDoNotOutliveTheirComponent) {
    struct Steps {
        static Routine Count(int* count) {
            for (;; co_await NextFrame()) ++*count;
        }
        // The condition destroys the routine's own actor and then reports that the wait is over.
        // The routine must end there all the same and not reach the line that counts.
        static Routine WaitFor(Actor* actor, int* count) {
            co_await WaitUntil([&] {
                if (Time::Frame() % 2 == 0) return false;
                actor->DestroyNow();
                return true;
            });
            ++*count;
        }
        // Answers no once and throws when asked again. The exception ends this routine only, and
        // asked stays at 2 because nobody asks a third time.
        static Routine Fail(int* asked) {
            co_await WaitUntil([&]() -> bool {
                if (++*asked > 1) throw std::runtime_error("broken");
                return false;
            });
        }
    };
    int count = 0, asked = 0;
    Actor* going = Add("going");
    going->onDisabled = going->onDestroyed = [&](Actor& self) { self.StartRoutine(Steps::Count(&count)); };
    going->DestroyNow();
    going->StartRoutine(Steps::Count(&count));
    Actor* waiting = Add("waiting");
    // Starts on an even frame, where the condition says no. The next frame is odd, so the actor is
    // destroyed while the routines are being run and not already in StartRoutine.
    if (Time::Frame() % 2 != 0) Frame();
    waiting->StartRoutine(Steps::WaitFor(waiting, &count));
    const RoutineHandle failing = Add("failing")->StartRoutine(Steps::Fail(&asked));
    Frame();
    Frame();
    Frame();
    EXPECT_EQ(count, 0);
    EXPECT_EQ(asked, 2);
    EXPECT_FALSE(failing.IsRunning());
    EXPECT_EQ(World::Get().Routines().Count(), 0u);
}

// Comparisons with NaN are false, so a wait that tests whether its end has been reached would go
// on for good. Both the routine and the delayed Destroy have to be through after a single frame.
TEST_F(UpheavalTest, AWaitOfNoLengthAtAllEnds) {
    struct Steps {
        static Routine Wait() { co_await WaitSeconds{std::nanf("")}; }
    };
    Actor* actor = Add("actor");
    const RoutineHandle handle = actor->StartRoutine(Steps::Wait());
    const Ref<Actor> going = Add("going");
    going->Owner()->Destroy(std::nanf(""));
    Frame();
    EXPECT_FALSE(handle.IsRunning());
    EXPECT_FALSE(going);
}

// Work passes its two waits in frames start + 1 and start + 2 and ends in the latter. The waiting
// routine must go on in that same frame, not in start + 3. The second round begins at start + 2
// and stops the work at once; a stopped routine counts as ended, so the waiting one goes on in
// start + 3.
TEST_F(UpheavalTest, WhoWaitsForAnotherRoutineGoesOnInTheStepThatEndsIt) {
    struct Steps {
        static Routine Work() {
            co_await NextFrame();
            co_await NextFrame();
        }
        static Routine Wait(Actor* other, uint64_t* end) {
            const RoutineHandle work = other->StartRoutine(Work());
            co_await work;
            *end = Time::Frame();
        }
    };
    Actor* waiting = Add("waiting");
    Actor* working = Add("working");
    uint64_t end = 0, endOfStopped = 0;
    const uint64_t start = Time::Frame();
    waiting->StartRoutine(Steps::Wait(working, &end));
    Frame();
    Frame();
    EXPECT_EQ(end, start + 2);
    waiting->StartRoutine(Steps::Wait(working, &endOfStopped));
    working->Owner()->DestroyNow();
    Frame();
    EXPECT_EQ(endOfStopped, start + 3);
}

// All objects of a scene are in the world before the first Created runs, so "first" can find
// "double" and destroy it. "double" then never gets its own Created. The two roots at the end are
// "first" and "last": the children of the template's root become roots themselves.
TEST_F(UpheavalTest, ObjectsOfASceneFindEachOtherWhenCreated) {
    auto tree = SceneObject::CreateDetached("scene");
    SceneObject::Create("first", tree.get())->AddComponent<Actor>();
    SceneObject::Create("double", tree.get())->AddComponent<Actor>();
    SceneObject::Create("last", tree.get())->AddComponent<Actor>();
    const Template scene(std::move(tree));
    std::string created;
    Actor::onCreated = [&](Actor& self) {
        created += self.Owner()->name + " ";
        if (SceneObject* other = World::Get().FindObject("double")) other->DestroyNow();
    };
    World::Get().ChangeScene("next", &scene);
    EXPECT_EQ(created, "first last ");
    EXPECT_EQ(World::Get().Roots().size(), 2u);
}

// "other" comes after "old" and would be next to update, but its scene is gone by then. The two
// components that remain are the new object's actor and its transform.
TEST_F(UpheavalTest, ASceneMayChangeInAnUpdate) {
    auto tree = SceneObject::CreateDetached("scene");
    SceneObject::Create("new", tree.get())->AddComponent<Actor>();
    const Template scene(std::move(tree));
    Actor* old = Add("old");
    int updates = 0;
    Add("other")->onUpdate = [&](Actor&) { ++updates; };
    old->onUpdate = [&](Actor&) { World::Get().ChangeScene("next", &scene); };
    Frame();
    EXPECT_EQ(updates, 0);
    EXPECT_EQ(World::Get().ComponentCount(), 2u);
    EXPECT_TRUE(World::Get().FindObject("new"));
}

// Both parts begin below a kept object. The one moved into the level goes with the level and
// doesn't hold it back; the one that became a root of its own stays.
TEST_F(UpheavalTest, ATreeIsNotKeptOverScenesForAPartFromAKeptOne) {
    SceneObject* pool = SceneObject::Create("pool");
    pool->SurviveSceneChanges();
    const Ref<SceneObject> level = SceneObject::Create("level");
    const Ref<SceneObject> used = SceneObject::Create("used", pool),
                           loose = SceneObject::Create("loose", pool);
    used->SetParent(level.Get());
    loose->SetParent(nullptr);
    World::Get().ChangeScene("next");
    EXPECT_FALSE(level);
    EXPECT_FALSE(used);
    EXPECT_TRUE(loose);
}

// The copy has to be complete before it joins the tree, or it would contain itself. The first copy
// has one child, "child". By then the object has two, "child" and that copy, so the second copy
// has two as well, even though it is placed below "child".
TEST_F(UpheavalTest, AnObjectCanBeCopiedBelowItself) {
    SceneObject* object = SceneObject::Create("object");
    SceneObject* child = SceneObject::Create("child", object);
    EXPECT_EQ(Instantiate(*object, object)->Children().size(), 1u);
    EXPECT_EQ(Instantiate(*object, child)->Children().size(), 2u);
}

// A template is only a pattern for copies. Taking a part out of it or destroying a component in it
// has no effect, and its parts don't turn up among the roots of the world.
TEST_F(UpheavalTest, PartsOfATemplateStayInIt) {
    const Template source(SceneObject::CreateDetached("tree"));
    SceneObject* part = SceneObject::Create("part", source.root.get());
    part->SetParent(nullptr);
    EXPECT_EQ(part->Parent(), source.root.get());
    part->AddComponent<Plain>()->DestroyNow();
    EXPECT_TRUE(part->GetComponent<Plain>());
    EXPECT_TRUE(World::Get().Roots().empty());
}

TEST_F(UpheavalTest, ChildrenFollowAnObjectThatGotAnotherTransform) {
    SceneObject* parent = SceneObject::Create("parent");
    const Transform* child = SceneObject::Create("child", parent)->GetTransform();
    // Read before the parent's transform is replaced, so that a position or a parent remembered
    // from the old one would show up as wrong below.
    EXPECT_EQ(child->Position(), zero3);
    parent->AddComponent<RectTransform>()->SetLocalPosition({5, 0, 0});
    EXPECT_EQ(child->Position(), Vec3(5, 0, 0));
}

// The new rectangle takes over the local position, and a change of size doesn't shift it. An
// object has a single transform: asking for another rectangle, or for a plain transform, returns
// the one it has.
TEST_F(UpheavalTest, AnObjectStaysInPlaceWhenItBecomesARectangle) {
    SceneObject* object = SceneObject::Create("object");
    object->GetTransform()->SetLocalPosition({5, 6, 7});
    auto* rect = object->AddComponent<RectTransform>();
    rect->SetSizeDelta({10, 10});
    EXPECT_EQ(rect->LocalPosition(), Vec3(5, 6, 7));
    EXPECT_EQ(object->AddComponent<RectTransform>(), rect);
    EXPECT_EQ(object->AddComponent<Transform>(), rect);
}

// The object that moves has neither a rectangle nor an image itself. The canvas must still notice
// that the image below it has left.
TEST_F(UpheavalTest, ACanvasLetsGoOfWhatMovesAwayWithAPlainObject) {
    auto* canvas = SceneObject::Create("canvas")->AddComponent<Canvas>();
    SceneObject* plain = SceneObject::Create("plain", canvas->Owner());
    SceneObject::Create("image", plain)->AddComponent<Image>();
    EXPECT_EQ(canvas->Graphics().size(), 1u);
    plain->SetParent(nullptr);
    EXPECT_TRUE(canvas->Graphics().empty());
}

// Resizing the window tells its three parts, and each adds 20 children to the window and destroys
// itself. The list of children thus grows and shrinks while it is being walked. In the end there
// are 3 times 20, or 60 children, and none of the parts.
TEST_F(UpheavalTest, ARectanglesChildrenMayChangeWhileTheyAreResized) {
    SceneObject* window = SceneObject::Create("window");
    auto* rect = window->AddComponent<RectTransform>();
    for (int i = 0; i < 3; ++i) {
        Actor* part = Add("part", window);
        part->Owner()->AddComponent<RectTransform>()->FillParent();
        // Set after FillParent, so the size the part gets there doesn't set it off.
        part->onRectChanged = [=](Actor& self) {
            for (int more = 0; more < 20; ++more) SceneObject::Create("more", window);
            self.Owner()->DestroyNow();
        };
    }
    rect->SetSizeDelta({300, 200});
    EXPECT_FALSE(window->Find("part"));
    EXPECT_EQ(window->Children().size(), 60u);
}

// A frame of 2 seconds moves the clock by 2, however many fixed steps fit into it. Ten frames of
// one fixed step each then bring exactly ten, whatever the long frame left over. At scale 0 no
// time passes, so the count stays at 10.
TEST_F(UpheavalTest, AFrameOfGivenLengthLastsExactlyThatLong) {
    int fixed = 0;
    SceneObject::Create("counter")->AddComponent<Counter>()->count = &fixed;
    const double before = Time::NowExact();
    RunFrame(2);
    EXPECT_NEAR(Time::NowExact() - before, 2, 1e-9);
    fixed = 0;
    for (int i = 0; i < 10; ++i) RunFrame(Time::fixedStep);
    EXPECT_EQ(fixed, 10);
    Time::SetScale(0);
    RunFrame(2);
    EXPECT_EQ(fixed, 10);
    // At this scale the fixed steps to catch up on would be endless, so their number per frame
    // must have a limit. The scale belongs to all tests and is set back afterwards.
    Time::SetScale(1e30f);
    RunFrame(0.1);  // comes back
    Time::SetScale(1);
}

// Each turn multiplies rounded numbers, and over 100000 of them the length would drift away from 1
// if nothing corrected it. A quaternion of another length would no longer be a pure rotation.
TEST_F(UpheavalTest, RotationsStayRotationsOverManyTurns) {
    Transform* turning = SceneObject::Create("turning")->GetTransform();
    for (int i = 0; i < 100000; ++i) turning->Rotate({0.3f, 0.7f, 0.1f});
    EXPECT_NEAR(glm::length(turning->LocalRotation()), 1, 1e-5);
}

// The exception from FieldsLoaded must not leave Instantiate. The copy is still returned, and it
// is active.
TEST_F(UpheavalTest, AFailureAfterLoadingSpoilsNothingElse) {
    auto tree = SceneObject::CreateDetached("tree");
    tree->AddComponent<Actor>();
    const Template source(std::move(tree));
    Actor::onLoaded = [](Actor&) { throw std::runtime_error("broken"); };
    const SceneObject* copy = source.Instantiate();
    EXPECT_TRUE(copy && copy->IsActiveInHierarchy());
}

// Hooks use the pool while it is taking instances back. Each call of make gives a template of its
// own, so every Spawn in the hook opens another sub pool while DespawnAll is at work, 60 in all.
// What is spawned there isn't despawned along with the rest, so the hook runs just 3 times.
TEST_F(UpheavalTest, InstancesMayUseTheirPoolWhileTheyGoBack) {
    const auto make = [] {
        auto tree = SceneObject::CreateDetached("tree");
        tree->AddComponent<Actor>();
        return std::make_shared<Template>(std::move(tree));
    };
    const auto source = make();
    SpawnPool* pool = SpawnPool::Create("pool");
    for (int i = 0; i < 3; ++i) pool->Spawn(source);
    int despawned = 0;
    std::vector<std::shared_ptr<Template>> others;
    Actor::onDespawned = [&](Actor& self) {
        ++despawned;
        // The instance is already on its way back, so a second Despawn is refused; otherwise it
        // would lie in the pool twice.
        EXPECT_FALSE(pool->Despawn(self.Owner()));
        for (int i = 0; i < 20; ++i) pool->Spawn(others.emplace_back(make()), true);
    };
    pool->DespawnAll();
    EXPECT_EQ(despawned, 3);
    EXPECT_EQ(pool->IdleCount(source.get()), 3);
    // A hook that throws doesn't keep the instance from returning. The next Spawn hands out the
    // same one, as the last to come back is the first to go out again.
    Actor::onDespawned = [](Actor&) { throw std::runtime_error("broken"); };
    SceneObject* last = pool->Spawn(source);
    EXPECT_TRUE(pool->Despawn(last));
    EXPECT_EQ(pool->Spawn(source), last);
    // Here the sub pool is deleted while one of its own instances is going back into it. The frame
    // that follows lets any postponed removal take place.
    Actor::onDespawned = [&](Actor&) { pool->DeleteSubPool(source.get()); };
    pool->Despawn(last);
    EXPECT_FALSE(pool->HasSubPool(source.get()));
    Frame();
}

}  // namespace
