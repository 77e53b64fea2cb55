#pragma once
// What a view sees: everything inside its planes. The distance to a plane is dot(xyz, point) + w.

#include <array>
#include <span>

#include "engine/base/maths.h"

namespace engine {

using Planes = std::array<Vec4, 6>;  // left, right, below, above, near, far

inline Planes PlanesOf(const Matrix& viewProjection) {
    const Matrix rows = glm::transpose(viewProjection);
    return {rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1],
            rows[3] - rows[1], rows[3] + rows[2], rows[3] - rows[2]};
}

inline bool IsInside(std::span<const Vec4> planes, const Bounds& box) {
    for (const Vec4& plane : planes) {
        const float reach = glm::dot(glm::abs(Vec3(plane)), box.extents);
        if (glm::dot(Vec3(plane), box.center) + plane.w < -reach) return false;
    }
    return true;
}

}  // namespace engine
