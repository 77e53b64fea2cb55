#pragma once
// Says where the camera should stand and look; the rig moves it there. One class for each kind of view
// (follow_modes.h) and for each movement on top of it (overlays.h).

#include <memory>
#include <string_view>

#include "camera/camera_item.h"

namespace engine {
class Camera;
}

struct UpdateOutput {
    engine::Vec3 targetTransform{0};
    engine::Vec3 aimTransform{0};
    float approachSpeed = 0;  // metres a second
    float alpha = 0;          // how much of it is blended in
    float fov = 0;            // degrees

    void Blend(const UpdateOutput& other);  // as much as the other's alpha says
    void Add(const UpdateOutput& other);
};

class CameraMode {
  public:
    static std::unique_ptr<CameraMode> Create(CameraFollowType type);

    CameraMode();
    virtual ~CameraMode() = default;

    engine::Ref<engine::Transform> targetTransform;
    engine::Ref<engine::Transform> targetTransform2;

    // The view may change under the mode: the rig's are its own, passive ones live with the mode.
    void SetMyCameraDiyItem(std::shared_ptr<CameraDiyItem> item) { cameraDiyItem = std::move(item); }
    CameraDiyItem* MyCameraDiyItem() const { return cameraDiyItem.get(); }
    const CameraData& CurrentCameraData() const { return currentCameraData; }
    float Distance() const { return distance; }
    void SetDistance(float value);  // within what the view allows; chooses the step of the zoom
    float LookGroundAngle() const { return lookGroundAngle; }
    void SetLookGroundAngle(float degrees);
    void SetTargetOffset(engine::Vec3 offset) { targetOffset = offset; }
    engine::Vec3 GetTargetOffset() const { return targetOffset; }
    void SetParamPosition(engine::Vec3 position) { paramPosition = position; }
    void ChangeCameraMask(bool on, int layer);

    UpdateOutput ProduceUpdatedData();

    virtual bool NeedApplyOffset() const { return true; }  // whether shakes and pulls come on top
    virtual void Init();
    virtual void Activate(bool on) {}
    virtual void OnPlayerAction(std::string_view actionEvent) {}
    virtual bool IsActive() const { return true; }

  protected:
    static constexpr float VeryFast = 40;

    virtual void Update();
    virtual engine::Vec3 ProduceCameraPosition();
    virtual float ProduceCameraVelocity() { return VeryFast; }
    virtual engine::Vec3 ProduceAimPosition() { return engine::zero3; }
    virtual float ProduceAlpha() { return 1; }
    virtual float ProduceFOV() { return currentCameraData.cameraFieldOfView; }

    engine::Vec3 Target() const;  // where the target is, the camera's own place without one
    engine::Vec3 CameraPosition() const;

    engine::Ref<engine::Camera> camera;
    engine::Vec3 offsetPosition{0};
    std::shared_ptr<CameraDiyItem> cameraDiyItem;
    engine::Vec3 targetOffset{0};
    engine::Vec3 paramPosition{0};
    uint32_t defaultMask = 0xffffffff;
    CameraData currentCameraData;
    float lookGroundAngle = 0;
    float distance = 5;
};
