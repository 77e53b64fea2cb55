#pragma once
// Start-up for a scene of its own: adds the managers like GameStart and begins to initialise the modules, but
// enters no state. Keeps what is logged meanwhile as a text.

#include <mutex>
#include <string>

#include "engine/scene/component.h"

class GameLuaStart : public engine::Component {
    TARN_TYPE(GameLuaStart, engine::Component, "GameLuaStart")
  public:
    float InitProgress = 0;  // as GameStart's, up to 0.96

    void OpenLuaSocket();  // lets the scripts require "socket.core" and "mime.core"

    void Started() override;
    void Destroyed() override;

  private:
    engine::Routine StartGame();

    int subscription_ = 0;
    std::mutex lock_;  // messages come from any thread
    std::string strLog;
};
