#pragma once
// The views of the player's camera as its asset has them.

#include <string>
#include <vector>

#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"
#include "engine/scene/component.h"

TARN_ENUM(CameraFollowType, int32_t, Top, Back, Horiz, Orbit, Trace, FreePositionlerp, FreeAnglelerp,
          Transform)

// One step of the zoom.
struct CameraData {
    static void Describe(engine::TypeBuilder<CameraData>& type);
    float distance = 15;
    engine::Vec3 lookatOffset{0};
    float lookUpAngle = 45;     // degrees above the target
    float lookGroundAngle = 0;  // and around it
    float cameraFieldOfView = 43;
    float distanceDampingSpeed = 5;
};

struct CameraDiyItem {
    static void Describe(engine::TypeBuilder<CameraDiyItem>& type);
    std::string name;
    CameraFollowType type = CameraFollowType::Top;
    float lookGorundAngleChangeSpeed = 50;
    float delayFollowTime = 1;  // seconds until a camera behind the role follows again
    float followDamping = 6;
    float rotationDamping = 6;
    std::vector<CameraData> cameraDataList;
    bool forceBack = false;
    int cameraIndex = -1;  // the step to take whatever the distance is
    float triggerBackTime = 0;
    bool noFollow = false;   // the player steers: the camera doesn't swing behind the role
    float maxDistance = -1;  // negative: those of the steps
    float minDistance = -1;

    float MaxDistance();
    float MinDistance();
    const CameraData& GetCurrentDistanceCameraData(float distance) const;  // the nearest step, never none
};

// On objects that events of a level look at.
class CameraModeDefine : public engine::Component {
    TARN_TYPE(CameraModeDefine, engine::Component, "CameraModeDefine")
  public:
    static void Describe(engine::TypeBuilder<CameraModeDefine>& type);
    CameraDiyItem cameraData;
};
