#pragma once
// One ability of an entity. Components come from the pool of their class when an entity object is first used
// and stay with it for ever: a reused entity keeps and resets them. IsDeleted() is true after the entity's
// first delete although the component lives on; whatever outlives a frame holds a PoolRef of the entity.

#include "core/pool.h"
#include "engine/reflect/enum.h"

class Entity;

TARN_ENUM(EntityComType, int32_t,
          None,  // AnimatorStateCom
          Appearance, AppearanceX, WwiseSound, Attribute, Command, Animator, Status, Server, Operation,
          SpellCache, ServerCache, Aura, AppearanceModifier, Weapon, AnimatorIK, Looks, Sensor, Effect,
          Fashion, Alert, StaticProperty, Action, Camera, TouchEvent, AttachUI, Dialogue, Follow,
          CaptureTrigger, NpcInteraction, Count)

class EntityCom : public SelfRecyleObject {
  public:
    ::Entity* Entity = nullptr;  // its owner
    bool isRemoved = false;      // until the entity's next use

    // That of its entity, since it goes on to the next use with it.
    const uint32_t& Generation() const;
    virtual EntityComType ComType() const { return EntityComType::None; }
};
