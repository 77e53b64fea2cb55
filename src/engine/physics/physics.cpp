/*
 * Answers ray and sphere queries in two stages and runs the fixed step. The trees of the space
 * first pick colliders by their boxes, then ColliderQuery drops those of other layers and tests
 * the form itself. A search refreshes the space first, so it sees what has changed since the last
 * one.
 */
#include "engine/physics/physics.h"

#include <algorithm>

#include "engine/physics/body_simulation.h"
#include "engine/physics/collider_space.h"
#include "engine/physics/trigger_pairs.h"

namespace engine {

namespace {

// With a direction one unit long; none for what leads nowhere.
std::optional<Ray> Straighten(const Ray& ray) {
    const Ray straight{ray.origin, Normalized(ray.direction)};
    if (straight.direction == zero3 || !IsFinite(straight.direction) || !IsFinite(ray.origin)) return {};
    return straight;
}

ColliderSpace& RefreshedSpace() {
    ColliderSpace& space = ColliderSpace::Get();
    space.Refresh();
    return space;
}

}  // namespace

// The space keeps what a query needs of a collider beside it.
class ColliderQuery {
  public:
    static bool Hit(const Collider& collider, const Ray& ray, float length, uint32_t layers, RayHit& hit) {
        if (!(collider.layer_ & layers)) return false;
        hit.distance = collider.form_.Hit(ray, length, hit.normal);
        return hit.distance >= 0;
    }
    static bool Touches(const Collider& collider, const ColliderForm& sphere, uint32_t layers) {
        if (!(collider.layer_ & layers)) return false;
        const ColliderForm& form = collider.form_;
        // A solid mesh is tested by its triangles; as a trigger it counts as the box around it.
        if (form.mesh && !collider.IsTrigger())
            return TouchesTriangles(*form.mesh, sphere.center, sphere.radius);
        return AreTouching(form, sphere);
    }
};

std::optional<RayHit> Physics::Raycast(const Ray& given, float length, uint32_t layers) {
    const std::optional<Ray> ray = Straighten(given);
    if (!ray) return {};
    RayHit nearest;
    // The cap also makes an infinite length finite. AlongRay marks missed boxes with infinity and
    // passes over what is farther than the length, so an infinite length would let them in.
    RefreshedSpace().AlongRay(*ray, std::min(length, farthest), [&](Collider& collider, float& left) {
        RayHit hit;
        if (!ColliderQuery::Hit(collider, *ray, left, layers, hit)) return;
        // The nearest distance starts at 0, so it means nothing until there is a collider.
        if (nearest.collider && hit.distance >= nearest.distance) return;
        hit.collider = &collider;
        nearest = hit;
        // After a hit at 5 metres, the walk skips boxes that the ray enters beyond 5.
        left = hit.distance;
    });
    if (!nearest.collider) return {};
    nearest.point = ray->At(nearest.distance);
    return nearest;
}

void Physics::RaycastAll(std::vector<RayHit>& hits, const Ray& given, float length, uint32_t layers) {
    hits.clear();
    const std::optional<Ray> ray = Straighten(given);
    if (!ray) return;
    RefreshedSpace().AlongRay(*ray, std::min(length, farthest), [&](Collider& collider, float& left) {
        RayHit hit;
        if (!ColliderQuery::Hit(collider, *ray, left, layers, hit)) return;
        hit.collider = &collider;
        hit.point = ray->At(hit.distance);
        hits.push_back(hit);
    });
    // The walk goes by boxes, one tree after the other, so the hits come in no strict order.
    std::ranges::sort(hits, {}, &RayHit::distance);
}

std::vector<RayHit> Physics::RaycastAll(const Ray& ray, float length, uint32_t layers) {
    std::vector<RayHit> hits;
    RaycastAll(hits, ray, length, layers);
    return hits;
}

void Physics::OverlapSphere(std::vector<Collider*>& found, const Vec3& center, float radius,
                            uint32_t layers) {
    found.clear();
    // Put this way, the test also turns away a NaN radius; 0 is allowed.
    if (!IsFinite(center) || !(radius >= 0)) return;
    const ColliderForm sphere = ColliderForm::Sphere(Matrix(1), center, radius);
    RefreshedSpace().Near(sphere.bounds, [&](Collider& collider) {
        // Boxes overlap sooner than forms: a corner at (0.9, 0.9, 0.9) lies in the box of a sphere
        // of radius 1 around the origin, but 1.56 from its centre.
        if (ColliderQuery::Touches(collider, sphere, layers)) found.push_back(&collider);
    });
}

std::vector<Collider*> Physics::OverlapSphere(const Vec3& center, float radius, uint32_t layers) {
    std::vector<Collider*> found;
    OverlapSphere(found, center, radius, layers);
    return found;
}

void Physics::Step(float seconds) {
    ColliderSpace& space = RefreshedSpace();
    space.Tidy();
    BodySimulation::Get().Step(seconds);
    // Takes up what the bodies' step has moved before the trigger pairs have their turn.
    space.Refresh();
    TriggerPairs::Get().Step();
}

}  // namespace engine
