/*
 * Keeps the list of enabled cameras and turns a camera's fields into matrices and into conversions
 * between world, viewport and screen points. The conversions build on each other: the pixel
 * rectangle gives the aspect, this shapes the projection, and view and projection together carry a
 * point to the screen. The way back needs no inverse matrix, but measures the picture at the
 * wanted distance. Nothing is cached, so a changed field or a moved object counts from the next
 * call on.
 */
#include "engine/gfx/camera.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/gfx/drawing.h"
#include "engine/gfx/render_settings.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// Never freed, so a camera disabled while statics are being torn down still finds the list.
std::vector<Camera*>& Enabled() {
    static auto* cameras = new std::vector<Camera*>;
    return *cameras;
}

}  // namespace

void Camera::Describe(TypeBuilder<Camera>& type) {
    type.Fields<&Camera::fieldOfView>()
        .Field("orthographic", &Camera::isOrthographic)
        .Fields<&Camera::orthographicSize, &Camera::nearClip, &Camera::farClip, &Camera::depth,
                &Camera::cullingMask, &Camera::clear, &Camera::backgroundColor, &Camera::viewport,
                &Camera::needsDepthTexture, &Camera::antiAliasing, &Camera::occlusionCulling,
                &Camera::targetTexture, &Camera::stage>();
}

void Camera::Enabled() {
    // Without engine:: the name would mean this member function.
    engine::Enabled().push_back(this);
}
void Camera::Disabled() {
    std::erase(engine::Enabled(), this);
}

// Depths may change at any time, so the order is checked on each call. Cameras of equal depth stay
// in the order they were enabled. The reference is to the live list: enabling or disabling a
// camera while walking it invalidates iterators.
const std::vector<Camera*>& Camera::All() {
    std::vector<Camera*>& cameras = engine::Enabled();
    const auto byDepth = [](const Camera* a, const Camera* b) { return a->depth < b->depth; };
    if (!std::is_sorted(cameras.begin(), cameras.end(), byDepth))
        std::stable_sort(cameras.begin(), cameras.end(), byDepth);
    return cameras;
}

Camera* Camera::Main() {
    for (Camera* camera : All()) {
        if (camera->Owner()->name == "Main Camera") return camera;
    }
    return All().empty() ? nullptr : All().front();
}

Rect Camera::PixelRect() const {
    const Vec2 size = targetTexture ? Vec2(static_cast<float>(targetTexture->Width()),
                                           static_cast<float>(targetTexture->Height()))
                                    : Window::Size();
    constexpr float most = 16;  // pictures; whatever somebody has set must do for a whole number of pixels
    // fmin passes over a NaN, which therefore ends up as 16 pictures. A share of 0.5 of 1280
    // pixels gives 640.
    const auto pixels = [](float share, float all) { return std::fmax(-most, std::fmin(share, most)) * all; };
    return {pixels(viewport.x, size.x), pixels(viewport.y, size.y), pixels(viewport.width, size.x),
            pixels(viewport.height, size.y)};
}

float Camera::Aspect() const {
    const Rect rect = PixelRect();
    return rect.height > 0 && rect.width > 0 ? rect.width / rect.height : 1;
}

float Camera::HeightAt(float distance) const {
    // pi / 360 halves the angle and turns it into radians: 60 degrees at distance 10 give 2 * 10 *
    // tan(30°), about 11.55.
    return isOrthographic ? orthographicSize * 2 : 2 * distance * std::tan(fieldOfView * pi / 360);
}

Matrix Camera::ViewMatrix() const {
    const Transform* eye = GetTransform();
    // The conjugate of a unit quaternion is its inverse. The object's scale is left out, so it
    // cannot distort the view.
    const glm::mat3 back = glm::mat3_cast(glm::conjugate(eye->Rotation()));
    return {Vec4(back[0], 0), Vec4(back[1], 0), Vec4(back[2], 0), Vec4(back * -eye->Position(), 1)};
}

// The view looks along +z; the graphics processor wants depths from -1 (near) to 1 (far).
Matrix Camera::ProjectionMatrix() const {
    // Only a perspective needs a near plane above 0; an orthographic one may begin behind the
    // camera. With both clips at 0 a perspective gets 0.001 and 0.002.
    const float nearest = std::max(nearClip, isOrthographic ? nearClip : 0.001f),
                farthest = std::max(farClip, nearest + 0.001f);
    if (isOrthographic) {
        const float height = std::max(orthographicSize, 0.0001f), width = height * Aspect();
        return glm::orthoLH_NO(-width, width, -height, height, nearest, farthest);
    }
    return glm::perspectiveLH_NO(std::clamp(fieldOfView, 0.1f, 179.0f) * pi / 180, Aspect(), nearest,
                                 farthest);
}

Vec3 Camera::WorldToViewportPoint(const Vec3& point) const {
    const Vec4 view = ViewMatrix() * Vec4(point, 1), clip = ProjectionMatrix() * view;
    const float w = clip.w != 0 ? clip.w : 0.00001f;
    // z comes from the view and not from the clip space, so it is a distance in world units that
    // ScreenToWorldPoint can take back.
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, view.z};
}

Vec3 Camera::WorldToScreenPoint(const Vec3& point) const {
    const Vec3 share = WorldToViewportPoint(point);
    const Rect rect = PixelRect();
    return {rect.x + share.x * rect.width, rect.y + share.y * rect.height, share.z};
}

Vec3 Camera::ScreenToWorldPoint(const Vec3& point) const {
    const Rect rect = PixelRect();
    const Vec2 share = rect.width > 0 && rect.height > 0
                           ? Vec2((point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height)
                           : Vec2(0.5f);
    const float height = HeightAt(point.z), width = height * Aspect();
    const Vec3 local{(share.x - 0.5f) * width, (share.y - 0.5f) * height, point.z};
    return GetTransform()->Position() + GetTransform()->Rotation() * local;
}

Ray Camera::ScreenPointToRay(const Vec2& point) const {
    // Two points one unit of depth apart give the direction in both projections: orthographic ones
    // differ only along the view, perspective ones also spread sideways.
    const Vec3 start = ScreenToWorldPoint({point, nearClip}), end = ScreenToWorldPoint({point, nearClip + 1});
    return {start, Normalized(end - start)};
}

const Surroundings& Camera::GetSurroundings() const {
    return stage ? stage->settings : RenderSettings::Get();
}

void Camera::Render() {
    DrawScene(*this);
}

}  // namespace engine
