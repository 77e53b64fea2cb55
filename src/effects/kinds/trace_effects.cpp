/*
 * Flies missiles towards an entity or a point and delivers the hit on arrival. OnInit chooses the
 * goal and works out the expected flight time, against which OnUpdate later judges turning, speed
 * and being lost. Arrival at a socket leads through OnReach to the damage, arrival at a bare point
 * only to the ground hit. After a hit the spell context may be loaded with the next damage and
 * marked dirty, and the next OnUpdate then aims again instead of the missile being removed.
 */
#include "effects/kinds/trace_effects.h"

#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_strategy.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "effects/performance_manager.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

using engine::Vec3;

namespace TarnGame {

namespace {

// Compared with a dot product, which saves the root; it means about 0.55 units.
constexpr float arrived = 0.3f;     // squared distance
constexpr float longestFlight = 5;  // times the expected one

}  // namespace

void TraceEffect::OnResetImp() {
    BaseEffect::OnResetImp();
    traceTransform = nullptr;
}

void TraceEffect::OnUpdate() {
    if (effectEle->speed <= 0 || !gameObject()) return;
    // Without a transform to follow it keeps its last direction and flies straight on.
    if (traceTransform) transform()->LookAt(traceTransform->Position());
    MoveForward();
}

void TraceEffect::OnTraceTargetDestroy() {
    // The missile isn't removed. One with a target position keeps the last one it saw, and so ends
    // there as on a bare point.
    RemoveTraceTarget();
    traceTransform = nullptr;
}

void TraceTargetEffect::OnResetImp() {
    TraceEffect::OnResetImp();
    // One second rather than zero, so that a missile for which OnInit computes no time isn't lost
    // in its first frame.
    expectDuration = 1;
    expectRotationDuration = aimedAt = 0;
    targetPosition = Vec3(0);
}

// --- Aiming

void TraceTargetEffect::AimAt(EntityProxy* target) {
    traceTransform = target->FindSocketTransform(effectEle->toSocket);
    // Remembered apart from the transform, so that the flight can be finished when the transform
    // is gone.
    if (traceTransform) targetPosition = traceTransform->Position();
}

void TraceTargetEffect::AimAhead(const EntityProxy* from) {
    // Without a spell distance it is as far as the missile gets in its lifetime, but no further
    // than the lock radius: 2 seconds at speed 10 give 20, or the radius if that is smaller.
    const float distance = SpellDistance().value_or(
        std::min(effectEle->duration * effectEle->speed, game::Env().LockTargetValidRadius));
    const engine::Transform* place = from->GetTransform();
    targetPosition = place->Position() + place->Forward() * distance;
    // The goal lies at the missile's own height, so it flies level.
    targetPosition.y = transform()->Position().y;
}

void TraceTargetEffect::OnInit() {
    BaseEffect::OnInit();
    if (IsRemoving()) return;
    // Must be read before SetTraceTarget, which replaces the one it starts from with the one it
    // flies to.
    const EntityProxy* from = TraceTarget();
    EntityProxy* target = GetTargetEntity();
    SetTraceTarget(target);
    if (target) {
        AimAt(target);
    } else if (effectEle->duration <= 0) {
        LogMgr::LogAlertFormat("追踪特效:{0} 没有目标，没有自定义持续时间，自动删除", effectEle->prefabPath);
        return RemoveSelf();
    } else if (from) {
        AimAhead(from);
    }
    if (targetPosition != Vec3(0) && effectEle->speed > 0) {
        // A distance of 20 at speed 10 gives 2 seconds; with a fixOrientationRate of 0.5 the
        // rotation time is 1.
        expectDuration = engine::Distance(transform()->Position(), targetPosition) / effectEle->speed;
        expectRotationDuration = expectDuration * effectEle->fixOrientationRate;
    }
    // The target has just been taken, so the first update needn't aim again.
    if (spellCtx) spellCtx->dirty = false;
}

// --- Flying

void TraceTargetEffect::OnUpdate() {
    // The flag is cleared as it is read, so each change of target is handled once.
    if (spellCtx && std::exchange(spellCtx->dirty, false)) {
        EntityProxy* next = GetTargetEntity();
        SetTraceTarget(next);
        if (next) AimAt(next);
        // The time limit in IsLost counts from here, not from the launch.
        aimedAt = age;
    }
    // The model that it aims at may be somebody else's by now.
    EntityProxy* target = TraceTarget();
    if (target && traceTransform && !traceTransform->Owner()->IsBelow(target->Owner())) AimAt(target);
    if (traceTransform) targetPosition = traceTransform->Position();
    if (!gameObject()) return;
    // With no goal at all only the duration can end the flight.
    if (targetPosition == Vec3(0)) {
        MoveForward();
        if (effectEle->duration > 0 && age >= effectEle->duration) OnReachDestination();
        return;
    }
    // Moves first and measures afterwards, so that an arrival counts in the same frame.
    const bool moves = effectEle->speed > 0 && Fly();
    const Vec3 way = targetPosition - transform()->Position();
    if (glm::dot(way, way) < arrived || IsLost(moves)) traceTransform ? OnReach() : OnReachDestination();
}

// It has stopped on its way, or its goal is faster. It strikes from where it is.
bool TraceTargetEffect::IsLost(bool moves) const {
    const float flight = age - aimedAt;
    // With 2 seconds expected, a moving missile is given 10 and a standing one 2. Below one second
    // the moving one still gets 5, since a short flight may have to chase its goal.
    return flight > (moves ? longestFlight * std::max(expectDuration, 1.0f) : expectDuration);
}

bool TraceTargetEffect::Fly() {
    engine::Transform* place = transform();
    const Vec3 way = targetPosition - place->Position();
    // A zero way has no direction to look in, and its length is a divisor below.
    if (way == Vec3(0)) return true;
    const engine::Quat aim = engine::LookRotation(way);
    // The share of the remaining turn taken in a frame grows with the square of the age. With a
    // rotation time of 3 it is a quarter at 0.5 seconds and the whole at 1. Without a rotation
    // time it faces the goal at once.
    const float turned =
        expectRotationDuration > 0 ? std::min(age * age * 3 / expectRotationDuration, 1.0f) : 1;
    place->SetRotation(engine::Slerp(place->Rotation(), aim, turned));
    float speed = effectEle->speed;
    if (!effectEle->speedCurve.keys.empty() && expectDuration > 0) {
        speed *= effectEle->speedCurve.Evaluate(age / expectDuration);
    }
    const Vec3 step = place->Forward() * (speed * engine::Time::Delta());
    const float along = glm::dot(step, way) / engine::Length(way);
    // Compares the part of the step that points at the goal with what is left. With 1 left and a
    // straight step of 3 it is set on the goal instead of flying past.
    const bool passes = along >= 0 && along > engine::Length(way);
    place->SetPosition(passes ? targetPosition : place->Position() + step);
    return speed > 0;
}

void TraceTargetEffect::OnReach() {
    // The hit may remove this effect and hand it back to the pool, so it is checked before it is
    // touched again.
    const PoolRef<TraceTargetEffect> self(this);
    if (OnHitEventTriggered() && self) RemoveSelf();
}

// --- Hitting

bool TraceTargetEffect::OnHitEventTriggered() {
    if (skillCtx && spellCtx) {
        // A missile with a spell context delivers one damage for each hit. One with only the cast
        // works through all that the cast still has.
        spellCtx->hitFlag = true;
        DamageInfo* damage = TakeDamage();
        if (!damage) return true;
        ApplyDamage(damage);
        return !CheckRespawnable();
    }
    if (skillCtx) {
        skillCtx->hitFlag = true;
        while (DamageInfo* damage = skillCtx->CurrentHitDamage()) {
            ApplyDamage(damage);
            // Applying the damage may have let go of the cast, hence the test before moving on.
            if (!skillCtx || !skillCtx->Next()) break;
        }
    } else if (targetId != 0) {
        // No cast stands behind it, so a borrowed context carries just the target for the hit
        // effects.
        const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
        cast->Init(0, targetId, 0, 0);
        SkillManager::ParseStandaloneItems(effectEle->onHit, cast.Get(), nullptr, transform(), true);
    }
    return true;
}

// The missile's own damage, or the next one of the cast when it brings one.
DamageInfo* TraceTargetEffect::TakeDamage() {
    if (DamageInfo* own = spellCtx->DamageInfo()) return own;
    if (!spellCtx->hasDamage) return nullptr;
    DamageInfo* damage = skillCtx->CurrentHitDamage();
    if (!damage) {
        if (SkillManager::Instance()->DebugEnable) {
            LogMgr::LogAlertFormat(
                "skill {0} 飞行子弹命中目标，但是伤害尚未到达，请服务器提前发送伤害, time: {1}",
                skillCtx->SpellId(), engine::Time::Now());
        }
        return nullptr;
    }
    // Moves the cast on, so that the next one to ask gets another damage.
    skillCtx->Next();
    if (damage->targetId != spellCtx->targetId && SkillManager::Instance()->DebugEnable) {
        LogMgr::LogWarningFormat("trace effect target is {0}, but its damage target is {1}, time: {2}",
                                 spellCtx->targetId, damage->targetId, engine::Time::Now());
    }
    // Stored as the missile's own, so that asking again gives the same one.
    spellCtx->SetDamageInfo(damage);
    return damage;
}

void TraceTargetEffect::ApplyDamage(DamageInfo* damage) {
    if (!damage || !skillCtx || damage->UseOut()) return;
    // Reported before the actor is looked up, so it counts even when the actor is gone.
    damage->Report(1);
    BaseActor* actor = skillCtx->FindActor(damage->targetId);
    if (!actor || !actor->EntityProxy() || !actor->SkillStrategy()) return;
    actor->SkillStrategy()->OnHit(actor, skillCtx.Get(), spellCtx.Get());
    // A miss shows no hit effects and leaves hasDamage as it was.
    if (damage->IsMiss()) return;
    // Both contexts are tested again because OnHit may have released them.
    if (spellCtx) spellCtx->hasDamage = false;
    if (skillCtx && PerformanceManager::Instance()->NeedPlayEffect(actor)) {
        SkillManager::ParseStandaloneItems(effectEle->onHit, skillCtx.Get(), spellCtx.Get(), transform(),
                                           true);
    }
}

bool TraceTargetEffect::CheckRespawnable() {
    // Also ends the chain: once the cast has no current damage, the flight is over.
    DamageInfo* next = effectEle->respawnable && skillCtx ? skillCtx->CurrentHitDamage() : nullptr;
    if (!next || !spellCtx) return false;
    skillCtx->Next();
    spellCtx->hasDamage = true;
    spellCtx->SetDamageInfo(next);
    // Makes the next OnUpdate fetch the new target, so the damage has to be in place by then.
    // hasDamage is set again because ApplyDamage cleared it.
    spellCtx->dirty = true;
    spellCtx->hitFlag = false;
    return true;
}

}  // namespace TarnGame
