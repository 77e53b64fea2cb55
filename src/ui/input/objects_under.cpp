#include "ui/input/objects_under.h"

#include "engine/scene/scene_object.h"

std::vector<engine::Ref<engine::SceneObject>> ObjectsUnder(const engine::UiEvent& event) {
    std::vector<engine::Ref<engine::SceneObject>> objects;
    const engine::EventSystem* events = engine::EventSystem::Current();
    if (!events) return objects;
    std::vector<engine::UiHit> hits;
    events->RaycastAll(event.position, hits);
    for (const engine::UiHit& hit : hits) objects.push_back(hit.object);
    return objects;
}

void PassedPresses::PassTo(engine::SceneObject& object, engine::UiEvent& event) {
    const engine::Ref<engine::SceneObject> taker = &object;
    if (engine::EventSystem::Execute(&object, engine::UiEventKind::PointerDown, event))
        presses_.push_back({taker, event});
}

void PassedPresses::Release(engine::UiEvent& event) {
    std::vector<engine::Ref<engine::SceneObject>> takers;
    std::erase_if(presses_, [&](const Press& press) {
        if (press.event.pointer == event.pointer) takers.push_back(press.taker);
        return press.event.pointer == event.pointer;
    });
    for (const auto& taker : takers)
        engine::EventSystem::Execute(taker.Get(), engine::UiEventKind::PointerUp, event);
}

void PassedPresses::ReleaseAll() {
    for (Press& press : std::exchange(presses_, {}))
        engine::EventSystem::Execute(press.taker.Get(), engine::UiEventKind::PointerUp, press.event);
}
