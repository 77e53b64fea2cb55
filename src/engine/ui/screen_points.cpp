/*
 * Casts a ray from the screen onto a rectangle's plane and takes the hit into the rectangle's own
 * space; a miss travels as an empty optional through ScreenToLocalPoint to ContainsScreenPoint,
 * which counts it as outside.
 */
#include "engine/ui/screen_points.h"

#include <cmath>

#include "engine/gfx/camera.h"

namespace engine {

Ray ScreenPointToRay(const Vec2& screenPoint, const Camera* camera) {
    // Without a camera the ray starts far off, since ScreenToWorldPoint drops hits behind the
    // origin.
    return camera ? camera->ScreenPointToRay(screenPoint) : Ray{{screenPoint, -10000}, forward3};
}

std::optional<Vec3> ScreenToWorldPoint(const RectTransform& rect, const Vec2& screenPoint,
                                       const Camera* camera) {
    const Ray ray = ScreenPointToRay(screenPoint, camera);
    const Vec3 normal = rect.Forward();
    const float slope = glm::dot(normal, ray.direction);
    if (std::fabs(slope) < 1e-6f) return {};
    // If the plane lies 5 away along its normal and the slope is 0.5, the ray meets it after 10;
    // the test above keeps a slope near zero out of the division.
    const float distance = glm::dot(normal, rect.Position() - ray.origin) / slope;
    if (distance < 0) return {};
    return ray.At(distance);
}

std::optional<Vec2> ScreenToLocalPoint(const RectTransform& rect, const Vec2& screenPoint,
                                       const Camera* camera) {
    const std::optional<Vec3> world = ScreenToWorldPoint(rect, screenPoint, camera);
    if (!world) return {};
    return Vec2(rect.PointToLocal(*world));
}

Vec2 WorldToScreenPoint(const Vec3& point, const Camera* camera) {
    return camera ? Vec2(camera->WorldToScreenPoint(point)) : Vec2(point);
}

bool ContainsScreenPoint(const RectTransform& rect, const Vec2& screenPoint, const Camera* camera) {
    const std::optional<Vec2> local = ScreenToLocalPoint(rect, screenPoint, camera);
    return local && rect.LocalRect().Contains(*local);
}

}  // namespace engine
