// A frame's update step over 10,000 components, against a plain loop of virtual calls over the same objects.

#include <benchmark/benchmark.h>

#include "engine/frame.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace {

using namespace engine;

// Update is empty, so the time measured is that of reaching it.
class Mover : public Component {
    TARN_TYPE(Mover, Component, "Bench.Mover")
  public:
    void Update() override {}
};

constexpr int movers = 10000;

// The objects are made at the first call and stay in the world, so the benchmarks here share them
// whichever runs first.
const std::vector<Component*>& Scene() {
    static std::vector<Component*> components = [] {
        std::vector<Component*> made;
        for (int i = 0; i < movers; ++i) made.push_back(SceneObject::Create("mover")->AddComponent<Mover>());
        // Two frames pass before anything is timed, so the first steps of new components don't
        // count.
        RunFrame(0.03);
        RunFrame(0.03);
        return made;
    }();
    return components;
}

void PlainVirtualCalls(benchmark::State& state) {
    const std::vector<Component*>& components = Scene();
    for (auto _ : state) {
        for (Component* component : components) component->Update();
    }
}
BENCHMARK(PlainVirtualCalls);

void SceneStep(benchmark::State& state) {
    Scene();
    for (auto _ : state) World::Get().Update();
}
BENCHMARK(SceneStep);

void WholeFrame(benchmark::State& state) {
    Scene();
    for (auto _ : state) RunFrame(0.03);
}
BENCHMARK(WholeFrame);

void InstantiateTwentyObjects(benchmark::State& state) {
    auto tree = SceneObject::CreateDetached("tree");
    // Counting from 1 makes 19 nodes, which with the root are twenty objects.
    for (int i = 1; i < 20; ++i) SceneObject::Create("node", tree.get())->AddComponent<Mover>();
    const Template source(std::move(tree));
    for (auto _ : state) {
        source.Instantiate()->DestroyNow();
        // Clearing away is part of the timed round, so copies don't pile up from one round to the
        // next.
        World::Get().DestroyMarked();
    }
}
BENCHMARK(InstantiateTwentyObjects);

}  // namespace
