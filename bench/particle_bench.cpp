// A frame of 10,000 particles in 100 systems, against the shortest code that moves them and writes four corners
// each.

#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/scene_object.h"

namespace {

using namespace engine;

constexpr int systems = 100, inEach = 100;

void TenThousandParticles(benchmark::State& state) {
    std::vector<ParticleSystem*> all;
    for (int i = 0; i < systems; ++i) {
        auto* system = SceneObject::Create("effect")->AddComponent<ParticleSystem>();
        system->Stop();
        system->Clear();
        system->maxParticles = inEach;
        // At 100 a second and a lifetime of one second, births and deaths balance at about 100
        // particles, which is also the limit.
        system->rateOverTime = inEach;
        system->startLifetime = 1;
        system->sizeOverLife.mode = ParticleCurveMode::Curve;
        system->sizeOverLife.curve = Curve::Linear(0, 0.5f, 1, 2);
        system->colorOverLife.keys = {{0, {1, 1, 0, 1}}, {1, {1, 0, 0, 0}}};
        system->Play();
        // Fills the system before the measurement: 0.99 seconds at this rate come to about 99
        // particles.
        system->Simulate(0.99f);
        all.push_back(system);
    }
    DrawList list;
    // Has no age, size or colour of its own, so the bare loop neither ends particles nor starts
    // new ones.
    struct Bare {
        Vec3 position{0, 0, 0}, speed{1, 2, 3};
    };
    std::vector<Bare> bare(systems * inEach);
    std::vector<QuadVertex> corners(bare.size() * 4);
    int count = 0;
    Compare(
        state,
        [&] {
            list.Begin({});
            ParticleSystem::UpdateAll(0.01f);
            for (ParticleSystem* system : all) system->Collect(list);
        },
        [&] {
            // Half of each axis, so the four corners around the position span a square of side 1.
            // They go round from the lower left, with matching texture coordinates.
            const Vec3 right = right3 * 0.5f, up = up3 * 0.5f;
            // Advances by four for each particle and ends exactly at the end of corners, which was
            // sized for that.
            QuadVertex* corner = corners.data();
            for (Bare& particle : bare) {
                particle.position += particle.speed * 0.01f;
                *corner++ = {particle.position - right - up, 0xffffffff, {0, 0}};
                *corner++ = {particle.position + right - up, 0xffffffff, {1, 0}};
                *corner++ = {particle.position + right + up, 0xffffffff, {1, 1}};
                *corner++ = {particle.position - right + up, 0xffffffff, {0, 1}};
            }
            benchmark::DoNotOptimize(corners.data());
        });
    // Counts what is alive after the last frame, then removes the objects, since UpdateAll in a
    // later call would otherwise still have them to move.
    for (ParticleSystem* system : all) {
        count += system->ParticleCount();
        system->Owner()->DestroyNow();
    }
    state.counters["particles"] = count;
}
BENCHMARK(TenThousandParticles)->Unit(benchmark::kMicrosecond);

}  // namespace
