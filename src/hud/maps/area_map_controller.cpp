/*
 * Converts between places in the level and points on its picture, shows that picture and turns
 * taps into walking orders. ConfigForAreaMap has to run first, as every conversion uses the area
 * that it reads. A press stores its point, and the release is measured against it; a tap then goes
 * through GoTo, which finds the place, checks the ground and hands the target to LevelManager and
 * InputManager.
 */
#include "hud/maps/area_map_controller.h"

#include "camera/input/input_manager.h"
#include "core/log.h"
#include "data/schema/maps.h"
#include "engine/ui/screen_points.h"
#include "hud/maps/map_geometry.h"
#include "ui/widgets/ui_helper.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::RawImage;
using engine::Vec2;
using engine::Vec3;

void AreaMapController::Describe(engine::TypeBuilder<AreaMapController>& type) {
    using T = AreaMapController;
    type.Fields<&T::imageWidth, &T::imageHeight, &T::uvWidth, &T::uvHeight, &T::maxOffset, &T::isCanClick>();
}

// --- Between the world and the picture

Vec2 AreaMapController::GetAreaPosFromWorldPosRatio(const Vec3& pos) const {
    // The area fills only the inner part of the picture. A place on its right edge has the share
    // 0.5 of the area, which is 0.5 * 1280 = 640 units and so 640 / 1560 = 0.41 of the picture.
    return ShareOf(ShareOfArea(pos, mapCenterPos, realAreaSize) * Vec2(uvWidth, uvHeight),
                   Vec2(imageWidth, imageHeight));
}

Vec2 AreaMapController::GetAreaPosFromWorldPos(const Vec3& pos) const {
    const Vec2 share = GetAreaPosFromWorldPosRatio(pos);
    // This only logs. The position is returned all the same, so a marker can be placed beyond the
    // picture.
    if (std::abs(share.x) > 0.5f || std::abs(share.y) > 0.5f) LogMgr::Log("位置不在图片区域！");
    return share * Vec2(imageWidth, imageHeight);
}

Vec3 AreaMapController::GetWorldPosFromAreaPosRatio(const Vec2& p) const {
    // Moves the origin from the middle to the lower left corner: (0, 0) becomes (640, 360) and so
    // the share (0.5, 0.5), while x = -640 becomes 0.
    return Vec3(ShareOf(p + Vec2(uvWidth / 2, uvHeight / 2), Vec2(uvWidth, uvHeight)), 0);
}

Vec3 AreaMapController::GetWorldPosFromAreaPos(const Vec2& p) const {
    const Vec2 share(GetWorldPosFromAreaPosRatio(p));
    // Clamping changes a share as soon as one part of it lies outside of 0 to 1, so the comparison
    // finds every point off the area.
    if (share != glm::clamp(share, 0.0f, 1.0f)) {
        LogMgr::LogError("uv to real Position is error!!!");
        return Vec3(0);
    }
    return PlaceInArea(share, realMin, realMax);
}

bool AreaMapController::IsValidArea(const Vec2& vec) const {
    return std::abs(vec.x) <= static_cast<float>(uvWidth / 2) &&
           std::abs(vec.y) <= static_cast<float>(uvHeight / 2);
}

// --- The level

void AreaMapController::ConfigForAreaMap(int mapId) {
    // Emptied first, so that an unknown map leaves an area without a size, for which the pointer
    // methods refuse taps.
    realMin = realMax = realAreaSize = Vec2(0);
    mapCenterPos = Vec3(0);
    const auto* row = game::Row(&VoskStaticDataCenter::mapTable, mapId);
    if (!row) return LogMgr::ErrorParam(LogMgr::Resource, "map config is error + {0}", mapId);
    realMin = row->minUVPos;
    realMax = row->maxUVPos;
    realAreaSize = realMax - realMin;
    mapCenterPos = PlaceInArea(Vec2(0.5f), realMin, realMax);
    if (!mapImage) mapImage = GetComponent<RawImage>();
    // The area is complete before the picture is tried, so the conversions don't depend on whether
    // it can be shown.
    if (mapImage) CallGuarded([&] { ShowPicture(*row); });
}

// Some layouts show the picture twice, one in two halves. What only the last level had goes.
void AreaMapController::ShowPicture(const VoskStaticDataMapEle& row) {
    std::string path(row.mapImage.View());
    const int layout = row.ClinetMapType;
    if (layout < 1 || layout > 5) {
        LogMgr::LogErrorFormat("map {0} has no picture: its ClinetMapType is {1}", row.Id, layout);
        // The method goes on with the empty path, so that the halves of the level before are still
        // switched off.
        path.clear();
    } else if (path.empty()) {
        LogMgr::ErrorParam(LogMgr::Resource, "map image is config is error + {0}", row.Id);
    }
    const engine::SceneObject* parent = Owner()->Parent();
    const engine::SceneObject* miniMap = parent ? parent->Find("MiniWindow/MiniMap") : nullptr;
    auto* mini = miniMap ? miniMap->GetComponent<RawImage>() : nullptr;
    const bool hasMini = layout == 1 || layout == 5;
    // For these layouts the small map isn't handed to Show below, so its old picture has to be
    // taken away here.
    if (mini && !hasMini) mini->SetTexture(nullptr);
    ShowHalves(layout == 3 ? path : "");
    picture_.Show(path, mapImage.Get(), hasMini ? mini : nullptr);
}

void AreaMapController::ShowHalves(const std::string& path) const {
    engine::SceneObject *left = Owner()->Find("leftImage"), *right = Owner()->Find("rightImage");
    if (!left || !right) return;
    for (engine::SceneObject* half : {left, right}) {
        half->SetActive(!path.empty());
        if (!path.empty()) UIHelper::SetIconImage(half->GetTransform(), path + (half == left ? ":0" : ":1"));
    }
}

// --- Touches

void AreaMapController::SetPointCallback(engine::script::Table luaTable, engine::script::Function luaFunc) {
    luaCtrl = std::move(luaTable);
    pointCallback = std::move(luaFunc);
}

void AreaMapController::OnClickScreen(engine::script::Table luaTable, engine::script::Function luaFunc) {
    luaCtrl1 = std::move(luaTable);
    clickScreen = std::move(luaFunc);
}

void AreaMapController::OnPointerDown(engine::UiEvent& eventData) {
    if (!isCanClick) return;
    if (!mapImage || !mapImage->MainTexture()) return LogMgr::ErrorParam(LogMgr::UI, "没有配地图图片");
    if (realMin == realMax)
        return LogMgr::ErrorParam(LogMgr::UI, "area map ==> realMin == realMax ,  is error !!!");
    const auto point =
        engine::ScreenToLocalPoint(*mapImage->Rectangle(), eventData.position, eventData.PressCamera());
    // A press that has no point on the picture counts as (0, 0).
    pressdownPos = point.value_or(Vec2(0));
}

void AreaMapController::OnPointerUp(engine::UiEvent& eventData) {
    const engine::Ref<AreaMapController> self = this;  // the script may close the map
    const auto hasPicture = [&] { return self && mapImage && mapImage->MainTexture(); };
    if (!isCanClick || !hasPicture()) return;
    // Called before the distance is checked, so the script hears of drags too. It may close the
    // map or change its picture, hence the second look at both afterwards.
    if (luaCtrl1) CallGuarded([&] { clickScreen.Call(luaCtrl1); });
    if (!hasPicture() || realMin == realMax) return;
    const auto point =
        engine::ScreenToLocalPoint(*mapImage->Rectangle(), eventData.position, eventData.PressCamera());
    if (!point) return;
    LogMgr::Log(PointText(*point) + ".....mappoint");
    // With maxOffset 5, a finger that moved by (3, 4) has covered exactly 5 units and still taps;
    // one that moved by (4, 4) has covered about 5.7 and doesn't.
    if (engine::Length(*point - pressdownPos) <= maxOffset && IsValidArea(*point)) GoTo(*point);
}

void AreaMapController::GoTo(const Vec2& point) const {
    const Vec3 place = GetWorldPosFromAreaPos(point);
    LevelManager* level = LevelManager::Instance();
    if (!level->IsPositionWalkable(place)) {
        LogMgr::Log("该区域不可走！");
        if (luaCtrl) pointCallback.Call(luaCtrl);
        return;
    }
    // MapMarkers::UpdatePointPosition reads this point and puts the destination's marker there,
    // which is why it is kept in units of the picture.
    level->CacheAreaMapPointPosition(point);
    // Zero is also what GetWorldPosFromAreaPos gives for a point off the area, so it is no
    // destination.
    if (place == engine::zero3) return;
    InputManager* input = InputManager::Instance();
    input->isAreaMapClick = true;
    // The place has height 0, because the area knows only x and z; the raycast finds the point on
    // the navmesh that belongs to it.
    input->MoveTo(level->RaycastToNavmesh(place, true));
}

void BindAreaMapController(engine::script::Binder& binder) {
    using T = AreaMapController;
    auto shown = binder.Class<T>();
    shown.Fields<&T::realAreaSize, &T::mapCenterPos>()
        .Property<&T::RealMinPox, &T::SetRealMinPox>()
        .Property<&T::RealMaxPox, &T::SetRealMaxPox>()
        .Methods<&T::ConfigForAreaMap, &T::ClearAreaMap, &T::GetAreaPosFromWorldPos,
                 &T::GetAreaPosFromWorldPosRatio, &T::GetWorldPosFromAreaPos, &T::GetWorldPosFromAreaPosRatio,
                 &T::IsValidArea, &T::SetPointCallback, &T::OnClickScreen>()
        .TakesNil();
    PointerMethods<T>::Bind(shown);
}
