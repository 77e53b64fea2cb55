#pragma once
// Walks its object over the navigation mesh: on its own to a destination, once a frame between the updates
// and the late updates, or step by step with Move. Switching it on adopts the place where the object stands;
// switching it off drops path and velocity. Whoever moves the object otherwise is followed. Beside the mesh
// it stands still, and nothing it is asked there fails.

#include "engine/navigation/navigation.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/scene/component.h"

namespace engine {

class NavigationAgent : public Component {
    TARN_TYPE(NavigationAgent, Component, "NavigationAgent")
  public:
    static void Describe(TypeBuilder<NavigationAgent>& type);

    const std::string& AgentType() const { return agentType_; }
    int AgentTypeId() const { return agentTypeId_; }
    void SetAgentType(std::string_view name);
    void SetAgentTypeId(int id);
    uint32_t areaMask = Navigation::allAreas;
    float speed = 3.5f;          // metres a second
    float acceleration = 8;      // and how fast it gets there
    float angularSpeed = 360;    // degrees a second, while it turns the object itself
    float radius = 0.4f;         // for others that avoid it
    float stoppingDistance = 0;  // it has arrived this far before the end
    bool autoBraking = true;     // slows down before the end
    bool avoidance = true;       // walks around other agents
    bool autoRepath = true;      // looks for another way when it got off its path
    bool updateRotation = true;  // looks where it goes

    // True unless it is beside the mesh. With many others setting out in the same frame the path is pending
    // for a few; its status is good until it is known.
    bool SetDestination(const Vec3& destination);
    const Vec3& Destination() const { return destination_; }
    bool IsPathPending() const { return pathPending_; }
    bool HasPath() const { return next_ < path_.corners.size(); }  // and is still on the way
    PathStatus GetPathStatus() const { return path_.status; }
    const NavigationPath& Path() const { return path_; }
    float RemainingDistance() const;  // along the path
    void ResetPath();
    // Without walking it. The path keeps its memory.
    PathStatus CalculatePath(const Vec3& destination, NavigationPath& path) const;

    bool IsStopped() const { return stopped_; }  // keeps its path
    void SetStopped(bool stopped);
    void Move(const Vec3& offset);  // now, and along the edges where the mesh ends
    // Where moving on like this would lead: as far as the next edge, or from there along it.
    Vec3 Foresee(const Vec3& velocity, float seconds) const;
    bool Warp(const Vec3& position);  // to the mesh there; drops the path; false when there is none

    const Vec3& Velocity() const { return velocity_; }
    const Vec3& DesiredVelocity() const { return desired_; }  // before others are avoided
    bool IsOnMesh() const { return FollowObject(); }

    void FieldsLoaded() override;
    void Enabled() override;
    void Disabled() override;

  private:
    friend class NavigationCrowd;

    bool FollowObject() const;  // false beside the mesh
    void PutObject();
    void FindOwnPath();
    void LoseGround();  // the mesh below it is gone
    void Plan(float seconds);
    void FollowPath(float seconds);
    void WalkAround(const Vec3& velocity, float seconds);
    void Arrive();
    void Turn(float seconds);

    mutable NavigationPlace place_;
    mutable Vec3 objectAt_{0, 0, 0};  // when the place was last found
    mutable uint32_t openedAt_ = 0;   // the meshes that were open then
    std::string agentType_ = "Humanoid";
    int agentTypeId_ = 0;
    NavigationPath path_{PathStatus::Complete, {}};
    size_t next_ = 0;  // the corner it goes to
    Vec3 destination_{0, 0, 0}, velocity_{0, 0, 0}, desired_{0, 0, 0};
    float pace_ = 0;            // metres a second
    float blockedSeconds_ = 0;  // since it got on
    bool pathPending_ = false;
    bool stopped_ = false;
};

// All agents that are switched on.
class NavigationCrowd {
  public:
    static void Update(float seconds);  // the frame's step
};

}  // namespace engine
