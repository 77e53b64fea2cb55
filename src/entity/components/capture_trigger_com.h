#pragma once
// Whether a dead creature lies where the player could capture it.

#include "entity/model/entity_com.h"

class CaptureTriggerCom : public EntityCom {
  public:
    void SetActive(bool state) { isAvtive = state; }
    bool Detectable() const { return detectable; }
    void SetDetectable(bool value);
    void UpdatePerception();
    void OnDeleteNew();

    EntityComType ComType() const override { return EntityComType::CaptureTrigger; }
    void OnResetImp() override;

  private:
    bool detectable = false;
    bool isAvtive = false;
    float lastPerceiveTime = 0;
    float interval = 0.1f;
};
