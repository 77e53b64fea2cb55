#pragma once
// Asks the enabled colliders of the scene, triggers included. Layers are a mask with a bit for each. The
// forms that fill a given list ask for no memory. Main thread only.

#include <optional>
#include <vector>

#include "engine/physics/collider.h"

namespace engine {

struct RayHit {
    Collider* collider = nullptr;
    Vec3 point{0, 0, 0};
    Vec3 normal{0, 0, 0};  // of the side that was hit, towards the ray
    float distance = 0;
};

class Physics {
  public:
    static constexpr float farthest = 1e9f;
    static constexpr uint32_t allLayers = 0xffffffff;

    // The nearest one. A ray that begins inside a box, sphere or capsule doesn't meet that one.
    static std::optional<RayHit> Raycast(const Ray& ray, float length = farthest,
                                         uint32_t layers = allLayers);
    // All of them, the nearest first; each collider once.
    static std::vector<RayHit> RaycastAll(const Ray& ray, float length = farthest,
                                          uint32_t layers = allLayers);
    static void RaycastAll(std::vector<RayHit>& hits, const Ray& ray, float length = farthest,
                           uint32_t layers = allLayers);

    static std::vector<Collider*> OverlapSphere(const Vec3& center, float radius,
                                                uint32_t layers = allLayers);
    static void OverlapSphere(std::vector<Collider*>& found, const Vec3& center, float radius,
                              uint32_t layers = allLayers);

    static void Step(float seconds);  // the frame's fixed step: bodies fall, triggers tell
};

}  // namespace engine
