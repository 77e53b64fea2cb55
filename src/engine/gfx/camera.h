#pragma once
// A view of the scene, along the forward axis of its object. Cameras draw in the order of their depth, each
// over what those before it left, after clearing what it says. Screen points are pixels from the lower left.

#include <memory>
#include <vector>

#include "engine/base/callback.h"
#include "engine/gfx/texture.h"
#include "engine/reflect/enum.h"
#include "engine/scene/component.h"

namespace engine {

class StageSettings;
struct Surroundings;

class Camera : public Component {
    TARN_TYPE(Camera, Component, "Camera")
  public:
    static void Describe(TypeBuilder<Camera>& type);

    TARN_CLASS_ENUM(ClearKind, uint8_t, Color, DepthOnly, Nothing, Sky)  // without a sky: the colour

    float fieldOfView = 60;  // degrees from bottom to top
    bool isOrthographic = false;
    float orthographicSize = 5;  // half the height
    float nearClip = 0.3f, farClip = 1000;
    float depth = 0;
    uint32_t cullingMask = 0xffffffff;  // bit i: layer i is drawn
    ClearKind clear = ClearKind::Color;
    Color backgroundColor{0.19f, 0.3f, 0.47f, 1};
    Rect viewport{0, 0, 1, 1};                     // shares of the target
    std::shared_ptr<RenderTexture> targetTexture;  // none: the screen
    Ref<StageSettings> stage;  // whose light, fog and sky are around what it sees; none: the scene's
    // Transparent things and image effects can then read how far what lies behind is: "_DepthTexture".
    bool needsDepthTexture = false;
    bool antiAliasing =
        true;  // where the quality level has it; one without it takes it from the whole screen
    bool occlusionCulling = true;  // kept for the game; what is out of sight is never drawn anyway

    // The first enabled camera of an object named "Main Camera", else the first one; null when there is none.
    static Camera* Main();
    static const std::vector<Camera*>& All();  // enabled ones, by depth

    Matrix ViewMatrix() const;
    Matrix ProjectionMatrix() const;
    Rect PixelRect() const;
    float Aspect() const;
    float HeightAt(float distance) const;  // of the picture, in world units

    // z is the distance along the view; behind the camera it is below 0, and x and y mean nothing.
    Vec3 WorldToScreenPoint(const Vec3& point) const;
    Vec3 WorldToViewportPoint(const Vec3& point) const;  // 0 to 1
    Vec3 ScreenToWorldPoint(const Vec3& point) const;
    Ray ScreenPointToRay(const Vec2& point) const;

    const Surroundings& GetSurroundings() const;

    // Now, into its target. Other cameras' hooks and image effects may call it, but no renderer that is being asked what
    // it looks like.
    void Render();

    Event<Camera&> onBeforeDrawing, onAfterDrawing;

    void Enabled() override;
    void Disabled() override;
};

}  // namespace engine
