#pragma once
// Makes navigation meshes from triangles. Slow; the client never does it.

#include "engine/navigation/navigation_mesh.h"

namespace engine {

class NavigationVolume;
class SceneObject;

struct NavigationBakeSettings {
    std::vector<NavigationAgentType> agents{NavigationAgentType()};
    std::vector<NavigationArea> areas;  // those whose cost isn't 1
    std::vector<Vec3> starts;  // only what can be reached from one of them stays; none: the largest ground
    float cellSize = 0.3f;     // metres; the edges are as exact as that
    static void Describe(TypeBuilder<NavigationBakeSettings>& type);
};

class NavigationBaker {
  public:
    explicit NavigationBaker(const NavigationBakeSettings& settings);

    // The meshes that a NavigationSource marks, and the volumes. The tree may stand in no scene.
    void Add(const SceneObject& tree);
    // Triangles run as in meshes. An empty area: they are only in the way.
    void AddTriangles(std::span<const Vec3> corners, std::span<const uint32_t> indices, const Matrix& place,
                      std::string_view area = "Walkable");

    // Empty with the reason when there is nothing to walk on.
    NavigationMeshData Bake(std::string& error) const;

  private:
    struct Volume {
        Vec3 corners[4];
        float low, high;
        uint8_t area;
    };
    uint8_t AreaNumber(std::string_view name);  // 0 for an empty name
    void AddVolume(const NavigationVolume& volume, const Matrix& place);
    std::vector<uint8_t> BakeLayer(const NavigationAgentType& agent, std::string& error) const;

    NavigationBakeSettings settings_;
    std::vector<NavigationArea> areas_;
    std::vector<Vec3> corners_;
    std::vector<int> indices_;
    std::vector<uint8_t> triangleAreas_;
    std::vector<Volume> volumes_;
};

}  // namespace engine
