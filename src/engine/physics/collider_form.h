#pragma once
// What a collider looks like in the world, as plain numbers, and the formulas over it: where a ray meets it,
// and which two touch. Bullet's own tests for boxes, spheres and capsules are slower and less exact.

#include <atomic>
#include <memory>
#include <mutex>

#include "engine/base/maths.h"

class btBvhTriangleMeshShape;
class btTriangleCallback;
class btVector3;
class btTriangleRaycastCallback;

namespace engine {

class Mesh;

// The triangles of a mesh in a search tree of their own. All colliders of a mesh share it. Building it takes
// milliseconds for the ground of a level, so a worker does it as soon as there is such a collider. Whoever asks sooner has
// all triangles looked through.
class TriangleTree {
  public:
    static std::shared_ptr<const TriangleTree> For(const std::shared_ptr<Mesh>& mesh);  // none: no triangles
    ~TriangleTree();

    btBvhTriangleMeshShape& Shape() const;  // waits for the worker, or builds it if none has begun
    void Cast(btTriangleRaycastCallback& ray, const btVector3& from, const btVector3& to) const;
    void Visit(btTriangleCallback& visitor, const btVector3& low, const btVector3& high) const;

  private:
    TriangleTree() = default;
    bool IsWorthALook() const;
    void LookThrough(btTriangleCallback& visitor, const btVector3& low, const btVector3& high) const;

    struct Triangles;
    std::unique_ptr<Triangles> triangles_;
    mutable std::once_flag isBuilt_;
    mutable std::unique_ptr<btBvhTriangleMeshShape> shape_;
    mutable std::atomic<bool> isReady_ = false;
    mutable int looks_ = 0;
};

struct MeshPlace {
    std::shared_ptr<const TriangleTree> tree;
    Matrix toWorld{1}, toMesh{1};
};

struct ColliderForm {
    enum class Kind : uint8_t { Box, Sphere, Capsule, Mesh };

    Kind kind = Kind::Box;
    float radius = 0;
    Vec3 center{0, 0, 0};
    Vec3 half{0, 0, 0};  // a box's half size, also of that around a mesh; y: half of the line in a capsule
    glm::mat3 axes{1};   // its own, one unit long; they make a rotation
    Bounds bounds;
    const MeshPlace* mesh = nullptr;

    static ColliderForm Box(const Matrix& place, const Vec3& center, const Vec3& size);
    static ColliderForm Sphere(const Matrix& place, const Vec3& center, float radius);
    static ColliderForm Capsule(const Matrix& place, const Vec3& center, float radius, float height);

    // How far along the ray, whose direction is one unit long; negative beyond the length and for a miss. A
    // ray that begins inside a box, sphere or capsule doesn't meet it.
    float Hit(const Ray& ray, float length, Vec3& normal) const;
};

// A mesh counts as the box around it.
bool AreTouching(const ColliderForm& a, const ColliderForm& b);
bool TouchesTriangles(const MeshPlace& mesh, const Vec3& center, float radius);

}  // namespace engine
