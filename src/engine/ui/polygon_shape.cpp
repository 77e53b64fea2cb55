#include "engine/ui/polygon_shape.h"

#include "engine/ui/screen_points.h"

namespace engine {

void PolygonShape::Describe(TypeBuilder<PolygonShape>& type) {
    type.Fields<&PolygonShape::points>();
}

// A way from the point to the right crosses the outline an odd number of times when it starts inside.
bool PolygonShape::Contains(const Vec2& localPoint) const {
    bool isInside = false;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vec2 &a = points[i], &b = points[i > 0 ? i - 1 : points.size() - 1];
        if ((a.y > localPoint.y) == (b.y > localPoint.y)) continue;
        if (localPoint.x < a.x + (b.x - a.x) * (localPoint.y - a.y) / (b.y - a.y)) isInside = !isInside;
    }
    return isInside;
}

bool PolygonShape::ContainsScreenPoint(const Vec2& screenPoint, const Camera* camera) const {
    const RectTransform* rect = RectOf(Owner());
    const auto local = rect ? ScreenToLocalPoint(*rect, screenPoint, camera) : std::nullopt;
    return local && Contains(*local);
}

}  // namespace engine
