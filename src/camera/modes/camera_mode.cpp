#include "camera/modes/camera_mode.h"

#include "camera/camera_manager.h"
#include "camera/modes/follow_modes.h"
#include "core/log.h"
#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"

using engine::Vec3;

void UpdateOutput::Blend(const UpdateOutput& other) {
    targetTransform = engine::Lerp(targetTransform, other.targetTransform, other.alpha);
    aimTransform = engine::Lerp(aimTransform, other.aimTransform, other.alpha);
    approachSpeed = engine::Lerp(approachSpeed, other.approachSpeed, other.alpha);
    fov = engine::Lerp(fov, other.fov, other.alpha);
}

void UpdateOutput::Add(const UpdateOutput& other) {
    targetTransform += other.targetTransform;
    aimTransform += other.aimTransform;
    approachSpeed += other.approachSpeed;
}

CameraMode::CameraMode() {
    const CameraManager* cameras = CameraManager::Instance();
    const CameraMan* man = cameras ? cameras->DefaultCam() : nullptr;
    camera = man && man->CachedCam() ? man->CachedCam() : engine::Camera::Main();
    if (camera) defaultMask = camera->cullingMask;
}

std::unique_ptr<CameraMode> CameraMode::Create(CameraFollowType type) {
    switch (type) {
        case CameraFollowType::Top:
            return std::make_unique<CameraTopMode>();
        case CameraFollowType::Back:
            return std::make_unique<CameraBackMode>();
        case CameraFollowType::Horiz:
            return std::make_unique<CameraHorizMode>();
        case CameraFollowType::Orbit:
            return std::make_unique<CameraOrbitMode>();
        case CameraFollowType::Trace:
            return std::make_unique<CameraTraceMode>();
        case CameraFollowType::FreePositionlerp:
            return std::make_unique<CameraFreeLerpPositionMode>();
        case CameraFollowType::FreeAnglelerp:
            return std::make_unique<CameraFreeLerpAngleMode>();
        case CameraFollowType::Transform:
            return std::make_unique<CameraTransformMode>();
    }
    return std::make_unique<CameraMode>();
}

Vec3 CameraMode::CameraPosition() const {
    return camera ? camera->GetTransform()->Position() : engine::zero3;
}

Vec3 CameraMode::Target() const {
    return targetTransform ? targetTransform->Position() : CameraPosition();
}

void CameraMode::SetDistance(float value) {
    distance = value;
    if (!cameraDiyItem) return;
    distance = std::max(std::min(distance, cameraDiyItem->MaxDistance()), cameraDiyItem->MinDistance());
    currentCameraData = cameraDiyItem->GetCurrentDistanceCameraData(distance);
}

void CameraMode::SetLookGroundAngle(float degrees) {
    lookGroundAngle = degrees;
    SetDistance(distance);
}

void CameraMode::ChangeCameraMask(bool on, int layer) {
    if (!camera) return;
    const uint32_t bit = 1u << layer;
    camera->cullingMask = on ? camera->cullingMask | bit : camera->cullingMask & ~bit;
}

void CameraMode::Init() {
    LogMgr::AssertParam(LogMgr::Character, static_cast<bool>(camera), "camera为空！");
    if (cameraDiyItem) {
        const bool hasSteps = !cameraDiyItem->cameraDataList.empty();
        LogMgr::AssertParam(LogMgr::Character, hasSteps, "cameraDiyItem.cameraDataList=0");
        if (hasSteps) SetDistance(cameraDiyItem->cameraDataList[0].distance);
    }
    LogMgr::AssertParam(LogMgr::Character, currentCameraData.cameraFieldOfView != 0, "camerafieldOfView=0");
    if (!targetTransform || !camera) return;
    // From here the rig's next step moves it out to its place.
    engine::Transform* transform = camera->GetTransform();
    const Vec3 away = transform->Position() - targetTransform->Position();
    transform->SetPosition(targetTransform->Position());
    transform->SetRotation(engine::LookRotation(away == engine::zero3 ? Vec3(0, 0, 0.0001f) : away));
    camera->cullingMask = defaultMask;
}

void CameraMode::Update() {
    const float up = glm::radians(currentCameraData.lookUpAngle);
    const float ground = glm::radians(currentCameraData.lookGroundAngle + lookGroundAngle);
    offsetPosition =
        Vec3(std::cos(up) * std::sin(ground), std::sin(up), std::cos(up) * std::cos(ground)) * distance;
}

UpdateOutput CameraMode::ProduceUpdatedData() {
    Update();
    if (!IsActive()) return {};
    return {ProduceCameraPosition(), ProduceAimPosition(), ProduceCameraVelocity(), ProduceAlpha(),
            ProduceFOV()};
}

Vec3 CameraMode::ProduceCameraPosition() {
    return Target();
}
