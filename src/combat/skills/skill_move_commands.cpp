/*
 * Moves a body while its spell runs. The active command steers by a drag vector, set from outside
 * or by Aim under automatic play, moves through the navigation agent and reports to the server.
 * The passive one follows destinations, speeds and directions from the server and steps the proxy
 * itself. Both do their work in IsFinishedOnUpdate, where setters called between updates take
 * effect through a dirty flag. The active command ends with its timeline, the passive one only
 * when timeline and way are both done.
 */
#include "combat/skills/skill_move_commands.h"

#include "combat/ai/ai_manager_x.h"
#include "combat/skills/skill_monitor.h"
#include "combat/timeline/skill_timeline_request.h"
#include "core/log.h"
#include "data/tables/spell.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation_agent.h"
#include "entity/components/attribute_com.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/records/move_data.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Vec3;

// --- The player's own

void SkillMoveActiveCommand::OnResetImp() {
    SkillCommand::OnResetImp();
    na = nullptr;
    dragVec = dragNor = engine::zero3;
    dragDirty = true;
    timeLeftToUpdatePos = timeLeftToDrag = 0;
}

void SkillMoveActiveCommand::SetDragVec(Vec3 value) {
    // An equal vector leaves dragDirty alone, so Move does not turn the body or report a stop
    // again for the same input.
    if (value == dragVec) return;
    dragVec = value;
    dragDirty = true;
}

void SkillMoveActiveCommand::OnStart(::Entity* entity) {
    SkillCommand::OnStart(entity);
    auto* actor = static_cast<Actor*>(entity);
    // The base start may already have discarded the command; then the agent is not touched and na
    // stays as it was.
    if (Discarded) return;
    dragDirty = true;
    na = actor->Proxy()->NavAgent();
    if (na) {
        // Move turns the body itself with LookAt, so the agent must not turn it as well.
        na->updateRotation = false;
        na->SetEnabled(true);
    }
    RefreshAttribute(entity);
    timeLeftToUpdatePos = 1;
    actor->SetUpdateMoveDirty();
}

// The attribute is in the server's units and is converted for the agent. Without an agent there is
// no speed to set.
void SkillMoveActiveCommand::RefreshAttribute(::Entity* entity) {
    const auto* actor = static_cast<const Actor*>(entity);
    if (na) na->speed = Actor::SpeedServerToClient(actor->AttrCom()->GetAttribute(AttributeType::RunSpeed));
}

bool SkillMoveActiveCommand::IsFinishedOnUpdate(::Entity* entity) {
    // A discard is obeyed at once only while the command does not block; a blocking one runs on
    // until its data or a lost proxy ends it.
    if (!IsBlocking() && NeedDiscard) return true;
    auto* actor = static_cast<Actor*>(entity);
    const float seconds = engine::Time::Delta();
    IncreaseAge(seconds);
    timeLeftToUpdatePos -= seconds;
    // The position is reported about once a second, apart from the reports Move makes.
    if (timeLeftToUpdatePos < 0) {
        actor->UpdatePositionToServer(false);
        timeLeftToUpdatePos = 1;
    }
    // Whatever hears of a report may end this command, which then has no body any more.
    if (proxy) Aim(actor, seconds);
    // Asked again because Aim can send a spell cancel, and once more below because Move reports to
    // the server. OnFinished clears proxy, which is how an ended command is known here.
    if (proxy) Move(actor, seconds);
    if (!proxy) return true;
    return data->IsFinishedOnUpdate(Age(), seconds);
}

// Automatic play keeps the spell on somebody.
void SkillMoveActiveCommand::Aim(Actor* actor, float deltaTime) {
    if (actor != game::Controlled() || !AIManagerX::Instance()->IsRunning()) return;
    timeLeftToDrag -= deltaTime;
    if (timeLeftToDrag >= 0) return;
    // The aim is renewed every half second. After a reset the timer is 0, so the first update aims
    // without delay.
    timeLeftToDrag = 0.5f;
    EntityManager& entities = *EntityManager::Instance();
    const SkillMonitor* monitor = SkillMonitor::Instance();
    // The locked target comes first, then an enemy role within maxInteractRange, then an enemy
    // NPC.
    Entity* target = monitor->LockedTarget();
    if (!target) target = entities.FindEnemyRoleNearBy(monitor->maxInteractRange);
    if (!target) target = entities.FindEnemyNpcNearby(0, 0, false);
    const EntityProxy* there = target ? target->EntityProxy() : nullptr;
    if (!there) {
        if (actor->IsCasting()) actor->SendSpellCancel();
        return;
    }
    const float reach = monitor->SkillEle() ? monitor->SkillEle()->maxDistance : 0;
    // Here the radius is scaled too: reach 10 and radius 0.5 give 8.4, a little less than the 8.5
    // of SkillMonitor::IsInReach. Near enough means a zero vector, which makes Move stand still.
    const bool isNear = proxy->CheckDistance(there, (reach + there->radius) * 0.8f);
    SetDragVec(isNear ? engine::zero3
                      : there->GetTransform()->Position() - proxy->GetTransform()->Position());
}

void SkillMoveActiveCommand::Move(Actor* actor, float deltaTime) {
    const Vec3 from = proxy->GetTransform()->Position();
    if (std::exchange(dragDirty, false)) {
        // A stop is reported right away and not left to the timer. The report can end the command,
        // hence the check that follows.
        if (dragVec == engine::zero3) actor->UpdatePositionToServer(true);
        if (!proxy) return;
        // Height is dropped, so the body turns and moves on the level only.
        dragNor = engine::Normalized(Vec3(dragVec.x, 0, dragVec.z));
        proxy->GetTransform()->LookAt(from + dragNor);
    }
    // Without an agent the body still turns, but does not move.
    if (dragVec == engine::zero3 || !na) return;
    // The length is speed times frame time: 5 units a second over 0.02 seconds make 0.1. If that
    // would leave the level's bounds, the offset is worked out anew from a point within them.
    Vec3 offset = dragNor * (deltaTime * na->speed);
    const LevelManager* level = LevelManager::Instance();
    if (!level->InsidePlaneBound(from + offset)) offset = level->PositionWithinBound(from, offset) - from;
    na->Move(offset);
    actor->UpdateMoveToServer(dragNor);
}

void SkillMoveActiveCommand::OnFinished(::Entity* entity, bool) {
    SkillCommand::OnFinished(entity, false);
    if (na && na->IsEnabled()) {
        // The agent is stopped while still enabled, and only then switched off.
        na->SetStopped(true);
        na->SetEnabled(false);
    }
    na = nullptr;
    // Tells IsFinishedOnUpdate, which may be further up the call stack, that the command is over.
    // The last report below goes through the actor and does not need it.
    proxy = nullptr;
    static_cast<Actor*>(entity)->UpdatePositionToServer(true);
}

// --- Everybody else's

void SkillMovePassiveCommand::OnResetImp() {
    SkillCommand::OnResetImp();
    speed = 0;
    moveDirty = true;
    dest = src = engine::zero3;
    direction = 0;
    hasDirection = false;
}

void SkillMovePassiveCommand::SetDestination(Vec3 value) {
    dest = value;
    // A new destination opens the way again, so a command that had already arrived does not end
    // before reaching it.
    dashFinished = false;
    moveDirty = true;
}

void SkillMovePassiveCommand::SetDirection(int value) {
    direction = value;
    hasDirection = moveDirty = true;
}

bool SkillMovePassiveCommand::GoTo(const ServerMove& move) {
    SetDestination(move.dest);
    // Must be set before SetSrc, which measures the allowed gap by it. At speed 5, a body 6 away
    // from src is put there at once, while one 4 away just walks on.
    speed = move.speed;
    SetSrc(move.src);
    return true;
}

void SkillMovePassiveCommand::SetFinishPos(Vec3 pos, int angle) {
    SetDestination(pos);
    SetDirection(angle);
}

void SkillMovePassiveCommand::SetSrc(Vec3 value) {
    src = value;
    // More than a second's way off: it has lost touch.
    if (Age() > 0 && proxy && engine::Distance(proxy->GetTransform()->Position(), src) > speed) {
        if (proxy->debugCommand) {
            LogMgr::LogWarningFormat("actor {0} : move passive command force update pos {1} ----> {2}",
                                     proxy->roleUid, proxy->GetTransform()->Position(), src);
        }
        proxy->ApplyPosition(src);
    }
    // The data is asked with the age since the last src, not since the start. It also means that a
    // second src before the next update cannot move the body, as Age() is 0 then.
    age = 0;
}

void SkillMovePassiveCommand::OnStart(::Entity* entity) {
    SkillCommand::OnStart(entity);
    if (Discarded) return;
    if (proxy->debugCommand) {
        LogMgr::LogAlertFormat("actor {0} skill move {1} start at {2}", entity->UID,
                               data->SkillContex()->SeriesId(), engine::Time::Now());
    }
    proxy->ApplyPosition(src);
}

bool SkillMovePassiveCommand::IsFinishedOnUpdate(::Entity*) {
    // Both halves must be done: the timeline and the way. Whichever ends first, updates go on for
    // the other.
    if (castFinished && dashFinished) return true;
    const float seconds = engine::Time::Delta();
    IncreaseAge(seconds);
    Move(seconds);
    if (castFinished || !data->IsFinishedOnUpdate(Age(), seconds)) return false;
    castFinished = true;
    // A timeline that never lets it move leaves the rest of the way for afterwards.
    if (!dashFinished && !data->dashEnable) data->DoDash();
    return false;
}

void SkillMovePassiveCommand::Move(float deltaTime) {
    // A zero dest stands for no destination, here and below.
    if (dest == engine::zero3 && IsDashValid()) {  // without a way of its own it goes where the server wants
        dest = dashPos;
        speed = dashSpeed;
    }
    engine::Transform* transform = proxy->GetTransform();
    const Vec3 from = transform->Position();
    // The body turns once for each change. A destination wins over a direction, which then waits
    // until OnFinished.
    if (std::exchange(moveDirty, false)) {
        if (dest != engine::zero3) {
            transform->LookAt({dest.x, from.y, dest.z});
        } else if (hasDirection) {
            proxy->SetFaceDirection(direction);
        }
    }
    // Until the data enables the dash the body may turn but not step.
    if (!data->dashEnable) return;
    const float step = speed * deltaTime;
    // With neither destination nor dash it goes straight ahead, and dashFinished is not set on
    // this path.
    if (dest == engine::zero3) {
        proxy->UpdatePosition(from + transform->Forward() * step, step, false);
        return;
    }
    const Vec3 way(dest.x - from.x, 0, dest.z - from.z);
    // Compares squares to spare a root. At speed 5 and 0.02 seconds the step is 0.1: with 0.3 to
    // go, 0.09 is more than 0.01 and it takes a step; with 0.1 or less it is put right on dest. A
    // speed of zero or less goes there at once.
    if (speed > 0 && engine::IsFinite(way) && glm::dot(way, way) > step * step) {
        proxy->UpdatePosition(from + engine::Normalized(way) * step, step, false);
        return;
    }
    // A dest that is not finite is not applied, but the dash still counts as finished, so the
    // command can end.
    if (engine::IsFinite(dest)) proxy->UpdatePosition(dest, step, false);
    dashFinished = true;
}

void SkillMovePassiveCommand::OnFinished(::Entity* entity, bool) {
    SkillCommand::OnFinished(entity, false);
    if (!proxy) return;
    if (proxy->debugCommand) {
        LogMgr::LogAlertFormat("actor {0} skill move {1} end at {2}", entity->UID,
                               data->SkillContex()->SeriesId(), engine::Time::Now());
    }
    // Sets the direction the server told last, even if walking to a destination had turned the
    // body elsewhere.
    if (hasDirection) proxy->SetFaceDirection(direction);
}
