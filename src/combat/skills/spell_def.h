/*
 * Lists the server's enumerations for spells, missiles, talents and auras through TARN_ENUM, which
 * leaves them open to reflection by name. They hold no logic. Their values must agree with what
 * the server sends, so a change here has to go with one there.
 */
#pragma once
// Numbers of spells as the server has them. The spell table's enumerations number some of the same ideas
// otherwise.

#include "engine/reflect/enum.h"

namespace SPELL_DEF {

// But for SPELL_ROUND_TABLE_TYPE the lists give no numbers, so a name's place decides its value:
// one put in the middle shifts those behind it. Where a Total closes such a list it equals the
// count of names before it, here 8. In SPELL_ROUND_TABLE_TYPE sprttTotal is 5, yet the extra
// results go on from 10, so it is no upper bound there.
TARN_ENUM(CHAR_SPELL_STATE, int32_t, cspsInvalid, cspsIdle, cspsAccumulating, cspsPreparing, cspsChanneling,
          cspsBreaking, cspsOperating, cspsHard, cspsTotal)
TARN_ENUM(SPELL_TYPE, int32_t, sptInvalid, sptNone, sptPhy, sptMag, sptSoul, sptTotal)
TARN_ENUM(SPELL_CAST_TYPE, int32_t, spctInvalid, spctPassive, spctActive, spctSubSpell, spctMethod,
          spctSoulPassive, spctTotal)
TARN_ENUM(SPELL_LOCK_TYPE, int32_t, spltInvalid, spltCaster, spltCharacter, spltDirection, spltPos, spltTotal)
TARN_ENUM(SPELL_RANGE_TYPE, int32_t, sprtInvalid, sprtNoRange, sprtCircle, sprtSector, sprtRectangle,
          sprtTotal)
TARN_ENUM(SPELL_TARGET_RELATIONSHIP_TYPE, int32_t, sptrtInvalid, sptrtCaster, sptrtFriendly, sptrtEnemy,
          sptrtTotal)
TARN_ENUM(SPELL_TARGET_LIVESTATE_TYPE, int32_t, sptltInvalid, sptltBoth, sptltLive, sptltDeath, sptltTotal)
TARN_ENUM(SPELL_EFFECT_RELATIONSHIP_TYPE, int32_t, spertInvalid, spertFriendly, spertEnemy, spertBoth,
          spertTotal)
TARN_ENUM(SPELL_ROUND_TABLE_TYPE, int32_t, sprttInvalid = 0, sprttCritical = 1, sprttPierce = 2,
          sprttMiss = 3, sprttNormal = 4, sprttTotal = 5, sprttExtraDead = 10, sprttExtraRevive = 11,
          sprttExtraImune = 12, sprttExtraAbsorb = 13, sprttExtraExhaustion = 14)
TARN_ENUM(MISSILE_MOVE_TYPE, int32_t, mmtInvalid, mmtLine, mmtStatic, mmtLockTarget, mmtTotal)
TARN_ENUM(TALENT_TYPE, int32_t, ttInvalid, ttLearnSpell, ttLearnSuperSpell, ttModifySpell, ttModifyChar,
          ttTotal)
TARN_ENUM(AURA_TYPE, int32_t, atInvalid, atBuff, atDebuff, atSystem, atClient)
TARN_ENUM(SPELL_EFFECT_VALUE_TYPE, int32_t, spevtInvalid, spevtHp, spevtSp, spevtAp, spevtTotal)
TARN_ENUM(SPELL_SOURCE_TYPE, int32_t, sstInvalid, sstNone, sstClass, sstTreasure, sstSoul, sstSpellbook)
TARN_ENUM(SPELL_COST_TYPE, int32_t, sctInvalid, sctHp, sctMp, sctSp)

// The protocol's description of these, which the client does without.
struct SpellDef {
    // Null for whoever asks, so test it before use.
    static constexpr const void* Descriptor = nullptr;
};

}  // namespace SPELL_DEF
