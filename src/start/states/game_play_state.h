#pragma once

#include "start/game_state.h"

// The player plays in a level.
class GamePlayState : public GameState {};
