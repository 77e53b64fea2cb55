#pragma once
// The walkable ground of a level as tarnpack baked it, one mesh for each agent type. NavigationSurface opens
// it while its object is active.

#include <memory>
#include <span>

#include "engine/asset/asset_loader.h"
#include "engine/navigation/navigation.h"

class dtNavMesh;
class dtNavMeshQuery;
class dtQueryFilter;

namespace engine {

struct NavigationArea {
    std::string name = "Walkable";
    float cost = 1;  // of a metre, in paths
    static void Describe(TypeBuilder<NavigationArea>& type);
};

struct NavigationAgentType {
    std::string name = "Humanoid";
    float radius = 0.4f, height = 2;
    float climb = 0.4f;  // the highest step
    float slope = 45;    // degrees
    static void Describe(TypeBuilder<NavigationAgentType>& type);
};

// What a baked mesh consists of.
struct NavigationMeshData {
    static constexpr size_t mostAreas = 16;
    struct Layer {
        std::string agentType;
        std::vector<uint8_t> tile;
    };
    std::vector<NavigationArea> areas;
    std::vector<Layer> layers;

    std::vector<uint8_t> Pack() const;
    bool Unpack(std::span<const uint8_t> bytes);
};

// The ground for one agent type.
class NavigationLayer {
  public:
    // None when the tile is damaged.
    static std::unique_ptr<NavigationLayer> Create(std::vector<uint8_t> tile, int agentType,
                                                   std::span<const NavigationArea> areas);
    ~NavigationLayer();

    int AgentType() const { return agentType_; }
    NavigationSpot Nearest(const Vec3& point, float radius, uint32_t areas) const;
    NavigationHit Raycast(const NavigationSpot& from, const Vec3& to, uint32_t areas) const;
    PathStatus FindPath(const NavigationSpot& from, const NavigationSpot& to, uint32_t areas,
                        std::vector<Vec3>& corners) const;
    // As far towards the place as the mesh allows, along its edges where it ends.
    NavigationSpot Slide(const NavigationSpot& from, const Vec3& to, uint32_t areas) const;

  private:
    NavigationLayer() = default;
    const dtQueryFilter& Filter(uint32_t areas) const;

    int agentType_ = 0;
    std::vector<uint8_t> tile_;
    std::unique_ptr<dtNavMesh> mesh_;
    std::unique_ptr<dtNavMeshQuery> query_;
    std::vector<uint32_t> areaBits_;  // of the areas as the tile numbers them
    std::unique_ptr<dtQueryFilter> filter_;
    mutable uint32_t filterAreas_ = 0;
};

class NavigationMesh : public Asset {
    TARN_TYPE(NavigationMesh, Asset, "NavigationMesh")
  public:
    static std::shared_ptr<NavigationMesh> Create(const NavigationMeshData& data);
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);

    const std::vector<std::unique_ptr<NavigationLayer>>& Layers() const { return layers_; }

  private:
    std::vector<std::unique_ptr<NavigationLayer>> layers_;
};

}  // namespace engine
