#pragma once
// The lights of the scene.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class LightManager : public VoskSingleton<LightManager>, public IGameFlow {
    TARN_TYPE(LightManager, VoskSingleton, "LightManager")
};
