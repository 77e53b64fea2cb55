/*
 * Plays the traced quest by turning its current step into sub-goals: talking, fighting, operating
 * or walking. Activate notes the quest, its step and its executive step and plans for them; Update
 * runs the sub-goals and plans again once the quest manager shows another combination, or after a
 * delay when they fail. Some tasks are preceded by a flight, which the scripts carry out. Through
 * QuestJumpBool and FlyJumpBool of the LevelManager this goal also tells AITarget_MoveDest whether
 * it may change level by itself.
 */
#include "combat/ai/quest_target.h"

#include "combat/ai/battle_targets.h"
#include "combat/ai/interact_targets.h"
#include "combat/ai/move_targets.h"
#include "core/log.h"
#include "data/tables/quest.h"
#include "data/tables/spawn.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "entity/model/actor.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Time;

namespace {

const VoskStaticDataMapEle* Map(int scene) {
    return game::Row(&VoskStaticDataCenter::mapTable, scene);
}

// Null both for a quest without a spawn and for an id without a row; PlanFlight tells the two
// apart by flySpawnID.
const VoskStaticDataSpawnEle* FlySpawn(const VoskStaticDataQuestEle& quest) {
    return quest.flySpawnID ? game::Row(&VoskStaticDataCenter::spawnTable, quest.flySpawnID) : nullptr;
}

}  // namespace

// A change in any of the three makes the plan stale, and Update then drops the sub-goals.
bool AITarget_AutoQuest::IsPlannedFor(const TraceQuest& quest) const {
    return quest.Id() == currentQuestId && quest.TraceQuestStep == currentQuestStep &&
           quest.ExecutiveStep == currentExecutiveStep;
}

void AITarget_AutoQuest::Activate() {
    AITarget::Activate();
    const TraceQuest* quest = QuestManager::Instance()->CurTraceQuest();
    if (!quest || !quest->staticData) {
        LogMgr::LogAlertFormat("{0}: failed: trace quest is null", Name());
        Fail();
        return;
    }
    LogMgr::LogFormat("{0}: Activate: trace quest is {1}, time {2}", Name(), quest->Id(), Time::Now());
    // Only a warning: the same step is planned again below, which is also how a failed or finished
    // sub-goal gets repeated.
    if (IsPlannedFor(*quest)) {
        LogMgr::LogWarningFormat(
            "警告：正在重复激活上一个任务目标，如果上一个目标已经完成，请检查为何任务状态没有更新。(quest: "
            "{0}  step:{1}  executive "
            "step:{2})",
            quest->Id(), quest->TraceQuestStep, quest->ExecutiveStep);
    }
    currentQuestId = quest->Id();
    currentQuestStep = quest->TraceQuestStep;
    currentExecutiveStep = quest->ExecutiveStep;
    LevelManager& levels = *LevelManager::Instance();
    const auto* map = Map(levels.CurSceneTempId);
    // A map whose SceneSwitch is 1 bars the jump, an unknown map doesn't. AITarget_MoveDest sets
    // the flag back to true once it has heeded it.
    levels.QuestJumpBool = !map || map->SceneSwitch != 1;
    switch (quest->TraceQuestStep) {
        case Step::toAccept:
            return PlanToAccept(*quest->staticData);
        case Step::tofinished:
            return PlanToFinish(*quest->staticData);
        case Step::executing:
            // Without a task nothing is planned.
            if (const QuestDo* toDo = quest->ToDo()) PlanToDo(*quest, *toDo);
    }
}

void AITarget_AutoQuest::PlanToAccept(const VoskStaticDataQuestEle& quest) {
    const std::string_view type = quest.QuestAcceptType;
    if (type == "qatNpc" || type == "qatToNpcStart") {
        Push<AITarget_TalkNpc>(quest.StartMapID, quest.StartObjectID);
    } else if (type == "qatLimitless") {
        LogMgr::LogWarningFormat(
            "trace quest {0}: quest step is to accept, but do nothing, since quest accept type is {1}",
            quest.Id, type);
    } else {
        LogMgr::LogAlertFormat("{0}: quest accept type not support: {1}", Name(), type);
    }
}

void AITarget_AutoQuest::PlanToFinish(const VoskStaticDataQuestEle& quest) {
    const std::string_view type = quest.QuestCompleteType;
    if (type == "qctNpc") {
        Push<AITarget_TalkNpc>(quest.FinishMapID, quest.FinishObjectID);
    } else if (type == "qctLimitless") {
        game::CallFight("OnAutoQuestFinishLimitLess", quest.Id);
    } else {
        LogMgr::LogAlertFormat("{0}: quest complete type not support: {1}", Name(), type);
    }
}

void AITarget_AutoQuest::PlanToDo(const TraceQuest& quest, const QuestDo& toDo) {
    const int scene = QuestManager::Instance()->GetToDoPositionDestScene(toDo.Position);
    // This setting outranks QuestType. A parameter that can't be parsed becomes 0, and below 1
    // there is only an error and no sub-goal.
    if (toDo.TargetAI == QuestTargetAIType::KillMonster) {
        const int monster = engine::ParseNumber<int>(toDo.TargetAIParam).value_or(0);
        if (monster >= 1) return Push<AITarget_KillMonster>(scene, monster, toDo.Position);
        return LogMgr::LogErrorFormat("任务步骤ai错误 任务id {0}，KillMonster 类型 ：怪物配置错误{1}",
                                      quest.Id(), toDo.TargetAIParam);
    }
    if (toDo.TargetAI != QuestTargetAIType::Invalid) return;
    PlanByType(quest, toDo, scene);
}

void AITarget_AutoQuest::PlanByType(const TraceQuest& quest, const QuestDo& toDo, int scene) {
    const std::string_view type = toDo.QuestType;
    const bool mayFly =
        type == "qttOperateDoodad" || type == "qttInteractNpc" || type == "qttKillNpc" || type == "qttPlace";
    // Comes before the sub-goals because a flight to another level sets FlyJumpBool for them. The
    // sub-goal is pushed either way and covers the rest of the way on foot.
    if (const auto flight = mayFly ? PlanFlight(*quest.staticData, toDo, scene) : std::nullopt)
        Fly(*flight, scene);
    if (type == "qttOperateDoodad") return Push<AITarget_OperateDoodad>(scene, toDo.Param1, toDo.Position);
    if (type == "qttInteractNpc") return Push<AITarget_TalkNpc>(scene, toDo.Param1);
    if (type == "qttKillNpc") return Push<AITarget_KillMonster>(scene, toDo.Param1, toDo.Position);
    if (type == "qttPlace") return Push<AITarget_MoveDest>(scene, AbortType::QuestPoint, toDo.Param1);
    if (type == "qttAction" || type == "qttQuestVariableClient") {
        return Push<AITarget_MoveDest>(scene, AbortType::QuestPoint, toDo.Param3);
    }
    if (type == "qttSceneVariable") return Push<AITarget_MoveDest>(scene, AbortType::None, 0);
    if (type == "qttGetCapture") return Push<AITarget_CaptureSoul>(scene, toDo.Param3);
    if (type == "qttAddAura") return Push<AITarget_AddAura>(scene, toDo.Param3);
    if (type == "qttRoleLevel") {
        LogMgr::LogWarningFormat("自动任务自动终止，当前任务类型 {0} 不支持自动完成", type);
        // Failing during planning leaves the goal itself failed. A failed sub-goal, by contrast,
        // goes through WaitAfterFailure and is tried again.
        Fail();
        return;
    }
    game::CallFight("OnAutoQuestExecuting", quest.Id(), quest.ExecutiveStep);
}

// --- Flying there first

std::optional<AITarget_AutoQuest::Flight> AITarget_AutoQuest::PlanFlight(const VoskStaticDataQuestEle& quest,
                                                                         const QuestDo& toDo,
                                                                         int scene) const {
    const LevelManager& levels = *LevelManager::Instance();
    const int here = levels.CurSceneTempId;
    const auto *map = Map(here), *destination = Map(scene);
    const auto* spawn = FlySpawn(quest);
    // An id of 0 is fine, but an id whose row is missing cancels the flight.
    if (!destination || (quest.flySpawnID != 0 && !spawn)) return {};  // nobody knows where to
    const MainRole* player = game::PlayerRole();
    const bool allows = quest.flyShoe == 2 || quest.flyShoe == 3;
    if (!map || !allows || map->SceneFlyLimit != 0 || !player || !player->Proxy() || !player->isTeleport)
        return {};

    // The same spot in two systems: place in level coordinates for the distance test, point in
    // server units for the flight. If place stays zero, nobody flies.
    engine::Vec3 place(0);
    ServerUnit point;
    if (destination->PlaneOf != 0 && destination->PlaneOf != scene) {
        point = {destination->PlaneOfCenterX, destination->PlaneOfCenterY};
        place = levels.InterpreterFrom(point, true);
    } else if (levels.FindNPCPosition(toDo.Param1, place)) {
        point = levels.InterpreterTo(place);
    }
    const int mainOfHere = levels.FindMainMapForPlane(here), mainOfDest = levels.FindMainMapForPlane(scene);
    const bool isRelated = scene == here || mainOfDest == here || (mainOfHere != 0 && mainOfHere == scene) ||
                           (mainOfHere != 0 && mainOfHere == mainOfDest);
    Flight flight;
    // Kind 2 goes to an unrelated map, kind 3 to another scene under the same main map, kind 1
    // covers the rest. If 101 and 102 both have main map 100, going from 101 to 102 is kind 3, and
    // staying in 101 is kind 1.
    flight.kind = !isRelated ? 2 : mainOfHere == mainOfDest && scene != here ? 3 : 1;
    if (spawn && (flight.kind == 2 || quest.flyShoe == 3)) {
        point = {spawn->CenterX, spawn->CenterY};
        // For related scenes place stays at the quest's own goal, so that the test below measures
        // the distance to that and not to the spawn.
        if (flight.kind == 2) place = levels.InterpreterFrom(point, true);
    }
    // Kind 2 skips the test, as a distance to coordinates of another level means nothing.
    const bool isClose =
        flight.kind != 2 && player->Proxy()->CheckDistance(place, static_cast<float>(quest.flyShoeExtent));
    if (isClose || place == engine::Vec3(0)) return {};
    // The quest's own landing point comes first, then the spawn, then the point worked out above.
    if (quest.flyShoeXpostion != 0) {
        point = {quest.flyShoeXpostion, quest.flyShoeYpostion};
    } else if (spawn) {
        point = {spawn->CenterX, spawn->CenterY};
    }
    flight.x = point.coordX;
    flight.y = point.coordY;
    return flight;
}

void AITarget_AutoQuest::Fly(const Flight& flight, int scene) {
    LevelManager& levels = *LevelManager::Instance();
    // The bar on leaving this map holds for flights too. Kinds 1 and 3 aren't affected.
    if (flight.kind == 2 && !levels.QuestJumpBool) return;
    MainRole* player = game::PlayerRole();
    const int direction = player->GetProxyFacePosition();
    player->OnAddTeleportEffect();
    // The scene's position depends on the kind: scene 200 ends the call with 2, 200, 0 or with 3,
    // 0, 200, and kind 1 sends two zeros.
    game::CallFight("MoveToScenePos", flight.x, flight.y, direction, flight.kind,
                    flight.kind == 2 ? scene : 0, flight.kind == 3 ? scene : 0);
    // Keeps AITarget_MoveDest from pushing a jump of its own for the same journey.
    if (flight.kind == 2) levels.FlyJumpBool = true;
}

// --- Each frame

AITarget::Status AITarget_AutoQuest::Update() {
    ActivateIfInactive();
    if (!isActive()) return status;
    status = UpdateTargets();
    if (isActive()) {
        const TraceQuest* quest = QuestManager::Instance()->CurTraceQuest();
        if (quest && IsPlannedFor(*quest)) return status;
        // The old sub-goals must go before planning, or they would run alongside the new ones.
        // With no quest traced, nothing replaces them.
        RemoveAllTargets();
        if (quest) Activate();
    } else if (hasFailed()) {
        WaitAfterFailure();
    } else if (!targets.empty()) {
        // Sub-goals that have ended are followed by a new plan at once; with none at all, planning
        // is tried again only about once a second.
        Activate();
    } else {
        status = Status::active;
        leftCheckTime -= Time::Delta();
        if (leftCheckTime < 0) {
            leftCheckTime = 1;
            Activate();
        }
    }
    return status;
}

void AITarget_AutoQuest::WaitAfterFailure() {
    // Keeps the goal alive after a sub-goal's failure. The delay is 0.2 s for a task of talking to
    // an NPC and 2 s for anything else.
    status = Status::active;
    const TraceQuest* quest = QuestManager::Instance()->CurTraceQuest();
    const QuestDo* toDo = quest ? quest->ToDo() : nullptr;
    leftCheckTime = toDo && toDo->QuestType == "qttInteractNpc" ? 0.2f : 2;
    LogMgr::LogWarningFormat(
        "自动任务 (quest: {0}  step:{1}  executive step:{2}): 执行子任务失败，等待{3}秒之后重试, time {4}",
        currentQuestId, currentQuestStep, currentExecutiveStep, leftCheckTime, Time::Now());
}

void AITarget_AutoQuest::Terminate() {
    AITarget_Composite::Terminate();
    LogMgr::LogWarningFormat("{0}: terminate", Name());
    game::CallFight("StopAutoQuest");
}
