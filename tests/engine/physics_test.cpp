/*
 * Checks rays, sphere queries, trigger notices and moving bodies, often against a slower way to
 * the same answer with random shapes. The fixture resets the World, the time and the list of heard
 * notices before each test, since tests share them. Guards write what they hear into
 * heardTriggers, and Hear runs frames and returns those notices sorted. Queries count changes at
 * once, while notices and movement come from RunFrame. The seeds are fixed, so the random shapes
 * repeat from run to run.
 */
#include "engine/physics/physics.h"

#include <cmath>
#include <gtest/gtest.h>
#include <malloc.h>

#include "../allocations.h"
#include "engine/animation/animator.h"
#include "engine/asset/asset_loader.h"
#include "engine/asset/object_compiler.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/time.h"
#include "engine/base/worker.h"
#include "engine/engine_types.h"
#include "engine/frame.h"
#include "engine/gfx/mesh.h"
#include "engine/physics/trigger_listener.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"

namespace {

using namespace engine;

// Shared by the guards of a test. "a+b" means that a was told of b's entry, "a-b" that it was told
// of b's leaving.
std::vector<std::string> heardTriggers;

class Guard : public Component, public TriggerListener {
    TARN_TYPE(Guard, Component, "Test.Guard")
  public:
    // One function for all guards, because it is static. It may hold references to a test's
    // variables, so the fixture empties it before the next test.
    static inline std::function<void(Guard&, Collider&)> onEntered;
    void TriggerEntered(Collider& other) override {
        // Written down before onEntered runs, which may destroy the other object and which in one
        // test looks at how many notices there are.
        heardTriggers.push_back(Owner()->name + "+" + other.Owner()->name);
        if (onEntered) onEntered(*this, other);
    }
    void TriggerLeft(Collider& other) override {
        heardTriggers.push_back(Owner()->name + "-" + other.Owner()->name);
    }
};

class PhysicsTest : public testing::Test {
  protected:
    PhysicsTest() {
        RegisterEngineTypes();
        World::Get().Clear();
        Time::Reset();
        heardTriggers.clear();
        Guard::onEntered = nullptr;
    }
    ~PhysicsTest() override { World::Get().Clear(); }

    template <class T>
    static T* Add(std::string_view name, const Vec3& position = zero3) {
        SceneObject* object = SceneObject::Create(name);
        // The place is set before the component is added, so a collider starts where the test
        // wants it.
        object->GetTransform()->SetPosition(position);
        return object->AddComponent<T>();
    }
    // A trigger that listens but has no body. Two of these don't notice each other.
    static SphereCollider* AddTrigger(std::string_view name, const Vec3& position) {
        auto* sphere = Add<SphereCollider>(name, position);
        sphere->SetTrigger(true);
        sphere->Owner()->AddComponent<Guard>();
        return sphere;
    }
    // The body makes it a visitor: when it meets a trigger, the guards on both sides are told.
    static SphereCollider* AddVisitor(std::string_view name, const Vec3& position) {
        SphereCollider* sphere = AddTrigger(name, position);
        sphere->Owner()->AddComponent<RigidBody>()->SetKinematic(true);
        return sphere;
    }
    // Each call returns the notices of its own steps, since the list is emptied first. A frame
    // lasts as long as a fixed step. Sorting makes the result independent of the order in which
    // pairs are told; equal notices stay in the list as often as they came.
    static std::vector<std::string> Hear(int steps = 1) {
        heardTriggers.clear();
        for (int i = 0; i < steps; ++i) RunFrame(Time::fixedStep);
        std::ranges::sort(heardTriggers);
        return heardTriggers;
    }
    static std::string NameOf(const std::optional<RayHit>& hit) {
        return hit ? hit->collider->Owner()->name : "none";
    }
    // A point in a cube around the origin, not in a ball, so its distance can be greater than
    // reach.
    static Vec3 Somewhere(Random& random, float reach) {
        return {random.Range(-reach, reach), random.Range(-reach, reach), random.Range(-reach, reach)};
    }
    using Heard = std::vector<std::string>;
};

// Walks towards the line inside a capsule until it is as near as its radius.
float WalkTo(const Ray& ray, const Vec3& from, const Vec3& to, float radius) {
    // The way walked so far. A result of -1 means that the ray misses, the same value the test
    // uses when Raycast finds nothing.
    float at = 0;
    for (int i = 0; i < 2000 && at < 100; ++i) {
        const Vec3 point = ray.At(at), way = to - from;
        const float length = glm::dot(way, way);
        // Where along the line the nearest point lies, from 0 to 1. length is the square of the
        // line's length, and it is 0 for a sphere, where the division must not happen.
        const float share = length > 0 ? Clamp01(glm::dot(point - from, way) / length) : 0;
        // Nothing of the shape is nearer than this, so a step of this length can't jump over it.
        // Towards a ball of radius 1 whose middle is 5 ahead, the first step is 4 and ends on the
        // surface.
        const float left = Distance(point, from + way * share) - radius;
        if (left < 1e-4f) return at;
        at += left;
    }
    return -1;
}

// The formulas against other ways to the same result: a box is a mesh of twelve triangles, and whoever walks
// up to a round shape meets it as well.
TEST_F(PhysicsTest, RaysMeetTurnedAndScaledShapesWhereTheyAre) {
    Random random(5);
    SceneObject* parent = SceneObject::Create("parent");
    int hits = 0;
    for (int i = 0; i < 400; ++i) {
        // 0 and 1 are boxes, 2 is a sphere and 3 a capsule.
        const int kind = i % 4;
        const float size = random.Range(0.5f, 2.0f);
        parent->GetTransform()->SetLocalScale(Vec3(size));
        parent->GetTransform()->SetLocalEuler(Somewhere(random, 180));
        SceneObject* object = SceneObject::Create("shape", parent);
        object->GetTransform()->SetLocalPosition(Somewhere(random, 3));
        object->GetTransform()->SetLocalEuler(Somewhere(random, 180));
        Vec3 scale(random.Range(0.5f, 3.0f), random.Range(0.5f, 3.0f), random.Range(0.5f, 3.0f));
        // Round shapes get the same scale in x and z, so that a cut across them stays a circle.
        if (kind >= 2) scale.x = scale.z;
        // Mirrors each third shape. As 3 and 4 have no common divisor, each kind gets mirrored and
        // unmirrored turns.
        if (i % 3 == 0) scale.x = -scale.x;
        object->GetTransform()->SetLocalScale(scale);
        const Vec3 center = Somewhere(random, 0.5f);
        const Vec3 middle = object->GetTransform()->PointToWorld(center);
        const Ray ray{middle + Normalized(Somewhere(random, 1)) * 20.0f, zero3};
        // Aims near the middle but not at it, so that some rays miss.
        const Vec3 target = middle + Somewhere(random, 1);
        const Ray aimed{ray.origin, Normalized(target - ray.origin)};

        float expected = -1;
        Vec3 normal = zero3;
        if (kind < 2) {
            object->AddComponent<BoxCollider>()->SetShape(center, one3);
            SceneObject* twin = SceneObject::Create("twin", object);
            twin->GetTransform()->SetLocalPosition(center);
            // The mesh twin is on a layer of its own: the mask 1 << 5 finds the twin, and the mask
            // 1 below finds the shape under test.
            twin->SetLayer(5);
            twin->AddComponent<MeshCollider>()->SetMesh(Mesh::Builtin("cube"));
            if (const auto hit = Physics::Raycast(aimed, 100, 1 << 5)) {
                expected = hit->distance;
                normal = hit->normal;
            }
        } else {
            const float height = kind == 2 ? 0 : 2.5f;
            // From the middle to the end of the capsule's inner line: half the height without the
            // radius. A height of 2.5 with scale.y = 2, scale.z = 1 and size = 1 gives 2.5 - 0.5 =
            // 2. Where the height is less than the width, as for the sphere's 0, the line shrinks
            // to a point.
            const Vec3 line = object->GetTransform()->Up() *
                              std::max(0.0f, (height * scale.y / 2 - 0.5f * std::abs(scale.z)) * size);
            if (kind == 2) {
                object->GetTransform()->SetLocalScale(Vec3(scale.z));
                object->AddComponent<SphereCollider>()->SetShape(center, 0.5f);
            } else {
                object->AddComponent<CapsuleCollider>()->SetShape(center, 0.5f, height);
            }
            // Worked out anew, because the sphere's scale was changed after middle had been taken.
            const Vec3 place = object->GetTransform()->PointToWorld(center);
            expected = WalkTo(aimed, place - line, place + line, 0.5f * std::abs(scale.z) * size);
        }
        // The direction is made seven long here, and the distance must still come back in metres.
        const auto hit = Physics::Raycast({aimed.origin, aimed.direction * 7.0f}, 100, 1);
        ASSERT_NEAR(hit ? hit->distance : -1, expected, 0.02f) << "kind " << kind << ", turn " << i;
        if (hit) {
            ++hits;
            EXPECT_LT(Distance(hit->point, aimed.At(hit->distance)), 0.001f);
            EXPECT_LT(glm::dot(hit->normal, aimed.direction), 0);
            // For boxes the twin gives the normal to compare with; for round shapes just the side
            // it faces is tested, in the line above.
            EXPECT_LT(kind < 2 ? Distance(hit->normal, normal) : 0, 0.01f) << i;
            // A ray that ends 0.05 before the surface must find nothing.
            EXPECT_FALSE(Physics::Raycast(aimed, hit->distance - 0.05f, 1));
            const Bounds box = hit->collider->WorldBounds();
            EXPECT_TRUE((Bounds{box.center, box.extents + Vec3(0.01f)}).Contains(hit->point));
        }
        // Takes the twin along, so that the next turn's rays don't meet either of them.
        object->DestroyNow();
    }
    // Makes sure that both hits and misses came up often enough for the comparison to mean
    // something.
    EXPECT_GT(hits, 200);
    EXPECT_LT(hits, 390);
}

TEST_F(PhysicsTest, ChangesCountForTheNextQuery) {
    const Ray down{{0, 50, 0}, -up3};
    auto* ground = Add<BoxCollider>("ground", {0, -0.5f, 0});
    ground->SetShape(zero3, {100, 1, 100});
    EXPECT_EQ(NameOf(Physics::Raycast(down)), "ground");
    auto* role = Add<CapsuleCollider>("role", {0, 1, 0});
    role->SetTrigger(true);
    EXPECT_EQ(NameOf(Physics::Raycast(down)), "role") << "triggers too";
    role->GetTransform()->SetPosition({3, 1, 0});
    EXPECT_EQ(NameOf(Physics::Raycast(down)), "ground");
    EXPECT_EQ(NameOf(Physics::Raycast({{3, 50, 0}, -up3})), "role");
    SceneObject* cart = SceneObject::Create("cart");
    role->Owner()->SetParent(cart);
    // The role stands at x = 3 and its parent moves by -3, which puts it back under the ray
    // although its own position was never set.
    cart->GetTransform()->SetPosition({-3, 0, 0});
    EXPECT_EQ(NameOf(Physics::Raycast(down)), "role") << "moved with its parent";
    role->Owner()->SetLayer(9);
    // The mask has a bit for each layer: this one leaves out layer 9, the next has nothing else.
    EXPECT_EQ(NameOf(Physics::Raycast(down, 100, ~(1u << 9))), "ground");
    EXPECT_EQ(NameOf(Physics::Raycast(down, 100, 1u << 9)), "role");
    EXPECT_EQ(Physics::RaycastAll(down).size(), 2u);
    // The hits are sorted, with the nearest first.
    EXPECT_EQ(NameOf(Physics::RaycastAll(down).front()), "role");
    role->SetEnabled(false);
    EXPECT_EQ(NameOf(Physics::Raycast(down)), "ground");
    role->SetEnabled(true);
    // The shape's middle is moved by 10 against its object, which stands at x = 0, so rays have to
    // look for it at x = 10.
    role->SetShape({10, 0, 0}, 1, 2);
    EXPECT_EQ(NameOf(Physics::Raycast({{10, 1e6f, 0}, -up3})), "role") << "from far above";
    cart->DestroyNow();
    EXPECT_EQ(NameOf(Physics::Raycast({{10, 1e6f, 0}, -up3})), "ground");

    // A place that is no number takes the collider out of the search. It must not spoil the search
    // for good: the next sound place brings it back.
    ground->GetTransform()->SetPosition({NAN, 0, 0});
    EXPECT_FALSE(Physics::Raycast(down));
    ground->GetTransform()->SetPosition(zero3);
    EXPECT_TRUE(Physics::Raycast(down)) << "back from nowhere";
    // A ray without a direction, or one that starts at no number, finds nothing.
    EXPECT_FALSE(Physics::Raycast({zero3, zero3}));
    EXPECT_FALSE(Physics::Raycast({{0, NAN, 0}, up3}));
}

// The search tree of a level's ground takes so long to build that the first ray mustn't wait for it.
TEST_F(PhysicsTest, AMeshIsReadyBeforeTheFirstRay) {
    // 100 by 100 squares of two triangles each, 20,000 in all, with 101 points in a row.
    constexpr uint32_t side = 100;
    MeshData data;
    for (uint32_t i = 0; i < (side + 1) * (side + 1); ++i) {
        const uint32_t x = i % (side + 1), z = i / (side + 1);
        data.positions.emplace_back(x, 0, z);
        // The last point of a row and the last row begin no square. From point i, the one across
        // the square is one row and one column on: i + 101 + 1.
        if (x < side && z < side)
            data.indices.insert(data.indices.end(), {i, i + side + 2, i + side + 1, i, i + 1, i + side + 2});
    }
    auto* ground = Add<MeshCollider>("ground");
    // Four tasks spin in the background until this is set, to keep the tree from being built
    // before the first look. They give up after 60 seconds, so a failed test can't hang for ever.
    std::atomic<bool> mayEnd = false;
    for (int i = 0; i < 4; ++i) {
        RunInBackground([&] {
            for (const Stopwatch watch; !mayEnd && watch.Seconds() < 60;) std::this_thread::yield();
        });
    }
    ground->SetMesh(Mesh::Create(data));
    const auto memory = [] {
        const struct mallinfo2 all = mallinfo2();
        // The bytes in use in the heap, together with the large blocks that malloc maps by
        // themselves.
        return all.uordblks + all.hblkhd;
    };
    // Measured a second time further down. look refers to this variable, so it compares with the
    // later value then.
    size_t before = memory();
    // Runs once while the background is busy and once after the tree is done, and must give the
    // same answers both times. The ground is flat at y = 0, so a ray from 9 meets it after exactly
    // 9, and a ball at height 1 touches it with a radius of 1.1 but not of 0.9.
    const auto look = [&] {
        const auto hit = Physics::Raycast({{50.3f, 9, 50}, -up3});
        EXPECT_EQ(NameOf(hit), "ground");
        EXPECT_EQ(hit ? hit->distance : 0, 9);
        EXPECT_EQ(Physics::OverlapSphere({20, 1, 20}, 1.1f).size(), 1u);
        EXPECT_TRUE(Physics::OverlapSphere({20, 1, 20}, 0.9f).empty());
        EXPECT_LT(memory(), before + 100'000) << "the tree was built for this";
    };
    look();
    mayEnd = true;
    // Waits for the tree, so that its memory is part of the new starting value and a second build
    // would show.
    FinishBackgroundWork();
    before = memory();
    look();
}

TEST_F(PhysicsTest, SpheresFindWhatTheyTouch) {
    auto* box = Add<BoxCollider>("box", {5, 0, 0});
    box->SetShape(zero3, {2, 2, 2});
    box->GetTransform()->SetEuler({0, 45, 0});  // its edge points here
    auto* hill = Add<MeshCollider>("hill", {0, -5, 0});
    hill->GetTransform()->SetLocalScale({10, 1, 10});
    hill->SetMesh(Mesh::Builtin("plane"));
    // The height of 4 includes the round ends, so the inner line goes from y = -1.5 to y = 1.5.
    // From (0, 1.9, 3) its end is 2.04 away, which leaves 1.54 to the surface, and 1.45 is too
    // short. From (0, 1.4, 3) it is 2 - 0.5 = 1.5, and 1.55 is enough.
    Add<CapsuleCollider>("post", {0, 0, 5})->SetShape(zero3, 0.5f, 4);
    struct Case {
        Vec3 center;
        float radius;
        Heard found;
    };
    // Turned by 45 degrees, the box of side 2 points an edge at the origin, and half its diagonal
    // is the root of 2: the edge is about 3.59 away.
    const float edge = 5 - std::sqrt(2.0f);
    // Each case lies just inside or just outside the reach of one shape. The last has a radius of
    // 0 in the middle of the box, which counts as touching.
    for (const Case& one :
         {Case{zero3, edge - 0.01f, {}}, Case{zero3, edge + 0.01f, {"box"}}, Case{{0, 1.9f, 3}, 1.45f, {}},
          Case{{0, 1.4f, 3}, 1.55f, {"post"}}, Case{{4, -4, 4}, 0.9f, {}}, Case{{4, -4, 4}, 1.1f, {"hill"}},
          Case{{4, 0, 4}, 100, {"box", "hill", "post"}}, Case{{5, 0, 0}, 0, {"box"}}}) {
        Heard names;
        for (const Collider* collider : Physics::OverlapSphere(one.center, one.radius)) {
            names.push_back(collider->Owner()->name);
        }
        std::ranges::sort(names);
        EXPECT_EQ(names, one.found) << one.center.x << " " << one.center.y << " " << one.radius;
    }
    EXPECT_TRUE(Physics::OverlapSphere(zero3, 100, 1u << 3).empty());
}

TEST_F(PhysicsTest, TriggersTellEachOtherOnce) {
    auto* a = AddTrigger("a", zero3);
    auto* b = AddVisitor("b", {5, 0, 0});
    auto* wall = Add<BoxCollider>("wall", zero3);
    EXPECT_EQ(Hear(2), Heard()) << "a wall is no visitor";
    b->GetTransform()->SetPosition({0.9f, 0, 0});
    // Three steps of touching bring one notice for each side.
    EXPECT_EQ(Hear(3), Heard({"a+b", "b+a"}));
    // 0.8 along both axes is about 1.13 away, farther than the 0.9 that touched, while along each
    // axis the two are nearer than before.
    b->GetTransform()->SetPosition({0.8f, 0.8f, 0});
    EXPECT_EQ(Hear(), Heard({"a-b", "b-a"})) << "their boxes still touch";

    b->GetTransform()->SetPosition(zero3);
    EXPECT_EQ(Hear(), Heard({"a+b", "b+a"}));
    b->SetEnabled(false);
    EXPECT_EQ(Hear(), Heard()) << "nobody leaves who is switched off";
    b->SetEnabled(true);
    EXPECT_EQ(Hear(), Heard({"a+b", "b+a"})) << "and coming back is an entry";
    // No step ever sees the object switched off, yet it must count as a new arrival.
    b->Owner()->SetActive(false);
    b->Owner()->SetActive(true);
    EXPECT_EQ(Hear(), Heard({"a+b", "b+a"})) << "also between two steps";
    b->Owner()->DestroyNow();
    EXPECT_EQ(Hear(), Heard());

    auto* body = wall->Owner()->AddComponent<RigidBody>();
    body->SetKinematic(true);
    // Just one side is told, since the wall has no Guard.
    EXPECT_EQ(Hear(), Heard({"a+wall"})) << "a body is one";
    // a is now a part of the wall's body. It therefore counts as a visitor for the trigger made
    // next, which hears both of them and is heard by a.
    a->Owner()->SetParent(wall->Owner());
    SceneObject* other = AddTrigger("other", zero3)->Owner();
    EXPECT_EQ(Hear(), Heard({"a+other", "other+a", "other+wall"}));
    // Now the third one belongs to the same body too. It moves out of the others, and no notice of
    // leaving may come.
    other->SetParent(wall->Owner());
    other->GetTransform()->SetPosition({9, 0, 0});
    EXPECT_EQ(Hear(), Heard()) << "parts of one body don't tell each other";
}

TEST_F(PhysicsTest, ThingsThatWaitForAVisitorDontNoticeEachOther) {
    AddTrigger("drop", zero3);
    AddTrigger("drop", zero3);
    EXPECT_EQ(Hear(), Heard());
    auto* hero = Add<SphereCollider>("hero");
    hero->SetTrigger(true);
    EXPECT_EQ(Hear(), Heard());
    hero->Owner()->AddComponent<RigidBody>()->SetKinematic(true);
    // Both triggers have the same name, so the list holds the same notice twice.
    EXPECT_EQ(Hear(), Heard({"drop+hero", "drop+hero"}));
    auto* creature = Add<SphereCollider>("creature");
    creature->SetTrigger(true);
    creature->Owner()->AddComponent<RigidBody>()->SetKinematic(true);
    // The hero and the creature both have bodies, but neither listens, so nothing is said about
    // the two.
    EXPECT_EQ(Hear(), Heard({"drop+creature", "drop+creature"}));
    creature->Owner()->AddComponent<Guard>();
    // The hero was there before the Guard was added and is told to the new listener now; the
    // drops, which already know the creature, say nothing again.
    EXPECT_EQ(Hear(), Heard({"creature+hero"})) << "it listens from now on";
}

TEST_F(PhysicsTest, ListenersMayEndWhateverTheyMeet) {
    for (const bool destroys : {false, true}) {
        // The six stand within 0.5 of each other, so each touches each.
        for (int i = 0; i < 6; ++i) AddVisitor(std::to_string(i), {static_cast<float>(i) * 0.1f, 0, 0});
        Guard::onEntered = [destroys](Guard&, Collider& other) {
            // Ends the other one in the middle of the step that is telling of it, by destroying it
            // in one round and by switching it off in the next. Five notices leave one of six.
            destroys ? other.Owner()->DestroyNow() : other.SetEnabled(false);
            // Adds a visitor during the first notice alone. It has to wait for the next step, or
            // there would be more than five notices in this one.
            if (heardTriggers.size() == 1) AddVisitor("new", zero3);
        };
        const Heard first = Hear();
        EXPECT_EQ(first.size(), 5u) << "each notice ends one of six";
        Guard::onEntered = nullptr;
        const Heard next = Hear();
        ASSERT_EQ(next.size(), 2u) << "the last one and the new one";
        // Digits sort before letters, so the notice of the numbered one comes first.
        EXPECT_TRUE(next[0].ends_with("+new"));
        World::Get().Clear();
    }
}

// Against each shape compared with each other by points along them.
TEST_F(PhysicsTest, ShapesTouchWhenTheyShareAPoint) {
    Random random(11);
    int touching = 0;
    for (int i = 0; i < 600; ++i) {
        ColliderForm forms[2];
        for (int k = 0; k < 2; ++k) {
            const Matrix place = TransformMatrix(Somewhere(random, 1.5f), FromEuler(Somewhere(random, 180)),
                                                 {1, random.Range(0.5f, 2.0f), 1});
            // The two lowest bits of i choose the shapes: 0 gives two capsules, 3 two boxes, and 1
            // and 2 one of each.
            forms[k] = (i >> k) & 1 ? ColliderForm::Box(place, zero3, {1, 1.5f, 0.6f})
                                    : ColliderForm::Capsule(place, zero3, 0.4f, 2);
        }
        // From one shape's middle to the other and back, always to the nearest point, ends where they touch.
        const auto nearestIn = [](const ColliderForm& form, const Vec3& point) {
            // A form is an inner box with half sizes and a radius around it. The transposed axes
            // undo its rotation, the clamp finds the nearest point of the inner box, and from
            // there the way leads outwards by the radius at most. A point inside the form comes
            // back unchanged, which also avoids a division by 0.
            const Vec3 local = glm::transpose(form.axes) * (point - form.center);
            const Vec3 inside = form.center + form.axes * glm::clamp(local, -form.half, form.half);
            const float away = Distance(point, inside);
            return away <= form.radius ? point : inside + (point - inside) * (form.radius / away);
        };
        Vec3 point = forms[0].center;
        float gap = 0;
        // Both forms are convex, so going back and forth brings the two points towards the
        // smallest gap. It gets there slowly when the forms barely touch, which is why gaps near
        // the limit are left out below.
        for (int turn = 0; turn < 3000; ++turn) {
            const Vec3 other = nearestIn(forms[1], point);
            point = nearestIn(forms[0], other);
            gap = Distance(point, other);
        }
        if (gap > 1e-4f && gap < 0.01f) continue;  // too close to call
        // Asked in both orders, because a pair of two kinds may be handled differently depending
        // on which comes first.
        EXPECT_EQ(AreTouching(forms[0], forms[1]), gap < 0.005f) << i << ", gap " << gap;
        EXPECT_EQ(AreTouching(forms[1], forms[0]), gap < 0.005f) << i;
        touching += gap < 0.005f;
    }
    EXPECT_GT(touching, 100);
    EXPECT_LT(touching, 500);
}

// Whatever happens to colliders and bodies, queries find what comparing with each one does, and visitors are
// told of as often as they come.
TEST_F(PhysicsTest, QueriesHoldThroughManyChanges) {
    Random random(17);
    // The references turn empty when their objects are destroyed, and the loop fills an empty
    // place again when it draws it.
    std::vector<Ref<SceneObject>> objects;
    // About one notice in ten destroys the other object and one in ten switches off the listener,
    // both in the middle of a step.
    Guard::onEntered = [&](Guard& guard, Collider& other) {
        if (random.Range(0, 10) == 0) other.Owner()->DestroyNow();
        if (random.Range(0, 10) == 0) guard.Owner()->SetActive(false);
    };
    // May give an empty place, and also the very object that is being changed, so parents and
    // joints are set to null or to the object itself now and then.
    const auto any = [&] { return objects[static_cast<size_t>(random.Range(0, 60))].Get(); };
    for (int i = 0; i < 60; ++i) objects.emplace_back();
    for (int turn = 0; turn < 3000; ++turn) {
        Ref<SceneObject>& place = objects[static_cast<size_t>(random.Range(0, 60))];
        SceneObject* object = place.Get();
        if (!object) {
            place = object = SceneObject::Create("thing");
            random.Range(0, 2) ? static_cast<Collider*>(object->AddComponent<BoxCollider>())
                               : object->AddComponent<CapsuleCollider>();
            if (random.Range(0, 2)) object->AddComponent<Guard>();
        }
        // There is a collider on each object from the start; the body may be missing.
        auto* collider = object->GetComponent<Collider>();
        auto* body = object->GetComponent<RigidBody>();
        switch (random.Range(0, 10)) {
            case 0:
                object->SetActive(!object->IsActive());
                break;
            case 1:
                collider->SetEnabled(!collider->IsEnabled());
                break;
            case 2:
                collider->SetTrigger(!collider->IsTrigger());
                break;
            case 3:
                // Layers 0 to 2. The queries below leave out layer 2 with the mask ~4u, and the
                // slow comparison skips it as well.
                object->SetLayer(random.Range(0, 3));
                break;
            case 4:
                object->SetParent(any());
                break;
            case 5:
                body ? body->DestroyNow() : void(object->AddComponent<RigidBody>());
                break;
            case 6:
                if (body) body->SetKinematic(!body->IsKinematic());
                if (SceneObject* other = any(); other && body)
                    body->joinedTo = other->GetComponent<RigidBody>();
                break;
            case 7:
                random.Range(0, 3) ? object->Destroy() : object->DestroyNow();
                break;
            // Takes 8 and 9, so moving is twice as likely as each of the other changes.
            default:
                object->GetTransform()->SetPosition(Somewhere(random, 4));
        }
        // Queries run after each change but steps after each third, so the queries also meet
        // changes that no step has seen.
        if (turn % 3 == 0) RunFrame(Time::fixedStep);

        const Vec3 origin = Somewhere(random, 8);
        const Ray ray{origin, Normalized(Somewhere(random, 2) - origin)};
        // Stands for no hit. It is far beyond the ray's 20, so it can't be mistaken for a
        // distance.
        float nearest = 1000;
        size_t near = 0;
        const ColliderForm sphere = ColliderForm::Sphere(Matrix(1), origin, 3);
        // The slow way: asks each collider by itself, with a form made from where it is now.
        for (const Collider* one : World::Get().FindComponents<Collider>()) {
            if (!one->IsActiveAndEnabled() || one->Owner()->Layer() == 2) continue;
            Vec3 normal;
            const float distance = one->MakeForm().Hit(ray, 20, normal);
            if (distance >= 0) nearest = std::min(nearest, distance);
            near += AreTouching(one->MakeForm(), sphere);
        }
        const auto hit = Physics::Raycast(ray, 20, ~4u);
        ASSERT_NEAR(hit ? hit->distance : 1000, nearest, 0.001f) << turn;
        ASSERT_EQ(Physics::OverlapSphere(origin, 3, ~4u).size(), near) << turn;
    }
    // Makes sure that listeners heard something and so had a chance to interfere.
    EXPECT_GT(heardTriggers.size(), 20u);
}

TEST_F(PhysicsTest, ASteadySceneAsksForNoMemory) {
    std::vector<Transform*> movers;
    Random random(3);
    for (int i = 0; i < 200; ++i) movers.push_back(AddTrigger("m", Somewhere(random, 4))->GetTransform());
    for (Transform* mover : movers) mover->Owner()->GetComponent<Guard>()->SetEnabled(false);
    std::vector<Collider*> found;
    std::vector<RayHit> hits;
    const auto turn = [&] {
        // Each mover goes one percent nearer to the origin in each turn, so the queries have
        // changes to take in.
        for (Transform* mover : movers) mover->SetPosition(mover->Position() * 0.99f);
        Physics::Raycast({{0, 9, 0}, -up3});
        // These forms fill a vector of the caller, whose room can be used again; a returned vector
        // would need new memory each time.
        Physics::RaycastAll(hits, {{0, 9, 0}, -up3});
        Physics::OverlapSphere(found, zero3, 9);
    };
    // Lets the buffers grow to the size they need before the counting begins.
    for (int i = 0; i < 50; ++i) turn();
    const size_t before = Allocations();
    turn();
    EXPECT_EQ(Allocations(), before);
    // At most 4 along each axis is less than 7 from the origin, so a radius of 9 reaches them all.
    EXPECT_EQ(found.size(), 200u);
}

// The hip is at height 1, the chest at 1.3 and the head at 1.8 above the top.
std::shared_ptr<Skeleton> LimbSkeleton() {
    auto top = SceneObject::CreateDetached("top");
    SceneObject* hip = SceneObject::Create("hip", top.get());
    hip->GetTransform()->SetLocalPosition({0, 1, 0});
    SceneObject* chest = SceneObject::Create("chest", hip);
    chest->GetTransform()->SetLocalPosition({0, 0.3f, 0});
    SceneObject::Create("head", chest)->GetTransform()->SetLocalPosition({0, 0.5f, 0});
    return Skeleton::FromObjects(*top);
}

struct NoModels : AssetSource {
    std::shared_ptr<Asset> LoadAsset(std::string_view) override { return nullptr; }
};

// The limbs lie side by side under the model and not inside each other. BoneSocket ties each to
// the bone of its name, and joinedTo links the bodies by a path. They start as kinematic, so the
// animation leads them.
constexpr const char* doll = R"({ "children": [
    { "name": "hip", "BoneSocket": {}, "RigidBody": { "isKinematic": true },
      "CapsuleCollider": { "center": [0, 0.15, 0], "radius": 0.1, "height": 0.3 } },
    { "name": "chest", "BoneSocket": {}, "RigidBody": { "isKinematic": true, "joinedTo": "../hip" },
      "CapsuleCollider": { "center": [0, 0.15, 0], "radius": 0.1, "height": 0.3 } },
    { "name": "head", "BoneSocket": {}, "RigidBody": { "isKinematic": true, "joinedTo": "../chest" },
      "CapsuleCollider": { "center": [0, 0.15, 0], "radius": 0.1, "height": 0.3 } } ] })";

TEST_F(PhysicsTest, ARagdollComesToRestOnTheGround) {
    auto* ground = Add<MeshCollider>("ground");
    ground->GetTransform()->SetLocalScale({50, 1, 50});
    ground->SetMesh(Mesh::Builtin("plane"));
    const CompiledObjects compiled = CompileObjects(doll, "Assets/Doll.prefab", true);
    ASSERT_EQ(compiled.errors, std::vector<std::string>());
    NoModels none;
    const auto loaded = LoadPacked("Template", {"Assets/Doll.prefab", compiled.bytes, nullptr}, none);
    // Goes from text through packed bytes to a template and an instance, so the links between the
    // bodies are tested on the way too.
    SceneObject* model =
        std::static_pointer_cast<Template>(loaded)->Instantiate({3, 0.5f, 0}, noRotation, nullptr);
    const std::vector<RigidBody*> bodies = model->GetComponentsInChildren<RigidBody>();
    ASSERT_EQ(bodies.size(), 3u);
    ASSERT_EQ(bodies[2]->joinedTo, bodies[1]);
    auto* animator = model->AddComponent<Animator>();
    animator->SetSkeleton(LimbSkeleton());
    RunFrame(0.02);
    Transform* head = bodies[2]->GetTransform();
    // The model stands at 0.5 and the head bone is 1.8 above it.
    ASSERT_NEAR(head->Position().y, 2.3f, 0.01f);

    // Switched off before the bodies are set free, so that the animation doesn't pull the limbs
    // back to their bones.
    animator->SetEnabled(false);
    for (RigidBody* body : bodies) body->SetKinematic(false);
    bodies[0]->AddForce({2, 1, 0}, ForceKind::Impulse);
    RunFrame(0.02);
    EXPECT_GT(bodies[0]->Velocity().x, 0.1f);
    int frames = 0;
    const auto rest = [&] { return std::ranges::all_of(bodies, &RigidBody::IsResting); };
    // 1000 frames are 20 seconds; the doll has to lie still within 600 of them, or 12 seconds.
    for (; frames < 1000 && !rest(); ++frames) {
        RunFrame(0.02);
        for (size_t i = 1; i < bodies.size(); ++i) {
            // The place of each limb as seen from the one it is joined to. In the skeleton the
            // chest is 0.3 above the hip and the head 0.5 above the chest, and the joints may give
            // way by less than 0.1.
            const Vec3 joint =
                bodies[i - 1]->GetTransform()->PointToLocal(bodies[i]->GetTransform()->Position());
            EXPECT_LT(Distance(joint, {0, i == 1 ? 0.3f : 0.5f, 0}), 0.1f)
                << "limbs hold together " << frames;
        }
    }
    EXPECT_LT(frames, 600);
    for (const RigidBody* body : bodies) {
        const Bounds box = body->GetComponent<Collider>()->WorldBounds();
        // The lowest point of each limb may sink in by less than 0.03 and must be within 0.3 of
        // the ground at y = 0.
        EXPECT_GT(box.Low().y, -0.03f);
        EXPECT_LT(box.Low().y, 0.3f);
    }
    EXPECT_GT(bodies[0]->GetTransform()->Position().x, 3) << "the push counted";
    const int bone = animator->GetSkeleton()->FindBone("head");
    // The fourth column of the matrix is the bone's position within the model. The bones must
    // follow the bodies although the animator is off, or the picture would stay behind.
    const Vec3 shown(animator->Bones()[static_cast<size_t>(bone)].AsMatrix()[3]);
    EXPECT_LT(Distance(model->GetTransform()->PointToWorld(shown), head->Position()), 0.01f);

    ground->SetEnabled(false);
    RunFrame(0.1);
    // Bodies at rest must wake when what they lie on goes away.
    EXPECT_FALSE(rest()) << "without ground they fall on";
    // Kinematic bodies don't fall, so the head has to stay exactly where it was caught.
    for (RigidBody* body : bodies) body->SetKinematic(true);
    const Vec3 held = head->Position();
    RunFrame(0.1);
    EXPECT_EQ(head->Position(), held);
}

TEST_F(PhysicsTest, AFastBodyStaysAboveThinGround) {
    auto* ground = Add<BoxCollider>("ground");
    ground->SetShape(zero3, {20, 0.05f, 20});
    auto* ball = Add<SphereCollider>("ball", {0, 30, 0});
    ball->SetShape(zero3, 0.2f);
    auto* body = ball->Owner()->AddComponent<RigidBody>();
    body->mass = 2;
    // 200 / 2 makes 100 metres a second, or 2 metres in a frame of 0.02. That is 40 times the
    // ground's thickness, so looking just at the places after each frame would miss it.
    body->AddForce({0, -200, 0}, ForceKind::Impulse);
    for (int i = 0; i < 100; ++i) RunFrame(0.02);
    EXPECT_GT(ball->GetTransform()->Position().y, 0.1f);
    // Setting the position has to move the body as well, or the next frame would put the ball back
    // where the body was.
    ball->GetTransform()->SetPosition({3, 10, 0});
    RunFrame(0.02);
    EXPECT_NEAR(ball->GetTransform()->Position().y, 10, 0.1f) << "it follows whoever moves it";
    EXPECT_NEAR(ball->GetTransform()->Position().x, 3, 0.1f);
}

TEST_F(PhysicsTest, ScriptsAskAndChangeColliders) {
    script::State state;
    state.Bind(script::BindFound<&EngineClasses>);
    auto* box = Add<BoxCollider>("box", {0, 3, 0});
    state.Globals().Set("box", box);
    // The box around y = 3 has its top at 3.5, so a ray from 10 goes 6.5. With a height of 3 the
    // top is at 4.5 and the distance 5.5, which select picks as the fourth result. The mask 2 asks
    // for layer 1 alone, where the box isn't. The ball around y = 5 reaches down to 4 and touches
    // it.
    EXPECT_EQ(state.RunText<std::string>(R"(
        local down = Vector3(0, -1, 0)
        local hit, point, normal, distance = Physics.Raycast(Vector3(0, 10, 0), down)
        assert(hit == box and point.y == 3.5 and normal.y == 1 and distance == 6.5)
        box.size = Vector3(1, 3, 1)
        assert(select(4, Physics.Raycast(Vector3(0, 10, 0), down, 100, bit.bnot(2))) == 5.5)
        assert(Physics.Raycast(Vector3(0, 10, 0), down, 100, 2) == nil)
        box.isTrigger = true
        return Physics.OverlapSphere(Vector3(0, 5, 0), 1).Count .. tostring(box.isTrigger))",
                                         "test"),
              "1true");
}

}  // namespace
