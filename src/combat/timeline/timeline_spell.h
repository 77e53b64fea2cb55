/*
 * Holds the designer's copy of a spell's settings: a plain struct of fields with defaults and one
 * static function. DescribeIn registers those fields with the builder of STimelineTrack, so they
 * are described as if the track had declared them. Each field has an initialiser or a default
 * constructor, so a setting absent from the data still has a definite value.
 */
#pragma once
// What a timeline's designer was shown of the spell that it is for. Playing takes nothing from here: the spell
// table counts.

#include <string>

#include "combat/skills/spell_def.h"
#include "data/schema/enums/spells.h"
#include "engine/reflect/type_info.h"

// A forward declaration is enough here, as DescribeIn only takes a reference to the builder;
// timeline_spell.cpp includes timeline_assets.h for the rest.
class STimelineTrack;

// No explicit values are given, so the order of the names decides them; a new name belongs at the
// end, or stored numbers would change their meaning.
TARN_ENUM(TargetType, int32_t, Invalid, Role, Npc, RoleAndNpc)

struct TimelineSpell {
    static void DescribeIn(
        engine::TypeBuilder<STimelineTrack>& type);  // its fields lie among the track's own

    int32_t SpellID = 0, SpellLevelMin = 1, SpellLevelMax = 1, SpellRune = 0;
    std::string SpellName, Name, SpellFlag, SpellDes, MethodEffect;
    int32_t RequireLevel = 1;
    bool DefaultSpell = false;
    int32_t Power = 0;
    bool Lock = false, Cacheable = false, WaitServer = false;
    int32_t MaxTargetCount = 0, HitMaxTarget = 0, InteractRange = 0;
    // Empty braces set an enum to its zero value, whichever name that has. The leading :: on
    // CasterType below is needed because the member of the same name hides the type inside the
    // struct.
    SPELL_DEF::SPELL_TYPE SpellType{};
    SPELL_DEF::SPELL_CAST_TYPE CastType{};
    SPELL_DEF::SPELL_LOCK_TYPE LockType{};
    ::CasterType CasterType{};
    SPELL_DEF::SPELL_SOURCE_TYPE SourceType{};
    ::TargetType TargetObjectType{};
    // A named default, as EffectRelationship has too, doesn't depend on which enumerator is zero.
    SPELL_DEF::SPELL_TARGET_LIVESTATE_TYPE TargetLiveState =
        SPELL_DEF::SPELL_TARGET_LIVESTATE_TYPE::sptltLive;
    SPELL_DEF::SPELL_TARGET_RELATIONSHIP_TYPE TargetRelationship{};
    SPELL_DEF::SPELL_EFFECT_RELATIONSHIP_TYPE EffectRelationship =
        SPELL_DEF::SPELL_EFFECT_RELATIONSHIP_TYPE::spertEnemy;
    bool CantLevelUp = false, IsSuperSpell = false, IsNormalAttack = false, IsRemoteSpell = false,
         EnterFightState = false, IsEmptyAttack = false, CanSilent = false;
    std::string Icon, IconRectangle, Action0, HitEffect;
    int32_t BulletSpeed = 0, SpellCoolDown = 0, CoolDownGroup1 = 0, CoolDownValue1 = 0, CoolDownGroup2 = 0,
            CoolDownValue2 = 0, CoolDownGroup3 = 0, CoolDownValue3 = 0, CoolDownGroup4 = 0,
            CoolDownValue4 = 0;
    ::SpellCostType CostType{};
    // The third level-up cost has no maximum beside it, unlike the first two.
    int32_t InitCostValue = 0, EffectCostValue = 0, LevelUpCostType1 = 0, LevelUpMaxCostType1 = 0,
            LevelUpCostValue1 = 0, LevelUpCostType2 = 0, LevelUpMaxCostType2 = 0, LevelUpCostValue2 = 0,
            LevelUpCostType3 = 0, LevelUpCostValue3 = 0, NextSpellID = 0, NextSkillID = 0, InitialSkillID = 0,
            LastSpellID = 0, LastSpellTime = 0, MinDistance = 0, MaxDistance = 0;
    SPELL_DEF::SPELL_RANGE_TYPE RangeType{};
    int32_t RangeParam1 = 0, RangeParam2 = 0, RangeParam3 = 0, TransformState = 0, AuraOnTransform = 0,
            SoulState = 0, RequireSoulLevel = 0, CasterHardTime = 0, TargetStiffTime = 0;
    bool CasterIgnoreHardTime = false;
    float DamagePercent = 0, DamageValue = 0, FixDamage = 0;
    int32_t AccumulateTime1 = 0, AccumulateTime2 = 0, AccumulateTime3 = 0;
    bool CanMoveInAccumulate = false;
    int32_t PrepareTime = 0, HitDelayPrepare = 0;
    bool CanMoveInPrepare = false;
    int32_t ChannelTime = 0, ChannelTimeInterval = 0, HitDelayChannel = 0;
    bool CanMoveInChannel = false;
    int32_t DeathKnockBackChance = 0, DeathKnockBackSpeed = 0, DeathKnockBackTime = 0, BreakCorpseChance = 0;
    COMMON_DEF::ROLE_CLASS_TYPE RequireClass = COMMON_DEF::ROLE_CLASS_TYPE::rcltInvalid;
    std::string RequireWeapon;
    bool Prepare = false;
    std::string IconLifeTIme, SkillType, TargetDirection, Action1, Action2, Action3;
    int32_t Rating = 0, MonsterState = 0;
};
