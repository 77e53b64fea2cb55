/*
 * Answers questions about planes from the map table, shows the effect around a plane's boundary,
 * and builds the trigger spheres at the level's departure points. PrepareTeleportData creates the
 * spheres under one parent; RefreshTeleportData finds them again by name and switches them by what
 * the fight scripts answer. MakeTriggerSphere is the common builder, and the event data it
 * attaches is how a sphere is later traced back to its table row. The boundary effect is held
 * through acceptLoadState, one at a time.
 */
#include "core/log.h"
#include "data/schema/maps.h"
#include "data/tables/teleport.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "engine/base/format.h"
#include "engine/gfx/renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/template.h"
#include "entity/model/main_role.h"
#include "world/events/map_block_event_area.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/streaming/map_loader.h"

namespace {

constexpr int planeBoundaryEffect = 410;

// The message is a format string whose {0} takes the id, so a failed lookup names the question
// that was asked. Callers turn the null into their own neutral answer.
const VoskStaticDataMapEle* MapRow(int id, std::string_view message) {
    const auto* row = game::Row(&VoskStaticDataCenter::mapTable, id);
    if (!row) LogMgr::ErrorParam(LogMgr::Map, message, id);
    return row;
}

bool MayDepart(int teleportId) {
    const auto results = game::CallFight("CheckDeparture", teleportId);
    // A script call that returns nothing counts as a refusal, so the point stays closed.
    return !results.empty() && results[0].As<bool>();
}

// Creating and refreshing must agree on this name, since Find has nothing else to go by.
std::string DeparturePointName(int teleportId) {
    return engine::Format("DeparturePoint{0}", teleportId);
}

}  // namespace

// --- Planes

bool LevelManager::IsInPlane() const {
    return currentScene && !currentScene->sufix.empty();
}

int LevelManager::FindMainMapForPlane(int planeId) const {
    const auto* row = MapRow(planeId, "FindMainMapForPlane fail, {0} not found");
    // 0 stands for a plane without a row.
    return row ? row->BelongTo : 0;
}

engine::Vec3 LevelManager::FindPlaneEntrance(int planeId) const {
    const auto* row = MapRow(planeId, "No maploader for planeId {0} on FindPlaneEntrance");
    return row ? InterpreterFrom(row->BirthX, row->BirthY, true) : engine::zero3;
}

bool LevelManager::PlaneNeedGotoEntrance(int planeId) const {
    const auto* row = MapRow(planeId, "No maploader for planeId {0} on PlaneNeedGotoEntrance");
    // A zero in either coordinate means that there is no entrance to go to: (120, 0) gives false.
    return row && row->BirthX != 0 && row->BirthY != 0;
}

engine::Bounds LevelManager::FindPlaneBounds(int planeId) const {
    const auto* row = MapRow(planeId, "No maploader for planeId {0} on FindPlaneCenter");
    if (!row) return {};
    // One distance serves for x and z, so the plane is square when seen from above; the height is
    // fixed.
    const float distance = FromLength(row->PlaneOfDistance);
    return {InterpreterFrom(row->PlaneOfCenterX, row->PlaneOfCenterY, true),
            engine::Vec3(distance, 200, distance)};
}

void LevelManager::CreatePlaneEffect(const engine::Bounds& bounds) {
    // The previous effect has to go back first, since the next line overwrites the handle to it.
    OnDeletePlaneEffect();
    acceptLoadState = EffectManager::Instance()->CreateEffectAtWorld(
        planeBoundaryEffect, bounds.center, [bounds](BaseEffect* effect) {
            if (!effect || !effect->gameObject()) return;
            // Extents are half sizes, so doubling gives the full width, and 1.7 stretches it
            // further: an extent of 10 gives a scale of 34. The bounds are captured by value
            // because the effect may arrive after the caller's are gone.
            effect->gameObject()->GetTransform()->SetLocalScale(
                {bounds.extents.x * 2 * 1.7f, 10, bounds.extents.z * 2 * 1.7f});
        });
}

void LevelManager::OnDeletePlaneEffect() {
    // The member is emptied before the handle is given back, so a second call finds nothing and
    // the effect is returned once.
    if (const auto state = std::exchange(acceptLoadState, nullptr))
        PoolAssetManager::Instance()->UnloadAsset(state);
}

// --- Ways out

// An invisible ball that tells who walks into it.
engine::SceneObject* LevelManager::MakeTriggerSphere(std::string_view name, engine::SceneObject* parent,
                                                     int x, int y, int radius,
                                                     const EventAreaInfo& event) const {
    const auto& sphere = game::Env().standardSphere;
    // Null tells the caller that no sphere can be made at all, not that this one place is bad.
    if (!sphere) return nullptr;
    engine::SceneObject* object =
        sphere->Instantiate(InterpreterFrom(x, y, true), engine::noRotation, parent);
    object->name = name;
    // The scale is the diameter, for a ball that is one unit across: a radius of 3 units gives 6.
    object->GetTransform()->SetLocalScale(engine::Vec3(2 * FromLength(radius)));
    if (auto* renderer = object->GetComponent<engine::Renderer>()) renderer->SetEnabled(false);
    // A trigger reports who enters without blocking the way.
    if (auto* collider = object->GetComponent<engine::Collider>()) collider->SetTrigger(true);
    // The event is copied onto the sphere. teleportGoFunc reads eventId from there to find the row
    // again.
    object->AddComponent<MapBlockEventArea>()->eventInfo = event;
    return object;
}

const VoskStaticDataTeleportGroup* LevelManager::FindTeleportGroup() const {
    const VoskStaticDataCenter* data = game::Data();
    return data && data->teleportTable ? data->teleportTable->FindGroup(currentLevelId) : nullptr;
}

void LevelManager::PrepareTeleportData() {
    teleList.clear();
    // Set before the checks below, so that ListAllDeparturePoints has its group even when no
    // spheres can be built.
    currentTeleportGroup = FindTeleportGroup();
    // Testing the standard sphere here is what lets the loop use the result of MakeTriggerSphere
    // without a null check.
    if (!currentTeleportGroup || !mapLoader || !game::Env().standardSphere) return;
    engine::SceneObject* parent = engine::SceneObject::Create("TeleportParent", mapLoader->Owner());
    for (const int id : currentTeleportGroup->groupedElements) {
        const auto* row = game::Row(&VoskStaticDataCenter::teleportTable, id);
        if (!row) {
            LogMgr::ErrorParam(LogMgr::Map, "No teleport Element found for {0}", id);
            continue;
        }
        EventAreaInfo event;
        event.eventType = EventAreaInfo::EventType::DeparturePoint;
        event.eventId = id;
        event.paramId1 = 1;
        event.paramId2 = row->DstSceneID;
        event.paramId3 = row->DstSceneX;
        event.paramId4 = row->DstSceneY;
        engine::SceneObject* point = MakeTriggerSphere(DeparturePointName(id), parent, row->SrcSceneX,
                                                       row->SrcSceneY, row->SrcRadius, event);
        // A closed point gets its sphere too, merely inactive, so that a refresh can open it
        // without building anything.
        point->SetActive(MayDepart(id));
        teleList.emplace_back(point);
    }
}

// Asks the scripts again about spheres that exist already and creates none.
void LevelManager::RefreshTeleportData() {
    const engine::SceneObject* parent = mapLoader ? mapLoader->Owner()->Find("TeleportParent") : nullptr;
    const auto* group = FindTeleportGroup();
    if (!group) return;  // a plane has the map's
    currentTeleportGroup = group;
    if (!parent || !game::Env().standardSphere) return;
    teleList.clear();
    for (const int id : currentTeleportGroup->groupedElements) {
        engine::SceneObject* point = parent->Find(DeparturePointName(id));
        if (point && game::Row(&VoskStaticDataCenter::teleportTable, id)) {
            point->SetActive(MayDepart(id));
        } else {
            LogMgr::ErrorParam(LogMgr::Map, "No teleport Element found for {0}", id);
        }
    }
}

void LevelManager::teleportGoFunc(int sceneId) {
    // Walks a copy, so that a change to teleList during SetActive cannot upset the loop.
    for (const auto& point : std::vector(teleList)) {
        const auto* area = point ? point->GetComponent<MapBlockEventArea>() : nullptr;
        const auto* row =
            area ? game::Row(&VoskStaticDataCenter::teleportTable, area->eventInfo.eventId) : nullptr;
        // Goes by the source scene alone and does not ask MayDepart. A point whose row is gone
        // keeps its state.
        if (row) point->SetActive(row->SrcSceneID == sceneId);
    }
}

std::optional<std::vector<engine::Vec3>> LevelManager::ListAllDeparturePoints() const {
    // No value means that the level has no teleport group; an empty list means that none of the
    // group's rows were found. Closed points are listed too, as the table is read and not the
    // spheres.
    if (!currentTeleportGroup) return std::nullopt;
    std::vector<engine::Vec3> points;
    for (const int id : currentTeleportGroup->groupedElements) {
        const auto* row = game::Row(&VoskStaticDataCenter::teleportTable, id);
        if (row) points.push_back(InterpreterFrom(row->SrcSceneX, row->SrcSceneY, true));
    }
    return points;
}

const MapInfoTeleportRoute* LevelManager::FindTeleportRoute(int from, int to) const {
    return mapLoader ? mapLoader->teleportTable.FindRoutes(from, to) : nullptr;
}

void LevelManager::SelectTeleportRoute(int from, int to) {
    const MapInfoTeleportRoute* route = FindTeleportRoute(from, to);
    // The route is copied, so the selection does not depend on the map loader's table afterwards.
    // When no route is found, the earlier selection is dropped.
    selectedTeleportRoute = route ? std::optional(*route) : std::nullopt;
}

void LevelManager::OnDelEffect() {
    if (MainRole* player = game::PlayerRole()) player->OnDeleTeleportEffect();
}

void LevelManager::OnDeleFlyShoe() {
    if (MainRole* player = game::PlayerRole()) player->OnDeleFlyShoe();
}
