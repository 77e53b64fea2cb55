/*
 * Moves a camera around a figure, nearer to it or away from it, and drags the figure across the
 * view. Started places the camera and reads the yaw and pitch back from it; Turn then rebuilds the
 * position from those angles and normalDistance, while Zoom keeps the direction and changes only
 * the distance. Update follows at most one new gesture a frame, carries on a drag, and lastly
 * points the camera at CameraTarget, which is set once at the start.
 */
#include "tools/viewers/ani_scene_controls.h"

#include <algorithm>

#include "camera/camera_parts.h"
#include "engine/animation/animator.h"
#include "engine/gfx/camera.h"
#include "engine/platform/input.h"
#include "engine/ui/stored_listener.h"

using engine::Vec3;

void AniSceneControls::Describe(engine::TypeBuilder<AniSceneControls>& type) {
    using C = AniSceneControls;
    type.Fields<&C::player, &C::anim, &C::MouseWheelSensitivity, &C::MouseZoomMin, &C::MouseZoomMax,
                &C::normalDistance, &C::xSpeed, &C::ySpeed, &C::yMinLimit, &C::yMaxLimit>();
    engine::MayBeStored<C, &C::onClickCycle, &C::onClickStop, &C::onClickAttack, &C::createButton,
                        &C::setCameraPos>();
}

void AniSceneControls::Started() {
    if (!player) return;
    engine::Transform* camera = GetTransform();
    CameraTarget = player->GetTransform()->Position();
    const Vec3 start(camera->Position().x, camera->Position().y, CameraTarget.z - normalDistance);
    camera->SetPosition(engine::FromEuler({30, 0, 0}) * start);
    camera->LookAt(CameraTarget);
    // Read after LookAt, so that the first Turn goes on from the view on screen instead of
    // jumping.
    x = camera->Euler().y;
    // For example, 350 becomes -10, which the limits of -20 and 80 allow; as 350 it would be
    // clamped to 80.
    y = engine::DeltaAngle(0, camera->Euler().x);  // the limits lie around 0
}

void AniSceneControls::onClickCycle() {
    if (!anim) return;
    anim->SetTrigger("AnimatorTool");
    anim->SetBool("loop", true);
}

void AniSceneControls::onClickStop() {
    if (!anim) return;
    anim->SetBool("loop", false);
    anim->ResetTrigger("AnimatorTool");
}

void AniSceneControls::setCameraPos(int state) {
    constexpr Vec3 places[] = {{0, 5, 4}, {6, 5, 0}, {0, 5, -4}, {-6, 5, 0}};
    // Only the place changes; Update turns the camera to the target. Other states are ignored.
    if (state >= 0 && state < 4) GetTransform()->SetPosition(places[state]);
}

float AniSceneControls::ClampAngle(float angle, float min, float max) {
    return CharacterObserve::ClampAngle(angle, min, max);
}

void AniSceneControls::Update() {
    if (!player) return;
    const engine::Input& input = engine::Input::Get();
    engine::Transform* figure = player->GetTransform();
    // The right button goes before the wheel, and the wheel before a press of the middle button.
    if (input.IsMouseDown(1)) {
        Turn(input.MouseDelta());
    } else if (input.MouseWheel().y != 0) {
        Zoom(input.MouseWheel().y);
    } else if (const engine::Camera* camera = engine::Camera::Main(); camera && input.IsMousePressed(2)) {
        // The depth must be known before UnderMouse uses it. It stays fixed during the drag, and
        // the offset keeps the figure from jumping to the pointer: taken at 2 with the pointer at
        // 1.5, it stays 0.5 ahead.
        depth_ = camera->WorldToScreenPoint(figure->Position()).z;
        offset = figure->Position() - UnderMouse();
        isMoved_ = true;
    }
    isMoved_ = isMoved_ && input.IsMouseDown(2);
    if (isMoved_) figure->SetPosition(UnderMouse() + offset);
    GetTransform()->LookAt(CameraTarget);
}

void AniSceneControls::Turn(const engine::Vec2& movement) {
    x += movement.x * xSpeed * CharacterObserve::anglePerPixel;
    y = ClampAngle(y - movement.y * ySpeed * CharacterObserve::anglePerPixel, static_cast<float>(yMinLimit),
                   static_cast<float>(yMaxLimit));
    GetTransform()->SetPosition(engine::FromEuler({y, x, 0}) * Vec3(0, 0, -normalDistance) + CameraTarget);
}

void AniSceneControls::Zoom(float scroll) {
    const Vec3 direction = engine::Normalized(GetTransform()->Position() - CameraTarget);
    const auto nearest = static_cast<float>(MouseZoomMin), farthest = static_cast<float>(MouseZoomMax);
    // From 3, a scroll of 1 at sensitivity 1 gives 2, and a scroll of 3 stops at the minimum of 1.
    // The minimum must not exceed the maximum, or std::clamp is undefined.
    normalDistance =
        std::clamp(normalDistance - scroll * static_cast<float>(MouseWheelSensitivity), nearest, farthest);
    GetTransform()->SetPosition(CameraTarget + direction * normalDistance);
}

Vec3 AniSceneControls::UnderMouse() const {
    const engine::Camera* camera = engine::Camera::Main();
    return camera ? camera->ScreenToWorldPoint(Vec3(engine::Input::Get().MousePosition(), depth_)) : Vec3(0);
}
