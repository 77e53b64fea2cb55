/*
 * Runs Bullet's world for the bodies and carries the results over to their objects. In a step,
 * stale bodies are built anew and the others follow their objects; then collected forces act,
 * joints are made, nearby colliders enter as ground, Bullet steps once and the objects are moved.
 * The transform's version tells moves by the simulation from those by others. Bullet holds plain
 * pointers to shapes, bodies and joints, so things leave the world before they are destroyed.
 */
#include "engine/physics/body_simulation.h"

#include <algorithm>
#include <btBulletDynamicsCommon.h>

#include "engine/physics/collider_space.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr float gravity = 9.81f;
constexpr float nearby = 0.5f;  // metres around a body in which it may meet something
// Bits for Bullet's filter. Bodies are added as falls and meet stands, grounds the other way
// round, so two falling bodies never collide with each other.
enum Group { falls = 1, stands = 2 };

// A Bullet shape and its place in the world. Bullet's transforms hold no scale, so the sizes are
// already in the shape.
struct Shape {
    std::unique_ptr<btCollisionShape> shape;
    btTransform place;
};

Shape MakeShape(const ColliderForm& form) {
    Shape made;
    made.place = btTransform(ToBullet(glm::normalize(glm::quat_cast(form.axes))), ToBullet(form.center));
    // Keeps sizes above zero: a mesh collider without triangles, for one, gives a box without any
    // extent.
    constexpr float least = 0.001f;
    switch (form.kind) {
        case ColliderForm::Kind::Sphere:
            made.shape = std::make_unique<btSphereShape>(std::max(form.radius, least));
            break;
        case ColliderForm::Kind::Capsule:
            // Bullet counts a capsule's height between the centres of its round ends, which is
            // twice half.y. A height of 2 with radius 0.5 has half.y 0.5 and gives 1 here.
            made.shape = std::make_unique<btCapsuleShape>(std::max(form.radius, least),
                                                          std::max(2 * form.half.y, least));
            break;
        default:
            // Meshes come here too: as part of a body they are the box around them.
            made.shape = std::make_unique<btBoxShape>(ToBullet(glm::max(form.half, Vec3(least))));
    }
    return made;
}

bool IsSameTurn(const btQuaternion& a, const btQuaternion& b) {
    // A quaternion and its negative are the same turn, hence the absolute value. The limit lets
    // through about half a degree.
    return std::fabs(a.dot(b)) > 0.99999f;
}

// The ground's triangles stay where they are, in the shape that all colliders of the mesh share.
Shape MakeGroundShape(const Collider& collider, const ColliderForm& form) {
    // A mesh collider without usable triangles has no mesh in its form either and ends up as a
    // tiny box.
    if (!form.mesh) return MakeShape(form);
    // The scaled shape only points to the tree's, so the tree must outlive it. Shape() waits here
    // if the tree is still being built.
    const Transform& place = *collider.GetTransform();
    return {std::make_unique<btScaledBvhTriangleMeshShape>(&form.mesh->tree->Shape(),
                                                           ToBullet(place.LossyScale())),
            btTransform(ToBullet(place.Rotation()), ToBullet(place.Position()))};
}

}  // namespace

// What the simulation keeps for one body. The order of the fields matters: they are destroyed from
// the last to the first, so the joint goes before the body, the body before its shape, and the
// compound before the parts that it points to.
struct RigidBody::Falling {
    RigidBody* owner = nullptr;
    bool isStale = true;                    // its shape must be made anew
    uint32_t version = 0;                   // of the object's place, as the simulation left it
    Vec3 middle{0, 0, 0};                   // of its weight, against the object
    Vec3 impulse{0, 0, 0}, force{0, 0, 0};  // for the next step
    std::vector<Shape> parts;
    std::unique_ptr<btCompoundShape> shape;  // of several parts
    std::unique_ptr<btRigidBody> body;
    std::unique_ptr<btTypedConstraint> joint;
    Falling* joinedTo = nullptr;

    btTransform TakeParts();
    float PutTogether(const btTransform& place);
};

// Takes the shapes of its object's colliders. Answers the place of the body: the middle of their weight.
btTransform RigidBody::Falling::TakeParts() {
    parts.clear();
    owner->Owner()->ForEachComponent<Collider>([&](Collider* collider) {
        // Body() answers the nearest enabled body, so a collider that has a nearer one than this
        // is left out.
        if (collider->IsActiveAndEnabled() && !collider->IsTrigger() && collider->Body() == owner)
            parts.push_back(MakeShape(collider->MakeForm()));
    });
    const Transform& object = *owner->GetTransform();
    btVector3 place(0, 0, 0);
    // Each part counts alike, whatever its size: centres at x 0 and 2 give 1.
    for (const Shape& part : parts) place += part.place.getOrigin() / static_cast<float>(parts.size());
    if (parts.empty()) place = ToBullet(object.Position());
    // Turned back into the object's axes but not unscaled, so that FollowObject and MoveObjects
    // need only the rotation to get from object to body and back.
    middle = glm::conjugate(object.Rotation()) * (FromBullet(place) - object.Position());
    return btTransform(ToBullet(object.Rotation()), place);
}

// Answers half of what the thinnest part measures.
float RigidBody::Falling::PutTogether(const btTransform& place) {
    shape = std::make_unique<btCompoundShape>();
    // Also the upper limit and the answer without parts. A box with halves 0.3, 0.05 and 0.3 gives
    // 0.05.
    float thinnest = 0.1f;
    for (const Shape& part : parts) {
        shape->addChildShape(place.inverse() * part.place, part.shape.get());
        btVector3 low, high;
        // Measured along the part's own axes, since a thin part that stands askew would seem thick
        // in the world's.
        part.shape->getAabb(btTransform::getIdentity(), low, high);
        const btVector3 size = high - low;
        thinnest = std::min({thinnest, size.x() / 2, size.y() / 2, size.z() / 2});
    }
    return thinnest;
}

// The collision object points to the shape, which is declared first and so destroyed last.
struct BodySimulation::Ground {
    Shape shape;
    btCollisionObject object;
};

BodySimulation& BodySimulation::Get() {
    // Never destroyed, so bodies that go while the program ends still find it.
    static auto* simulation = new BodySimulation;
    return *simulation;
}

BodySimulation::BodySimulation()
    : configuration_(new btDefaultCollisionConfiguration),
      dispatcher_(new btCollisionDispatcher(configuration_.get())),
      boxes_(new btDbvtBroadphase),
      solver_(new btSequentialImpulseConstraintSolver),
      world_(
          new btDiscreteDynamicsWorld(dispatcher_.get(), boxes_.get(), solver_.get(), configuration_.get())) {
    world_->setGravity({0, -gravity, 0});
    // A step renews the boxes of active objects only. That suits grounds, which never move within
    // the world: a changed one is taken out and found anew.
    world_->setForceUpdateAllAabbs(false);
}

// --- What a body can be asked

void RigidBody::ChangeShape() {
    // Only marks the body; the next Step builds it once, however many changes came before.
    if (falling_) falling_->isStale = true;
}

void RigidBody::AddForce(const Vec3& force, ForceKind kind) {
    // Without a place in the simulation the force is dropped. A single NaN would stay in the sum
    // and spoil the body's motion.
    if (!falling_ || !IsFinite(force)) return;
    (kind == ForceKind::Impulse ? falling_->impulse : falling_->force) += force;
}

Vec3 RigidBody::Velocity() const {
    // There is no Bullet body until the first Step after Add, and the velocity is zero until then.
    return falling_ && falling_->body ? FromBullet(falling_->body->getLinearVelocity()) : zero3;
}

bool RigidBody::IsResting() const {
    // A body outside the simulation counts as resting; one that waits for its first Step does not.
    return !falling_ || (falling_->body && !falling_->body->isActive());
}

// --- Bodies come and go

void BodySimulation::Add(RigidBody& body) {
    ColliderSpace::Get();  // has the frame call the steps
    // Held by pointer, so that falling_ and joinedTo stay valid when the vector grows or shrinks.
    bodies_.push_back(std::make_unique<Falling>());
    bodies_.back()->owner = &body;
    body.falling_ = bodies_.back().get();
}

void BodySimulation::Remove(RigidBody& body) {
    // Must come before the erasing, as the world still points to the body and its joints.
    TakeApart(*body.falling_);
    std::erase_if(bodies_, [&](const auto& falling) { return falling.get() == body.falling_; });
    body.falling_ = nullptr;
    if (!bodies_.empty()) return;
    // Without bodies there is no use for grounds. Clearing the flag lets FindGround take these
    // colliders again later.
    for (auto& [collider, ground] : grounds_) {
        world_->removeCollisionObject(&ground->object);
        collider->isGround_ = false;
    }
    grounds_.clear();
}

void BodySimulation::TakeApart(Falling& falling) {
    // Looks through all bodies, since others may hang on this one. Their joints point to its
    // Bullet body and must go first; Join makes them again in a later step.
    for (const auto& other : bodies_) {
        if (!other->joint || (other.get() != &falling && other->joinedTo != &falling)) continue;
        world_->removeConstraint(other->joint.get());
        other->joint.reset();
        other->joinedTo = nullptr;
    }
    if (falling.body) world_->removeRigidBody(falling.body.get());
    falling.body.reset();
}

void BodySimulation::Build(Falling& falling) {
    // Read before TakeApart destroys the old body, so that a change of shape in flight keeps the
    // motion.
    const btVector3 velocity = falling.body ? falling.body->getLinearVelocity() : btVector3(0, 0, 0);
    const btVector3 spin = falling.body ? falling.body->getAngularVelocity() : btVector3(0, 0, 0);
    TakeApart(falling);
    falling.isStale = false;

    // Only after TakeApart, since this destroys the shapes that the old body used.
    const btTransform place = falling.TakeParts();
    const float thickness = falling.PutTogether(place);
    // Only a single shape is kept from passing through what is thin.
    btCollisionShape* shape = falling.shape.get();
    // A single part's centre is also the body's, so if the turn agrees too, the part can stand in
    // for the compound without an offset.
    if (falling.parts.size() == 1 && IsSameTurn(falling.parts[0].place.getRotation(), place.getRotation()))
        shape = falling.parts[0].shape.get();
    const RigidBody& owner = *falling.owner;
    // Bullet takes a mass of 0 as immovable. NaN fails the comparison and gives the least mass as
    // well.
    const float mass = owner.mass > 0.001f ? std::min(owner.mass, 1e6f) : 0.001f;
    // Stays in use for a body without parts, which has no shape to calculate from.
    btVector3 inertia(mass, mass, mass);
    if (!falling.parts.empty()) shape->calculateLocalInertia(mass, inertia);
    btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, shape, inertia);
    info.m_startWorldTransform = place;
    info.m_friction = 0.8f;
    info.m_linearDamping = 0.05f;
    info.m_angularDamping = 0.4f;
    falling.body = std::make_unique<btRigidBody>(info);
    falling.body->setLinearVelocity(velocity);
    falling.body->setAngularVelocity(spin);
    // If the body covers more than this in a step, Bullet sweeps a sphere of half that radius
    // along its way.
    falling.body->setCcdMotionThreshold(thickness);
    falling.body->setCcdSweptSphereRadius(thickness / 2);
    world_->addRigidBody(falling.body.get(), falls, stands);
    // Has to follow addRigidBody, which gives the body the world's gravity.
    if (!owner.useGravity) falling.body->setGravity({0, 0, 0});
    falling.version = owner.GetTransform()->Version();
}

void BodySimulation::Join(Falling& falling) {
    const RigidBody* other = falling.owner->joinedTo.Get();
    Falling* next = other ? other->falling_ : nullptr;
    // If the other body is not built yet, nothing is done, and the next awake step tries again.
    if (falling.joint || !next || next == &falling || !next->body) return;
    // The limb runs from the joint to the middle of its weight; it twists around that line.
    const Transform& object = *falling.owner->GetTransform();
    const btTransform &own = falling.body->getWorldTransform(), &its = next->body->getWorldTransform();
    const Vec3 joint = object.Position(), limb = Normalized(FromBullet(own.getOrigin()) - joint);
    // The constraint twists around the x axis of its frame, so x is turned onto the limb. Where
    // the weight's middle lies on the joint itself, up takes its place.
    const Quat turn = FromToRotation(right3, limb == zero3 ? up3 : limb);
    const btTransform place(ToBullet(turn), ToBullet(joint));
    // The same place in the world, seen from each of the two bodies.
    auto cone = std::make_unique<btConeTwistConstraint>(*next->body, *falling.body, its.inverse() * place,
                                                        own.inverse() * place);
    const float swing = glm::radians(std::clamp(falling.owner->swing, 0.0f, 170.0f));
    // Equal swings in both directions make a round cone.
    cone->setLimit(swing, swing, glm::radians(std::clamp(falling.owner->twist, 0.0f, 170.0f)), 0.9f);
    world_->addConstraint(cone.get(), true);
    falling.joint = std::move(cone);
    falling.joinedTo = next;
}

// --- What they fall on

void BodySimulation::FindGround(const Falling& falling) {
    btVector3 low, high;
    falling.body->getAabb(low, high);
    Bounds box = Bounds::FromCorners(FromBullet(low), FromBullet(high));
    // Grows with speed, so that ground is there before the body arrives: at 10 m/s the box reaches
    // 0.5 + 0.5 = 1 metre further to each side.
    box.extents += Vec3(nearby + Length(FromBullet(falling.body->getLinearVelocity())) * 0.05f);
    ColliderSpace::Get().Near(box, [this](Collider& collider) {
        // The flag keeps a collider from being added twice. Those that belong to a body are no
        // ground.
        if (collider.isGround_ || collider.IsTrigger() || collider.Body()) return;
        auto ground = std::make_unique<Ground>();
        collider.isGround_ = true;
        ground->shape = MakeGroundShape(collider, collider.form_);
        ground->object.setCollisionShape(ground->shape.shape.get());
        ground->object.setWorldTransform(ground->shape.place);
        ground->object.setFriction(0.8f);
        world_->addCollisionObject(&ground->object, stands, falls);
        // Kept by the collider's address, so GroundGone must be called before the collider is
        // destroyed.
        grounds_[&collider] = std::move(ground);
    });
}

void BodySimulation::GroundGone(Collider& collider) {
    collider.isGround_ = false;
    const auto found = grounds_.find(&collider);
    if (found == grounds_.end()) return;
    world_->removeCollisionObject(&found->second->object);
    grounds_.erase(found);
    // A sleeping body would stay in the air where its ground was, as Step looks for ground only
    // around active ones.
    WakeAll();
}

// It is found again where it is now.
void BodySimulation::GroundChanged(Collider& collider) {
    GroundGone(collider);
}

void BodySimulation::WakeAll() {
    for (const auto& falling : bodies_) {
        if (falling->body) falling->body->activate(true);
    }
}

// --- The step

// Whoever else moves the object takes the body along.
void BodySimulation::FollowObject(Falling& falling) {
    const Transform& object = *falling.owner->GetTransform();
    // Equal as long as only the simulation has moved the object, since Build and MoveObjects note
    // the version.
    if (object.Version() == falling.version) return;
    falling.version = object.Version();
    const Quat rotation = object.Rotation();
    // The reverse of what MoveObjects does. The velocity stays as it was.
    const btTransform place(ToBullet(rotation), ToBullet(object.Position() + rotation * falling.middle));
    falling.body->setWorldTransform(place);
    falling.body->setInterpolationWorldTransform(place);
    falling.body->activate(true);
    world_->updateSingleAabb(falling.body.get());
}

void BodySimulation::Step(float seconds) {
    bool isAwake = false;
    for (const auto& falling : bodies_) {
        // isStale is true at first, so the body exists from here on.
        falling->isStale ? Build(*falling) : FollowObject(*falling);
        btRigidBody& body = *falling->body;
        if (falling->impulse != zero3 || falling->force != zero3) {
            body.activate(true);
            // An impulse counts in full, a force by its time: 50 over 0.02 seconds adds 1. Both
            // are then cleared, so a lasting force must be added again for each step.
            body.applyCentralImpulse(ToBullet(falling->impulse + falling->force * seconds));
            falling->impulse = falling->force = zero3;
        }
        isAwake = isAwake || body.isActive();
    }
    if (!isAwake) return;
    // A loop of its own, since Join needs the other body to be built, which may come later in the
    // list.
    for (const auto& falling : bodies_) {
        Join(*falling);
        if (falling->body->isActive()) FindGround(*falling);
    }
    // With 0 substeps Bullet takes a single step of just this length instead of dividing the time
    // into fixed ones.
    world_->stepSimulation(seconds, 0);
    MoveObjects();
}

void BodySimulation::MoveObjects() {
    for (const auto& falling : bodies_) {
        if (!falling->body->isActive()) continue;
        const btTransform& place = falling->body->getWorldTransform();
        const Quat rotation = glm::normalize(FromBullet(place.getRotation()));
        const Vec3 position = FromBullet(place.getOrigin()) - rotation * falling->middle;
        // A body whose numbers have run away leaves its object where it last was.
        if (!IsFinite(position)) continue;
        Transform& object = *falling->owner->GetTransform();
        object.SetPosition(position);
        object.SetRotation(rotation);
    }
    // Only now, since a parent takes its children along.
    for (const auto& falling : bodies_) falling->version = falling->owner->GetTransform()->Version();
}

}  // namespace engine
