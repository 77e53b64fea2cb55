/*
 * Makes paths, navigation queries and agents available to scripts by registering their types,
 * methods and properties with the binder.
 */
#include "engine/navigation/navigation_agent.h"
#include "engine/script/binder.h"

namespace engine {

void BindNavigation(script::Binder& binder) {
    binder.Class<NavigationPath>().Constructor<>();
    // Default arguments are not part of a C++ function pointer, so those for areas and agent type
    // are repeated here and must be kept equal to the header's.
    binder.Class<Navigation>("Navigation")
        .Methods<&Navigation::FindAgentType, &Navigation::AreaMask>()
        .StaticMethod("NearestPoint", &Navigation::NearestPoint, Navigation::allAreas, 0)
        .StaticMethod("FindPath", &Navigation::FindPath, Navigation::allAreas, 0);
    // Properties with only a getter are read-only. SetDestination is bound twice: as a method it
    // also hands back whether the agent stands on a mesh.
    binder.Class<NavigationAgent>()
        .Property("agentTypeId", &NavigationAgent::AgentTypeId, &NavigationAgent::SetAgentTypeId)
        .Property("destination", &NavigationAgent::Destination, &NavigationAgent::SetDestination)
        .Property("isStopped", &NavigationAgent::IsStopped, &NavigationAgent::SetStopped)
        .Property("pathPending", &NavigationAgent::IsPathPending)
        .Property("hasPath", &NavigationAgent::HasPath)
        .Property("pathStatus", &NavigationAgent::GetPathStatus)
        .Property("remainingDistance", &NavigationAgent::RemainingDistance)
        .Property("velocity", &NavigationAgent::Velocity)
        .Property("isOnMesh", &NavigationAgent::IsOnMesh)
        .Methods<&NavigationAgent::SetDestination, &NavigationAgent::CalculatePath,
                 &NavigationAgent::ResetPath, &NavigationAgent::Move, &NavigationAgent::Warp>();
}

}  // namespace engine
