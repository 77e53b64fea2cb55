#pragma once
// On the effects that show where a prepared spell will strike, for as long as it is prepared.

#include "engine/base/maths.h"
#include "engine/scene/component.h"

namespace engine {
class ParticleSystem;
}

class AlertControl : public engine::Component {
    TARN_TYPE(AlertControl, engine::Component, "AlertControl")
  public:
    virtual void SetAlertTime(float time);
    virtual void SetAlertScale(engine::Vec3 scale);
    void Update() override;

  protected:
    virtual void Show(float share) {}  // of the time that has passed

    float alertTime = 1;  // seconds
    float elapseTime = 0;
};

// With an arrow that runs to the far end.
class AlertControl_Rectangle : public AlertControl {
    TARN_TYPE(AlertControl_Rectangle, AlertControl, "AlertControl_Rectangle")
  public:
    static void Describe(engine::TypeBuilder<AlertControl_Rectangle>& type);
    engine::Curve moveAnimationCurve;
    float zOffset_start = 0.3f;
    float zOffset_end = 0.3f;
    engine::Ref<engine::SceneObject> alert_base;
    engine::Ref<engine::SceneObject> alert_arrow;
    float zScale = 1;

    void SetAlertScale(engine::Vec3 scale) override;

  protected:
    void Show(float share) override;
};

// A particle that grows over the whole area.
class AlertControl_Round : public AlertControl {
    TARN_TYPE(AlertControl_Round, AlertControl, "AlertControl_Round")
  public:
    static void Describe(engine::TypeBuilder<AlertControl_Round>& type);
    engine::Ref<engine::ParticleSystem> alertScale;

    void SetAlertTime(float time) override;
};
