#pragma once
// Numbers of spells as the server has them. The spell table's enumerations number some of the same ideas
// otherwise.

#include <cstdint>

namespace SPELL_DEF {

enum class CHAR_SPELL_STATE : int32_t {
    cspsInvalid = 0,
    cspsIdle = 1,
    cspsAccumulating = 2,
    cspsPreparing = 3,
    cspsChanneling = 4,
    cspsBreaking = 5,
    cspsOperating = 6,
    cspsHard = 7,
    cspsTotal = 8,
};
enum class SPELL_TYPE : int32_t {
    sptInvalid = 0,
    sptNone = 1,
    sptPhy = 2,
    sptMag = 3,
    sptSoul = 4,
    sptTotal = 5
};
enum class SPELL_CAST_TYPE : int32_t {
    spctInvalid = 0,
    spctPassive = 1,
    spctActive = 2,
    spctSubSpell = 3,
    spctMethod = 4,
    spctSoulPassive = 5,
    spctTotal = 6,
};
enum class SPELL_LOCK_TYPE : int32_t {
    spltInvalid = 0,
    spltCaster = 1,
    spltCharacter = 2,
    spltDirection = 3,
    spltPos = 4,
    spltTotal = 5,
};
enum class SPELL_RANGE_TYPE : int32_t {
    sprtInvalid = 0,
    sprtNoRange = 1,
    sprtCircle = 2,
    sprtSector = 3,
    sprtRectangle = 4,
    sprtTotal = 5,
};
enum class SPELL_TARGET_RELATIONSHIP_TYPE : int32_t {
    sptrtInvalid = 0,
    sptrtCaster = 1,
    sptrtFriendly = 2,
    sptrtEnemy = 3,
    sptrtTotal = 4,
};
enum class SPELL_TARGET_LIVESTATE_TYPE : int32_t {
    sptltInvalid = 0,
    sptltBoth = 1,
    sptltLive = 2,
    sptltDeath = 3,
    sptltTotal = 4,
};
enum class SPELL_EFFECT_RELATIONSHIP_TYPE : int32_t {
    spertInvalid = 0,
    spertFriendly = 1,
    spertEnemy = 2,
    spertBoth = 3,
    spertTotal = 4,
};
enum class SPELL_ROUND_TABLE_TYPE : int32_t {
    sprttInvalid = 0,
    sprttCritical = 1,
    sprttPierce = 2,
    sprttMiss = 3,
    sprttNormal = 4,
    sprttTotal = 5,
    sprttExtraDead = 10,
    sprttExtraRevive = 11,
    sprttExtraImune = 12,
    sprttExtraAbsorb = 13,
    sprttExtraExhaustion = 14,
};
enum class MISSILE_MOVE_TYPE : int32_t {
    mmtInvalid = 0,
    mmtLine = 1,
    mmtStatic = 2,
    mmtLockTarget = 3,
    mmtTotal = 4
};
enum class TALENT_TYPE : int32_t {
    ttInvalid = 0,
    ttLearnSpell = 1,
    ttLearnSuperSpell = 2,
    ttModifySpell = 3,
    ttModifyChar = 4,
    ttTotal = 5,
};
enum class AURA_TYPE : int32_t { atInvalid = 0, atBuff = 1, atDebuff = 2, atSystem = 3, atClient = 4 };
enum class SPELL_EFFECT_VALUE_TYPE : int32_t {
    spevtInvalid = 0,
    spevtHp = 1,
    spevtSp = 2,
    spevtAp = 3,
    spevtTotal = 4
};
enum class SPELL_SOURCE_TYPE : int32_t {
    sstInvalid = 0,
    sstNone = 1,
    sstClass = 2,
    sstTreasure = 3,
    sstSoul = 4,
    sstSpellbook = 5,
};
enum class SPELL_COST_TYPE : int32_t { sctInvalid = 0, sctHp = 1, sctMp = 2, sctSp = 3 };

}  // namespace SPELL_DEF
