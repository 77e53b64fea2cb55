/*
 * Holds what all entities share: components in a table by type, the flags of life and death, and
 * the reports of damage. Attach fills a slot and GetCom reads it, while RemoveCom and OnDelete
 * clean components without emptying their slots. OnResetImp cleans them again and begins a new use
 * under a new id.
 */
#include "entity/model/entity.h"

#include <stdexcept>

#include "combat/skills/skill_contexts.h"
#include "combat/skills/skill_manager.h"
#include "core/log.h"
#include "core/wrap_add.h"
#include "engine/base/format.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/entity_proxy.h"
#include "entity/strategies/interact_strategy.h"
#include "hud/text/skill_helper.h"
#include "world/game.h"

namespace {

std::string_view NameOf(EntityComType type) {
    return DescribeEnum(type).NameOf(static_cast<int64_t>(type));
}

// OnDelete runs before Reset, so the component can still use its state to let go of things.
// isRemoved is cleared last, which makes it available again.
void Clean(EntityCom* com) {
    if (!com) return;
    com->OnDelete();
    com->Reset();
    com->isRemoved = false;
}

}  // namespace

const uint32_t& EntityCom::Generation() const {
    return Entity ? Entity->Generation() : SelfRecyleObject::Generation();
}

void Entity::OnResetImp() {
    // Whoever was captured goes on gathering flags and auras between its delete and its disappearance.
    for (EntityCom* com : comDic) Clean(com);
    entity_id = global_entity_id = WrapAdd(global_entity_id, 1);
    UID = 0;
    deleted = false;
    isVisibleAfterOptimized = true;
    isDead = false;
    isDeadByServer = false;
    soulLevel = 0;
    skillStrategy = nullptr;
    interactStrategy = nullptr;
    componentStrategy = nullptr;
}

void Entity::Attach(EntityCom* com) {
    EntityCom*& place = comDic[static_cast<size_t>(com->ComType())];
    // The slot is tested before anything is linked, so a refused component doesn't get this entity
    // as its owner.
    if (place)
        throw std::invalid_argument(engine::Format("Com:{0} has been added already", NameOf(com->ComType())));
    com->Entity = this;
    place = com;
}

EntityCom* Entity::GetCom(EntityComType type) const {
    const auto index = static_cast<size_t>(type);
    EntityCom* com = index < comDic.size() ? comDic[index] : nullptr;
    // A removed component still fills its slot but counts as absent, as does a type beyond the
    // table.
    if (!com || com->isRemoved)
        throw std::invalid_argument(engine::Format("Com:{0} has't been Added!", NameOf(type)));
    return com;
}

void Entity::RemoveCom(EntityComType type) {
    EntityCom* com = GetCom(type);
    Clean(com);
    // Must follow Clean, which clears the mark. A second removal in the same use throws in GetCom.
    com->isRemoved = true;
}

void Entity::OnDelete(float) {
    if (!deleted) {
        for (EntityCom* com : comDic) Clean(com);
    }
    deleted = true;
}

void Entity::SetIsDeadByServer(bool value) {
    // The flag changes first, so that the collider is refreshed with the new value in place.
    isDeadByServer = value;
    if (::EntityProxy* body = EntityProxy()) body->RefreshCollider();
}

void Entity::SetSoulLevel(int value) {
    if (value < 1) LogMgr::LogAlertFormat("entity {0} soul level error: {1}, convert to {2}", UID, value, 1);
    soulLevel = std::max(1, value);
}

void Entity::SetLocked(bool locked) {
    if (interactStrategy) interactStrategy->SetTargetShow(this, locked);
}

void Entity::RegisterWarmUpMe(int spec) {
    EntityManager::Instance()->RegisterWarmUpAnim(this, spec);
}

void Entity::OnSkillDamage(int hp_change, uint32_t series_id, DamageInfo* damageInfo, uint32_t sponsor_id) {
    if (!damageInfo) return;
    if (isDeadByServer && SkillManager::Instance()->DebugEnable) {
        LogMgr::LogAlertFormat("目标 {0} 死亡之后还受到伤害 {1}, series_id {2}", UID, hp_change, series_id);
    }
    // Only the floating number depends on this flag; the fight side below hears of every hit that
    // has a DamageInfo.
    if (damageInfo->needShowDamage) {
        SkillHelper::CreateHurtNumber(UID, hp_change, damageInfo->damage_type, damageInfo->round_table_type,
                                      sponsor_id);
    }
    game::CallFight("OnSkillDamage", UID, hp_change, series_id, damageInfo->round_table_type,
                    damageInfo->damage_type, damageInfo->value_type);
}
