/*
 * Fills the area map with markers and moves those that stand for somebody. The script calls the
 * Show methods and RefreshCustomMarks for what the level has, while Update follows the hero, the
 * team and the destination. World places are converted by areaMapCtrl, so its level must be
 * configured before markers are placed. ClearChildNode belongs between two levels: it destroys the
 * markers made here and hides those of the team.
 */
#include "hud/maps/area_map_target_helper.h"

#include "combat/quests/team_manager.h"
#include "core/log.h"
#include "data/language_manager.h"
#include "engine/base/text.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "hud/maps/area_map_controller.h"
#include "hud/maps/map_geometry.h"
#include "world/game.h"
#include "world/level_manager.h"

using engine::Button;
using engine::RectTransform;
using engine::Vec2;
using engine::Vec3;
using engine::script::Table;

void AreaMapTargetHelper::CustomMarkDefine::Describe(engine::TypeBuilder<CustomMarkDefine>& type) {
    type.Name("AreaMapTargetHelper.CustomMarkDefine");
    type.Fields<&CustomMarkDefine::name, &CustomMarkDefine::prefab>();
}

void AreaMapTargetHelper::Describe(engine::TypeBuilder<AreaMapTargetHelper>& type) {
    using T = AreaMapTargetHelper;
    type.Fields<&T::locationPoint, &T::landMark, &T::safeArea, &T::teamMemberPointList, &T::customMarks,
                &T::txtMainPosition>();
}

// --- What the level has

void AreaMapTargetHelper::ShowLocations(const Table& locations, engine::Transform* imgMap,
                                        const std::string& type) {
    // Cleared before the checks, so a call without locations just removes the old markers.
    Clear(locationPointList);
    if (!locations || !imgMap || !locationPoint) return;
    if (type != "locationPoint") return LogMgr::LogErrorFormat("The map has no marker \"{0}\"", type);
    // Script tables count from 1, so the last index is the length itself.
    for (int i = 1; i <= locations.Length(); ++i) {
        const auto place = locations.Get<std::optional<Vec3>>(i);
        const RectTransform* marker =
            place ? MarkPlace(locationPoint->Owner(), imgMap->Owner(), *place, locationPointList) : nullptr;
        // A tap on a location leaves the destination's marker alone, since the second argument is
        // false.
        if (marker) ListenTo(marker->GetComponent<Button>(), false);
    }
}

void AreaMapTargetHelper::ShowLandMark(const Table& landMarks) {
    Clear(landMarkList);
    // The table and the pattern are tested in the loop's condition; if one is missing, the call
    // only clears.
    for (int i = 1; landMarks && landMark && i <= landMarks.Length(); ++i) {
        const auto row = landMarks.Get<engine::script::Value>(i);
        const std::string position = row.Member("position").As<std::string>();
        // The text holds a point of the picture, not of the world: "120;-45" puts the marker at x
        // 120 and y -45 without any conversion. A row that lacks one of the two numbers is
        // skipped.
        const auto parts = engine::Split(position, ';');
        const auto x = engine::ParseNumber<float>(parts[0]);
        const auto y = parts.size() > 1 ? engine::ParseNumber<float>(parts[1]) : std::nullopt;
        if (!x || !y) continue;
        RectTransform* marker = InstantiateUI(landMark->Owner(), areaMap.Get(), {*x, *y});
        if (!marker) continue;
        // Listed before its label is looked for, so that a marker without a "Text" child is
        // cleared like the others.
        landMarkList.emplace_back(marker);
        const engine::SceneObject* label = marker->Owner()->Find("Text");
        auto* text = label ? label->GetComponent<engine::Text>() : nullptr;
        if (text)
            text->SetText(LanguageManager::Instance()->GetContentById(row.Member("name").As<std::string>()));
    }
}

// Adds to safeAreaList without clearing it, unlike the methods above, so ClearChildNode has to run
// before the areas are shown again.
void AreaMapTargetHelper::ShowSafeArea() {
    constexpr float border = 8;
    const std::vector<BoxArea>* areas = LevelManager::Instance()->GetFlaggedAreas();
    if (!areas || !areaMapCtrl || !safeArea) return;
    for (const BoxArea& area : *areas) {
        if (area.layer != MapGridLayer::SafeArea) continue;
        const Vec2 low = areaMapCtrl->GetAreaPosFromWorldPos(area.min),
                   high = areaMapCtrl->GetAreaPosFromWorldPos(area.max);
        // Both corners fall on the middle when the level's area has no size, because ShareOf then
        // gives 0. The other areas would fare no better, so the method ends here.
        if (low == Vec2(0) && high == Vec2(0)) {
            return LogMgr::LogError("安全区配置越界了，建议不要把安全区配在地图边缘。");
        }
        RectTransform* marker = InstantiateUI(safeArea->Owner(), areaMap.Get(), (low + high) / 2.0f);
        if (!marker) return;
        // Corners at (100, 50) and (160, 90) give a marker around (130, 70) that is 60 + 8 = 68
        // units wide and 40 + 8 = 48 high.
        marker->SetSizeDelta(high - low + border);
        safeAreaList.emplace_back(marker);
    }
}

void AreaMapTargetHelper::ClearChildNode() {
    ClearPoints();
    for (Markers* markers : {&locationPointList, &landMarkList, &safeAreaList}) Clear(*markers);
    // The team's markers are fixed objects from teamMemberPointList. They are only released and
    // hidden, so that TakeFreeMarker can hand them out again.
    teamMemberMap.clear();
    for (const Mark& marker : teamMemberPointList) {
        if (marker) marker->Owner()->SetActive(false);  // on another level's map no update follows
    }
    ClearCustomInstMarks();
}

// --- Marks of the script's own

void AreaMapTargetHelper::InitCustomMarks() {
    // Runs from Created, so a pattern that is added to customMarks afterwards isn't found by its
    // name.
    customMarkLookupTable.clear();
    for (const auto& [name, prefab] : customMarks) customMarkLookupTable.emplace(name, prefab);
}

void AreaMapTargetHelper::RefreshCustomMarks(const Table& t) {
    // All marks in use go back to the pool of their name before the new entries are read, so a
    // refresh reuses them instead of making new ones. Marks whose object has gone drop out here.
    for (auto& [name, marks] : customMarkInUse) {
        for (const Mark& mark : std::exchange(marks, {})) {
            if (!mark) continue;
            mark->Owner()->SetActive(false);
            customMarkInPool[name].push_back(mark);
        }
    }
    for (int i = 1; t && i <= t.Length(); ++i) {
        const auto entry = t.Get<Table>(i);
        const int x = entry.Get<int>("x"), y = entry.Get<int>("y");
        const auto name = entry.Get<std::string>("name"), format = entry.Get<std::string>("posFormat");
        LogMgr::LogFormat("x={0},y={1},name={2}", x, y, name);
        // An entry with another format is logged and skipped; those after it are still shown.
        if (format != "server") {
            LogMgr::ErrorParam(LogMgr::Map, "The mark {0} has an unknown posFormat \"{1}\"", name, format);
        } else if (areaMapCtrl) {
            // Two steps lead to the picture: from the server's units to a place in the world, and
            // from there to an area position.
            const Vec3 place = LevelManager::Instance()->InterpreterFrom(x, y, false);
            ShowCustomMark(name, areaMapCtrl->GetAreaPosFromWorldPos(place));
        }
    }
}

void AreaMapTargetHelper::ShowCustomMark(const std::string& name, const Vec2& pos) {
    std::deque<Mark>& waiting = customMarkInPool[name];
    Mark mark;
    // Takes the mark that has waited longest and discards those whose object has gone in the
    // meantime.
    while (!mark && !waiting.empty()) {
        mark = waiting.front();
        waiting.pop_front();
    }
    if (mark) {
        // A pooled mark is still hidden and at its old place. A new one gets both right from
        // InstantiateUI.
        mark->Owner()->SetActive(true);
        mark->SetAnchoredPosition(pos);
    } else {
        const auto pattern = customMarkLookupTable.find(name);
        if (pattern == customMarkLookupTable.end() || !pattern->second) {
            return LogMgr::ErrorParam(LogMgr::Map, "没有找到CustromMark {0}", name);
        }
        mark = InstantiateUI(pattern->second->Owner(), areaMap.Get(), pos);
    }
    // There is no mark if InstantiateUI failed, for example without an areaMap. Listing the others
    // is what lets the next refresh take them back.
    if (mark) customMarkInUse[name].push_back(mark);
}

void AreaMapTargetHelper::ClearCustomInstMarks() {
    // Marks in use and marks in the pool are in separate lists, and both kinds have to be
    // destroyed.
    for (auto& [name, marks] : customMarkInUse) Clear(marks);
    for (const auto& [name, waiting] : std::exchange(customMarkInPool, {})) {
        for (const Mark& mark : waiting) {
            if (mark) mark->Owner()->Destroy();
        }
    }
}

// --- Who moves

void AreaMapTargetHelper::Update() {
    if (!IsDue()) return;
    // There is a place only if the hero has moved since the last update, so the text isn't
    // rewritten while he stands still. The two updates below run either way.
    const std::optional<Vec3> place = UpdateMainRole();
    if (place && txtMainPosition) {
        const ServerUnit unit = LevelManager::Instance()->InterpreterTo(*place);
        txtMainPosition->SetText(PointText(Vec2(unit.coordX, unit.coordY)));
    }
    UpdateTeamMember();
    UpdatePointPosition();
}

// Each member keeps his marker as long as he is one. Those for whom there is none left stay without.
void AreaMapTargetHelper::UpdateTeamMember() {
    const MainRole* player = game::PlayerRole();
    if (!areaMapCtrl || !player) return;
    const auto& members = TeamManager::Instance()->GetTeamMemberInfoDic();
    // Those who have left go first, which frees their markers for newcomers in the same update.
    std::erase_if(teamMemberMap, [&](const auto& entry) { return !members.contains(entry.first); });
    for (const auto& [uid, info] : members) {
        // The hero has a flag of his own, and a member without dynamicInfo has no position to
        // show.
        if (!info.dynamicInfo || uid == player->UID) continue;
        // The entry is made even when no marker is free, so the search is repeated at each update
        // until one is.
        TeamMarker& member = teamMemberMap[uid];
        if (!member.marker) member.marker = TakeFreeMarker();
        if (member.marker) PlaceTeamMember(uid, *info.dynamicInfo, member);
    }
    // Hides what nobody holds: with four markers and two members who hold one, the other two are
    // switched off.
    for (const Mark& marker : teamMemberPointList) {
        const auto has = [&](const auto& entry) { return entry.second.marker == marker; };
        if (marker && std::none_of(teamMemberMap.begin(), teamMemberMap.end(), has))
            marker->Owner()->SetActive(false);
    }
}

// A marker is free if no entry of teamMemberMap holds it. The caller must store the result there
// at once, or the next call returns the same marker.
RectTransform* AreaMapTargetHelper::TakeFreeMarker() {
    for (const Mark& marker : teamMemberPointList) {
        const auto has = [&](const auto& entry) { return entry.second.marker == marker; };
        if (!marker || std::any_of(teamMemberMap.begin(), teamMemberMap.end(), has)) continue;
        if (areaMap) marker->Owner()->SetParent(areaMap.Get());
        if (auto* button = marker->GetComponent<Button>()) {
            // The marker may have served another member before. Without clearing, each change of
            // holder would add one more listener, and one tap would run them all.
            button->onClick.Clear();
            ListenTo(button, false);
        }
        return marker.Get();
    }
    return nullptr;
}

// Where he is seen, else where the server has reported him, if that is on this level's ground. Planes share theirs.
void AreaMapTargetHelper::PlaceTeamMember(uint32_t uid, const TeamMemberDynamicInfo& info,
                                          TeamMarker& member) {
    const EntityProxy* proxy = EntityManager::Instance()->FindProxy(uid);
    const int level = info.scene_template_id;
    // A level of 0 counts as this one, so only a level that is known to differ hides the member.
    const bool isHere = level == 0 || LevelManager::Instance()->CompareToLoadSceneId(level) !=
                                          LevelManager::SceneCompareResult::Different;
    // A proxy is enough by itself. Without one, the coordinates (0, 0) count as no report, and the
    // marker is hidden.
    const bool isKnown = proxy || (isHere && (info.x != 0 || info.y != 0));
    member.marker->Owner()->SetActive(isKnown);
    if (!isKnown) return;
    const Vec3 place = proxy ? proxy->GetTransform()->Position()
                             : LevelManager::Instance()->InterpreterFrom(info.x, info.y, true);
    const Vec2 pos = areaMapCtrl->GetAreaPosFromWorldPos(place);
    // Saves setting an unchanged position. lastPosition starts empty for a new holder, so a marker
    // that is handed on is placed at least once.
    if (pos == member.lastPosition) return;
    member.marker->SetAnchoredPosition(pos);
    member.lastPosition = pos;
}

void BindAreaMapTargetHelper(engine::script::Binder& binder) {
    using T = AreaMapTargetHelper;
    binder.Class<T>()
        .Methods<&T::ShowLocations, &T::ShowLandMark, &T::ShowSafeArea, &T::ClearChildNode,
                 &T::RefreshCustomMarks>()
        .TakesNil();
}
