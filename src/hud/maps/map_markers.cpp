/*
 * Makes and removes the markers that map windows have in common, moves the hero's flag and shows
 * where he was sent. A derived class drives it from its Update: IsDue first, then UpdateMainRole
 * and UpdatePointPosition. The destination is shared through LevelManager: AreaMapController
 * stores the tapped point there, UpdatePointPosition finds it and shows a marker, and
 * ForgetDestination removes both. Markers that show places are kept in lists, which Clear empties.
 */
#include "hud/maps/map_markers.h"

#include <algorithm>

#include "core/log.h"
#include "engine/base/time.h"
#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/maps/area_map_controller.h"
#include "hud/maps/map_geometry.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Button;
using engine::RectTransform;
using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;

void MapMarkers::Describe(engine::TypeBuilder<MapMarkers>& type) {
    using T = MapMarkers;
    type.Fields<&T::areaMapCtrl, &T::areaMap, &T::redPoint, &T::bluePoint, &T::greenPoint, &T::departurePoint,
                &T::pointPoint, &T::mainRoleFlag>();
}

// --- Markers

RectTransform* MapMarkers::InstantiateUI(const SceneObject* pattern, SceneObject* parent,
                                         const Vec2& pos) const {
    if (!pattern || !parent) return nullptr;
    SceneObject* made = engine::Instantiate(*pattern, parent);
    // The pattern may itself be switched off in the window, and its copy would then be, too.
    made->SetActive(true);
    auto* rect = engine::RectOf(made);
    if (rect) rect->SetAnchoredPosition(pos);
    return rect;
}

RectTransform* MapMarkers::MarkPlace(const SceneObject* pattern, SceneObject* parent, const Vec3& place,
                                     Markers& markers) const {
    if (!areaMapCtrl) return nullptr;
    RectTransform* marker = InstantiateUI(pattern, parent, areaMapCtrl->GetAreaPosFromWorldPos(place));
    // Only listed markers are found by Clear, so whoever makes one for a place has to name the
    // list that owns it.
    if (marker) markers.emplace_back(marker);
    return marker;
}

void MapMarkers::Clear(Markers& markers) {
    // The list is emptied before the first object is destroyed. Objects that have already gone are
    // skipped.
    for (const auto& marker : std::exchange(markers, {})) {
        if (marker) marker->Owner()->Destroy();
    }
}

void MapMarkers::ListenTo(Button* button, bool removesFlag) {
    if (!button) return;
    // The marker's position is read at the time of the tap, not now, so a team member's marker
    // that has moved since leads to where it is then. The reference guards against a marker that
    // has been destroyed.
    button->onClick.Add({this, [this, marker = engine::Ref(engine::RectOf(button->Owner())), removesFlag] {
                             if (marker) AutoFind(Vec3(marker->AnchoredPosition(), 0));
                             if (removesFlag) ForgetDestination();
                         }});
}

// The place of a marker that was tapped. What the tap begins is for the window's script; one that lies off the level is
// named in the log.
Vec3 MapMarkers::AutoFind(const Vec3& pos) const {
    return areaMapCtrl ? areaMapCtrl->GetWorldPosFromAreaPos(Vec2(pos)) : engine::zero3;
}

void MapMarkers::ShowPositions(const engine::script::Table& positions, engine::Transform* imgMap,
                               const std::string&) {
    Clear(positionPointList);
    const std::pair<std::string_view, const engine::Ref<Button>&> patterns[] = {
        {"redPoint", redPoint}, {"bluePoint", bluePoint}, {"greenPoint", greenPoint}};
    for (int i = 1; positions && imgMap && i <= positions.Length(); ++i) {
        const auto entry = positions.Get<engine::script::Table>(i);
        const auto kind = entry.Get<std::string>("pointType");
        const auto place = entry.Get<std::optional<Vec3>>("position");
        const auto known = std::find_if(std::begin(patterns), std::end(patterns),
                                        [&](const auto& pattern) { return pattern.first == kind; });
        // An unknown kind is logged, while a known one without a button or a position is passed
        // over silently. Neither stops the rest.
        if (known == std::end(patterns)) {
            LogMgr::LogErrorFormat("The map has no marker \"{0}\"", kind);
        } else if (known->second && place) {
            const RectTransform* marker =
                MarkPlace(known->second->Owner(), imgMap->Owner(), *place, positionPointList);
            if (marker) ListenTo(marker->GetComponent<Button>(), true);
        }
    }
}

void MapMarkers::ShowDeparturePoint(const Places& positions) {
    // A missing list leaves the markers as they are, whereas an empty one removes them.
    if (!positions) return;
    Clear(departureList);
    for (const Vec3& place : *positions) {
        // Without a pattern MarkPlace gets null and makes nothing, so the list just stays empty.
        const RectTransform* marker = MarkPlace(departurePoint ? departurePoint->Owner() : nullptr,
                                                areaMap.Get(), place, departureList);
        if (marker) ListenTo(marker->GetComponent<Button>(), true);
    }
}

void MapMarkers::ClearPoints() {
    Clear(positionPointList);
    Clear(departureList);
    ClearPointPoint();
}

// --- The hero

bool MapMarkers::IsDue() {
    const float now = engine::Time::Now();
    // With a refreshTime of 0.02 and the last update at 10.00, a call at 10.01 is refused and one
    // at 10.03 accepted. Only an accepted call moves lastUpdateTime, so a caller should ask once
    // per frame.
    if (!isStartUpdate || now - lastUpdateTime <= refreshTime) return false;
    lastUpdateTime = now;
    return true;
}

std::optional<Vec3> MapMarkers::UpdateMainRole() {
    const MainRole* player = game::PlayerRole();
    const ActorProxy* proxy = player ? player->Proxy() : nullptr;
    if (!proxy) return std::nullopt;
    const Vec3 position = proxy->GetTransform()->Position();
    // Compares the position alone, so a hero who merely turns on the spot gives no new value and
    // his arrow stays as it was.
    if (position == lastMainRolePosition) return std::nullopt;
    lastMainRolePosition = position;
    UpdateActorPositionAndRotation(player->UID, position, proxy->GetTransform()->Rotation());
    return position;
}

void MapMarkers::UpdateActorPositionAndRotation(uint32_t uid, const Vec3& position,
                                                const engine::Quat& rotation) {
    if (!areaMapCtrl) return;
    // The first lookup adds an empty entry. If no flag can be made, it stays empty, and the next
    // movement tries again.
    auto& flag = actorFlagContainerMap[uid];
    if (!flag) {
        flag = InstantiateUI(mainRoleFlag.Get(), areaMap.Get(), Vec2(0));
        if (!flag) return;
        // Moves the flag to the controller's own object, the one whose picture the area positions
        // are measured on.
        flag->Owner()->SetParent(areaMapCtrl->Owner());
    }
    flag->SetAnchoredPosition(areaMapCtrl->GetAreaPosFromWorldPos(position));
    flag->SetLocalRotation(ArrowRotation(rotation));
}

// The flag is for somebody on his way. Whoever stands still has arrived while nobody looked, or has changed his mind.
void MapMarkers::Enabled() {
    Actor* hero = game::Controlled();
    if (!hero || !hero->IsActiveMoving()) LevelManager::Instance()->ClearAreaMapPointPosition();
}

// The next update makes new ones, wherever he stands.
void MapMarkers::Disabled() {
    for (const auto& [uid, flag] : std::exchange(actorFlagContainerMap, {})) {
        if (flag) flag->Owner()->Destroy();
    }
    lastMainRolePosition.reset();
    ClearPointPoint();
    // LevelManager keeps its point. As none is remembered here, that point counts as new when the
    // map opens again, and its marker is made once more.
    curPointPosition = Vec2(0);
}

// --- Where he was sent

void MapMarkers::UpdatePointPosition() {
    constexpr float near = 5;
    LevelManager* level = LevelManager::Instance();
    if (level->LastLevelId() != level->CurrentLevelId()) return ClearPointPoint();
    const Vec2 point = level->GetAreaMapPointPosition();
    // (0, 0) stands for no destination. A point that hasn't changed leaves the marker alone, so it
    // is only placed when the target is new.
    if (point != curPointPosition && point != Vec2(0)) {
        curPointPosition = point;
        ShowPointPosition();
    }
    const MainRole* player = game::PlayerRole();
    if (!imgCurPoint || !areaMapCtrl || !player || !player->Proxy()) return;
    const Vec3 position = player->Proxy()->GetTransform()->Position();
    // Measured in units of the picture, not of the world: with the target at (100, 200), a hero at
    // (103, 200) has arrived, while one at (106, 200) is still on his way.
    if (engine::Length(areaMapCtrl->GetAreaPosFromWorldPos(position) - curPointPosition) >= near) return;
    ForgetDestination();
}

// All three have to go together. If LevelManager kept its point, the next update would take it for
// a new one and bring the marker back.
void MapMarkers::ForgetDestination() {
    ClearPointPoint();
    curPointPosition = Vec2(0);
    LevelManager::Instance()->ClearAreaMapPointPosition();
}

void MapMarkers::ShowPointPosition() {
    // A marker that is already there is reused and only moved below, so a second tap doesn't leave
    // two of them.
    if (!imgCurPoint && pointPoint) {
        imgCurPoint = InstantiateUI(pointPoint->Owner(), areaMap.Get(), curPointPosition);
    }
    if (!imgCurPoint) return;
    imgCurPoint->SetAnchoredPosition(curPointPosition);
    auto* text = imgCurPoint->Owner()->GetComponentInChildren<engine::Text>();
    if (!text || !areaMapCtrl) return;
    // The label shows the server's units, so the point goes from the picture to the world and from
    // there through InterpreterTo.
    const ServerUnit place =
        LevelManager::Instance()->InterpreterTo(areaMapCtrl->GetWorldPosFromAreaPos(curPointPosition));
    text->SetText(PointText(Vec2(place.coordX, place.coordY)));
}

void MapMarkers::ClearPointPoint() {
    if (imgCurPoint) imgCurPoint->Owner()->Destroy();
    // UpdatePointPosition takes an empty reference as the sign that there is no arrival to watch
    // for, and ShowPointPosition as the sign to make a new marker.
    imgCurPoint = nullptr;
}

void BindMapMarkers(engine::script::Binder& binder) {
    using T = MapMarkers;
    binder.Class<T>()
        .Methods<&T::ShowPositions, &T::ShowDeparturePoint, &T::ClearPointPoint>()
        .TakesNil()
        .Property<&T::IsStartUpdate, &T::SetIsStartUpdate>();
}
