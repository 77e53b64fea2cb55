#pragma once
// Places of a level as its scene has them: of NPCs and doodads by their index, routes between them, flagged
// boxes.

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"
#include "world/records/map_flags.h"

// What the server's grid cells are marked as.
TARN_ENUM(MapGridLayer, int32_t, Obstacle, ObstacleRestrict, SafeArea, BazzarArea, SoulOnlyArea, FreePKArea,
          Count)

struct IndexedPosition {
    static void Describe(engine::TypeBuilder<IndexedPosition>& type);
    int index = 0;
    engine::Vec3 position{0};
};

class NpcPositionFinder {
  public:
    static void Describe(engine::TypeBuilder<NpcPositionFinder>& type);

    void Init();
    bool FindNPCPosition(int index, engine::Vec3& position) const;
    void RecieveNpcPositionList(std::vector<IndexedPosition> data) { npcPositionList = std::move(data); }

    std::vector<IndexedPosition> npcPositionList;

  private:
    std::unordered_map<int, engine::Vec3> npcPositionTable;
};

struct LinedupPosition {
    static void Describe(engine::TypeBuilder<LinedupPosition>& type);
    std::vector<engine::Vec3> positions;  // in the order of the line

    int GetCount() const { return static_cast<int>(positions.size()); }
    engine::Vec3 GetPosition(int index) const;
};

struct MapInfoTeleportRoute {
    static void Describe(engine::TypeBuilder<MapInfoTeleportRoute>& type);
    int fromIndex = 0;
    int toIndex = 0;
    std::vector<engine::Vec3> routes;  // the points on the way
};

struct MapInfoTeleportRouteTable {
    static void Describe(engine::TypeBuilder<MapInfoTeleportRouteTable>& type);
    std::vector<MapInfoTeleportRoute> allRoutesInMap;

    const MapInfoTeleportRoute* FindRoutes(int from, int to) const;
};

struct ArrivalPoint {
    static void Describe(engine::TypeBuilder<ArrivalPoint>& type);
    int id = 0;
    engine::Vec3 position{0};
};

struct BoxArea {
    static void Describe(engine::TypeBuilder<BoxArea>& type);
    MapGridLayer layer = MapGridLayer::Obstacle;
    engine::Vec3 min{0};
    engine::Vec3 max{0};
};

// A part of the scene that the server treats as a level of its own.
struct PlaneInfo {
    static void Describe(engine::TypeBuilder<PlaneInfo>& type);
    std::string surfix;  // as its row of the map table has it
    engine::Vec3 startPosition{0};
    engine::Vec3 endPosition{0};
    NpcPositionFinder npcPositionFinder;
    NpcPositionFinder doodadPositionFinder;
    NpcPositionFinder questPointPositionFinder;
    NpcPositionFinder manualNpcPositionFinder;
    NpcPositionFinder manualDoodadPositionFinder;
    LinedupPosition aiSweepLine;
    MapInfoServerMapFlag mapFlagDirector;
    MapInfoServerMapFlag roleFlagDirector;
};
