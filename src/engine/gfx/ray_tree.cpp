/*
 * Finds how far a ray gets among triangles by skipping every box that it misses. Add gathers
 * triangles, Build then sorts them into a tree of boxes, and Reach and IsFree both go through
 * Walk, which needs that tree. Nodes refer to triangles and to each other by index, and the two
 * nodes below another lie side by side, so one index names both.
 */
#include "engine/gfx/ray_tree.h"

#include <algorithm>

namespace engine {

namespace {

constexpr uint32_t mostInLeaf = 4;

// Where a ray enters the box; beyond `reach` when it passes by.
float Entry(const Vec3& low, const Vec3& high, const Vec3& origin, const Vec3& inverse, float reach) {
    // Distances along the ray to the two planes of each axis. Which one comes first depends on the
    // sign of the direction, hence the min and max that follow.
    const Vec3 a = (low - origin) * inverse, b = (high - origin) * inverse;
    const Vec3 near = glm::min(a, b), far = glm::max(a, b);
    // The 0 makes an origin within the box enter at once, and rules out boxes that lie wholly
    // behind it, whose far distance is negative.
    const float begin = std::max({near.x, near.y, near.z, 0.0f});
    return begin <= std::min({far.x, far.y, far.z, reach}) ? begin : reach + 1;
}

}  // namespace

void RayTree::Add(const Vec3& a, const Vec3& b, const Vec3& c) {
    triangles_.push_back({a, {b - a, c - a}});
}

void RayTree::Build() {
    // The root takes all triangles. The loop asks for the size anew each time because Split
    // appends nodes, which get their turn later; it ends when no node is split any more.
    nodes_.assign(1, {zero3, zero3, 0, static_cast<uint32_t>(triangles_.size())});
    for (size_t i = 0; i < nodes_.size(); ++i) Split(i);
}

void RayTree::Split(size_t at) {
    // A copy, written back at the end: the push_back calls below may move the nodes, and a
    // reference would then dangle.
    Node node = nodes_[at];
    const auto begin = triangles_.begin() + node.first, end = begin + node.count;
    node.low = Vec3(std::numeric_limits<float>::max());
    node.high = -node.low;
    for (auto i = begin; i != end; ++i) {
        for (const Vec3& corner : {i->corner, i->corner + i->sides[0], i->corner + i->sides[1]}) {
            node.low = glm::min(node.low, corner);
            node.high = glm::max(node.high, corner);
        }
    }
    if (node.count > mostInLeaf) {
        const Vec3 size = node.high - node.low;
        // The longest axis: a size of 4, 10, 6 gives 1, that is y.
        const int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
        // What is as large as all of it would make every box below large, such as the ground under a town.
        const auto isLarge = [axis, most = size[axis] / 2](const Triangle& triangle) {
            // The sides start at the corner, which is therefore 0 here. Sides reaching 3 and -2
            // make an extent of 5, which is large in a box 8 long.
            const float a = triangle.sides[0][axis], b = triangle.sides[1][axis];
            return std::max({a, b, 0.0f}) - std::min({a, b, 0.0f}) > most;
        };
        auto half = static_cast<uint32_t>(std::partition(begin, end, isLarge) - begin);
        // With none or all of them large, one half would be empty and the other as big as before,
        // without end. Halving by the middles leaves both filled: 5 triangles become 2 and 3.
        if (half == 0 || half == node.count) {
            half = node.count / 2;
            std::nth_element(begin, begin + half, end, [axis](const Triangle& a, const Triangle& b) {
                return a.Middle()[axis] < b.Middle()[axis];
            });
        }
        const auto below = static_cast<uint32_t>(nodes_.size());
        // Both halves stay runs within the triangles, as these were reordered in place.
        nodes_.push_back({zero3, zero3, node.first, half});
        nodes_.push_back({zero3, zero3, node.first + half, node.count - half});
        node.first = below;
        node.count = 0;
    }
    nodes_[at] = node;
}

template <bool isAnyEnough>
float RayTree::Walk(const Ray& ray, float reach) const {
    // Without triangles the root has a count of 0, which would be read as a node with others below
    // it.
    if (triangles_.empty()) return reach;
    const Vec3 inverse = 1.0f / ray.direction;
    thread_local std::vector<uint32_t> open;  // kept for its room
    // Starts from the root, and drops what an earlier walk left behind when it returned at its
    // first hit.
    open.assign(1, 0);
    while (!open.empty()) {
        const Node& node = nodes_[open.back()];
        open.pop_back();
        if (Entry(node.low, node.high, ray.origin, inverse, reach) > reach) continue;
        if (node.count == 0) {
            open.push_back(node.first);
            open.push_back(node.first + 1);
            continue;
        }
        for (uint32_t i = node.first; i < node.first + node.count; ++i) {
            const Triangle& triangle = triangles_[i];
            const Vec3 across = glm::cross(ray.direction, triangle.sides[1]);
            // Zero when the ray runs parallel to the triangle. Its sign tells the side, and isn't
            // looked at, so both sides stop the ray.
            const float facing = glm::dot(triangle.sides[0], across);
            if (facing == 0) continue;
            const Vec3 from = ray.origin - triangle.corner;
            const Vec3 turned = glm::cross(from, triangle.sides[0]);
            const float u = glm::dot(from, across) / facing, v = glm::dot(ray.direction, turned) / facing;
            const float distance = glm::dot(triangle.sides[1], turned) / facing;
            if (u < 0 || v < 0 || u + v > 1 || distance < 0 || distance >= reach) continue;
            if constexpr (isAnyEnough) return distance;
            // From here on only nearer hits count, and boxes that begin farther away are skipped.
            reach = distance;
        }
    }
    return reach;
}

float RayTree::Reach(const Ray& ray, float reach) const {
    return Walk<false>(ray, reach);
}

bool RayTree::IsFree(const Ray& ray, float reach) const {
    // A hit counts only below `reach`, so getting back the very same number means that there was
    // none.
    return Walk<true>(ray, reach) == reach;
}

}  // namespace engine
