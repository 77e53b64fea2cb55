// An actor's moves: the player's orders, and what the server tells of others.

#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_move_commands.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "entity/commands/move_active_command.h"
#include "entity/commands/move_passive_command.h"
#include "entity/components/attribute_com.h"
#include "entity/components/command_com.h"
#include "entity/components/operation_com.h"
#include "entity/components/server_cache_com.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/trace.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

// Turns orders to walk and the server's messages about movement into commands for an actor. The
// player's orders pass CheckMoveCondition and then steer the active walk under way or start a new
// one. Walks to a point and stops told by the server are noted as the latest place, then acted on,
// or cached while the actor isn't shown or no map can convert the point. Knock-backs move nobody
// at once: they wait as a push, which a stop may amend, until a skill command takes it or
// AwaitBlow lets it go.
constexpr float longestBlow = 2;  // seconds from a push to the blow that it belongs to

// Zero while no map can tell.
engine::Vec3 WorldPoint(int x, int y) {
    // MoveToFromServer and StopMoveFromServer take zero3 as no answer and cache the order, rather
    // than send the actor to the origin.
    return LevelManager::Instance()->InterpreterFrom(x, y, true);
}

// A full turn is 8192 steps, counted from the x axis. From (0, 0) to (0, 10) is a quarter turn,
// 2048; to (0, -10) atan2 gives minus a quarter, which becomes three quarters, 6144. The
// subtraction is done in double, so coordinates far apart can't overflow int.
int Heading(int src_x, int src_y, int dest_x, int dest_y) {
    const double angle = std::atan2(double(dest_y) - src_y, double(dest_x) - src_x);
    return static_cast<int>((angle < 0 ? angle + 2 * engine::pi : angle) / (2 * engine::pi) * 8192);
}

std::string NameOfState(int move_state) {
    const std::string_view name = DescribeEnum(TarnGame::CHAR_MOVE_STATE()).NameOf(move_state);
    return name.empty() ? std::to_string(move_state) : std::string(name);
}

// The pointer comes by reference so that the slot itself changes. A push still held there goes
// back to the pool first: a slot holds one at most, and the newest wins.
void Replace(Actor::PassiveMoveData*& push, engine::Vec3 dest, float speed) {
    if (push) push->RecycleMe();
    push = SelfRecycleObjectPool<Actor::PassiveMoveData>::Instance()->SpawnObject();
    push->dest = dest;
    push->speed = speed;
}

// Whoever stands so far from where the server has him walks there; less isn't seen, and more is a jump.
bool IsFewSteps(const ActorProxy& proxy, engine::Vec3 dest) {
    const float way = engine::HorizontalDistance(proxy.GetTransform()->Position(), dest);
    return way > 0.3f && way < 3;
}

// Folds a stop into a push that still waits. The stop's place replaces the one the push had, and
// dirty tells PushSkillRequest and AwaitBlow that a final place and angle are known.
void MarkFinish(Actor::PassiveMoveData& push, engine::Vec3 dest, int angle) {
    push.dirty = true;
    push.dest = dest;
    push.finishAngle = angle;
}

}  // namespace

// The product is taken in 64 bits so that it can't overflow int, and the division is done in float
// so that fractions survive.
float Actor::SpeedServerToClient(int move_speed) {
    return static_cast<float>(int64_t(move_speed) * CONST_SERVER_FPS) / 100;
}

float Actor::SpeedClientToServer(int speed) {
    return static_cast<float>(int64_t(speed) * 100) / CONST_SERVER_FPS;
}

// --- The player's orders

bool Actor::CheckMoveCondition(bool isManual) {
    // Asking has side effects: it may cancel a cast and stop the auto AI, so call it only when a
    // move is really wanted.
    if (!game::IsPlaying() || isDead || isDeadByServer) return false;
    // A blocking command refuses the move. Any other attack gives way to it, and if it is a cast
    // the server is told before the command ends. This comes before the NoMove test, so the attack
    // is gone even if that test then refuses.
    if (IsAttacking()) {
        if (IsCommandBlocking()) return false;
        if (IsCasting()) SendSpellCancel();
        ForceStopCurrentCommand();
    }
    if (isManual) AIManagerX::Instance()->StopAutoAI();
    if (operaCom->CheckOperation(OperationType::NoMove)) {
        LogMgr::Log("无法移动：角色正在被卡住");
        return false;
    }
    // Only the main role has isTeleport to ask; for other actors the cast gives null and the move
    // is allowed.
    const auto* player = dynamic_cast<MainRole*>(this);
    return !player || player->isTeleport;
}

void Actor::MoveTo(engine::Vec3 dest, bool blocking, bool isManual) {
    // An attack that can be walked with ignores a destination. It is tested first, because
    // CheckMoveCondition would stop that very attack.
    if (commandCom->IsActiveMoveAttacking() || !CheckMoveCondition(isManual)) return;
    if (commandCom->IsActiveMoving()) {
        // The static_cast relies on IsActiveMoving being true only while the latest command is a
        // MoveActiveCommand. The walk is redirected in place, without a second command.
        auto* move = static_cast<MoveActiveCommand*>(commandCom->LatestCommand());
        move->SetDest(dest);
        move->Blocking = blocking;
    } else {
        auto* move = SelfRecycleObjectPool<MoveActiveCommand>::Instance()->SpawnObject();
        move->SetDest(LevelManager::Instance()->FindNearestWalkablePointInCurrentScene(dest));
        move->Blocking = blocking;
        commandCom->PushCommand(move);
    }
    InputManager::Instance()->isAreaMapClick = true;
}

void Actor::UpdateDragging(engine::Vec3 dragVec) {
    // Here the drag steers the skill that is playing. It must return before CheckMoveCondition,
    // which would end the skill.
    if (commandCom->IsActiveMoveAttacking()) {
        static_cast<SkillMoveActiveCommand*>(commandCom->LatestCommand())->SetDragVec(dragVec);
        return;
    }
    // A zero vector means no drag. It skips CheckMoveCondition, so letting go cancels no cast and
    // leaves the auto AI alone; it is passed to a walk under way but never starts one.
    const bool isZero = engine::SameVector(dragVec, engine::zero3);
    if (!isZero && !CheckMoveCondition(true)) return;
    if (!commandCom->IsActiveMoving()) {
        if (isZero) return;
        auto* move = SelfRecycleObjectPool<MoveActiveCommand>::Instance()->SpawnObject();
        move->SetDragVec(dragVec);
        commandCom->PushCommand(move);
        return;
    }
    auto* move = static_cast<MoveActiveCommand*>(commandCom->LatestCommand());
    move->SetDragVec(dragVec);
    // The walk may have been started by MoveTo as a blocking one; once it is dragged it no longer
    // is.
    move->Blocking = false;
}

// --- What the server tells

void Actor::MoveToFromServer(int src_x, int src_y, int dest_x, int dest_y, int move_speed) {
    Trace(proxy.Get(),
          "{0} move to from server: {1} {2} -------> {3} {4} | direction: {5} | speed: {6}, time: {7}", UID,
          src_x, src_y, dest_x, dest_y, Heading(src_x, src_y, dest_x, dest_y), move_speed,
          engine::Time::Now());
    // An order without any way to go or with a speed below 1 is dropped whole: neither the latest
    // place nor the cache changes.
    if ((src_x == dest_x && src_y == dest_y) || move_speed < 1) return;
    // Noted before the tests below, so the latest place is right even when the order is only
    // cached. AwaitBlow compares a held stop with it.
    cacheCom->NoteLatestPlace(ServerUnit{dest_x, dest_y});
    // The dead don't walk. The end of the way is kept as a stop, facing along the way he would
    // have gone.
    if (isDead) return cacheCom->CacheStop(dest_x, dest_y, Heading(src_x, src_y, dest_x, dest_y));
    const bool isShown = proxy && proxy->Showed();
    const engine::Vec3 dest = isShown ? WorldPoint(dest_x, dest_y) : engine::zero3;
    if (dest == engine::zero3) {
        cacheCom->CacheMove(src_x, src_y, dest_x, dest_y, move_speed, -1);
        return;
    }
    // From here on the order is carried out, so whatever older order is still cached must not be
    // replayed after it.
    cacheCom->ClearCache();
    const ServerMove move{WorldPoint(src_x, src_y),
                          dest,
                          SpeedServerToClient(move_speed),
                          {src_x, src_y, dest_x, dest_y, move_speed, -1}};
    // The command under way gets the first chance to take the move; a new walk is pushed only if
    // it declines.
    if (commandCom->GoTo(move)) return;
    auto* walk = SelfRecycleObjectPool<MovePassiveCommand>::Instance()->SpawnObject();
    walk->GoTo(move);
    commandCom->PushCommand(walk);
}

void Actor::MoveForwardFromServer(int direction, int move_speed) {
    Trace(proxy.Get(), "{0} move forward from server: direction {1} | speed: {2}, time: {3}", UID, direction,
          move_speed, engine::Time::Now());
    if (move_speed < 1) {
        LogMgr::LogErrorFormat("actor {0} straightline move speed is 0", UID);
        return;
    }
    // A straight walk has no known end, so the place told earlier no longer holds and AwaitBlow
    // can't match a held stop against it.
    cacheCom->NoteLatestPlace({});
    // A passive walk under way is changed in place and keeps its start. A new one starts from
    // where the actor stands and is pushed only after direction and speed are set.
    auto* move = dynamic_cast<MovePassiveCommand*>(commandCom->LatestCommand());
    const bool isNew = !move;
    if (isNew) {
        move = SelfRecycleObjectPool<MovePassiveCommand>::Instance()->SpawnObject();
        if (proxy) move->SetSrc(proxy->GetTransform()->Position());
    }
    // A reused walk may still have the end of an earlier order; this one has only a direction.
    move->SetDestination(engine::zero3);
    move->SetDirection(direction);
    move->speed = SpeedServerToClient(move_speed);
    if (isNew) commandCom->PushCommand(move);
}

void Actor::StopMoveFromServer(bool is_force, int dest_x, int dest_y, int face_direction) {
    Trace(proxy.Get(), "{0} stop move from server: {1} {2}, time: {3}, isforce: {4}, face_direction: {5}",
          UID, dest_x, dest_y, engine::Time::Now(), is_force, face_direction);
    cacheCom->NoteLatestPlace(ServerUnit{dest_x, dest_y});
    const engine::Vec3 dest = proxy && proxy->Showed() ? WorldPoint(dest_x, dest_y) : engine::zero3;
    if (dest == engine::zero3) {
        cacheCom->CacheStop(dest_x, dest_y, face_direction);
        return;
    }
    Trace(proxy.Get(), "StopMoveFromServer: server coord: {0}, {1}   --->  client pos: {2}", dest_x, dest_y,
          dest);
    cacheCom->ClearCache();
    is_force ? ForceStopMove(dest, face_direction) : StopMove(dest, face_direction);
}

void Actor::StiffFromServer(uint32_t series_id, uint32_t remain_frame) {
    // Nothing is played yet. CheckHitIfWillPlay asks the cache later whether the blow of this
    // series must play.
    cacheCom->CacheStiff(series_id, remain_frame);
}

void Actor::PassiveMoveFromServer(int move_state, int move_speed, int src_x, int src_y, int dest_x,
                                  int dest_y, int face_direction) {
    Trace(proxy.Get(),
          "actor {0}: passive move from server, move_state {1}, move_speed {2}, src({3}, {4}), dest({5}, "
          "{6}), face_direction {7}",
          UID, move_state, move_speed, src_x, src_y, dest_x, dest_y, face_direction);
    cacheCom->NoteLatestPlace(ServerUnit{dest_x, dest_y});
    const engine::Vec3 dest = WorldPoint(dest_x, dest_y);
    const float speed = SpeedServerToClient(move_speed);
    // Both knock-backs are only stored, to be joined with the blow that follows, while a dash goes
    // straight to the skill that is playing. Other states are logged and change nothing but the
    // latest place.
    switch (static_cast<TarnGame::CHAR_MOVE_STATE>(move_state)) {
        case TarnGame::CHAR_MOVE_STATE::cmsDieKnockBack:
            return OnDieKnockBack(dest, speed);
        case TarnGame::CHAR_MOVE_STATE::cmsKnockBack:
            return OnKnockBack(dest, speed);
        case TarnGame::CHAR_MOVE_STATE::cmsDash:
            return OnDashMoveWithFaceDir(dest, speed, face_direction);
        default:
            LogMgr::LogWarningFormat("passive move {0} not implement", NameOfState(move_state));
    }
}

void Actor::OnDashMove(engine::Vec3 dest, float speed) {
    // A dash belongs to a skill under way. If that has already ended, the dash is dropped with an
    // alert.
    if (SkillCommand* skill = commandCom->LatestSkill()) {
        skill->UpdateDashInfo(dest, speed);
    } else {
        LogMgr::LogAlert("OnDashMove failed: skill command has already been completed");
    }
}

void Actor::OnDashMoveWithFaceDir(engine::Vec3 dest, float speed, int faceDir) {
    if (SkillCommand* skill = commandCom->LatestSkill()) {
        skill->UpdateDashInfoWithFaceDir(dest, speed, faceDir);
    } else {
        LogMgr::LogAlert("OnDashMoveWithFaceDir failed: skill command has already been completed");
    }
}

void Actor::OnKnockBack(engine::Vec3 dest, float speed) {
    Trace(proxy.Get(), "actor {0} on knock back: {1}  {2}, time {3}", UID, dest, speed, engine::Time::Now());
    // PushSkillRequest hands this push to the next skill command it makes.
    Replace(lastPassiveMoveData, dest, speed);
}

void Actor::OnDieKnockBack(engine::Vec3 dest, float speed) {
    Trace(proxy.Get(), "actor {0} on die knock back: {1}  {2}, time {3}", UID, dest, speed,
          engine::Time::Now());
    // Kept apart from the ordinary push: the next hit turns it into a die command instead of a
    // hit, and AwaitBlow doesn't age it. OnDie and OnRelive discard it.
    Replace(diePassiveMoveData, dest, speed);
}

// A runner feels no light blow, and who strikes may be out of sight. Then the push must not hold back what the server
// tells from then on, nor go with some other blow.
void Actor::AwaitBlow(float seconds) {
    // The age grows only while a push is held. With calls 0.5 s apart the first three return, and
    // the fourth reaches 2 and goes on.
    if (!lastPassiveMoveData || (lastPassiveMoveData->age += seconds) < longestBlow) return;
    // The slot must be empty before ForceStopMove runs, which would otherwise just mark this push
    // again and move nobody.
    PassiveMoveData* push = std::exchange(lastPassiveMoveData, nullptr);
    const std::optional<ServerUnit> told = cacheCom->LatestPlace();
    // The held stop counts only if the last place told still converts to the same point. If the
    // server has sent him elsewhere since, it is stale and must not pull him back.
    const bool isLatest = push->dirty && told && WorldPoint(told->coordX, told->coordY) == push->dest;
    if (isLatest) ForceStopMove(push->dest, push->finishAngle);
    push->RecycleMe();
}

void Actor::ForceStopMove(engine::Vec3 dest, int angle) {
    // While a push waits, the stop is stored in it, so that he doesn't jump to the end before the
    // blow is seen.
    if (lastPassiveMoveData) return MarkFinish(*lastPassiveMoveData, dest, angle);
    if (!IsAttacking()) return TeleportTo(dest, angle);
    if (proxy && proxy->runningMovePassiveCommand) {  // the cast that waits behind his walk begins there
        ForceStopCurrentCommand();
        proxy->UpdatePosition(dest, 0, false);
    }
    // The attack plays on and gets the place and angle to finish with.
    commandCom->SetFinishPos(dest, angle);
}

void Actor::StopMove(engine::Vec3 dest, int angle) {
    if (lastPassiveMoveData) {
        MarkFinish(*lastPassiveMoveData, dest, angle);
    } else {
        commandCom->SetFinishPos(dest, angle);
    }
    // A busy actor is left to his command, which has the finish place by now. Only an idle one is
    // put right here.
    if (!IsIdle() || !proxy) return;
    // With 1.5 between him and the place he walks; with 0.2 or 5 he is placed there at once, as is
    // anyone dead or without run speed.
    if (const int speed = AttrCom()->GetAttribute(AttributeType::RunSpeed);
        speed > 0 && !isDead && !isDeadByServer && IsFewSteps(*proxy, dest)) {
        auto* walk = SelfRecycleObjectPool<MovePassiveCommand>::Instance()->SpawnObject();
        walk->speed = SpeedServerToClient(speed);
        walk->SetSrc(proxy->GetTransform()->Position());
        walk->SetFinishPos(dest, angle);
        return commandCom->PushCommand(walk);
    }
    proxy->UpdatePosition(dest, 0, false);
    proxy->SetFaceDirection(angle);
}

void Actor::TeleportTo(engine::Vec3 dest, int angle) {
    JumpTo(dest, angle);
}

void Actor::JumpTo(engine::Vec3 dest, int angle) {
    // Commands end before the position is set, so none of them can move him away from it.
    ForceStopAllCommands();
    // It would push him back there, maybe from another level.
    if (PassiveMoveData* push = std::exchange(lastPassiveMoveData, nullptr)) push->RecycleMe();
    if (proxy) {
        proxy->UpdatePosition(dest, 0, false);
        // A negative angle means that he keeps the way he faces.
        if (angle >= 0) proxy->SetFaceDirection(angle);
    }
    ResetTreasurePosition();
}

void Actor::OperateDoodad(uint32_t doodadId, const STimelineTrack* react) {
    if (react) SkillManager::Instance()->OnActionFromLocal(UID, 0, doodadId, react, 0);
}
