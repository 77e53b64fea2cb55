/*
 * Decides for each touch on the mask whether it goes on to the controls below. CheckGuideZone
 * judges the position and PassEvent delivers the event; a click that is refused raises onClick
 * instead. Presses go through presses_, which lets go of them on pointer up or when the mask is
 * disabled.
 */
#include "hud/guide/guide_behavior.h"

#include "core/upper_rooms.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/screen_points.h"
#include "hud/guide/guide_manager.h"
#include "hud/guide/guide_node.h"

using engine::UiEventKind;

void GuideBehavior::Describe(engine::TypeBuilder<GuideBehavior>& type) {
    type.Fields<&GuideBehavior::maskNotify>();
}

bool GuideBehavior::CheckGuideZone(const Event& event) const {
    const GuideManager& guides = *GuideManager::Instance();
    const GuideNode* node = guides.guidingNode.Get();
    // A control that is hidden or takes no taps would leave the player nothing to do.
    if (!guides.isForce || !node || !node->IsVaildButton() || !node->IsShowGuideNode()) return true;
    const engine::RectTransform* rect = node->GetGuideRect();
    // Without a rectangle to test against, the touch is let through.
    return !rect || engine::ContainsScreenPoint(*rect, event.position, event.PressCamera());
}

void GuideBehavior::PassEvent(Event& event, UiEventKind kind) {
    // The mask's own object is skipped below, or it would be handed its own event again.
    const engine::Ref<engine::SceneObject> own = event.hit.object;
    for (const engine::Ref<engine::SceneObject>& object : ObjectsUnder(event)) {
        if (!object || object == own) continue;
        const auto* control = object->GetComponentInParent<engine::Selectable>();
        // A button's label can lie under the finger as well as its picture. Only the hit on the
        // target graphic counts, so the button gets the event once.
        if (!control || control->TargetGraphic() != object->GetComponent<engine::Graphic>()) continue;
        if (kind == UiEventKind::PointerDown) {
            presses_.PassTo(*control->Owner(), event);
        } else {
            engine::EventSystem::Execute(control->Owner(), kind, event);
        }
    }
}

void GuideBehavior::StartNotifyAnimation() {
    if (maskNotify && !GuideManager::Instance()->isJoystickMode) maskNotify->StartAnimation();
}

void GuideBehavior::OnPointerClick(Event& event) {
    CheckGuideZone(event) ? PassEvent(event, UiEventKind::PointerClick) : onClick();
}

void GuideBehavior::OnPointerDown(Event& event) {
    if (CheckGuideZone(event)) PassEvent(event, UiEventKind::PointerDown);
}

// No zone check here: the finger may have left the guided control since the press, which must
// still end.
void GuideBehavior::OnPointerUp(Event& event) {
    presses_.Release(event);
}

void GuideBehavior::Disabled() {
    // A mask that is disabled during a press may get no pointer up, and the control below would
    // stay pressed.
    if (!upper_rooms::isQuitting) presses_.ReleaseAll();
}
