#pragma once

#include "engine/platform/window.h"

// The window's size when the game began, which is that of a phone's screen.
inline const engine::Vec2& OriginalResolution() {
    static const engine::Vec2 size = engine::Window::Size();
    return size;
}
