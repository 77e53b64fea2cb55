#pragma once
// The markers of the area map's window: landmarks, safe areas, the team and whatever its script has a pattern for.

#include <deque>

#include "engine/base/ordered_map.h"
#include "hud/maps/map_markers.h"

namespace engine {
class Text;
}

class AreaMapTargetHelper : public MapMarkers {
    TARN_TYPE(AreaMapTargetHelper, MapMarkers, "AreaMapTargetHelper")
  public:
    static void Describe(engine::TypeBuilder<AreaMapTargetHelper>& type);
    AreaMapTargetHelper() : MapMarkers(0.02f) {}

    struct CustomMarkDefine {
        static void Describe(engine::TypeBuilder<CustomMarkDefine>& type);
        std::string name;
        engine::Ref<engine::Image> prefab;
    };

    engine::Ref<engine::Button> locationPoint;
    engine::Ref<engine::Image> landMark;  // its child "Text" gets the name
    engine::Ref<engine::Image> safeArea;
    std::vector<engine::Ref<engine::RectTransform>> teamMemberPointList;  // no patterns: one for each member
    std::vector<CustomMarkDefine> customMarks;
    engine::Ref<engine::Text> txtMainPosition;

    void ShowLocations(const engine::script::Table& locations, engine::Transform* imgMap,
                       const std::string& type);
    void ShowLandMark(const engine::script::Table& landMarks);  // rows of the table of landmarks
    void ShowSafeArea();
    void ClearChildNode();
    // Entries: {name = "camp", x = 250, y = 2500, posFormat = "server"}. Those before it go.
    void RefreshCustomMarks(const engine::script::Table& t);

    void Created() override { InitCustomMarks(); }
    void Update() override;

  private:
    using Mark = engine::Ref<engine::RectTransform>;
    struct TeamMarker {
        Mark marker;
        std::optional<Vec2> lastPosition;
    };

    void InitCustomMarks();
    void ClearCustomInstMarks();
    void ShowCustomMark(const std::string& name, const Vec2& pos);
    void UpdateTeamMember();
    void PlaceTeamMember(uint32_t uid, const struct TeamMemberDynamicInfo& info, TeamMarker& member);
    engine::RectTransform* TakeFreeMarker();

    Markers locationPointList, landMarkList, safeAreaList;
    std::unordered_map<uint32_t, TeamMarker> teamMemberMap;  // by role
    engine::HashMap<std::string, engine::Ref<engine::Image>> customMarkLookupTable;
    engine::HashMap<std::string, std::deque<Mark>> customMarkInPool;
    engine::HashMap<std::string, Markers> customMarkInUse;
};
