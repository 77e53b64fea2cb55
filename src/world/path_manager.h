#pragma once
// Finds paths between and inside of levels.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class PathManager : public VoskSingleton<PathManager>, public IGameFlow {
    TARN_TYPE(PathManager, VoskSingleton, "PathManager")
};
