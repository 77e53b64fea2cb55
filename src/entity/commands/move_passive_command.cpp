#include "entity/commands/move_passive_command.h"

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/tween/tween.h"
#include "engine/ui/animate.h"
#include "entity/commands/walk.h"
#include "entity/components/server_cache_com.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"

void MovePassiveCommand::OnResetImp() {
    Command::OnResetImp();
    speed = 0;
    dirty = false;
    direction = 0;
    dest = src = engine::zero3;
    moveData.reset();
}

void MovePassiveCommand::SetDirection(int value) {
    direction = value;
    dirty = true;
}

void MovePassiveCommand::SetDestination(engine::Vec3 value) {
    dest = value;
    dirty = true;
}

void MovePassiveCommand::SetFinishPos(engine::Vec3 pos, int angle) {
    direction = angle;
    dest = pos;
    dirty = true;
}

void MovePassiveCommand::SetSrc(engine::Vec3 value) {
    src = value;
    if (age > 0 && proxy) {
        const engine::Vec3 place = proxy->GetTransform()->Position();
        const uint32_t uid = proxy->roleUid;
        const float distance = glm::distance(place, value);
        if (proxy->debugCommand && distance > 1) {
            LogMgr::LogAlertFormat("actor {0}, src error: client {1}  server {2}", uid, place, value);
        }
        if (distance > speed) {
            if (proxy->debugCommand) {
                LogMgr::LogWarningFormat("actor {0} : move passive command force update pos {1} ----> {2}",
                                         uid, place, value);
            }
            proxy->ApplyPosition(value);
        }
    }
    age = 0;
}

void MovePassiveCommand::UpdateMoveData(int src_x, int src_y, int dest_x, int dest_y, int move_speed,
                                        int move_direction) {
    const float now = engine::Time::Real();
    if (moveData && proxy && proxy->debugCommand) {
        const auto server =
            static_cast<int>(std::hypot(double(src_x) - moveData->src_x, double(src_y) - moveData->src_y));
        const auto client = static_cast<int>((now - moveData->time) * moveData->move_speed * 16 * 0.25f);
        if (client != server) {
            LogMgr::LogAlertFormat("actor {0}: move error, client move {1}, server move {2}", proxy->roleUid,
                                   client, server);
        }
    }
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
    proxy->ApplyPosition(src);
    actor->OnRun(speed);
}

bool MovePassiveCommand::IsFinishedOnUpdate(::Entity*) {
    if (!proxy) return true;
    const float delta = engine::Time::Delta();
    age += delta;
    UpdateDirection();
    const float step = speed * delta;
    if (dest != engine::zero3) return entity::WalkTowards(*proxy, dest, step);
    const engine::Transform* body = proxy->GetTransform();
    proxy->UpdatePosition(body->Position() + body->Forward() * step, step, false);
    return false;
}

void MovePassiveCommand::UpdateDirection() {
    if (!std::exchange(dirty, false)) return;
    if (dest == engine::zero3) return proxy->SetFaceDirection(direction);
    engine::Transform* body = proxy->GetTransform();
    const engine::Quat before = body->Rotation();
    body->LookAt({dest.x, body->Position().y, dest.z});
    if (!proxy->NeedTweenRotate()) return;
    const engine::Quat after = body->Rotation();
    body->SetRotation(before);
    engine::Tween::Values(body, before, after, lerpSpeed,
                          [body](const engine::Quat& turned) { body->SetRotation(turned); });
}

void MovePassiveCommand::OnFinished(::Entity* entity, bool) {
    if (proxy && proxy->debugCommand) {
        LogMgr::LogAlertFormat("actor {0} move {1} end at {2}", entity->UID,
                               proxy->GetTransform()->Position(), engine::Time::Now());
    }
    static_cast<Actor*>(entity)->OnStop();
    if (proxy) proxy->SetFaceDirection(direction);
}
