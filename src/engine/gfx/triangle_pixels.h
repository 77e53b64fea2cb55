#pragma once
// Which pixels of a picture a triangle covers, for whoever draws without a graphics processor.

#include "engine/base/maths.h"

namespace engine {

// Where a point lies in a triangle: the weights of its second and its third corner.
inline Vec2 WeightsIn(const Vec2 (&corners)[3], const Vec2& point) {
    const Vec2 a = corners[1] - corners[0], b = corners[2] - corners[0], at = point - corners[0];
    const float area = a.x * b.y - a.y * b.x;
    return Vec2(at.x * b.y - at.y * b.x, a.x * at.y - a.y * at.x) / area;
}

template <class T>
T Blend(const T (&corners)[3], const Vec2& weights) {
    return corners[0] * (1 - weights.x - weights.y) + corners[1] * weights.x + corners[2] * weights.y;
}

// Calls call(x, y, weights) for each pixel whose middle lies in the triangle. Corners count in pixels.
template <class F>
void ForEachPixel(const Vec2 (&corners)[3], int width, int height, F&& call) {
    const Vec2 a = corners[1] - corners[0], b = corners[2] - corners[0];
    if (a.x * b.y - a.y * b.x == 0) return;
    const Vec2 last(static_cast<float>(width - 1), static_cast<float>(height - 1));
    const Vec2 low = glm::floor(glm::min(corners[0], glm::min(corners[1], corners[2])));
    const Vec2 high = glm::ceil(glm::max(corners[0], glm::max(corners[1], corners[2])));
    for (float y = std::max(low.y, 0.0f); y <= std::min(high.y, last.y); ++y) {
        for (float x = std::max(low.x, 0.0f); x <= std::min(high.x, last.x); ++x) {
            const Vec2 weights = WeightsIn(corners, {x + 0.5f, y + 0.5f});
            if (weights.x >= 0 && weights.y >= 0 && weights.x + weights.y <= 1)
                call(static_cast<size_t>(x), static_cast<size_t>(y), weights);
        }
    }
}

}  // namespace engine
