#pragma once
// Fits the canvas on its object to the shape of the screen: to its height on wide ones, to its width on others.

#include "engine/scene/component.h"

class CanvasAdapter : public engine::Component {
    TARN_TYPE(CanvasAdapter, engine::Component, "CanvasAdapter")
  public:
    void DoAdapt();
    void Started() override { DoAdapt(); }
    void Update() override;

  private:
    int32_t lastWidth = 0, lastHeight = 0;
};
