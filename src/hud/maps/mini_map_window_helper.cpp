/*
 * Scrolls the small map under the hero and puts boss and elite markers on the map window. Started
 * fetches the picture that UpdateMiniMap scrolls, and Update then runs two jobs at different
 * rates: the inherited refresh of arrow and flag when it is due, and the small map on every call.
 * Scripts fill the marker lists through the Show methods, each call replacing the list of its
 * kind, and read them back with GetBtnList.
 */
#include "hud/maps/mini_map_window_helper.h"

#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/maps/area_map_controller.h"
#include "hud/maps/map_geometry.h"
#include "hud/maps/radar_element_scripts.h"
#include "world/game.h"
#include "world/loading.h"

void MiniMapWindowHelper::Describe(engine::TypeBuilder<MiniMapWindowHelper>& type) {
    using T = MiniMapWindowHelper;
    type.Fields<&T::BossBtn, &T::InfernalMobsBtn, &T::miniMap, &T::miniMapRoleFlag, &T::mapType>();
}

void MapStaticElement::Describe(engine::TypeBuilder<MapStaticElement>& type) {
    type.Fields<&MapStaticElement::pos, &MapStaticElement::ElementCtrl>();
}

void MiniMapWindowHelper::Started() {
    miniMapRawImage = miniMap ? miniMap->GetComponent<engine::RawImage>() : nullptr;
    if (!miniMapRawImage) engine::LogError("The miniMap obj  not found a RawImage component");
    if (miniMap && miniMap->Parent()) miniMap->Parent()->SetActive(true);
}

void MiniMapWindowHelper::Update() {
    if (!upper_rooms::isGamePlaying || Loading::isLoading) return;
    if (IsDue()) {
        UpdateMainRole();
        UpdatePointPosition();
    }
    // Outside of IsDue, so the small map scrolls smoothly between two refreshes and also while
    // SetIsStartUpdate has them switched off.
    if (mapType == 1) UpdateMiniMap();
}

void MiniMapWindowHelper::UpdateMiniMap() {
    engine::SceneObject* panel = miniMap ? miniMap->Parent() : nullptr;
    const MainRole* player = game::PlayerRole();
    const ActorProxy* proxy = player ? player->Proxy() : nullptr;
    if (panel && !proxy && panel->IsActive()) {
        panel->SetActive(false);
        // Remembers that the panel was hidden here. Only then is it shown again once the hero is
        // back; a panel that something else has hidden stays hidden.
        isPanelAway_ = true;
    } else if (panel && proxy && std::exchange(isPanelAway_, false)) {
        panel->SetActive(true);
    }
    if (!proxy || !areaMapCtrl) return;
    const engine::Vec2 corner = areaMapCtrl->GetAreaPosFromWorldPosRatio(proxy->GetTransform()->Position());
    // Width and height stay 1, so only the corner moves: with a corner of (0.25, 0.1) the image
    // shows u from 0.25 to 1.25 and v from 0.1 to 1.1.
    if (miniMapRawImage) miniMapRawImage->SetUvRect({corner.x, corner.y, 1, 1});
    if (miniMapRoleFlag) {
        miniMapRoleFlag->GetTransform()->SetLocalRotation(ArrowRotation(proxy->GetTransform()->Rotation()));
    }
}

// --- Markers

void MiniMapWindowHelper::ShowPositions(const engine::script::Table& positions, engine::Transform* imgMap,
                                        const std::string& type) {
    if (!positions) {
        engine::Log("<color=color.red>The positions is not ,==> of the showPositions</color>");
    }
    MapMarkers::ShowPositions(positions, imgMap, type);
}

void MiniMapWindowHelper::ShowDeparturePoint(const Places& positions) {
    if (!positions) engine::Log("the map is not departure point");
    MapMarkers::ShowDeparturePoint(positions);
}

void MiniMapWindowHelper::ShowBossPosition(const Places& positions, bool isActive) {
    // No list at all leaves the old markers where they are, while an empty list gets through to
    // ShowButtons and removes them.
    if (!positions) return engine::LogError("the map is not ShowBossPosition point");
    ShowButtons(positions, isActive, BossBtn, BossBtnList);
}

void MiniMapWindowHelper::ShowInfernalMobsBtnPosition(const Places& positions, bool isActive) {
    if (!positions) return engine::LogError("the map is not InfernalMobsBtn point");
    ShowButtons(positions, isActive, InfernalMobsBtn, InfernalMobsBtnList);
}

// Dereferences `positions` without a check, so callers must have ruled out the missing list first.
void MiniMapWindowHelper::ShowButtons(const Places& positions, bool isActive,
                                      const engine::Ref<engine::Button>& pattern, Markers& markers) {
    Clear(markers);
    for (const Vec3& place : *positions) {
        const engine::RectTransform* marker =
            MarkPlace(pattern ? pattern->Owner() : nullptr, areaMap.Get(), place, markers);
        auto* button = marker ? marker->GetComponent<engine::Button>() : nullptr;
        // Without a pattern or a button there is nothing to tap, and the loop goes on with the
        // next place.
        if (!button) continue;
        button->SetEnabled(isActive);
        if (isActive) ListenTo(button, true);
    }
}

MiniMapWindowHelper::Objects MiniMapWindowHelper::GetBtnList(int index) const {
    Objects objects;
    // Any index but 1 gives the elite monsters, 0 as well as 2. Empty references are left out, so
    // the result can be shorter than the list and its indices needn't match those of the
    // positions.
    for (const auto& marker : index == 1 ? BossBtnList : InfernalMobsBtnList) {
        if (marker) objects.emplace_back(marker->Owner());
    }
    return objects;
}

void BindMiniMapWindowHelper(engine::script::Binder& binder) {
    using T = MiniMapWindowHelper;
    binder.Class<MapStaticElement>("MapStaticElement").Constructor<>();
    binder.Class<T>()
        .Methods<&T::ShowPositions, &T::ShowDeparturePoint, &T::ShowBossPosition,
                 &T::ShowInfernalMobsBtnPosition, &T::GetBtnList, &T::ClearChildNode>()
        .TakesNil();
}
