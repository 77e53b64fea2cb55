/*
 * Shares one drag between the cell's scroll view and the list around it. The first OnDrag of a
 * gesture enables one of the two and disables the other, OnEndDrag reads that choice to open or
 * close the cell, and EndGesture enables both again. Opening and closing are tweens of the cell's
 * view between 0 (closed) and 1 (open), and the mask comes up only once the cell is fully open.
 */
#include "ui/widgets/slider_cell_support.h"

#include "core/log.h"
#include "engine/ui/animate.h"
#include "ui/input/button_event_com.h"
#include "ui/input/mask_behaviour.h"

using engine::EventSystem;
using engine::ScrollRect;
using engine::UiEventKind;

void SliderCellSupport::Describe(engine::TypeBuilder<SliderCellSupport>& type) {
    using T = SliderCellSupport;
    type.Fields<&T::thisIsUpAndDown, &T::duration, &T::checkDist, &T::canvasGroup, &T::dragingAlpha,
                &T::resetButton, &T::PassEventRects, &T::toggleButton, &T::anotherScrollRect>();
}

void SliderCellSupport::Created() {
    thisScrollRect = Owner()->GetComponent<ScrollRect>();
    if (!thisScrollRect) LogMgr::LogAlert("thisScrollRect is null!");
    if (!anotherScrollRect) ParentChanged();
    // With no list around, both names mean the same view, and OnDrag and OnEndDrag then leave
    // everything to it.
    if (!anotherScrollRect) anotherScrollRect = thisScrollRect;
    if (!anotherScrollRect) LogMgr::LogAlert("anotherScrollRect is null!");
    RegisterResetButton(resetButton.Get());
}

void SliderCellSupport::ParentChanged() {
    const engine::SceneObject* parent = Owner()->Parent();
    // The search starts at the parent, since from the cell itself it would find the cell's own
    // view.
    ScrollRect* around = parent ? parent->GetComponentInParent<ScrollRect>(true) : nullptr;
    if (around) anotherScrollRect = around;
}

void SliderCellSupport::RegisterResetButton(MaskBehaviour* button) {
    // The old listener goes first, so registering the same button again, as Created does, doesn't
    // make one tap count twice.
    if (resetButton) resetButton->onClick.Remove(this, &SliderCellSupport::ResetClicked);
    resetButton = button;
    if (!button) return;
    button->onClick.Add(this, &SliderCellSupport::ResetClicked);
    button->Owner()->SetActive(false);
}

void SliderCellSupport::ResetClicked() {
    ResetPosition();
    if (resetButton) resetButton->Owner()->SetActive(false);
}

// --- Open and closed

void SliderCellSupport::MoveTo(float position, void (SliderCellSupport::*whenThere)()) {
    ScrollRect* scroll = thisScrollRect.Get();
    if (!scroll) return;
    // Stops a move under way, or opening and closing would pull the same view in two directions.
    engine::Tween::Kill(scroll);
    // The cell may be gone before the move ends, so the reference is checked again then.
    engine::Scroll(*scroll, 0, position, duration).OnComplete([self = engine::Ref(this), whenThere] {
        if (self) (self.Get()->*whenThere)();
    });
}

void SliderCellSupport::ResetPosition() {
    // Changes when the move starts, not when it ends, so Disabled can also tell a cell that is
    // still opening.
    isOpen_ = false;
    MoveTo(0, &SliderCellSupport::ShowClosed);
    if (toggleButton) toggleButton->SetEnabled(true);
}

void SliderCellSupport::ShowClosed() {
    if (canvasGroup) canvasGroup->SetAlpha(1);
}

void SliderCellSupport::MoveToLeft() {
    isOpen_ = true;
    MoveTo(1, &SliderCellSupport::ShowOpen);
    if (toggleButton) toggleButton->SetEnabled(false);
}

void SliderCellSupport::ShowOpen() {
    // Undoes the dimming that OnDrag applied.
    if (canvasGroup) canvasGroup->SetAlpha(1);
    if (!resetButton) return;
    resetButton->passAeras = PassEventRects;
    resetButton->Owner()->SetActive(true);
}

// --- Drags

void SliderCellSupport::OnBeginDrag(Event& event) {
    beginPos = event.position;
    // The direction isn't known yet, so the list is told of every start. It must have one if it
    // turns out to take the drag.
    if (anotherScrollRect && anotherScrollRect != thisScrollRect)
        EventSystem::Execute(*anotherScrollRect, UiEventKind::BeginDrag, event);
}

// The first one decides who follows the finger.
void SliderCellSupport::OnDrag(Event& event) {
    if (!thisScrollRect || !anotherScrollRect || anotherScrollRect == thisScrollRect) return;
    EventSystem::Execute(*anotherScrollRect, UiEventKind::Drag, event);
    if (!Dragging) {
        Dragging = true;
        // The angle is measured from straight up. A delta of (10, 2) gives about 79 degrees, so it
        // is sideways and goes to the cell unless thisIsUpAndDown. A delta of (2, 10) gives about
        // 11 and goes to the list.
        const float angle = engine::Angle(engine::Vec3(event.delta, 0), engine::up3);
        const bool isSideways = angle > 45 && angle < 135, isOurs = isSideways != thisIsUpAndDown;
        thisScrollRect->SetEnabled(isOurs);
        anotherScrollRect->SetEnabled(!isOurs);
    }
    if (thisScrollRect->IsEnabled() && canvasGroup) canvasGroup->SetAlpha(dragingAlpha);
}

void SliderCellSupport::OnEndDrag(Event& event) {
    if (!thisScrollRect || !anotherScrollRect || anotherScrollRect == thisScrollRect) return;
    EventSystem::Execute(*anotherScrollRect, UiEventKind::EndDrag, event);
    // True only if the cell won the drag. Without any OnDrag both views are still enabled and
    // nothing moves. From x = 300 to 200 the distance is 100, which opens at a checkDist of 0.5; a
    // drag to the right is negative and closes.
    if (thisScrollRect->IsEnabled() && !anotherScrollRect->IsEnabled())
        beginPos.x - event.position.x > checkDist ? MoveToLeft() : ResetPosition();
    // Has to follow the test above, as it enables both views and so wipes out the choice.
    EndGesture();
}

// The mask over all goes with the cell that it closes, and a list that follows the finger moves on.
void SliderCellSupport::Disabled() {
    if (thisScrollRect) engine::Tween::Kill(thisScrollRect.Get());
    if (std::exchange(isOpen_, false) && resetButton) resetButton->Owner()->SetActive(false);
    Event event;
    // No OnEndDrag may reach a disabled cell, so the list gets its end here with a blank event.
    if (Dragging && anotherScrollRect) anotherScrollRect->HandleEvent(UiEventKind::EndDrag, event);
    EndGesture();
}

void SliderCellSupport::EndGesture() {
    // Outside a gesture the views keep whatever enabled state others gave them.
    if (!std::exchange(Dragging, false)) return;
    if (thisScrollRect) thisScrollRect->SetEnabled(true);
    if (anotherScrollRect) anotherScrollRect->SetEnabled(true);
}
