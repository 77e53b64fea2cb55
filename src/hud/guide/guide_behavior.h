#pragma once
// The guide window's mask: what of the player's touches gets through to the windows below it. While a guide leaves him no
// choice, only those on the guided control do.

#include "hud/guide/guide_mask_notify.h"
#include "ui/input/objects_under.h"
#include "ui/input/pointer_methods.h"

class GuideBehavior : public engine::Component, public PointerMethods<GuideBehavior> {
    TARN_TYPE(GuideBehavior, engine::Component, "GuideBehavior")
  public:
    using Event = engine::UiEvent;
    static void Describe(engine::TypeBuilder<GuideBehavior>& type);
    engine::Event<> onClick;  // beside the guided control
    engine::Ref<GuideMaskNotify> maskNotify;

    bool CheckGuideZone(const Event& event) const;
    void PassEvent(Event& event, engine::UiEventKind kind);  // to each control below whose picture was hit
    void StartNotifyAnimation();

    void OnPointerClick(Event& event);
    void OnPointerDown(Event& event);
    void OnPointerUp(Event& event);

    bool TakesSeveralFingers() const override { return true; }  // each may mean another control

    void Disabled() override;

  private:
    PassedPresses presses_;
};
