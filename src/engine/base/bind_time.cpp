#include "engine/base/time.h"
#include "engine/bind_engine.h"
#include "engine/frame.h"
#include "engine/script/binder.h"

namespace engine {

void BindTime(script::Binder& binder) {
    binder.Class<Time>("Time")
        .StaticProperty("delta", &Time::Delta)
        .StaticProperty("unscaledDelta", &Time::UnscaledDelta)
        .StaticProperty("fixedDelta", &Time::FixedDelta)
        .StaticProperty("now", &Time::NowExact)
        .StaticProperty("real", &Time::RealExact)
        .StaticProperty("frame", &Time::Frame)
        .StaticProperty("scale", &Time::Scale, &Time::SetScale)
        .StaticMethod("StepMilliseconds", &FrameStepMilliseconds)
        .StaticProperty("frameCosts", &FrameCosts);
}

}  // namespace engine
