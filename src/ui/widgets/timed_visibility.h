#pragma once
// What hides its own object some seconds after it was shown.

#include "engine/scene/component.h"

class TimedActiveView : public engine::Component {
    TARN_TYPE(TimedActiveView, engine::Component, "TimedActiveView")
  public:
    static void Describe(engine::TypeBuilder<TimedActiveView>& type);
    float activeTime = 0;  // counts anew whenever it is shown
    void DisableView();
    void Enabled() override;
    void Disabled() override { CancelCalls(); }
};

class DisableSelfDelay : public engine::Component {
    TARN_TYPE(DisableSelfDelay, engine::Component, "DisableSelfDelay")
  public:
    static void Describe(engine::TypeBuilder<DisableSelfDelay>& type);
    float DelayTime = 1;  // also runs on while it is hidden
    void DisableSelf();
    void Enabled() override;
};

class AutoHide : public engine::Component {
    TARN_TYPE(AutoHide, engine::Component, "AutoHide")
  public:
    static void Describe(engine::TypeBuilder<AutoHide>& type);
    float showTime = 0.5f;
    void Enabled() override;

  private:
    engine::Routine HideLater();
};
