/*
 * Keeps a local position, rotation and scale, and works out the world matrix when somebody asks.
 * Setters end in Changed, which marks this transform and those below as stale; LocalToWorld
 * refreshes the parents first and then itself. Setters for world values convert to the parent's
 * space and go on through the local ones.
 */
#include "engine/scene/transform.h"

#include <cmath>
#include <glm/matrix.hpp>

#include "engine/scene/change_list.h"
#include "engine/scene/scene_object.h"

namespace engine {

void Transform::Describe(TypeBuilder<Transform>& type) {
    type.Fields<&Transform::localPosition_, &Transform::localRotation_, &Transform::localScale_>(
        fieldReadOnly);
}

const Transform* Transform::Parent() const {
    const SceneObject* parent = Owner() ? Owner()->Parent() : nullptr;
    return parent ? parent->GetTransform() : nullptr;
}

Transform::~Transform() {
    while (watches_) watches_->End();
}

void Transform::TellWatches() {
    for (ChangeWatch* watch = watches_; watch; watch = watch->next_) watch->Note();
}

// The successor's own chain is overwritten, so it must have no watches yet.
void Transform::HandOverWatches(Transform& successor) {
    for (ChangeWatch* watch = watches_; watch; watch = watch->next_) watch->transform_ = &successor;
    successor.watches_ = std::exchange(watches_, nullptr);
    successor.TellWatches();
}

void Transform::Changed() {
    // Below a stale transform everything is stale already, so a hundred moves between two reads
    // walk the tree once. Watches and Moved hear of the first alone.
    if (stale_) return;
    stale_ = true;
    if (watches_) TellWatches();
    Moved();
    for (SceneObject* child : Owner()->Children()) child->GetTransform()->Changed();
}

void Transform::PlaceAt(const Vec3& localPosition) {
    localPosition_ = localPosition;
    Changed();
}

void Transform::SetLocalPosition(const Vec3& position) {
    PlaceAt(position);
    LocalPositionSet();
}

// Turning step by step adds up rounding errors, which would in time show as a change of size.
void Transform::SetLocalRotation(const Quat& rotation) {
    const bool isUnit = std::fabs(glm::dot(rotation, rotation) - 1) < 1e-6f;
    localRotation_ = isUnit ? rotation : glm::normalize(rotation);
    Changed();
}

void Transform::SetLocalScale(const Vec3& scale) {
    localScale_ = scale;
    Changed();
}

const Matrix& Transform::LocalToWorld() const {
    if (stale_) {
        world_ = TransformMatrix(localPosition_, localRotation_, localScale_);
        // Refreshing the parent first keeps the rule that nothing fresh stands below something
        // stale, on which Changed relies.
        if (const Transform* parent = Parent()) world_ = parent->LocalToWorld() * world_;
        stale_ = false;
        ++version_;
    }
    return world_;
}

Matrix Transform::WorldToLocal() const {
    const Matrix& world = LocalToWorld();
    // A flattened object has no inverse; every point is then at its origin.
    return glm::determinant(world) != 0 ? glm::inverse(world) : Matrix(0);
}

Quat Transform::Rotation() const {
    const Transform* parent = Parent();
    return parent ? parent->Rotation() * localRotation_ : localRotation_;
}

Vec3 Transform::LossyScale() const {
    const Transform* parent = Parent();
    return parent ? parent->LossyScale() * localScale_ : localScale_;
}

void Transform::SetPosition(const Vec3& position) {
    const Transform* parent = Parent();
    // Under a flattened parent PointToLocal gives the origin, so the local position becomes zero.
    SetLocalPosition(parent ? parent->PointToLocal(position) : position);
}

void Transform::SetRotation(const Quat& rotation) {
    const Transform* parent = Parent();
    // The conjugate of a unit quaternion is its inverse, so this takes the parent's turn off.
    SetLocalRotation(parent ? glm::conjugate(parent->Rotation()) * rotation : rotation);
}

void Transform::LookAt(const Vec3& point, const Vec3& up) {
    const Vec3 direction = point - Position();
    if (!SameVector(direction, zero3)) SetRotation(LookRotation(direction, up));
}

void Transform::RotateAround(const Vec3& point, const Vec3& axis, float degrees) {
    const Quat turn = AngleAxis(degrees, axis);
    // Half a turn about the y axis around the origin takes (1, 0, 0) to (-1, 0, 0); the next step
    // turns the object itself by the same amount.
    SetPosition(point + turn * (Position() - point));
    SetRotation(turn * Rotation());
}

}  // namespace engine
