/*
 * Declares a singleton that adds only its TARN_TYPE line.
 */
#pragma once
// The player's team.

#include "core/singleton.h"

class TeamManager : public VoskSingleton<TeamManager> {
    TARN_TYPE(TeamManager, VoskSingleton, "TeamManager")
};
