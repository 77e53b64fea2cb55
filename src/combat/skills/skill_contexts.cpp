/*
 * Keeps the pooled records behind a cast and the counting that returns them. A cast takes one
 * reference for each damage and spell context added to it and gives them back in Clear(), which
 * runs on reset and on deletion alike. Hits walk through the damages by hitIndex: the Current
 * methods read at that place and Next() moves it on.
 */
#include "combat/skills/skill_contexts.h"

#include <climits>

#include "appearance/dress/dress_actor.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "combat/skills/spell_cache_com.h"
#include "combat/skills/spell_def.h"
#include "core/log.h"
#include "engine/base/console.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"

namespace {

constexpr size_t usualCount = 5;  // of damages and effects in a cast

}  // namespace

// Only the step to exactly 0 recycles. A record spawned at 0 goes to 1 with its first holder and
// back to the pool when that holder leaves; a surplus release goes to -1 and does nothing more.
void Reuseable::DecreaseReferenceCount() {
    if (--referenceCount != 0) return;
    if (IsDeleted()) {
        LogMgr::LogError("error");
        return;
    }
    RecycleMe();
}

// --- Damages

void DamageInfo::Clear() {
    referenceCount = std::max(referenceCount, 0);
    targetId = 0;
    value = round_table_type = damage_type = value_type = life_leech = 0;
    needShowDamage = true;
    use_count = 0;
    sum = percent = 0;
    autoInc = 0;
}

void DamageInfo::OnResetImp() {
    Clear();
    // Clear() sets autoInc to 0, so the fresh number must be drawn after it.
    autoInc = ++s_autoInc;
}

// Keeps the latest share for DamageValue() and adds it to the sum that UseOut() tests. Shares of
// 0.5 and 0.7 make 1.2, so the damage is used up after the second.
void DamageInfo::Report(float share) {
    ++use_count;
    percent = engine::Clamp01(share);
    sum += percent;
}

// Rounds down: 101 at a share of 0.5 shows 50, and -101 shows -51. INT_MAX turns into 2147483648
// as a float, which no int can hold, hence the clamp before the cast.
int DamageInfo::DamageValue() const {
    // The greatest numbers grow a little when they become floats.
    const double share = std::floor(static_cast<float>(value) * percent);
    return static_cast<int>(std::clamp<double>(share, INT_MIN, INT_MAX));
}

bool DamageInfo::IsMiss() const {
    return round_table_type == static_cast<int>(SPELL_DEF::SPELL_ROUND_TABLE_TYPE::sprttMiss);
}

bool DamageInfo::IsValid() const {
    return !IsMiss() &&
           round_table_type != static_cast<int>(SPELL_DEF::SPELL_ROUND_TABLE_TYPE::sprttExtraImune);
}

// --- Effects of a cast

void SpellContext::OnResetImp() {
    referenceCount = std::max(referenceCount, 0);
    targetId = 0;
    startPos = engine::zero3;
    hasDamage = dirty = hitFlag = false;
    damageInfo = nullptr;
}

void SpellContext::IncreaseReferenceCount() {
    Reuseable::IncreaseReferenceCount();
    if (referenceCount > 0 && IsDeleted()) engine::LogError("deleted by ref");
}

// Takes no reference, so the damage must stay in the cast's list while this points to it. Null
// only drops the pointer; the target found earlier remains.
void SpellContext::SetDamageInfo(::DamageInfo* damage) {
    damageInfo = damage;
    if (!damage || damage->targetId == targetId) return;
    targetId = damage->targetId;
    dirty = true;
}

// --- Casts

void SkillXContext::OnResetImp() {
    Clear();
    autoIncSpx = ++s_autoIncSpx;
}

void SkillXContext::Clear() {
    referenceCount = std::max(referenceCount, 0);
    autoIncSpx = spellId = 0;
    sponsorId = targetId = seriesId = 0;
    // Undoes the one reference that AddDamage() took for each entry; the record may go back to its
    // pool here, so the list is emptied right after.
    for (DamageInfo* damage : damageList) damage->DecreaseReferenceCount();
    damageList.clear();
    for (SpellContext* spell : spellList) spell->DecreaseReferenceCount();
    spellList.clear();
    // An empty list is used again by the next cast.
    if (!onSkillTerminated.IsEmpty()) onSkillTerminated.Clear();
    if (!onSkillFreezed.IsEmpty()) onSkillFreezed.Clear();
    hitFlag = isEmpty = isFrozen = false;
    needShowDamage = true;
    deadForce = engine::Vec2(0);
    Position = Destination = engine::zero3;
    hitIndex = 0;
    wasPlayed = false;  // requests that still play count on: they will end
    playMode = SkillPlayMode::InGame;
}

void SkillXContext::OnRequestAssigned() {
    ++requestCount;
    wasPlayed = true;
}

void SkillXContext::Init(int spell, uint32_t sponsor, uint32_t target, uint32_t series) {
    spellId = spell;
    sponsorId = sponsor;
    targetId = target;
    seriesId = series;
    hitIndex = 0;
}

// The first hit is the main target's.
void SkillXContext::AddDamage(DamageInfo* damage, bool needCache) {
    if (damage->IsDeleted()) engine::LogError("deleted damage added");
    damageList.reserve(usualCount);
    // With main target 7 and a list for 9 and 12, a damage for 7 goes to the front; a second one
    // for 7 goes to the end. Once hitIndex has moved, inserting in front would shift the entries
    // under it, so later damages are appended.
    const bool isFirst = hitIndex == 0 && targetId != 0 && damage->targetId == targetId &&
                         !damageList.empty() && damageList[0]->targetId != targetId;
    damageList.insert(isFirst ? damageList.begin() : damageList.end(), damage);
    // Counted before the target is looked up: a damage whose target can't be found still belongs
    // to the cast.
    damage->IncreaseReferenceCount();
    auto* target = dynamic_cast<Actor*>(FindActor(damage->targetId));
    if (!target) return;
    if (needCache) CacheDamageItem(damage, target);
    target->ChangeAnimatorFighting(true);
}

void SkillXContext::CacheDamageItem(DamageInfo* damage, Actor* target) {
    if (!target) target = dynamic_cast<Actor*>(FindActor(damage->targetId));
    if (!target) return;
    SpellCacheItem item = SpellCacheItem::AssignDamage(sponsorId, damage->value, seriesId);
    target->PushSpellCacheItem(&item);
}

void SkillXContext::AddSpellContext(SpellContext* spellCtx) {
    spellCtx->IncreaseReferenceCount();
    spellList.reserve(usualCount);
    spellList.push_back(spellCtx);
}

DamageInfo* SkillXContext::CurrentHitDamage() const {
    return hitIndex < static_cast<int>(damageList.size()) ? damageList[static_cast<size_t>(hitIndex)]
                                                          : nullptr;
}

uint32_t SkillXContext::CurrentHitTarget() const {
    if (const DamageInfo* damage = CurrentHitDamage()) return damage->targetId;
    // Without a damage, the first hit still has the cast's own target; later hits have none.
    return hitIndex == 0 ? targetId : 0;
}

bool SkillXContext::Next() {
    const int count = static_cast<int>(damageList.size());
    // Stops at the count. With two damages, the calls give true at 1, then false at 2, and it
    // stays at 2 from then on.
    hitIndex = std::min(hitIndex + 1, count);
    return hitIndex < count;
}

BaseActor* SkillXContext::FindActor(uint32_t uid) const {
    if (playMode == SkillPlayMode::InGame) return EntityManager::Instance()->FindActor(uid);
    return DressActorManager::Instance()->GetLoadedActor(uid);
}

EntityProxy* SkillXContext::FindProxy(uint32_t uid) const {
    if (playMode == SkillPlayMode::InGame) return EntityManager::Instance()->FindProxy(uid);
    return DressActorManager::Instance()->GetLoadedProxy(uid);
}
