// The commands that every actor knows: dying, and what a treasure does.

#include "combat/timeline/treasure_timeline_request.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "entity/commands/die_command.h"
#include "entity/commands/treasure_command.h"
#include "entity/commands/walk.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/model/treasure.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/trace.h"
#include "entity/proxies/treasure_proxy.h"

// The pooled subclasses here call this first from their own reset, so a reused command starts
// without the last actor's body, flags or age.
void Command::OnResetImp() {
    proxy = nullptr;
    Blocking = Discarded = NeedDiscard = false;
    age = 0;
}

// Reaching this base version is a mistake in the subclass: it logs on each call, and its false
// never ends the command.
bool Command::IsFinishedOnUpdate(::Entity*) {
    LogMgr::LogError("CreatureCommand.IsFinishedOnUpdate needs to be override");
    return false;
}

// Height is left out until the last step. From (0,0,0) towards (3,5,4) with a step of 1 the flat
// way is 5 long, so the body goes to (0.6,0,0.8); once the rest is no longer than a step it is put
// on `dest` itself, height included.
bool entity::WalkTowards(EntityProxy& proxy, engine::Vec3 dest, float step) {
    const engine::Vec3 place = proxy.GetTransform()->Position();
    engine::Vec3 way = dest - place;
    way.y = 0;
    const float length = glm::length(way);
    if (length > 0.00001f && length > step) {  // false for a length that is no number
        proxy.UpdatePosition(place + way * (step / length), step, false);
        return false;
    }
    // A NaN in `dest` also gets here. The body then stays where it is, but the walk still counts
    // as done, or the command would never end.
    if (std::isfinite(dest.x) && std::isfinite(dest.y) && std::isfinite(dest.z))
        proxy.UpdatePosition(dest, step, false);
    return true;
}

// --- Dying

void DieCommand::OnResetImp() {
    Command::OnResetImp();
    speed = 0;
    dest = engine::zero3;
}

void DieCommand::OnStart(::Entity* entity) {
    auto* actor = static_cast<Actor*>(entity);
    proxy = actor->Proxy();
    if (!proxy) {
        Discarded = true;
        return;
    }
    Trace(proxy.Get(), "actor {0} die command start at {1}", entity->UID, engine::Time::Real());
    // Set before OnDie, so whatever that call sets off already finds this command blocking.
    Blocking = true;
    actor->OnDie(true);
}

bool DieCommand::IsFinishedOnUpdate(::Entity*) {
    if (!proxy) return true;
    const float delta = engine::Time::Delta();
    age += delta;
    return entity::WalkTowards(*proxy, dest, speed * delta);
}

void DieCommand::OnFinished(::Entity* entity, bool) {
    Trace(proxy.Get(), "actor {0} die command end at {1}", entity->UID, engine::Time::Real());
    static_cast<Actor*>(entity)->OnAfterDie();
}

// --- A treasure's attack

void TreasureCommand::OnResetImp() {
    Command::OnResetImp();
    data = nullptr;
    dashPos = engine::zero3;
    castFinished = false;
}

// OnResetImp merely forgets the request; this is what gives it back. The pointer is cleared before
// Delete runs, so a second call can't return the same request twice.
void TreasureCommand::OnDeleteImp() {
    if (data) Vosk::ObjectPool<TreasureTimelineRequest>::Instance()->Delete(std::exchange(data, nullptr));
}

bool TreasureCommand::IsBlocking() {
    return data ? data->blocking : Blocking;
}

void TreasureCommand::OnStart(::Entity* entity) {
    proxy = entity->EntityProxy();
    if (!proxy || !data) {
        Discarded = true;
        return;
    }
    const SkillXContext* cast = data->SkillContex();
    const ActorProxy* target = cast ? EntityManager::Instance()->FindActorProxy(cast->TargetId()) : nullptr;
    if (target) {
        dashPos = target->GetTransform()->Position();
        // He looks at the target's place at his own height, which keeps the body upright when the
        // target stands higher or lower.
        proxy->GetTransform()->LookAt({dashPos.x, proxy->GetTransform()->Position().y, dashPos.z});
    }
    data->OnStart();
}

bool TreasureCommand::IsFinishedOnUpdate(::Entity*) {
    if (!data || castFinished || (!IsBlocking() && NeedDiscard)) return true;
    const float delta = engine::Time::Delta();
    age += delta;
    // The result is only kept here and read at the top of the next update, so the command ends one
    // frame after its request does.
    castFinished = data->IsFinishedOnUpdate(age, delta);
    return false;
}

void TreasureCommand::OnFinished(::Entity* entity, bool) {
    if (data) data->OnFinished(entity->UID);
}
