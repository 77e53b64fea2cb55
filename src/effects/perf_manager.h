#pragma once
// The performance profiler.

#include <optional>

#include "core/singleton.h"
#include "engine/platform/window.h"

class PerfManager : public VoskSlimSingleton<PerfManager> {
  public:
    const engine::Vec2 originalResolution = engine::Window::Size();  // of the screen when the game began
    std::optional<int> notchSize;  // of devices whose notch is known, in pixels
};
