// A scene of 50 tracks with 1,000 items: a frame of it, and a skip to its end.

#include <benchmark/benchmark.h>

#include "engine/director/curve_clip.h"
#include "engine/director/sequence.h"
#include "engine/director/standard_items.h"
#include "engine/frame.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

// Runs one movie, built at first use and kept for both benchmarks. Half of the items are moves and
// half are switches, which start in pairs at the same moment. One benchmark updates it again and
// again within its second half; the other plays and skips it.
constexpr int tracks = 50, itemsPerTrack = 20;
constexpr float seconds = 60;

Sequence& Movie() {
    static Sequence* sequence = [] {
        SceneObject* movie = SceneObject::Create("movie");
        const Ref<Transform> mark = SceneObject::Create("mark", movie)->GetTransform();
        mark->SetPosition({10, 0, 0});
        for (int i = 0; i < tracks; ++i) {
            SceneObject* track = SceneObject::Create("track", movie);
            track->AddComponent<ActorTrackGroup>()->SetActor(SceneObject::Create("actor")->GetTransform());
            for (int j = 0; j < itemsPerTrack / 2; ++j) {
                // Spreads ten starts over the minute, 6 seconds apart: item 3 begins at 18. At 30
                // seconds six moves per track have begun, 300 in all.
                const float begin = seconds * 2 * static_cast<float>(j) / itemsPerTrack;
                auto* move = track->AddComponent<MoveActor>();
                move->fireTime = begin;
                move->duration = seconds;  // those before go on, so more and more are under way
                move->path.push_back(mark);
                track->AddComponent<SwitchObjectEvent>()->fireTime = begin;
            }
        }
        auto* made = movie->AddComponent<Sequence>();
        made->SetDuration(seconds);
        // Runs two frames before the movie is handed out, so that the first frames of the new
        // objects aren't timed.
        RunFrame(0.03);
        RunFrame(0.03);
        return made;
    }();
    return *sequence;
}

void DirectorFrame(benchmark::State& state) {
    Sequence& movie = Movie();
    movie.SetTime(seconds / 2);
    movie.Play();
    RunFrame(0.001);
    for (auto _ : state) {
        movie.Update();
        // Going back from 59 to 30 seconds keeps the movie short of its end, however many rounds
        // are run.
        if (movie.Time() > seconds - 1) movie.SetTime(seconds / 2);
    }
    movie.Stop();
}
BENCHMARK(DirectorFrame);

void DirectorSkip(benchmark::State& state) {
    Sequence& movie = Movie();
    for (auto _ : state) {
        // Played anew each round, since the skip before has taken it to its end.
        movie.Play();
        movie.Skip();
    }
}
BENCHMARK(DirectorSkip)->Unit(benchmark::kMicrosecond);

}  // namespace
