#pragma once
// Leads a new player through the game step by step. Bare so far.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class GuideManager : public VoskSingleton<GuideManager>, public ReadyModule, public IGameFlow {
    TARN_TYPE(GuideManager, VoskSingleton, "GuideManager")
  public:
    // No guide runs yet.
    bool IsGuiding() const { return false; }
    bool isForce() const { return false; }  // it leaves the player no other touch
    bool WillInterruptAI() const { return false; }
};
