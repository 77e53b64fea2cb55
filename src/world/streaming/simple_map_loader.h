#pragma once
// For scenes that hold all their content. Whoever still builds the scene up reports its progress.

#include "engine/scene/component.h"
#include "world/streaming/i_map_loader.h"

class SimpleMapLoader : public engine::Component, public IMapLoader, public IMapLightConfigProvider {
    TARN_TYPE(SimpleMapLoader, engine::Component, "SimpleMapLoader")
  public:
    static void Describe(engine::TypeBuilder<SimpleMapLoader>& type);
    engine::Color PersonAmbient;
    engine::Color SkyColor;
    float FogHeight = 1;
    float FogHorizontal = 0;

    void SetLoadingProcess(float value) { loadingProcess = value; }
    void SetShaderGlobalVaribles() const;

    float LoadingProgress() const override { return loadingProcess; }
    bool WaitForLoadingFinish() const override { return false; }
    engine::Color GetExportedSkyColor() const override { return SkyColor; }
    float GetFogHeight() const override { return FogHeight; }
    float GetFogHorizontal() const override { return FogHorizontal; }
    std::shared_ptr<engine::Texture> GetCurrentPPLUT() const override { return nullptr; }
    engine::Color GetCurrentAdjustColor() const override { return {0, 0, 0, 0}; }

    void Started() override;

  private:
    float loadingProcess = 1;
};
