#pragma once
// Turns the player's presses of skill buttons into casts, and holds the locked target.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class SkillMonitor : public VoskSingleton<SkillMonitor>, public IGameFlow {
    TARN_TYPE(SkillMonitor, VoskSingleton, "SkillMonitor")
};
