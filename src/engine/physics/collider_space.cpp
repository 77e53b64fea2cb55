/*
 * Keeps two trees of boxes in step with the enabled colliders. Changes to a collider gather in a
 * list until Refresh takes them; Place then works out its form, layer bit and leaf anew and passes
 * it on to the trigger pairs and, for ground, to the simulation. A collider starts in the resting
 * tree and goes over to the roaming one when it first outgrows its leaf.
 */
#include "engine/physics/collider_space.h"

#include "engine/base/time.h"
#include "engine/frame.h"
#include "engine/physics/body_simulation.h"
#include "engine/physics/physics.h"
#include "engine/physics/trigger_pairs.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr float roundingRoom = 0.01f;  // metres
constexpr float roomToMove = 0.2f;
constexpr int tidiedAtOnce = 100;

btDbvtVolume VolumeOf(const Bounds& box, float room) {
    return btDbvtVolume::FromMM(ToBullet(box.Low() - Vec3(room)), ToBullet(box.High() + Vec3(room)));
}

}  // namespace

ColliderSpace& ColliderSpace::Get() {
    static auto* space = [] {
        RegisterFrameStep("FixedPhysics", [] { Physics::Step(Time::fixedStep); });
        return new ColliderSpace;  // colliders may go after static objects do
    }();
    return *space;
}

void ColliderSpace::Add(Collider& collider) {
    changes_.Watch(collider.watch_, *collider.Owner(), collider);
}

void ColliderSpace::Remove(Collider& collider) {
    collider.watch_.End();
    TakeOut(collider);
}

void ColliderSpace::TakeOut(Collider& collider) {
    // isRoaming_ tells which tree owns the leaf, so it must be read before it is cleared.
    if (collider.leaf_) (collider.isRoaming_ ? roaming_ : resting_).remove(collider.leaf_);
    collider.leaf_ = nullptr;
    collider.isRoaming_ = false;
    TriggerPairs::Get().Remove(collider);
    if (collider.isGround_) BodySimulation::Get().GroundGone(collider);
}

void ColliderSpace::TakeChanges() {
    changes_.Take([this](Collider& collider) { Place(collider); });
}

void ColliderSpace::Place(Collider& collider) {
    collider.form_ = collider.MakeForm();
    collider.layer_ = 1u << collider.Owner()->Layer();
    const Bounds& box = collider.form_.bounds;
    // Nothing can be found where there is no place, and a tree with such a box would lose others, too.
    constexpr float farOut = 1e12f;
    const Vec3 reach = glm::abs(box.center) + box.extents;
    // Asked this way round so that NaN, which fails each comparison, counts as too far out, too.
    if (!(reach.x < farOut && reach.y < farOut && reach.z < farOut)) return TakeOut(collider);

    btDbvtVolume volume = VolumeOf(box, roundingRoom);
    if (!collider.leaf_) {
        collider.leaf_ = resting_.insert(volume, &collider);
        ++untidy_;
    } else if (!collider.leaf_->volume.Contain(volume)) {
        // The wider box saves work: with sides from 0 to 1 the leaf spans -0.2 to 1.2, and the
        // collider can shift by about 0.19 before the tree changes again.
        volume = VolumeOf(box, roomToMove);
        if (collider.isRoaming_) {
            roaming_.update(collider.leaf_, volume);
        } else {
            resting_.remove(collider.leaf_);
            collider.leaf_ = roaming_.insert(volume, &collider);
            collider.isRoaming_ = true;
        }
    }
    TriggerPairs::Get().Place(collider);
    if (collider.isGround_) BodySimulation::Get().GroundChanged(collider);
}

void ColliderSpace::Tidy() {
    if (untidy_ == 0) return;
    // 250 new colliders take three calls: 100, 100 and 50.
    const int count = std::min(untidy_, tidiedAtOnce);
    resting_.optimizeIncremental(count);
    untidy_ -= count;
}

}  // namespace engine
