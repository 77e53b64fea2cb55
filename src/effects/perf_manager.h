#pragma once
// What the device can do, the quality level that follows from it, and what a level means for the shaders.

#include <optional>

#include "core/singleton.h"
#include "engine/platform/window.h"

class PerfManager : public VoskSlimSingleton<PerfManager> {
  public:
    PerfManager();

    const engine::Vec2 originalResolution = engine::Window::Size();  // of the screen when the game began
    std::optional<int> notchSize;  // of devices whose notch is known, in pixels

    // 600 to 1080 lines, as wide as before.
    static engine::Vec2 RestrictResolution(engine::Vec2 size);
    static void SetShaderVersion(int level);
    void SetQualityLevel(int level);
    int GetQualityLevel() const;
    int GetRecommendedQuality() const;
    // For a device with these; `score` is what the log shows.
    static int RecommendQuality(int memoryMegabytes, int processors, int megahertz, int* score = nullptr);
};
