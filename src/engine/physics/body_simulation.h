#pragma once
// Lets bodies fall, with Bullet. Its world holds only them and the colliders near them, and rests when all of
// them do, so a scene without a falling body pays nothing.

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/physics/rigid_body.h"

class btBroadphaseInterface;
class btCollisionConfiguration;
class btCollisionDispatcher;
class btConstraintSolver;
class btDiscreteDynamicsWorld;

namespace engine {

class Collider;

class BodySimulation {
  public:
    static BodySimulation& Get();

    void Add(RigidBody& body);
    void Remove(RigidBody& body);
    void Step(float seconds);

    // Of colliders that have been near a falling body
    void GroundChanged(Collider& collider);
    void GroundGone(Collider& collider);

  private:
    friend class RigidBody;
    using Falling = RigidBody::Falling;
    struct Ground;

    BodySimulation();

    void Build(Falling& falling);
    void TakeApart(Falling& falling);
    void Join(Falling& falling);
    void FollowObject(Falling& falling);
    void FindGround(const Falling& falling);
    void MoveObjects();
    void WakeAll();

    std::unique_ptr<btCollisionConfiguration> configuration_;
    std::unique_ptr<btCollisionDispatcher> dispatcher_;
    std::unique_ptr<btBroadphaseInterface> boxes_;
    std::unique_ptr<btConstraintSolver> solver_;
    std::unique_ptr<btDiscreteDynamicsWorld> world_;
    std::vector<std::unique_ptr<Falling>> bodies_;  // parents before children
    std::unordered_map<Collider*, std::unique_ptr<Ground>> grounds_;
};

}  // namespace engine
