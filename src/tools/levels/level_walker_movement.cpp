/*
 * Moves a figure to a clicked point with a navigation agent. A click sets the destination and
 * wakes the agent; from then on each Update asks Walk for the speed and passes it to the animator,
 * until Walk finds that the figure has arrived. The agent does the long part of the way, while
 * Walk does the turning and the last stretch itself.
 */
#include "tools/levels/level_walker_movement.h"

#include "appearance/animation/animator_helper.h"
#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/physics/physics.h"
#include "engine/script/binder.h"
#include "engine/ui/event_system.h"

void LevelWalkerMovement::Describe(engine::TypeBuilder<LevelWalkerMovement>& type) {
    using M = LevelWalkerMovement;
    type.Fields<&M::turnSmoothing, &M::speedDampTime, &M::slowingSpeed, &M::turnSpeedThreshold,
                &M::inputHoldDelay>();
}

void LevelWalkerMovement::Started() {
    destinationPosition = GetTransform()->Position();
    helper = Owner()->GetComponentInChildren<AnimatorHelper>();
    if (helper) {
        // Four animator states share two clips: "standby" plays the idle one, and "run-02" the
        // same run as "run-01".
        for (const auto& [state, clip] :
             {std::pair("idle", "idle"), {"standby", "idle"}, {"run-01", "run-01"}, {"run-02", "run-01"}}) {
            helper->OverrideAnimation(state, clip, false);
        }
    }
    agent = GetComponent<engine::NavigationAgent>();
    // Walk sets the rotation, so the agent must not turn the figure as well.
    if (agent) agent->updateRotation = agent->avoidance = false;
}

void LevelWalkerMovement::OnGroundClick(const engine::UiEvent& event) {
    const engine::Camera* camera = engine::Camera::Main();
    const auto hit =
        camera ? engine::Physics::Raycast(camera->ScreenPointToRay(event.position)) : std::nullopt;
    if (!hit || !agent) return;
    // Takes the nearest walkable point within 4 metres of the hit, or the hit itself if there is
    // none.
    destinationPosition =
        engine::Navigation::NearestPoint(hit->point, navMeshSampleDistance).value_or(hit->point);
    agent->SetDestination(destinationPosition);
    // Needed for every walk after the first, since Walk stops the agent on arrival.
    agent->SetStopped(false);
    moveActived = true;
}

void LevelWalkerMovement::Update() {
    // While the path is still being sought, the remaining distance says nothing about the new
    // walk, and a small one would end it at once.
    if (!moveActived || !agent || agent->IsPathPending()) return;
    const float speed = Walk(agent->DesiredVelocity());
    if (helper && helper->Animator()) helper->Animator()->SetFloat("Speed", speed);
}

float LevelWalkerMovement::Walk(const engine::Vec3& velocity) {
    const float remaining = agent->RemainingDistance(), stopping = agent->stoppingDistance;
    engine::Transform* place = GetTransform();
    // The nearer zone has to be tested first, as it lies inside the next one. With a stopping
    // distance of 2, the figure slides from 2 on and is set onto the destination at 0.2. A
    // stopping distance of 0 can't reach the division below, because this test catches a remaining
    // 0.
    if (remaining <= stopping * stopDistanceProportion) {
        agent->SetStopped(true);
        place->SetPosition(destinationPosition);
        moveActived = false;
        return 0;
    }
    if (remaining <= stopping) {
        agent->SetStopped(true);
        place->SetPosition(engine::MoveTowards(place->Position(), destinationPosition,
                                               slowingSpeed * engine::Time::Delta()));
        // Only the speed shown fades out: with 1 of 2 metres left it is 0.0875, while the figure
        // still slides at the full 0.175.
        return engine::Lerp(slowingSpeed, 0, 1 - remaining / stopping);
    }
    const float speed = engine::Length(velocity);
    // A velocity near zero has no useful direction to look in. At 60 frames a second, a smoothing
    // of 15 turns a quarter of the remaining angle each frame.
    if (speed > turnSpeedThreshold) {
        place->SetRotation(engine::Slerp(place->Rotation(), engine::LookRotation(velocity),
                                         turnSmoothing * engine::Time::Delta()));
    }
    return speed;
}

void BindLevelWalker(engine::script::Binder& binder) {
    binder.Class<LevelWalkerMovement>().Methods<&LevelWalkerMovement::OnGroundClick>();
}
