/*
 * Steps particle systems and trails by hand and looks at their counts, bounds, memory and the
 * quads they put into a DrawList. Make gives a quiet system, stopped and without a rate, so that a
 * test sets what it is about and then calls Play; Run moves it on in steps of 0.05 seconds. The
 * fixture registers the engine's types before components are added and clears the World after each
 * test.
 */
#include <gtest/gtest.h>

#include "../allocations.h"
#include "engine/engine_types.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

class ParticleTest : public testing::Test {
  protected:
    ParticleTest() { RegisterEngineTypes(); }
    ~ParticleTest() override { World::Get().Clear(); }

    ParticleSystem* Make(std::string_view name = "effect", SceneObject* parent = nullptr) {
        auto* system = SceneObject::Create(name, parent)->AddComponent<ParticleSystem>();
        // A new system is already playing, as a test below shows, so it has to be stopped before a
        // test sets it up.
        system->Stop();
        system->rateOverTime = 0;
        // With a point as the shape, positions follow from age and speed.
        system->shape = ParticleSystem::EmitterShape::Point;
        return system;
    }
    static void Run(ParticleSystem& system, float seconds) {
        // The sum of many 0.05 is not exact. Without the 0.001 a sum just below the end would
        // bring one step too many: 0.5 seconds must be ten steps.
        for (float at = 0; at < seconds - 0.001f; at += 0.05f) system.Simulate(0.05f);
    }
};

TEST_F(ParticleTest, AreBornFlyAndEnd) {
    ParticleSystem* system = Make();
    system->rateOverTime = 20;
    system->startLifetime = 1;
    system->startSpeed = 2;
    system->duration = 3;
    system->looping = false;
    system->Play();
    Run(*system, 0.5f);
    // 20 a second for half a second.
    EXPECT_NEAR(system->ParticleCount(), 10, 1);
    Run(*system, 2);
    EXPECT_NEAR(system->ParticleCount(), 20, 1) << "as many come as go";
    std::vector<ParticleSystem::Particle> particles;
    system->GetParticles(particles);
    for (const ParticleSystem::Particle& particle : particles) {
        // Age times the speed of 2, straight along +z.
        EXPECT_NEAR(particle.position.z, (particle.startLifetime - particle.remainingLifetime) * 2, 0.001f);
    }
    EXPECT_NEAR(system->WorldBounds().High().z, 2 + 1, 0.2f);
    // 3.1 seconds in all, past the duration of 3. No more are born, but the last ones live on
    // until about 4, so the system is alive without playing.
    Run(*system, 0.6f);
    EXPECT_FALSE(system->IsPlaying());
    EXPECT_TRUE(system->IsAlive());
    Run(*system, 1);
    EXPECT_FALSE(system->IsAlive());
    system->Play();
    Run(*system, 0.5f);
    EXPECT_GT(system->ParticleCount(), 0);
    // Switching the object off drops the particles at once, although many still had time left.
    system->Owner()->SetActive(false);
    EXPECT_FALSE(system->IsAlive());
    system->Owner()->SetActive(true);
    EXPECT_TRUE(system->IsPlaying()) << "switching it on begins anew";
}

TEST_F(ParticleTest, FieldsSetRightAfterAddingItCount) {
    // Make isn't used here: the system must play from the moment it is added and still take the
    // fields set before its first step.
    auto* system = SceneObject::Create("effect")->AddComponent<ParticleSystem>();
    ASSERT_TRUE(system->IsPlaying());
    system->maxParticles = 3;
    system->colorOverLife.keys = {{0, {0, 1, 0, 1}}};
    system->Simulate(1);
    EXPECT_EQ(system->ParticleCount(), 3);
    DrawList list;
    list.Begin({});
    system->Collect(list);
    DrawEntry entry;
    // The quad asked for here gets the room right behind the system's own, so index -1 is the last
    // corner of its last particle. The colour has alpha in the highest byte, then blue, green and
    // red: opaque green.
    EXPECT_EQ(list.AddQuads(entry, 1).data()[-1].color, 0xff00ff00u);
}

TEST_F(ParticleTest, BurstsComeOnceAndOnTime) {
    // Three cycles of 2 come at 0, 0.2 and 0.4, which makes 6. A cycleCount of 0 repeats without
    // end: 0, 0.25, 0.5 and 0.75 give 8 by 0.95. In the last case the round of one second begins
    // again, so 5 come at 0.1 and 5 at 1.1.
    struct {
        ParticleBurst burst;
        float seconds;
        int expected;
    } cases[] = {
        {{.time = 0, .minCount = 7, .maxCount = 7}, 0.05f, 7},
        {{.time = 0, .minCount = 7, .maxCount = 7}, 0.9f, 7},
        {{.time = 0.5f, .minCount = 7, .maxCount = 7}, 0.45f, 0},
        {{.time = 0.5f, .minCount = 7, .maxCount = 7}, 0.6f, 7},
        {{.time = 0, .minCount = 2, .maxCount = 2, .cycleCount = 3, .repeatInterval = 0.2f}, 0.9f, 6},
        {{.time = 0, .minCount = 2, .maxCount = 2, .cycleCount = 0, .repeatInterval = 0.25f}, 0.95f, 8},
        {{.time = 0.1f, .minCount = 5, .maxCount = 5}, 1.9f, 10},  // in each round
    };
    for (const auto& item : cases) {
        ParticleSystem* system = Make();
        system->duration = 1;
        // Nothing dies during the test, so the count is the number ever born.
        system->startLifetime = 100;
        system->bursts = {item.burst};
        system->Play();
        Run(*system, item.seconds);
        // The difference of the pointers is the number of the failed case.
        EXPECT_EQ(system->ParticleCount(), item.expected) << &item - cases;
    }
}

TEST_F(ParticleTest, StayInTheWorldOrGoAlong) {
    for (const auto space : {ParticleSystem::Space::World, ParticleSystem::Space::Local}) {
        ParticleSystem* system = Make();
        system->simulationSpace = space;
        system->startSpeed = 0;
        // One particle that doesn't move, so the middle of the bounds is its place. It is born at
        // x = 10, before the system moves to 50.
        system->bursts = {{.minCount = 1, .maxCount = 1}};
        system->GetTransform()->SetPosition({10, 0, 0});
        system->Play();
        Run(*system, 0.1f);
        system->GetTransform()->SetPosition({50, 0, 0});
        Run(*system, 0.1f);
        EXPECT_NEAR(system->WorldBounds().center.x, space == ParticleSystem::Space::World ? 10 : 50, 0.01f);
    }
}

TEST_F(ParticleTest, ASteadyFrameAllocatesNothing) {
    ParticleSystem* system = Make();
    system->rateOverTime = 500;
    system->startLifetime = 1;
    // 500 a second for one second would keep 500 alive, so the limit of 400 is reached and stays
    // reached.
    system->maxParticles = 400;
    system->colorOverLife.keys = {{0, {1, 0, 0, 1}}, {1, {0, 0, 1, 0}}};
    system->Play();
    DrawList list;
    const auto frame = [&] {
        system->Simulate(0.03f);
        list.Begin({});
        system->Collect(list);
        EXPECT_EQ(list.SortedTransparent().size(), 1u);
    };
    // The first 60 frames, 1.8 seconds, let the buffers grow to their full size; the next 60 must
    // manage with those. The list is used again for the same reason.
    for (int i = 0; i < 60; ++i) frame();
    EXPECT_EQ(system->ParticleCount(), 400);
    const size_t before = Allocations();
    for (int i = 0; i < 60; ++i) frame();
    EXPECT_EQ(Allocations(), before);
}

TEST_F(ParticleTest, QuadsFaceTheCamera) {
    ParticleSystem* system = Make();
    system->startSpeed = 0;
    system->startSize = 2;
    system->bursts = {{.minCount = 1, .maxCount = 1}};
    // With both ends of the range equal, chance has no part in the colour.
    system->startColor = system->startColorMin = {1, 0.5f, 0, 1};
    system->tilesX = system->tilesY = 2;
    system->GetTransform()->SetPosition({1, 2, 3});
    system->Play();
    Run(*system, 0.05f);
    // The list gives the room; what it was filled with is read where it was.
    DrawList list;
    // The camera looks along -x and has +z to its right, so the quad of size 2 lies at x = 1 and
    // reaches 1 from the middle in y and z: from (1, 1, 2) to (1, 3, 4).
    list.Begin({.right = forward3, .up = up3, .forward = -right3});
    system->Collect(list);
    DrawEntry entry;
    // Four corners make a quad, so this goes back to the first corner of the one particle.
    const QuadVertex* corner = list.AddQuads(entry, 1).data() - 4;
    EXPECT_TRUE(SameVector(corner[0].position, {1, 1, 2}));
    EXPECT_TRUE(SameVector(corner[2].position, {1, 3, 4}));
    EXPECT_EQ(corner[0].color, 0xff0080ffu);
    // Two by two pictures take 0.5 each way, and v grows upwards, so the upper left one has u from
    // 0 to 0.5 and v from 0.5 to 1.
    EXPECT_EQ(corner[0].uv, Vec2(0, 0.5f)) << "the first picture is the upper left one";
    EXPECT_EQ(corner[2].uv, Vec2(0.5f, 1));
}

TEST_F(ParticleTest, ATrailFollowsAndFades) {
    SceneObject* blade = SceneObject::Create("blade");
    auto* trail = blade->AddComponent<TrailRenderer>();
    trail->time = 0.5f;
    // The blade moves one metre in each 0.1 seconds. Points live for 0.5 seconds, so about five of
    // the 21 places are left at the end.
    for (int i = 0; i <= 20; ++i) {
        blade->GetTransform()->SetPosition({static_cast<float>(i), 0, 0});
        trail->Simulate(0.1f);
    }
    EXPECT_NEAR(static_cast<float>(trail->PointCount()), 5, 1);
    EXPECT_NEAR(trail->WorldBounds().High().x, 20.1f, 0.01f);
    trail->emitting = false;
    // 0.6 seconds without new points is longer than a point lives.
    for (int i = 0; i < 6; ++i) trail->Simulate(0.1f);
    EXPECT_EQ(trail->PointCount(), 0u);
    trail->emitting = true;
    // Points practically never expire now and no distance between them is asked for, so the trail
    // needs a limit of its own over the 3000 steps.
    trail->time = 1e9f;
    trail->minVertexDistance = 0;
    for (int i = 0; i < 3000; ++i) trail->Simulate(0.1f);
    EXPECT_LT(trail->PointCount(), 1100u) << "of one that never forgets";
}

}  // namespace
