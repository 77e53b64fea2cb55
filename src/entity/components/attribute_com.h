#pragma once
// The few attributes of an actor that the client itself needs.

#include <array>

#include "engine/reflect/enum.h"
#include "entity/model/entity_com.h"

TARN_ENUM(AttributeType, int32_t, Invalid, RunSpeed, SoulRange)

class AttributeCom : public EntityCom {
  public:
    void SetAttribute(AttributeType type, int value);
    int GetAttribute(AttributeType type) const;  // 0 until it is set

    EntityComType ComType() const override { return EntityComType::Attribute; }
    void OnResetImp() override { attrMap = {}; }

  private:
    std::array<int, 3> attrMap = {};
};
