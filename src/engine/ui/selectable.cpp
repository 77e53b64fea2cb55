/*
 * Keeps hovered and pressed flags from pointer events and shows the resulting state on the target
 * graphic, as a tint or a swapped sprite. Setters and events store their change first and then
 * call ShowState, which works the look out afresh from the fields. Button adds click and submit
 * and hands other events down to Selectable. A click calls the listeners of onClick first, then
 * those stored with the content.
 */
#include "engine/ui/selectable.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

namespace engine {

void Selectable::Colors::Describe(TypeBuilder<Colors>& type) {
    type.Name("SelectableColors");
    type.Fields<&Colors::normal, &Colors::highlighted, &Colors::pressed, &Colors::disabled,
                &Colors::fadeSeconds>();
}

void Selectable::Sprites::Describe(TypeBuilder<Sprites>& type) {
    type.Name("SelectableSprites");
    type.Fields<&Sprites::highlighted, &Sprites::pressed, &Sprites::disabled>();
}

void Selectable::Describe(TypeBuilder<Selectable>& type) {
    type.Fields<&Selectable::interactable_, &Selectable::targetGraphic_, &Selectable::transition_,
                &Selectable::colors_, &Selectable::sprites_>(fieldReadOnly);
}

Selectable::Selectable()
    : UiEventHandler({UiEventKind::PointerEnter, UiEventKind::PointerExit, UiEventKind::PointerDown,
                      UiEventKind::PointerUp, UiEventKind::Select, UiEventKind::Deselect}) {}

bool Selectable::IsInteractable() const {
    return interactable_ && GroupStateOf(Owner()).interactable;
}

void Selectable::SetInteractable(bool interactable) {
    if (interactable_ == interactable) return;
    interactable_ = interactable;
    // A press doesn't outlast the loss of interactability, so the control won't look pressed when
    // it is usable again. The hover flag stays, as the pointer may still be over it.
    if (!interactable) isPressed_ = false;
    ShowState(false);
}

void Selectable::SetTargetGraphic(Graphic* graphic) {
    targetGraphic_ = graphic;
    ShowState(true);
}

void Selectable::SetTransition(Transition transition) {
    transition_ = transition;
    ShowState(true);
}

void Selectable::SetColors(const Colors& colors) {
    colors_ = colors;
    ShowState(true);
}

void Selectable::Enabled() {
    // A graphic that is already set wins; the one on the same object only fills the gap.
    if (!targetGraphic_) targetGraphic_ = GetComponent<Graphic>();
    isHovered_ = isPressed_ = false;
    ShowState(true);
}

void Selectable::Disabled() {
    isHovered_ = isPressed_ = false;
}

// Disabled goes before pressed, pressed before highlighted. While the component is inactive
// nothing is shown, so Enabled has to call this again.
void Selectable::ShowState(bool atOnce) {
    Graphic* graphic = targetGraphic_.Get();
    if (!graphic || !IsActiveAndEnabled()) return;
    const bool usable = IsInteractable();
    if (transition_ == Transition::ColorTint) {
        const Color& color = !usable      ? colors_.disabled
                             : isPressed_ ? colors_.pressed
                             : isHovered_ ? colors_.highlighted
                                          : colors_.normal;
        graphic->CrossFadeColor(color, atOnce ? 0 : colors_.fadeSeconds, true);
    } else if (auto* image = As<Image>(graphic); image && transition_ == Transition::SpriteSwap) {
        // Sprites has no entry for the normal state, so null is given for it.
        image->SetOverrideSprite(!usable      ? sprites_.disabled
                                 : isPressed_ ? sprites_.pressed
                                 : isHovered_ ? sprites_.highlighted
                                              : nullptr);
    }
}

void Selectable::HandleEvent(UiEventKind kind, UiEvent& event) {
    switch (kind) {
        case UiEventKind::PointerEnter:
            isHovered_ = true;
            break;
        case UiEventKind::PointerExit:
            isHovered_ = false;
            break;
        case UiEventKind::PointerDown:
            // A press on a control that isn't interactable leaves the flag false and doesn't move
            // the selection either.
            isPressed_ = IsInteractable();
            if (EventSystem* system = EventSystem::Current(); system && isPressed_)
                system->SetSelected(Owner());
            break;
        case UiEventKind::PointerUp:
            isPressed_ = false;
            break;
        default:
            // Select and Deselect arrive here too, but change no flag, so there is nothing to show
            // anew.
            return;
    }
    ShowState(false);
}

void Button::Describe(TypeBuilder<Button>& type) {
    type.Field("onClick", &Button::storedClicks_, fieldReadOnly);
}

Button::Button() {
    AlsoHandle({UiEventKind::PointerClick, UiEventKind::Submit});
}

void Button::Click() {
    if (IsActiveAndEnabled() && IsInteractable()) RaiseClick();
}

// Code after onClick() must not touch members, only the local copy.
void Button::RaiseClick() {
    const std::vector<StoredListener> stored = storedClicks_;  // the first ones may end the button
    onClick();
    CallStored(stored);
}

void Button::HandleEvent(UiEventKind kind, UiEvent& event) {
    // Both kinds end here and don't reach Selectable, which would ignore them anyway.
    if (kind == UiEventKind::PointerClick || kind == UiEventKind::Submit) {
        Click();
    } else {
        Super::HandleEvent(kind, event);
    }
}

}  // namespace engine
