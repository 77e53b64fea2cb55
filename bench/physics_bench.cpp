// Rays and triggers in a level of 200 by 200 metres with 5,000 colliders.

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <cmath>

#include "compare.h"
#include "engine/base/random.h"
#include "engine/base/time.h"
#include "engine/base/worker.h"
#include "engine/gfx/mesh.h"
#include "engine/physics/bullet_values.h"
#include "engine/physics/physics.h"
#include "engine/physics/trigger_listener.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

// Values in braces are evaluated from left to right, so x, y and z are drawn in that order and a
// seed gives the same places again.
Vec3 Somewhere(Random& random) {
    return {random.Range(0.0f, 200.0f), random.Range(0.0f, 6.0f), random.Range(0.0f, 200.0f)};
}

// Adds one collider, with no rigid body, turned about the vertical axis only. The draw chooses a
// sphere, a capsule or, for anything but 0 and 1, a box with its own measures.
void AddThing(Random& random, SceneObject* parent = nullptr) {
    SceneObject* object = SceneObject::Create("thing", parent);
    object->GetTransform()->SetPosition(Somewhere(random));
    object->GetTransform()->SetEuler({0, random.Range(0.0f, 360.0f), 0});
    switch (random.Range(0, 3)) {
        case 0:
            object->AddComponent<SphereCollider>();
            break;
        case 1:
            object->AddComponent<CapsuleCollider>();
            break;
        default:
            object->AddComponent<BoxCollider>()->SetShape(zero3, {2, 3, 1.5f});
    }
}

// The least a ray has to do: walk a tree of bounding boxes and count the leaves it meets. The
// shapes inside are not tested, so passed may exceed the number of real hits.
struct Bare {
    btDbvt tree;
    btAlignedObjectArray<const btDbvtNode*> stack;
    struct : btDbvt::ICollide {
        int passed = 0;
        void Process(const btDbvtNode*) override { ++passed; }
    } count;

    // Takes the bounds as they are now; colliders moved later would not be followed. The tree is
    // rebuilt from the top once all boxes are in, rather than kept as the insertions left it.
    explicit Bare(const std::vector<Collider*>& colliders) {
        for (const Collider* collider : colliders) {
            const Bounds box = collider->WorldBounds();
            tree.insert(btDbvtVolume::FromMM(ToBullet(box.Low()), ToBullet(box.High())), nullptr);
        }
        tree.optimizeTopDown();
    }
    // Prepares what Bullet's box test wants: the inverse of the direction, and for each axis a
    // sign that tells which side of a box the ray reaches first.
    void Walk(const Ray& ray, float length) {
        const btVector3 way = ToBullet(ray.direction);
        btVector3 inverse;
        unsigned signs[3];
        for (int i = 0; i < 3; ++i) {
            // A large number replaces the division by zero for an axis the ray does not move
            // along. Straight down, (0, -1, 0), gives the inverse (1e18, -1, 1e18) and the signs
            // 0, 1, 0.
            inverse[i] = way[i] == 0 ? 1e18f : 1 / way[i];
            signs[i] = inverse[i] < 0;
        }
        const btVector3 none(0, 0, 0);
        // The length limits how far along the ray a box may begin, and the two zero vectors leave
        // the boxes at their own size. The stack is a member so that its memory serves all rays.
        tree.rayTestInternal(tree.m_root, ToBullet(ray.origin), ToBullet(ray.At(length)), inverse, signs,
                             length, none, none, stack, count);
    }
};

// The argument is the length of the rays and also picks their kind: 50 means straight down, other
// lengths mean nearly level.
void ThousandRays(benchmark::State& state) {
    World::Get().Clear();
    Random random(3);
    for (int i = 0; i < 5000; ++i) AddThing(random);
    for (int i = 0; i < 100; ++i) Physics::Step(Time::fixedStep);
    Bare bare(World::Get().FindComponents<Collider>());
    const auto length = static_cast<float>(state.range(0));
    std::vector<Ray> rays;
    for (int i = 0; i < 1000; ++i) {
        // Rays of length 50 draw no direction, while those of 10 and 200 draw the same numbers
        // from the same seed and so differ only in how far they reach.
        const Vec3 direction = length == 50
                                   ? -up3
                                   : Normalized({random.Range(-1.0f, 1.0f), random.Range(-0.02f, 0.02f),
                                                 random.Range(-1.0f, 1.0f)});
        Vec3 origin = Somewhere(random);
        // Above all things, whose centres lie no higher than 6; with a length of 50 the ray ends
        // at height -20, below them.
        if (length == 50) origin.y = 30;
        rays.push_back({origin, direction});
    }
    int hits = 0;
    Compare(
        state,
        [&] {
            hits = 0;
            for (const Ray& ray : rays) hits += Physics::Raycast(ray, length).has_value();
        },
        [&] {
            for (const Ray& ray : rays) bare.Walk(ray, length);
        });
    state.counters["hits"] = hits;
    World::Get().Clear();
}
BENCHMARK(ThousandRays)->Arg(50)->Arg(10)->Arg(200)->Unit(benchmark::kMicrosecond);

// Overrides no callback, so what is measured is finding and reporting the touches, not a reaction
// to them.
class Listener : public Component, public TriggerListener {
    TARN_TYPE(Listener, Component, "Bench.Listener")
};

// Moved, seen by a ray, and all touching pairs found; against comparing each with each.
void FourHundredTriggers(benchmark::State& state) {
    World::Get().Clear();
    Random random(3);
    for (int i = 0; i < 5000; ++i) AddThing(random);
    std::vector<Transform*> movers;
    std::vector<Vec3> ways;
    for (int i = 0; i < 400; ++i) {
        SceneObject* object = SceneObject::Create("role");
        // Halves the drawn place and puts it on height 0, which gathers the 400 movers in a square
        // of 100 by 100 metres.
        object->GetTransform()->SetPosition(Somewhere(random) * Vec3(0.5f, 0, 0.5f));
        auto* capsule = object->AddComponent<CapsuleCollider>();
        capsule->SetShape({0, 1, 0}, 0.5f, 2);
        capsule->SetTrigger(true);
        object->AddComponent<RigidBody>()->SetKinematic(true);
        object->AddComponent<Listener>();
        movers.push_back(object->GetTransform());
        ways.push_back(Vec3(random.Range(-0.1f, 0.1f), 0, random.Range(-0.1f, 0.1f)));
    }
    int pairs = 0, turn = 0;
    Compare(
        state,
        [&] {
            // Turns 1 to 49 go forward, 50 to 99 back, 100 to 149 forward again. With at most 0.1
            // along an axis for each turn, the movers stay within about five metres of their
            // start, and the crowd keeps its density however long the run.
            const float side = ++turn / 50 % 2 ? -1.0f : 1.0f;
            for (size_t i = 0; i < movers.size(); ++i) {
                movers[i]->SetLocalPosition(movers[i]->LocalPosition() + ways[i] * side);
            }
            // Asked after the movement and before the step, so the query comes while the new
            // positions have not yet been through a step.
            benchmark::DoNotOptimize(Physics::Raycast({{50, 30, 50}, -up3}));
            Physics::Step(Time::fixedStep);
        },
        [&] {
            // The capsules are put into world space anew in each run, with the same measures as
            // the colliders, because the movers have moved on.
            std::vector<ColliderForm> forms;
            for (const Transform* mover : movers) {
                forms.push_back(ColliderForm::Capsule(mover->LocalToWorld(), {0, 1, 0}, 0.5f, 2));
            }
            pairs = 0;
            for (size_t i = 0; i < forms.size(); ++i) {
                // Starting at i + 1 takes each pair once and none with itself: 400 * 399 / 2 =
                // 79,800 tests. The 5,000 other things are left out here.
                for (size_t j = i + 1; j < forms.size(); ++j) pairs += AreTouching(forms[i], forms[j]);
            }
        });
    state.counters["pairs"] = pairs;
    World::Get().Clear();
}
BENCHMARK(FourHundredTriggers)->Unit(benchmark::kMicrosecond);

// Drops that wait for the hero, and elsewhere creatures that nobody waits for, each crowd within four metres.
void CrowdOnOneSpot(benchmark::State& state) {
    World::Get().Clear();
    Random random(3);
    Transform* last = nullptr;
    // Puts a sphere trigger somewhere in a square of four metres around the origin, so a large
    // part of the crowd overlaps.
    const auto add = [&] {
        SceneObject* object = SceneObject::Create("one");
        last = object->GetTransform();
        last->SetPosition({random.Range(-2.0f, 2.0f), 0, random.Range(-2.0f, 2.0f)});
        object->AddComponent<SphereCollider>()->SetTrigger(true);
        return object;
    };
    // These have a listener but no rigid body; the creatures further down have a body but no
    // listener.
    for (int i = 0; i < 1000; ++i) add()->AddComponent<Listener>();
    last->Owner()->AddComponent<RigidBody>()->SetKinematic(true);
    for (int i = 0; i < state.range(0); ++i) {
        SceneObject* creature = add();
        creature->AddComponent<RigidBody>()->SetKinematic(true);
        // Moved 50 metres along x, so the two crowds do not touch each other.
        creature->GetTransform()->SetPosition(creature->GetTransform()->Position() + Vec3(50, 0, 0));
    }
    for (auto _ : state) {
        last->SetPosition(last->Position());
        Physics::Step(Time::fixedStep);
    }
    World::Get().Clear();
}
BENCHMARK(CrowdOnOneSpot)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

// What the colliders of a block add to a frame that loads or unloads it.
void BlockOfFiveHundred(benchmark::State& state) {
    World::Get().Clear();
    Random random(3);
    for (int i = 0; i < 10000; ++i) AddThing(random);
    SceneObject* block = SceneObject::Create("block");
    // Children of the block, so switching the block off and on takes all 500 with it, while the
    // 10,000 others stay in place.
    for (int i = 0; i < 500; ++i) AddThing(random, block);
    const Ray down{{50, 30, 50}, -up3};
    for (auto _ : state) {
        // One round holds both an unloading and a loading, and the ray after them adds the cost of
        // the first query on the changed world.
        block->SetActive(false);
        block->SetActive(true);
        benchmark::DoNotOptimize(Physics::Raycast(down));
    }
    World::Get().Clear();
}
BENCHMARK(BlockOfFiveHundred)->Unit(benchmark::kMicrosecond);

// What a level's ground costs the main thread: the collider and the first ray down to it. A worker builds the
// search tree in between.
void GroundOfTwentyThousandTriangles(benchmark::State& state) {
    World::Get().Clear();
    constexpr uint32_t side = 100;
    MeshData data;
    // Runs through the corners row by row: i = 102 gives x = 1 and z = 1, a corner at 2, 2 on the
    // ground. The 100 * 100 fields with two triangles each make the 20,000.
    for (uint32_t i = 0; i < (side + 1) * (side + 1); ++i) {
        const auto x = static_cast<float>(i % (side + 1)), z = static_cast<float>(i / (side + 1));
        data.positions.emplace_back(2 * x, 3 * std::sin(x * 0.1f) * std::cos(z * 0.12f), 2 * z);
        if (x == side || z == side) continue;
        // For i = 102 the triangles are 102, 204, 203 and 102, 103, 204, which share the diagonal
        // of the field.
        data.indices.insert(data.indices.end(), {i, i + side + 2, i + side + 1, i, i + 1, i + side + 2});
    }
    auto* ground = SceneObject::Create("ground")->AddComponent<MeshCollider>();
    for (auto _ : state) {
        state.PauseTiming();
        // A new mesh for each round, made with the clock stopped; with the same one again, there
        // might be no tree left to build.
        const std::shared_ptr<Mesh> mesh = Mesh::Create(data);
        state.ResumeTiming();
        ground->SetMesh(mesh);
        state.PauseTiming();
        // Waits for the worker with the clock stopped, so the ray finds the tree finished and its
        // building is not counted.
        FinishBackgroundWork();
        state.ResumeTiming();
        benchmark::DoNotOptimize(Physics::Raycast({{50.5f, 30, 50}, -up3}));
    }
    World::Get().Clear();
}
BENCHMARK(GroundOfTwentyThousandTriangles)->Unit(benchmark::kMicrosecond);

void TenRagdolls(benchmark::State& state) {
    World::Get().Clear();
    Random random(3);
    Time::Reset();
    auto* ground = SceneObject::Create("ground")->AddComponent<BoxCollider>();
    // Two metres thick and centred at -1, so that the top of the ground lies at height 0.
    ground->SetShape({0, -1, 0}, {400, 2, 400});
    std::vector<SceneObject*> limbs;
    for (int i = 0; i < 10; ++i) {
        // Starts empty for each ragdoll: its first limb is joined to nothing and each further one
        // to the limb before it. That gives ten separate chains of eleven.
        RigidBody* next = nullptr;
        for (int limb = 0; limb < 11; ++limb) {
            SceneObject* object = SceneObject::Create("limb");
            // The capsule reaches from the object's origin 0.3 upwards, the same distance at which
            // the limbs are stacked below.
            object->AddComponent<CapsuleCollider>()->SetShape({0, 0.15f, 0}, 0.1f, 0.3f);
            auto* body = object->AddComponent<RigidBody>();
            body->joinedTo = next;
            next = body;
            limbs.push_back(object);
        }
    }
    int turn = 0;
    for (auto _ : state) {
        // Also true on the very first turn, which is what gives the limbs their starting places.
        if (turn++ % 100 == 0) {  // up again, two seconds later
            for (size_t i = 0; i < limbs.size(); ++i) {
                // Limbs are stored ragdoll by ragdoll. For i = 25, place is 2 and height is 3,
                // which puts the limb at x = 6 and y = 0.5 + 0.9 = 1.4.
                const auto place = static_cast<float>(i / 11), height = static_cast<float>(i % 11);
                limbs[i]->GetTransform()->SetPosition({place * 3, 0.5f + height * 0.3f, 0});
                limbs[i]->GetTransform()->SetRotation(noRotation);
            }
        }
        Physics::Step(Time::fixedStep);
    }
    World::Get().Clear();
}
BENCHMARK(TenRagdolls)->Unit(benchmark::kMicrosecond);

}  // namespace
