/*
 * Keeps what the radar knows of each mark, its place in the level and the transform that shows it,
 * and decides whether it falls into the shown rectangle. RadarMapController asks IsInShowArea and
 * then moves rectTransform. Points, areas and entities share this base. An area needs InitSize
 * before InitTargetTransform, which computes the size on the radar from its corners.
 */
#include "hud/maps/radar_map_elements.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "entity/manager/entity_manager.h"
#include "hud/maps/radar_map_controller.h"
#include "hud/maps/radar_map_manager.h"

using engine::Vec3;

namespace {

// Without this a rectangle of no size inside an area would pass the overlap test of
// RadarMapRectElement.
bool HasRoom(const Vec3& max, const Vec3& min) {
    return max.x > min.x && max.z > min.z;
}

}  // namespace

bool RadarMapElement::IsInShowArea(const Vec3& max, const Vec3& min) const {
    return HasRoom(max, min) && min.x < pos.x && pos.x < max.x && min.z < pos.z && pos.z < max.z;
}

void RadarMapElement::InitTargetTransform(engine::Transform* transform) {
    targetTransform = transform;
    rectTransform = engine::As<engine::RectTransform>(transform);
}

void RadarMapRectElement::InitSize(const Vec3& max, const Vec3& min) {
    // The controller places a mark by `pos`, so an area is placed by its middle.
    pos = (max + min) / 2.0f;
    maxPos = max;
    minPos = min;
}

// Overlap is enough: with 0 to 50 shown along x, an area from 40 to 80 counts, though its middle
// at 60 is outside.
bool RadarMapRectElement::IsInShowArea(const Vec3& max, const Vec3& min) const {
    return HasRoom(max, min) && max.x > minPos.x && min.x < maxPos.x && max.z > minPos.z && min.z < maxPos.z;
}

void RadarMapRectElement::InitTargetTransform(engine::Transform* transform) {
    RadarMapElement::InitTargetTransform(transform);
    const RadarMapController* radar = RadarMapManager::Instance()->RadarMapCtrl();
    if (!radar || !rectTransform) return;
    // From metres to the radar's units: at 4 per metre, 20 x 10 metres become 80 x 40. This is
    // computed only here, so a later change of the scale doesn't resize the mark.
    const Vec3 size = (maxPos - minPos) * radar->PixelsPreRealMeter();
    rectTransform->SetSizeDelta({size.x, size.z});
    LogMgr::LogFormat("安全区小地图大小：{0}x{1}", size.x, size.z);
}

EntityProxy* RadarMapEntityElement::TargetProxy() const {
    return EntityManager::Instance()->FindProxy(targetUID);
}

void RadarMapEntityElement::SetTargetUID(uint32_t uid) {
    targetUID = uid;
    // Renames the object only if it is there already; InitTargetTransform doesn't catch up on it.
    if (targetTransform) targetTransform->Owner()->name = std::to_string(uid);
}

// Moves the mark away in depth and keeps x and y. Deactivating it wouldn't last, since
// RefreshElementPosition sets the active state itself.
void RadarMapEntityElement::HideWindowByTransforming(bool hide) {
    constexpr float hiddenZ = -2000;
    if (rectTransform)
        rectTransform->SetAnchoredPosition3D({rectTransform->AnchoredPosition(), hide ? hiddenZ : 0});
}

void BindRadarMapElements(engine::script::Binder& binder) {
    using Point = RadarMapElement;
    using Area = RadarMapRectElement;
    using Somebody = RadarMapEntityElement;
    binder.Class<Point>("RadarMapElement")
        .Factory(std::make_shared<Point>)
        .Fields<&Point::pos, &Point::targetTransform, &Point::rectTransform>()
        .Methods<&Point::IsInShowArea, &Point::InitTargetTransform>()
        .TakesNil();
    binder.Class<Area>("RadarMapRectElement")
        .Base<Point>()
        .Factory(std::make_shared<Area>)
        .Fields<&Area::maxPos, &Area::minPos>()
        .Methods<&Area::InitSize>();
    binder.Class<Somebody>("RadarMapEntityElement")
        .Base<Point>()
        .Fields<&Somebody::prefabName>()
        .Property<&Somebody::TargetUID, &Somebody::SetTargetUID>()
        .Properties<&Somebody::TargetProxy>()
        .Methods<&Somebody::HideWindowByTransforming>();
}
