#pragma once
// A cell of a list that is swiped to the left to show what can be done with it. It stands on the cell's own scroll view,
// which moves sideways, and leaves other drags to the list around it. A tap on the reset button, a mask over all, closes it.

#include "engine/ui/canvas.h"
#include "engine/ui/scroll_rect.h"
#include "ui/input/pointer_methods.h"

class ButtonEventCom;
class MaskBehaviour;

class SliderCellSupport : public engine::Component, public PointerMethods<SliderCellSupport> {
    TARN_TYPE(SliderCellSupport, engine::Component, "SliderCellSupport")
  public:
    using Event = engine::UiEvent;
    static void Describe(engine::TypeBuilder<SliderCellSupport>& type);
    bool thisIsUpAndDown = false;  // the cell's view moves up and down, the list sideways
    float duration = 0.2f;         // seconds to open or close
    float checkDist = 0.5f;        // from here on a drag to the left opens it
    engine::Ref<engine::CanvasGroup> canvasGroup;
    float dragingAlpha = 0.5f;
    engine::Ref<MaskBehaviour> resetButton;
    std::vector<engine::Ref<engine::RectTransform>> PassEventRects;  // what can be tapped through the mask
    engine::Ref<ButtonEventCom> toggleButton;                        // off while the cell is open
    engine::Ref<engine::ScrollRect> anotherScrollRect;               // the list's

    void ResetPosition();
    void MoveToLeft();
    void RegisterResetButton(MaskBehaviour* button);

    void OnBeginDrag(Event& event);
    void OnDrag(Event& event);
    void OnEndDrag(Event& event);

    void Created() override;
    void Enabled() override { ResetPosition(); }
    void Disabled() override;
    void ParentChanged() override;

  private:
    void MoveTo(float position, void (SliderCellSupport::*whenThere)());
    void ShowClosed();
    void ShowOpen();
    void ResetClicked();
    void EndGesture();

    engine::Ref<engine::ScrollRect> thisScrollRect;
    engine::Vec2 beginPos{0, 0};
    bool Dragging = false;
    bool isOpen_ = false;  // or opening
};
