#pragma once
// Two kinds of component that an entity can hold and that keep nothing.

#include "entity/model/entity_com.h"

class StatusCom : public EntityCom {
  public:
    EntityComType ComType() const override { return EntityComType::Status; }
};

class StaticPropertyCom : public EntityCom {
  public:
    EntityComType ComType() const override { return EntityComType::StaticProperty; }
};
