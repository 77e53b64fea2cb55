#include "ui/input/objects_under.h"

std::vector<engine::Ref<engine::SceneObject>> ObjectsUnder(const engine::UiEvent& event) {
    std::vector<engine::Ref<engine::SceneObject>> objects;
    const engine::EventSystem* events = engine::EventSystem::Current();
    if (!events) return objects;
    std::vector<engine::UiHit> hits;
    events->RaycastAll(event.position, hits);
    for (const engine::UiHit& hit : hits) objects.push_back(hit.object);
    return objects;
}
