#pragma once
// The smallest start-up, for scenes that show windows: eight managers at once, five modules, then the state
// "Login". It needs no launcher.

#include "engine/scene/component.h"

class ZVuiDemoMain : public engine::Component {
    TARN_TYPE(ZVuiDemoMain, engine::Component, "ZVuiDemoMain")
  public:
    void Started() override;

  private:
    engine::Routine StartGame();
};
