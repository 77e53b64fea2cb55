#pragma once

#include "engine/scene/component.h"

// Placed in a scene, it runs the facade's own start-up, and the global event centre with a log file.
class game : public engine::Component {
    TARN_TYPE(game, engine::Component, "game")
  public:
    void Started() override;
    void Update() override;
};
