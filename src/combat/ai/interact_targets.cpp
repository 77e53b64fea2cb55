/*
 * Carries out a quest's talk with an NPC or its use of a doodad. Both goals lock the target and
 * then start the InteractTarget tree, which does the approach and the interaction by itself; if
 * there is nothing to lock, they first push a walk. Update waits for that walk, locks again and
 * starts the tree, then watches the tree to learn when the goal is over. The lock must come before
 * the tree, whose tasks work on whatever SkillMonitor holds.
 */
#include "combat/ai/interact_targets.h"

#include "combat/ai/ai_manager_x.h"
#include "combat/ai/move_targets.h"
#include "combat/quests/quest_manager.h"
#include "combat/skills/skill_monitor.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "engine/base/time.h"
#include "engine/behavior/behavior_tree.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/model/doodad.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/doodad_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

bool Lock(Entity* entity) {
    // Null gives false, so the results of a search can be passed in unchecked.
    return entity && SkillMonitor::Instance()->LockTarget(entity);
}

}  // namespace

// --- Talking

void AITarget_TalkNpc::Activate() {
    AITarget::Activate();
    talkTree = AIManagerX::Instance()->GetBehaviorTree("InteractTarget");
    EntityManager& entities = *EntityManager::Instance();
    Actor* npc = npcUid ? entities.FindActor(npcUid) : entities.FindTargetNpcNearby(npcId, 0, nullptr);
    if (Lock(npc)) {
        EnableTree(talkTree.Get());
    } else if (npcUid == 0) {
        // Only a search by kind leads to a walk; a given uid that can't be locked doesn't.
        Push<AITarget_MoveDest>(sceneId, AbortType::Npc, npcId);
    }
}

AITarget::Status AITarget_TalkNpc::Update() {
    ActivateIfInactive();
    if (!talkTree) return Fail();
    status = UpdateTargets();
    if (!isComplete()) return status;
    // With no walk left the tree alone decides: the talk lasts as long as it runs.
    if (targets.empty()) return status = IsTreeRunning(talkTree.Get()) ? Status::active : Status::completed;
    // The walk has just ended, so the NPC is searched for again from the new place.
    Actor* npc = EntityManager::Instance()->FindTargetNpcNearby(npcId, 0, nullptr);
    if (Lock(npc)) {
        EnableTree(talkTree.Get());
        return status = Status::active;
    }
    LogMgr::LogAlertFormat(npc ? "无法选择要对话的NPC: {0}" : "无法找到要对话的NPC: {0}", npcId);
    return Fail();
}

void AITarget_TalkNpc::Pause() {
    // The tree runs on its own, so pausing the subgoals wouldn't stop it.
    DisableTree(talkTree.Get());
    AITarget_Composite::Pause();
}

void AITarget_TalkNpc::Terminate() {
    DisableTree(talkTree.Get());
    AITarget_Composite::Terminate();
}

// --- Operating

Doodad* AITarget_OperateDoodad::Find() const {
    return EntityManager::Instance()->FindDoodadNearby(doodadId, 0, true);
}

void AITarget_OperateDoodad::Operate(Doodad* doodad) {
    // Without a row the default of one second from Activate stays.
    if (doodad->DoodadEle()) operateTime = doodad->DoodadEle()->operationTime;
    EnableTree(talkTree.Get());
}

void AITarget_OperateDoodad::Activate() {
    AITarget::Activate();
    operateTime = 1;
    waitTime = 0;
    talkTree = AIManagerX::Instance()->GetBehaviorTree("InteractTarget");
    if (doodadUid != 0) {
        Doodad* doodad = EntityManager::Instance()->FindDoodad(doodadUid);
        if (Lock(doodad)) Operate(doodad);
    } else if (!Lock(Find())) {
        WalkThere();
    } else if (!IsTreeRunning(talkTree.Get())) {
        // A tree that is already running isn't started over.
        EnableTree(talkTree.Get());
    }
}

void AITarget_OperateDoodad::WalkThere() {
    const LevelManager& levels = *LevelManager::Instance();
    engine::Vec3 spawn;
    // The written position says nothing about another level's ground.
    const bool isKnown = sceneId != levels.CurSceneTempId || levels.FindDoodadPosition(doodadId, spawn);
    const auto written = isKnown ? std::nullopt : QuestManager::Instance()->GetToDoPositionDest(questDestStr);
    if (written) {
        Push<AITarget_MoveTo>(*written, AbortType::Doodad, 0);
    } else {
        Push<AITarget_MoveDest>(sceneId, AbortType::Doodad, doodadId);
    }
}

AITarget::Status AITarget_OperateDoodad::Update() {
    ActivateIfInactive();
    if (!talkTree) return Fail();
    status = UpdateTargets();
    if (!isComplete()) return status;
    // A subgoal still in the list means that the walk has just finished and the tree hasn't been
    // started for it yet.
    if (!targets.empty()) return OperateAfterWalk();
    return status = IsOver() ? Status::completed : Status::active;
}

AITarget::Status AITarget_OperateDoodad::OperateAfterWalk() {
    Doodad* doodad = Find();
    if (Lock(doodad)) {
        Operate(doodad);
        return status = Status::active;
    }
    LogMgr::LogAlertFormat(doodad ? "无法锁定要操作的doodad: {0}" : "无法找到要操作的doodad: {0}", doodadId);
    return Fail();
}

bool AITarget_OperateDoodad::IsOver() {
    if (IsTreeRunning(talkTree.Get())) return false;
    waitTime += engine::Time::Delta();
    // The tree ends before the operation does, so the doodad's time and 0.2 more must pass: with
    // one second, more than 1.2.
    if (waitTime <= operateTime + 0.2f) return false;
    Doodad* doodad = Find();
    const Actor* player = game::Controlled();
    // A doodad that can't be found or locked any more counts as done.
    if (!Lock(doodad) || !player || !player->Proxy()) return true;
    const DoodadProxy* place = doodad->Proxy();
    // Still beside it, he is taken to have finished. If he was moved away the tree runs again,
    // three times at most; the fourth time ends the goal.
    if ((place && player->Proxy()->CheckDistance(place, 2.5f)) || ++returns_ > 3) return true;
    EnableTree(talkTree.Get());
    return false;
}

void AITarget_OperateDoodad::Terminate() {
    DisableTree(talkTree.Get());
    AITarget_Composite::Terminate();
}
