#pragma once
// Triangles in a tree of boxes, for the many rays of whoever bakes light. Any thread may ask once it is built.

#include <vector>

#include "engine/base/maths.h"

namespace engine {

class RayTree {
  public:
    void Add(const Vec3& a, const Vec3& b, const Vec3& c);
    void Build();  // after the last one

    // How far a ray gets, at most `reach`; both sides of a triangle stop it.
    float Reach(const Ray& ray, float reach) const;
    bool IsFree(const Ray& ray, float reach) const;  // the same, for whoever needn't know how far

  private:
    struct Triangle {
        Vec3 corner, sides[2];
        Vec3 Middle() const { return corner + (sides[0] + sides[1]) / 3.0f; }
    };
    struct Node {
        Vec3 low, high;
        uint32_t first, count;  // of triangles; without any: of the two nodes below
    };
    void Split(size_t node);
    template <bool isAnyEnough>
    float Walk(const Ray& ray, float reach) const;

    std::vector<Triangle> triangles_;
    std::vector<Node> nodes_;
};

}  // namespace engine
