#pragma once
// The band that a moving object leaves behind, such as that of a blade. Its points age with the game's time.

#include <vector>

#include "engine/gfx/renderer.h"
#include "engine/particles/particle_values.h"

namespace engine {

class TrailRenderer : public Renderer {
    TARN_TYPE(TrailRenderer, Renderer, "TrailRenderer")
  public:
    static void Describe(TypeBuilder<TrailRenderer>& type);

    TrailRenderer();

    float time = 0.5f;               // seconds until a point is gone
    float minVertexDistance = 0.1f;  // metres between points
    float width = 0.2f;
    Curve widthOverLength;  // from the object, 0, to the end, 1; none: everywhere alike
    Gradient color;         // likewise
    bool emitting = true;

    void Clear();
    size_t PointCount() const { return points_.size(); }
    void Simulate(float seconds);
    static void UpdateAll(float seconds);  // the frame's step

    Bounds WorldBounds() const override { return bounds_; }
    void Collect(DrawList& list) override;
    void Enabled() override;
    void Disabled() override;

  private:
    struct Point {
        Vec3 position;
        float age;
    };
    std::vector<Point> points_;  // oldest first, the last one at the object
    Bounds bounds_;
    DrawEntry entry_;
};

}  // namespace engine
