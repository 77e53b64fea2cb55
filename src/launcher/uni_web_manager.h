#pragma once
// Shows a web page inside the game. Bare so far.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class UniWebManager : public VoskSingleton<UniWebManager>, public ReadyModule, public IGameFlow {
    TARN_TYPE(UniWebManager, VoskSingleton, "UniWebManager")
};
