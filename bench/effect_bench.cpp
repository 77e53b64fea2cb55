// What effects cost in a frame: 10,000 particles in 100 systems, against the shortest code that moves them and
// writes four corners each, and 64 sounds in the world.

#include <benchmark/benchmark.h>
#include <cstring>

#include "compare.h"
#include "engine/audio/voices.h"
#include "engine/base/bytes.h"
#include "engine/base/worker.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/scene_object.h"

namespace {

using namespace engine;

// Sets up a steady load and times single updates of it. The particle systems are compared with a
// loop over plain structs that moves them by the same time step of 0.01. The sounds are timed
// alone, with silent audio made in memory and a listener that keeps turning.
constexpr int systems = 100, inEach = 100;

void TenThousandParticles(benchmark::State& state) {
    std::vector<ParticleSystem*> all;
    for (int i = 0; i < systems; ++i) {
        auto* system = SceneObject::Create("effect")->AddComponent<ParticleSystem>();
        // Stopped and cleared before the settings change, so that no particle made under the
        // defaults is left.
        system->Stop();
        system->Clear();
        system->maxParticles = inEach;
        // 100 births a second with a lifetime of one second hold each system near its limit of
        // 100. Simulating 0.99 seconds fills it before timing, and from then on births and deaths
        // roughly balance.
        system->rateOverTime = inEach;
        system->startLifetime = 1;
        system->sizeOverLife.mode = ParticleCurveMode::Curve;
        system->sizeOverLife.curve = Curve::Linear(0, 0.5f, 1, 2);
        system->colorOverLife.keys = {{0, {1, 1, 0, 1}}, {1, {1, 0, 0, 0}}};
        system->Play();
        system->Simulate(0.99f);
        all.push_back(system);
    }
    DrawList list;
    struct Bare {
        Vec3 position{0, 0, 0}, speed{1, 2, 3};
    };
    std::vector<Bare> bare(systems * inEach);
    std::vector<QuadVertex> corners(bare.size() * 4);
    int count = 0;
    Compare(
        state,
        [&] {
            // Begins the list anew in each turn, as a frame would.
            list.Begin({});
            ParticleSystem::UpdateAll(0.01f);
            for (ParticleSystem* system : all) system->Collect(list);
        },
        [&] {
            const Vec3 right = right3 * 0.5f, up = up3 * 0.5f;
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
    for (ParticleSystem* system : all) {
        // The live particles are counted before their owner is destroyed; the counter shows how
        // close the load came to 10,000.
        count += system->ParticleCount();
        system->Owner()->DestroyNow();
    }
    state.counters["particles"] = count;
}
BENCHMARK(TenThousandParticles)->Unit(benchmark::kMicrosecond);

// What sounds in the world cost the game's thread, with a driver that plays to nobody.
void SixtyFourSounds(benchmark::State& state) {
    // SDL picks its driver when audio is opened, so the variable has to be set before
    // `Mixer::Open`.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Mixer::Open();
    constexpr uint32_t rate = 8000, samples = rate * 60;
    // 44 bytes of header and 480,000 samples of two bytes. The samples stay zero, which is a
    // minute of silence.
    std::vector<uint8_t> wav(44 + samples * 2);
    std::memcpy(wav.data(), "RIFF....WAVEfmt \x10\0\0\0\1\0\1\0", 24);
    PutLittle(&wav[24], rate);
    PutLittle(&wav[28], rate * 2);
    // Two fields of 16 bits written as one number: 2 bytes per sample in the lower half, 16 bits
    // per sample in the upper.
    PutLittle(&wav[32], uint32_t{2 | 16 << 16});
    std::memcpy(&wav[36], "data", 4);
    PutLittle(&wav[40], samples * 2);
    const auto clip = AudioClip::Create(wav, nullptr);
    SceneObject* listener = SceneObject::Create("listener");
    Voices::SetListener(listener);
    std::vector<SceneObject*> emitters;
    for (int i = 0; i < 64; ++i) {
        emitters.push_back(SceneObject::Create("emitter"));
        emitters.back()->GetTransform()->SetPosition({static_cast<float>(i), 0, 5});
        // The farthest emitter, at x 63 and z 5, is about 63.2 from the origin and so within the
        // range of 80. Looping keeps the voices from ending during the run.
        Voices::Play({.clip = clip, .loops = true, .range = 80, .emitter = emitters.back()});
    }
    // Work in the background is finished first and the calls it handed over are run next, so that
    // neither falls into the timed loop.
    FinishBackgroundWork();
    RunHandedOverCalls();
    Voices::Update(0.01f);
    float turn = 0;
    for (auto _ : state) {
        // Turning the listener changes the direction of the sounds each round, so the update has
        // new positions to deal with.
        listener->GetTransform()->SetEuler({0, turn += 1, 0});
        Voices::Update(0.01f);
    }
    // The voices stop before their emitters are destroyed and the mixer is closed.
    Voices::StopAll();
    for (SceneObject* emitter : emitters) emitter->DestroyNow();
    Mixer::Close();
}
BENCHMARK(SixtyFourSounds)->Unit(benchmark::kMicrosecond);

}  // namespace
