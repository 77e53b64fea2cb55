#pragma once
// The prompt to talk to an NPC: shown by the scripts while the main role is near.

#include "entity/model/entity_com.h"

class NpcInteractionCom : public EntityCom {
  public:
    void UpdatePerception();
    bool Detectable() const { return detectable; }
    void SetDetectable(bool value);  // tells the scripts of a change
    void OnActivateInteraction(bool value, int npcInteractType);
    void OnDeleteNew();

    EntityComType ComType() const override { return EntityComType::NpcInteraction; }
    void OnResetImp() override;

  private:
    float lastPerceiveTime = 0;
    float interval = 0.2f;
    bool activateState = false;
    int interactType = 0;
    bool detectable = false;
};
