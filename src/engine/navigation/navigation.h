#pragma once
// Where one can walk: nearest points, rays and paths over the navigation meshes of all levels that are open.
// Each kind of walker (agent type) has meshes of its own; areas ("Walkable", "carMove") are parts of the
// ground that a mask lets in or keeps out. Both go by name and get their numbers when they are first heard
// of: type 0 is "Humanoid", area 0 "Walkable". Main thread only.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"

namespace engine {

class NavigationLayer;
class NavigationMesh;

TARN_ENUM(PathStatus, uint8_t, Complete, Partial, Invalid)  // partial: as near as one gets

struct NavigationPath {
    PathStatus status = PathStatus::Invalid;
    std::vector<Vec3> corners;  // from the start to the end, both included
    static void Describe(TypeBuilder<NavigationPath>& type);
};

struct NavigationHit {
    Vec3 position{0, 0, 0};  // the edge that stopped it, else the end
    bool blocked = true;     // at once when it doesn't begin on a mesh
};

// A spot on a mesh, good while the mesh is open.
struct NavigationSpot {
    uint32_t polygon = 0;  // 0: none
    Vec3 position{0, 0, 0};
    explicit operator bool() const { return polygon != 0; }
};
struct NavigationPlace {
    const NavigationLayer* layer = nullptr;  // none: nothing was found
    NavigationSpot spot;
};

class Navigation {
  public:
    static constexpr uint32_t allAreas = 0xffffffff;

    static int AgentTypeCount();
    static const std::string& AgentTypeName(int type);
    static int FindAgentType(std::string_view name);      // -1 for one that no level has had
    static uint32_t AreaMask(std::string_view areaName);  // its one bit; 0 once there are more than 32

    // None when there is nothing to stand on within the radius.
    static std::optional<Vec3> NearestPoint(const Vec3& point, float radius, uint32_t areas = allAreas,
                                            int agentType = 0);
    static NavigationHit Raycast(const Vec3& from, const Vec3& to, uint32_t areas = allAreas,
                                 int agentType = 0);
    // The path keeps its memory. An end beside the mesh counts as the nearest point of it, within a few
    // metres.
    static PathStatus FindPath(const Vec3& from, const Vec3& to, NavigationPath& path,
                               uint32_t areas = allAreas, int agentType = 0);

    // On whichever open mesh it is nearest.
    static NavigationPlace FindPlace(const Vec3& point, float radius, uint32_t areas = allAreas,
                                     int agentType = 0);

    // How far from a start or an end the mesh is looked for.
    static constexpr float reach = 4;

    // The open meshes
    static void Open(const std::shared_ptr<NavigationMesh>& mesh);
    static void Close(const NavigationMesh& mesh);
    static uint32_t Openings();  // another number after each change of what is open

    static int AddAgentType(std::string_view name);
};

}  // namespace engine
