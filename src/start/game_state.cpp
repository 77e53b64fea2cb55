#include "start/game_state.h"

#include "engine/base/text.h"
#include "start/game_flow.h"

void GameState::OnEnter(const Arguments& args) {
    for (const auto& [name, controller] : controllers) controller->OnEnter();
}

void GameState::OnLevelStart() {
    if (GameFlow* flow = GameFlow::Instance()) flow->OnSceneLoaded();
}

void GameState::OnLevelFinish() {
    if (GameFlow* flow = GameFlow::Instance()) flow->OnSceneFinished();
}

void GameState::OnLevelUnloaded() {
    if (GameFlow* flow = GameFlow::Instance()) flow->OnSceneUnloaded();
}

void GameState::OnExit() {
    for (const auto& [name, controller] : controllers) controller->OnExit();
}

GameController* GameState::GetController(std::string_view name) const {
    const auto* controller = controllers.Find(engine::ToUpper(name));
    return controller ? controller->get() : nullptr;
}

void GameState::Register(std::unique_ptr<GameController> controller) {
    GameController& added = *controller;
    controllers.Set(engine::ToUpper(added.controllerName), std::move(controller));
    added.OnInit();
}
