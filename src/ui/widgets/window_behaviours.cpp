/*
 * Reacts to toggles, animators and buttons on behalf of windows. The involved part is
 * AnimationCompleteEvent, whose LateUpdate compares the animator's state with what it kept from
 * the step before and calls CompleteCallBack when a clip has ended. The listeners added in code
 * hear of it first, the stored ones from the template after them.
 */
#include "ui/widgets/window_behaviours.h"

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_animator_bridge.h"

// --- ShowWithToggleController

void ShowWithToggleController::Describe(engine::TypeBuilder<ShowWithToggleController>& type) {
    type.Fields<&ShowWithToggleController::isOnToShow>();
}

void ShowWithToggleController::ShowState(bool isOn) {
    if (!IsActiveAndEnabled() || !toggle) {
        LogMgr::ErrorParam(LogMgr::UI, "ShowState is error !!!");
    } else if (auto* image = GetComponent<engine::Image>()) {
        // The fade takes 0 seconds, so the alpha jumps to its new value at once.
        image->CrossFadeAlpha(isOn == isOnToShow ? 1 : 0, 0, true);
    }
}

// --- AnimationCompleteEvent

void AnimationCompleteEvent::Describe(engine::TypeBuilder<AnimationCompleteEvent>& type) {
    using T = AnimationCompleteEvent;
    type.Fields<&T::timeOffset>().Field("m_completeEvent", &T::storedListeners_, engine::fieldReadOnly);
}

void AnimationCompleteEvent::Started() {
    animation = GetComponent<engine::Animator>();
}

void AnimationCompleteEvent::LateUpdate() {
    if (!animation) return;
    const engine::AnimatorStateInfo now = animation->CurrentState();
    const float played = now.normalizedTime * now.length;
    // Played time that has fallen back means that the same state has begun again.
    const bool isAnother = now.nameHash != state || played < playedBefore;
    // The next state may begin in the very step in which this one ends.
    const bool hasEnded = isAnother && !isTold && end > 0 && playedBefore + engine::Time::Delta() >= end;
    // hasEnded had to be worked out first, as it needs the old values of isTold, end and
    // playedBefore.
    if (isAnother) isTold = false;
    state = now.nameHash;
    playedBefore = played;
    // With a timeOffset of -0.2 a clip of 1 second is told at 0.8; without a clip the end is 0,
    // which hasEnded rules out.
    end = now.length > 0 ? now.length + timeOffset : 0;
    const bool isOver = !isTold && now.length > 0 && played >= end;
    isTold = isTold || isOver;
    // Both may be told in one step: first the state that was left, then the new one if it is past
    // its own end already.
    if (hasEnded) CompleteCallBack();
    if (isOver) CompleteCallBack();
}

void AnimationCompleteEvent::CompleteCallBack() {
    const std::vector<engine::StoredListener> stored = storedListeners_;  // the first ones may end the window
    m_completeEvent();
    engine::CallStored(stored);
}

// --- The others

void BannerHintFinish::StateLeft(engine::Animator& animator, const engine::AnimatorStateInfo& state, int) {
    if (auto* bridge = animator.GetComponent<UIAnimatorBridge>()) bridge->OnStateChanged(state);
}

void EquipImroveTempEnter::Started() {
    auto* button = GetComponent<engine::Button>();
    if (!button) return;
    button->onClick.Add([] { UIManager::Instance()->Show("EquipImproveWindow"); });
}

void BindWindowBehaviours(engine::script::Binder& binder) {
    using T = AnimationCompleteEvent;
    binder.Class<T>().Methods<&T::CompleteCallBack>().Properties<&T::MCompleteEvent>();
    binder.Class<ShowWithToggleController>().Methods<&ShowWithToggleController::ShowState>();
}
