/*
 * Works out where a camera should stand and look from a target and the zoom steps of a view.
 * SetDistance limits the distance and picks the step, Update turns that step's angles into an
 * offset, and ProduceUpdatedData runs Update before it asks the virtual hooks that other views
 * override. Target and view have to be set before Init, which chooses the step and puts the camera
 * on its target. Without a camera, target or view the methods fall back to neutral values or do
 * nothing.
 */
#include "camera/modes/camera_mode.h"

#include "camera/camera_manager.h"
#include "core/log.h"
#include "cutscene/bind_player_camera.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"

using engine::Vec3;

// The other's alpha is the weight, and the own alpha stays. A fov of 60 blended with one of 40 at
// alpha 0.25 becomes 55.
void UpdateOutput::Blend(const UpdateOutput& other) {
    targetTransform = engine::Lerp(targetTransform, other.targetTransform, other.alpha);
    aimTransform = engine::Lerp(aimTransform, other.aimTransform, other.alpha);
    approachSpeed = engine::Lerp(approachSpeed, other.approachSpeed, other.alpha);
    fov = engine::Lerp(fov, other.fov, other.alpha);
}

// Sums places and speed only; fov and alpha stay as they were.
void UpdateOutput::Add(const UpdateOutput& other) {
    targetTransform += other.targetTransform;
    aimTransform += other.aimTransform;
    approachSpeed += other.approachSpeed;
}

// The mask is read once, here, and each Init writes it back. What the camera shows at this moment
// is therefore what the mode returns to.
CameraMode::CameraMode() {
    const CameraMan* man = CameraManager::Instance()->DefaultCam();
    camera = man && man->CachedCam() ? man->CachedCam() : engine::Camera::Main();
    if (camera) defaultMask = TarnGame::BindPlayerCamera::MaskWithoutScenes(camera->cullingMask);
}

Vec3 CameraMode::CameraPosition() const {
    return camera ? camera->GetTransform()->Position() : engine::zero3;
}

Vec3 CameraMode::Target() const {
    return targetTransform ? targetTransform->Position() : CameraPosition();
}

const CameraData& CameraMode::CurrentCameraData() const {
    static const CameraData none;
    // Checked on each call, since a view exchanged for one with fewer steps can leave currentStep
    // past its end until the next Init.
    const bool isThere = cameraDiyItem && currentStep >= 0 &&
                         currentStep < static_cast<int>(cameraDiyItem->cameraDataList.size());
    return isThere ? cameraDiyItem->cameraDataList[static_cast<size_t>(currentStep)] : none;
}

void CameraMode::SetDistance(float value) {
    if (!std::isfinite(value)) return;
    distance = value;
    if (!cameraDiyItem || cameraDiyItem->cameraDataList.empty()) return;
    // The lower limit is applied last, so it wins if the two contradict each other.
    distance = std::max(std::min(distance, cameraDiyItem->MaxDistance()), cameraDiyItem->MinDistance());
    const CameraData& step = cameraDiyItem->GetCurrentDistanceCameraData(distance);
    // The index comes from the step's address, so GetCurrentDistanceCameraData has to return an
    // element of this very list, not a copy.
    currentStep = static_cast<int>(&step - cameraDiyItem->cameraDataList.data());
    stepDistance = step.distance;
}

void CameraMode::SetLookGroundAngle(float degrees) {
    lookGroundAngle = degrees;
    SetDistance(distance);
}

void CameraMode::ChangeCameraMask(bool on, int layer) {
    if (!camera) return;
    // The layer must lie between 0 and 31; layer 3 gives the bit 8. The change lasts until the
    // next Init.
    const uint32_t bit = 1u << layer;
    camera->cullingMask = on ? camera->cullingMask | bit : camera->cullingMask & ~bit;
}

void CameraMode::Init() {
    LogMgr::AssertParam(LogMgr::Character, static_cast<bool>(camera), "camera为空！");
    if (cameraDiyItem) {
        const std::vector<CameraData>& steps = cameraDiyItem->cameraDataList;
        const int forced = cameraDiyItem->cameraIndex;
        LogMgr::AssertParam(LogMgr::Character, !steps.empty(), "cameraDiyItem.cameraDataList=0");
        // A step forced by the view goes before the zoom that the player has left.
        if (forced >= 0 && forced < static_cast<int>(steps.size())) {
            SetDistance(steps[static_cast<size_t>(forced)].distance);
        } else if (!steps.empty()) {
            SetDistance(currentStep < 0 ? steps[0].distance : stepDistance);  // the player's zoom stays
        }
    }
    LogMgr::AssertParam(LogMgr::Character, CurrentCameraData().cameraFieldOfView != 0, "camerafieldOfView=0");
    if (!targetTransform || !camera) return;
    // From here the rig's next step moves it out to its place.
    engine::Transform* transform = camera->GetTransform();
    // Measured before the camera moves onto the target, as afterwards the direction would be lost.
    const Vec3 away = transform->Position() - targetTransform->Position();
    transform->SetPosition(targetTransform->Position());
    transform->SetRotation(engine::LookRotation(away == engine::zero3 ? Vec3(0, 0, 0.0001f) : away));
    camera->cullingMask = defaultMask;
}

void CameraMode::CaculateCameraPosition() {
    if (!camera || !targetTransform || !cameraDiyItem) return;
    Update();
    engine::Transform* transform = camera->GetTransform();
    // Only the turn is done here; views that also move the camera do so after calling this.
    const engine::Quat away = engine::LookRotation(transform->Position() - targetTransform->Position());
    transform->SetRotation(
        engine::Slerp(transform->Rotation(), away, cameraDiyItem->rotationDamping * engine::Time::Delta()));
}

void CameraMode::Update() {
    const CameraData& step = CurrentCameraData();
    const float up = glm::radians(step.lookUpAngle);
    const float ground = glm::radians(step.lookGroundAngle + lookGroundAngle);
    // With 30 degrees up, 0 on the ground and a distance of 10 this gives (0, 5, 8.66).
    offsetPosition =
        Vec3(std::cos(up) * std::sin(ground), std::sin(up), std::cos(up) * std::cos(ground)) * distance;
}

UpdateOutput CameraMode::ProduceUpdatedData() {
    // Comes before IsActive, because an overlay may end in this very step.
    Update();
    if (!IsActive()) return {};
    return {ProduceCameraPosition(), ProduceAimPosition(), ProduceCameraVelocity(), ProduceAlpha(),
            ProduceFOV()};
}

Vec3 CameraMode::ProduceCameraPosition() {
    return Target();
}
