#pragma once

#include "start/game_controller.h"

// A controller whose work is done by the script "Refactoring/Controller/{state}/{controller}Ctrl".
class LuaGameController : public GameController {
  public:
    using GameController::GameController;
};
