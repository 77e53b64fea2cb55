/*
 * Registers the stored fields of the camera views for reflection, and works out how far a view's
 * zoom reaches and which step applies at a given distance. The zoom limits come from the steps
 * when they are first asked for and are then kept in the item.
 */
#include "camera/camera_item.h"

#include <limits>

#include "core/log.h"

void CameraData::Describe(engine::TypeBuilder<CameraData>& type) {
    using D = CameraData;
    type.Fields<&D::distance, &D::lookatOffset, &D::lookUpAngle, &D::lookGroundAngle, &D::cameraFieldOfView,
                &D::distanceDampingSpeed>();
}

void CameraDiyItem::Describe(engine::TypeBuilder<CameraDiyItem>& type) {
    using I = CameraDiyItem;
    type.Fields<&I::name, &I::type, &I::lookGorundAngleChangeSpeed, &I::delayFollowTime, &I::followDamping,
                &I::rotationDamping, &I::cameraDataList, &I::forceBack, &I::cameraIndex, &I::triggerBackTime,
                &I::noFollow, &I::maxDistance, &I::minDistance>();
}

void CameraModeDefine::Describe(engine::TypeBuilder<CameraModeDefine>& type) {
    type.Fields<&CameraModeDefine::cameraData>();
}

float CameraDiyItem::MaxDistance() {
    // Negative means not set. Steps at 8 and 15 give 15, which is stored, so later changes to the
    // steps don't move it.
    if (maxDistance < 0) {
        maxDistance = -std::numeric_limits<float>::infinity();
        for (const CameraData& step : cameraDataList) maxDistance = std::max(maxDistance, step.distance);
    }
    return maxDistance;
}

float CameraDiyItem::MinDistance() {
    if (minDistance < 0) {
        minDistance = std::numeric_limits<float>::infinity();
        for (const CameraData& step : cameraDataList) minDistance = std::min(minDistance, step.distance);
    }
    return minDistance;
}

const CameraData& CameraDiyItem::GetCurrentDistanceCameraData(float distance) const {
    // Static, because the caller gets a reference that must outlive this call.
    static const CameraData none;
    LogMgr::AssertParam(LogMgr::Character, !cameraDataList.empty(), "未配置任何摄像机角度数据！");
    if (cameraDataList.empty()) return none;
    if (cameraIndex >= 0 && cameraIndex < static_cast<int>(cameraDataList.size())) {
        return cameraDataList[static_cast<size_t>(cameraIndex)];
    }
    // On a tie the earlier step wins: with steps at 5, 10 and 15, a distance of 12.5 gives 10.
    return *std::min_element(cameraDataList.begin(), cameraDataList.end(), [&](const auto& a, const auto& b) {
        return std::abs(a.distance - distance) < std::abs(b.distance - distance);
    });
}
