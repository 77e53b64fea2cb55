#pragma once
// The automatic play: fights, follows quests and leaders.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class AIManagerX : public VoskSingleton<AIManagerX>, public IGameFlow {
    TARN_TYPE(AIManagerX, VoskSingleton, "AIManagerX")
};
