#pragma once
// An outline on a rectangle, for buttons that aren't rectangular.

#include <vector>

#include "engine/ui/rect_transform.h"

namespace engine {

class Camera;

class PolygonShape : public Component {
    TARN_TYPE(PolygonShape, Component, "PolygonShape")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<PolygonShape>& type);

    std::vector<Vec2> points;  // in turn around it, from the rectangle's pivot

    bool Contains(const Vec2& localPoint) const;
    bool ContainsScreenPoint(const Vec2& screenPoint, const Camera* camera) const;
};

}  // namespace engine
