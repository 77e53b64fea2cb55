/*
 * Replays a move that the server has told. The setters store the order and mark it dirty; the next
 * IsFinishedOnUpdate turns the body once for it, and each update takes a step of speed times pace.
 * JoinIn settles the gap between the body and the server's starting point, a wide one by a jump
 * and a small one by a faster or slower pace. With a zero `dest` he runs straight ahead until he
 * is told more or the wait runs out.
 */
#include "entity/commands/move_passive_command.h"

#include "core/log.h"
#include "engine/base/format.h"
#include "engine/base/time.h"
#include "entity/commands/walk.h"
#include "entity/components/server_cache_com.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"

namespace {

constexpr float farFromStart = 3;                // metres
constexpr float slowest = 0.7f, fastest = 1.3f;  // of his speed
constexpr float longestRunAhead = 10;            // seconds
constexpr float overshoot = 0.15f;               // seconds until others hear that he has stopped

}  // namespace

void MovePassiveCommand::OnResetImp() {
    Command::OnResetImp();
    speed = shownSpeed = 0;
    dirty = isEnding = false;
    direction = -1;
    dest = src = engine::zero3;
    pace = 1;
    moveData.reset();
}

void MovePassiveCommand::OnDeconstruct() {
    turn.Kill();  // it would turn whoever has the body next
}

// Resetting the age restarts the ten seconds that he may run without a goal.
void MovePassiveCommand::SetDirection(int value) {
    direction = value;
    dirty = true;
    age = 0;
}

// Clears the heading that an earlier SetFinishPos left, or OnFinished would turn him to it at the
// end of this new way.
void MovePassiveCommand::SetDestination(engine::Vec3 value) {
    dest = value;
    direction = -1;
    isEnding = false;
    dirty = true;
}

// The angle is kept until OnFinished, which turns him to it on arrival; below 0 he stays as he
// came.
void MovePassiveCommand::SetFinishPos(engine::Vec3 pos, int angle) {
    direction = angle;
    dest = pos;
    isEnding = dirty = true;
}

bool MovePassiveCommand::GoTo(const ServerMove& move) {
    SetDestination(move.dest);
    speed = move.speed;
    // Goal and speed must be set by now: for a running move SetSrc calls JoinIn, which needs both.
    SetSrc(move.src);
    const MoveData& told = move.told;
    UpdateMoveData(told.src_x, told.src_y, told.dest_x, told.dest_y, told.move_speed, told.move_direction);
    return true;
}

void MovePassiveCommand::SetSrc(engine::Vec3 value) {
    src = value;
    // An age above 0 means that the move is under way; otherwise OnStart does the joining. He may
    // be off by a second's way, but at least by 3: at speed 5 that is 5, at speed 2 it is 3.
    if (age > 0 && proxy) JoinIn(std::max(speed, farFromStart));
    age = 0;
}

void MovePassiveCommand::JoinIn(float farthest) {
    const engine::Vec3 place = proxy->GetTransform()->Position();
    const float distance = glm::distance(place, src);
    if (proxy->debugCommand && distance > 1) {
        LogMgr::LogAlertFormat("actor {0}, src error: client {1}  server {2}", proxy->roleUid, place, src);
    }
    pace = 1;
    if (distance > farthest) {
        if (proxy->debugCommand) {
            LogMgr::LogWarningFormat("actor {0} : move passive command force update pos {1} ----> {2}",
                                     proxy->roleUid, place, src);
        }
        proxy->ApplyPosition(src);
    } else if (const float way = engine::HorizontalDistance(src, dest); dest != engine::zero3 && way > 0) {
        // The way he has left, against the way the server counts from `src`. With 12 to go where
        // the server has 10 he moves at 1.2 times his speed; with 20 to go the limit holds him at
        // 1.3.
        pace = std::clamp(engine::HorizontalDistance(place, dest) / way, slowest, fastest);
    }
}

void MovePassiveCommand::UpdateMoveData(int src_x, int src_y, int dest_x, int dest_y, int move_speed,
                                        int move_direction) {
    const float now = engine::Time::Real();
    if (moveData && proxy && proxy->debugCommand) {
        // Subtracting as double keeps coordinates that lie far apart from overflowing an int.
        const auto server =
            static_cast<int>(std::hypot(double(src_x) - moveData->src_x, double(src_y) - moveData->src_y));
        const auto client = static_cast<int>((now - moveData->time) * moveData->move_speed * 16 * 0.25f);
        if (client != server) {
            LogMgr::LogAlertFormat("actor {0}: move error, client move {1}, server move {2}", proxy->roleUid,
                                   client, server);
        }
    }
    // The time stored with the move lets OnStart work out how far he should have come.
    moveData = {src_x, src_y, dest_x, dest_y, move_speed, move_direction, now};
}

void MovePassiveCommand::OnStart(::Entity* entity) {
    auto* actor = static_cast<Actor*>(entity);
    proxy = actor->Proxy();
    if (!proxy) {
        Discarded = true;
        return;
    }
    if (proxy->debugCommand) {
        LogMgr::LogAlertFormat("actor {0} move {1} start at {2}", entity->UID,
                               proxy->GetTransform()->Position(), engine::Time::Now());
    }
    actor->CacheCom()->ClearCache();
    // At speed 4, half a second after the message, `src` moves 2 towards the goal, so JoinIn
    // compares him with where he should be now.
    if (moveData) src = AheadBy(speed * (engine::Time::Real() - moveData->time));
    JoinIn(farFromStart);
}

// The level may have been loading since the server told, or he had a blow to end.
engine::Vec3 MovePassiveCommand::AheadBy(float metres) const {
    const float way = engine::HorizontalDistance(src, dest);
    // Without a goal, or with no way to it, `src` stays as it is, which also avoids dividing by
    // zero. The clamp keeps him from passing the goal: 4 of 10 gives 0.4 of the way, 15 of 10 the
    // goal itself.
    return way > 0 && dest != engine::zero3 ? glm::mix(src, dest, std::clamp(metres / way, 0.0f, 1.0f)) : src;
}

bool MovePassiveCommand::IsFinishedOnUpdate(::Entity* entity) {
    if (!proxy) return true;
    // OnRun is called only when the speed has changed, including the first time after a reset,
    // when the shown speed is 0.
    if (std::exchange(shownSpeed, speed) != speed) static_cast<Actor*>(entity)->OnRun(speed);
    const float delta = engine::Time::Delta();
    age += delta;
    UpdateDirection();
    const float step = speed * pace * delta;
    if (dest != engine::zero3) return entity::WalkTowards(*proxy, dest, step);
    const engine::Transform* body = proxy->GetTransform();
    proxy->UpdatePosition(body->Position() + body->Forward() * step, step, false);
    if (age < longestRunAhead) return false;
    engine::LogWarning("{0} stops: the server has told nothing of him for {1} s", entity->UID,
                       longestRunAhead);
    return true;
}

void MovePassiveCommand::UpdateDirection() {
    if (!std::exchange(dirty, false)) return;
    // A turn still running from the last order would go on writing its own rotation over the new
    // one.
    turn.Kill();
    if (dest == engine::zero3) return proxy->SetFaceDirection(direction);
    engine::Transform* body = proxy->GetTransform();
    // The few steps back to where he stopped he takes as he is, or he would turn round and back again.
    if (isEnding && engine::HorizontalDistance(body->Position(), dest) < speed * overshoot) return;
    const engine::Quat before = body->Rotation();
    body->LookAt({dest.x, body->Position().y, dest.z});
    if (!proxy->NeedTweenRotate()) return;
    const engine::Quat after = body->Rotation();
    // LookAt served only to work out the wanted rotation; it is undone so that the turn can start
    // from the old one.
    body->SetRotation(before);
    turn = engine::Tween::Values(body, before, after, lerpSpeed,
                                 [body](const engine::Quat& turned) { body->SetRotation(turned); });
}

void MovePassiveCommand::OnFinished(::Entity* entity, bool) {
    if (proxy && proxy->debugCommand) {
        LogMgr::LogAlertFormat("actor {0} move {1} end at {2}", entity->UID,
                               proxy->GetTransform()->Position(), engine::Time::Now());
    }
    static_cast<Actor*>(entity)->OnStop();
    if (proxy && direction >= 0) proxy->SetFaceDirection(direction);
}
