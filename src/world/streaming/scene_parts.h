#pragma once
// Small things on exported objects that put their baked light right.

#include <memory>
#include <vector>

#include "engine/gfx/renderer.h"

// A simple stand-in for another renderer, lit like that one.
class AutoLOD : public engine::Component {
    TARN_TYPE(AutoLOD, engine::Component, "AutoLOD")
  public:
    static void Describe(engine::TypeBuilder<AutoLOD>& type);
    std::vector<std::shared_ptr<engine::Material>> lowMaterial;
    engine::Ref<engine::Renderer> targetRenderer;
    engine::Ref<engine::Renderer> selfRenderer;

    void Started() override;
};

class LightMapKeeper : public engine::Component {
    TARN_TYPE(LightMapKeeper, engine::Component, "LightMapKeeper")
  public:
    static void Describe(engine::TypeBuilder<LightMapKeeper>& type);
    int lightMapIndex = -1;
    engine::Vec4 ligthtMapScaleOffset{0};
    int realTimeLightMapIndex = -1;
    engine::Vec4 realTimeLigthtMapScaleOffset{0};
    std::vector<engine::Vec2> uv2Data;

    void Started() override;
};
