#pragma once
// What the level manager knows of the map of a scene, streamed or not.

#include <memory>

#include "engine/base/maths.h"

namespace engine {
class Texture;
}

class IMapLoader {
  public:
    virtual ~IMapLoader() = default;
    virtual float LoadingProgress() const = 0;      // the level starts at 1
    virtual bool WaitForLoadingFinish() const = 0;  // whether the loading screen follows it
};

class IMapLightConfigProvider {
  public:
    virtual ~IMapLightConfigProvider() = default;
    virtual engine::Color GetExportedSkyColor() const = 0;
    virtual float GetFogHeight() const = 0;
    virtual float GetFogHorizontal() const = 0;
    virtual std::shared_ptr<engine::Texture> GetCurrentPPLUT() const = 0;
    virtual engine::Color GetCurrentAdjustColor() const = 0;
};
