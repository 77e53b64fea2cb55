/*
 * Decides for actors and doodads what a hit does, which spells may target them and how they react.
 * The strategies keep no state: each answer comes from the entity, the spell row and the cast
 * passed in. Actors take damage and pass through a chain of target checks, while doodads read
 * their reaction from their table row.
 */
#include "combat/skills/skill_strategy.h"

#include "combat/skills/skill_contexts.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/npcs.h"
#include "data/schema/spells.h"
#include "entity/model/doodad.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

// Also empties the caller's struct, so nothing of a former reaction is left in it.
bool SkillStrategy::DefaultReaction(ReactionParam& reaction) {
    reaction = {};
    return false;
}

// --- Actors

void SkillStrategyActor::OnHit(Entity* entity, SkillXContext* skillCtx, SpellContext* spellCtx) {
    if (spellCtx && !spellCtx->DamageInfo()) {
        LogMgr::LogAlert("no damage info in spell context");
        return;
    }
    auto* actor = dynamic_cast<Actor*>(entity);
    if (!actor || !skillCtx) return;
    // Somebody may die of the hit, and the cast end with him.
    const Hold<SkillXContext> cast(skillCtx);
    // Without a spell context the damage comes from the cast's current hit. It is held because the
    // calls below may end the cast it belongs to.
    const Hold<DamageInfo> damage(spellCtx ? spellCtx->DamageInfo() : cast->CurrentHitDamage());
    if (!damage) return;
    // Only a hit that lands on a hurting actor turns him to the sponsor, and only if the sponsor
    // has a body to be found.
    if (!damage->IsMiss() && actor->IsHurting() && actor->Proxy()) {
        const EntityProxy* sponsor = cast->FindProxy(cast->SponsorId());
        if (sponsor) actor->Proxy()->GetTransform()->LookAt(sponsor->GetTransform()->Position());
    }
    damage->needShowDamage = cast->needShowDamage;
    const PoolRef<Actor> struck(actor);
    actor->OnSkillDamage(damage->DamageValue(), cast->SeriesId(), damage.Get(), cast->SponsorId());
    // OnSkillDamage may have removed the actor; the reference tells whether he is still there to
    // be used.
    if (struck) actor->CheckoutSpellCacheItem(cast.Get(), damage->UseOut());
}

bool SkillStrategyActor::IsCaptureSkill(int skillId) {
    return std::find(std::begin(captureSkills), std::end(captureSkills), skillId) != std::end(captureSkills);
}

bool SkillStrategyActor::IsValidTarget(Entity* entity, const VoskStaticDataSpellEle* row) {
    const Actor* controlled = game::Controlled();
    auto* actor = dynamic_cast<Actor*>(entity);
    if (!controlled || !actor || !actor->Proxy()) return false;
    // Without a spell the question is only whether he lives.
    if (!row) return !actor->IsDeadByServer();
    // An actor standing in a safe area is refused for each spell, friendly ones too.
    if (LevelManager::Instance()->IsPointInsideGridLayer(static_cast<int>(MapGridLayer::SafeArea),
                                                         actor->Proxy()->GetTransform()->Position())) {
        return false;
    }
    if (row->targetRelationship == TargetRelationship::sptrtEnemy && actor->IsFriend()) return false;
    if (row->targetRelationship == TargetRelationship::sptrtFriendly && !actor->IsFriend()) return false;
    // Spells for the dead are settled here. Spell 1 needs an NPC with soulCatchable, and a capture
    // skill one with captureable: 80016 on a dead NPC without it gives false. Dead actors who are
    // not NPCs pass.
    if (row->targetLiveState == TargetLiveState::sptltDeath) {
        if (!actor->IsDeadByServer()) return false;
        const auto* npc = dynamic_cast<const Npc*>(actor);
        if (npc && row->spellID == 1) return npc->soulCatchable;
        return !npc || !IsCaptureSkill(row->spellID) || npc->captureable;
    }
    // A spell cast on a character cannot be aimed at the controlled actor himself.
    if (row->lockType == LockType::spltCharacter && actor == controlled) return false;
    return !actor->IsDeadByServer();
}

// --- Doodads

namespace {

// Null for an entity that is no doodad or has no appear data yet; both callers have an answer for
// that.
const VoskStaticDataDoodadEle* DoodadRow(Entity* entity) {
    const auto* doodad = dynamic_cast<const Doodad*>(entity);
    if (!doodad || !doodad->AppearData()) return nullptr;
    return game::Row(&VoskStaticDataCenter::doodadTable, doodad->AppearData()->doodad_template_id);
}

}  // namespace

bool SkillStrategyDoodad::DoReactionSpell(Entity* entity, ReactionParam& reaction) {
    const auto* row = DoodadRow(entity);
    if (!row) return DefaultReaction(reaction);
    reaction = {row->react.Get(), row->operationTime};
    return true;
}

// A doodad without a row is not cached, whereas actors always are.
bool SkillStrategyDoodad::NeedCacheDie(Entity* entity) {
    const auto* row = DoodadRow(entity);
    return row && row->Cacheable;
}
