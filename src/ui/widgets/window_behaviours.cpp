#include "ui/widgets/window_behaviours.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_animator_bridge.h"

// --- ShowWithToggleController

void ShowWithToggleController::Describe(engine::TypeBuilder<ShowWithToggleController>& type) {
    type.Fields<&ShowWithToggleController::toggle, &ShowWithToggleController::isOnToShow>();
}

void ShowWithToggleController::Started() {
    if (toggle) toggle->onValueChanged.Add(this, &ShowWithToggleController::ShowState);
}

void ShowWithToggleController::Enabled() {
    if (toggle) ShowState(toggle->IsOn());
}

void ShowWithToggleController::ShowState(bool isOn) {
    if (!IsActiveAndEnabled() || !toggle) {
        LogMgr::ErrorParam(LogMgr::UI, "ShowState is error !!!");
    } else if (auto* image = GetComponent<engine::Image>()) {
        image->CrossFadeAlpha(isOn == isOnToShow ? 1 : 0, 0, true);
    }
}

// --- AnimationCompleteEvent

void AnimationCompleteEvent::Describe(engine::TypeBuilder<AnimationCompleteEvent>& type) {
    type.Fields<&AnimationCompleteEvent::timeOffset>();
}

void AnimationCompleteEvent::Started() {
    animation = GetComponent<engine::Animator>();
}

void AnimationCompleteEvent::LateUpdate() {
    if (!animation) return;
    const engine::AnimatorStateInfo now = animation->CurrentState();
    const float played = now.normalizedTime * now.length;
    if (now.nameHash != state || played < playedBefore) isTold = false;
    state = now.nameHash;
    playedBefore = played;
    if (isTold || now.length <= 0 || played < now.length + timeOffset) return;
    isTold = true;
    CompleteCallBack();
}

// --- The others

void BannerHintFinish::StateLeft(engine::Animator& animator, const engine::AnimatorStateInfo& state, int) {
    if (auto* bridge = animator.GetComponent<UIAnimatorBridge>()) bridge->OnStateChanged(state);
}

void EquipImroveTempEnter::Started() {
    auto* button = GetComponent<engine::Button>();
    if (!button) return;
    button->onClick.Add([] {
        if (UIManager* windows = UIManager::Instance()) windows->Show("EquipImproveWindow");
    });
}

void BindWindowBehaviours(engine::script::Binder& binder) {
    using T = AnimationCompleteEvent;
    binder.Class<T>().Methods<&T::CompleteCallBack>().Properties<&T::MCompleteEvent>();
    binder.Class<ShowWithToggleController>().Methods<&ShowWithToggleController::ShowState>();
}
