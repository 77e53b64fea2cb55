#pragma once
// Adds effects to an entity's proxy and takes them away.

#include "entity/model/entity_com.h"

class SEffectItem;

class EffectCom : public EntityCom {
  public:
    void AddEffect(const SEffectItem* effect);
    void DeleteEffect(const SEffectItem* effect);
    void AddEffect(int effectId);
    void DeleteEffect(int effectId);

    EntityComType ComType() const override { return EntityComType::Effect; }
};
