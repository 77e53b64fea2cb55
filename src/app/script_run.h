#pragma once

#include <string>

#include "engine/scene/component.h"

// Runs a script of the program's options once the game's scripts are up.
class ScriptRun : public engine::Component {
    TARN_TYPE(ScriptRun, engine::Component, "ScriptRun")
  public:
    // On an object of its own.
    static void Add(std::string name, std::string text);
    static inline bool hasStarted = false, hasFailed = false;

    void Update() override;

  private:
    std::string name_, text_;
};
