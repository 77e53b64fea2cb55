#pragma once
// Works out how much of the sky and of the main light reaches the surfaces of a scene, for one of its
// lightmaps. Slow; the client never does it.

#include <string>

#include "engine/gfx/picture.h"
#include "engine/gfx/ray_tree.h"
#include "engine/gfx/scenery_reader.h"

namespace engine {

struct LightmapBakeSettings {
    int lightmap = 0;    // renderers with this index are lit
    int size = 512;      // of the pictures, in pixels
    float softness = 2;  // degrees from the middle of the main light to its edge
    float nearness = 5;  // metres within which things keep the light of the sky from each other
    static void Describe(TypeBuilder<LightmapBakeSettings>& type);
};

class LightmapBaker : public SceneryReader {
  public:
    explicit LightmapBaker(const LightmapBakeSettings& settings) : settings_(settings) {}

    // The light of the surroundings, without the main one, and what share of that gets through. The reason in
    // `error` when there is nothing to light.
    struct Baked {
        Picture color, shadowMask;
    };
    Baked Bake(std::string& error);

  private:
    struct Spot {
        Vec3 place, normal;
        bool isLit = false;
    };
    void AddLight(const Light& light) override;
    void AddRenderer(const MeshRenderer& renderer, const Matrix& toWorld) override;
    void FindSpots(const Vec2 (&texels)[3], const Vec3 (&corners)[3], const Vec3 (&normals)[3]);
    Color ColorAt(const Spot& spot) const;
    float SkyAt(const Spot& spot) const;
    float MainLightAt(const Spot& spot) const;
    template <class F>
    Picture Paint(int spotsToPixel, F&& colorAt) const;

    LightmapBakeSettings settings_;
    Vec3 toLight_ = zero3;  // none: there is no main light
    float intensity_ = 0;
    RayTree triangles_;
    std::vector<Spot> spots_;  // one for each pixel
    std::string fault_;
};

}  // namespace engine
