/*
 * Places the camera around a target in the ways a view can ask for: at a fixed offset, behind,
 * beside, beyond, over the shoulder or in an object's place. The position and aim hooks rely on
 * the base having run Update, so that offsetPosition is fresh. The views from above and behind can
 * also move the camera themselves through CaculateCameraPosition. Only the view from behind
 * carries state between frames: the action flags, the waiting time and the last place.
 */
#include "camera/modes/follow_modes.h"

#include "camera/camera_manager.h"
#include "camera/input/input_manager.h"
#include "core/log.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/scene/transform.h"

using engine::Vec3;

namespace {

// A distance of 10 at 30 degrees gives a height of 5.
float Height(const CameraData& step, float distance) {
    return distance * std::sin(glm::radians(step.lookUpAngle));
}

}  // namespace

// --- From above

void CameraTopMode::SetCamera(engine::Camera* other) {
    camera = other;
}

void CameraTopMode::CaculateCameraPosition() {
    CameraMode::CaculateCameraPosition();
    // The base returns early on the same conditions but can't tell so, hence the second check.
    if (!camera || !targetTransform || !cameraDiyItem) return;
    engine::Transform* transform = camera->GetTransform();
    // Covers a share of the remaining way each frame, so the camera slows down as it comes near.
    transform->SetPosition(engine::Lerp(transform->Position(), Target() + offsetPosition,
                                        cameraDiyItem->followDamping * engine::Time::Delta()));
    transform->LookAt(Target() + CurrentCameraData().lookatOffset);
}

Vec3 CameraTopMode::ProduceCameraPosition() {
    // The look-at offset is in both place and aim, so it shifts the view without tilting it.
    return Target() + offsetPosition + CurrentCameraData().lookatOffset + targetOffset;
}

Vec3 CameraTopMode::ProduceAimPosition() {
    return Target() + CurrentCameraData().lookatOffset + targetOffset;
}

// --- From behind

void CameraBackMode::OnPlayerAction(std::string_view actionEvent) {
    // The flags stay set until IsHeld or CaculateCameraPosition uses them up.
    if (actionEvent == "PlayerAttack") attackTriggered = true;
    if (actionEvent == "PointMove") pointMoveTriggered = true;
}

// After the player has steered the camera waits for a while.
bool CameraBackMode::IsHeld() {
    // Only a steered move starts the wait; without one the camera may go behind the target at
    // once.
    if (!isMove) return false;
    currentTime += engine::Time::Delta();
    // An action ends the wait early and uses up both flags, so that one action can't cut short the
    // next wait too.
    if (attackTriggered || pointMoveTriggered) {
        attackTriggered = pointMoveTriggered = false;
        return false;
    }
    if (cameraDiyItem && currentTime <= cameraDiyItem->delayFollowTime) return true;
    currentTime = 0;
    return false;
}

// Chooses between three places. While the player steers, the camera keeps its last offset and
// travels with the target. During the wait it stays at the last world position, even if the target
// walks on. After that it goes behind the target.
Vec3 CameraBackMode::FollowTo(Vec3 heldExtra, Vec3 behindExtra) {
    const Vec3 away = CameraPosition() - Target();
    const bool isSteered = cameraDiyItem && cameraDiyItem->noFollow;
    // A view begins with the camera on its target, which is no side to keep.
    if (!isSteered && !engine::SameVector(away, engine::zero3)) cameraTargetOffset = away;
    // An offset of zero means that none has been noted yet.
    if (isSteered && cameraTargetOffset != engine::zero3) {
        isMove = true;
        currentTime = 0;
        return targetPos = Target() + cameraTargetOffset + heldExtra;
    }
    if (IsHeld()) return targetPos;
    isMove = false;
    // The offset is taken in the target's own space, so this place swings round when the target
    // turns.
    const Vec3 behind =
        targetTransform ? targetTransform->PointToWorld(offsetPosition) : Target() + offsetPosition;
    return targetPos = behind + behindExtra;
}

Vec3 CameraBackMode::ProduceCameraPosition() {
    return FollowTo(targetOffset, CurrentCameraData().lookatOffset + targetOffset);
}

void CameraBackMode::CaculateCameraPosition() {
    CameraMode::CaculateCameraPosition();
    if (!camera || !targetTransform || !cameraDiyItem) return;
    engine::Transform* transform = camera->GetTransform();
    // Called even if the step below is left out, since it also runs the waiting time.
    const Vec3 place = FollowTo(engine::zero3, engine::zero3);
    const auto chosen = CameraManager::Instance()->GetPlayerCurrentCameraData();
    if (pointMoveTriggered && chosen && chosen->noFollow) {
        pointMoveTriggered = false;
    } else {
        // An even speed in metres a second, unlike the view from above.
        transform->SetPosition(engine::MoveTowards(transform->Position(), place,
                                                   cameraDiyItem->followDamping * engine::Time::Delta()));
    }
    transform->LookAt(Target() + CurrentCameraData().lookatOffset);
}

Vec3 CameraBackMode::ProduceAimPosition() {
    return Target() + CurrentCameraData().lookatOffset + targetOffset;
}

// --- From the side

Vec3 CameraHorizMode::ProduceCameraPosition() {
    const Vec3 along = InputManager::Instance()->RestrictingDir();
    // The cross product is level and square to the line: with a line of (1, 0, 0) the camera
    // stands at -distance on z.
    return Target() - glm::cross(along, engine::up3) * distance +
           Vec3(CurrentCameraData().lookatOffset.x, Height(CurrentCameraData(), distance), 0);
}

Vec3 CameraHorizMode::ProduceAimPosition() {
    return Target() + CurrentCameraData().lookatOffset;
}

// --- From beyond

Vec3 CameraOrbitMode::ProduceCameraPosition() {
    // The camera stands on the far side of the target from paramPosition. With that point at the
    // origin, the target at (3, 0, 4) and a step distance of 10, it moves (6, 0, 8) further out.
    const Vec3 away = Target() - paramPosition;
    return Target() + engine::Normalized(Vec3(away.x, 0, away.z)) * CurrentCameraData().distance +
           Vec3(0, Height(CurrentCameraData(), distance), 0);
}

Vec3 CameraOrbitMode::ProduceAimPosition() {
    return Target() + CurrentCameraData().lookatOffset;
}

// --- Over the shoulder

bool CameraTraceMode::HasSecond() const {
    if (targetTransform2) return true;
    LogMgr::ErrorParam(LogMgr::General, "targetTransform2 is null");
    return false;
}

Vec3 CameraTraceMode::ProduceCameraPosition() {
    // Without a second target there is no line to stand on, so the camera stays where it is.
    if (!HasSecond()) return CameraPosition();
    const float up = glm::radians(CurrentCameraData().lookUpAngle);
    // Points from the second target to the first, which puts the camera behind the first with the
    // second ahead. A distance of 10 at 30 degrees is 8.66 back and 5 up.
    const Vec3 back = engine::Normalized(Target() - targetTransform2->Position());
    return Target() + CurrentCameraData().lookatOffset + targetOffset + back * (distance * std::cos(up)) +
           Vec3(0, distance * std::sin(up), 0);
}

Vec3 CameraTraceMode::ProduceAimPosition() {
    const Vec3 aim = targetTransform2 ? targetTransform2->Position() : Target();
    return aim + CurrentCameraData().lookatOffset + targetOffset;
}

// --- In the place of an object

Vec3 CameraTransformMode::ProduceCameraPosition() {
    return targetTransform2 ? targetTransform2->Position() : CameraPosition();
}

Vec3 CameraTransformMode::ProduceAimPosition() {
    if (!targetTransform2) return CameraPosition();
    // The aim is a point ahead of the object, so the camera takes over its direction.
    return targetTransform2->Position() + targetTransform2->Forward() * CurrentCameraData().distance;
}
