#include "data/schema/maps.h"
#include "engine/physics/collider.h"
#include "world/events/map_block_event_area.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/streaming/map_loader.h"

void MapLoader::InitPlaces() {
    for (NpcPositionFinder* finder :
         {&npcPositionFinder, &doodadPositionFinder, &questPointPositionFinder, &manualNpcPositionFinder,
          &manualDoodadPositionFinder, &planeEntranceFinder}) {
        finder->Init();
    }
    mapFlagDirector.Init();
    roleFlagDirector.Init();
    for (PlaneInfo& plane : allPlanes) {
        plane.npcPositionFinder.Init();
        plane.doodadPositionFinder.Init();
        plane.questPointPositionFinder.Init();
        plane.manualNpcPositionFinder.Init();
        plane.manualDoodadPositionFinder.Init();
        plane.mapFlagDirector.Init();
        plane.roleFlagDirector.Init();
    }
}

// --- Planes

void MapLoader::SwitchPlane(const VoskStaticDataMapEle& row, const LevelManager& caller) {
    const bool isPlane = !row.sufix.empty();
    if (localEventRoot) localEventRoot->SetActive(!isPlane);
    activePlaneBounds = {};
    if (!isPlane) return;
    const float distance = caller.FromLength(row.PlaneOfDistance);
    activePlaneBounds = {FindCenterForPlane(row, caller), engine::Vec3(distance, 200, distance)};
}

engine::Vec3 MapLoader::FindCenterForPlane(const VoskStaticDataMapEle& row,
                                           const LevelManager& caller) const {
    return caller.InterpreterFrom(row.PlaneOfCenterX, row.PlaneOfCenterY, true);
}

engine::Vec3 MapLoader::PositionWithinBound(engine::Vec3 pos, engine::Vec3 delta) const {
    const engine::Vec3 target = pos + delta, back = engine::Normalized(-delta);
    if (back == engine::zero3) return target;
    const auto distance = activePlaneBounds.Hit({target, back});
    return distance ? target + back * *distance : target;
}

// --- Places by their index

bool MapLoader::FindNPCPosition(int index, engine::Vec3& position) const {
    return npcPositionFinder.FindNPCPosition(index, position) ||
           manualNpcPositionFinder.FindNPCPosition(index, position);
}

bool MapLoader::FindDoodadPosition(int index, engine::Vec3& position) const {
    return doodadPositionFinder.FindNPCPosition(index, position) ||
           manualDoodadPositionFinder.FindNPCPosition(index, position);
}

bool MapLoader::FindQuestPointPosition(int index, engine::Vec3& position) const {
    return questPointPositionFinder.FindNPCPosition(index, position);
}

bool MapLoader::FindPlaneEntrance(int levelId, engine::Vec3& position) const {
    return planeEntranceFinder.FindNPCPosition(levelId, position);
}

std::vector<IndexedPosition> MapLoader::ListAllIndexedPositions(ListerType type, bool includeManual,
                                                                std::string_view surfix) const {
    const auto list = [&](const auto& holder) {
        const bool isNpc = type == ListerType::NPC;
        std::vector<IndexedPosition> places =
            (isNpc ? holder.npcPositionFinder : holder.doodadPositionFinder).npcPositionList;
        if (includeManual) {
            const auto& manual = isNpc ? holder.manualNpcPositionFinder : holder.manualDoodadPositionFinder;
            places.insert(places.end(), manual.npcPositionList.begin(), manual.npcPositionList.end());
        }
        return places;
    };
    if (surfix.empty()) return list(*this);
    for (const PlaneInfo& plane : allPlanes) {
        if (plane.surfix == surfix) return list(plane);
    }
    return {};
}

// --- Layers of the server's grid

void MapLoader::CollectLayers() {
    layerColliderMap.clear();
    Owner()->ForEachComponent<MapBlockEventArea>(
        [this](MapBlockEventArea* area) {
            auto* collider = area->GetComponent<engine::Collider>();
            if (area->eventInfo.eventType == EventAreaInfo::EventType::LayerDefinedArea && collider) {
                layerColliderMap[area->eventInfo.eventId].emplace_back(collider);
            }
        },
        true);
}

bool MapLoader::IsPointInsideGridLayer(int layer, engine::Vec3 pos) const {
    const auto found = layerColliderMap.find(layer);
    return found != layerColliderMap.end() &&
           std::any_of(found->second.begin(), found->second.end(), [&](const auto& collider) {
               return collider && collider->WorldBounds().Contains(pos);
           });
}

bool MapLoader::IsDeco(std::string_view path) const {
    const std::vector<std::string>& prefixes = game::Env().MapDecoPath;
    return std::any_of(prefixes.begin(), prefixes.end(),
                       [&](const std::string& prefix) { return path.starts_with(prefix); });
}

// --- Flags

void MapLoader::SetMapFlags(std::string_view planeSurfix, int index, int value) {
    mapFlagValueMap[index] = value;
    if (planeSurfix.empty()) return mapFlagDirector.OnFlag(index, value);
    for (PlaneInfo& plane : allPlanes) {
        if (plane.surfix == planeSurfix) return plane.mapFlagDirector.OnFlag(index, value);
    }
}

void MapLoader::SetRoleFlag(int index, int value) {
    roleFlagValueMap[index] = value;
    roleFlagDirector.OnFlag(index, value);
}

void MapLoader::OnInstanceShown(int instId) {
    mapFlagDirector.OnInstanceShown(instId);
    roleFlagDirector.OnInstanceShown(instId);
    for (PlaneInfo& plane : allPlanes) {
        plane.mapFlagDirector.OnInstanceShown(instId);
        plane.roleFlagDirector.OnInstanceShown(instId);
    }
}

void MapLoader::SetDefaultMapFlags(int value) {
    mapFlagDirector.OnDefault(value);
    for (PlaneInfo& plane : allPlanes) plane.mapFlagDirector.OnDefault(value);
}

void MapLoader::SetDefaultRoleFlags(int value) {
    roleFlagDirector.OnDefault(value);
    for (PlaneInfo& plane : allPlanes) plane.roleFlagDirector.OnDefault(value);
}

int MapLoader::GetMapFlagsValue(int index) const {
    const auto found = mapFlagValueMap.find(index);
    return found == mapFlagValueMap.end() ? 0 : found->second;
}

int MapLoader::GetRoleFlagsValue(int index) const {
    const auto found = roleFlagValueMap.find(index);
    return found == roleFlagValueMap.end() ? 0 : found->second;
}
