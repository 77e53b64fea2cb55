#pragma once
// An effect of the game.

#include "core/pool.h"

class BaseEffect : public SelfRecyleObject {
  public:
    void AttachToUI() { attachedToUI = true; }  // until it goes, the windows know it
    void DeleteEffect(bool force) { RecycleMe(); }
    void OnDeleteImp() override;

  private:
    bool attachedToUI = false;
};
