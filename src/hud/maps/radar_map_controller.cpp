/*
 * Shows the part of a level's picture around the followed actor and places marks relative to him.
 * ConfigForRadarMap turns the level's row into an area, scales and a picture, then has the manager
 * show the fixed marks. After that UpdateActorCoord finds the actor, updates coordinates and arrow
 * and pans the material, and RefreshElementPosition places one mark around the same actor. A
 * rectRealWidth of 0 stands for a level without a usable area: the picture doesn't pan then and
 * the marks are hidden. Created has to run before the first configuration, which needs its scale
 * and image.
 */
#include "hud/maps/radar_map_controller.h"

#include "camera/input/input_manager.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "data/schema/maps.h"
#include "engine/gfx/material.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/maps/map_geometry.h"
#include "hud/maps/radar_map_elements.h"
#include "hud/maps/radar_map_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float shownMetres = 50;  // from the left to the right edge

}  // namespace

void RadarMapController::Describe(engine::TypeBuilder<RadarMapController>& type) {
    using T = RadarMapController;
    type.Fields<&T::uvWidth, &T::uvHeight, &T::mapWidth, &T::mapHeight, &T::controllingActorPosText,
                &T::elementsRoot, &T::elementsRootRect, &T::mainRoleImageTransform>();
}

void RadarMapController::Created() {
    // With the default sizes 1280 / 1560 = 0.82 across and 720 / 960 = 0.75 down.
    scale_ = ShareOf({mapWidth, mapHeight}, {uvWidth, uvHeight});
    mapImage = GetComponent<engine::RawImage>();
    if (mapImage) material = mapImage->GetMaterial();
}

void RadarMapController::Started() {
    controllingActor = InputManager::Instance()->ControllingActor();
}

void RadarMapController::Destroyed() {
    if (!upper_rooms::isQuitting) ClearRadarMap();
}

// --- The level

void RadarMapController::ConfigForRadarMap(int mapId) {
    RadarMapManager* manager = RadarMapManager::Instance();
    manager->BindRadarMapCtrl(this);
    manager->ClearMapStaticElements();
    const auto* row = game::Row(&VoskStaticDataCenter::mapTable, mapId);
    // Without a row the area is reset too, so that the marks aren't placed by the numbers of the
    // previous level.
    SetArea(row ? row->minUVPos : Vec2(0), row ? row->maxUVPos : Vec2(0));
    if (!row) return LogMgr::ErrorParam(LogMgr::Resource, "map config is null in mapTable , id : {0}", mapId);
    const std::string_view picture = row->mapImage.View();
    if (rectRealWidth == 0 || picture.empty()) {
        LogMgr::ErrorParam(
            LogMgr::Resource,
            "the radar has no map of level {0}: its picture is \"{1}\", its area goes from {2} to {3}", mapId,
            picture, row->minUVPos, row->maxUVPos);
    }
    if (!mapImage) return;
    // Also called with an empty path, which takes away the previous level's picture.
    picture_.Show(picture, mapImage.Get());
    if (picture.empty()) return;
    // Comes after SetArea, because area marks take their size from PixelsPreRealMeter when they
    // get their transform.
    manager->ShowSafeAreaPointElements();
    manager->ShowDeparturePointElements();
}

// An area of 200 x 112.5 metres at the default scale gives materialScaleXY = 50 / 200 * 0.82 =
// 0.205, the share of the texture that is 50 metres wide. The same share of its height is 0.205 /
// 0.75 * 112.5 = 30.8 metres. An image 200 units wide then has 200 / 50 = 4 units per metre.
void RadarMapController::SetArea(const Vec2& low, const Vec2& high) {
    const Vec2 size = high - low;
    // A corner at exactly (0, 0) counts as not configured. The checks on size and scale also keep
    // the divisions below from dividing by zero.
    const bool isArea =
        low != Vec2(0) && high != Vec2(0) && size.x > 0 && size.y > 0 && scale_.x > 0 && scale_.y > 0;
    minWorldPos = isArea ? low : Vec2(0);
    maxWorldPos = isArea ? high : Vec2(0);
    materialScaleXY = isArea ? shownMetres / size.x * scale_.x : 0.2f;
    rectRealWidth = isArea ? shownMetres : 0;
    rectRealHeight = isArea ? materialScaleXY / scale_.y * size.y : 0;
    pixelsPreRealMeter = isArea && mapImage ? mapImage->Rectangle()->Size().x / rectRealWidth : 0;
    if (!isArea) ShowPart({1, 1, 0, 0});  // all of the picture
}

void RadarMapController::ClearRadarMap() {
    picture_.Release();
    controllingActor = nullptr;
    RadarMapManager* manager = RadarMapManager::Instance();
    // If another controller has bound itself meanwhile, the marks are its own and must stay.
    if (!manager || (manager->RadarMapCtrl() && manager->RadarMapCtrl() != this)) return;
    manager->ClearRadarMapElements();
    manager->UnbindRadarMapCtrl();
}

// --- The hero

ActorProxy* RadarMapController::FindFollowed() {
    // An actor who has lost his proxy is given up for the main role, and isn't returned to later.
    if (!controllingActor || !controllingActor->Proxy()) {
        controllingActor = EntityManager::Instance()->MainRole();
    }
    ActorProxy* proxy = controllingActor ? controllingActor->Proxy() : nullptr;
    // Logs once per loss, not on each update; finding a proxy again rearms it.
    if (!proxy && !isLost_) {
        LogMgr::ErrorParam(LogMgr::Character, "controllingActor(EntityManager.Instance.MainRole) is null !!");
    }
    isLost_ = !proxy;
    return proxy;
}

void RadarMapController::UpdateActorCoord() {
    const ActorProxy* proxy = FindFollowed();
    if (!proxy) return;
    UpdateMainRolePositon(*proxy);
    if (rectRealWidth != 0) PanTo(proxy->GetTransform()->Position());
}

// The middle of the area is at 0.5 of the texture. In an area 200 metres wide, a hero 50 metres
// along x from its middle is at 0.5 + 0.25 * 0.82 = 0.705, and half the shown share of 0.205 less
// makes an offset of 0.603. Negative offsets become 0.
void RadarMapController::PanTo(const Vec3& place) const {
    const Vec2 size = maxWorldPos - minWorldPos;
    const Vec2 middle =
        Vec2(0.5f) + ShareOfArea(place, PlaceInArea(Vec2(0.5f), minWorldPos, maxWorldPos), size) * scale_;
    const Vec2 offset = glm::max(middle - materialScaleXY / 2, Vec2(0));
    ShowPart({materialScaleXY, materialScaleXY, offset});
}

void RadarMapController::ShowPart(const engine::Vec4& scaleAndOffset) const {
    static const engine::PropertyId uvScaleOffset("_UVScaleOffset");
    if (material && material->GetVector(uvScaleOffset) != scaleAndOffset)
        material->SetVector(uvScaleOffset, scaleAndOffset);
}

void RadarMapController::UpdateMainRolePositon(const ActorProxy& proxy) {
    if (controllingActorPosText) {
        const auto [x, y] = LevelManager::Instance()->InterpreterTo(proxy.GetTransform()->Position());
        if (x != serverCoordX || y != serverCoordY) {
            controllingActorPosText->SetText(engine::Format("{0},{1}", x, y));
            serverCoordX = x;
            serverCoordY = y;
        }
    }
    if (!mainRoleImageTransform) return;
    const engine::Quat rotation = proxy.GetTransform()->Rotation();
    if (rotation == lastRotation) return;
    mainRoleImageTransform->SetLocalRotation(ArrowRotation(rotation));
    lastRotation = rotation;
}

// --- The marks

void RadarMapController::RefreshElementPosition(RadarMapElement* element) const {
    if (!element || !element->targetTransform) return;
    engine::SceneObject* mark = element->targetTransform->Owner();
    // Reads the actor that UpdateActorCoord has settled on and doesn't look for another one, so
    // that has to run first.
    const ActorProxy* followed = controllingActor ? controllingActor->Proxy() : nullptr;
    if (rectRealWidth == 0 || !followed) return mark->SetActive(false);
    const Vec3 middle = followed->GetTransform()->Position();
    // Half of what is shown to each side, such as 25 metres along x. Height is 0 because
    // IsInShowArea compares only x and z.
    const Vec3 reach = Vec3(rectRealWidth, 0, rectRealHeight) / 2.0f;
    const bool isShown = element->IsInShowArea(middle + reach, middle - reach);
    if (isShown && elementsRootRect && element->rectTransform) {
        // A mark 10 metres along x from the hero is at 10 / 50 = 0.2 of the root's width, 40 units
        // in a root of 200. For an area `pos` is its middle, which may lie beyond the edge while a
        // part of it still shows.
        const Vec3 way = element->pos - middle;
        element->rectTransform->SetAnchoredPosition(Vec2(way.x / rectRealWidth, way.z / rectRealHeight) *
                                                    elementsRootRect->Size());
    }
    mark->SetActive(isShown);
}

void BindRadarMapController(engine::script::Binder& binder) {
    using T = RadarMapController;
    binder.Class<T>()
        .Methods<&T::ConfigForRadarMap, &T::UpdateActorCoord, &T::RefreshElementPosition, &T::ClearRadarMap>()
        .Properties<&T::PixelsPreRealMeter>()
        .TakesNil();
}
