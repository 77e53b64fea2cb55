#pragma once
// The few attributes of an actor that the client itself needs.

#include <array>

#include "entity/model/entity_com.h"

enum class AttributeType : int32_t { Invalid = 0, RunSpeed = 1, SoulRange = 2 };

class AttributeCom : public EntityCom {
  public:
    void SetAttribute(AttributeType type, int value);
    int GetAttribute(AttributeType type) const;  // 0 until it is set

    EntityComType ComType() const override { return EntityComType::Attribute; }
    void OnResetImp() override { attrMap = {}; }

  private:
    std::array<int, 3> attrMap = {};
};
