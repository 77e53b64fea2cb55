/*
 * Holds the state changes that the goals of automatic play share, and the list with which a
 * composite goal runs smaller ones. A pause turns a goal inactive, and its next step activates it
 * again. A composite steps only its front child, and a child that ends stays in front until a
 * later step or a new child removes it. Removed children are terminated first, then handed to
 * AIManagerX, since they may still be on the call stack.
 */
#include "combat/ai/ai_target.h"

#include "combat/ai/ai_manager_x.h"
#include "core/log.h"
#include "core/pool.h"
#include "engine/base/time.h"
#include "engine/behavior/behavior_tree.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

AITarget::AITarget(Actor* owner) : owner(owner) {}

std::string AITarget::Name() const {
    return ReadableName(typeid(*this));
}

namespace {

void Trace(const AITarget& target, std::string_view what) {
    if (AIManagerX::Instance()->debugEnable)
        LogMgr::LogFormat("AITarget {0} {1}: {2}", target.Name(), what, engine::Time::Now());
}

}  // namespace

void AITarget::GoOnFor(Actor* player) {
    if (!owner) owner = player;
}

void AITarget::Activate() {
    status = Status::active;
    Trace(*this, "Activate");
}

void AITarget::Terminate() {
    status = Status::inactive;
    Trace(*this, "Terminate");
}

void AITarget::Pause() {
    // A completed goal stays completed, but a failed one turns inactive too and so gets a fresh
    // start.
    if (!isComplete()) status = Status::inactive;
    Trace(*this, "Pause");
}

void AITarget::Pend(float seconds) {
    if (!isComplete()) status = Status::inactive;
    pendTime = seconds;
}

bool AITarget::IsPending() {
    if (pendTime <= 0) return false;
    // The step that uses up the rest still answers true, so the goal goes on one step later.
    // Without an owner no time passes.
    if (owner && owner->IsIdle()) pendTime -= engine::Time::Delta();
    return true;
}

bool AITarget::IsOwnerNear(engine::Vec3 place, float range) const {
    return owner && owner->Proxy() && owner->Proxy()->CheckDistance(place, range);
}

void AITarget::StopOwnMove() {
    if (owner && owner->IsActiveMoving()) owner->ForceStopCurrentCommand();
}

// --- Of several

void AITarget_Composite::RemoveEnded() {
    while (!targets.empty() && (targets.front()->isComplete() || targets.front()->hasFailed())) {
        std::unique_ptr<AITarget> ended = std::move(targets.front());
        targets.erase(targets.begin());
        ended->Terminate();
        AIManagerX::Instance()->Bury(std::move(ended));
    }
}

// What has ended would only be found again when the new one has ended, too.
void AITarget_Composite::AddTarget(std::unique_ptr<AITarget> target) {
    RemoveEnded();
    targets.insert(targets.begin(), std::move(target));
}

AITarget::Status AITarget_Composite::UpdateTargets() {
    RemoveEnded();
    if (targets.empty()) return Status::completed;
    const Status answer = targets.front()->Update();
    // One that waits for its turn, as a jump does for the end of a fight, is no reason to plan anew.
    if (answer == Status::inactive) return Status::active;
    // Of two children, the first one's completed reads as active, and the next step runs the
    // second. Failure is passed on even if others wait.
    return answer == Status::completed && targets.size() > 1 ? Status::active : answer;
}

void AITarget_Composite::RemoveAllTargets() {
    for (std::unique_ptr<AITarget>& target : std::exchange(targets, {})) {
        target->Terminate();
        AIManagerX::Instance()->Bury(std::move(target));
    }
}

void AITarget_Composite::Terminate() {
    RemoveAllTargets();
    AITarget::Terminate();
}

void AITarget_Composite::Pause() {
    // The children are dropped, not paused; Activate has to plan them again.
    RemoveAllTargets();
    AITarget::Pause();
}

void AITarget_Composite::Pend(float seconds) {
    RemoveAllTargets();
    AITarget::Pend(seconds);
}

void AITarget_Composite::OnEntityDisappearImp(uint32_t uid) {
    for (const auto& target : targets) target->OnEntityDisappear(uid);
}

void AITarget_Composite::GoOnFor(Actor* player) {
    AITarget::GoOnFor(player);
    for (const auto& target : targets) target->GoOnFor(player);
}

// --- Trees

void EnableTree(engine::BehaviorTree* tree) {
    if (tree) tree->EnableBehavior();
}

void DisableTree(engine::BehaviorTree* tree) {
    if (tree) tree->DisableBehavior();
}

bool IsTreeRunning(const engine::BehaviorTree* tree) {
    return tree && tree->IsRunning();
}
