#include "effects/kinds/simple_effects.h"

#include "combat/timeline/timeline_assets.h"
#include "engine/base/time.h"
#include "engine/scene/transform.h"

namespace TarnGame {

void TimeLimitEffect::OnUpdate() {
    MoveForward();
    EndByDuration();
}

void TimeLimitEffect::DeleteEffect(bool force) {
    if (force) return BaseEffect::DeleteEffect(force);
    LetGo();
}

void ActionEffect::OnInit() {
    BaseEffect::OnInit();
    if (IsRemoving()) return;
    if (!skillCtx) return RemoveSelf();
    skillCtx->onSkillTerminated.Add(PoolCallback<void(uint32_t)>(this, &ActionEffect::OnSkillTerminated));
}

// Those who are struck end their own part of the cast, which is no reason to stop the caster's effects.
void ActionEffect::OnSkillTerminated(uint32_t ownerId) {
    if (!skillCtx) return;
    const bool isOnTarget = spellCtx && spellCtx->targetId != 0 && !spellCtx->hasDamage;
    const uint32_t owner = isOnTarget ? spellCtx->targetId : skillCtx->SponsorId();
    if (ownerId == owner || skillCtx->IsPlayedOut()) RemoveSelf();
}

// The last notice may have come while the effect loaded.
void ActionEffect::OnUpdate() {
    if (effectEle->duration <= 0 && skillCtx && skillCtx->IsPlayedOut()) return RemoveSelf();
    EndByDuration();
}

void ActionEffect::OnRemoveSelf() {
    if (skillCtx)
        skillCtx->onSkillTerminated.Remove(
            PoolCallback<void(uint32_t)>(this, &ActionEffect::OnSkillTerminated));
    BaseEffect::OnRemoveSelf();
}

void TranslateEffect::Init(const SEffectItem* record, uint32_t sponsor, engine::Vec3 destination,
                           SkillPlayMode mode) {
    effectEle = record;
    playMode = mode;
    sponsorId = sponsor;
    targetPosition = destination;
}

void TranslateEffect::OnInit() {
    BaseEffect::OnInit();
    if (IsRemoving()) return;
    if (skillCtx) targetPosition = skillCtx->Destination;
    if (targetPosition == engine::Vec3(0)) return RemoveSelf();
    transform()->LookAt(targetPosition);
}

void TranslateEffect::OnUpdate() {
    engine::Transform* place = transform();
    if (!place) return;
    // A fast one would fly past its goal between two frames, and then for ever.
    const float left = engine::Distance(place->Position(), targetPosition);
    if (effectEle->speed * engine::Time::Delta() >= left) {
        place->SetPosition(targetPosition);
    } else {
        MoveForward();
    }
    const engine::Vec3 way = targetPosition - place->Position();
    if (glm::dot(way, way) <= 0.3f) OnReachDestination();
}

void TranslateEffect::OnReach() {
    const PoolRef<TranslateEffect> self(this);
    OnHitEventTriggered();
    if (self) RemoveSelf();
}

}  // namespace TarnGame
