/*
 * Holds the rows of two editor tables, each a plain struct in a public vector of a class derived
 * from BaseTable. Only the spell table has methods beyond Describe. Of these, RemoveDuplicated
 * shifts rows, so it belongs before any GetItemByID whose pointer is kept.
 */
#pragma once
// What the designers' editor knows of modifiers and spells.

#include "combat/timeline/timeline_spell.h"  // TargetType
#include "data/base_table.h"
#include "data/schema/enums/spells.h"  // SpellCostType
#include "tools/modifiers/modifier_types.h"

// How it shows the parameters of one kind of modifier.
struct ModifierConfigElement {
    static void Describe(engine::TypeBuilder<ModifierConfigElement>& type);
    // A string, whereas spells have a number as their key. The member after it bears the name of
    // its enum, which is why that type is written with "::".
    std::string ModifierID;
    ::ModifierType ModifierType = ::ModifierType::mtInvalid;
    std::string Description;
    bool HasRule = false;
    int32_t Width = 0;
    // Type and description come in four fixed pairs; a fifth parameter needs a new pair here and
    // in Describe.
    VariableType Param1Type{};
    std::string Param1Desc;
    VariableType Param2Type{};
    std::string Param2Desc;
    VariableType Param3Type{};
    std::string Param3Desc;
    VariableType Param4Type{};
    std::string Param4Desc;
};

// Has no lookup and no removal of duplicates, so code that needs a row has to search DataList
// itself.
class ModifierConfigTable : public MMO::BaseTable {
    TARN_TYPE(ModifierConfigTable, MMO::BaseTable, "ModifierConfigTable")
  public:
    static void Describe(engine::TypeBuilder<ModifierConfigTable>& type);
    std::vector<ModifierConfigElement> DataList;
};

struct SpellConfigElement {
    static void Describe(engine::TypeBuilder<SpellConfigElement>& type);
    // SpellID is the key for both methods of the table. Rows left at the default 0 count as the
    // same spell, and RemoveDuplicated keeps just one of them.
    int32_t SpellID = 0, SpellRune = 0;
    std::string SpellName, Name, SpellDes, MethodEffect;
    int32_t RequireLevel = 0;
    bool DefaultSpell = false;
    int32_t Power = 0, MaxTargetCount = 0, HitMaxTarget = 0, InteractRange = 0;
    // The braces set the enum to its value 0, whether or not an enumerator has that value.
    TargetType TargetObjectType{};
    bool CantLevelUp = false, IsSuperSpell = false, IsNormalAttack = false, IsRemoteSpell = false,
         EnterFightState = false, IsEmptyAttack = false;
    std::string Icon, IconRectangle, Action0, HitEffect;
    int32_t BulletSpeed = 0, SpellCoolDown = 0;
    // Four pairs of group and value in separate columns, so code that handles them all has to name
    // each one.
    int32_t CoolDownGroup1 = 0, CoolDownValue1 = 0, CoolDownGroup2 = 0, CoolDownValue2 = 0,
            CoolDownGroup3 = 0, CoolDownValue3 = 0, CoolDownGroup4 = 0, CoolDownValue4 = 0;
    SpellCostType CostType{};
    // The level-up costs come in three sets, but the third has no LevelUpMaxCostType, so the sets
    // can't be treated quite alike.
    int32_t InitCostValue = 0, EffectCostValue = 0, LevelUpCostType1 = 0, LevelUpMaxCostType1 = 0,
            LevelUpCostValue1 = 0, LevelUpCostType2 = 0, LevelUpMaxCostType2 = 0, LevelUpCostValue2 = 0,
            LevelUpCostType3 = 0, LevelUpCostValue3 = 0, NextSpellID = 0, NextSkillID = 0, InitialSkillID = 0,
            LastSpellID = 0, LastSpellTime = 0, MinDistance = 0, MaxDistance = 0, RangeParam1 = 0,
            RangeParam2 = 0, RangeParam3 = 0, AuraOnTransform = 0, RequireSoulLevel = 0, CasterHardTime = 0,
            TargetStiffTime = 0;
    bool CasterIgnoreHardTime = false;
    float DamageValue = 0, FixDamage = 0;
    int32_t AccumulateTime1 = 0, AccumulateTime2 = 0, AccumulateTime3 = 0;
    bool CanMoveInAccumulate = false;
    int32_t PrepareTime = 0, HitDelayPrepare = 0;
    bool CanMoveInPrepare = false;
    int32_t ChannelTime = 0, ChannelTimeInterval = 0, HitDelayChannel = 0;
    bool CanMoveInChannel = false;
    int32_t DeathKnockBackChance = 0, DeathKnockBackSpeed = 0, DeathKnockBackTime = 0, BreakCorpseChance = 0;
};

class SpellConfigTable : public MMO::BaseTable {
    TARN_TYPE(SpellConfigTable, MMO::BaseTable, "SpellConfigTable")
  public:
    static void Describe(engine::TypeBuilder<SpellConfigTable>& type);
    std::vector<SpellConfigElement> DataList;  // a row for each spell

    void RemoveDuplicated();  // the first of each spell stays
    // Null when the spell isn't in the table; takes time in proportion to the number of rows.
    const SpellConfigElement* GetItemByID(int spellId) const;
};
