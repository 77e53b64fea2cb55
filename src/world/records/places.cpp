/*
 * Describes the place records of a level and answers lookups in them. NpcPositionFinder copies its
 * list into a table, so Init must run before the first search and again after the list changes.
 * Positions in a line and teleport routes are read straight from their lists and need no
 * preparation. A failed lookup gives the origin or null.
 */
#include "world/records/places.h"

#include "core/log.h"

using engine::TypeBuilder;

void IndexedPosition::Describe(TypeBuilder<IndexedPosition>& type) {
    type.Fields<&IndexedPosition::index, &IndexedPosition::position>();
}

void NpcPositionFinder::Describe(TypeBuilder<NpcPositionFinder>& type) {
    type.Fields<&NpcPositionFinder::npcPositionList>();
}

void LinedupPosition::Describe(TypeBuilder<LinedupPosition>& type) {
    type.Fields<&LinedupPosition::positions>();
}

void MapInfoTeleportRoute::Describe(TypeBuilder<MapInfoTeleportRoute>& type) {
    type.Fields<&MapInfoTeleportRoute::fromIndex, &MapInfoTeleportRoute::toIndex,
                &MapInfoTeleportRoute::routes>();
}

void MapInfoTeleportRouteTable::Describe(TypeBuilder<MapInfoTeleportRouteTable>& type) {
    type.Fields<&MapInfoTeleportRouteTable::allRoutesInMap>();
}

void ArrivalPoint::Describe(TypeBuilder<ArrivalPoint>& type) {
    type.Fields<&ArrivalPoint::id, &ArrivalPoint::position>();
}

void BoxArea::Describe(TypeBuilder<BoxArea>& type) {
    type.Fields<&BoxArea::layer, &BoxArea::min, &BoxArea::max>();
}

void PlaneInfo::Describe(TypeBuilder<PlaneInfo>& type) {
    type.Fields<&PlaneInfo::surfix, &PlaneInfo::startPosition, &PlaneInfo::endPosition,
                &PlaneInfo::npcPositionFinder, &PlaneInfo::doodadPositionFinder,
                &PlaneInfo::questPointPositionFinder, &PlaneInfo::manualNpcPositionFinder,
                &PlaneInfo::manualDoodadPositionFinder, &PlaneInfo::aiSweepLine, &PlaneInfo::mapFlagDirector,
                &PlaneInfo::roleFlagDirector>();
}

void NpcPositionFinder::Init() {
    npcPositionTable.clear();
    for (const IndexedPosition& place : npcPositionList) {
        // The first entry wins: if index 7 occurs twice, the second place is logged and dropped.
        if (!npcPositionTable.emplace(place.index, place.position).second) {
            LogMgr::ErrorParam(LogMgr::Map, "NPC Position duplicated:{0}", place.index);
        }
    }
}

bool NpcPositionFinder::FindNPCPosition(int index, engine::Vec3& position) const {
    const auto found = npcPositionTable.find(index);
    // A real place may lie at the origin too, so callers must go by the returned bool, not by the
    // position.
    position = found == npcPositionTable.end() ? engine::zero3 : found->second;
    return found != npcPositionTable.end();
}

engine::Vec3 LinedupPosition::GetPosition(int index) const {
    // With three positions, 0 to 2 are valid; -1 and 3 log an error and give the origin.
    if (index >= 0 && index < GetCount()) return positions[static_cast<size_t>(index)];
    LogMgr::ErrorParam(LogMgr::Map, "LinedupPosition GetPosition out of bound, index={0}, Length={1}", index,
                       GetCount());
    return engine::zero3;
}

const MapInfoTeleportRoute* MapInfoTeleportRouteTable::FindRoutes(int from, int to) const {
    // Direction matters: a route from 1 to 2 does not answer a search from 2 to 1. The first match
    // is returned as a pointer into the list, so it holds only while the list is unchanged.
    for (const MapInfoTeleportRoute& route : allRoutesInMap) {
        if (route.fromIndex == from && route.toIndex == to) return &route;
    }
    return nullptr;
}
