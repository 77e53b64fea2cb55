// Random changes to the scene from within every hook, routine and later call, and from destructors.

#include <gtest/gtest.h>

#include "engine/base/console.h"
#include "engine/base/random.h"
#include "engine/base/time.h"
#include "engine/frame.h"
#include "engine/scene/spawn_pool.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"

namespace {

using namespace engine;

// Declared ahead because the hooks of `Chaos` call it and it creates further `Chaos` components
// itself.
void Act(Component* self);

// Each hook hands over to `Act`, so a change can set off a hook that makes the next change while
// the first is still under way.
class Chaos : public Component, public RectListener {
    TARN_TYPE(Chaos, Component, "Test.Chaos")
  public:
    // The destructor and `FieldsLoaded` pass null, which keeps `Act` from throwing or from
    // starting a routine on this component. An exception leaving a destructor would end the
    // process.
    ~Chaos() override { Act(nullptr); }
    void FieldsLoaded() override { Act(nullptr); }
    void Created() override { Act(this); }
    void Enabled() override { Act(this); }
    void Started() override { Act(this); }
    void FixedUpdate() override { Act(this); }
    void Update() override { Act(this); }
    void LateUpdate() override { Act(this); }
    void Disabled() override { Act(this); }
    void Destroyed() override { Act(this); }
    void ParentChanged() override { Act(this); }
    void RectChanged() override { Act(this); }
};

Random dice(0);
// All nested calls of `Act` draw on this one budget. Once it falls below zero they return at once,
// which ends the recursion between hooks and changes.
int actionsLeft = 0;
// Handles stay here after their routines have ended, so stopping one or waiting for one also meets
// finished routines.
std::vector<RoutineHandle> routines;
std::shared_ptr<Template> scene;  // of objects that do the same

// Visits a parent before its children. `call` must not change the tree, since the loops run over
// the live lists of objects.
template <class F>
void ForEachObject(std::span<SceneObject* const> objects, const F& call) {
    for (SceneObject* object : objects) {
        call(object);
        ForEachObject(object->Children(), call);
    }
}

// The upper bound of `Range` is exclusive: with three objects it gives -1 to 2, and -1 stands for
// no object. An empty world gives -1 as well.
SceneObject* AnyObject() {
    std::vector<SceneObject*> all;
    ForEachObject(World::Get().Roots(), [&](SceneObject* object) { all.push_back(object); });
    const int chosen = dice.Range(-1, static_cast<int>(all.size()));
    return chosen < 0 ? nullptr : all[static_cast<size_t>(chosen)];
}

// Takes up to three steps, each a change followed by a wait: for a frame, for the frame's end, for
// another routine, whose handle may be empty, or for a nested `Wander`.
Routine Wander(Component* self, RoutineHandle other) {
    for (int i = dice.Range(0, 4); i > 0; --i) {
        Act(self);
        switch (dice.Range(0, 4)) {
            case 0:
                co_await NextFrame();
                break;
            case 1:
                co_await EndOfFrame();
                break;
            case 2:
                co_await other;
                break;
            default:
                co_await Wander(self, {});
        }
    }
}

void Make(SceneObject* parent) {
    // Bounds the growth of the scene. The count is taken before anything is made, so copying a
    // large tree can still pass the limit.
    if (World::Get().ComponentCount() > 300) return;
    SceneObject* other = AnyObject();
    if (other && other != parent && dice.Range(0, 3) == 0) {
        Instantiate(*other, parent);
    } else {
        SceneObject::Create("object", parent)->AddComponent<Chaos>();
    }
}

void Act(Component* self) {
    if (--actionsLeft < 0) return;
    SceneObject* object = AnyObject();
    if (!object) return Make(nullptr);
    // Needs at least one component on the object, since an index is drawn from the list's size.
    Component* component =
        object
            ->Components()[static_cast<size_t>(dice.Range(0, static_cast<int>(object->Components().size())))];
    // The numbers 24 to 26 have no case and fall to `Make`, so that new objects keep replacing the
    // destroyed ones.
    switch (dice.Range(0, 27)) {
        case 0:
            return object->Destroy();
        case 1:
            return object->DestroyNow();
        case 2:
        case 3:
            return object->SetActive(!object->IsActive());
        case 4:
            return component->SetEnabled(!component->IsEnabled());
        case 5:
            // The new parent may be null, the object itself or one of its own descendants; the
            // scene has to cope with each.
            return object->SetParent(AnyObject(), dice.Range(0, 2) == 0);
        case 6:
            return component->Destroy();
        case 7:
            return component->DestroyNow();
        case 8:
            return object->SetSiblingIndex(dice.Range(0, 5));
        case 9:
            object->AddComponent<RectTransform>();
            return;
        case 10:
            object->AddComponent<Chaos>();
            return;
        case 11:
            return component->CallLater(0, [component] { Act(component); });
        case 12:
            if (self) self->StartRoutine(Wander(self, {}));
            return;
        case 13:
            // The new routine may wait for the one stored last. Its handle is stored after
            // `StartRoutine` returns, and by then nested actions may have stored others.
            routines.push_back(component->StartRoutine(
                Wander(component, routines.empty() ? RoutineHandle() : routines.back())));
            return;
        case 14:
            if (!routines.empty())
                routines[static_cast<size_t>(dice.Range(0, static_cast<int>(routines.size())))].Stop();
            return;
        case 15:
            if (dice.Range(0, 20) == 0) World::Get().ChangeScene("next", scene.get());
            if (dice.Range(0, 10) == 0) object->SurviveSceneChanges();
            return;
        case 19:
            if (RectTransform* rect = RectOf(object)) rect->SetSizeDelta({dice.Range(0.0f, 200.0f), 50});
            return;
        case 20:
            object->AddComponent<Image>();
            return;
        case 21:
            if (!object->GetComponent<Canvas>()) object->AddComponent<Canvas>();
            return;
        case 22:
            if (!object->GetComponent<LayoutGroup>()) object->AddComponent<VerticalLayoutGroup>();
            return;
        case 23:
            if (!object->GetComponent<ContentSizeFitter>()) object->AddComponent<ContentSizeFitter>();
            return;
        case 16:
            // Spawning doesn't pass through `Make`, so it needs a limit of its own.
            if (World::Get().ComponentCount() < 300) SpawnPool::Create("pool")->Spawn(scene, false, object);
            return;
        case 17:
            // The object is any from the scene, so the pool is also handed ones that it never
            // spawned.
            SpawnPool::Create("pool")->Despawn(object);
            return;
        case 18:
            if (self) throw std::runtime_error("broken");
            return;
        default:
            return Make(object);
    }
}

// A failed assertion inside the lambda leaves just the lambda, so the walk goes on; the test's
// loops ask `HasFatalFailure` to stop.
void CheckScene() {
    size_t components = 0;
    ForEachObject(World::Get().Roots(), [&](SceneObject* object) {
        const SceneObject* parent = object->Parent();
        ASSERT_TRUE(object->IsInScene());
        ASSERT_TRUE(Ref<SceneObject>(object));
        ASSERT_EQ(object->IsActiveInHierarchy(),
                  object->IsActive() && (!parent || parent->IsActiveInHierarchy()));
        for (Component* component : object->Components()) {
            ASSERT_TRUE(Ref<Component>(component));
            ASSERT_EQ(component->IsActiveAndEnabled(),
                      component->IsEnabled() && object->IsActiveInHierarchy());
        }
        components += object->Components().size();
    });
    // The world's own count must equal what the walk from the roots finds, so no component is lost
    // or counted twice.
    ASSERT_EQ(World::Get().ComponentCount(), components);
}

TEST(SceneChaos, TheSceneStaysWhole) {
    console::SetPrinted(static_cast<LogKind>(9));  // nothing
    auto tree = SceneObject::CreateDetached("scene");
    // The budget is zero here, so the hooks and destructors of the template's objects change
    // nothing yet.
    for (int i = 0; i < 3; ++i) SceneObject::Create("part", tree.get())->AddComponent<Chaos>();
    scene = std::make_shared<Template>(std::move(tree));
    // Each seed restarts the dice, and the trace names it, so a failing run can be repeated alone.
    for (uint64_t seed = 1; seed <= 20 && !testing::Test::HasFatalFailure(); ++seed) {
        SCOPED_TRACE(seed);
        dice.Seed(seed);
        for (int frame = 0; frame < 50 && !testing::Test::HasFatalFailure(); ++frame) {
            actionsLeft = 60;
            Act(nullptr);
            RunFrame(0.03);
            CheckScene();
        }
        // With a new budget the hooks go on changing the scene while it is cleared, and yet
        // nothing may remain. The second `Clear` then meets an empty world with no actions left.
        actionsLeft = 60;
        World::Get().Clear();
        actionsLeft = 0;
        routines.clear();
        EXPECT_EQ(World::Get().ComponentCount(), 0u);
        World::Get().Clear();
    }
    // Released while the budget is zero, so the destructors of the template's components find
    // nothing to do.
    scene = nullptr;
    console::SetPrinted(LogKind::Log);
}

}  // namespace
