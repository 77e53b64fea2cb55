/*
 * Drives the Animator of an area's target object as the area reports entering, leaving and passing
 * time. The bool kind holds a parameter true during a visit and counts visits; the UI kind also
 * moves the target under the canvas until the area ends; the trigger kind runs a timer between
 * enter and leave. The target is asked of owner at each use rather than kept, since it is null
 * while not loaded.
 */
#include "world/events/animator_processers.h"

#include "core/log.h"
#include "engine/animation/animator.h"
#include "engine/base/random.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/rect_transform.h"
#include "ui/ui_manager.h"

engine::Animator* LocalEventAnimatorBoolProcesser::TargetAnimator() const {
    const engine::SceneObject* target = owner->GetTargetObject();
    return target ? target->GetComponent<engine::Animator>() : nullptr;
}

void LocalEventAnimatorBoolProcesser::OnEnter(const EventAreaInfo& info) {
    if (remainCount <= 0 && !info.infinite) return;
    if (engine::Animator* animator = TargetAnimator()) animator->SetBool(info.paramStr1, true);
}

// The count goes down here and not in OnEnter, so both halves of a visit see the same number. With
// paramId1 at 2, two visits bring it to 0 and a third does nothing; infinite passes the check
// whatever the count.
void LocalEventAnimatorBoolProcesser::OnLeave(const EventAreaInfo& info) {
    if (remainCount <= 0 && !info.infinite) return;
    if (engine::Animator* animator = TargetAnimator()) {
        if (animator->HasParameter(engine::AnimatorHash(info.paramStr1))) {
            animator->SetBool(info.paramStr1, false);
        } else {
            LogMgr::ErrorParam(LogMgr::Map, "parameter {0} not exist in animator {1}", info.paramStr1,
                               animator->Owner()->name);
        }
    }
    --remainCount;
}

void LocalEventAnimatorBoolUIProcesser::OnInit(const EventAreaInfo& info) {
    LocalEventAnimatorBoolProcesser::OnInit(info);
    engine::SceneObject* target = owner->GetTargetObject();
    const engine::RectTransform* canvas = UIManager::Instance()->CanvasRoot();
    if (target && canvas) {
        // Must be read before SetParent, or OnDestroy would have only the canvas to go back to.
        originalParent = target->Parent();
        target->SetParent(canvas->Owner());
    } else {
        LogMgr::ErrorParam(LogMgr::Map, "No TargetObject found for LocalEventAnimatorBoolUIProcesser");
    }
}

void LocalEventAnimatorBoolUIProcesser::OnDestroy(const EventAreaInfo&) {
    if (engine::SceneObject* target = owner->GetTargetObject()) {
        target->SetParent(originalParent.Get());
    } else {
        LogMgr::ErrorParam(LogMgr::Map, "No TargetObject found for LocalEventAnimatorBoolUIProcesser");
    }
}

void LocalEventAnimatorTriggerProcesser::GenNextTriggerTime(const EventAreaInfo& info) {
    nextTrigger = static_cast<float>(engine::Random::Get().Range(info.paramId1, info.paramId2));
}

void LocalEventAnimatorTriggerProcesser::OnEnter(const EventAreaInfo& info) {
    active = true;
    GenNextTriggerTime(info);
}

void LocalEventAnimatorTriggerProcesser::OnUpdate(float dt, const EventAreaInfo& info) {
    if (!active) return;
    nextTrigger -= dt;
    if (nextTrigger > 0) return;
    // The next wait is drawn before the target is looked up, so a trigger that falls due without
    // an animator is dropped, not saved up. Time beyond zero is dropped too: 0.01 left and a dt of
    // 0.03 fire once, and the new wait starts whole.
    GenNextTriggerTime(info);
    const engine::SceneObject* target = owner->GetTargetObject();
    auto* animator = target ? target->GetComponent<engine::Animator>() : nullptr;
    if (animator) animator->SetTrigger(info.paramStr1);
}
