/*
 * Drives a move of the client's own through the navigation agent. SetDest and SetDragVec only note
 * an order and mark it dirty; the next IsFinishedOnUpdate applies it and then either pushes the
 * agent along the drag or lets it follow its path. A zero vector means no order, in `dest` as in
 * `dragVec`. OnStart takes and enables the agent, OnFinished switches it off and lets go of it.
 * The scripts called on the way may end the move within a frame, so `na` and `proxy` are tested
 * again after them.
 */
#include "entity/commands/move_active_command.h"

#include "camera/input/input_manager.h"
#include "combat/quests/quest_manager.h"
#include "core/log.h"
#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation_agent.h"
#include "entity/components/attribute_com.h"
#include "entity/components/server_cache_com.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/path_manager.h"

namespace {

constexpr float mountDistance = 24;  // farther ways are ridden

// Drops the height before scaling to length 1: (3,7,4) becomes (0.6,0,0.8).
engine::Vec3 AlongGround(engine::Vec3 vector) {
    return engine::Normalized(engine::Vec3(vector.x, 0, vector.z));
}

void Trace(std::string_view format, const Entity& entity, const EntityProxy* proxy) {
    if (!proxy || !proxy->debugCommand) return;
    LogMgr::LogAlertFormat(format, entity.UID, proxy->GetTransform()->Position(), engine::Time::Now());
}

}  // namespace

void MoveActiveCommand::OnResetImp() {
    Command::OnResetImp();
    na = nullptr;
    dest = dragVec = dragNor = engine::zero3;
    timeLeftToUpdatePos = 0;
    dirty = pathDirty = true;
    cntStuckList.clear();
    earliestFramePos = 0;
    lastVeloc = engine::Vec2(0);
}

// An unchanged goal returns early, so repeating an order doesn't make the agent look for its path
// again. A zero goal leaves a running drag alone.
void MoveActiveCommand::SetDest(engine::Vec3 value) {
    if (dest == value) return;
    dest = value;
    dirty = true;
    if (value != engine::zero3) dragVec = engine::zero3;
}

void MoveActiveCommand::SetDragVec(engine::Vec3 value) {
    if (dragVec == value) return;
    dragVec = value;
    dirty = true;
    if (value != engine::zero3) dest = engine::zero3;
}

// The speed lives in the agent alone, so a call before OnStart has taken one changes nothing;
// OnStart calls this again once it has.
void MoveActiveCommand::RefreshAttribute(::Entity* entity) {
    const int speed = static_cast<Actor*>(entity)->AttrCom()->GetAttribute(AttributeType::RunSpeed);
    if (na) na->speed = Actor::SpeedServerToClient(speed);
}

void MoveActiveCommand::OnStart(::Entity* entity) {
    auto* actor = static_cast<Actor*>(entity);
    dirty = true;
    proxy = actor->Proxy();
    if (!proxy) {
        Discarded = true;
        return;
    }
    Trace("actor {0} move {1} start at {2}", *entity, proxy.Get());
    na = actor->Proxy()->NavAgent();
    if (na) {
        // FollowPath and ApplyOrder turn the body themselves; the agent would turn it as well.
        na->updateRotation = false;
        na->SetEnabled(true);
    }
    RefreshAttribute(entity);
    cntStuckList.clear();
    timeLeftToUpdatePos = 1;
    actor->SetUpdateMoveDirty();
    actor->CacheCom()->ClearCache();
}

bool MoveActiveCommand::IsFinishedOnUpdate(::Entity* entity) {
    auto* actor = static_cast<Actor*>(entity);
    const float delta = engine::Time::Delta();
    age += delta;
    timeLeftToUpdatePos -= delta;
    // The countdown starts anew at 1 instead of carrying the rest over. With frames of 0.4 s it
    // goes 0.6, 0.2, -0.2, so a report leaves every 1.2 s.
    if (timeLeftToUpdatePos < 0) {
        actor->UpdatePositionToServer(false);
        timeLeftToUpdatePos = 1;
    }
    if (!proxy) return true;
    if (!na) return false;  // a newer command or a stop ends it
    // The flag is cleared before the order is applied, so an order that a script gives during the
    // call stays marked for the next frame.
    if (std::exchange(dirty, false) && !ApplyOrder(*actor)) return true;
    if (dragVec != engine::zero3) {
        Drag(*actor, delta);
        return false;
    }
    if (na->IsStopped() || na->GetPathStatus() == engine::PathStatus::Invalid) return true;
    if (pathDirty && !ShowPath()) return true;
    if (HasArrived(delta)) return true;
    FollowPath(*actor);
    return false;
}

bool MoveActiveCommand::ApplyOrder(Actor& actor) {
    if (dest == engine::zero3) {
        engine::Transform* body = proxy->GetTransform();
        // This also serves the end of a drag: with both vectors zero the agent is stopped here,
        // and the IsStopped test in IsFinishedOnUpdate then ends the move.
        na->SetStopped(true);
        dragNor = AlongGround(dragVec);
        body->LookAt(body->Position() + dragNor);
        return true;
    }
    // An earlier drag leaves the agent stopped, and a stopped agent would end the move in this
    // same frame.
    na->SetStopped(false);
    na->SetDestination(dest);
    pathDirty = true;
    auto* player = dynamic_cast<MainRole*>(&actor);
    if (player && player->CheckMountCondition() && !proxy->CheckDistance(dest, mountDistance)) {
        game::CallFight("AutoRideMount");
    }
    return na && proxy;  // mounting may have stopped the move
}

// The agent stays stopped, so it follows no path of its own, and is shifted by hand: at speed 5
// and a frame of 0.02 s by 0.1.
void MoveActiveCommand::Drag(Actor& actor, float delta) {
    if (!na->IsActiveAndEnabled())
        LogMgr::LogErrorFormat("The navigation agent of actor {0} is off", actor.UID);
    na->SetStopped(true);
    engine::Vec3 step = dragNor * (delta * na->speed);
    const LevelManager* level = LevelManager::Instance();
    const engine::Vec3 place = proxy->GetTransform()->Position();
    if (level->IsInPlane() && !level->InsidePlaneBound(place + step)) {
        // Move takes an offset, so the corrected place is turned back into a step from where he
        // stands.
        step = level->PositionWithinBound(place, step) - place;
    }
    actor.OnRun(na->speed);
    na->Move(step);
    actor.UpdateMoveToServer(dragNor);
}

// While the new path isn't there yet this returns true and leaves `pathDirty` set, so the next
// frame tries again.
bool MoveActiveCommand::ShowPath() {
    const std::vector<engine::Vec3>& corners = na->Path().corners;
    // The way to an earlier goal may still be there. This one may lie a little above the ground.
    if (corners.empty() || engine::HorizontalDistance(corners.back(), dest) > 0.1f) return true;
    pathDirty = false;
    if (QuestManager::Instance()->CurTraceQuest()) PathManager::Instance()->SetCurrentPath(&na->Path());
    // The flag is used up here, so one click on the map reports one path to the scripts.
    if (std::exchange(InputManager::Instance()->isAreaMapClick, false)) {
        game::CallFight("RoleNavPoint", corners, static_cast<int>(corners.size()));
    }
    return na && proxy;
}

// He has arrived when this frame's travel covers the rest: at speed 5 and a frame of 0.02 s, from
// 0.1 away. A path still being worked out doesn't count as none.
bool MoveActiveCommand::HasArrived(float delta) const {
    if (!na->HasPath() && !na->IsPathPending()) return true;  // a way may end short of its goal
    const float left = glm::distance(proxy->GetTransform()->Position(), na->Destination());
    return left <= glm::length(na->Velocity()) * delta;
}

void MoveActiveCommand::FollowPath(Actor& actor) {
    const engine::Vec3 velocity = na->Velocity();
    cachedNavMoveDir = AlongGround(velocity);
    if (cachedNavMoveDir != engine::zero3) {
        engine::Transform* body = proxy->GetTransform();
        actor.OnRun(na->speed);
        body->LookAt(body->Position() + cachedNavMoveDir);
        actor.UpdateMoveToServer(cachedNavMoveDir);
    } else {
        actor.OnStop();
    }
    // Marking the order dirty hands the same goal to the agent again in the next frame.
    if (CheckStuck(velocity.x, velocity.z)) dirty = true;
}

// A velocity that keeps turning sharply means that the agent runs to and fro.
bool MoveActiveCommand::CheckStuck(float x, float z) {
    const engine::Vec2 velocity{x, z};
    const engine::Vec2 last = std::exchange(lastVeloc, velocity);
    // After a frame of standing still, or on the first one, there is no heading to compare with,
    // and nothing is recorded.
    if (last == engine::Vec2(0)) return false;
    const EnvVar& env = game::Env();
    const bool turned = glm::dot(velocity, last) < std::cos(env.UnusualAngle);
    // The list grows to one more than RecordFrameCnt and is then a ring: with 3 it holds 4 frames,
    // and the fifth overwrites entry 0. Each push resets the position, which matters because
    // OnStart empties the list only.
    if (cntStuckList.size() <= static_cast<size_t>(std::max(0, env.RecordFrameCnt))) {
        cntStuckList.push_back(turned);
        earliestFramePos = 0;
    } else {
        cntStuckList[earliestFramePos] = turned;
        earliestFramePos = (earliestFramePos + 1) % static_cast<int>(cntStuckList.size());
    }
    const auto count = std::count(cntStuckList.begin(), cntStuckList.end(), true);
    if (count < env.CheckUnusual) return false;
    LogMgr::LogAlert(engine::Format("检测到连续帧中出现{0} 帧寻路异常", count));
    return true;
}

void MoveActiveCommand::OnFinished(::Entity* entity, bool force) {
    OnFinished(entity, force, 0);
}

void MoveActiveCommand::OnFinished(::Entity* entity, bool, float delay) {
    auto* actor = static_cast<Actor*>(entity);
    Trace("actor {0} move {1} end at {2}", *entity, proxy.Get());
    actor->OnStop(delay);
    if (na && na->IsEnabled()) {
        na->SetStopped(true);
        na->SetEnabled(false);
    }
    // ApplyOrder and ShowPath learn from these two that a script has ended the move under them.
    na = nullptr;
    proxy = nullptr;
    actor->UpdatePositionToServer(true);
    // ShowPath handed over the address of the agent's path, which mustn't be kept once the move is
    // over.
    PathManager::Instance()->SetCurrentPath({});
}
