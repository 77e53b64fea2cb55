/*
 * Measures each frame with the steady clock and moves the game, interface and real clocks on by
 * it. BeginFrame closes the last frame and starts the next; between two calls only RealNow and
 * SecondsInFrame still advance.
 */
#include "engine/base/time.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "engine/base/frame_budget.h"

namespace engine {

namespace {

std::chrono::steady_clock::time_point frameStart = std::chrono::steady_clock::now();
bool isFixed = false;  // the frame's length

double SinceFrameStart() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - frameStart).count();
}

}  // namespace

double SecondsInFrame() {
    return isFixed ? 0 : SinceFrameStart();
}

double Time::RealNow() {
    return real_ + SinceFrameStart();
}

void Time::SetScale(float scale) {
    scale_ = std::isfinite(scale) ? std::clamp(scale, 0.0f, largestScale) : 0;
}

void Time::BeginFrame(double fixedFrameSeconds) {
    isFixed = fixedFrameSeconds > 0;
    unscaledDelta_ = isFixed ? fixedFrameSeconds : SinceFrameStart();
    frameStart = std::chrono::steady_clock::now();
    real_ += unscaledDelta_;
    // After a stall of 2 s at scale 0.5, real_ grows by 2, now_ by 1/3 * 0.5 = 1/6 and uiNow_ by
    // 1/3, as its scale is at least 1.
    const bool isStall = !isFixed && unscaledDelta_ > longestFrame;
    const double step = isStall ? longestFrame : unscaledDelta_;
    delta_ = step * scale_;
    now_ += delta_;
    uiDelta_ = step * std::max(scale_, 1.0f);
    uiNow_ += uiDelta_;
    ++frame_;
}

void Time::Reset() {
    frameStart = std::chrono::steady_clock::now();
    delta_ = unscaledDelta_ = now_ = real_ = uiDelta_ = uiNow_ = 0;
    scale_ = 1;
    frame_ = 0;
}

}  // namespace engine
