/*
 * Moves an actor to a place, to something of a given kind, or into another level.
 * AITarget_MoveDest plans one leg at a time: while the actor is in the wrong scene it pushes an
 * AITarget_JumpScene, and once in the right one it pushes an AITarget_MoveTo, activating itself
 * again between the two. AITarget_JumpScene may in turn push an AITarget_MoveTo to walk to where a
 * plane can be entered. The flags QuestJumpBool and FlyJumpBool of the LevelManager decide whether
 * a jump is planned, and a zero vector stands for no destination throughout.
 */
#include "combat/ai/move_targets.h"

#include "combat/ai/ai_manager_x.h"
#include "combat/ai/place_beside.h"
#include "combat/quests/quest_manager.h"
#include "core/log.h"
#include "data/field_table_wrapper_center.h"
#include "data/schema/maps.h"
#include "data/tables/teleport.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Time;
using engine::Vec3;

namespace {

// Compared by value, so the exact origin of a level can't be used as a destination.
constexpr Vec3 nowhere(0);
constexpr float longestStand = 60;  // seconds for which he stands there until another level takes him

LevelManager& Levels() {
    return *LevelManager::Instance();
}

bool LooksForNpc(AbortType type) {
    return type == AbortType::Npc || type == AbortType::NpcInDead;
}

}  // namespace

// --- In this level

AITarget_MoveTo::AITarget_MoveTo(Actor* owner, Vec3 destination, AbortType abortType, int templateId,
                                 float maxRange)
    : AITarget(owner),
      destination(destination),
      abortType(abortType),
      templateId(templateId),
      maxRange(maxRange),
      CheckInterval(maxRange > 0 ? 0.1f : 1),
      npcInteractDis(game::Env().FixedInteractRange),
      defalutInteractDis(game::Env().DefaultInteractRange) {}

// Redirects a running move without looking anything up or trying teleports. A later Activate may
// replace the place again if abortType is one that FindDestination looks up.
void AITarget_MoveTo::UpdateDestination(Vec3 place) {
    destination = place;
    if (place == nowhere) {
        StopOwnMove();
    } else if (owner) {
        owner->MoveTo(place, false, false);
    }
}

// Tests for arrival first, then looks up the destination, then lets a teleport replace it, and
// only then walks. It leaves retryTimes alone because RetryWhenStuck comes through here, and a
// reset would let the retries go on forever.
void AITarget_MoveTo::Activate() {
    AITarget::Activate();
    // Lets IsFound search at once instead of waiting out an interval left from an earlier attempt.
    leftCheckTime = 0;
    AIManagerX* ai = AIManagerX::Instance();
    if (!owner) {
        Fail();
        return;
    }
    // At this point destination can still be zero; IsThere then falls back on the NPC's spawn
    // place.
    if (CheckComplete()) {
        status = Status::completed;
        ai->ShowAutoTip(false, this);
        return;
    }
    FindDestination();
    if (game::PlayerRole()) UpdateTeleport();
    // The scripts hear of it, and may end it or take the actor away.
    if (destination == nowhere || !isActive()) return;
    ai->ShowAutoTip(true, this);
    if (owner && isActive()) owner->MoveTo(destination, false, false);
}

// What the level doesn't know leaves the destination as it was.
void AITarget_MoveTo::FindDestination() {
    Vec3 place;
    switch (abortType) {
        case AbortType::Doodad:
            if (Levels().FindDoodadPosition(templateId, place)) {
                destination = place;
            } else {
                LogMgr::LogWarningFormat("AITarget_MoveTo 激活出错: 无法在当前地图找到Doodad {0} 的刷新位置",
                                         templateId);
            }
            break;
        case AbortType::QuestPoint:
            // Who already stands in the point needs no walk: the scripts are told, and destination
            // keeps the value it had.
            if (Levels().IsActorInQuestPoint(templateId, owner.Get())) {
                game::CallFight("EnterQuestPoint", templateId);
            } else if (Levels().FindQuestPointPosition(templateId, place)) {
                const int reach =
                    FieldTableWrapperCenter::Instance()->placeTable->FindRow(templateId).ClientDistance();
                // Stops at half the point's reach from its middle, but no more than 1: a reach of
                // 1.2 gives 0.6, a reach of 6 gives 1.
                destination =
                    PlaceBeside(*owner.Get(), place, std::min(1.0f, Levels().FromLength(reach) / 2));
                owner->OnQuestMoveStart(destination);
            } else {
                LogMgr::LogWarningFormat("AITarget_MoveTo 激活出错: 无法在当前地图找到任务点 {0} 的位置",
                                         templateId);
            }
            break;
        case AbortType::Npc:
        case AbortType::NpcInDead:
            FindNpcPlace();
            break;
        default:
            break;
    }
}

// Where it spawns, or where the traced quest says.
void AITarget_MoveTo::FindNpcPlace() {
    Vec3 place;
    bool isKnown = Levels().FindNPCPosition(templateId, place);
    if (!isKnown) {
        // The level doesn't know this NPC, so the position written in the traced quest's current
        // task is used, but only if that task is to interact with an NPC.
        const TraceQuest* quest = QuestManager::Instance()->CurTraceQuest();
        const QuestDo* toDo = quest ? quest->ToDo() : nullptr;
        if (quest && !toDo) {
            LogMgr::LogWarningFormat("AITarget_MoveTo 激活出错: 无法在当前地图找到NPC {0} 的刷新位置",
                                     templateId);
        }
        if (toDo && toDo->QuestType == "qttInteractNpc") {
            const auto written = QuestManager::Instance()->GetToDoPositionDest(toDo->Position);
            isKnown = written.has_value();
            place = written.value_or(nowhere);
        }
    }
    // Without a proxy, or with no place found, destination stays as it was, and a zero one makes
    // Activate return before it walks.
    if (isKnown && owner->Proxy()) destination = PlaceBeside(*owner.Get(), place, npcInteractDis);
}

// Who stands at a teleport whose exit lies near the destination takes it.
void AITarget_MoveTo::UpdateTeleport() {
    const VoskStaticDataCenter* data = game::Data();
    const int level = Levels().CurrentLevelId();
    const auto* group = data && data->teleportTable ? data->teleportTable->FindGroup(level) : nullptr;
    if (!group) return;
    for (const int id : group->groupedElements) {
        const auto* teleport = game::Row(&VoskStaticDataCenter::teleportTable, id);
        if (!teleport) {
            LogMgr::ErrorParam(LogMgr::Map, "No teleport Element found for {0}", id);
            continue;
        }
        // The exit of one that leads to another level lies on that level's ground.
        if (teleport->SrcSceneID != level || teleport->DstSceneID != level) continue;
        const Vec3 from = Levels().InterpreterFrom(teleport->SrcSceneX, teleport->SrcSceneY, true);
        const Vec3 to = Levels().InterpreterFrom(teleport->DstSceneX, teleport->DstSceneY, true);
        // Both ends must fit: the player within Range of the entrance, and the destination within
        // DstRange of the exit. With a DstRange of 10, a destination 8 away from the exit
        // qualifies and one 12 away doesn't. The first teleport that fits wins, and the walk then
        // leads to its entrance.
        const ActorProxy* player = game::PlayerRole()->Proxy();
        if (player && player->CheckDistance(from, static_cast<float>(teleport->Range)) &&
            engine::HorizontalDistance(destination, to) <= static_cast<float>(teleport->DstRange)) {
            destination = from;
            return;
        }
    }
}

// Searches only when the timer has run out, so false can also mean that it didn't look this time.
// Quest points and plain places aren't searched for at all; for them only IsThere counts.
bool AITarget_MoveTo::IsFound() {
    if (leftCheckTime > 0) return false;
    // The interval is 0.1 s for a move with a maxRange and 1 s for one without.
    leftCheckTime = CheckInterval;
    EntityManager& entities = *EntityManager::Instance();
    switch (abortType) {
        case AbortType::Npc:
            return entities.FindTargetNpcNearby(templateId, defalutInteractDis, nullptr);
        case AbortType::Doodad:
            return entities.FindDoodadNearby(templateId, maxRange, true);
        case AbortType::NpcInDead:
            return entities.FindEnemyNpcNearby(templateId, maxRange, true) ||
                   entities.FindEnemyNpcNearby(templateId, maxRange, false);
        case AbortType::StartInPoint:
            return entities.FindEnemyRoleNearBy(maxRange);
        default:
            return false;
    }
}

// Reads the owner unchecked, so callers must have tested it, as Activate and Update do before
// CheckComplete.
bool AITarget_MoveTo::IsThere() const {
    if (destination != nowhere) {
        // A plain place counts as reached within maxRange but at least 1: a maxRange of 0 gives 1,
        // one of 3 gives 3. A doodad or quest point needs 1 whatever its maxRange, since that
        // range serves the search in IsFound.
        const float range = LooksForNpc(abortType)         ? defalutInteractDis
                            : abortType == AbortType::None ? std::max(1.0f, maxRange)
                                                           : 1;
        return IsOwnerNear(destination, range);
    }
    // With no destination yet, only an NPC can be judged, by the point at which the actor would
    // stop before its spawn place.
    Vec3 spawn;
    if (!LooksForNpc(abortType) || !owner->Proxy() || !Levels().FindNPCPosition(templateId, spawn))
        return false;
    return IsOwnerNear(owner->Proxy()->GetTargetPosBetweenNpc(spawn, npcInteractDis), defalutInteractDis);
}

bool AITarget_MoveTo::CheckComplete() {
    if (!IsFound() && !IsThere()) return false;
    if (owner->Proxy() && owner->Proxy()->debugCommand) LogMgr::LogWarning("AITarget_MoveTo: 寻路完成");
    return true;
}

AITarget::Status AITarget_MoveTo::Update() {
    ActivateIfInactive();
    if (!owner) return Fail();
    // Both timers run before the test for activity. As retryCheckTime starts at 0, this makes it
    // negative, so an actor that doesn't move is retried without a first wait.
    leftCheckTime -= Time::Delta();
    retryCheckTime -= Time::Delta();
    if (!isActive()) return status;
    if (CheckComplete()) {
        if (abortType == AbortType::None) StopOwnMove();
        AIManagerX::Instance()->ShowAutoTip(false, this);
        status = Status::completed;
    } else if (!owner->IsActiveMoving()) {
        RetryWhenStuck();
    }
    return status;
}

void AITarget_MoveTo::RetryWhenStuck() {
    // An attack explains why the actor stands still, so this activation uses up none of the
    // retries.
    if (owner->IsAttacking()) return Activate();
    if (retryCheckTime >= 0) return;
    retryCheckTime = CheckInterval;
    // The count covers the goal's whole life. Three retries happen at counts 0, 1 and 2, at least
    // CheckInterval apart; the next time the count is 3 and the goal fails.
    if (retryTimes >= MaxRetryTimes) {
        LogMgr::LogWarningFormat(
            "AITarget_MoveTo: 尚未到达目的地，但是已经不在移动，RetryTime {0} >= {1}，则返回失败", retryTimes,
            MaxRetryTimes);
        Fail();
        return;
    }
    LogMgr::LogFormat("AITarget_MoveTo: 尚未到达目的地，但是已经不在移动，RetryTime {0} < {1}, 则重新激活",
                      retryTimes, MaxRetryTimes);
    ++retryTimes;
    Activate();
}

void AITarget_MoveTo::Terminate() {
    AIManagerX::Instance()->ShowAutoTip(false, this);
    // Counterpart of OnQuestMoveStart in FindDestination. It is called for a quest point even if
    // no walk was started.
    if (owner && abortType == AbortType::QuestPoint) owner->OnQuestMoveEnd();
    if (abortType == AbortType::None) StopOwnMove();
    AITarget::Terminate();
}

// --- Also in another one

AITarget_MoveDest::AITarget_MoveDest(Actor* owner, int sceneId, AbortType abortType, int templateId)
    : AITarget_MoveDest(owner, sceneId, abortType, templateId, nowhere) {}

// The range comes from the type: the lock radius for NPCs and doodads, 0 for the rest.
AITarget_MoveDest::AITarget_MoveDest(Actor* owner, int sceneId, AbortType abortType, int templateId,
                                     Vec3 staticPos)
    : AITarget_MoveDest(
          owner, sceneId, abortType, templateId,
          LooksForNpc(abortType) || abortType == AbortType::Doodad ? game::Env().LockTargetValidRadius : 0) {
    this->staticPos = staticPos;
}

AITarget_MoveDest::AITarget_MoveDest(Actor* owner, int sceneId, AbortType abortType, int templateId,
                                     float maxRange)
    : AITarget_Composite(owner),
      sceneId(sceneId),
      abortType(abortType),
      templateId(templateId),
      maxRange(maxRange) {
    // Something to be locked must be found within lock range, so a wider range is cut: with a
    // radius of 20, 30 becomes 20 and 12 stays. Other types keep the range they were given.
    if (LooksForNpc(abortType) || abortType == AbortType::Doodad) {
        this->maxRange = std::min(maxRange, game::Env().LockTargetValidRadius);
    }
}

void AITarget_MoveDest::Activate() {
    AITarget::Activate();
    LevelManager& levels = Levels();
    sceneIdWhenActivate = levels.CurSceneTempId;
    if (levels.CurSceneTempId != sceneId) {
        // Both flags count for one activation only. If a flight is under way or the jump is
        // barred, no jump is pushed now, but the resets below let the next activation push one.
        if (!levels.FlyJumpBool && levels.QuestJumpBool) Push<AITarget_JumpScene>(sceneId);
        levels.QuestJumpBool = true;
        levels.FlyJumpBool = false;
    } else if ((staticPos == nowhere) != (abortType == AbortType::None)) {
        // Its height was taken from another level's ground if the way began there.
        const Vec3 place = staticPos == nowhere ? nowhere : levels.RaycastToNavmesh(staticPos, true);
        // Reached when exactly one of the two is given: a fixed place, or a type to look for. With
        // a type, the zero place leaves the search to AITarget_MoveTo.
        Push<AITarget_MoveTo>(place, abortType, templateId, maxRange);
    } else {
        // Also reached when both a place and a type are given. A goal with neither merely changes
        // the level and has nothing more to do here.
        LogMgr::LogWarningFormat("{0} abortType 为空，无法添加子目标，任务会自动结束", Name());
    }
}

AITarget::Status AITarget_MoveDest::Update() {
    ActivateIfInactive();
    status = UpdateTargets();
    const int scene = Levels().CurSceneTempId;
    // A finished jump is only the first leg. Going from scene 10 to 20, the jump ends in 20, which
    // differs from the 10 noted at activation, so the walk is planned now; when that ends, both
    // comparisons are equal and the goal stays complete.
    if (isComplete() && (scene != sceneId || scene != sceneIdWhenActivate)) Activate();
    return status;
}

// --- From one level into another

bool AITarget_JumpScene::IsThere() const {
    const auto* map = game::Row(&VoskStaticDataCenter::mapTable, Levels().CurSceneTempId);
    const bool isLine = map && map->sceneType == ENUM_SCENE_TYPE::estLine;
    // Lines of one map share its CurSceneTempId, so there the CurSceneId must match as well.
    return Levels().CurSceneTempId == sceneId && (!isLine || Levels().CurSceneId == sceneSubId);
}

void AITarget_JumpScene::Activate() {
    MainRole* player = game::PlayerRole();
    // Returns before the base class is activated, so an inactive goal stays inactive and
    // ActivateIfInactive comes back here.
    if (player && player->IsAttacking()) return;  // tried again in the next step
    AITarget::Activate();
    sceneIdWhenActivate = Levels().CurSceneTempId;
    if (IsThere()) {
        LogMgr::LogAlertFormat("已经到达目标场景{0}，不需要重新激活JumpScene. bug 5185(TODO 原因尚未找到)",
                               sceneId);
        status = Status::completed;
        return;
    }
    // standingTime_ is deliberately not reset with it: a new try starts every few seconds, and
    // longestStand would never be reached.
    waitTime = 0;
    autoJump = true;
    if (player) player->ForceStopAllCommands();
    const auto* map = game::Row(&VoskStaticDataCenter::mapTable, Levels().CurSceneTempId);
    const ENUM_SCENE_TYPE type = map ? map->sceneType : ENUM_SCENE_TYPE::estInvalid;
    // Chooses by the level that is being left. From a dungeon or plane this try only gets the
    // actor out; once the scene has changed, Update activates anew and the real jump follows from
    // there.
    switch (type) {
        case ENUM_SCENE_TYPE::estStatic:
        case ENUM_SCENE_TYPE::estLine:
        case ENUM_SCENE_TYPE::estGuild:
        case ENUM_SCENE_TYPE::estInterGameServer:
        case ENUM_SCENE_TYPE::estSoloBossDungeon:
            return JumpScene();
        case ENUM_SCENE_TYPE::estDungeon:
        case ENUM_SCENE_TYPE::estSoloDungeon:
        case ENUM_SCENE_TYPE::estActivityDungeon:
            game::CallFight("LeaveDungeon");
            break;
        case ENUM_SCENE_TYPE::estPlane:
            game::CallFight("LeaveScene");
            break;
        default:
            LogMgr::LogAlertFormat("{0}: cannot jump scene from {1}", Name(), type);
            Fail();
    }
}

void AITarget_JumpScene::ActivateAnew() {
    // Activate may return early during an attack. Being inactive by then is what gets it called
    // again in the next step.
    status = Status::inactive;
    Activate();
}

void AITarget_JumpScene::Ask(std::string_view function) {
    // No window opens while SemiInterrupted is set; the goal goes back to inactive and asks again
    // later.
    if (AIManagerX::Instance()->SemiInterrupted) {
        status = Status::inactive;
        return;
    }
    // Stops the repeated tries and the standing time, which would otherwise run while the player
    // makes up his mind.
    autoJump = false;
    function == "OpenDungeonEnterPop" ? game::CallFight(function, sceneId) : game::CallFight(function);
}

void AITarget_JumpScene::JumpScene() {
    const auto* map = game::Row(&VoskStaticDataCenter::mapTable, sceneId);
    if (!map) {
        // Shared by all goals of this kind and holding just the last id: bad ids 7, 7, 8, 7 are
        // logged three times.
        static int reported = 0;  // a quest asks again and again
        if (std::exchange(reported, sceneId) != sceneId)
            LogMgr::LogErrorFormat("{0}: scene id error {1}", Name(), sceneId);
        Fail();
        return;
    }
    // Chooses by the level to enter. estDungeon and estActivityDungeon can be left by Activate but
    // not entered here, so they fail.
    switch (map->sceneType) {
        case ENUM_SCENE_TYPE::estStatic:
        case ENUM_SCENE_TYPE::estLine:
        case ENUM_SCENE_TYPE::estInterGameServer:
            game::CallFight("SendFlyToScene", sceneId, sceneSubId);
            break;
        case ENUM_SCENE_TYPE::estSoloDungeon:
            Ask("OpenDungeonEnterPop");
            break;
        case ENUM_SCENE_TYPE::estGuild:
            Ask("SendEnterGuildScene");
            break;
        case ENUM_SCENE_TYPE::estSoloBossDungeon:
            game::CallFight("EnterDungeon", sceneId);
            break;
        case ENUM_SCENE_TYPE::estPlane:
            JumpToPlane();
            break;
        default:
            LogMgr::LogAlertFormat("{0}: cannot jump scene to {1}", Name(), map->sceneType);
            Fail();
    }
}

void AITarget_JumpScene::JumpToPlane() {
    const int main = Levels().FindMainMapForPlane(sceneId);
    // A plane is entered from its main map. From elsewhere the actor flies to that map first, and
    // the change of scene brings Update back here.
    if (main != Levels().CurSceneTempId) {
        game::CallFight("SendFlyToScene", main);
        return;
    }
    Vec3 place;
    if (Levels().PlaneNeedGotoEntrance(sceneId)) {
        place = Levels().FindPlaneEntrance(sceneId);
        if (place == nowhere) {
            LogMgr::LogErrorFormat("Plane {0} has no entrance to walk to", sceneId);
            Fail();
            return;
        }
        jumpRange = 1;
    } else {
        const engine::Bounds bounds = Levels().FindPlaneBounds(sceneId);
        LogMgr::LogWarningFormat("AITarget_JumpScene: sceneId {0}, jumpRange {1}, bound size {2}", sceneId,
                                 jumpRange, bounds.extents.x * 2);
        // The extent is half the width, so a plane 30 wide can be entered from up to 15 around its
        // centre.
        jumpRange = bounds.extents.x;
        place = bounds.center;
    }
    if (IsOwnerNear(place, jumpRange)) {
        game::CallFight("JumpToPlane", sceneId);
        return;
    }
    // The walk may take longer than the 5 s after which Update would start over, so the automatic
    // retry is off until the actor is there.
    autoJump = false;
    moveDest = place;
    Push<AITarget_MoveTo>(place, AbortType::None, 0);
}

AITarget::Status AITarget_JumpScene::Update() {
    ActivateIfInactive();
    if (!isActive()) return status;
    if (!targets.empty()) {
        status = UpdateTargets();
        // The walk is cut short as soon as the jump is possible. Its goal must be removed before
        // the new activation, which then finds the actor in range and jumps.
        const bool isAtPlane = moveDest != nowhere && IsOwnerNear(moveDest, jumpRange);
        if (isAtPlane) {
            moveDest = nowhere;
            RemoveAllTargets();
        }
        if (isAtPlane || isComplete()) ActivateAnew();
    }
    waitTime += Time::Delta();
    // While the player is asked, he may take his time.
    const bool isVain = autoJump && !(owner && owner->IsActiveMoving());
    // Grows only while a jump is awaited and the actor stands still. With a new try about every 5
    // s, roughly twelve fit into longestStand.
    standingTime_ = isVain ? standingTime_ + Time::Delta() : 0;
    const int scene = Levels().CurSceneTempId;
    // Tested first, so that an arrival counts even when the time has just run out.
    if (scene == sceneId) {
        status = Status::completed;
    } else if (standingTime_ > longestStand) {
        LogMgr::LogErrorFormat("{0}: nobody takes him from level {1} to {2}", Name(), scene, sceneId);
        Fail();
    } else if (autoJump && scene != sceneIdWhenActivate) {
        LogMgr::LogAlertFormat("自动跳地图{0}到{1}:再次跳转", sceneIdWhenActivate, sceneId);
        ActivateAnew();
    } else if (autoJump && waitTime > 5) {
        LogMgr::LogAlert("自动跳地图失败，5s时间，再次尝试");
        ActivateAnew();
    }
    return status;
}
