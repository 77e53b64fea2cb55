/*
 * Holds the names of agent types and areas and the list of open meshes, and answers queries from
 * them. Nearest points, rays and paths all begin with FindPlace, which picks one layer of the
 * right agent type; the rest of the query stays on that layer, so no path or ray crosses from one
 * mesh to another. Open and Close change a counter by which callers notice that a place they
 * remember may be out of date.
 */
#include "engine/navigation/navigation.h"

#include <algorithm>
#include <memory>

#include "engine/base/console.h"
#include "engine/navigation/navigation_mesh.h"

namespace engine {

namespace {

// A name's index is its number. Names are only ever added at the end, so numbers that were handed
// out stay valid.
struct State {
    std::vector<std::string> agentTypes{"Humanoid"};
    std::vector<std::string> areas{"Walkable"};
    std::vector<std::shared_ptr<NavigationMesh>> meshes;
    // Starts at 1, which leaves 0 to callers as a mark for "not looked up yet".
    uint32_t openings = 1;
};

State& Get() {
    static auto* state = new State;
    return *state;
}

}  // namespace

NavigationPlace Navigation::FindPlace(const Vec3& point, float radius, uint32_t areas, int agentType) {
    NavigationPlace nearest;
    float best = 0;
    for (const std::shared_ptr<NavigationMesh>& mesh : Get().meshes) {
        for (const auto& layer : mesh->Layers()) {
            if (layer->AgentType() != agentType) continue;
            const NavigationSpot spot = layer->Nearest(point, radius, areas);
            const float distance = Distance(spot.position, point);
            // The best distance means nothing until a layer was found, hence the check for one
            // first. At equal distance the mesh opened earlier wins.
            if (!spot || (nearest.layer && distance >= best)) continue;
            nearest = {layer.get(), spot};
            best = distance;
        }
    }
    return nearest;
}

void NavigationPath::Describe(TypeBuilder<NavigationPath>& type) {
    type.Name("NavigationPath").Fields<&NavigationPath::status, &NavigationPath::corners>();
}

int Navigation::AgentTypeCount() {
    return static_cast<int>(Get().agentTypes.size());
}

// The reference points into the list, where adding a type may move the names, so copy it to keep
// it. An unknown number gives an empty name.
const std::string& Navigation::AgentTypeName(int type) {
    static const std::string none;
    return type >= 0 && type < AgentTypeCount() ? Get().agentTypes[static_cast<size_t>(type)] : none;
}

int Navigation::FindAgentType(std::string_view name) {
    const std::vector<std::string>& types = Get().agentTypes;
    const auto found = std::find(types.begin(), types.end(), name);
    return found == types.end() ? -1 : static_cast<int>(found - types.begin());
}

int Navigation::AddAgentType(std::string_view name) {
    const int known = FindAgentType(name);
    if (known >= 0) return known;
    Get().agentTypes.emplace_back(name);
    return AgentTypeCount() - 1;
}

// Asking for an unknown name adds it. Its index becomes the bit: "Walkable" at index 0 gives 1,
// the next name 2. Index 31 is the last that fits into the mask.
uint32_t Navigation::AreaMask(std::string_view areaName) {
    constexpr size_t mostAreas = 32;
    std::vector<std::string>& areas = Get().areas;
    auto found = std::find(areas.begin(), areas.end(), areaName);
    if (found == areas.end()) {
        if (areas.size() == mostAreas) {
            LogError("Navigation area {0}: there are {1} others already", areaName, mostAreas);
            return 0;
        }
        // Growing the list can invalidate the old iterator, so the one that emplace returns takes
        // its place.
        found = areas.emplace(areas.end(), areaName);
    }
    return 1u << (found - areas.begin());
}

std::optional<Vec3> Navigation::NearestPoint(const Vec3& point, float radius, uint32_t areas, int agentType) {
    const NavigationPlace place = FindPlace(point, radius, areas, agentType);
    return place.layer ? std::optional(place.spot.position) : std::nullopt;
}

NavigationHit Navigation::Raycast(const Vec3& from, const Vec3& to, uint32_t areas, int agentType) {
    const NavigationPlace place = FindPlace(from, reach, areas, agentType);
    return place.layer ? place.layer->Raycast(place.spot, to, areas) : NavigationHit{from, true};
}

PathStatus Navigation::FindPath(const Vec3& from, const Vec3& to, NavigationPath& path, uint32_t areas,
                                int agentType) {
    path.corners.clear();
    path.status = PathStatus::Invalid;
    const NavigationPlace begin = FindPlace(from, reach, areas, agentType);
    if (!begin.layer) return path.status;
    // Looked up on the start's layer only, since a spot's polygon has a meaning just within its
    // own layer.
    NavigationSpot end = begin.layer->Nearest(to, reach, areas);
    // An end that was looked up on the mesh before comes back as it was given.
    if (constexpr float same = 0.001f; end && Distance(end.position, to) < same) end.position = to;
    return path.status = begin.layer->FindPath(begin.spot, end, areas, path.corners);
}

void Navigation::Open(const std::shared_ptr<NavigationMesh>& mesh) {
    if (!mesh) return;
    Get().meshes.push_back(mesh);
    ++Get().openings;
}

void Navigation::Close(const NavigationMesh& mesh) {
    auto& meshes = Get().meshes;
    const auto found =
        std::find_if(meshes.begin(), meshes.end(),
                     [&](const std::shared_ptr<NavigationMesh>& one) { return one.get() == &mesh; });
    if (found == meshes.end()) return;
    // This may release the last owner and destroy the mesh, so the parameter is not touched
    // afterwards. Places found on it are no longer good.
    meshes.erase(found);
    ++Get().openings;
}

uint32_t Navigation::Openings() {
    return Get().openings;
}

}  // namespace engine
