#pragma once

// For managers that follow the game: they sit on the start-up object, and GameFlow tells them, in the order
// in which they were added.
class IGameFlow {
  public:
    virtual ~IGameFlow() = default;
    virtual void OnEnterGame() {}
    virtual void OnLeaveGame() {}
    virtual void OnSceneFinished() {}  // the level will be unloaded
    virtual void OnSceneUnloaded() {}
    virtual void OnSceneLoaded() {}  // the level begins
};
