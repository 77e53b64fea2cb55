#pragma once
// What designers choose from when they draw a spell's effects.

#include "engine/reflect/enum.h"

TARN_ENUM(ModifierType, int32_t, mtInvalid, mtCharacter, mtBullet, mtMissile)
TARN_ENUM(ModifierEventType, int32_t, metInvalid, metBeforeApplyDamageAsCaster, metBeforeApplyDamageAsTarget,
          metOnCharCastSuccess, metBeforeDieAsTarget, metBeforeDieAsCaster, metBeforeSpEmptyAsTarget)
TARN_ENUM(AuraDisplayType, int32_t, NotVisible, SelfVisible, FriendVisible, AllVisible)
TARN_ENUM(BulletDamageType, int32_t, bdtInvalid, bdtDirect, bdtPhysic, bdtMagic, bdtSoul, bdtTotal)
TARN_ENUM(BulletEffectType, int32_t, betInvalid, betDamage, betHeal, betHeal_Mp, betNone, betTotal)
TARN_ENUM(VariableType, int32_t, Invalid, String, Int, Float, Bool, BulletDamageType, BulletEffectType,
          BuffEffectType, CharAttributeType, Aura, Missile)

// What a rule sets.
TARN_ENUM(Aura_Rule_Field, int32_t, Invalid, LifeTime, IntervalTime)
TARN_ENUM(Missile_Rule_Field, int32_t, Invalid, MoveSpeed, LifeTime, DelayTime, IntervalTime)
TARN_ENUM(Modifier_Rule_Field, int32_t, Invalid, Param1, Param2, Param3, Param4)
TARN_ENUM(Spell_Rule_Field, int32_t, Invalid, Power, DamagePercent, FixDamage, InitCostValue,
          LevelUpCostValue1, LevelUpCostValue2)

// cmi: changes a character; bmi: a hit; mmi: a missile.
TARN_ENUM(ModifierIDType, int32_t, cmiInvalid, cmiAddAttrA, cmiAddAttrB, cmiAddExp, cmiDirectAddSpell,
          cmiReplaceSpell, cmiModifySpell, cmiCreateBullet, cmiCreateRandomBullet, cmiSpawnStaticMissile,
          cmiSpawnLineMissile, cmiLockTargetSpawnLineMissile, cmiAddAuraToTarget, cmiAddAuraToCaster,
          cmiAddAuraToDummy, cmiDirectChangeHp, cmiDirectChangeMp, cmiDirectChange3p,
          cmiCastSubSpellByAuraCaster, cmiCastSubSpell, cmiIncControlFlag, cmiRemoveAllDebuff,
          cmiRemoveAuraFromCaster, cmiRemoveAuraFromTarget, cmiRemoveAuraFlagFromCaster,
          cmiRemoveAuraFlagFromTarget, cmiClearMissileFromCaster, cmiReplaceMissileFromCaster,
          cmiResetSpellCoolDown, cmiDash, cmiDashToTarget, cmiTeleportToTarget, cmiSubSpellCoolDown,
          cmiCheckCastingNormalAttack, cmiCheckFightState, cmiAuraEffect, cmiCheckHp, cmiSummonNpc,
          cmiSubCoolDownTypeSpell, cmiChangeAuraParam, cmiCheckIsRemoteSpell, cmiDirectChangeSp,
          cmiEnterSoulState, cmiLeaveSoulState, cmiCheckCastingSuperSpell, cmiPetAttachDummy, cmiTransform,
          cmiCheckAura, cmiDirectChangeAp, cmiJumpToScene, cmiJumpReturnToPos, cmiSetHasMolderDamage,
          cmiRandom, cmiCapture, cmiNewTransform, cmiNewLeaveTransform, bmiBaseDamageValue,
          bmiExtraDamageValue, bmiElementDamageValue, bmiBaseHealValue, bmiExtraHealValue, bmiTargetKnockBack,
          bmiTargetKnockFly, bmiRandom, bmiModifyEffectValue, bmiAddTargetCoolDown, bmiCheckTargetCoolDown,
          bmiCheckDistanceLessThan, bmiAddAuraToCaster, bmiAddAuraToTarget, bmiChangeCasterHpByDamageValue,
          bmiCheckTargetAura, bmiCheckCasterHp, bmiCheckTargetHp, bmiCheckCritical, bmiCheckPierce,
          bmiCheckMiss, bmiCheckNormal, bmiCheckControlFlag, bmiSetCritical, bmiSetPierce, bmiSetMiss,
          bmiSetNormal, bmiAbsorbDamage, bmiTauntTarget, bmiSubCoolDownTypeSpell, bmiCheckCastingNormalAttack,
          bmiIncControlFlag, bmiRemoveAuraFromTarget, bmiRemoveAuraFromCaster, bmiRemoveAuraFlagFromCaster,
          bmiRemoveAuraFlagFromTarget, bmiRemoveAllDebuff, bmiCastSubSpellByAuraTarget, bmiCheckIsRemoteSpell,
          bmiRemainCurHp2Target, bmiCastSubSpell, bmiCheckCasterClass, bmiCheckCasterHasAuraType,
          bmiCheckTargetHasAuraType, bmiCheckCastingSuperSpell, mmiScanAndCreateBullet, mmiCastSubSpell,
          mmiCreateStaticMissile, mmiCreateLineMissile)
