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

enum class BossEventType : int32_t { Appear = 0, Disappear = 1, Die = 2, DieFinish = 3 };

// What a control flag of the server forbids or grants; counted by OperationCom.
enum class OperationType : int32_t {
    NoControl = 0,
    NoMove = 1,
    NoSpell = 2,
    NoAttack = 3,
    NoUseItem = 4,
    NoSoul = 5,
    Invisible = 6,
    DetectInvisible = 7,
    NoneTargetable = 8,
    ImuneToControl = 9,
    SpEmpty = 10,
    SuperStun = 11,
    SuperPose = 12,
    Normal = 13,
    Count = 14,
};

namespace COMMON_DEF {
// As the protocol has it; the framework's own below agrees with it up to 10.
enum class CHAR_MOVE_STATE : int32_t {
    cmsInvalid = 0,
    cmsActiveMoveBegin = 1,
    cmsStand = 2,
    cmsRun = 3,
    cmsMove = 4,
    cmsActiveMoveEnd = 5,
    cmsDie = 6,
    cmsPassiveMoveBegin = 7,
    cmsDash = 8,
    cmsKnockBack = 9,
    cmsDieKnockBack = 10,
    cmsKnockFly = 11,
    cmsKnockFlyBlocked = 12,
    cmsKnockFlyRecover = 13,
    cmsPassiveMoveEnd = 14,
};
}  // namespace COMMON_DEF

namespace TarnGame {
enum class CHAR_MOVE_STATE : int32_t {
    cmsInvalid = 0,
    cmsActiveMoveBegin = 1,
    cmsStand = 2,
    cmsRun = 3,
    cmsMove = 4,
    cmsActiveMoveEnd = 5,
    cmsDie = 6,
    cmsPassiveMoveBegin = 7,
    cmsDash = 8,
    cmsKnockBack = 9,
    cmsDieKnockBack = 10,
    cmsPassiveMoveEnd = 11,
};
}  // namespace TarnGame

enum class SCENE_OBJECT_APPEAR_TYPE : int32_t {
    soatInvalid = 0,
    soatLogin = 1,
    soatInRange = 2,
    soatSpawn = 3,
    soatRevive = 4,
};

enum class DOODAD_STATE : int32_t { dsInvalid = 0, dsNormal = 1, dsDestroyed = 2 };

enum class ROLE_NAME_COLOR : int32_t {
    rncInvalid = 0,
    rncWhite = 1,
    rncYellow = 2,
    rncRed = 3,
    rncGrey = 4,
    rncTotal = 5,
};

enum class Bati_Highlight_Type : int32_t { Normal = 0, Silver = 1, Gold = 2 };

enum class _Color_Type : int32_t {
    ictWhite = 0,
    ictGreen = 1,
    ictBlue = 2,
    ictPurple = 3,
    ictOrange = 4,
    ictRed = 5,
    ictPink = 6,
    ictMultiColor = 7,
};
