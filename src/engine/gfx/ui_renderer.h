#pragma once
// Brings what the canvases have put together into the cameras' lists.

#include "engine/gfx/draw_list.h"

namespace engine {

class Camera;

// Those that this camera shows; without one, those in front of everything on the screen.
void CollectCanvases(const Camera* camera, std::span<const Vec4> planes, DrawList& list);
void DrawCanvasEntry(const DrawEntry& entry, const Matrix& viewProjection);
void ForgetGoneCanvases();  // whose buffers would stay behind

}  // namespace engine
