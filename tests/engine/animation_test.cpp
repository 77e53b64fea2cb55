/*
 * Runs animators frame by frame and checks what they show and whom they tell: state changes,
 * blends, layers, swapped clips, sockets, skins, root motion and changes made in the middle of a
 * step. Most tests go the same way. Plan() reads the states from JSON into the shared controller,
 * State() lets the test put clips in, Make() resolves the names and builds a model on it, and
 * Frames() lets time pass. Poses are mostly read from where the hand stands, callbacks from
 * heardClips, which Reporter and Listener fill.
 */
#include <gtest/gtest.h>

#include "../allocations.h"
#include "engine/animation/animator.h"
#include "engine/animation/look_at_ik.h"
#include "engine/asset/asset_loader.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/engine_types.h"
#include "engine/frame.h"
#include "engine/reflect/json.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"

namespace {

using namespace engine;

std::vector<std::string> heardClips;

// Writes each callback of its state to heardClips as "label.in", "label.on" or "label.out" and
// then hands it to onEvent. The line is written first, so it stands even if the handler throws or
// destroys the animator.
class Reporter : public StateBehaviour {
    TARN_TYPE(Reporter, StateBehaviour, "Test.Reporter")
  public:
    static void Describe(TypeBuilder<Reporter>& type) { type.Field("label", &Reporter::label); }
    std::string label;
    // Shared by all reporters, so one handler hears every state that has one. A handler may hold
    // references to a test's locals, which is why SetUp empties it.
    static inline std::function<void(Animator&, const std::string&)> onEvent;

    void Note(Animator& animator, const char* what) {
        heardClips.push_back(label + "." + what);
        if (onEvent) onEvent(animator, heardClips.back());
    }
    void StateEntered(Animator& animator, const AnimatorStateInfo&, int) override { Note(animator, "in"); }
    void StateUpdated(Animator& animator, const AnimatorStateInfo&, int) override { Note(animator, "on"); }
    void StateLeft(Animator& animator, const AnimatorStateInfo&, int) override { Note(animator, "out"); }
};

class Listener : public Component, public ClipListener {
    TARN_TYPE(Listener, Component, "Test.Listener")
  public:
    void ClipCalled(const ClipEvent& event) override {
        heardClips.push_back(event.function + ":" + event.text);
    }
};

// A root, an arm with a hand on it, and a head, all one above the other.
std::shared_ptr<Skeleton> MakeSkeleton() {
    auto top = SceneObject::CreateDetached("top");
    SceneObject* root = SceneObject::Create("root", top.get());
    SceneObject* arm = SceneObject::Create("arm", root);
    // One unit out along x, so the hand's place tells the arm's angle: {1, 0, 0} at 0 degrees, {0,
    // 1, 0} at 90.
    SceneObject::Create("hand", arm)->GetTransform()->SetLocalPosition({1, 0, 0});
    SceneObject::Create("head", root)->GetTransform()->SetLocalPosition({0, 1, 0});
    return Skeleton::FromObjects(*top);
}

// The arm turns from `from` to `to` degrees about z in a second.
std::shared_ptr<AnimationClip> Turn(float from, float to, bool loops = false,
                                    std::vector<ClipEvent> events = {},
                                    std::vector<std::string> bones = {"root", "arm", "hand", "head"}) {
    ClipData data{.bones = std::move(bones), .loops = loops, .events = std::move(events)};
    const std::shared_ptr<Skeleton> skeleton = MakeSkeleton();
    for (int i = 0; i <= 30; ++i) {
        Pose& pose = data.steps.emplace_back(data.bones.size());
        for (size_t bone = 0; bone < data.bones.size(); ++bone) {
            // FindBone gives a negative number for a name the skeleton lacks, such as "tail".
            // Taking bone 0 instead lets a clip be made for bones that aren't there.
            const auto rest = static_cast<size_t>(std::max(skeleton->FindBone(data.bones[bone]), 0));
            const float angle =
                data.bones[bone] == "arm" ? from + (to - from) * static_cast<float>(i) / 30 : 0;
            pose.Set(bone, skeleton->RestPose().Position(rest), AngleAxis(angle, forward3), one3);
        }
    }
    std::shared_ptr<AnimationClip> clip = AnimationClip::Create(data);
    clip->name = "Turn";
    return clip;
}

std::shared_ptr<StateBehaviour> Report(const char* label) {
    auto behaviour = std::make_shared<Reporter>();
    behaviour->label = label;
    return behaviour;
}

class AnimationTest : public testing::Test {
  protected:
    void SetUp() override {
        World::Get().Clear();
        Time::Reset();
        heardClips.clear();
        Reporter::onEvent = nullptr;
        controller = std::make_shared<AnimatorController>();
    }
    void TearDown() override { World::Get().Clear(); }

    // From JSON as people write it, without clips.
    void Plan(std::string_view json) {
        std::string error;
        ASSERT_TRUE(FromJson(json, *controller, error)) << error;
        for (AnimatorLayer& layer : controller->layers) {
            for (AnimatorState& state : layer.states) state.behaviours = {Report(state.name.c_str())};
        }
    }
    // The state comes before the layer: State(1, 1) is the second state of the second layer.
    AnimatorState& State(size_t index, size_t layer = 0) { return controller->layers[layer].states[index]; }

    Animator& Make() {
        // Ties the names in transitions to states and parameters and lists the faults, of which
        // there must be none. It comes before the animator gets the controller. Calling Make()
        // again builds one more model on the same controller.
        EXPECT_EQ(controller->Resolve(), std::vector<std::string>());
        SceneObject* object = SceneObject::Create("model");
        auto* animator = object->AddComponent<Animator>();
        animator->SetSkeleton(MakeSkeleton());
        animator->SetController(controller);
        return *animator;
    }
    static void Frames(int count, double seconds = 0.1) {
        for (int i = 0; i < count; ++i) RunFrame(seconds);
    }
    static Vec3 HandOf(const Animator& animator) {
        // The fourth column is the position, measured from the model and not the world: moving the
        // object to x = 10 doesn't change it.
        return Vec3(
            animator.Bones()[static_cast<size_t>(animator.GetSkeleton()->FindBone("hand"))].AsMatrix()[3]);
    }

    std::shared_ptr<AnimatorController> controller;
};

// State() counts these from 0: idle, walk, hit, dead. Hit is a trigger that a transition uses up,
// while Die stays set. Only the way from idle to walk takes time.
constexpr const char* standAndWalk = R"({"parameters": [["Speed"], ["Hit", "Trigger"], ["Die", "Bool"]],
    "layers": [{"states": [
        {"name": "idle", "transitions": [{"to": "walk", "when": [["Speed", "Greater", 0.5]], "seconds": 0.25}]},
        {"name": "walk", "transitions": [{"to": "idle", "when": [["Speed", "Less", 0.5]], "seconds": 0}]},
        {"name": "hit", "transitions": [{"to": "idle", "exitTime": 1, "seconds": 0}]},
        {"name": "dead"}],
      "fromAny": [{"to": "dead", "when": [["Die"]], "seconds": 0}, {"to": "hit", "when": [["Hit"]], "seconds": 0}]}]})";

TEST_F(AnimationTest, StatesFollowParametersAndTellTheirBehavioursInOrder) {
    Plan(standAndWalk);
    State(2).clip = Turn(0, 90);
    Animator& animator = Make();
    Frames(2);
    EXPECT_EQ(heardClips, (std::vector<std::string>{"idle.in", "idle.on"}));
    animator.SetFloat("Speed", 3);
    heardClips.clear();
    Frames(4);  // a fade of 0.25 s: both states are in play until it is over
    // Frame by frame: walk.in, idle.on; idle.on, walk.on; idle.on, walk.on, idle.out; walk.on. A
    // state gets no "on" in the frame it enters, and during the fade the old one is updated before
    // the new.
    EXPECT_EQ(heardClips, (std::vector<std::string>{"walk.in", "idle.on", "idle.on", "walk.on", "idle.on",
                                                    "walk.on", "idle.out", "walk.on"}));
    EXPECT_TRUE(animator.CurrentState().IsName("walk"));

    animator.SetTrigger("Hit");
    Frames(1);
    EXPECT_TRUE(animator.CurrentState().IsName("hit"));
    EXPECT_FALSE(animator.GetBool("Hit"));  // the transition took it
    Frames(9);
    EXPECT_TRUE(animator.CurrentState().IsName("hit"));
    Frames(2);
    // Only "not hit" is checked here: the state goes to idle, and with Speed still at 3 idle heads
    // straight for walk.
    EXPECT_FALSE(animator.CurrentState().IsName("hit"));

    // Die stays true, so the way from any state to dead holds in each of the five frames, also in
    // dead itself.
    animator.SetBool("Die", true);
    Frames(5);
    EXPECT_TRUE(animator.CurrentState().IsName("dead"));
    EXPECT_EQ(std::count(heardClips.begin(), heardClips.end(), "dead.in"),
              1);  // not into itself again and again

    // Taken out of sight and back, as pools do, it begins anew.
    animator.Owner()->SetActive(false);
    // Set and asked for while the object is off; switching it on throws both away and starts at
    // the first state with the parameters' defaults.
    animator.SetBool("Die", true);
    animator.Play("hit");
    animator.Owner()->SetActive(true);
    Frames(1);
    EXPECT_TRUE(animator.CurrentState().IsName("idle"));
    EXPECT_FALSE(animator.GetBool("Die"));
}

TEST_F(AnimationTest, AStateTakesAsLongAsItSays) {
    Plan(
        R"({"layers": [{"states": [{"name": "hit", "speed": 2, "transitions": [{"to": "idle", "exitTime": 1, "seconds": 0}]},
                                    {"name": "idle"}]}]})");
    // A one second clip at speed 2 lasts 0.5 s, so the state is still there after five frames and
    // over after seven.
    State(0).clip = Turn(0, 90);
    Animator& animator = Make();
    Frames(5);
    EXPECT_FLOAT_EQ(animator.CurrentState().length, 0.5f);
    EXPECT_TRUE(animator.CurrentState().IsName("hit"));
    Frames(2);
    EXPECT_TRUE(animator.CurrentState().IsName("idle"));
}

TEST_F(AnimationTest, PosesBlendAndLayersMoveOnlyTheirBones) {
    Plan(R"({"layers": [{"states": [{"name": "a"}, {"name": "b"}]},
                        {"weight": 0.5, "bones": ["arm"], "states": [{"name": "none"}, {"name": "raise"}]}]})");
    State(0).clip = Turn(0, 0);
    State(1).clip = Turn(90, 90);
    State(1, 1).clip = Turn(120, 120);
    Animator& animator = Make();
    // The second layer plays "none", which has no clip, so the arm is left to the first layer.
    Frames(1);
    EXPECT_TRUE(SameVector(HandOf(animator), {1, 0, 0}));
    animator.CrossFadeInFixedTime("b", 0.2f);
    Frames(2);  // half way
    EXPECT_LT(Distance(HandOf(animator), Normalized(Vec3(1, 1, 0))), 0.01f);
    // Another one in the middle goes on from there without a jump.
    animator.CrossFadeInFixedTime("a", 0.2f);
    // A frame this short shows the pose right after the new fade starts, before it can move
    // visibly.
    Frames(1, 0.0001);
    EXPECT_LT(Distance(HandOf(animator), Normalized(Vec3(1, 1, 0))), 0.01f);
    Frames(3);
    EXPECT_LT(Distance(HandOf(animator), {1, 0, 0}), 0.001f);
    animator.Play("raise");
    Frames(1);
    // Half the weight between 0 degrees below and 120 in the layer.
    EXPECT_NEAR(Angle(HandOf(animator), right3), 60, 0.5f);
    animator.SetLayerWeight(1, 0);
    Frames(1);
    EXPECT_LT(Distance(HandOf(animator), {1, 0, 0}), 0.001f);
}

TEST_F(AnimationTest, ClipsAreLaidIntoSlotsWhileTheMotionGoesOn) {
    Plan(R"({"layers": [{"states": [{"name": "idle"}]}]})");
    Animator& animator = Make();
    const auto own = std::make_shared<AnimatorOverrideController>(controller);
    animator.SetController(own);
    Frames(6);
    EXPECT_FALSE(own->HasSlot("run"));
    EXPECT_FALSE(own->SetClip("run", Turn(0, 90)));
    EXPECT_TRUE(own->HasSlot("idle"));
    EXPECT_EQ(own->Clip("idle"), nullptr);
    EXPECT_TRUE(own->SetClip("idle", Turn(0, 90, true)));
    // No frame runs since the clip was laid in. The state's time went on without one: the first of
    // the six frames enters it, the other five make 0.5 s, where the clip is at 45 degrees.
    EXPECT_LT(Distance(HandOf(animator), Normalized(Vec3(1, 1, 0))), 0.02f);
    // Bones go by name: one that the clip lacks rests, one that the skeleton lacks is no matter.
    own->ApplyOverrides({{"idle", Turn(90, 90, true, {}, {"tail", "arm"})}, {"run", nullptr}});
    Frames(1);
    EXPECT_LT(Distance(HandOf(animator), {0, 1, 0}), 0.001f);
    // One for another skeleton is named once and plays nothing.
    int errors = 0;
    const int subscription =
        console::Subscribe([&](const LogMessage& message) { errors += message.kind == LogKind::Error; });
    own->SetClip("idle", Turn(0, 0, true, {}, {"wheel"}));
    // In each frame the arm keeps its last pose of 90 degrees instead of falling back to rest, and
    // the error isn't told again.
    for (int i = 0; i < 3; ++i) {
        Frames(1);
        EXPECT_LT(Distance(HandOf(animator), {0, 1, 0}), 0.001f);
    }
    console::Unsubscribe(subscription);
    EXPECT_EQ(errors, 1);
}

TEST_F(AnimationTest, AHeldPoseFadesIntoWhatLiesInItsSlotNow) {
    Plan(R"({"layers": [{"states": [{"name": "show"}]}]})");
    State(0).clip = Turn(90, 90);
    Animator& animator = Make();
    const auto own = std::make_shared<AnimatorOverrideController>(controller);
    animator.SetController(own);
    Frames(2);
    const Vec3 before = HandOf(animator);
    // Keeps the present pose as the start of the next fade. Without it the fade would begin from
    // the clip that now lies in the slot, and the hand would jump from 90 to 0 degrees.
    animator.HoldPose();
    own->SetClip("show", Turn(0, 0));
    animator.CrossFadeInFixedTime("show", 1);
    Frames(1, 0.01);
    EXPECT_LT(Distance(HandOf(animator), before), 0.05f);
    Frames(12);
    const Vec3 after = HandOf(animator);
    EXPECT_GT(Distance(after, before), 0.5f);
    animator.HoldPose();  // without a fade it means nothing
    Frames(1);
    EXPECT_LT(Distance(HandOf(animator), after), 0.001f);
}

TEST_F(AnimationTest, WhatRunsInsideAStepMayChangeTheAnimator) {
    Plan(standAndWalk);
    State(0).clip = Turn(0, 90, true, {{0.25f, "Foot", "left", 0}, {0.75f, "Foot", "right", 0}});
    Animator& animator = Make();
    animator.Owner()->AddComponent<Listener>();
    // Entering idle plays walk, and entering walk swaps the controller and switches the object off
    // and on, which brings the animator back to idle, so the round repeats. Four frames hold two
    // rounds, hence two walk.in.
    Reporter::onEvent = [&](Animator& from, const std::string& event) {
        if (event == "idle.in") from.Play("walk");
        if (event == "walk.in") {
            from.SetController(controller);  // takes hold when the step is over
            from.Owner()->SetActive(false);
            from.Owner()->SetActive(true);
        }
        if (event == "idle.on") throw std::runtime_error("from a behaviour");
    };
    Frames(4);
    EXPECT_EQ(std::count(heardClips.begin(), heardClips.end(), "walk.in"), 2);
    Reporter::onEvent = [](Animator& from, const std::string& event) {
        if (event == "hit.in") from.Owner()->DestroyNow();
    };
    heardClips.clear();
    animator.Play("idle");
    // About 1.5 s of a one second loop: "left" at 0.25 is passed again at 1.25, "right" at 0.75
    // only once.
    Frames(15);
    EXPECT_EQ(std::count(heardClips.begin(), heardClips.end(), "Foot:left"), 2);
    EXPECT_EQ(std::count(heardClips.begin(), heardClips.end(), "Foot:right"), 1);
    // A Ref sees its object's end. After the handler destroys the owner in the middle of the step,
    // `animator` itself must not be touched.
    const Ref<Animator> watched = &animator;
    animator.SetTrigger("Hit");
    Frames(2);
    EXPECT_FALSE(watched);
}

// Pools dress and undress models while these are switched off, and behaviours do it in the middle of a step.
TEST_F(AnimationTest, AnotherControllerOrSkeletonMayComeAtAnyTime) {
    Plan(standAndWalk);
    State(0).clip = Turn(0, 90, true);
    Animator& animator = Make();
    const auto small = std::make_shared<AnimatorController>();
    small->layers.emplace_back().bones = {"arm"};
    small->layers[0].states.emplace_back().name = "only";
    small->Resolve();
    auto top = SceneObject::CreateDetached("top");
    SceneObject* last = top.get();
    // Many more bones than the usual skeleton, with the arm last, so that sizes and indexes kept
    // from the other one don't fit.
    for (int i = 0; i < 40; ++i) last = SceneObject::Create("link " + std::to_string(i), last);
    SceneObject::Create("arm", last);
    const std::shared_ptr<Skeleton> chain = Skeleton::FromObjects(*top);
    const std::shared_ptr<RuntimeAnimatorController> controllers[] = {controller, nullptr, small};
    const std::shared_ptr<Skeleton> skeletons[] = {MakeSkeleton(), chain, nullptr};

    // The skeleton changes with each i, the controller with each third, so nine rounds in a row
    // make every pair. The calls whose results are dropped only have to work on what is there,
    // also on nothing.
    const auto dress = [&](Animator& given, size_t i) {
        given.SetSkeleton(skeletons[i % 3]);
        if (given.GetSkeleton()) {
            EXPECT_EQ(given.Bones().size(), given.GetSkeleton()->BoneCount());
        }
        given.SetController(controllers[i / 3 % 3]);
        EXPECT_EQ(given.Controller(), controllers[i / 3 % 3]);
        given.FindBone("arm");
        given.CurrentState();
        given.Bones();
    };
    // Eighteen rounds make each pair twice. Nine is odd, so a pair that meets the object switched
    // on in one half meets it switched off in the other. The two crossed fades leave a blend under
    // way when the change arrives.
    for (size_t i = 0; i < 18; ++i) {
        animator.CrossFade("walk", 0.5f);
        Frames(2);
        animator.CrossFade("idle", 0.5f);
        Frames(1);
        animator.Owner()->SetActive(i % 2 == 0);
        dress(animator, i);
        animator.Owner()->SetActive(true);
        Frames(2);
        const std::string playing = i / 3 % 3 == 0 ? "idle" : i / 3 % 3 == 1 ? "" : "only";
        EXPECT_EQ(animator.CurrentState().nameHash, playing.empty() ? 0 : AnimatorHash(playing)) << i;
    }
    for (size_t i = 0; i < 9; ++i) {
        animator.SetSkeleton(MakeSkeleton());
        animator.SetController(controller);
        bool isDone = false;
        Reporter::onEvent = [&](Animator& from, const std::string&) {
            // Once only: states entered after the change may report too and would start it again.
            if (std::exchange(isDone, true)) return;
            from.SetSkeleton(skeletons[i % 3]);
            from.FindBone("arm");
            from.SetController(controllers[i / 3]);
        };
        Frames(3);
        EXPECT_EQ(animator.Controller(), controllers[i / 3]);
        // The handler refers to isDone and i, so it goes before they do.
        Reporter::onEvent = nullptr;
    }
}

TEST_F(AnimationTest, SkinsHangOnTheBonesThatThereAre) {
    Plan(R"({"layers": [{"states": [{"name": "idle"}]}]})");
    ClipData data{.bones = {"root"}, .loops = true};
    data.steps.emplace_back(1).Set(0, {0, 2, 0}, noRotation, one3);
    State(0).clip = AnimationClip::Create(data);
    Animator& animator = Make();
    animator.GetTransform()->SetPosition({10, 0, 0});
    Frames(1);
    const auto skin = std::make_shared<Skin>();
    skin->bones = {"head", "tail"};
    // Three rows make a bone's matrix, here a shift by -1 in y that undoes the head's rest height.
    // With the root at 2 the head comes out at 2 + 1 - 1 = 2.
    for (int bone = 0; bone < 2; ++bone) {
        for (const Vec4& row : {Vec4(1, 0, 0, 0), Vec4(0, 1, 0, -1), Vec4(0, 0, 1, 0)})
            skin->rows.push_back(row);
    }
    skin->FieldsLoaded();
    Matrix places[2];
    animator.PlaceSkin(skin, places);
    EXPECT_TRUE(SameVector(Vec3(places[0][3]), {10, 2, 0}));
    EXPECT_TRUE(SameVector(Vec3(places[1][3]), {10, 2, 0})) << "a bone that is missing goes with the root";
}

TEST_F(AnimationTest, ObjectsStandForBonesAndMoveThemOnceTheAnimatorIsOff) {
    Plan(R"({"layers": [{"states": [{"name": "idle"}]}]})");
    State(0).clip = Turn(90, 90, true);
    Animator& animator = Make();
    animator.GetTransform()->SetPosition({10, 0, 0});
    EXPECT_EQ(animator.FindBone("tail"), nullptr);
    // Asking for a bone makes an object that follows it; what hangs under it is carried along, and
    // asking again gives the same object.
    SceneObject* hand = animator.FindBone("hand");
    SceneObject* arm = animator.FindBone("arm");
    SceneObject* sword = SceneObject::Create("sword", hand);
    sword->GetTransform()->SetLocalPosition({1, 0, 0});
    EXPECT_EQ(animator.FindBone("hand"), hand);
    Frames(1);
    EXPECT_LT(Distance(sword->GetTransform()->Position(), {10, 2, 0}), 0.001f);
    // The scale set on the object lasts through the frames, so the sword stands 2 from the hand
    // instead of 1.
    hand->GetTransform()->SetLocalScale(one3 * 2.f);
    Frames(2);
    EXPECT_LT(Distance(sword->GetTransform()->Position(), {10, 3, 0}), 0.001f);

    // Switched off, the direction turns round: the bones follow the objects until the animator is
    // on again and the clip takes the arm back.
    animator.SetEnabled(false);
    arm->GetTransform()->SetLocalPosition({0, 5, 0});
    arm->GetTransform()->SetLocalRotation(noRotation);
    Frames(1);
    EXPECT_LT(Distance(HandOf(animator), {1, 5, 0}), 0.001f);
    EXPECT_LT(Distance(hand->GetTransform()->Position(), {11, 5, 0}), 0.001f);
    animator.SetEnabled(true);
    Frames(1);
    EXPECT_LT(Distance(HandOf(animator), {0, 1, 0}), 0.001f);

    // A copy has sockets of its own.
    SceneObject* copy = Instantiate(*animator.Owner());
    EXPECT_EQ(copy->GetComponent<Animator>()->FindBone("hand"), copy->Find("hand"));
}

TEST_F(AnimationTest, TheHeadLooksAtItsTargetAsFarAsItTurns) {
    Plan(R"({"layers": [{"states": [{"name": "idle"}]}]})");
    State(0).clip = Turn(0, 0, true);
    Animator& animator = Make();
    auto* look = animator.Owner()->AddComponent<LookAtIK>();
    look->bones = {"head"};
    look->target = SceneObject::Create("target")->GetTransform();
    Transform* head = animator.FindBone("head")->GetTransform();
    // Holds `head` by reference, so after it is reassigned below the same lambda reads the other
    // model. The head is at height 1, level with the points.
    const auto forwardFor = [&](const Vec3& point) {
        look->target->SetPosition(point);
        Frames(1);
        return head->Forward();
    };
    EXPECT_LT(Angle(forwardFor({3, 1, 3}), {1, 0, 1}), 1);
    // The point lies 135 degrees from forward, more than the limit, so the head stops at the
    // limit.
    EXPECT_NEAR(Angle(forwardFor({3, 1, -3}), forward3), look->limit, 1);
    look->positionWeight = 0;
    EXPECT_LT(Angle(forwardFor({3, 1, 3}), forward3), 1);

    // On its object before the animator, and with nothing to turn for a while.
    SceneObject* other = SceneObject::Create("other");
    auto* early = other->AddComponent<LookAtIK>();
    early->bones = {"head"};
    early->target = look->target;
    auto* late = other->AddComponent<Animator>();
    late->SetController(controller);
    Frames(1);
    // The skeleton comes a frame late, so LookAtIK must look for its bone again and not settle for
    // having found none.
    late->SetSkeleton(MakeSkeleton());
    head = late->FindBone("head")->GetTransform();
    EXPECT_LT(Angle(forwardFor({3, 1, 3}), {1, 0, 1}), 1);
}

TEST_F(AnimationTest, WithoutASkeletonItMovesTheObjectsThatItsClipsName) {
    Plan(R"({"layers": [{"states": [{"name": "open"}]}]})");
    State(0).clip = Turn(90, 90, false, {}, {"arm"});
    SceneObject* door = SceneObject::Create("door");
    SceneObject* arm = SceneObject::Create("arm", SceneObject::Create("frame", door));
    SceneObject* other = SceneObject::Create("other", door);
    // Make() would give the animator a skeleton, so its steps are done by hand here.
    controller->Resolve();
    door->AddComponent<Animator>()->SetController(controller);
    other->GetTransform()->SetLocalPosition({3, 0, 0});
    Frames(2);
    EXPECT_NEAR(arm->GetTransform()->LocalEuler().z, 90, 0.1f);
    EXPECT_EQ(other->GetTransform()->LocalPosition(), Vec3(3, 0, 0));
}

TEST_F(AnimationTest, TheRootsWayMovesTheObjectWhenItIsTold) {
    Plan(R"({"layers": [{"states": [{"name": "walk"}]}]})");
    ClipData data{.bones = {"root"}, .loops = true};
    for (int i = 0; i <= 30; ++i) {
        data.steps.emplace_back(1).Set(0, {0, 0, static_cast<float>(i) / 15}, noRotation, one3);
    }
    State(0).clip = AnimationClip::Create(data);
    Animator& animator = Make();
    animator.applyRootMotion = true;
    animator.GetTransform()->SetEuler({0, 90, 0});
    // The clip goes 2 units a second along z, which points along x after the turn. The first frame
    // enters the state and 25 more make 2.5 s, or 5 units across two ends of the loop. The bone
    // itself stays at 0, or the way would count twice.
    Frames(26);
    EXPECT_NEAR(animator.GetTransform()->Position().x, 5, 0.01f);
    EXPECT_NEAR(animator.Bones()[0].AsMatrix()[3].z, 0, 0.001f);
}

TEST_F(AnimationTest, FaultsOfAControllerAreNamedAndCostNothingElse) {
    std::string error;
    ASSERT_TRUE(FromJson(R"({"parameters": [["Speed"]], "layers": [{"first": "fly", "states": [
        {"name": "idle", "transitions": [{"to": "walk", "exitTime": 1}, {"to": "run", "when": [["Speed"]]},
                                         {"to": "idle", "when": [["Sped"]]}, {"to": "run"}]},
        {"name": "run"}, {"name": "run"}]}]})",
                         *controller, error));
    EXPECT_EQ(controller->Resolve(),
              (std::vector<std::string>{"layers[0].states[2]: run is there already",
                                        "layers[0].first: there is no state fly",
                                        "layers[0].states[0].transitions[0]: there is no state walk",
                                        "layers[0].states[0].transitions[2]: there is no parameter Sped",
                                        "layers[0].states[0].transitions[3]: it has neither a condition nor "
                                        "an exitTime"}));
    // Only the transition to run on Speed is left; the three faulty ones are gone.
    EXPECT_EQ(State(0).transitions.size(), 1u);

    // In the game the line names the file, and the rest of it works.
    RegisterEngineTypes();
    const CompiledObjects compiled = CompileObjects(
        R"({"class": "AnimatorController", "layers": [{"first": "fly", "states": [{"name": "idle"}]}]})",
        "Assets/Wolf.controller", false);
    // The missing state is no compile error; it is reported when the packed asset is loaded.
    ASSERT_TRUE(compiled.errors.empty()) << compiled.errors[0];
    struct : AssetSource {
        std::shared_ptr<Asset> LoadAsset(std::string_view) override { return nullptr; }
    } none;
    std::vector<std::string> lines;
    const int subscription =
        console::Subscribe([&](const LogMessage& message) { lines.emplace_back(message.text); });
    const auto loaded = std::dynamic_pointer_cast<AnimatorController>(
        LoadPacked("Data", {"Assets/Wolf.controller", compiled.bytes, nullptr}, none));
    console::Unsubscribe(subscription);
    EXPECT_EQ(lines, (std::vector<std::string>{
                         "Assets/Wolf.controller: layers[0].first: there is no state fly; it is left out"}));
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->Slots(), std::vector<std::string>{"idle"});
}

TEST_F(AnimationTest, ClipsWithoutSoundNumbersAreNotPacked) {
    ClipData data{.bones = {"arm"}};
    data.steps.emplace_back(1).Set(0, {0, NAN, 0}, noRotation, one3);
    std::string error;
    EXPECT_TRUE(data.Pack(error).empty());
    EXPECT_EQ(error, "a value isn't finite");
}

TEST_F(AnimationTest, ScriptsDriveAnimators) {
    Plan(standAndWalk);
    State(1).clip = Turn(0, 90, true);
    Animator& animator = Make();
    RegisterEngineTypes();
    script::State state;
    state.Bind(script::BindFound<EngineClasses>);
    state.Globals().Set("model", animator.Owner());
    state.Globals().Set("clip", State(1).clip);
    const auto run = [&state](const char* text) {
        return state.RunText<script::Value>(text, "=test").Text();
    };
    // These are Lua globals, so later chunks can use them. Speed above 0.5 keeps walk from going
    // back to idle after the fade.
    run(R"(animator = model:GetComponent("Animator")
           own = AnimatorOverrideController(animator.controller)
           animator.controller = own
           own:SetClip("idle", clip)
           animator:CrossFade("walk", 0.5)
           animator:SetBool(Animator.Hash("Die"), false)
           animator:SetFloat("Speed", 2))");
    Frames(8);
    EXPECT_EQ(run("return animator:CurrentState():IsName('walk')"), "true");
    EXPECT_EQ(run("return animator:GetFloat('Speed') .. ' ' .. own:Clip('idle').length"), "2 1");
    EXPECT_EQ(run("return animator:FindBone('hand').name .. tostring(animator:FindBone('tail'))"), "handnil");
}

TEST_F(AnimationTest, ASteadyFrameAllocatesNothing) {
    Plan(standAndWalk);
    for (size_t i = 0; i < 2; ++i) State(i).clip = Turn(0, 90, true);
    // Reporters build strings, which would count as allocations.
    State(0).behaviours.clear();
    std::vector<Animator*> animators;
    for (int i = 0; i < 20; ++i) {
        animators.push_back(&Make());
        animators.back()->FindBone("hand");
    }
    const auto run = [&] {
        for (int i = 0; i < 10; ++i) {
            Animator::StepAll();
            for (Animator* animator : animators) {
                // Goes under and over 0.5 in each run, so both transitions and the fade are
                // measured as well.
                animator->SetFloat("Speed", i < 5 ? 0 : 1);
                animator->FindBone("hand")->GetTransform()->Position();
            }
        }
    };
    Reporter::onEvent = nullptr;
    State(1).behaviours.clear();
    Frames(2);
    // The first run lets buffers grow to the size they need; only the second is counted.
    run();
    heardClips.reserve(1000);
    const size_t before = Allocations();
    run();
    EXPECT_EQ(Allocations(), before);
}

}  // namespace
