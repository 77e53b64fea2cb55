#pragma once
// Turns what SDL tells of keys, mouse, fingers, text and sensors into this frame's input.

#include "engine/base/maths.h"

union SDL_Event;

namespace engine {

// `screen` is the size of the picture, `density` how many of its pixels make up one of the window's points.
void TakeInput(const SDL_Event& event, const Vec2& screen, float density);

// What a device that is held in this way (SDL_DisplayOrientation) turns about the axes of its screen.
Vec3 TurnToScreen(const Vec3& rate, int orientation);

}  // namespace engine
