#pragma once
// One state of the client. A state is entered before its level loads and left only when the next state's
// level has loaded; GameStateManager calls everything here.

#include <memory>
#include <string_view>

#include "core/game_controller.h"
#include "engine/base/ordered_map.h"
#include "engine/script/handles.h"

class GameState {
  public:
    using Arguments = engine::script::Arguments;
    // With its class name every hook below tells in the log that it was called.
    explicit GameState(std::string_view className = {}) : className_(className) {}
    virtual ~GameState() = default;

    virtual void OnInit() {}                        // once, right after it was made: adds its controllers
    virtual void Refresh(const Arguments& args) {}  // it was asked for again while it was the current one
    virtual void OnEnter(const Arguments& args);
    virtual void OnLevelLoaded();
    virtual void OnLevelStart();
    virtual void OnLevelFinish();
    virtual void OnLevelUnloaded();
    virtual void OnExit();
    virtual void LateUpdateLogic() {}  // each frame after all updates, while it is the current one

    std::shared_ptr<GameController> GetController(std::string_view name) const;  // whatever its case

  protected:
    // `stateName` is given to the controller, whose scripts lie in that state's folder.
    template <class T>
    void AddController(std::string stateName, std::string controllerName) {
        Register(std::make_shared<T>(std::move(stateName), std::move(controllerName)));
    }

  private:
    void Register(const std::shared_ptr<GameController>& controller);
    void Log(std::string_view hook) const;

    const std::string className_;
    engine::OrderedMap<std::string, std::shared_ptr<GameController>> controllers;  // by upper-case name
};
