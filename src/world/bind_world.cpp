// What the scripts ask about the level, and the way on the ground that they show the player.

#include "core/bind_singleton.h"
#include "data/static_data_center.h"
#include "data/tables/spawn.h"
#include "engine/gfx/light.h"
#include "engine/gfx/texture.h"
#include "engine/script/binder.h"
#include "entity/model/actor.h"
#include "world/events/map_block_event_area.h"
#include "world/events/trigger_volumes.h"
#include "world/level_manager.h"
#include "world/path_manager.h"
#include "world/streaming/map_loader.h"

using engine::script::Binder;

namespace {

using M = LevelManager;
using engine::Vec3;

// What C++ gives back through its arguments follows as further results.
std::tuple<Vec3, bool> InterpreterFromUnit(const M& manager, ServerUnit unit, bool raycastToNavMesh) {
    // Starts as false, so the second result is defined even if the manager leaves it untouched.
    bool hit = false;
    const Vec3 position = manager.InterpreterFrom(unit, raycastToNavMesh, &hit);
    return {position, hit};
}

// The same question with the unit's two coordinates as plain integers; it builds the ServerUnit
// and hands over to the function above, so both forms give the same results.
std::tuple<Vec3, bool> InterpreterFrom(const M& manager, int x, int y, bool raycastToNavMesh) {
    return InterpreterFromUnit(manager, {x, y}, raycastToNavMesh);
}

std::tuple<Vec3, bool> RaycastToNavmesh(const M& manager, Vec3 v, bool correctXZ) {
    bool hit = false;
    const Vec3 position = manager.RaycastToNavmesh(v, correctXZ, &hit);
    return {position, hit};
}

// The manager's method is a template argument, not a parameter, so each use makes a plain function
// of manager and index that can be bound like the others. A method fits only if it is const, takes
// an int and a Vec3 to fill, and returns whether it found something.
template <bool (M::*find)(int, Vec3&) const>
std::tuple<bool, Vec3> Find(const M& manager, int index) {
    // Zero is what a script gets as the position when the method finds nothing and writes nothing.
    // Since zero can also be a real place, the first result has to be tested, not the position.
    Vec3 position{0};
    const bool isFound = (manager.*find)(index, position);
    return {isFound, position};
}

// The level keeps its lists only as long as it is loaded.
template <class T>
std::optional<std::vector<T>> CopyOf(const std::vector<T>* list) {
    // The elements are copied, so what a script holds doesn't point into the manager's list. A
    // null list becomes no value, while a list without elements becomes an empty one: the two stay
    // distinct.
    return list ? std::optional(*list) : std::nullopt;
}

}  // namespace

// Binds the level manager in several steps on one class object, so the statements below add to the
// same script class. Members whose signatures suit scripts go in by pointer; those that return
// pointers to the level's data or fill arguments go through a lambda or one of the helpers above,
// which turn them into values.
void BindLevelManager(Binder& binder) {
    auto manager = BindSingleton<M>(binder);
    manager
        .Fields<&M::currentScene, &M::LODS, &M::FlyJumpBool, &M::QuestJumpBool, &M::CurSceneId,
                &M::CurSceneTempId, &M::CurSpValue>()
        .Property<&M::CurrentMapLoader, &M::SetCurrentMapLoader>()
        .Properties<&M::Stage, &M::LoadingLevelId, &M::CurrentLevelId, &M::CurrentLoadingWaitingForFinished,
                    &M::InitProgress, &M::IsInPlane, &M::SameSceneLoad, &M::LastLevelId>()
        .Methods<&M::LoadLevelScene, &M::LoadLevelSceneImp, &M::IsLevelLoading, &M::AssignMapLoader,
                 &M::AssignLightConfigProvider, &M::OnEnterGame, &M::OnLeaveGame, &M::OnSceneFinished,
                 &M::OnSceneUnloaded, &M::OnSceneLoaded>();
    // Init yields a routine, which does nothing for the script unless it is started, so the
    // manager runs it itself. The script gets no handle back and can't take the work as done when
    // the call returns. InterpreterFrom is bound twice, once for a ServerUnit and once for two
    // integers. ToLength and FromLength also have two forms: the lambdas accept a data center in
    // front and ignore it, and the plain methods are bound further down.
    manager.Method("Init", [](M& self) { self.StartRoutine(self.Init()); })
        .Method("InterpreterFrom", &InterpreterFromUnit)
        .Method("InterpreterFrom", &InterpreterFrom)
        .Method("RaycastToNavmesh", &RaycastToNavmesh)
        .Method("ToLength", [](const M& self, VoskStaticDataCenter*, float m) { return self.ToLength(m); })
        .Method("FromLength",
                [](const M& self, VoskStaticDataCenter*, int length) { return self.FromLength(length); })
        .Methods<&M::InterpreterFromNoCorrectXZ, &M::InterpreterTo, &M::ToLength, &M::FromLength,
                 &M::RotationToDivision, &M::DivisionToRotation, &M::DivisionToTransform,
                 &M::IsPositionWalkable, &M::IsServerPositionWalkable,
                 &M::FindNearestWalkablePointInCurrentScene, &M::RaycastToNearest, &M::CalculateSpltPos,
                 &M::OutofBound, &M::InsidePlaneBound, &M::PositionWithinBound, &M::GetAgentTypeIDByName,
                 &M::PushDebugLine>();
    manager
        .Property("SelectedTeleportRoute",
                  [](const M& self) {
                      // The manager answers with a pointer, null when no route is selected. The
                      // script gets a copy, or no value, so a later selection doesn't alter what
                      // it already holds.
                      const MapInfoTeleportRoute* route = self.SelectedTeleportRoute();
                      return route ? std::optional(*route) : std::nullopt;
                  })
        .Methods<&M::FindMainMapForPlane, &M::FindPlaneEntrance, &M::PlaneNeedGotoEntrance,
                 &M::FindPlaneBounds, &M::RefreshTeleportData, &M::ListAllDeparturePoints,
                 &M::SelectTeleportRoute, &M::OnDelEffect, &M::OnDeleFlyShoe, &M::SetFlyShoeFunc,
                 &M::SetFlyShoeGameFunc, &M::ClearFlyShoeFunc>();
    // These three go through Find and return found first, then the position: the reverse of
    // InterpreterFrom and RaycastToNavmesh, where the position comes first and the flag second.
    // The two lists are copied at each call, so a script that walks one should fetch it once and
    // keep it.
    manager.Method("FindNPCPosition", &Find<&M::FindNPCPosition>)
        .Method("FindDoodadPosition", &Find<&M::FindDoodadPosition>)
        .Method("FindQuestPointPosition", &Find<&M::FindQuestPointPosition>)
        .Method("ListCurrentAllIndexedNPCPositions",
                [](M& self) { return CopyOf(self.ListCurrentAllIndexedNPCPositions()); })
        .Method("ListCurrentAllIndexedDoodadPositions",
                [](M& self) { return CopyOf(self.ListCurrentAllIndexedDoodadPositions()); })
        .Methods<&M::FindNPCPositionEx, &M::FindDoodadPositionEx, &M::FindNPCServerPosition,
                 &M::GetNpcClientPosition, &M::ListAllSpawn, &M::FindQuestPointPositionEx,
                 &M::FindSceneIDForQuestPointId, &M::FindPositionForQuestPoint, &M::IsActorInQuestPoint,
                 &M::RegisterInstanceLoadCareSet, &M::OnInstanceLoaded, &M::OnInstanceUnloaded,
                 &M::FindLoadedInstance, &M::GetAISweepLinePointCount, &M::GetAISweepLinePointAt>()
        .TakesNil();
    manager.Methods<&M::RecieveMapFlagPlaneSupport, &M::RecieveMapFlagRolePlaneSupport,
                    &M::RecieveDefaultMapFlagPlaneSupport, &M::RecieveDefaultRoleFlagPlaneSupport,
                    &M::GetMapFlagPlaneSupportValue, &M::GetRoleFlagPlaneSupportValue, &M::SetMapFlag,
                    &M::SetMapFlagRole, &M::SetDefaultFlags, &M::SetDefaultFlagsRole>();
    // Copied like the lists of positions, with no value when the manager has no list of areas.
    manager.Method("GetFlaggedAreas", [](const M& self) { return CopyOf(self.GetFlaggedAreas()); })
        .Methods<&M::SetCurScene, &M::IsSelRoleScene, &M::IsInMainCity, &M::SyncTowerFloorAndBossID,
                 &M::IsDungeonBoss, &M::CurrentMapClientAIType, &M::EnterLayerDefinedArea,
                 &M::LeaveLayerDefinedArea, &M::IsInLayerDefinedArea, &M::IsPointInsideGridLayer,
                 &M::CacheAreaMapPointPosition, &M::ClearAreaMapPointPosition, &M::GetAreaMapPointPosition,
                 &M::GetRoleNavPoint, &M::XpgValueChange, &M::GetRunTargetPoint, &M::PreloadingNPCFinished,
                 &M::PreloadingNPCProgress, &M::GetTimeStamp, &M::StartPreload, &M::ReleasePreload>();
    manager.Methods<&M::GetCurrentSecondLightPrefab, &M::GetCurrentPortraitLightPrefab,
                    &M::GetCurrentMakeupLightPrefab, &M::GetCurrentEnablePP, &M::GetCurrentPPLUT,
                    &M::GetCurrentAdjustColor, &M::GetExportedSkyColor, &M::GetFogHeight,
                    &M::GetFogHorizontal, &M::GetViewFrustumScale>();
    // Without a map there are no flagged areas either.
    manager.Method("GetCurrentStaticLights", [](const M& self) {
        // Having flagged areas is the test for having a map. With a map the script gets whatever
        // GetCurrentStaticLights returns, even if it holds no lights; without one it gets no
        // value, and the lights aren't asked for at all.
        return self.GetFlaggedAreas() ? std::optional(self.GetCurrentStaticLights()) : std::nullopt;
    });
}

// Binds the small value types that scripts handle beside the level manager. ServerUnit is the one
// that the first form of InterpreterFrom takes.
void BindPlaces(Binder& binder) {
    binder.Class<ServerUnit>("ServerUnit")
        .Factory([](int x, int y) {
            // Braces in the order x, y, the same way that InterpreterFrom builds a unit from two
            // integers.
            return ServerUnit{x, y};
        })
        .Properties<&ServerUnit::X, &ServerUnit::Y>()
        .Methods<&ServerUnit::Assign>();
    // Only construction without arguments is bound here.
    binder.Class<IndexedPosition>().Constructor<>();
}

void BindPathManager(Binder& binder) {
    using P = PathManager;
    // The property's name is given by hand and starts in lower case, unlike its accessors, so
    // scripts depend on this very spelling.
    BindSingleton<P>(binder)
        .Property("unitLength", &P::UnitLength, &P::SetUnitLength)
        .Methods<&P::SetCurrentPath, &P::SetPreViewPath, &P::SetShowPreViewPathState,
                 &P::SethaveSetPreviewPathState, &P::OnEnterGame, &P::OnLeaveGame, &P::OnSceneFinished,
                 &P::OnSceneUnloaded, &P::OnSceneLoaded>()
        .TakesNil();
}
