#pragma once

#include "core/game_state.h"

// The player plays in a level.
class GamePlayState : public GameState {};
