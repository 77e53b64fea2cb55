/*
 * Checks when hooks run, when objects end, and how copies, events, routines, later calls and pools
 * behave around that. Probes write their label and the hook's name into one shared list, which the
 * tests compare with the expected order. `Frame` empties that list, runs 0.1 seconds and returns
 * what was added, while direct changes between frames are read from the list itself. The fixture
 * empties the list before a test and clears the world after it. The test of the template's
 * allocations stands outside the fixture and compares a copy with the same tree built by hand.
 */
#include <gtest/gtest.h>

#include "../allocations.h"
#include "engine/base/callback.h"
#include "engine/base/time.h"
#include "engine/frame.h"
#include "engine/scene/spawn_pool.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

std::vector<std::string> events;

class Probe : public Component {
    TARN_TYPE(Probe, Component, "Test.Probe")
  public:
    static void Describe(TypeBuilder<Probe>& type) {
        type.Field("label", &Probe::label)
            .Field("friend", &Probe::partner)
            .Field("friends", &Probe::partners);
    }
    void Note(const char* what) { events.push_back(label + "." + what); }
    void Created() override { Note("created"); }
    void Enabled() override { Note("enabled"); }
    void Started() override { Note("started"); }
    void Update() override {
        // Noted before `onUpdate` runs, so whatever that call causes stands behind "update" in the
        // list.
        Note("update");
        if (onUpdate) onUpdate();
    }
    void LateUpdate() override { Note("late"); }
    void Disabled() override { Note("disabled"); }
    void Destroyed() override { Note("destroyed"); }

    std::string label = "p";
    Ref<Component> partner;
    std::vector<Ref<SceneObject>> partners;
    std::function<void()> onUpdate;
};

// Overrides no hook, so its type must report a hook mask of zero, and it adds no events where
// objects just need some component.
class Idle : public Component {
    TARN_TYPE(Idle, Component, "Test.Idle")
};

class Remover : public Component {
    TARN_TYPE(Remover, Component, "Test.Remover")
  public:
    // Destroys a sibling while their common parent is still being activated. It needs a parent
    // with a child named "first".
    void Enabled() override { Owner()->Parent()->Find("first")->DestroyNow(); }
};

class SceneTest : public testing::Test {
  protected:
    SceneTest() { events.clear(); }
    ~SceneTest() override { World::Get().Clear(); }

    static Probe* Add(const char* label, SceneObject* parent = nullptr) {
        SceneObject* object = SceneObject::Create(label, parent);
        // Inactive while the probe is added, because `Created` would otherwise run before the
        // label is set and note "p.created". Under an inactive parent the last call doesn't wake
        // it either.
        object->SetActive(false);
        auto* probe = object->AddComponent<Probe>();
        probe->label = label;
        object->SetActive(true);
        return probe;
    }
    static std::vector<std::string> Frame() {
        events.clear();
        RunFrame(0.1);
        return events;
    }
    using Names = std::vector<std::string>;
};

// An object made in the middle of a frame is created and enabled at once, but its start, update
// and late update wait for the next frame. There all starts come before the first update.
TEST_F(SceneTest, HooksRunInOrderAndTheFirstFrameOnlyStarts) {
    Probe* a = Add("a");
    EXPECT_EQ(events, (Names{"a.created", "a.enabled"}));
    EXPECT_EQ(Frame(), (Names{"a.started", "a.update", "a.late"}));
    a->onUpdate = [&] {
        // The lookup keeps later updates from adding another "b" in each frame.
        if (!World::Get().FindObject("b")) Add("b");
    };
    EXPECT_EQ(Frame(), (Names{"a.update", "b.created", "b.enabled", "a.late"}));
    EXPECT_EQ(Frame(), (Names{"b.started", "a.update", "b.update", "a.late", "b.late"}));
    EXPECT_EQ(TypeOf<Idle>().hooks, 0);
}

TEST_F(SceneTest, InactiveParentsHoldEverythingBack) {
    SceneObject* parent = SceneObject::Create("parent");
    parent->SetActive(false);
    Probe* a = Add("a", parent);
    EXPECT_TRUE(events.empty());
    EXPECT_TRUE(Frame().empty());
    // Creation was held back as well: `Created` comes with the first activation, not with
    // `AddComponent`.
    parent->SetActive(true);
    EXPECT_EQ(events, (Names{"a.created", "a.enabled"}));
    // The parent is active already, so this must add no event.
    parent->SetActive(true);
    a->SetEnabled(false);
    EXPECT_EQ(events.back(), "a.disabled");
    EXPECT_TRUE(Frame().empty());
    a->SetEnabled(true);
    parent->SetActive(false);
    // The list was emptied by the last `Frame`, so it holds just these two. Enabling again doesn't
    // repeat `Created`.
    EXPECT_EQ(events, (Names{"a.enabled", "a.disabled"}));
}

// `DestroyNow` ends "a" within its update, so it gets no late update. `Destroy` lets "b" finish
// the frame, and its last hooks follow its late update.
TEST_F(SceneTest, DestroyedInItsOwnUpdateEndsAtOnceOrWithTheFrame) {
    Probe* a = Add("a");
    Probe* b = Add("b");
    // The raw pointers dangle after the frame; the references turn false and can still be asked.
    const Ref<Probe> refA = a, refB = b;
    Frame();
    a->onUpdate = [=] { a->Owner()->DestroyNow(); };
    b->onUpdate = [=] { b->Owner()->Destroy(); };
    EXPECT_EQ(Frame(), (Names{"a.update", "a.disabled", "a.destroyed", "b.update", "b.late", "b.disabled",
                              "b.destroyed"}));
    EXPECT_FALSE(refA);
    EXPECT_FALSE(refB);
    EXPECT_TRUE(Frame().empty());
    EXPECT_EQ(World::Get().ComponentCount(), 0u);
}

// The exception costs "a" the rest of that one update. "b" is updated and "a" still gets its late
// update in the same frame.
TEST_F(SceneTest, AnExceptionEndsItsHookOnly) {
    Probe* a = Add("a");
    Add("b");
    Frame();
    a->onUpdate = [] { throw std::runtime_error("broken"); };
    EXPECT_EQ(Frame(), (Names{"a.update", "b.update", "a.late", "b.late"}));
}

// The remover is enabled after "first" and takes it away, which shortens the list of children
// during the walk. "last" must still be activated, neither skipped nor met twice.
TEST_F(SceneTest, HooksMayTakeTheTreeApartThatIsBeingActivated) {
    SceneObject* parent = SceneObject::Create("parent");
    parent->SetActive(false);
    Add("first", parent);
    SceneObject::Create("remover", parent)->AddComponent<Remover>();
    Add("last", parent);
    parent->SetActive(true);
    EXPECT_EQ(events, (Names{"first.created", "first.enabled", "first.disabled", "first.destroyed",
                             "last.created", "last.enabled"}));
}

TEST_F(SceneTest, CopiesTakeFieldsAndPointInwards) {
    auto tree = SceneObject::CreateDetached("tree");
    auto* a = tree->AddComponent<Probe>();
    Template source(std::move(tree));
    SceneObject* outside = SceneObject::Create("outside");
    a->label = "copied";
    // One reference to the tree's own component, one to its root and one to an object outside, to
    // show which of them the copy redirects.
    a->partner = a;
    a->partners = {source.root.get(), outside};
    // `onUpdate` isn't among the described fields, so the copy must not have it. Otherwise the
    // frame at the end would run `FAIL`.
    a->onUpdate = [] { FAIL(); };
    // A detached tree runs no hooks, not even on a component with all fields set.
    EXPECT_TRUE(events.empty());

    SceneObject* copy = source.Instantiate(outside);
    auto* made = copy->GetComponent<Probe>();
    EXPECT_EQ(events, (Names{"copied.created", "copied.enabled"}));
    // References into the copied tree now point to the copy's own parts, while the one to
    // "outside" stays as it was.
    EXPECT_EQ(made->partner, made);
    EXPECT_EQ(made->partners[0], copy);
    EXPECT_EQ(made->partners[1], outside);
    Frame();
}

TEST_F(SceneTest, SceneChangeKeepsMarkedTrees) {
    Probe* kept = Add("kept");
    Probe* child = Add("child", kept->Owner());
    // Marked on the child, but the whole tree stays: the parent "kept" is found after the change
    // too.
    child->Owner()->SurviveSceneChanges();
    const Ref<Probe> gone = Add("gone");
    World::Get().ChangeScene("next");
    EXPECT_FALSE(gone);
    EXPECT_EQ(World::Get().FindComponents<Probe>(), (std::vector<Probe*>{kept, child}));
}

// The first listener empties the event and destroys "a". The call goes on with the listeners it
// began with: the one bound to "a" is skipped, since its object is gone, and the free one still
// counts, which makes 2.
TEST_F(SceneTest, CallbacksEndWithTheirObjectAndEventsCallASnapshot) {
    Probe* a = Add("a");
    Event<> event;
    int calls = 0;
    event.Add(Callback<void()>(a, [&] {
        ++calls;
        event.Clear();
        a->Owner()->DestroyNow();
    }));
    event.Add(a, &Probe::Update);
    event.Add([&] { ++calls; });
    events.clear();
    event();
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(events, (Names{"a.disabled", "a.destroyed"}));
    EXPECT_TRUE(event.IsEmpty());
    EXPECT_EQ(Callback<void()>(a, &Probe::Update), Callback<void()>(a, &Probe::Update));
}

// A routine runs at once up to its first real wait, so awaiting `Inner(false)` costs no frame.
// Afterwards it goes on between the updates and the late updates, or behind the late updates when
// it awaits `EndOfFrame`.
TEST_F(SceneTest, RoutinesWaitNestAndEndWithTheirObject) {
    Probe* a = Add("a");
    struct Steps {
        static Routine Inner(bool wait) {
            events.push_back("inner");
            if (wait) co_await NextFrame();
            events.push_back("inner end");
        }
        static Routine Outer() {
            co_await Inner(false);
            co_await Inner(true);
            events.push_back("outer");
            co_await WaitSeconds{0.15f};
            events.push_back("waited");
            co_await EndOfFrame();
            events.push_back("end of frame");
            co_await NextFrame();
            events.push_back("never");
        }
    };
    Frame();
    events.clear();
    const RoutineHandle handle = a->StartRoutine(Steps::Outer());
    EXPECT_EQ(events, (Names{"inner", "inner end", "inner"}));
    EXPECT_EQ(Frame(), (Names{"a.update", "inner end", "outer", "a.late"}));
    // The wait of 0.15 seconds began in the frame before. This frame brings it to 0.1, the next to
    // 0.2, and there "waited" appears.
    EXPECT_EQ(Frame(), (Names{"a.update", "a.late"}));
    EXPECT_EQ(Frame(), (Names{"a.update", "waited", "a.late", "end of frame"}));
    // Deactivation ends the routine for good. Activating again doesn't resume it, so the next
    // frame has just the update and the late update.
    a->Owner()->SetActive(false);
    EXPECT_FALSE(handle.IsRunning());
    a->Owner()->SetActive(true);
    EXPECT_EQ(Frame().size(), 2u);
    EXPECT_EQ(World::Get().Routines().Count(), 0u);
}

TEST_F(SceneTest, ARoutineThatStopsItselfRunsToItsNextWait) {
    Probe* a = Add("a");
    RoutineHandle handle;
    struct Steps {
        static Routine Stop(RoutineHandle* handle) {
            // The handle is passed to `StartRoutine` to be filled before the first step, so the
            // routine can already find and stop itself here.
            EXPECT_TRUE(handle->IsRunning());
            handle->Stop();
            events.push_back("on");
            co_await NextFrame();
            // Stopping doesn't cut the running step short, so "on" is noted, but the wait after it
            // never returns.
            events.push_back("never");
        }
        static Routine Fail() {
            co_await NextFrame();
            throw std::runtime_error("broken");
        }
    };
    events.clear();
    a->StartRoutine(handle, Steps::Stop(&handle));
    const RoutineHandle failing = a->StartRoutine(Steps::Fail());
    EXPECT_EQ(events, (Names{"on"}));
    Frame();
    Frame();
    EXPECT_FALSE(failing.IsRunning());
    EXPECT_EQ(World::Get().Routines().Count(), 0u);
}

// Long texts, so that one that ended twice or too soon would be noticed.
TEST_F(SceneTest, RoutinesGiveBackWhatTheyFoundOut) {
    // Awaiting something with a `Done` method waits until that answers true, and then gives the
    // awaited value back.
    struct Load {
        bool isDone = false;
        std::string text = "a load, which tells by itself when it is done";
        bool Done() const { return isDone; }
    };
    // Static because the functions of a local struct can't use the ordinary variables around it.
    static Names found;
    struct Steps {
        static std::string Double(const std::string& text) {
            // Thrown on the worker. It has to arrive at the `co_await` of `Read` and from there in
            // the routine that awaits `Read`.
            if (text.empty()) throw std::runtime_error("there is nothing to be doubled");
            return text + text;
        }
        static RoutineOf<std::string> Read(std::string text, bool waits) {
            if (waits) co_await NextFrame();
            co_return co_await InBackground(Double, text);
        }
        static RoutineOf<std::unique_ptr<std::string>> Known(std::string text) {
            co_return std::make_unique<std::string>(std::move(text));
        }
        static Routine All(std::shared_ptr<Load> load) {
            found.push_back(*co_await Known("known at once, without a frame in between"));
            const std::string text = co_await Read("read by a worker. ", true);
            found.push_back(text);
            const std::shared_ptr<Load> same = co_await std::shared_ptr<Load>(load);
            found.push_back(same->text);
            // The copy is made after the shared load was done, so its own `isDone` is already
            // true. Copied earlier, it would never finish, because the test sets just the
            // original.
            const Load copy = co_await Load(*load);
            found.push_back(copy.text);
            try {
                co_await Read("", false);
            } catch (const std::exception& error) {
                found.push_back(error.what());
            }
            // Nobody catches this one, so it ends the whole routine and the line after it isn't
            // reached.
            co_await InBackground([] { throw std::runtime_error("nobody catches this"); });
            found.push_back("never");
        }
    };
    Probe* a = Add("a");
    const auto load = std::make_shared<Load>();
    const RoutineHandle handle = a->StartRoutine(Steps::All(load));
    EXPECT_EQ(found, (Names{"known at once, without a frame in between"}));
    const auto runFrames = [&] {
        for (int i = 0; i < 5; ++i) {
            // Finishing the work first means its result is there for the frame that follows. Five
            // rounds are more than the steps between two checks need.
            FinishBackgroundWork();
            Frame();
        }
    };
    runFrames();
    EXPECT_EQ(found.back(), "read by a worker. read by a worker. ");
    // Until now the routine waited for the load, which is why the doubled text was still the last
    // entry.
    load->isDone = true;
    runFrames();
    EXPECT_FALSE(handle.IsRunning());
    EXPECT_EQ(found,
              (Names{"known at once, without a frame in between", "read by a worker. read by a worker. ",
                     load->text, load->text, "there is nothing to be doubled"}));
}

// Later calls belong to the component but, unlike routines, don't stop while its object is
// inactive.
TEST_F(SceneTest, LaterCallsGoOnWhileInactiveAndCanBeCancelledByName) {
    Probe* a = Add("a");
    int late = 0, cancelled = 0, repeated = 0;
    a->CallLater(0, [&] { ++late; });
    a->CallLater(
        0.15f, [&] { ++cancelled; }, "move");
    // The first call comes with the next frame, the second 0.2 seconds later: one after the first
    // frame, two after the third.
    a->CallEvery(0.2f, [&] { ++repeated; });
    a->Owner()->SetActive(false);
    Frame();
    EXPECT_EQ(late, 1);
    EXPECT_EQ(repeated, 1);
    // After 0.1 of its 0.15 seconds, so the named call never runs.
    a->CancelCalls("move");
    Frame();
    Frame();
    EXPECT_EQ(repeated, 2);
    // Destroying the object ends the repeating call; five more frames leave the count at 2.
    a->Owner()->Destroy(0);
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_EQ(repeated, 2);
    EXPECT_EQ(cancelled, 0);
}

TEST_F(SceneTest, APoolKeepsAFewIdleInstancesAlsoWhenItsGroupIsInactive) {
    const auto source = std::make_shared<Template>(SceneObject::CreateDetached("spark"));
    SpawnPool* pool = SpawnPool::Create("sparks");
    pool->Owner()->SetActive(false);
    // Five idle instances outlive the first frame, as 0.1 seconds is less than the delay of 0.15.
    // By the third frame all above two are gone, although the pool's own object is inactive.
    pool->CreateSubPool(source, {.cullDespawned = true, .cullAbove = 2, .cullDelay = 0.15f});
    std::vector<SceneObject*> sparks;
    for (int i = 0; i < 5; ++i) sparks.push_back(pool->Spawn(source));
    for (SceneObject* spark : sparks) pool->Despawn(spark);
    Frame();
    EXPECT_EQ(pool->IdleCount(source.get()), 5);
    Frame();
    Frame();
    EXPECT_EQ(pool->IdleCount(source.get()), 2);
}

TEST_F(SceneTest, PlacesFollowParents) {
    Transform* parent = SceneObject::Create("parent")->GetTransform();
    parent->SetPosition({1, 0, 0});
    parent->SetEuler({0, 90, 0});
    Transform* child = SceneObject::Create("child", parent->Owner())->GetTransform();
    // The quarter turn around y carries the child's local z to the world's x, so 2 ahead of a
    // parent at x = 1 is x = 3.
    child->SetLocalPosition({0, 0, 2});
    EXPECT_TRUE(SameVector(child->Position(), {3, 0, 0}));
    EXPECT_TRUE(SameVector(child->Forward(), right3));
    // Leaving the parent keeps the place and the turn in the world, so the local values become
    // what the world values were.
    child->Owner()->SetParent(nullptr);
    EXPECT_TRUE(SameVector(child->LocalPosition(), {3, 0, 0}));
    EXPECT_NEAR(child->Euler().y, 90, 1e-3);
    // An object can't be its own parent; the call leaves it where it was.
    parent->Owner()->SetParent(parent->Owner());
    EXPECT_EQ(parent->Owner()->Parent(), nullptr);
}

TEST_F(SceneTest, NoTreeIsTooDeepToBeWalked) {
    SceneObject* top = SceneObject::Create("top");
    SceneObject* deepest = top;
    // The loop ends by the exception alone. `deepest` keeps the last node that was made, since a
    // failing `Create` assigns nothing.
    EXPECT_THROW(for (;;) deepest = SceneObject::Create("node", deepest), std::length_error);
    EXPECT_THROW(Instantiate(*SceneObject::Create("other"), deepest), std::length_error);
    // One more level on top would push the deepest node over the limit, so the move is refused,
    // here without an exception.
    top->SetParent(SceneObject::Create("above"));
    EXPECT_EQ(top->Parent(), nullptr);
}

TEST(Template, ACopyAllocatesNoMoreThanItsObjectsNeed) {
    const auto build = [](SceneObject* root) {
        for (int i = 1; i < 20; ++i) SceneObject::Create("node", root)->AddComponent<Idle>();
        return root;
    };
    const auto allocationsOf = [](const auto& make) {
        make()->DestroyNow();  // makes room in lists that everybody shares
        const size_t before = Allocations();
        SceneObject* made = make();
        // Taken before the object is destroyed, so the difference covers the making alone.
        const size_t allocations = Allocations() - before;
        made->DestroyNow();
        return allocations;
    };
    auto tree = SceneObject::CreateDetached("root");
    build(tree.get());
    const Template source(std::move(tree));
    // Both sides make a root with 19 children, each with an `Idle`; copying may not allocate more
    // than building by hand.
    EXPECT_LE(allocationsOf([&] { return source.Instantiate(); }),
              allocationsOf([&] { return build(SceneObject::Create("root")); }));
}

}  // namespace
