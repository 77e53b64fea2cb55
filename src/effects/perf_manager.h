#pragma once
// What the device can do, the quality level that follows from it, and what a level means for the shaders.

#include <array>

#include "core/original_resolution.h"
#include "core/singleton.h"
#include "data/irregular_screen_table.h"

class PerfManager : public VoskSlimSingleton<PerfManager> {
  public:
    PerfManager();

    const engine::Vec2 originalResolution = OriginalResolution();

    // Whether the device's notch is known; false until the static data has loaded.
    bool screenAdaptationConfig() const { return DeviceNotch().isKnown; }
    int screenAdaptationSize() const { return DeviceNotch().size; }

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
};
