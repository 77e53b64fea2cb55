/*
 * Gives scripts the physics queries and lets them read and change colliders and bodies. The free
 * functions turn script values into engine ones: a layer mask comes as a double, and a ray's hit
 * goes back as a tuple. The setters lead to the classes' own SetShape, SetTrigger, SetMesh and
 * SetKinematic instead of writing to fields, so that the classes learn of the change.
 */
#include <tuple>

#include "engine/gfx/mesh.h"
#include "engine/physics/physics.h"
#include "engine/script/binder.h"

namespace engine {

namespace {

// Scripts join layers with bit operations, whose results may be negative.
uint32_t LayersOf(double mask) {
    // Goes through a signed integer, since turning a negative double straight into an unsigned one
    // is undefined. So -1 becomes 0xFFFFFFFF, all 32 layers.
    return static_cast<uint32_t>(static_cast<int64_t>(mask));
}

std::tuple<Collider*, Vec3, Vec3, float> Raycast(const Vec3& origin, const Vec3& direction, float length,
                                                 double layers) {
    // A miss is passed on as a default RayHit, so a script gets four values either way.
    const RayHit hit = Physics::Raycast({origin, direction}, length, LayersOf(layers)).value_or(RayHit());
    return {hit.collider, hit.point, hit.normal, hit.distance};
}

std::vector<Collider*> OverlapSphere(const Vec3& center, float radius, double layers) {
    return Physics::OverlapSphere(center, radius, LayersOf(layers));
}

}  // namespace

void BindPhysics(script::Binder& binder) {
    binder.Class<Physics>("Physics")
        .StaticMethod("Raycast", &Raycast, Physics::farthest, -1.0)
        .StaticMethod("OverlapSphere", &OverlapSphere, -1.0);
    binder.Class<Collider>().Setter("isTrigger", &Collider::SetTrigger).Properties<&Collider::WorldBounds>();
    // SetShape takes the whole shape at once, so a setter for one value hands back the current
    // other ones.
    binder.Class<BoxCollider>()
        .Setter("center", [](BoxCollider& self, const Vec3& center) { self.SetShape(center, self.Size()); })
        .Setter("size", [](BoxCollider& self, const Vec3& size) { self.SetShape(self.Center(), size); })
        .Methods<&BoxCollider::SetShape>();
    binder.Class<SphereCollider>()
        .Setter("center",
                [](SphereCollider& self, const Vec3& center) { self.SetShape(center, self.Radius()); })
        .Setter("radius", [](SphereCollider& self, float radius) { self.SetShape(self.Center(), radius); })
        .Methods<&SphereCollider::SetShape>();
    binder.Class<CapsuleCollider>()
        .Setter("center", [](CapsuleCollider& self,
                             const Vec3& center) { self.SetShape(center, self.Radius(), self.Height()); })
        .Setter("radius", [](CapsuleCollider& self,
                             float radius) { self.SetShape(self.Center(), radius, self.Height()); })
        .Setter("height", [](CapsuleCollider& self,
                             float height) { self.SetShape(self.Center(), self.Radius(), height); })
        .Methods<&CapsuleCollider::SetShape>();
    binder.Class<MeshCollider>().Setters<&MeshCollider::SetMesh>();
    binder.Class<RigidBody>()
        .Setter("isKinematic", &RigidBody::SetKinematic)
        .Methods<&RigidBody::SetKinematic>()
        .Properties<&RigidBody::Velocity, &RigidBody::IsResting>()
        .Method<&RigidBody::AddForce>(ForceKind::Force);
}

}  // namespace engine
