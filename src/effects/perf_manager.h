#pragma once
// What the device can do, the quality level that follows from it, and what a level means for the shaders.

#include <array>
#include <optional>

#include "core/singleton.h"
#include "engine/platform/window.h"

class PerfManager : public VoskSlimSingleton<PerfManager> {
  public:
    PerfManager();

    const engine::Vec2 originalResolution = engine::Window::Size();  // of the screen when the game began

    // Whether the device's notch is known; false until the static data has loaded.
    bool screenAdaptationConfig() const;
    int screenAdaptationSize() const { return notchSize_; }  // pixels, once the former has been asked

    // 600 to 1080 lines, as wide as before.
    static engine::Vec2 RestrictResolution(engine::Vec2 size);
    static void SetShaderVersion(int level);
    void SetResolutionScale(int level);
    void SetQualityLevel(int level);
    int GetQualityLevel() const;
    int GetRecommendedQuality() const;
    // For a device with these; `score` is what the log shows.
    static int RecommendQuality(int memoryMegabytes, int processors, int megahertz, int* score = nullptr);

  private:
    std::array<engine::Vec2, 4> _resolutions;       // by quality level
    engine::Vec2 resolution_ = originalResolution;  // as it was last set here
    mutable std::optional<bool> hasNotch_;
    mutable int notchSize_ = 0;
};
