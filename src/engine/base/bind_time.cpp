/*
 * Shows the frame's times to scripts under "Time"; Scale is the one property bound with a setter,
 * and the step and cost figures come from free functions outside the class.
 */
#include "engine/base/time.h"
#include "engine/frame.h"
#include "engine/script/binder.h"

namespace engine {

void BindTime(script::Binder& binder) {
    binder.Class<Time>("Time")
        .Properties<&Time::Delta, &Time::UnscaledDelta, &Time::FixedDelta>()
        .StaticProperty("now", &Time::NowExact)
        .StaticProperty("real", &Time::RealExact)
        .Properties<&Time::Frame>()
        .Property<&Time::Scale, &Time::SetScale>()
        .StaticMethod("StepMilliseconds", &FrameStepMilliseconds)
        .StaticProperty("frameCosts", &FrameCosts);
}

}  // namespace engine
