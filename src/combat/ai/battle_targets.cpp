/*
 * Steps the goals that fight, repeat a spell, collect drops, cast an aura, capture souls, hunt one
 * kind of monster or play on their own. A fight picks an enemy, has SkillMonitor lock it and
 * leaves the attack to a shared behavior tree, which runs outside its steps and so must be
 * disabled when the goal stops. The larger goals push walks and fights as children and decide anew
 * when UpdateTargets reports an end. Scripts hear of changes through OnSwitchTrustee, where the
 * last call counts.
 */
#include "combat/ai/battle_targets.h"

#include "combat/ai/ai_manager_x.h"
#include "combat/ai/move_targets.h"
#include "combat/quests/quest_manager.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_monitor.h"
#include "combat/skills/skill_strategy.h"
#include "core/log.h"
#include "data/schema/maps.h"
#include "engine/base/time.h"
#include "engine/behavior/behavior_tree.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/model/drop_item.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Time;
using engine::Vec3;

namespace {

EntityManager& Entities() {
    return *EntityManager::Instance();
}

Actor* LockedActor() {
    return dynamic_cast<Actor*>(SkillMonitor::Instance()->LockedTarget());
}

Vec3 PlaceOf(const Actor& actor) {
    return actor.Proxy() ? actor.Proxy()->GetTransform()->Position() : Vec3(0);
}

}  // namespace

// --- Fighting

void AITarget_AutoBattle::Activate() {
    AITarget::Activate();
    AIManagerX::Instance()->ShowAutoTip(true, this);
    game::CallFight("OnSwitchTrustee", fights);
    battleTree = AIManagerX::Instance()->GetBehaviorTree("AttackTarget");
    // Zero lets the first step look for an enemy at once. lastTarget is kept, so a paused fight
    // goes back to the same enemy if he can still be fought.
    leftCheckTime = 0;
    needStop = false;
}

AITarget::Status AITarget_AutoBattle::Update() {
    if (IsPending()) return status;
    ActivateIfInactive();
    if (!battleTree) {
        LogMgr::LogAlertFormat("{0} failed: battleTree is null", Name());
        return Fail();
    }
    if (IsTreeRunning(battleTree.Get())) return status;
    if (needStop) return status = Status::completed;
    leftCheckTime -= Time::Delta();
    // With frames of 0.06 s the rest falls from 0.2 to 0.14, 0.08, 0.02 and -0.04, so the fourth
    // step after a search makes the next one.
    if (leftCheckTime >= 0) return status;
    leftCheckTime = 0.2f;
    Actor* target = ChooseTarget();
    if (target && target->UID != 0 && !target->IsDeadByServer()) {
        Attack(target);
    } else if (battleMode == BattleMode::Npc_Random) {
        // Only this mode stays active until somebody comes; the others fail here and leave the
        // next move to whoever runs them.
        LogMgr::LogFormat("{0} update: cannot find target, waiting", Name());
    } else {
        LogMgr::LogFormat("{0} update: cannot find target, failed", Name());
        Fail();
    }
    return status;
}

Actor* AITarget_AutoBattle::ChooseTarget() {
    if (battleMode == BattleMode::Explicit) {
        // An explicit fight is for the locked one alone: once the tree has stopped, Update
        // completes the goal instead of choosing again.
        needStop = true;
        return LockedActor();
    }
    Actor* next = Entities().HaveFindNextTarget() ? LockedActor() : nullptr;
    // Who has turned friend can still be locked, but not fought.
    if (next && next->IsFriend()) next = nullptr;
    // The last enemy is kept while he is alive, present and hostile and SelectTargetId is 0. A
    // locked next target still goes first, but doesn't replace him in lastTarget.
    if (lastTarget && !lastTarget->IsDeadByServer() && !lastTarget->Deleted() && !lastTarget->IsFriend() &&
        Entities().SelectTargetId == 0) {
        return next ? next : lastTarget.Get();
    }
    Actor* found = FindNewTarget(next);
    lastTarget = found;
    return found;
}

Actor* AITarget_AutoBattle::FindNewTarget(Actor* start) const {
    EntityManager& entities = Entities();
    Actor* found = start;
    if (battleMode == BattleMode::Npc && !entities.HaveFindNextTarget()) {
        found = entities.FindEnemyNpcNearby(templateId, 0, false);
        // A quest's boss may have shown up as another kind.
        if (auto* boss = dynamic_cast<Npc*>(found); boss && boss->IsBossFoundInQuest && boss->DetailData()) {
            found = entities.FindEnemyNpcNearby(boss->DetailData()->npc_template_id, 0, false);
        }
    }
    // From here each search is a fallback. Even a hunt for one kind turns to an enemy role if it
    // found none of that kind, while an NPC is searched for without a kind only in Npc_Random.
    if (!found) found = entities.FindEnemyRoleNearBy(game::Env().NpcTargetDefaultRange);
    if (!found && battleMode == BattleMode::Npc_Random) found = entities.FindEnemyNpcNearby(0, 0, false);
    return found;
}

void AITarget_AutoBattle::Attack(Actor* target) {
    SkillMonitor* monitor = SkillMonitor::Instance();
    // EnableTree is given no target, so the lock has to stand before the tree starts. If he is
    // merely too far away to be locked, the owner walks towards him and the tree stays off.
    if (monitor->LockTarget(target)) {
        EnableTree(battleTree.Get());
    } else if (target->Proxy() && !monitor->IsValidDistanceLockTarget(target->Proxy())) {
        if (owner) owner->MoveTo(PlaceOf(*target), false, false);
    } else {
        LogMgr::LogFormat("{0} update: cannot lock target {1}, failed", Name(), target->UID);
        lastTarget = {};
    }
}

void AITarget_AutoBattle::Pend(float seconds) {
    DisableTree(battleTree.Get());
    AITarget::Pend(seconds);
}

// Revives a failed fight in place, without Activate, so neither the tip nor the scripts see it go
// off and on, and the 0.2 s still have to pass before the next search. It relies on UpdateTargets
// leaving a failed child in front for the rest of the step. Without a tree it refuses, as the
// fight would only fail again.
bool AITarget_AutoBattle::TryAgain(AITarget* target) {
    auto* battle = dynamic_cast<AITarget_AutoBattle*>(target);
    if (!battle || !battle->hasFailed() || !battle->battleTree) return false;
    battle->status = Status::active;
    return true;
}

void AITarget_AutoBattle::Pause() {
    DisableTree(battleTree.Get());
    AITarget::Pause();
}

void AITarget_AutoBattle::Terminate() {
    AIManagerX::Instance()->ShowAutoTip(false, this);
    game::CallFight("OnSwitchTrustee", playsNothing);
    DisableTree(battleTree.Get());
    AITarget::Terminate();
}

void AITarget_AutoBattle::OnEntityDisappearImp(uint32_t uid) {
    if (lastTarget && lastTarget->UID == uid) lastTarget = {};
}

// --- One spell again and again

AITarget_AutoContinueAttack::AITarget_AutoContinueAttack(Actor* owner, int skillId)
    : AITarget(owner),
      preparingSkillId(skillId),
      spellEle(SkillManager::Instance()->GetPlayerSpellById(skillId)),
      attackSpaceTime(game::Env().ContinueAttackSpaceTime),
      attackTargetRange(game::Env().ContinueAttackRange) {}

void AITarget_AutoContinueAttack::Cast() {
    SkillMonitor::Instance()->TryTriggerSkill(preparingSkillId, false);
    preparingTime = 0;
}

void AITarget_AutoContinueAttack::Activate() {
    AITarget::Activate();
    preparingTime = 0;
    Entity* target = SkillMonitor::Instance()->LockedTarget();
    const EntityProxy* there = target && !target->IsDeadByServer() ? target->EntityProxy() : nullptr;
    // A living target out of reach loses the lock before the first cast; once the time is up,
    // Update looks for somebody within range.
    if (there && owner && owner->Proxy() &&
        engine::Distance(there->GetTransform()->Position(), PlaceOf(*owner.Get())) > attackTargetRange) {
        LogMgr::LogWarning("目标范围超出,丢掉目标！");
        SkillMonitor::Instance()->LostLockTarget(target->UID);
    }
    Cast();
}

AITarget::Status AITarget_AutoContinueAttack::Update() {
    ActivateIfInactive();
    if (!spellEle) {
        LogMgr::LogWarningFormat("skill element not found:{0}", preparingSkillId);
        return Fail();
    }
    // The time is tested before it is added to: with a space of 1 s and steps of 0.3 s it reaches
    // 1.2 in the fourth step, and the fifth casts.
    if (preparingTime < attackSpaceTime) {
        preparingTime += Time::Delta();
        return status;
    }
    Entity* target = SkillMonitor::Instance()->LockedTarget();
    if (target && !target->IsDeadByServer()) {
        SkillStrategy* strategy = target->SkillStrategy();
        // A locked target that this spell may not hit ends the goal; another is looked for only
        // when nothing living is locked.
        if (strategy && !strategy->IsValidTarget(target, spellEle)) {
            LogMgr::LogWarning("锁定的目标不可以攻击");
            return Fail();
        }
    } else if (!LockSomebody()) {
        return Fail();
    }
    Cast();
    return status;
}

bool AITarget_AutoContinueAttack::LockSomebody() {
    Actor* found = Entities().FindEnemyRoleNearBy(attackTargetRange);
    if (!found) found = Entities().FindEnemyNpcNearby(0, attackTargetRange, false);
    if (!found) {
        LogMgr::LogWarning("范围内找不到目标");
        return false;
    }
    if (SkillMonitor::Instance()->LockTarget(found)) return true;
    LogMgr::LogWarning("范围内的目标不可以锁定");
    return false;
}

// --- Drops, spells, souls

void AITarget_AutoGetDropItem::Activate() {
    // Update calls this again about every half second, so he heads for whichever drop is found
    // now. Completed only means that there is nothing to walk to; Update then searches once more
    // in the same step and fails if it finds nothing.
    AITarget::Activate();
    AIManagerX::Instance()->ShowAutoTip(true, this);
    const DropItem* item = Entities().FindDropItemNearby(maxRange);
    if (!item || !item->Proxy() || !owner) {
        status = Status::completed;
        return;
    }
    const Vec3 place = item->Proxy()->GetTransform()->Position();
    if (engine::Distance(place, PlaceOf(*owner.Get())) <= minDisBetweenDropItem) return;
    if (place != Vec3(0)) owner->MoveTo(place, false, false);
}

AITarget::Status AITarget_AutoGetDropItem::Update() {
    ActivateIfInactive();
    retryCheckTime -= Time::Delta();
    // A step in which he walks sets this back to 0, so only more than 5 s of standing in one go
    // make him give up a drop.
    standingTime_ = owner && owner->IsActiveMoving() ? 0 : standingTime_ + Time::Delta();
    if (standingTime_ > 5) GiveUpNearest();
    if (isComplete()) {
        const DropItem* next = Entities().FindDropItemNearby(maxRange);
        engine::Log("{0}", next ? "找到下一个dropItem" : "没有找到下一个dropItem");
        if (next && next->Proxy()) {
            Push<AITarget_MoveTo>(next->Proxy()->GetTransform()->Position(), AbortType::None, 0,
                                  minDisBetweenDropItem);
            status = Status::active;
        } else {
            Fail();
        }
    } else if (retryCheckTime < 0) {
        retryCheckTime = 0.5f;
        Activate();
    }
    if (LevelManager::Instance()->IsInMainCity()) Fail();
    return status;
}

// It lies where he can't go. He still takes it if he comes across it.
void AITarget_AutoGetDropItem::GiveUpNearest() {
    standingTime_ = 0;
    const DropItem* item = Entities().FindDropItemNearby(maxRange);
    if (!item || !item->Proxy()) return;
    engine::LogWarning("{0} can't be reached and is left there", item->Proxy()->Owner()->name);
    item->Proxy()->Getting = true;
}

void AITarget_AutoGetDropItem::Terminate() {
    AIManagerX::Instance()->ShowAutoTip(false, this);
    AITarget_Composite::Terminate();
}

void AITarget_AddAura::Activate() {
    AITarget::Activate();
    waitTime = 0;
    if (spellId > 0) return SkillMonitor::Instance()->TryTriggerSkill(spellId, false);
    LogMgr::LogAlertFormat("{0}: there is no spell {1}", Name(), spellId);
    Fail();
}

AITarget::Status AITarget_AddAura::Update() {
    ActivateIfInactive();
    // A goal that failed in Activate must leave here, or the last line would turn it active again.
    if (!isActive()) return status;
    waitTime += Time::Delta();
    return status = waitTime > 1 ? Status::completed : Status::active;
}

void AITarget_CaptureSoul::Activate() {
    AITarget::Activate();
    waitTime = 0;
    talkTree = AIManagerX::Instance()->GetBehaviorTree("InteractTarget");
    Push<AITarget_MoveDest>(sceneId, AbortType::NpcInDead, templateId);
}

AITarget::Status AITarget_CaptureSoul::Update() {
    ActivateIfInactive();
    status = UpdateTargets();
    if (status != Status::completed) return status;
    // Completed comes in two forms. In the step in which the last child ends, that child is still
    // in the list, and now is the time to act. From the next step on the list is empty, and all
    // that is left is to wait for the tree and then one more second.
    if (!targets.empty()) return CaptureOrKill();
    if (!IsTreeRunning(talkTree.Get())) waitTime += Time::Delta();
    return status = waitTime > 1 ? Status::completed : Status::active;
}

AITarget::Status AITarget_CaptureSoul::CaptureOrKill() {
    if (Actor* dead = Entities().FindEnemyNpcNearby(templateId, 0, true)) {
        if (!SkillMonitor::Instance()->LockTarget(dead)) {
            LogMgr::LogAlertFormat("无法锁定要炼妖的NPC: {0}", templateId);
            return Fail();
        }
        EnableTree(talkTree.Get());
    } else if (Entities().FindEnemyNpcNearby(templateId, 0, false)) {
        Push<AITarget_AutoBattle>(BattleMode::Npc, templateId);
    } else {
        LogMgr::LogAlertFormat("无法找到要炼妖的NPC: {0}", templateId);
        return Fail();
    }
    return status = Status::active;
}

void AITarget_CaptureSoul::Terminate() {
    DisableTree(talkTree.Get());
    AITarget_Composite::Terminate();
}

// --- Monsters of a kind

AITarget_KillMonster::AITarget_KillMonster(Actor* owner, int sceneId, int monsterId,
                                           std::string_view questDestStr)
    : AITarget_Composite(owner),
      sceneId(sceneId),
      monsterId(monsterId),
      questDestStr(questDestStr),
      maxLockTargetDistance(game::Env().LockTargetValidRadius) {}

void AITarget_KillMonster::Activate() {
    AITarget::Activate();
    // A text under 13 characters is not looked up, and the way goes by the monster's id. If a
    // longer one yields no place, no child is pushed; UpdateTargets then answers completed for the
    // empty list and PlanAnew decides.
    if (questDestStr.size() < 13) return Push<AITarget_MoveDest>(sceneId, AbortType::Npc, monsterId);
    if (const auto place = QuestManager::Instance()->GetToDoPositionDest(questDestStr)) {
        Push<AITarget_MoveDest>(sceneId, AbortType::None, monsterId, *place);
    }
}

bool AITarget_KillMonster::IsMonsterNear() const {
    return Entities().FindEnemyNpcNearby(monsterId, maxLockTargetDistance, false);
}

AITarget::Status AITarget_KillMonster::Update() {
    ActivateIfInactive();
    status = UpdateTargets();
    // A child's failure is a reason to plan, not the end. This goal fails only in PlanAnew and
    // never completes by itself, so whoever runs it has to stop it.
    if (status == Status::completed || status == Status::failed) return PlanAnew();
    const bool isOnItsWay = Front() && !dynamic_cast<AITarget_AutoBattle*>(Front());
    if (isOnItsWay && LevelManager::Instance()->CurSceneTempId == sceneId && IsMonsterNear()) {
        RemoveAllTargets();
        Push<AITarget_AutoBattle>(BattleMode::Npc, monsterId);
    }
    return status;
}

AITarget::Status AITarget_KillMonster::PlanAnew() {
    const LevelManager* levels = LevelManager::Instance();
    Vec3 place(0);
    status = Status::active;
    if (levels->CurSceneTempId != sceneId) {
        // No way leads to a level that the tables lack; the jump has said so.
        if (!game::Row(&VoskStaticDataCenter::mapTable, sceneId)) return Fail();
        Push<AITarget_MoveDest>(sceneId, AbortType::Npc, monsterId);
    } else if (IsMonsterNear() || (levels->FindNPCPosition(monsterId, place) && IsOwnerNear(place, 3))) {
        // Being within 3 of the known place is enough, even with no monster near: the fight fails,
        // is revived by TryAgain and searches again, so he waits there for one to appear.
        if (!AITarget_AutoBattle::TryAgain(Front())) Push<AITarget_AutoBattle>(BattleMode::Npc, monsterId);
    } else if (levels->FindNPCPosition(monsterId, place)) {
        Push<AITarget_MoveDest>(sceneId, AbortType::Npc, monsterId);
    } else if (const auto written = QuestManager::Instance()->GetToDoPositionDest(questDestStr)) {
        Push<AITarget_MoveTo>(*written, AbortType::None, 0);
    } else {
        LogMgr::LogAlertFormat("Find NPC {0} Position at scene {1} Failed, please let designer know",
                               monsterId, sceneId);
        Fail();
    }
    return status;
}

// --- On its own

bool AITarget_Trustee::FightForQuest() {
    const QuestManager* quests = QuestManager::Instance();
    const TraceQuest* quest = quests->CurrentTrunkTrackQuest();
    const QuestDo* toDo = quest ? quest->CurrentToDo() : nullptr;
    // Only a quest to kill is taken up, and only if its monster is found in the current scene;
    // otherwise AssignTask goes on with its general search.
    if (!toDo || toDo->QuestType != "qttKillNpc") return false;
    const int scene = quests->GetToDoPositionDestScene(toDo->Position);
    if (scene != LevelManager::Instance()->CurSceneTempId ||
        !Entities().FindEnemyNpcNearby(toDo->Param1, 0, false)) {
        return false;
    }
    Push<AITarget_KillMonster>(scene, toDo->Param1, toDo->Position);
    return true;
}

void AITarget_Trustee::AssignTask() {
    if (FightForQuest()) {
        isBattle = true;
        return;
    }
    if (Entities().FindEnemyRoleNearBy(game::Env().NpcTargetDefaultRange) ||
        Entities().FindEnemyNpcNearby(0, 0, false)) {
        isBattle = true;
        return Push<AITarget_AutoBattle>(BattleMode::Npc_Random, 0);
    }
    const engine::Vec2 point = LevelManager::Instance()->GetRunTargetPoint();  // in the server's units
    if (point == engine::Vec2(0)) return;
    const Vec3 place =
        LevelManager::Instance()->InterpreterFrom(static_cast<int>(point.x), static_cast<int>(point.y), true);
    Push<AITarget_MoveTo>(place, AbortType::StartInPoint, 0, 80);
}

void AITarget_Trustee::Activate() {
    AITarget::Activate();
    // Comes before the call to the scripts because it may set isBattle. This goal reports its
    // fight once, but hostsPlay again with each new plan.
    AssignTask();
    if (isBattle && autoFight == fights) return;
    autoFight = isBattle ? fights : hostsPlay;
    game::CallFight("OnSwitchTrustee", autoFight);
}

AITarget::Status AITarget_Trustee::Update() {
    if (IsPending()) return status;
    ActivateIfInactive();
    status = UpdateTargets();
    if (status != Status::completed) return status;
    status = Status::active;
    // The step in which the last child ends starts the count anew, and later ones with an empty
    // list add to it: at 0.3 s a step it reads 0.3, 0.6, 0.9, 1.2, and the fourth plans again. So
    // he rests about a second between tasks, and the goal never completes.
    activeTime = (targets.empty() ? activeTime : 0) + Time::Delta();
    if (activeTime > 1) {
        activeTime = 0;
        Activate();
    }
    return status;
}

void AITarget_Trustee::Pend(float seconds) {
    AITarget_Composite::Pend(seconds);
    // Has to follow the removal of the children, since a fight among them reports playsNothing as
    // it terminates and would otherwise have the last word.
    game::CallFight("OnSwitchTrustee", hostsPlay);
}

void AITarget_Trustee::Terminate() {
    game::CallFight("OnSwitchTrustee", playsNothing);
    AITarget_Composite::Terminate();
}
