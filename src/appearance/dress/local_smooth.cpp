/*
 * Two ways to bring an object to its parent. The anchor eases its local pose to the parent's
 * origin within lerpTime and then switches itself off; the follower keeps chasing a point beside
 * its parent at a limited speed.
 */
#include "appearance/dress/local_smooth.h"

#include "engine/base/time.h"
#include "engine/scene/scene_object.h"

using engine::Vec3;

namespace {

// An object that has arrived is turned half round about the y axis against its parent.
const engine::Quat finalLocalRotation = engine::FromEuler({0, 180, 0});

void Hang(engine::Component& component, engine::Transform* parent) {
    component.Owner()->SetParent(parent ? parent->Owner() : nullptr, true);
}

}  // namespace

// --- LocalSmoothAnchor

void LocalSmoothAnchor::Describe(engine::TypeBuilder<LocalSmoothAnchor>& type) {
    type.Fields<&LocalSmoothAnchor::lerpTime>();
}

void LocalSmoothAnchor::Init(engine::Transform* parent) {
    Hang(*this, parent);
    Arrive();
}

void LocalSmoothAnchor::Reparent(engine::Transform* parent) {
    Hang(*this, parent);
    // Read after the change of parent, since local values only mean something against the new one.
    beginLocalPosition = GetTransform()->LocalPosition();
    beginLocalRotation = GetTransform()->LocalRotation();
    elapsedTime = 0;
    isUnderWay_ = true;
    SetEnabled(true);
}

void LocalSmoothAnchor::Arrive() {
    GetTransform()->SetLocalPosition(Vec3(0));
    GetTransform()->SetLocalRotation(finalLocalRotation);
    isUnderWay_ = false;
    SetEnabled(false);
}

void LocalSmoothAnchor::LateUpdate() {
    if (!isUnderWay_) return SetEnabled(false);  // as it comes from the scene
    elapsedTime += engine::Time::Delta();
    // Also catches a lerpTime of 0 before the division. With 2 s and 0.5 s gone the share is 0.25.
    if (elapsedTime >= lerpTime) return Arrive();
    const float share = elapsedTime / lerpTime;
    GetTransform()->SetLocalPosition(engine::Lerp(beginLocalPosition, Vec3(0), share));
    GetTransform()->SetLocalRotation(engine::NormalizedLerp(beginLocalRotation, finalLocalRotation, share));
}

// --- LocalSmoothFollow

void LocalSmoothFollow::Describe(engine::TypeBuilder<LocalSmoothFollow>& type) {
    type.Fields<&LocalSmoothFollow::followSpeed, &LocalSmoothFollow::offset>();
}

std::optional<Vec3> LocalSmoothFollow::GetTargetPosition() const {
    const engine::SceneObject* parent = Owner()->Parent();
    if (!parent) return std::nullopt;
    return parent->GetTransform()->PointToWorld(offset);
}

void LocalSmoothFollow::ResetPosition() {
    // Without a parent it goes to the world's origin.
    lastWorldPosition = GetTargetPosition().value_or(Vec3(0));
    GetTransform()->SetPosition(lastWorldPosition);
}

void LocalSmoothFollow::LateUpdate() {
    // The first time it jumps to its place instead of travelling there.
    if (!std::exchange(hasPosition_, true)) return ResetPosition();
    const std::optional<Vec3> target = GetTargetPosition();
    if (!target) return;
    // Goes on from the remembered world position, not the present one, which the parent's own
    // movement has shifted. At speed 3 a frame of 0.02 s allows 0.06 units.
    lastWorldPosition = engine::MoveTowards(lastWorldPosition, *target, engine::Time::Delta() * followSpeed);
    GetTransform()->SetPosition(lastWorldPosition);
}
