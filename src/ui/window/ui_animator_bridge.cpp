/*
 * Carries news both ways between an animator and a window: states that are left or entered go out
 * by name to onValueChanged if they are monitored, and triggers come in.
 */
#include "ui/window/ui_animator_bridge.h"

#include "core/log.h"
#include "engine/scene/scene_object.h"
#include "engine/script/binder.h"

void UIAnimatorBridge::Describe(engine::TypeBuilder<UIAnimatorBridge>& type) {
    type.Fields<&UIAnimatorBridge::monitoringStates>();
}

void UIAnimatorBridge::OnStateChanged(const engine::AnimatorStateInfo& state) {
    for (const std::string& name : monitoringStates) {
        if (!state.IsName(name)) continue;
        // The search ends at the first match, so one change is told once at most.
        onValueChanged(std::string(name));
        return;
    }
}

void UIAnimatorBridge::Trigger(const std::string& parameter) {
    // Looked up on each call, so an animator added later is found.
    animator = GetComponent<engine::Animator>();
    if (animator) {
        animator->SetTrigger(parameter);
    } else {
        LogMgr::ErrorParam(LogMgr::UI, "UIAnimatorBridge without Animator, name={0}", Owner()->name);
    }
}

void BindUIAnimatorBridge(engine::script::Binder& binder) {
    using T = UIAnimatorBridge;
    binder.Class<T>().Methods<&T::OnStateChanged, &T::Trigger>().Fields<&T::onValueChanged>();
}
