#pragma once
// The markers of the map window of the main screen, and its small map, which scrolls so that the hero stays in the middle.

#include "hud/maps/map_markers.h"

namespace engine {
class RawImage;
}

class MiniMapWindowHelper : public MapMarkers {
    TARN_TYPE(MiniMapWindowHelper, MapMarkers, "MiniMapWindowHelper")
  public:
    static void Describe(engine::TypeBuilder<MiniMapWindowHelper>& type);
    MiniMapWindowHelper() : MapMarkers(1) {}
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    engine::Ref<engine::Button> BossBtn, InfernalMobsBtn;  // of bosses and elite monsters
    engine::Ref<engine::SceneObject> miniMap;              // the small map's picture, inside of its panel
    engine::Ref<engine::SceneObject> miniMapRoleFlag;      // the hero's arrow there
    int mapType = 1;                                       // 1: the small map shows

    void ShowPositions(const engine::script::Table& positions, engine::Transform* imgMap,
                       const std::string& type);
    void ShowDeparturePoint(const Places& positions);
    // Markers that aren't active can't be tapped.
    void ShowBossPosition(const Places& positions, bool isActive);
    void ShowInfernalMobsBtnPosition(const Places& positions, bool isActive);
    Objects GetBtnList(int index) const;  // 1: of the bosses, else of the elite monsters
    void ClearChildNode() { ClearPoints(); }

    void Started() override;
    void Update() override;

  private:
    void ShowButtons(const Places& positions, bool isActive, const engine::Ref<engine::Button>& pattern,
                     Markers& markers);
    void UpdateMiniMap();

    engine::Ref<engine::RawImage> miniMapRawImage;
    Markers BossBtnList, InfernalMobsBtnList;
    bool isPanelAway_ = false;  // as long as the hero isn't there
};

// A point of the level with what shows it on the radar.
struct MapStaticElement {
    static void Describe(engine::TypeBuilder<MapStaticElement>& type);
    engine::Vec3 pos{0};
    engine::Ref<class RadarMapStaticElementController> ElementCtrl;
};
