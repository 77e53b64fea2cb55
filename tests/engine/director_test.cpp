/*
 * Plays sequences of timed items and compares what the items hear, as one line of text, with what
 * is expected. Items are components on objects below the scene or below a track group, which
 * supplies their actor. A sequence is either played through frames or moved with SetTime, and the
 * two tell items different things: passing a moment triggers it, while jumping there also says how
 * far in it is. Later tests use the engine's own items, such as cameras, walks and curves, and
 * look at the objects they move. The text and the hook that Hear calls are shared, so the fixture
 * clears them around each test.
 */
#include <fstream>
#include <gtest/gtest.h>

#include "../allocations.h"
#include "../paths.h"
#include "engine/animation/animator.h"
#include "engine/asset/asset_loader.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/console.h"
#include "engine/director/curve_clip.h"
#include "engine/director/sequence.h"
#include "engine/director/standard_items.h"
#include "engine/engine_types.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/scene/spawn_pool.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

// What items heard, such as "fade( fade=0.5 fade)"; and what they do then.
std::string heard;
// Called after the text was added, from inside the item's own call, so it can act on the sequence
// in the middle of its work.
std::function<void(const std::string&)> onHeard;

void Hear(const std::string& what) {
    heard += heard.empty() ? what : " " + what;
    if (onHeard) onHeard(what);
}
// Two decimals hide the rounding errors that different frame lengths add up to.
std::string Number(float value) {
    return Format("{0}", std::round(value * 100) / 100);
}

class Fading : public GlobalAction {
    TARN_TYPE(Fading, GlobalAction, "Test.Fading")
  public:
    void Trigger() override { Hear(Owner()->name + "("); }
    void UpdateTime(float time, float) override {
        // Only the last update is written down, as the number of those before it depends on the
        // frame rate. An action of length 0 is at its end at once, which gives "blink=0".
        if (time >= duration) Hear(Owner()->name + "=" + Number(time));
    }
    void End() override { Hear(Owner()->name + ")"); }
    void SetTime(float time, float) override { Hear(Owner()->name + ":" + Number(time)); }
    void ReverseTrigger() override { Hear("(" + Owner()->name); }
    void ReverseEnd() override { Hear(")" + Owner()->name); }
    void Stop() override { Hear(Owner()->name + "."); }
    void Pause() override { Hear(Owner()->name + "|"); }
    void Resume() override { Hear(Owner()->name + ">"); }
};

// The mark stands behind the name when it is passed forwards and in front when backwards; a jump
// adds the seconds since the event.
class Wave : public ActorEvent {
    TARN_TYPE(Wave, ActorEvent, "Test.Wave")
  public:
    void Trigger(SceneObject* actor) override { Hear(actor->name + "!"); }
    void SetTimeTo(SceneObject* actor, float time) override { Hear(actor->name + ":" + Number(time)); }
    void Reverse(SceneObject* actor) override { Hear("!" + actor->name); }
};

class Walk : public ActorAction {
    TARN_TYPE(Walk, ActorAction, "Test.Walk")
  public:
    void Trigger(SceneObject* actor) override { Hear(actor->name + "("); }
    void SetTime(SceneObject* actor, float time, float) override { Hear(actor->name + ":" + Number(time)); }
    void End(SceneObject* actor) override { Hear(actor->name + ")"); }
};

class DirectorTest : public testing::Test {
  protected:
    DirectorTest() {
        scene = SceneObject::Create("scene");
        sequence = scene->AddComponent<Sequence>();
        sequence->SetDuration(10);
        sequence->onFinished.Add([this] { ++ends; });
        // Collects all the messages logged during a test, so that tests can check the engine's
        // warnings or that there are none.
        log = console::Subscribe([this](const LogMessage& message) { lines.emplace_back(message.text); });
        heard.clear();
    }
    ~DirectorTest() override {
        // The hook may refer to locals of a test that has ended, so it goes before the world is
        // cleared. The subscription refers to this fixture and must not outlive it.
        onHeard = nullptr;
        console::Unsubscribe(log);
        World::Get().Clear();
    }

    template <class T>
    static T* Add(SceneObject* parent, std::string_view name, float at, float duration = 0) {
        T* item = SceneObject::Create(name, parent)->AddComponent<T>();
        item->fireTime = at;
        // Only actions have a length; for an event the argument is ignored.
        if constexpr (std::is_base_of_v<SequenceAction, T>) item->duration = duration;
        return item;
    }
    template <class Group = ActorTrackGroup>
    Group* Track(SceneObject* actor) {
        Group* group = SceneObject::Create("track", scene)->AddComponent<Group>();
        // Without an actor the group stays empty, which is what the test of missing actors needs.
        if (actor) group->SetActor(actor->GetTransform());
        return group;
    }
    static void Frames(int count, double seconds = 0.1) {
        for (int i = 0; i < count; ++i) RunFrame(seconds);
    }
    // Plays on; what was heard since the last call.
    static std::string After(int frames, double seconds = 0.1) {
        Frames(frames, seconds);
        // Empties the text as it hands it out, so the next call shows only what is new.
        return std::exchange(heard, {});
    }

    SceneObject* scene;
    Sequence* sequence;
    int ends = 0;
    std::vector<std::string> lines;
    int log;
};

TEST_F(DirectorTest, ItemsHearTheSameInTheSameOrderAtAnyFrameRate) {
    // "clear" is created first, but "dark" ends at 1 just as it begins, and endings come first.
    // "last" ends at 10 together with the sequence and still hears it. "cut" would go on until
    // 14.9, so it hears no end, only that it is stopped.
    Add<Fading>(scene, "clear", 1, 0.5f);
    Add<Fading>(scene, "dark", 0, 1);  // makes room for the other
    Add<Fading>(scene, "blink", 3, 0);
    Add<Fading>(scene, "last", 9.5f, 0.5f);
    Add<Fading>(scene, "cut", 9.9f, 5);
    Add<Wave>(Track(SceneObject::Create("hero"))->Owner(), "wave", 1.2f);
    // From many frames a second to a single frame that is longer than the whole sequence.
    for (const double frame : {1.0 / 240, 1.0 / 30, 0.7, 20.0}) {
        ends = 0;
        heard.clear();
        Frames(2, 0.01);
        sequence->Play();
        // Runs on past 10 seconds by more than a frame, so the end is surely reached at each rate.
        for (double time = 0; time < 10.5 + frame; time += frame) RunFrame(frame);
        EXPECT_EQ(heard,
                  "dark( dark=1 dark) clear( hero! clear=0.5 clear) blink( blink=0 blink) last( cut( "
                  "last=0.5 last) "
                  "clear. dark. blink. last. cut.")
            << frame;
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(sequence->State(), SequenceState::Inactive);
    }
}

TEST_F(DirectorTest, JumpsTellWhoeverIsMet) {
    Add<Fading>(scene, "a", 1, 2);
    Add<Wave>(Track(SceneObject::Create("hero"))->Owner(), "wave", 2);
    Add<Fading>(scene, "b", 4, 2);
    // The rows build on each other: each jump starts where the one before it landed. The actions
    // cover 1 to 3 and 4 to 6 and the event is at 2, so a jump to 2.5 gives "hero:0.5 a:1.5". An
    // action passed over whole hears its full length first and then the seconds since its start,
    // as in "b:2 b:3" at 7.
    const struct {
        float to;
        const char* hears;
    } jumps[] = {
        {0.5f, ""},
        {1.5f, "a( a:0.5"},
        {2.5f, "hero:0.5 a:1.5"},
        {3.5f, "a=2 a)"},  // begun, so it ends
        {7, "b:2 b:3"},    // jumped over
        {5, ")b b( b:1"},  // which hasn't begun before
        {2.5f, "(b )a a:1.5"},
        {0, "!hero (a"},
        {INFINITY, "hero:8 a:2 a:9 b:2 b:6"},
        {NAN, ")b (b )a !hero (a"},
        {-1, ""},
    };
    for (const auto& jump : jumps) {
        // Times are kept within 0 and 10: infinity lands on 10, hence "hero:8" for the event at 2,
        // while NaN and -1 land on 0.
        sequence->SetTime(jump.to);
        EXPECT_EQ(std::exchange(heard, {}), jump.hears) << jump.to;
        EXPECT_EQ(sequence->State(), SequenceState::Inactive);
    }
    // As rooms do that begin again: rewound, a little way in, played on.
    Frames(2);
    sequence->SetTime(8);
    sequence->Stop();
    heard.clear();
    sequence->SetTime(1);
    sequence->Play();
    // Twelve frames lead from 1 to about 2.2, past the event at 2 but not to the end of a at 3.
    EXPECT_EQ(After(12), "a( a:0 hero!");
    EXPECT_EQ(ends, 0) << "it was idle when it was stopped";
}

TEST_F(DirectorTest, PausesStopsAndSkips) {
    int pauses = 0;
    sequence->onPaused.Add([&] { ++pauses; });
    Add<Fading>(scene, "a", 0, 2);
    Add<Fading>(scene, "b", 5, 1);
    sequence->Skip();
    EXPECT_EQ(ends, 1) << "whoever waits for it to begin is released";
    // Skips again from within the end of a skip. That must count one end only and not call itself
    // for ever, so the total is 2 here.
    const Event<>::Listener skipper(sequence, &Sequence::Skip);
    sequence->onFinished.Add(skipper);
    sequence->Skip();
    sequence->onFinished.Remove(skipper);
    // Back to 1, from which the counts further down go on.
    EXPECT_EQ(std::exchange(ends, 1), 2);
    Frames(2);
    sequence->Play();
    EXPECT_EQ(After(3), "a(");
    sequence->Pause();
    const float time = sequence->Time();
    EXPECT_EQ(After(5), "a|");
    EXPECT_EQ(sequence->Time(), time);
    sequence->Play();
    EXPECT_EQ(After(1), "a>");
    EXPECT_EQ(pauses, 1);

    scene->SetActive(false);
    Frames(5);
    scene->SetActive(true);
    // Five frames would have added 0.5 seconds, far more than the tolerance lets through.
    EXPECT_NEAR(sequence->Time(), time + 0.1f, 0.11f) << "it rests with its object";

    sequence->canSkip = false;
    sequence->Skip();
    EXPECT_EQ(sequence->State(), SequenceState::Playing);
    sequence->canSkip = true;
    sequence->Skip();
    // What is under way runs to its end; what hasn't begun is passed over like in a jump to 10, so
    // b hears its length 1 and then 5. The stops come last.
    EXPECT_EQ(std::exchange(heard, {}), "a=2 a) b:1 b:5 a. b.");
    EXPECT_EQ(ends, 2);
    sequence->Play();
    Frames(2);
    sequence->Stop();
    EXPECT_EQ(ends, 3);
}

// Whatever an item or a listener does to the sequence in the middle of a call, it goes on soundly.
TEST_F(DirectorTest, CallsMayMoveEndAndDestroyIt) {
    // Each act is tried at each moment below, so a new act or moment is tested with all the
    // others.
    const std::function<void(Sequence&)> acts[] = {
        [](Sequence& s) { s.Stop(); },
        [](Sequence& s) { s.Skip(); },
        [](Sequence& s) { s.SetTime(0); },
        [](Sequence& s) { s.SetTime(9); },
        [](Sequence& s) { s.Pause(); },
        [](Sequence& s) { s.Owner()->SetActive(false); },
        [](Sequence& s) { s.Owner()->DestroyNow(); },
        [](Sequence& s) { throw std::runtime_error("broken"); },
    };
    for (const auto& act : acts) {
        for (const char* moment : {"a(", "a=1", "a)", "b:1", "b.", "a|", "end"}) {
            SceneObject* own = SceneObject::Create("own");
            // The act may destroy the sequence. The Ref is empty from then on, which is why it is
            // asked again before each further call.
            const Ref<Sequence> played = own->AddComponent<Sequence>();
            played->SetDuration(5);
            Add<Fading>(own, "a", 0, 1);
            Add<Fading>(own, "b", 2, 1);
            bool done = false;
            onHeard = [&](const std::string& what) {
                // The exchange comes last, so the act counts as done only if its moment has come
                // while the sequence lives, and it happens once, although acts such as SetTime(0)
                // bring the moment back.
                if (what == moment && played && !std::exchange(done, true)) act(*played);
            };
            played->onFinished.Add([] { Hear("end"); });
            Frames(2);
            played->Play();
            // About 0.6 seconds in, a has begun and hears the pause. The five frames after it pass
            // its end at 1, and the skip then brings b, which starts at 2, its time, the stop and
            // the end.
            Frames(3, 0.2);
            if (played) played->Pause();
            if (played) played->Resume();
            Frames(5, 0.2);
            if (played) played->Skip();
            Frames(1);
            // Makes sure that the moment was met at all; otherwise the round would have tested
            // nothing.
            EXPECT_TRUE(done) << moment;
            if (played) {
                played->Stop();
                EXPECT_EQ(played->State(), SequenceState::Inactive);
                EXPECT_EQ(played->Time(), 0);
                own->DestroyNow();
            }
        }
    }
}

TEST_F(DirectorTest, ActorsMayBeMissingComeLateAndChange) {
    ActorTrackGroup* track = Track(nullptr);
    Add<Wave>(track->Owner(), "wave", 0.1f);
    Add<Wave>(track->Owner(), "wave", 0.2f);
    Add<Walk>(track->Owner(), "walk", 0, 5);
    Add<Wave>(scene, "lost", 0.1f);
    Add<Fading>(scene, "late", 12, 1);
    Frames(2);
    sequence->Play();
    EXPECT_EQ(After(5), "");
    // The group is named once, though three items below it miss their actor.
    EXPECT_EQ(lines,
              (std::vector<std::string>{
                  "scene(Sequence) ends after 10 s, so late(Test.Fading) at 12 s never comes",
                  "scene(Sequence): track(ActorTrackGroup) has no actor",
                  "scene(Sequence): lost(Test.Wave) stands below no track group, so it has no actor"}));
    track->SetActor(SceneObject::Create("hero")->GetTransform());
    // The two events at 0.1 and 0.2 are over and aren't made up for; only the walk, which lasts
    // until 5, takes the new actor in and tells it the time.
    EXPECT_EQ(After(1), "hero( hero:0.6") << "the action that is under way";
    SceneObject* dressed = SceneObject::Create("dressed");
    track->SetActor(dressed->GetTransform());
    // The newcomer begins the action anew, while the actor it replaces hears nothing more.
    EXPECT_EQ(After(1), "dressed( dressed:0.7");
    dressed->DestroyNow();
    // The walk's end at 5 falls into these frames, but its actor is gone, so nobody is told.
    EXPECT_EQ(After(50), "");
}

TEST_F(DirectorTest, CamerasAreCutToAndHungOnBones) {
    const auto makeCamera = [this](const char* name) {
        // The object in between gives the camera a parent of its own to come back to, and the
        // offset below shows whether its place there is restored too.
        SceneObject* object = SceneObject::Create(name, SceneObject::Create("place", scene));
        object->GetTransform()->SetLocalPosition({0, 1, 0});
        object->AddComponent<Camera>()->SetEnabled(false);
        return object;
    };
    SceneObject *near = makeCamera("near"), *far = makeCamera("far"), *player = SceneObject::Create("player");
    player->AddComponent<Camera>();
    ActorTrackGroup *nearTrack = Track(near), *farTrack = Track(far), *playerTrack = Track(player);
    Add<SelectCameraEvent>(nearTrack->Owner(), "cut", 0);
    Add<SelectCameraEvent>(farTrack->Owner(), "cut", 1);
    Add<SelectCameraEvent>(playerTrack->Owner(), "cut", 2);
    const auto shown = [&](float time) {
        sequence->SetTime(time);
        std::string names;
        for (SceneObject* camera : {near, far, player}) {
            if (camera->GetComponent<Camera>()->IsEnabled()) names += camera->name + " ";
        }
        return names;
    };
    // The player's camera stands outside the scene and stays on through the cuts to the others;
    // near and far take turns. The last two lines go back in time and must find the same cameras
    // as before.
    EXPECT_EQ(shown(0.5f), "near player ");
    EXPECT_EQ(shown(1.5f), "far player ");
    EXPECT_EQ(shown(2.5f), "player ");
    EXPECT_EQ(shown(1.5f), "far player ");
    EXPECT_EQ(shown(0.5f), "near player ");

    // Two events hang one camera on an actor of the world, which goes on living when the scene goes.
    SceneObject* actor = SceneObject::Create("actor");
    SceneObject* bone = SceneObject::Create("bone", actor);
    bone->GetTransform()->SetLocalPosition({5, 0, 0});
    auto* first = Add<SetParentEvent>(nearTrack->Owner(), "hang", 3);
    auto* second = Add<SetParentEvent>(nearTrack->Owner(), "hang", 4);
    first->parent = actor;
    second->parent = bone;
    SceneObject* place = near->Parent();
    // Back to the start, so that the next jump passes both events at 3 and 4 in order.
    sequence->Stop();
    sequence->SetTime(5);
    EXPECT_EQ(near->Parent(), bone);
    // Exactly where the bone is: the camera's own offset of 1 upwards doesn't apply while it hangs
    // there.
    EXPECT_EQ(near->GetTransform()->Position(), Vec3(5, 0, 0));
    first->PutBack();
    // This event took the camera from the actor, where the first had hung it. Still it must not go
    // back there, but to its place in the scene with the old offset.
    second->PutBack();
    EXPECT_EQ(near->Parent(), place);
    EXPECT_EQ(near->GetTransform()->LocalPosition(), Vec3(0, 1, 0));

    // A model goes back to its pool and serves somebody else: the camera doesn't go along.
    auto source = std::make_shared<Template>();
    source->root = SceneObject::CreateDetached("model");
    SpawnPool* pool = SpawnPool::Create("pool");
    SceneObject* model = pool->Spawn(source);
    model->GetTransform()->SetPosition({0, 0, 7});
    second->parent = model;
    sequence->Stop();
    sequence->SetTime(5);
    pool->Despawn(model);
    // The pool keeps the model, so the camera has to be taken off it when it is despawned, or it
    // would turn up with the model's next user.
    EXPECT_EQ(near->Parent(), place);
    EXPECT_EQ(near->GetTransform()->Position(), Vec3(0, 0, 7)) << "it waits where it is";
    second->ChangeParent(bone);
    EXPECT_EQ(near->GetTransform()->Position(), Vec3(5, 0, 0));
    second->PutBack();
    // What comes back is the offset from before the first event, not the position in which it
    // waited at (0, 0, 7).
    EXPECT_EQ(near->GetTransform()->LocalPosition(), Vec3(0, 1, 0));
    pool->Owner()->DestroyNow();

    sequence->Stop();
    sequence->SetTime(5);
    const Ref<SceneObject> camera = near;
    // The camera hangs on an object outside the scene by now, yet it belongs to the scene and must
    // be destroyed with it, leaving nothing on the bone.
    scene->DestroyNow();
    EXPECT_FALSE(camera);
    EXPECT_TRUE(bone->Children().empty());
}

TEST_F(DirectorTest, ActorsWalkPastMarksAndTurn) {
    SceneObject* hero = SceneObject::Create("hero");
    CharacterTrackGroup* track = Track<CharacterTrackGroup>(hero);
    auto* walk = Add<MoveActor>(track->Owner(), "walk", 0, 4);
    // An even speed makes the numbers simple: 4 units in 4 seconds, so the hero is at 1 after one
    // second and at 2 after two.
    walk->isSoft = false;
    // The first mark comes twice, which makes a stretch of length 0 that has no direction; the
    // hero must keep facing along x.
    for (const Vec3 mark : {Vec3(1, 0, 0), Vec3(1, 0, 0), Vec3(4, 0, 0)}) {
        SceneObject* object = SceneObject::Create("mark", scene);
        object->GetTransform()->SetPosition(mark);
        walk->path.push_back(object->GetTransform());
    }
    // A path may hold an empty entry; the walk still ends at the last real mark, at 4.
    walk->path.emplace_back();
    auto* turn = Add<TurnActor>(track->Owner(), "turn", 5, 2);
    SceneObject* bird = SceneObject::Create("bird");
    // The bird is 9 units up, but the hero is expected to face (0, 0, 1): the turn leaves the
    // height out.
    bird->GetTransform()->SetPosition({4, 9, 5});
    turn->lookAt = bird->GetTransform();
    const Transform& place = *hero->GetTransform();
    const auto expect = [&](float time, const Vec3& position, const Vec3& forward) {
        sequence->SetTime(time);
        EXPECT_LT(Distance(place.Position(), position), 0.01f) << time;
        EXPECT_LT(Distance(place.Forward(), forward), 0.01f) << time;
    };
    expect(1, {1, 0, 0}, {1, 0, 0});
    expect(2, {2, 0, 0}, {1, 0, 0});
    expect(6, {4, 0, 0}, {0, 0, 1});
    // Jumped over whole, it ends where it would have.
    sequence->Stop();
    // Moved back by hand, so that the jump has to bring it to the end of the path.
    hero->GetTransform()->SetPosition({0, 0, 0});
    expect(4.5f, {4, 0, 0}, {1, 0, 0});
}

class Lamp : public Component {
    TARN_TYPE(Lamp, Component, "Test.Lamp")
  public:
    static void Describe(TypeBuilder<Lamp>& type) { type.Fields<&Lamp::glow, &Lamp::color, &Lamp::count>(); }
    float glow = 0;
    Color color{1, 1, 1, 1};
    int count = 0;
    // Counts the calls of FieldsLoaded, by which a component learns that its fields were set from
    // outside.
    int changes = 0;
    void FieldsLoaded() override { ++changes; }
};

TEST_F(DirectorTest, CurvesMoveNumbersOfComponents) {
    RegisterTypes<Lamp>();
    SceneObject* house = SceneObject::Create("house");
    Lamp* lamp = SceneObject::Create("lamp", house)->AddComponent<Lamp>();
    auto* clip = Add<CurveClip>(Track(house)->Owner(), "glow", 1, 2);
    clip->component = "Test.Lamp";
    // Two of these can be moved. "count" is an integer, "color.x" isn't a part of a color and
    // "size" doesn't exist; each of them is reported and the others go on.
    for (const char* field : {"glow", "color.a", "count", "color.x", "size"}) {
        clip->curves.push_back({field, Curve::Linear(0, 0, 2, 1)});
    }
    sequence->SetTime(2);
    // The clip begins at 1, so this is one second into a curve that rises from 0 to 1 in two.
    EXPECT_FLOAT_EQ(lamp->glow, 0.5f);
    EXPECT_FLOAT_EQ(lamp->color.a, 0.5f);
    EXPECT_GT(lamp->changes, 0);
    EXPECT_EQ(lines, (std::vector<std::string>{"glow(CurveClip): lamp(Test.Lamp) has no number count",
                                               "glow(CurveClip): lamp(Test.Lamp) has no number color.x",
                                               "glow(CurveClip): lamp(Test.Lamp) has no number size"}));
    sequence->SetTime(9);
    // Past the clip's end at 3 the last value of the curve stays.
    EXPECT_FLOAT_EQ(lamp->glow, 1);
}

TEST_F(DirectorTest, IsWrittenAsContent) {
    RegisterEngineTypes();
    std::ifstream guide(SourcePath("docs/content.md"));
    std::string text{std::istreambuf_iterator<char>(guide), {}};
    // The example is cut out of the guide, from this opening up to the next code fence, so a
    // change to its text there is tested here as well.
    text.erase(0, text.find(R"({ "name": "Opening")"));
    const CompiledObjects compiled = CompileObjects(text.substr(0, text.find("```")), "Opening.prefab", true);
    ASSERT_TRUE(compiled.errors.empty()) << compiled.errors[0];
    struct : AssetSource {
        std::shared_ptr<Asset> LoadAsset(std::string_view) override { return nullptr; }
    } none;
    const auto loaded = std::dynamic_pointer_cast<Template>(
        LoadPacked("Template", {"Opening.prefab", compiled.bytes, nullptr}, none));
    ASSERT_TRUE(loaded);
    const SceneObject* opening = loaded->Instantiate();
    // 52 frames of 0.1 seconds; the limits below hold for about 5.2 seconds after the start.
    Frames(52);
    const Transform *bird = opening->Find("Bird")->GetTransform(),
                    *camera = opening->Find("Camera")->GetTransform();
    EXPECT_TRUE(bird->Owner()->IsActive());
    EXPECT_GT(bird->Position().y, 6);
    EXPECT_LT(camera->Position().y, 19);
    // Both vectors have length 1, so more than 0.99 means that the camera looks at the bird to
    // within about 8 degrees.
    EXPECT_GT(glm::dot(camera->Forward(), Normalized(bird->Position() - camera->Position())), 0.99f);
    EXPECT_TRUE(lines.empty());
}

TEST_F(DirectorTest, PlayingTakesNoMemory) {
    ActorTrackGroup* track = Track(SceneObject::Create("hero"));
    // A move starts every 0.1 seconds and lasts 1, so they overlap and many begin and end while
    // memory is counted.
    for (int i = 0; i < 50; ++i) Add<MoveActor>(track->Owner(), "move", static_cast<float>(i) * 0.1f, 1);
    onHeard = nullptr;
    Frames(3);
    sequence->Play();
    // Whatever is set up once at the start of playing is done in these frames, before the count is
    // taken.
    Frames(2);
    const size_t before = Allocations();
    // Calls the sequence alone instead of whole frames, so that nothing else in the engine is
    // counted.
    for (int i = 0; i < 100; ++i) sequence->Update();
    EXPECT_EQ(Allocations(), before);
}

TEST_F(DirectorTest, ATriggerStartsItWithTheScene) {
    for (const bool starts : {true, false}) {
        // The first round leaves it playing, which would spoil the second, where it has to stay
        // inactive.
        sequence->Stop();
        SceneObject::Create("trigger", scene)->AddComponent<SequenceTrigger>()->startsByItself = starts;
        scene->GetComponentInChildren<SequenceTrigger>()->sequence = sequence;
        Frames(2);
        EXPECT_EQ(sequence->State() == SequenceState::Playing, starts);
        // Destroyed at once, so that the search in the next round finds the new trigger and not
        // this one.
        scene->GetComponentInChildren<SequenceTrigger>()->Owner()->DestroyNow();
    }
}

}  // namespace
