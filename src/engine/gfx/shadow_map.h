#pragma once
// How far the main light reaches, as seen from it: what lies behind is in the shade. Covers what is near a
// camera.

#include "engine/gfx/renderer_boxes.h"
#include "engine/gfx/texture.h"

namespace engine {

class Camera;
class Light;
class PicturePass;

class ShadowMap {
  public:
    // For the picture of this camera. Without a light, and at low quality levels, there are no shadows.
    void Draw(const Camera& camera, const Light* light, PicturePass& pass);

    bool IsThere() const { return isThere_; }
    const Texture& Depth() const { return *target_->Depth(); }
    const Matrix& ToShadow() const { return toShadow_; }  // 0 to 1 in all directions
    float Reach() const { return reach_; }                // from the eye
    float Texel() const { return texel_; }                // its size in the world
    Vec2 GroundSlope() const;                             // of the depth, on level ground

  private:
    std::shared_ptr<RenderTexture> target_;
    std::vector<Renderer*> casters_;
    Matrix toShadow_{1};
    float reach_ = 0, texel_ = 0;
    bool isThere_ = false;
};

}  // namespace engine
