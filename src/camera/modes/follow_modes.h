#pragma once
// The kinds of views that a camera asset or an event of a level can ask for.

#include "camera/modes/camera_mode.h"

// From above, at a fixed angle.
class CameraTopMode : public CameraMode {
  public:
    void SetCamera(engine::Camera* other);
    void CaculateCameraPosition() override;

  protected:
    engine::Vec3 ProduceCameraPosition() override;
    engine::Vec3 ProduceAimPosition() override;
};

// From behind. While the player steers it keeps its side, and swings back a little after that or with the next
// attack.
class CameraBackMode : public CameraMode {
  public:
    void OnPlayerAction(std::string_view actionEvent) override;
    void CaculateCameraPosition() override;

  protected:
    engine::Vec3 ProduceCameraPosition() override;
    float ProduceCameraVelocity() override { return cameraDiyItem ? cameraDiyItem->followDamping : VeryFast; }
    engine::Vec3 ProduceAimPosition() override;

  private:
    bool IsHeld();
    engine::Vec3 FollowTo(engine::Vec3 heldExtra, engine::Vec3 behindExtra);

    engine::Vec3 targetPos{0};
    float currentTime = 0;  // seconds since the player let go
    engine::Vec3 cameraTargetOffset{0};
    bool isMove = false;
    bool attackTriggered = false;
    bool pointMoveTriggered = false;
};

// From the side, along the line to which the player's steps are held.
class CameraHorizMode : public CameraMode {
  protected:
    engine::Vec3 ProduceCameraPosition() override;
    engine::Vec3 ProduceAimPosition() override;
};

// From beyond the target, seen from a point of the level.
class CameraOrbitMode : public CameraMode {
  protected:
    engine::Vec3 ProduceCameraPosition() override;
    engine::Vec3 ProduceAimPosition() override;
};

// Over the target's shoulder at a second one.
class CameraTraceMode : public CameraMode {
  protected:
    engine::Vec3 ProduceCameraPosition() override;
    engine::Vec3 ProduceAimPosition() override;

  private:
    bool HasSecond() const;
};

// Stay where they are told to be; nothing leads them yet.
class CameraFreeMode : public CameraMode {};
class CameraFreeLerpPositionMode : public CameraFreeMode {};
class CameraFreeLerpAngleMode : public CameraFreeMode {};

// In the place of an object, as cutscenes have it.
class CameraTransformMode : public CameraMode {
  public:
    bool NeedApplyOffset() const override { return false; }

  protected:
    engine::Vec3 ProduceCameraPosition() override;
    engine::Vec3 ProduceAimPosition() override;
};
