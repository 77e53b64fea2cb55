/*
 * Finds what lies under an event's position and keeps a record of the presses and drags that were
 * handed on. PassTo sends the begin event and notes the taker if it was handled; Release or
 * ReleaseAll later sends the matching end to the noted takers. Both take the notes out of presses_
 * before they send anything, so a handler that passes or releases another press doesn't disturb a
 * loop over that list.
 */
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

void PassedPresses::PassTo(engine::SceneObject& object, engine::UiEvent& event, Kind begin) {
    // Made before the handler runs, since that may destroy the object.
    const engine::Ref<engine::SceneObject> taker = &object;
    if (engine::EventSystem::Execute(&object, begin, event))
        presses_.push_back({taker, event, begin == Kind::BeginDrag ? Kind::EndDrag : Kind::PointerUp});
}

void PassedPresses::Release(engine::UiEvent& event, Kind end) {
    std::vector<engine::Ref<engine::SceneObject>> takers;
    // Pointer and kind must both match: a finger that pressed and then began a drag has two notes,
    // and its PointerUp ends just the press.
    std::erase_if(presses_, [&](const Press& press) {
        const bool ends = press.event.pointer == event.pointer && press.end == end;
        if (ends) takers.push_back(press.taker);
        return ends;
    });
    for (const auto& taker : takers) engine::EventSystem::Execute(taker.Get(), end, event);
}

void PassedPresses::ReleaseAll() {
    for (Press& press : std::exchange(presses_, {}))
        engine::EventSystem::Execute(press.taker.Get(), press.end, press.event);
}
