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
    CameraMode();
    virtual ~CameraMode() = default;

    engine::Ref<engine::Transform> targetTransform;
    engine::Ref<engine::Transform> targetTransform2;

    // Who exchanges the view calls Init next. Changes to the view itself show at once.
    void SetMyCameraDiyItem(std::shared_ptr<CameraDiyItem> item) { cameraDiyItem = std::move(item); }
    const std::shared_ptr<CameraDiyItem>& MyCameraDiyItem() const { return cameraDiyItem; }
    const CameraData& CurrentCameraData() const;  // the step of the zoom, never none
    float Distance() const { return distance; }
    void SetDistance(float value);  // within what the view allows; chooses the step of the zoom
    float LookGroundAngle() const { return lookGroundAngle; }
    void SetLookGroundAngle(float degrees);
    void SetTargetOffset(engine::Vec3 offset) { targetOffset = offset; }
    engine::Vec3 GetTargetOffset() const { return targetOffset; }
    engine::Vec3 ParaPosition() const { return paramPosition; }
    void SetParamPosition(engine::Vec3 position) { paramPosition = position; }
    void ChangeCameraMask(bool on, int layer);
    // What the camera shows without the other one, which has changed it.
    void TakeMaskBefore(const CameraMode& other) { defaultMask = other.defaultMask; }

    UpdateOutput ProduceUpdatedData();

    virtual bool NeedApplyOffset() const { return true; }  // whether shakes and pulls come on top
    virtual void Init();
    // Moves the camera by itself, for scenes in which no rig does it.
    virtual void CaculateCameraPosition();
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
    virtual float ProduceFOV() { return CurrentCameraData().cameraFieldOfView; }

    engine::Vec3 Target() const;  // where the target is, the camera's own place without one
    engine::Vec3 CameraPosition() const;

    engine::Ref<engine::Camera> camera;
    engine::Vec3 offsetPosition{0};
    std::shared_ptr<CameraDiyItem> cameraDiyItem;
    engine::Vec3 targetOffset{0};
    engine::Vec3 paramPosition{0};
    uint32_t defaultMask = 0xffffffff;
    float lookGroundAngle = 0;
    float distance = 5;

  private:
    int currentStep = -1;  // of the view; none before the first Init
    float stepDistance = 0;
};
