#pragma once
// Base of those that work out a picture from all that stands in a level, while content is packed.

#include "engine/gfx/render_settings.h"

namespace engine {

class Light;
class MeshRenderer;
class SceneObject;

class SceneryReader {
  public:
    virtual ~SceneryReader() = default;

    // Everything in the tree, which may stand in no scene, and what it says about light.
    void Add(const SceneObject& tree, const Matrix& place = Matrix(1));

  protected:
    virtual void AddLight(const Light& light) = 0;
    virtual void AddRenderer(const MeshRenderer& renderer, const Matrix& toWorld) = 0;

    RenderSettings surroundings_;
};

}  // namespace engine
