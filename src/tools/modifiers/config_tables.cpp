/*
 * Describes the columns of the modifier and spell tables and offers two operations on the spell
 * rows. Both take SpellID as the key and favour the first row that has it, so GetItemByID finds
 * equal content before and after RemoveDuplicated. No index is kept: a lookup walks DataList, and
 * changes to the rows take effect at once.
 */
#include "tools/modifiers/config_tables.h"

#include <unordered_set>

void ModifierConfigElement::Describe(engine::TypeBuilder<ModifierConfigElement>& type) {
    using E = ModifierConfigElement;
    type.Fields<&E::ModifierID, &E::ModifierType, &E::Description, &E::HasRule, &E::Width, &E::Param1Type,
                &E::Param1Desc, &E::Param2Type, &E::Param2Desc, &E::Param3Type, &E::Param3Desc,
                &E::Param4Type, &E::Param4Desc>();
}

void ModifierConfigTable::Describe(engine::TypeBuilder<ModifierConfigTable>& type) {
    type.Fields<&ModifierConfigTable::DataList>();
}

// Keeps the order of the struct. A new column has to be added in both places, as nothing reports
// one that is left out here.
void SpellConfigElement::Describe(engine::TypeBuilder<SpellConfigElement>& type) {
    using E = SpellConfigElement;
    type.Fields<
        &E::SpellID, &E::SpellRune, &E::SpellName, &E::Name, &E::SpellDes, &E::MethodEffect, &E::RequireLevel,
        &E::DefaultSpell, &E::Power, &E::MaxTargetCount, &E::HitMaxTarget, &E::InteractRange,
        &E::TargetObjectType, &E::CantLevelUp, &E::IsSuperSpell, &E::IsNormalAttack, &E::IsRemoteSpell,
        &E::EnterFightState, &E::IsEmptyAttack, &E::Icon, &E::IconRectangle, &E::Action0, &E::HitEffect,
        &E::BulletSpeed, &E::SpellCoolDown, &E::CoolDownGroup1, &E::CoolDownValue1, &E::CoolDownGroup2,
        &E::CoolDownValue2, &E::CoolDownGroup3, &E::CoolDownValue3, &E::CoolDownGroup4, &E::CoolDownValue4,
        &E::CostType, &E::InitCostValue, &E::EffectCostValue, &E::LevelUpCostType1, &E::LevelUpMaxCostType1,
        &E::LevelUpCostValue1, &E::LevelUpCostType2, &E::LevelUpMaxCostType2, &E::LevelUpCostValue2,
        &E::LevelUpCostType3, &E::LevelUpCostValue3, &E::NextSpellID, &E::NextSkillID, &E::InitialSkillID,
        &E::LastSpellID, &E::LastSpellTime, &E::MinDistance, &E::MaxDistance, &E::RangeParam1,
        &E::RangeParam2, &E::RangeParam3, &E::AuraOnTransform, &E::RequireSoulLevel, &E::CasterHardTime,
        &E::TargetStiffTime, &E::CasterIgnoreHardTime, &E::DamageValue, &E::FixDamage, &E::AccumulateTime1,
        &E::AccumulateTime2, &E::AccumulateTime3, &E::CanMoveInAccumulate, &E::PrepareTime,
        &E::HitDelayPrepare, &E::CanMoveInPrepare, &E::ChannelTime, &E::ChannelTimeInterval,
        &E::HitDelayChannel, &E::CanMoveInChannel, &E::DeathKnockBackChance, &E::DeathKnockBackSpeed,
        &E::DeathKnockBackTime, &E::BreakCorpseChance>();
}

void SpellConfigTable::Describe(engine::TypeBuilder<SpellConfigTable>& type) {
    type.Fields<&SpellConfigTable::DataList>();
}

// The insert tells whether the ID was new, and a row whose ID was already there goes: 5, 7, 5, 9
// becomes 5, 7, 9. The set is captured by reference because the algorithm may copy the predicate,
// and the copies must share it.
void SpellConfigTable::RemoveDuplicated() {
    std::unordered_set<int> seen;
    std::erase_if(DataList,
                  [&seen](const SpellConfigElement& row) { return !seen.insert(row.SpellID).second; });
}

// Gives null when no row matches. The pointer leads into DataList, so adding or removing rows can
// leave it dangling.
const SpellConfigElement* SpellConfigTable::GetItemByID(int spellId) const {
    for (const SpellConfigElement& row : DataList) {
        if (row.SpellID == spellId) return &row;
    }
    return nullptr;
}
