#include "engine/gfx/shadow_map.h"

#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/gfx/camera.h"
#include "engine/gfx/light.h"
#include "engine/gfx/picture_pass.h"
#include "engine/gfx/quality.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/transform.h"

namespace engine {

namespace {

constexpr float behind = 150;  // metres towards the light from which things still throw a shadow

struct Sphere {
    Vec3 center;
    float radius;
};

// Around what the camera sees up to that distance. It keeps its size when the camera turns, so the shadows'
// edges don't swim.
Sphere SphereAround(const Camera& camera, float distance) {
    const float height = camera.HeightAt(distance) / 2, width = height * camera.Aspect();
    const float corner = height * height + width * width;  // squared, from the axis
    // The same distance to the eye and to the far corners, unless the view is so wide that its end decides.
    const float along = camera.isOrthographic
                            ? distance / 2
                            : std::min((distance * distance + corner) / (2 * distance), distance);
    const float radius = camera.isOrthographic || along == distance
                             ? std::sqrt(corner + (distance - along) * (distance - along))
                             : along;
    const Transform* eye = camera.GetTransform();
    return {eye->Position() + eye->Forward() * along, std::ceil(radius)};
}

}  // namespace

void ShadowMap::Draw(const Camera& camera, const Light* light, PicturePass& pass) {
    const int size = Quality::Current().shadowMapSize;
    reach_ = std::min(camera.GetSurroundings().shadowDistance, camera.farClip);
    isThere_ = light && size > 0 && reach_ > 0;
    if (!isThere_) return;
    if (!target_ || target_->Width() != size) target_ = RenderTexture::CreateDepthOnly(size, size);

    const Sphere sphere = SphereAround(camera, reach_);
    const glm::mat3 toLight = glm::mat3_cast(glm::conjugate(light->GetTransform()->Rotation()));
    Vec3 center = toLight * sphere.center;
    texel_ = 2 * sphere.radius / static_cast<float>(size);
    center.x = std::floor(center.x / texel_) * texel_;
    center.y = std::floor(center.y / texel_) * texel_;
    const float r = sphere.radius;
    const Matrix projection = glm::orthoLH_NO(center.x - r, center.x + r, center.y - r, center.y + r,
                                              center.z - r - behind, center.z + r);
    const Matrix viewProjection = projection * Matrix(toLight);
    toShadow_ = glm::scale(glm::translate(Matrix(1), Vec3(0.5f)), Vec3(0.5f)) * viewProjection;

    static DrawList list;  // kept for its room
    RendererBoxes::Get().Find(PlanesOf(viewProjection), camera.cullingMask, casters_);
    list.Begin({.camera = nullptr,
                .eye = camera.GetTransform()->Position(),
                .right = light->GetTransform()->Right(),
                .up = light->GetTransform()->Up(),
                .forward = light->GetTransform()->Forward(),
                .isForShadows = true});
    for (Renderer* caster : casters_) {
        if (caster->castsShadows && !caster->isLeftOut) caster->Collect(list);
    }
    Device::SetTarget(target_.get());
    Device::SetViewport({0, 0, static_cast<float>(size), static_cast<float>(size)});
    Device::Clear(nullptr, true);
    pass.Begin(list, {.viewProjection = viewProjection, .isDepthOnly = true});
    pass.DrawOpaque();
}

Vec2 ShadowMap::GroundSlope() const {
    const Vec3 x(toShadow_[0]), z(toShadow_[2]);
    const glm::mat2 acrossMap{Vec2(x), Vec2(z)};
    if (std::fabs(glm::determinant(acrossMap)) < 1e-9f) return Vec2(0);  // the light comes from the horizon
    return Vec2(x.z, z.z) * glm::inverse(acrossMap);
}

}  // namespace engine
