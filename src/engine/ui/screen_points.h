#pragma once
// From the screen to rectangles. Screen points are pixels from the lower left; the camera is the one that
// draws the rectangle's canvas, none for an overlay, whose world units are pixels.

#include <optional>

#include "engine/ui/rect_transform.h"

namespace engine {

class Camera;

Ray ScreenPointToRay(const Vec2& screenPoint, const Camera* camera);
// None when the view runs along the rectangle's plane or away from it.
std::optional<Vec3> ScreenToWorldPoint(const RectTransform& rect, const Vec2& screenPoint,
                                       const Camera* camera);
std::optional<Vec2> ScreenToLocalPoint(const RectTransform& rect, const Vec2& screenPoint,
                                       const Camera* camera);
Vec2 WorldToScreenPoint(const Vec3& point, const Camera* camera);
// Left and bottom edges belong to the rectangle, right and top ones don't.
bool ContainsScreenPoint(const RectTransform& rect, const Vec2& screenPoint, const Camera* camera);

}  // namespace engine
