#pragma once
// Small helpers on parts of windows.

#include <optional>

#include "engine/scene/component.h"
#include "engine/ui/canvas.h"

// Lifts its element above a mask, and puts it back.
class CanvasOrderController : public engine::Component {
    TARN_TYPE(CanvasOrderController, engine::Component, "CanvasOrderController")
  public:
    void OverMaskOrder(engine::SceneObject& mask);
    void TurnOrderBack();
    engine::Canvas* _Canvas();  // the element's own, added where it has none

    void Started() override { RememberOrder(); }

  private:
    void RememberOrder();

    engine::Ref<engine::Canvas> canvas;
    bool knowsOrder_ = false;
    bool originOverride = false;
    int originalLayer = 0;
    std::optional<int> originalOrder;  // none: the element had no canvas
};

// Leaves its object, switched off, below the canvas of all windows.
class AttachToUICanvas : public engine::Component {
    TARN_TYPE(AttachToUICanvas, engine::Component, "AttachToUICanvas")
  public:
    void Enabled() override;
};

// Makes the button on its object close a window.
class UIButtonClose : public engine::Component {
    TARN_TYPE(UIButtonClose, engine::Component, "UIButtonClose")
  public:
    static void Describe(engine::TypeBuilder<UIButtonClose>& type);

    std::string mCloseWindowName;
    void Send();
    void Started() override;

  private:
    bool mStarted = false;
};
