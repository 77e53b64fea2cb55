/*
 * Brings a missile from its appear data to a moving body and passes its hits on. When the body is
 * reset, it has the missile load its table row and then shows it once, which places the body and
 * may start ShowEffect. That routine can play a warning and wait before it adds the missile's own
 * effect. Meanwhile Update pushes the body forward at the row's speed, and SyncAttackDamage
 * delivers hits to the struck actor independently of whether there is a body.
 */
#include "combat/skills/missile.h"

#include "combat/skills/alert_control.h"
#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_manager.h"
#include "combat/timeline/timeline_assets.h"
#include "data/schema/spells.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "effects/performance_manager.h"
#include "engine/base/time.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "world/game.h"

namespace {

constexpr int roundWarning = 169;  // its effect

}  // namespace

// The row has to go along with the appear data: LoadConfig looks one up only when there is none,
// and would otherwise keep the old row for a new template.
void Missile::OnResetImp() {
    Entity::OnResetImp();
    appearData.reset();
    proxy = nullptr;
    missileEle = nullptr;
}

void Missile::SetAppearData(const MissileAppearData& data) {
    appearData = data;
    UID = data.missile_id;
}

MissileProxy* Missile::Proxy() const {
    return proxy.Get();
}

EntityProxy* Missile::EntityProxy() {
    return proxy.Get();
}

void Missile::SetProxy(MissileProxy* value) {
    proxy = value;
    if (value) value->SetMissile(this);
}

void Missile::LoadConfig() {
    if (!appearData) return;
    if (!missileEle)
        missileEle = game::Row(&VoskStaticDataCenter::missileTable, appearData->missile_template_id);
    const Actor* owner = EntityManager::Instance()->FindActor(appearData->owner_id);
    // The missile takes over its owner's visibility; if the owner is not found, its own stays as
    // it was.
    if (owner) SetVisibleAfterOptimized(owner->IsVisibleAfterOptimized());
}

void Missile::ShowAppearance(MissileProxy* body) {
    SetProxy(body);
    if (!appearData) return;
    // Comes before the tests for the effect, so that the body stands in the right place even when
    // no effect is shown.
    body->ResetPosition(appearData->x, appearData->y, appearData->face_direction);
    if (!missileEle || !IsVisibleAfterOptimized()) return;
    if (PerformanceManager::Instance()->NeedPlayEffect(
            EntityManager::Instance()->FindActor(appearData->owner_id))) {
        body->StartRoutine(body->ShowEffect(missileEle));
    }
}

void Missile::SyncAttackDamage(int spell_id, int, int, uint32_t series_id, DamageInfo* damageInfo,
                               uint32_t sponsor_id) {
    Actor* target = damageInfo ? EntityManager::Instance()->FindActor(damageInfo->targetId) : nullptr;
    if (!target) return;
    // Held through the calls below and tested again before the damage is delivered, in case they
    // have given the target back to its pool.
    const PoolRef<Actor> struck(target);
    if (damageInfo->IsValid()) {
        const SEffectItem* effect = missileEle ? missileEle->effectItem.Get() : nullptr;
        if (effect && !effect->onHit.empty() && PerformanceManager::Instance()->NeedPlayEffect(target)) {
            const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
            cast->Init(spell_id, UID, damageInfo->targetId, series_id);
            cast->AddDamage(damageInfo, false);
            SkillManager::ParseStandaloneItems(effect->onHit, cast.Get(), nullptr,
                                               proxy ? proxy->GetTransform() : nullptr, true);
        }
        if (damageInfo->value <= 0) target->ChangeAnimatorFighting(true);
    }
    // Also reached when IsValid() is false; that skips only the effects and the fighting pose.
    if (struck) target->OnSkillDamage(damageInfo->value, series_id, damageInfo, sponsor_id);
}

// --- Its body

void MissileProxy::Reset() {
    EntityProxy::Reset();
    showed = false;
    if (!missile) return;
    missile->LoadConfig();
    Show();
}

void MissileProxy::Show() {
    // The flag is set only once these tests have passed, so a call that comes too early can be
    // repeated, while one after a success does nothing.
    if (!game::IsPlaying() || showed || !missile || !missile->ReadyForShow()) return;
    showed = true;
    missile->ShowAppearance(this);
}

engine::Routine MissileProxy::ShowEffect(const VoskStaticDataMissileEle* row) {
    // Only a static missile with a delay is announced; any other gets its effect at once.
    const bool warns =
        !row->showAtBegin && row->delayTime > 0 && row->moveType == MoveType::mmtStatic && row->IsShowWarning;
    if (warns) {
        // Other range shapes get no warning effect here, but still wait out the delay.
        const SEffectItem* warning = row->rangeType == RangeType::sprtCircle
                                         ? EffectManager::Instance()->GetEffectItem(roundWarning)
                                         : nullptr;
        if (warning) {
            // The range is in hundredths: a rangeParam1 of 250 gives a scale of 2.5.
            const engine::Vec3 scale(static_cast<float>(row->rangeParam1) / 100);
            AddEffect(missile.Get(), warning, [scale, time = row->delayTime](BaseEffect* effect) {
                auto* alert = effect && effect->gameObject()
                                  ? effect->gameObject()->GetComponentInChildren<AlertControl>(true)
                                  : nullptr;
                if (!alert) return;
                alert->SetAlertScale(scale);
                alert->SetAlertTime(time);
            });
        }
        co_await engine::WaitSeconds{row->delayTime};
    }
    // The missile may have gone back to its pool during the wait, so the handle is tested again.
    if (missile && row->effectItem) AddEffect(missile.Get(), row->effectItem.Get());
}

void MissileProxy::Update() {
    const auto* row = missile ? missile->MissileEle() : nullptr;
    if (!row || row->moveSpeed == 0) return;
    // moveSpeed counts hundredths of a unit per server frame; times the frame rate and divided by
    // 100 it becomes units per second. No end point is checked here, so the body flies on until
    // something else stops it.
    const float speed = row->moveSpeed * Actor::CONST_SERVER_FPS / 100;
    const float step = speed * engine::Time::Delta();
    GetTransform()->SetPosition(GetTransform()->Position() + GetTransform()->Forward() * step);
}
