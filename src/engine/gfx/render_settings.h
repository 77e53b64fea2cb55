#pragma once
// What surrounds the things that cameras see: light from everywhere, fog, the sky, baked light. A scene brings its
// own with a SceneSettings component; code and scripts change them while it runs. A stage apart from it, such as a
// photo studio, has StageSettings, and its cameras name them.

#include <memory>
#include <vector>

#include "engine/gfx/material.h"
#include "engine/reflect/enum.h"
#include "engine/scene/component.h"

namespace engine {

class Light;

// Baked light of a part of the scene. Each texture may be missing.
struct Lightmap {
    static void Describe(TypeBuilder<Lightmap>& type);
    std::shared_ptr<Texture> color, direction, shadowMask;
};

TARN_ENUM(LightmapMode, uint8_t, Color, ColorAndDirection)

struct Surroundings {
    static void Describe(TypeBuilder<Surroundings>& type);

    Color ambientColor{0.42f, 0.46f, 0.52f, 1};                                             // from the side
    Color ambientSkyTint{1.25f, 1.25f, 1.25f, 1}, ambientGroundTint{0.7f, 0.66f, 0.6f, 1};  // times that

    bool fog = false;
    Color fogColor{0.72f, 0.82f, 0.9f, 1};
    float fogStart = 20, fogEnd = 200;  // from the camera

    std::shared_ptr<Material> skybox;  // for cameras that clear to the sky
    float shadowDistance = 45;
    float shadowStrength = 0.75f;
};

// The scene's.
struct RenderSettings : Surroundings {
    static void Describe(TypeBuilder<RenderSettings>& type);
    static RenderSettings& Get();

    std::vector<Lightmap> lightmaps;
    LightmapMode lightmapMode = LightmapMode::Color;
};

// Puts the settings of a scene in place when it comes to life, and takes them away with it.
class SceneSettings : public Component {
    TARN_TYPE(SceneSettings, Component, "SceneSettings")
  public:
    static void Describe(TypeBuilder<SceneSettings>& type);
    RenderSettings settings;
    void Enabled() override;
    void Destroyed() override;
};

// For the cameras that name it (Camera::stage), in place of the scene's.
class StageSettings : public Component {
    TARN_TYPE(StageSettings, Component, "StageSettings")
  public:
    static void Describe(TypeBuilder<StageSettings>& type);
    Surroundings settings;
    Ref<Light> mainLight;  // which throws shadows; none: the brightest one, as elsewhere
};

}  // namespace engine
