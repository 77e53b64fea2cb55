/*
 * Supplies the tasks from which the trees of automatic play are built (a distance check, a walk,
 * an interaction and an attack) and finds those trees by name. The tasks hand no target to each
 * other: each asks SkillMonitor for the locked one on every update, so a lost lock is noticed by
 * whichever task is running. The distance check also publishes shareInterRange, which the walk
 * reads when it starts to decide whether to set off. Target, body and player can each be missing,
 * so the tasks look them up again instead of keeping pointers between updates.
 */
#include "combat/ai/behavior_trees.h"

#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/ai/place_beside.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "data/tables/spell.h"
#include "engine/base/time.h"
#include "engine/physics/collider.h"
#include "entity/model/actor.h"
#include "entity/model/doodad.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/strategies/interact_strategy.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

using Status = engine::TaskStatus;

namespace {

constexpr int weddingScene = 520;      // whose things are handled from the same distance
constexpr float usualDistance = 2.5f;  // metres

Entity* Target() {
    return SkillMonitor::Instance()->LockedTarget();
}

// Null passes through, so one check by the caller covers both a missing target and one without a
// body.
EntityProxy* BodyOf(Entity* entity) {
    return entity ? entity->EntityProxy() : nullptr;
}

// Beside that place, from where `range` reaches it even if it moves a little.
void GoNear(engine::Vec3 place, float range, Actor& player) {
    // With a range of 3 he aims for 2.1 from the place, which leaves 0.9 for the target to drift.
    player.MoveTo(PlaceBeside(player, place, 0.7f * range), false, false);
}

}  // namespace

void BehaviorCfg::Describe(engine::TypeBuilder<BehaviorCfg>& type) {
    type.Fields<&BehaviorCfg::behaviors>();
}

// Clearing first makes a second call rebuild the table instead of reporting every name as a
// duplicate of itself. Empty entries are skipped.
void BehaviorCfg::Init() {
    lookupTable.clear();
    for (const auto& behavior : behaviors) {
        if (behavior && !lookupTable.emplace(behavior->behaviorName, behavior).second) {
            LogMgr::LogErrorFormat("Two behaviours are called {0}; the first one counts",
                                   behavior->behaviorName);
        }
    }
}

const std::shared_ptr<engine::ExternalBehavior>& BehaviorCfg::findItemWithId(std::string_view name) const {
    // A miss is returned by reference too, so the empty pointer has to outlive the call.
    static const std::shared_ptr<engine::ExternalBehavior> none;
    const auto found = lookupTable.find(std::string(name));
    return found == lookupTable.end() ? none : found->second;
}

// --- Is it close enough?

void Condition_WithinRange::Describe(engine::TypeBuilder<Condition_WithinRange>& type) {
    using C = Condition_WithinRange;
    type.Fields<&C::range, &C::modifier, &C::shareInterRange>();
}

// Measures the target once per run. The old values are cleared before the early return, since the
// same task object runs again for other targets and would otherwise keep their distances.
void Condition_WithinRange::OnStart() {
    targetRadius = 0;
    isMarryDoodad = false;
    doodadInteractDis.reset();
    defaultNpcInteractDis.reset();
    Entity* target = Target();
    if (!target) return;
    const EntityProxy* body = target->EntityProxy();
    const auto* capsule = body ? body->GetComponent<engine::CapsuleCollider>() : nullptr;
    if (capsule) targetRadius = capsule->Radius();
    isMarryDoodad = LevelManager::Instance()->CurSceneTempId == weddingScene;
    if (const auto* npc = dynamic_cast<const Npc*>(target)) {
        if (npc->npcType == NPC_TYPE::NPC) defaultNpcInteractDis = game::Env().DefaultInteractRange;
    } else if (const auto* doodad = dynamic_cast<const Doodad*>(target); doodad && doodad->DoodadEle()) {
        // Once set, this distance wins over both the wedding distance and the tree's own range.
        doodadInteractDis = doodad->DoodadEle()->radius;
    }
}

Status Condition_WithinRange::OnUpdate() {
    const EntityProxy *target = BodyOf(Target()), *player = BodyOf(game::Controlled());
    if (!target || !player) return Status::Failure;
    // Without a capsule the target counts as half a metre wide in radius.
    if (targetRadius == 0) targetRadius = 0.5f;
    // A range of 3, a radius of 0.5 and a modifier of 1 give 2.5. A target wider than the range
    // gives 0, not a negative distance.
    const float needed = doodadInteractDis ? *doodadInteractDis
                         : isMarryDoodad   ? usualDistance
                                           : std::max((range.Get() - targetRadius) * modifier, 0.0f);
    // For an ordinary NPC the walk is given the default interaction distance, while the check
    // below still uses the computed one.
    shareInterRange.Set(defaultNpcInteractDis.value_or(needed));
    return player->CheckDistance(target, needed) ? Status::Success : Status::Failure;
}

// --- Going there

void Action_TriggerMove::Describe(engine::TypeBuilder<Action_TriggerMove>& type) {
    type.Fields<&Action_TriggerMove::range, &Action_TriggerMove::shareInterRange>();
}

void Action_TriggerMove::OnStart() {
    const EntityProxy* target = BodyOf(Target());
    Actor* player = game::Controlled();
    vainLooks_ = 0;
    if (!target || !player || !player->Proxy()) return;
    dest = target->GetTransform()->Position();
    // Within the shared distance no walk is started here, but OnUpdate still starts one if he
    // stands farther off than range.
    if (!player->Proxy()->CheckDistance(dest, shareInterRange.Get())) GoNear(dest, range.Get(), *player);
}

Status Action_TriggerMove::OnUpdate() {
    const EntityProxy* target = BodyOf(Target());
    Actor* player = game::Controlled();
    if (!target || !player || !player->Proxy()) return Status::Failure;
    elapsedTime += engine::Time::Delta();
    // Distances are looked at about once a second; the updates between only add up time.
    if (elapsedTime <= 1) return Status::Running;
    elapsedTime = 0;
    AIManagerX* ai = AIManagerX::Instance();
    const engine::Vec3 place = player->Proxy()->GetTransform()->Position();
    // Measured to where the target stood when dest was last taken, not to where it is now.
    if (engine::Distance(dest, place) <= range.Get()) {
        ai->ShowAutoTip(false, nullptr);
        return Status::Success;
    }
    // No way leads there, or nothing lets him go.
    vainLooks_ = engine::Distance(std::exchange(stands_, place), place) < 0.1f ? vainLooks_ + 1 : 0;
    // Eleven looks in a row with less than 0.1 of movement, about eleven seconds, end the task.
    // One look that finds him farther on starts the count again.
    if (vainLooks_ > 10) return Status::Failure;
    // A walk in progress is left alone. Only when he has stopped short is the target's position
    // read again and a new walk begun.
    if (!player->IsActiveMoving()) {
        dest = target->GetTransform()->Position();
        ai->ShowAutoTip(true, nullptr);
        GoNear(dest, range.Get(), *player);
    }
    return Status::Running;
}

// --- Acting there

Status Action_TriggerInteract::OnUpdate() {
    Entity* target = Target();
    if (!target) {
        if (runningTime > 0) {
            LogMgr::LogAlertFormat(
                "Action_TriggerInteract failed: lost target after waiting {0}s  ----> "
                "锁定目标{1}一直未准备好",
                runningTime, targetUid);
        } else {
            LogMgr::LogWarning("Action_TriggerInteract failed: 锁定目标不存在");
        }
        return Status::Failure;
    }
    targetUid = target->UID;
    InteractStrategy* strategy = target->InteractStrategy();
    if (!strategy) return Status::Failure;
    // The wait has no time limit here; runningTime only feeds the message above if the target is
    // lost meanwhile.
    if (!strategy->IsInteractReady(target) || AIManagerX::Instance()->SemiInterrupted) {
        runningTime += engine::Time::Delta();
        return Status::Running;
    }
    Actor* player = game::Controlled();
    const EntityProxy* body = target->EntityProxy();
    // Already close enough, he stands still until the full window is closed and interacts after
    // that.
    if (UIManager::Instance()->HasFullWindow() && player && player->Proxy() && body &&
        player->Proxy()->CheckDistance(body, usualDistance)) {
        if (player->IsActiveMoving()) player->ForceStopCurrentCommand();
        return Status::Running;
    }
    strategy->Interact(target);
    return Status::Success;
}

Status Action_TriggerAttack::OnUpdate() {
    const Entity* target = Target();
    const EntityProxy* body = BodyOf(Target());
    // A lost target ends the task as successfully as a dead one.
    if (!target || !body || target->IsDeadByServer()) return Status::Success;
    Actor* player = game::Controlled();
    if (!player || !player->Proxy() || player->IsAttacking()) return Status::Running;
    if (engine::Time::Now() < nextCast) return Status::Running;
    SkillMonitor& monitor = *SkillMonitor::Instance();
    // The chosen skill is kept until it is cast, so the reach he walks towards doesn't change on
    // the way.
    if (skill == 0) skill = monitor.GetAutoSkillNo();
    const auto* row = SkillManager::Instance()->GetPlayerSpellById(skill);
    if (!row) {
        // An id without a row is dropped, and the next update asks for another.
        skill = 0;
    } else if (!monitor.IsInReach(row)) {
        Follow(*body, static_cast<float>(row->maxDistance));
    } else {
        // The skill is set back to 0 as it is cast, which makes the next round ask for a new one.
        monitor.TryTriggerSkill(std::exchange(skill, 0), false);
        player = game::Controlled();
        // If the cast hasn't put him into an attack yet, half a second must pass before the next
        // try; otherwise every update would trigger again.
        if (player && !player->IsAttacking()) nextCast = engine::Time::Now() + 0.5f;
    }
    return Status::Running;
}

void Action_TriggerAttack::Follow(const EntityProxy& target, float reach) {
    Actor* player = game::Controlled();
    // While he walks, the target's position is read again every half second; once he stands, at
    // once. The caller has already made sure that there is a player.
    if (player->IsActiveMoving() && engine::Time::Now() < nextLook) return;
    nextLook = engine::Time::Now() + 0.5f;
    GoNear(target.GetTransform()->Position(), reach, *player);
}
