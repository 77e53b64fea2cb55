#pragma once
// Draws what the canvases have put together.

#include "engine/base/maths.h"

namespace engine {

class Camera;

void DrawCanvases(const Camera* camera, const Matrix& viewProjection);  // those that stand before this camera
void DrawOverlays();  // in front of everything, on the screen

}  // namespace engine
