#pragma once
// What a level says about walking: where its baked mesh is, and what that is baked from.

#include <memory>

#include "engine/navigation/navigation_mesh.h"
#include "engine/scene/component.h"

namespace engine {

// Opens a navigation mesh while its object is active.
class NavigationSurface : public Component {
    TARN_TYPE(NavigationSurface, Component, "NavigationSurface")
  public:
    static void Describe(TypeBuilder<NavigationSurface>& type);

    std::shared_ptr<NavigationMesh> mesh;

    void Enabled() override;
    void Disabled() override;

  private:
    std::shared_ptr<NavigationMesh> open_;
};

// Marks the meshes of its object and of all below it: as ground of an area, or as what is only in the way.
class NavigationSource : public Component {
    TARN_TYPE(NavigationSource, Component, "NavigationSource")
  public:
    static void Describe(TypeBuilder<NavigationSource>& type);

    std::string area = "Walkable";
    bool walkable = true;
};

// A box that makes the ground in it another area, or not walkable. Its height counts along the world's.
class NavigationVolume : public Component {
    TARN_TYPE(NavigationVolume, Component, "NavigationVolume")
  public:
    static void Describe(TypeBuilder<NavigationVolume>& type);

    std::string area = "Walkable";
    bool walkable = true;
    Vec3 center{0, 0, 0}, size{1, 1, 1};
};

}  // namespace engine
