#pragma once
// The frame's clocks. Game time follows the time scale and stands still at scale 0; real time doesn't. Both
// are constant within a frame, counted in double and handed out as float seconds. Stopwatches and wall
// clocks: clock.h.

#include <cstdint>

namespace engine {

class Time {
  public:
    static float Delta() { return static_cast<float>(delta_); }  // game seconds this frame lasts
    static double DeltaExact() { return delta_; }
    static float UnscaledDelta() { return static_cast<float>(unscaledDelta_); }  // the same in real time
    static float FixedDelta() { return static_cast<float>(fixedStep); }
    static float Now() { return static_cast<float>(now_); }  // game seconds since start
    static double NowExact() { return now_; }
    static float Real() {
        return static_cast<float>(real_);
    }  // real seconds from start to this frame's begin
    static double RealExact() { return real_; }
    // For windows and fingers, which don't wait for a game that stands still: game time, but never slower than real time.
    static float UiDelta() { return static_cast<float>(uiDelta_); }
    static double UiNow() { return uiNow_; }
    // Real seconds from the same start to this very moment; differs from Real() by what the frame has used so
    // far.
    static double RealNow();
    static uint64_t Frame() { return frame_; }

    static float Scale() { return scale_; }
    static void SetScale(float scale);  // 0 to 100; not finite counts as 0

    // Called once at the begin of each frame. With a fixed step every frame lasts exactly that long, whatever
    // the machine takes, so that a run can be repeated.
    static void BeginFrame(double fixedFrameSeconds = 0);
    static void Reset();

    static constexpr double fixedStep = 0.02;
    static constexpr float largestScale = 100;
    // After a stall the game goes on from where it was. Doesn't hold for frames of fixed length.
    static constexpr double longestFrame = 1.0 / 3;

  private:
    static inline double delta_ = 0, unscaledDelta_ = 0, now_ = 0, real_ = 0;
    static inline double uiDelta_ = 0, uiNow_ = 0;
    static inline float scale_ = 1;
    static inline uint64_t frame_ = 0;
};

}  // namespace engine
