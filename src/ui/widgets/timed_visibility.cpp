/*
 * Switches the owner off after a delay that starts when it is enabled: two components use a later
 * call, the third waits in a routine.
 */
#include "ui/widgets/timed_visibility.h"

#include "engine/scene/scene_object.h"

void TimedActiveView::Describe(engine::TypeBuilder<TimedActiveView>& type) {
    type.Fields<&TimedActiveView::activeTime>();
}

void TimedActiveView::Enabled() {
    CancelCalls();
    CallLater(activeTime, [this] { DisableView(); });
}

void TimedActiveView::DisableView() {
    Owner()->SetActive(false);
}

void DisableSelfDelay::Describe(engine::TypeBuilder<DisableSelfDelay>& type) {
    type.Fields<&DisableSelfDelay::DelayTime>();
}

void DisableSelfDelay::Enabled() {
    // Not cancelled by hiding: with a delay of 1, hidden at 0.4 and shown again at 0.7, the object
    // still goes off at 1.
    CallLater(DelayTime, [this] { DisableSelf(); });
}

void DisableSelfDelay::DisableSelf() {
    Owner()->SetActive(false);
}

void AutoHide::Describe(engine::TypeBuilder<AutoHide>& type) {
    type.Fields<&AutoHide::showTime>();
}

void AutoHide::Enabled() {
    StartRoutine(HideLater());
}

engine::Routine AutoHide::HideLater() {
    co_await engine::WaitSeconds{showTime};
    Owner()->SetActive(false);
}
