/*
 * Lies over other objects and sends pointer events on to those beneath. Clicks and presses go
 * through only inside of passAeras, drags everywhere. A press or the start of a drag goes through
 * presses_, so that its release or end needs no new search under the pointer.
 */
#include "ui/input/mask_behaviour.h"

#include <algorithm>

#include "core/upper_rooms.h"
#include "engine/ui/screen_points.h"
#include "ui/input/pass_event_trigger.h"

using engine::UiEventKind;

void MaskBehaviour::Describe(engine::TypeBuilder<MaskBehaviour>& type) {
    type.Fields<&MaskBehaviour::passAeras>();
}

bool MaskBehaviour::CheckGuideZone(const Event& event) const {
    // False for an empty list, so each click is then the mask's own. Entries that aren't set are
    // passed over.
    return std::any_of(
        passAeras.begin(), passAeras.end(), [&](const engine::Ref<engine::RectTransform>& area) {
            return area && engine::ContainsScreenPoint(*area, event.position, event.PressCamera());
        });
}

void MaskBehaviour::PassEvent(Event& event, UiEventKind kind) {
    const engine::Ref<engine::SceneObject> front = event.hit.object, own = Owner();
    // Such a layer in front hands it to all of them by itself.
    if (front && front != own &&
        (front->GetComponent<MaskBehaviour>() || front->GetComponent<PassEventTrigger>()))
        return;
    const auto objects = ObjectsUnder(event);
    const auto at = std::find(objects.begin(), objects.end(), own);
    // Starts just behind the mask, or at the front when the mask isn't in the list.
    for (auto object = at == objects.end() ? objects.begin() : at + 1; object != objects.end(); ++object) {
        if (!*object || *object == front) continue;
        if (kind == UiEventKind::PointerDown || kind == UiEventKind::BeginDrag) {
            presses_.PassTo(**object, event, kind);
        } else {
            engine::EventSystem::Execute(object->Get(), kind, event);
        }
    }
}

void MaskBehaviour::OnPointerClick(Event& event) {
    CheckGuideZone(event) ? PassEvent(event, UiEventKind::PointerClick) : onClick();
}

void MaskBehaviour::OnPointerDown(Event& event) {
    if (CheckGuideZone(event)) PassEvent(event, UiEventKind::PointerDown);
}

void MaskBehaviour::OnPointerUp(Event& event) {
    // No zone check here: a press that went through must end even if the finger has left the area.
    presses_.Release(event);
}

void MaskBehaviour::Disabled() {
    if (!upper_rooms::isQuitting) presses_.ReleaseAll();
}

void MaskBehaviour::OnDrag(Event& event) {
    PassEvent(event, UiEventKind::Drag);
    // Raised at the start, at each move and at the end of a drag, so ten moves mean twelve calls.
    onClick();
}

void MaskBehaviour::OnBeginDrag(Event& event) {
    PassEvent(event, UiEventKind::BeginDrag);
    onClick();
}

void MaskBehaviour::OnEndDrag(Event& event) {
    presses_.Release(event, UiEventKind::EndDrag);
    onClick();
}

void BindMaskBehaviour(engine::script::Binder& binder) {
    auto shown = binder.Class<MaskBehaviour>();
    shown.Fields<&MaskBehaviour::onClick>();
    MaskBehaviour::Bind(shown);
}
