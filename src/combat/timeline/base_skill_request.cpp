/*
 * Carries what timeline requests share: their tie to a cast, the firing of items, speed, freezes,
 * and the meeting of hits with damages. Assign comes first, then OnStart, and OnFinished ends it;
 * Null readies the object for its next use. A blow and its damage may come in either order: DoHit
 * takes damages the cast has already, SyncAttackDamage those that come later, and both lead to
 * ApplyDamage. Calls to the cast or a target may end this request, so local holds keep alive what
 * is needed afterwards.
 */
#include "combat/timeline/base_skill_request.h"

#include "appearance/animation/animator_control.h"
#include "combat/skills/skill_manager.h"
#include "combat/skills/skill_strategy.h"
#include "combat/timeline/timeline_items.h"
#include "core/log.h"
#include "effects/effect_manager.h"
#include "effects/performance_manager.h"
#include "engine/base/time.h"
#include "engine/navigation/navigation.h"
#include "engine/scene/transform.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/model/doodad.h"
#include "entity/proxies/doodad_proxy.h"
#include "world/game.h"

namespace {

constexpr float burstSeconds = 0.3f;
constexpr int mostShownInBurst = 6;
// An invisible bolt: it brings the damage when its own effect may not be shown.
constexpr std::string_view emptyBullet = "Assets/GameRoot/Tarn_Effect/Par/General/EmptyBullet.prefab";

template <class... Args>
void Debug(std::string_view format, const Args&... args) {
    // The switch spares the formatting only; the arguments have been worked out by then.
    if (SkillManager::Instance()->DebugEnable) LogMgr::LogWarningFormat(format, args...);
}

}  // namespace

// An actor may be reset in the middle of a skill. What belongs to the cast ends with it all the same.
void BaseSkillRequest::OnDelete() {
    // OnFinished sets the stage to -1, so a request that ended in the normal way isn't finished
    // twice. It needs the cast, hence Null comes after it.
    if (hasStarted && IsActive()) OnFinished(0);
    Null();
}

void BaseSkillRequest::Null() {
    // Must come before skillCtx is emptied, as it calls through it.
    LeaveCast();
    hasStarted = false;
    timelineTrack = nullptr;
    skillCtx = {};
    spellCtx = {};
    blocking = true;
    currentStage = 0;
    actionStage = ::ActionStage::Begin;
    currentHitIndex = -1;
    totalHitDamagePercent = leftFreezeTime = elapsedTime = damageTime = moveSpeed = 0;
    freezing = interrupted = false;
    playbackSpeed = playbackSpeedPlus = 1;
    damageCount = 0;
    moveDest = engine::zero3;
}

void BaseSkillRequest::Assign(const STimelineTrack* timeline, SkillXContext* skill, ::SpellContext* spell) {
    timelineTrack = timeline;
    SetSkillContex(skill);
    SetSpellContext(spell);
    // Without a timeline it counts as an attack and stays blocking. Assign only clears the flag
    // and relies on Null to have set it.
    const ActionGenre genre = timeline ? timeline->actionGenre : ActionGenre::Attack;
    if (genre == ActionGenre::Prepare || genre == ActionGenre::Guide || genre == ActionGenre::Hit)
        blocking = false;
}

void BaseSkillRequest::SetSkillContex(SkillXContext* value) {
    // Signs off from the former cast while skillCtx still points to it.
    LeaveCast();
    skillCtx = Hold<SkillXContext>(value);
    if (value) value->OnRequestAssigned();
    countsForCast = value != nullptr;
}

void BaseSkillRequest::LeaveCast() {
    // The exchange lets OnFinished and Null both call this, while the cast is told once for each
    // assignment.
    if (std::exchange(countsForCast, false)) skillCtx->OnRequestEnded();
}

void BaseSkillRequest::OnStart() {
    hasStarted = true;
    skillCtx->onSkillFreezed.Add(onFreeze_);
}

void BaseSkillRequest::OnFinished(uint32_t ownerId) {
    // First of all, so that a reset caused by one of the calls below finds the request inactive
    // and doesn't finish it again.
    currentStage = -1;
    // The callback is still registered here, when the cast is told that the freeze is over.
    if (freezing) DoUnfreeze();
    skillCtx->onSkillFreezed.Remove(onFreeze_);
    LeaveCast();
    // The cast's answer may empty skillCtx; this hold keeps the context alive through the call.
    const Hold<SkillXContext> cast = skillCtx;
    cast->OnSkillActionFinished(ownerId);
    SetAnimatorSpeed(1);
}

// --- The track

void BaseSkillRequest::OverrideActions(
    const std::function<void(std::string_view animation, std::string_view clip)>& override) const {
    const STimelineTrack& track = *timelineTrack;
    const std::pair<::ActionStage, const std::string&> stages[] = {{::ActionStage::Begin, track.actionBegin},
                                                                   {::ActionStage::Loop, track.actionLoop},
                                                                   {::ActionStage::End, track.actionEnd}};
    for (const auto& [stage, clip] : stages) {
        // A stage without a clip keeps the animation of its genre.
        if (!clip.empty()) override(AnimatorControl::AnimationNameForGenre(track.actionGenre, stage), clip);
    }
}

bool BaseSkillRequest::Fire(const STimelineItem& item) {
    const PoolRef<BaseSkillRequest> self(this);
    item.Trigger(this);
    // self comes first: once the request is gone, its stage must not be read. The new action stage
    // is noted only after the trigger, so the item itself still sees the former one.
    if (!self || !IsActive()) return false;
    if (const auto* action = dynamic_cast<const SPlayActionEvent*>(&item)) actionStage = action->actionStage;
    return true;
}

// --- Speed and way

// Only a freeze stops the clock: it ends by itself.
void BaseSkillRequest::SetPlaybackSpeed(float speed) {
    // Written this way round it refuses NaN as well as 0 and negative speeds.
    if (!(speed > 0)) {
        return LogMgr::ErrorParam(LogMgr::Character, "timeline {0}: it can't go on at a speed of {1}",
                                  timelineTrack ? timelineTrack->description : "", speed);
    }
    playbackSpeed = speed;
    SetAnimatorSpeed(speed);
}

void BaseSkillRequest::DoShift(engine::Vec3 shift, float duration) {
    const engine::Transform* self = GetExecutorTransform();
    if (duration <= 0 || !self) return;
    const float length = engine::Length(shift);
    // The length is both the search radius and the base of the speed: a shift of 3 in 0.5 s gives
    // a speed of 6, even if the point found lies nearer. Without a point the former movement stays
    // as it was.
    const auto point = engine::Navigation::NearestPoint(self->PointToWorld(shift), length);
    if (!point) return;
    moveDest = *point;
    moveSpeed = length / duration;
}

// --- Freezes hold up everything that belongs to the cast

void BaseSkillRequest::DoFreeze(float freezeTime) {
    // A new freeze replaces the rest of the old one: 0.1 s on top of 0.3 s left makes 0.1 s.
    leftFreezeTime = freezeTime;
    freezing = true;
    skillCtx->OnSkillActionFreezed(true);
}

bool BaseSkillRequest::IsFrozenFor(float& deltaTime) {
    if (leftFreezeTime > 0) {
        leftFreezeTime -= deltaTime;
        if (leftFreezeTime >= 0) return true;
        // With 0.02 s left and a step of 0.05 s, leftFreezeTime falls to -0.03, and the caller
        // goes on with 0.03 s. If it comes out at exactly 0, this step is still frozen and the
        // next call ends the freeze.
        deltaTime = -leftFreezeTime;
    }
    if (freezing) DoUnfreeze();
    return false;
}

void BaseSkillRequest::DoUnfreeze() {
    leftFreezeTime = 0;
    freezing = false;
    skillCtx->OnSkillActionFreezed(false);
}

void BaseSkillRequest::OnFreeze(bool freeze) {
    // Comes back at both factors together: 2 and 0.5 give a speed of 1.
    SetAnimatorSpeed(freeze ? 0 : playbackSpeed * playbackSpeedPlus);
}

// --- Hits

void BaseSkillRequest::DoHit(const SOnHitEvent* hitEvent) {
    const STimelineTrack& track = *timelineTrack;
    ++currentHitIndex;
    if (track.hurtAtOnce && track.hitCount >= 1) {
        const float before = std::exchange(totalHitDamagePercent, totalHitDamagePercent + hitEvent->percent);
        // Three hits of 0.3 reach 0.9. At the last one before is 0.6, so its percent becomes 0.4.
        // The value is written into the event itself and stays there.
        if (currentHitIndex == track.hitCount - 1 && totalHitDamagePercent < 1) {
            const float old = hitEvent->percent;
            hitEvent->percent = 1 - before;  // added up in this order they give exactly 1
            LogMgr::LogWarningFormat(
                "skill timeline {0} 总伤害百分比没到100%，将最后一个hit点的percent从 {1} 调整为 {2}",
                track.description, old, hitEvent->percent);
        }
    }
    const Hold<SkillXContext> cast = skillCtx;
    if (!cast || game::IsShowcase()) return;
    cast->deadForce = hitEvent->deadForce;
    if (!cast->CurrentHitDamage()) {
        // A doodad can be struck without a damage: its strategy gets the hit with no spell
        // context. For other targets the damage may still come, and OnDamageReceived then makes up
        // for this hit.
        auto* thing = dynamic_cast<DoodadProxy*>(cast->FindProxy(cast->TargetId()));
        Doodad* doodad = thing ? thing->Doodad() : nullptr;
        if (doodad && doodad->SkillStrategy())
            return doodad->SkillStrategy()->OnHit(doodad, cast.Get(), nullptr);
        return Debug("timeline track {0}: hitIndex {1} damage missing", track.description, cast->HitIndex());
    }
    // Here each hit uses up one damage, and the cast moves on to the next.
    if (!track.hurtAtOnce) {
        ApplyDamage(cast->CurrentHitDamage(), hitEvent, false);
        cast->Next();
        return;
    }
    // Here each hit goes through the cast's whole list with its own percent, then rewinds for the
    // next hit. Two hits and three damages make six calls.
    do {
        ApplyDamage(cast->CurrentHitDamage(), hitEvent, false);
    } while (cast->Next());
    cast->StartOver();
}

// However many are struck at once, only the first few show numbers and effects.
void BaseSkillRequest::ApplyDamage(DamageInfo* damage, const SOnHitEvent* hitEvent, bool isLate) {
    if (!damage || damage->UseOut() || !skillCtx) return;
    const float now = engine::Time::Now();
    // The window opens with a damage and doesn't slide. Further damages within 0.3 s share its
    // count.
    if (now - damageTime > burstSeconds) {
        damageTime = now;
        damageCount = 0;
    }
    // Stands before the search for the target, so the share is reported even if nobody is found.
    damage->Report(hitEvent->percent);
    // A target that dies of it may end this request.
    const Hold<DamageInfo> held(damage);
    const Hold<SkillXContext> cast = skillCtx;
    BaseActor* target = cast->FindActor(damage->targetId);
    if (!target || !target->SkillStrategy()) return;
    // The count before this one is compared, so 0 to 5 are shown and the seventh is not. The
    // strategy is called for the hidden ones too.
    const bool isShown = damageCount++ < mostShownInBurst;
    cast->needShowDamage = isShown;
    const PoolRef<BaseActor> struck(target);
    Hold<::SpellContext> own;
    if (cast->CurrentHitDamage() != damage) {  // it is late, or another one has gone by
        own = Hold<::SpellContext>(SelfRecycleObjectPool<::SpellContext>::Instance()->SpawnObject());
        own->SetDamageInfo(damage);
    }
    // own is empty when the damage is the cast's current one; otherwise it carries the damage that
    // is meant.
    target->SkillStrategy()->OnHit(target, cast.Get(), own.Get());
    // struck is empty if the hit has given the target back. A late damage gets no hit effects, as
    // the blow has been seen already.
    if (!isShown || isLate || damage->IsMiss() || !struck) return;
    if (!PerformanceManager::Instance()->NeedPlayEffect(target)) return;
    const Hold<::SpellContext> spell(SelfRecycleObjectPool<::SpellContext>::Instance()->SpawnObject());
    spell->targetId = damage->targetId;
    SkillManager::ParseStandaloneItems(hitEvent->onHit, cast.Get(), spell.Get(), GetExecutorTransform(),
                                       true);
}

// --- Damages that arrive when the blow has landed already

bool BaseSkillRequest::OnDamageReceived(DamageInfo* damage) {
    const STimelineTrack& track = *timelineTrack;
    // No blow has landed yet, so DoHit will find the damage in the cast.
    if (currentHitIndex < 0) return true;
    if (track.hitCount < 0) {
        Debug("timeline track {0}: hitcount 未初始化", track.description);
        return false;
    }
    if (track.hitCount == 0) {
        Debug("timeline track {0}: hitcount = 0, 不需要缓存伤害", track.description);
        return false;
    }
    // Indices start at 0: with a hitCount of 3, 0 to 2 pass.
    if (currentHitIndex >= track.hitCount) {
        Debug("timeline track {0}: currentHitIndex {1} >= hitCount {2}", track.description, currentHitIndex,
              track.hitCount);
        return false;
    }
    const auto applyLate = [&](int index) {
        const auto place = static_cast<size_t>(index);
        if (place < track.hitItems.size() && track.hitItems[place]) {
            ApplyDamage(damage, track.hitItems[place].get(), true);
        } else {
            Debug("timeline track {0}: hitItem at index {1} lost", track.description, index);
        }
    };
    if (track.hurtAtOnce) {
        // Makes up for the blows that have landed: at index 1 the damage gets the shares of hits 0
        // and 1, and DoHit brings the others. The bound is copied because ApplyDamage may reset
        // currentHitIndex.
        for (int i = 0, last = currentHitIndex; i <= last; ++i) applyLate(i);
    } else if (const Hold<SkillXContext> cast = skillCtx; currentHitIndex >= cast->HitIndex()) {
        // The blows have reached the hit this damage belongs to. If the cast's index is still
        // ahead, say 2 against 1, nothing is applied and the damage waits for DoHit.
        applyLate(cast->HitIndex());
        cast->Next();
    }
    return true;
}

bool BaseSkillRequest::SyncAttackDamage(DamageInfo* damage) {
    const Hold<SkillXContext> cast = skillCtx;
    if (!cast || cast->hitFlag) return false;
    cast->AddDamage(damage, false);
    for (::SpellContext* spell : cast->SpellList()) {
        // A projectile launched before its damage came is marked by hasDamage without a
        // DamageInfo. The first such one in the list gets this damage.
        if (!spell->hasDamage || spell->DamageInfo()) continue;
        spell->SetDamageInfo(damage);
        if (cast->CurrentHitDamage() == damage) cast->Next();  // the next projectile has one of its own
        // The projectile has landed already, so nothing is left to show the damage: it is reported
        // in full and the caller gets false.
        if (spell->hitFlag) {
            damage->Report(1);
            if (SkillManager::Instance()->DebugEnable) {
                LogMgr::LogAlertFormat(
                    "skill {0} 伤害到达，但是飞行子弹已经命中目标，请服务器提前发送伤害, time: {1}",
                    cast->SpellId(), engine::Time::Now());
            }
            return false;
        }
        // Still in flight: the damage is cached until the projectile brings it.
        cast->CacheDamageItem(damage);
        return true;
    }
    if (!OnDamageReceived(damage)) return false;
    // No hit is left to release what waits behind a damage that has been shown already.
    if (!damage->UseOut()) cast->CacheDamageItem(damage);
    return true;
}

// --- Effects

void BaseSkillRequest::DoEffect(const SEffectItem* effectItem, bool hasSpecificTarget) {
    ::SpellContext* spell = spellCtx.Get();
    Hold<::SpellContext> made;
    if (!spell && hasSpecificTarget && !game::IsShowcase()) {
        made = Hold<::SpellContext>(SelfRecycleObjectPool<::SpellContext>::Instance()->SpawnObject());
        spell = made.Get();
        // The projectile takes the current damage with it and moves the cast on, so the next one
        // launched gets the next damage.
        if (DamageInfo* damage = skillCtx->CurrentHitDamage()) {
            skillCtx->Next();
            spell->targetId = damage->targetId;
            spell->SetDamageInfo(damage);
        } else {
            // Nothing to carry yet, so it flies at the cast's target. With hasDamage set below,
            // SyncAttackDamage can hand it the damage later.
            spell->targetId = skillCtx->TargetId();
            Debug("timeline track {0}: DoEffect {1} damage missing", timelineTrack->description,
                  effectItem->prefabPath);
        }
        spell->hasDamage = true;
        skillCtx->AddSpellContext(spell);
    }
    BaseActor* sponsor = skillCtx->FindActor(skillCtx->SponsorId());
    std::string_view path;
    if (sponsor && !PerformanceManager::Instance()->NeedPlayEffect(sponsor)) {
        // Other effects can be left out, but one that traces its target has to arrive, since the
        // damage hangs on it.
        if (effectItem->method != ControlMethod::TraceTarget) return;
        path = emptyBullet;
    }
    EffectManager::Instance()->OnEffect(effectItem, skillCtx.Get(), spell, path);
}

void BaseSkillRequest::DoSound(std::string_view) {
    LogMgr::LogWarning("DoSound eventName not implement");
}
