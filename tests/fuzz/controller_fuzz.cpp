/*
 * Fills an AnimatorController from the input, gives its slots a small generated clip, and lets an
 * animator on a two-object model run through it for twenty steps. Parameters and cross fades
 * change along the way, so that transitions get a chance to fire.
 */
#include "engine/animation/animator.h"
#include "engine/base/console.h"
#include "engine/engine_types.h"
#include "engine/reflect/json.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

// An animator controller as JSON: whatever stands in it, an animator can walk through its states.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::RegisterEngineTypes();
    engine::console::SetPrinted(engine::LogKind::Exception);
    const auto controller = std::make_shared<engine::AnimatorController>();
    std::string error;
    // The result isn't looked at: a controller that was filled only in part has to work too.
    engine::FromJson({reinterpret_cast<const char*>(data), size}, *controller, error);
    controller->FieldsLoaded();
    engine::ClipData motion{.bones = {"arm"}, .loops = true, .events = {{0.5f, "Foot", "", 0}}};
    for (int i = 0; i < 3; ++i) motion.steps.emplace_back(1);
    const auto own = std::make_shared<engine::AnimatorOverrideController>(controller);
    for (const auto& [slot, clip] : own->Overrides())
        own->SetClip(slot, engine::AnimationClip::Create(motion));

    engine::SceneObject* object = engine::SceneObject::Create("model");
    // Named like the clip's only bone.
    engine::SceneObject::Create("arm", object);
    auto* animator = object->AddComponent<engine::Animator>();
    animator->SetController(own);
    for (int i = 0; i < 20; ++i) {
        if (!controller->parameters.empty()) {
            // Takes the parameters in turn, with values from 0 to 2: of two, the first gets 0, 2,
            // 1 and so on.
            const auto& parameter =
                controller->parameters[static_cast<size_t>(i) % controller->parameters.size()];
            animator->SetFloat(parameter.name, static_cast<float>(i % 3));
        }
        // True at steps 3, 10 and 17.
        if (i % 7 == 3 && !controller->layers.empty() && !controller->layers.back().states.empty()) {
            animator->CrossFade(controller->layers.back().states.back().name, 0.5f);
        }
        animator->Step(0.1f);
        animator->Bones();
    }
    engine::World::Get().Clear();
    return 0;
}
