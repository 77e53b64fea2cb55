#pragma once
// Whether the main role senses this entity's soul. Two counts over all entities tell the scripts when the
// first is sensed and the last is lost. Its owner calls it each frame; it looks at its clock first.

#include "entity/model/entity_com.h"

class SensorCom : public EntityCom {
  public:
    void UpdatePerception();
    void UpdateDetectable(bool detectable);
    void OnPerceived(int change);
    void OnDeleteNew();
    bool Detectable() const { return detectable; }

    EntityComType ComType() const override { return EntityComType::Sensor; }
    void OnResetImp() override;

  private:
    static inline int rolePerceivedCount = 0;
    static inline int npcDoodadPerceivedCount = 0;

    float lastPerceiveTime = -1;
    float interval = 1;
    bool detectable = false;
};
