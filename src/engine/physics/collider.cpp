/*
 * Holds the colliders' settings and turns them into forms in world space on request. Setters store
 * their values and end in ShapeChanged, which notes the change for the collider space and has the
 * body above, if there is one, build its shape anew. Enabling and disabling adds the collider to
 * that space and takes it out.
 */
#include "engine/physics/collider.h"

#include <cmath>

#include "engine/gfx/mesh.h"
#include "engine/physics/collider_space.h"
#include "engine/scene/scene_object.h"

namespace engine {

void Collider::Describe(TypeBuilder<Collider>& type) {
    type.Fields<&Collider::isTrigger_>();
}
void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) {
    type.Fields<&BoxCollider::center_, &BoxCollider::size_>();
}
void SphereCollider::Describe(TypeBuilder<SphereCollider>& type) {
    type.Fields<&SphereCollider::center_, &SphereCollider::radius_>();
}
void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& type) {
    type.Fields<&CapsuleCollider::center_, &CapsuleCollider::radius_, &CapsuleCollider::height_>();
}
void MeshCollider::Describe(TypeBuilder<MeshCollider>& type) {
    type.Fields<&MeshCollider::mesh_>();
}

void Collider::SetTrigger(bool on) {
    // Setting the same value again costs nothing, as only a real change is passed on.
    if (std::exchange(isTrigger_, on) != on) ShapeChanged();
}

// Starts with its own object and goes up. Bodies that are switched off are passed over, so one
// further above may answer.
RigidBody* Collider::Body() const {
    for (const SceneObject* at = Owner(); at; at = at->Parent()) {
        if (auto* body = at->GetComponent<RigidBody>(); body && body->IsActiveAndEnabled()) return body;
    }
    return nullptr;
}

void Collider::Enabled() {
    ColliderSpace::Get().Add(*this);
    ShapeChanged();
}

void Collider::Disabled() {
    ColliderSpace::Get().Remove(*this);
    // Told directly, since ShapeChanged does nothing when the watch is off.
    if (RigidBody* body = Body()) body->ChangeShape();
}

void Collider::ShapeChanged() {
    // What changes while the collider is off is not lost, since Enabled calls this again.
    if (!watch_.IsOn()) return;
    watch_.Note();
    if (RigidBody* body = Body()) body->ChangeShape();
}

void BoxCollider::SetShape(const Vec3& center, const Vec3& size) {
    center_ = center;
    size_ = size;
    ShapeChanged();
}

void SphereCollider::SetShape(const Vec3& center, float radius) {
    center_ = center;
    radius_ = radius;
    ShapeChanged();
}

void CapsuleCollider::SetShape(const Vec3& center, float radius, float height) {
    center_ = center;
    radius_ = radius;
    height_ = height;
    ShapeChanged();
}

void MeshCollider::SetMesh(std::shared_ptr<Mesh> mesh) {
    mesh_ = std::move(mesh);
    // Set before ShapeChanged, so that forms made from then on have the new triangles.
    place_.tree = TriangleTree::For(mesh_);
    ShapeChanged();
}

ColliderForm BoxCollider::MakeForm() const {
    return ColliderForm::Box(GetTransform()->LocalToWorld(), center_, size_);
}
ColliderForm SphereCollider::MakeForm() const {
    return ColliderForm::Sphere(GetTransform()->LocalToWorld(), center_, radius_);
}
ColliderForm CapsuleCollider::MakeForm() const {
    return ColliderForm::Capsule(GetTransform()->LocalToWorld(), center_, radius_, height_);
}

ColliderForm MeshCollider::MakeForm() const {
    // The test of the determinant is negated so that NaN, too, ends as a point and never reaches
    // the inverse.
    const Matrix& place = GetTransform()->LocalToWorld();
    // Without triangles, or pressed flat, it is a point.
    if (!place_.tree || !(std::fabs(glm::determinant(glm::mat3(place))) > 1e-12f))
        return ColliderForm::Box(place, zero3, zero3);
    const Bounds& box = mesh_->GetBounds();
    // Box wants full sizes, while extents are halves.
    ColliderForm form = ColliderForm::Box(place, box.center, box.extents * 2.0f);
    form.kind = ColliderForm::Kind::Mesh;
    place_.toWorld = place;
    place_.toMesh = glm::inverse(place);
    // The form points into this collider, and the next MakeForm overwrites what it sees there. A
    // kept form must not outlive the collider.
    form.mesh = &place_;
    return form;
}

}  // namespace engine
