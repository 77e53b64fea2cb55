/*
 * Turns what happens in an animator's states into calls on the actor that the animator belongs to.
 * Nodes that use FindActor look up the proxy when their state is entered and keep it, so their
 * update and leave calls depend on that entry. BrocastAnimState looks the proxy up anew each time.
 * The idle and standby nodes also keep time in the animator's own IdleTime parameter, and
 * LoopBehavior leaves its state by itself after a set time.
 */
#include "appearance/animation/state_behaviours.h"

#include "appearance/dress/dress_actor.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/weapons/weapon_control.h"
#include "core/log.h"
#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "entity/components/dummy_state_control.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

namespace {

const int idleTime = engine::AnimatorHash("IdleTime");
const int fighting = engine::AnimatorHash("Fighting");
constexpr float standbySeconds = 2;  // before a body may leave its fighting pose

// The sum lives in the animator and not in the node, so whoever starts a count has to set the
// parameter to 0 on entry.
void CountIdleTime(engine::Animator& animator) {
    animator.SetFloat(idleTime, animator.GetFloat(idleTime) + engine::Time::Delta());
}

EntityProxy* ProxyOf(engine::Animator& animator) {
    return animator.Owner()->GetComponentInParent<EntityProxy>(true);
}

bool IsWeapon(engine::Animator& animator) {
    return animator.Owner()->GetComponentInParent<WeaponControl>(true);
}

// Actor() is reached through two separate proxy types. Any other proxy, or null, gives null.
BaseActor* ActorOf(EntityProxy* proxy) {
    if (auto* shown = dynamic_cast<DressActorProxy*>(proxy)) return shown->Actor();
    auto* played = dynamic_cast<ActorProxy*>(proxy);
    return played ? played->Actor() : nullptr;
}

}  // namespace

void ActorStateNode::FindActor(engine::Animator& animator) {
    // A weapon hangs below its actor and could find his proxy; it gets none, so that its states
    // don't pass for those of the body.
    proxy_ = IsWeapon(animator) ? nullptr : ProxyOf(animator);
}

Entity* ActorStateNode::ActorEntity() const {
    return proxy_ ? proxy_->GetEntity() : nullptr;
}

IEntityActionProvider* ActorStateNode::Actor() const {
    return dynamic_cast<IEntityActionProvider*>(ActorEntity());
}

void IdleActionNode::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    animator.SetFloat(idleTime, 0);
    // Cleared before the actor is looked for, so a state entered without one doesn't go on
    // counting from an earlier entry.
    enableIdleShow = false;
    FindActor(animator);
    IEntityActionProvider* actor = Actor();
    if (!actor) return;
    actor->OnIdle(&animator);
    enableIdleShow = actor->CheckIdleShow(&animator);
}

void IdleActionNode::StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    if (!enableIdleShow) return;
    // The leading colons are needed: inside the node, Actor alone means its method and not the
    // class.
    auto* actor = dynamic_cast<::Actor*>(ActorEntity());
    // The time stands still while he rides.
    if (!actor || !actor->HasMount()) CountIdleTime(animator);
}

void IdleActionNode::StateLeft(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    if (IEntityActionProvider* actor = Actor()) actor->OnIdleExit(&animator);
}

void StandbyActionNode::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    animator.SetFloat(idleTime, 0);
    animator.SetBool(fighting, true);
    FindActor(animator);
    if (IEntityActionProvider* actor = Actor()) actor->OnStandBy(&animator);
}

void StandbyActionNode::StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    CountIdleTime(animator);
    // With frames of half a second the fourth update reaches 2 and asks the actor. If he can't
    // leave yet, the count runs on and he is asked again at each update.
    if (animator.GetFloat(idleTime) < standbySeconds) return;
    Entity* actor = ActorEntity();
    if (actor && actor->CanLeaveFighting()) animator.SetBool(fighting, false);
}

void FightingStateNode::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state,
                                     int) {
    FindActor(animator);
    Report(animator, state, true);
}

void FightingStateNode::StateLeft(engine::Animator& animator, const engine::AnimatorStateInfo& state, int) {
    // The proxy isn't looked up again, so true and false reach the same one, as a count of
    // fighting states requires.
    Report(animator, state, false);
}

void FightingStateNode::Report(engine::Animator& animator, const engine::AnimatorStateInfo& state,
                               bool value) {
    if (IEntityActionProvider* actor = Actor()) actor->OnFightState(&animator, value);
    const Entity* player = game::PlayerRole();
    // Without the test for a player, a missing player would equal a missing entity and be logged.
    if (player && ActorEntity() == player) {
        LogMgr::LogAlertFormat("OnFightState {0}   state {1}", value, state.nameHash);
    }
}

void DeadActionNode::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    FindActor(animator);
    if (IEntityActionProvider* actor = Actor()) actor->OnDead(&animator);
}

void StunActionNode::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    FindActor(animator);
    if (IEntityActionProvider* actor = Actor()) actor->OnStun(&animator);
}

void NoMountActionNode::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    FindActor(animator);
}

void NoMountActionNode::StateUpdated(engine::Animator&, const engine::AnimatorStateInfo&, int) {
    auto* actor = dynamic_cast<::Actor*>(ActorEntity());
    // Tested at each update, since he may mount long after the state was entered.
    if (actor && actor->HasMount()) actor->SetAnimatorTrigger("EndLoop");
}

void BrocastAnimState::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state, int) {
    // A weapon's entries are passed over until one of its states has been left for the first time;
    // from then on wasLeft_ lets them through.
    if (animator.GetComponent<DummyStateControl>() || (IsWeapon(animator) && !wasLeft_)) return;
    if (BaseActor* actor = ActorOf(ProxyOf(animator))) actor->OnStateChange(state.nameHash);
}

void BrocastAnimState::StateLeftFor(engine::Animator& animator, const engine::AnimatorStateInfo& state, int,
                                    engine::RuntimeAnimatorController&) {
    if (animator.GetComponent<DummyStateControl>()) return;
    wasLeft_ = true;
    if (BaseActor* actor = ActorOf(ProxyOf(animator))) actor->OnStateExit(state.nameHash);
}

void LoopBehavior::Describe(engine::TypeBuilder<LoopBehavior>& type) {
    // Only the settings are listed; elapsed is the node's running count and starts at 0 on each
    // entry.
    type.Fields<&LoopBehavior::loopTime, &LoopBehavior::exitState, &LoopBehavior::exitDuration>();
}

void LoopBehavior::StateEntered(engine::Animator&, const engine::AnimatorStateInfo&, int) {
    elapsed = 0;
}

void LoopBehavior::StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    // A loopTime of 0 or less, or no exitState, loops without end. The last test keeps the fade
    // from starting twice while the state is still updated: with a loopTime of 1 and steps of 0.4
    // the third update reaches 1.2 and fades, and later ones return here.
    if (loopTime <= 0 || exitState.empty() || elapsed >= loopTime) return;
    elapsed += engine::Time::Delta();
    if (elapsed >= loopTime) animator.CrossFade(exitState, exitDuration);
}

void TreasureIdleAction::StateEntered(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    animator.SetFloat(idleTime, 0);
}

void TreasureIdleAction::StateUpdated(engine::Animator& animator, const engine::AnimatorStateInfo&, int) {
    // Needs no actor, and so nothing pauses this count as a mount does in IdleActionNode.
    CountIdleTime(animator);
}
