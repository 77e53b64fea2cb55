#pragma once
// Covers what lies behind it. Touches inside of given areas go through to all of that; a click elsewhere is the mask's own.
// A drag does both.

#include <vector>

#include "engine/base/callback.h"
#include "engine/ui/rect_transform.h"
#include "ui/input/objects_under.h"
#include "ui/input/pointer_methods.h"

class MaskBehaviour : public engine::Component, public PointerMethods<MaskBehaviour> {
    TARN_TYPE(MaskBehaviour, engine::Component, "MaskBehaviour")
  public:
    using Event = engine::UiEvent;
    static void Describe(engine::TypeBuilder<MaskBehaviour>& type);
    engine::Event<> onClick;
    std::vector<engine::Ref<engine::RectTransform>> passAeras;

    bool CheckGuideZone(const Event& event) const;  // whether it is inside of one of them
    void PassEvent(Event& event, engine::UiEventKind kind);

    void OnPointerClick(Event& event);
    void OnPointerDown(Event& event);
    void OnPointerUp(Event& event);
    void OnDrag(Event& event);
    void OnBeginDrag(Event& event);
    void OnEndDrag(Event& event);
    bool TakesSeveralFingers() const override { return true; }  // each may mean another part below

    void Disabled() override;

  private:
    PassedPresses presses_;
};
