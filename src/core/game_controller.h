#pragma once
// Does the work of a game state in one field, such as chat or quests. Made by GameState::AddController.

#include <string>

class GameController {
  public:
    GameController(std::string state, std::string controller)
        : stateName(std::move(state)), controllerName(std::move(controller)) {}
    virtual ~GameController() = default;

    virtual void OnInit() {}  // once, right after it was made
    virtual void OnEnter() {}
    virtual void OnExit() {}

    const std::string stateName;
    const std::string controllerName;
};
