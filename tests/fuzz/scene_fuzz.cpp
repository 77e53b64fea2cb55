/*
 * Loads the input as a packed template, places its objects in the shared world and runs four
 * frames over them, calling the engine's systems one after the other in place of a game loop.
 * Assets that the template asks for are answered with null. The world outlives a call, so an input
 * that got as far as objects ends with Clear and the next one doesn't meet them.
 */
#include "engine/animation/animator.h"
#include "engine/animation/skin_binding.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/console.h"
#include "engine/engine_types.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "engine/physics/physics.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace {

class NoAssets : public engine::AssetSource {
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
};

void RunOneFrame(engine::DrawList& list) {
    // Passed to the systems that take a time: four frames make 0.2 seconds for each input.
    constexpr float seconds = 0.05f;
    engine::World& world = engine::World::Get();
    world.StartComponents();
    engine::Physics::Raycast({{0, 9, 0}, -engine::up3});
    engine::Physics::Step(seconds);
    world.Update();
    engine::NavigationCrowd::Update(seconds);
    engine::Animator::StepAll();
    engine::ParticleSystem::UpdateAll(seconds);
    engine::TrailRenderer::UpdateAll(seconds);
    engine::SoundEngine::Get().Update(seconds);
    list.Begin({});
    for (auto* particles : world.FindComponents<engine::ParticleSystem>()) particles->Collect(list);
    for (auto* trail : world.FindComponents<engine::TrailRenderer>()) trail->Collect(list);
    for (auto* skin : world.FindComponents<engine::SkinBinding>()) skin->Bake();
    // Comes last, when the loops above are done with the components that they found.
    world.DestroyMarked();
}

}  // namespace

// A packed template whose objects move, fall, think and sound: whatever numbers stand in it, frames go on.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::RegisterEngineTypes();
    engine::console::SetPrinted(engine::LogKind::Exception);
    NoAssets none;
    const auto tree = engine::LoadPacked("Template", {"fuzz", {data, size}, nullptr}, none);
    if (!tree) return 0;
    // Made for the first template that loads and used by all later ones. It isn't deleted, so no
    // destructor runs for it at exit.
    static auto* list = new engine::DrawList;
    static_cast<engine::Template&>(*tree).Instantiate();
    for (int i = 0; i < 4; ++i) RunOneFrame(*list);
    engine::World::Get().Clear();
    return 0;
}
