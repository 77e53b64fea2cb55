/*
 * Carries out what a cutscene does to an actor: playing a clip, aiming its IK at a target,
 * changing its layer or its animator's speed. Each call looks up the components it needs afresh
 * from the scene object it is given, and mostly does nothing when they are missing. Only the
 * playing of a clip keeps a state between calls, a flag that ties the end to a start that worked.
 */
#include "cutscene/actor_events.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "engine/animation/animation_clip.h"
#include "engine/animation/animator.h"
#include "engine/base/console.h"
#include "engine/scene/scene_object.h"

using engine::SceneObject;

namespace TarnGame {

// --- PlayActionItem

namespace {

constexpr std::string_view actionState = "show-loop";  // that cutscenes lay their clips into
constexpr float fadeSeconds = 0.2f;

}  // namespace

void PlayActionItem::Describe(engine::TypeBuilder<PlayActionItem>& type) {
    type.Fields<&PlayActionItem::actionName>();
}

void PlayActionItem::Trigger(SceneObject* actor) {
    auto* helper = actor->GetComponentInChildren<AnimatorHelper>();
    const auto clip = helper ? helper->GetAnimationClip(actionName) : nullptr;
    // Both the clip and the state that is to carry it are needed. Leaving here doesn't set the
    // flag, so End won't fade an actor on account of this call.
    if (!clip || !helper->HasAnimation(actionState)) {
        engine::LogWarning("{0}: {1} has no animation {2}", DisplayText(), actor->Path(), actionName);
        return;
    }
    isUnderWay_ = true;
    helper->Animator()->HoldPose();  // the clip before may lie in the same state
    // The state's clip may be replaced only now that the pose is held; the fade below then leads
    // into the new clip.
    helper->OverrideController()->SetClip(actionState, clip);
    helper->UpdateOverrideMap(actionState, actionName);
    helper->CrossFadeInFixedTime(actionState, fadeSeconds);
}

void PlayActionItem::SetTime(SceneObject* actor, float time, float) {
    auto* helper = actor->GetComponentInChildren<AnimatorHelper>();
    // From the item's duration on no clip is looked up, and the pose is left as it is.
    const auto clip = helper && time < duration ? helper->GetAnimationClip(actionName) : nullptr;
    // The position is passed as a share of the clip's length: 1.5 seconds into a clip of 2 give
    // 0.75. A clip without length is left out, as it would divide by zero.
    if (clip && clip->Length() > 0) helper->Animator()->Play(actionState, -1, time / clip->Length());
}

void PlayActionItem::End(SceneObject* actor) {
    // Reads and clears the flag in one step, so a second End, or one without a successful Trigger,
    // doesn't start another fade to idle.
    if (!std::exchange(isUnderWay_, false)) return;
    auto* helper = actor->GetComponentInChildren<AnimatorHelper>();
    if (helper) helper->CrossFadeInFixedTime("idle", fadeSeconds);
}

// --- CutsceneMakeActorIkAtTarget

void CutsceneMakeActorIkAtTarget::Describe(engine::TypeBuilder<CutsceneMakeActorIkAtTarget>& type) {
    using C = CutsceneMakeActorIkAtTarget;
    type.Fields<&C::isActive, &C::target>();
}

namespace {

// The tracks of an actor's place drive the model, which stands below the proxy.
DressActor* PlayerOf(const SceneObject* object) {
    // Searches downwards first, then upwards, as the object may stand on either side of the proxy.
    // Callers have to test for null.
    const auto* proxy = object->GetComponentInChildren<DressActorProxy>();
    if (!proxy) proxy = object->GetComponentInParent<DressActorProxy>();
    return proxy ? proxy->Actor() : nullptr;
}

}  // namespace

void CutsceneMakeActorIkAtTarget::Trigger(SceneObject* object) {
    DressActor* actor = PlayerOf(object);
    if (!actor || !target) return;
    // With isActive off the event only switches the IK off, yet it still needs a target to do so.
    actor->AnimIKCom()->Activate(isActive);
    if (isActive) actor->IKLookAt(target.Get());
}

void CutsceneMakeActorIkAtTarget::Stop(SceneObject* object) {
    const DressActor* actor = PlayerOf(object);
    // Asks for the same actor and target as Trigger, then switches the IK off whatever isActive
    // says; the state before Trigger isn't restored.
    if (actor && target) actor->AnimIKCom()->Activate(false);
}

// --- ActorLayerChange

void ActorLayerChange::Describe(engine::TypeBuilder<ActorLayerChange>& type) {
    using A = ActorLayerChange;
    type.Fields<&A::layer, &A::prelLayer, &A::editorRevertMode, &A::runtimeRevertMode>();
}

void ActorLayerChange::Trigger(SceneObject* actor) {
    if (auto* animator = actor->GetComponentInChildren<engine::Animator>())
        animator->Owner()->SetLayer(layer, true);
}

void ActorLayerChange::Reverse(SceneObject* actor) {
    // The layer comes from the event's own field, not from anything Trigger noted, so prelLayer
    // has to be filled in beforehand.
    actor->SetLayer(prelLayer, true);
}

// --- SetAnimatorSpeed

void SetAnimatorSpeed::Describe(engine::TypeBuilder<SetAnimatorSpeed>& type) {
    type.Fields<&SetAnimatorSpeed::speed>();
}

void SetAnimatorSpeed::Trigger(SceneObject* actor) {
    // Only an animator on the actor itself counts here; the search doesn't go down to its
    // children.
    if (auto* animator = actor->GetComponent<engine::Animator>()) animator->speed = speed;
}

}  // namespace TarnGame
