#pragma once
// Numbers that the server, the tables and the scripts share with the entity model.

#include <cstdint>

#include "engine/reflect/enum.h"

// The kind of a unique id: its top four bits.
TARN_ENUM(ObjectType, int32_t, invalid = -1, role = 0, npc = 1, doodad = 3, missile = 4, drop = 5,
          roleDummy = 6, fakeRole = 7, fakePet = 8, total = 9, pet = 10, client = 15)
constexpr ObjectType KindOf(uint32_t uid) {
    return static_cast<ObjectType>(uid >> 28);
}

TARN_ENUM(NPC_TYPE, int32_t, INVALID = 0, NPC = 1, MONSTER = 2, BOSS = 3, MULTI_TARGET = 4, ELITE_MONSTER = 5,
          NEW_ELITE_MONSTER = 6, CAR = 7, LIGHT_WALL = 8)

TARN_ENUM(BossEventType, int32_t, Appear, Disappear, Die, DieFinish)

// What a control flag of the server forbids or grants; counted by OperationCom.
TARN_ENUM(OperationType, int32_t, NoControl, NoMove, NoSpell, NoAttack, NoUseItem, NoSoul, Invisible,
          DetectInvisible, NoneTargetable, ImuneToControl, SpEmpty, SuperStun, SuperPose, Normal, Count)

namespace COMMON_DEF {
// As the protocol has it; the framework's own below agrees with it up to 10.
TARN_ENUM(CHAR_MOVE_STATE, int32_t, cmsInvalid, cmsActiveMoveBegin, cmsStand, cmsRun, cmsMove,
          cmsActiveMoveEnd, cmsDie, cmsPassiveMoveBegin, cmsDash, cmsKnockBack, cmsDieKnockBack, cmsKnockFly,
          cmsKnockFlyBlocked, cmsKnockFlyRecover, cmsPassiveMoveEnd)
}  // namespace COMMON_DEF

namespace TarnGame {
TARN_ENUM(CHAR_MOVE_STATE, int32_t, cmsInvalid, cmsActiveMoveBegin, cmsStand, cmsRun, cmsMove,
          cmsActiveMoveEnd, cmsDie, cmsPassiveMoveBegin, cmsDash, cmsKnockBack, cmsDieKnockBack,
          cmsPassiveMoveEnd)
}  // namespace TarnGame

TARN_ENUM(SCENE_OBJECT_APPEAR_TYPE, int32_t, soatInvalid, soatLogin, soatInRange, soatSpawn, soatRevive)

TARN_ENUM(DOODAD_STATE, int32_t, dsInvalid, dsNormal, dsDestroyed)

TARN_ENUM(ROLE_NAME_COLOR, int32_t, rncInvalid, rncWhite, rncYellow, rncRed, rncGrey, rncTotal)

TARN_ENUM(Bati_Highlight_Type, int32_t, Normal, Silver, Gold)

TARN_ENUM(_Color_Type, int32_t, ictWhite, ictGreen, ictBlue, ictPurple, ictOrange, ictRed, ictPink,
          ictMultiColor)
