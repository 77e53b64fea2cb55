/*
 * Registers a timeline's spell settings with the type builder of STimelineTrack, so that
 * reflection finds them as fields of the track itself and not inside a nested object.
 */
#include "combat/timeline/timeline_spell.h"

#include "combat/timeline/timeline_assets.h"

// The member pointers belong to TimelineSpell while the builder is for the track; the two fit
// together as long as the track derives from TimelineSpell. Whatever describes the track has to
// call this, or the fields stay unknown to reflection.
void TimelineSpell::DescribeIn(engine::TypeBuilder<STimelineTrack>& type) {
    using S = TimelineSpell;
    // Covers the fields of the struct in the order of their declaration. The compiler catches a
    // name listed here that the struct lacks, but not a field missing from the list, so a new one
    // must be added in both places. No names are given as text: respelling a member, even
    // IconLifeTIme, may cut it off from stored data.
    type.Fields<&S::SpellID, &S::SpellLevelMin, &S::SpellLevelMax, &S::SpellRune, &S::SpellName, &S::Name,
                &S::SpellFlag, &S::SpellDes, &S::MethodEffect, &S::RequireLevel, &S::DefaultSpell, &S::Power,
                &S::Lock, &S::Cacheable, &S::WaitServer, &S::MaxTargetCount, &S::HitMaxTarget,
                &S::InteractRange, &S::SpellType, &S::CastType, &S::LockType, &S::CasterType, &S::SourceType,
                &S::TargetObjectType, &S::TargetLiveState, &S::TargetRelationship, &S::EffectRelationship,
                &S::CantLevelUp, &S::IsSuperSpell, &S::IsNormalAttack, &S::IsRemoteSpell, &S::EnterFightState,
                &S::IsEmptyAttack, &S::CanSilent, &S::Icon, &S::IconRectangle, &S::Action0, &S::HitEffect,
                &S::BulletSpeed, &S::SpellCoolDown, &S::CoolDownGroup1, &S::CoolDownValue1,
                &S::CoolDownGroup2, &S::CoolDownValue2, &S::CoolDownGroup3, &S::CoolDownValue3,
                &S::CoolDownGroup4, &S::CoolDownValue4, &S::CostType, &S::InitCostValue, &S::EffectCostValue,
                &S::LevelUpCostType1, &S::LevelUpMaxCostType1, &S::LevelUpCostValue1, &S::LevelUpCostType2,
                &S::LevelUpMaxCostType2, &S::LevelUpCostValue2, &S::LevelUpCostType3, &S::LevelUpCostValue3,
                &S::NextSpellID, &S::NextSkillID, &S::InitialSkillID, &S::LastSpellID, &S::LastSpellTime,
                &S::MinDistance, &S::MaxDistance, &S::RangeType, &S::RangeParam1, &S::RangeParam2,
                &S::RangeParam3, &S::TransformState, &S::AuraOnTransform, &S::SoulState, &S::RequireSoulLevel,
                &S::CasterHardTime, &S::TargetStiffTime, &S::CasterIgnoreHardTime, &S::DamagePercent,
                &S::DamageValue, &S::FixDamage, &S::AccumulateTime1, &S::AccumulateTime2, &S::AccumulateTime3,
                &S::CanMoveInAccumulate, &S::PrepareTime, &S::HitDelayPrepare, &S::CanMoveInPrepare,
                &S::ChannelTime, &S::ChannelTimeInterval, &S::HitDelayChannel, &S::CanMoveInChannel,
                &S::DeathKnockBackChance, &S::DeathKnockBackSpeed, &S::DeathKnockBackTime,
                &S::BreakCorpseChance, &S::RequireClass, &S::RequireWeapon, &S::Prepare, &S::IconLifeTIme,
                &S::SkillType, &S::TargetDirection, &S::Action1, &S::Action2, &S::Action3, &S::Rating,
                &S::MonsterState>();
}
