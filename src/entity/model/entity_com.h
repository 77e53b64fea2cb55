#pragma once
// One ability of an entity. Components come from the pool of their class when an entity object is first used
// and stay with it for ever: a reused entity keeps and resets them. IsDeleted() is true after the entity's
// first delete although the component lives on; whatever outlives a frame holds a PoolRef of the entity.

#include "core/pool.h"

class Entity;

enum class EntityComType : int32_t {
    None = 0,  // AnimatorStateCom
    Appearance = 1,
    AppearanceX = 2,
    WwiseSound = 3,
    Attribute = 4,
    Command = 5,
    Animator = 6,
    Status = 7,
    Server = 8,
    Operation = 9,
    SpellCache = 10,
    ServerCache = 11,
    Aura = 12,
    AppearanceModifier = 13,
    Weapon = 14,
    AnimatorIK = 15,
    Looks = 16,
    Sensor = 17,
    Effect = 18,
    Fashion = 19,
    Alert = 20,
    StaticProperty = 21,
    Action = 22,
    Camera = 23,
    TouchEvent = 24,
    AttachUI = 25,
    Dialogue = 26,
    Follow = 27,
    CaptureTrigger = 28,
    NpcInteraction = 29,
    Count = 30,
};

class EntityCom : public SelfRecyleObject {
  public:
    ::Entity* Entity = nullptr;  // its owner
    virtual EntityComType ComType() const { return EntityComType::None; }
};
