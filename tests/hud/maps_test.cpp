/*
 * Checks how places in the world become points on the area map and back, what faulty levels write
 * to the log, and where markers end up. The fixture supplies a small map table and a picture, and
 * puts a map controller and a parent for markers on the stage. Each test chooses a level by its
 * number, then compares points, log lines or the list of markers. The radar reads the same levels.
 */
#include "../ui/pointer_stage.h"
#include "data/table_fixture.h"
#include "engine/base/bytes.h"
#include "engine/gfx/picture.h"
#include "engine/ui/selectable.h"
#include "entity/manager/entity_manager.h"
#include "hud/maps/area_map_controller.h"
#include "hud/maps/area_map_target_helper.h"
#include "hud/maps/map_geometry.h"
#include "hud/maps/radar_map_controller.h"
#include "hud/maps/radar_map_manager.h"
#include "world/level_manager.h"

namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;

// Levels as the map table may have them, and a map of each.
class Maps : public PointerStage {
  protected:
    // Each row after the first has one thing wrong with it. Level 6 is used by the tests but has
    // no row, which is the case of a level without any configuration.
    Maps()
        : PointerStage({{"Assets/GameRoot/Config/StaticData/Tables/mapTable.csv",
                         "Id,minUVPos,maxUVPos,mapImage,ClinetMapType\n"
                         "1,-100|-50,300|175,Assets/Maps/Town.png,2\n"   // 400 by 225 metres
                         "2,5|5,5|5,Assets/Maps/Town.png,2\n"            // no area
                         "3,-100|-50,300|175,,2\n"                       // no picture
                         "4,-100|-50,300|175,Assets/Maps/Town.png,9\n"   // no layout
                         "5,5|-50,5|175,Assets/Maps/House.prefab,2\n"},  // no map at all
                        {"Assets/Maps/House.prefab.json", "{}"},
                        {"Assets/Maps/Town.png",
                         std::string(engine::AsText(engine::EncodePng({1, 1, {90, 160, 80, 255}})))}}) {
        SceneObject* managers = SceneObject::Create("more managers");
        managers->AddComponent<LevelManager>();
        managers->AddComponent<EntityManager>();
        SceneObject* object = SceneObject::Create("map", windows->CanvasRoot()->Owner());
        // Wider than the picture of 1280 units: the map itself reaches 780 to either side, the
        // picture 640.
        object->AddComponent<engine::RectTransform>()->SetSizeDelta({1560, 960});
        object->AddComponent<engine::RawImage>();
        map = object->AddComponent<AreaMapController>();
        markers = SceneObject::Create("markers", object);
        markers->AddComponent<engine::RectTransform>();
    }

    // What still loads at the end would count as lost.
    ~Maps() override { Step(5); }

    // A pattern lies beside the markers' parent, not in it, and is off, so it doesn't count among
    // the markers. It gets a button besides its image, so that it serves for either kind of mark.
    SceneObject* Pattern(const std::string& name) const {
        SceneObject* pattern = Box(map->Owner(), name, {0, 0}, {20, 20});
        pattern->AddComponent<engine::Button>();
        pattern->SetActive(false);
        return pattern;
    }
    // Where the markers lie, those that are on.
    std::string Shown() const {
        // The order is that of the children, so the text also shows in which order the markers
        // were made.
        std::string places;
        for (const SceneObject* marker : markers->Children()) {
            if (marker->IsActive())
                places += marker->name + PointText(engine::RectOf(marker)->AnchoredPosition());
        }
        return places;
    }

    AreaMapController* map;
    SceneObject* markers;
};

// The cases are two corners, the middle and the world's origin, each converted in both directions.
TEST_F(Maps, APlaceAndItsPointOnTheMapLeadToEachOther) {
    map->ConfigForAreaMap(1);
    // 400 metres fill 1280 units and 225 metres fill 720, which is 3.2 units a metre from the
    // middle at (100, 62.5). The origin therefore lies at (-100 * 3.2, -62.5 * 3.2) = (-320,
    // -200).
    const std::pair<Vec3, Vec2> cases[] = {{{-100, 0, -50}, {-640, -360}},
                                           {{300, 0, 175}, {640, 360}},
                                           {{100, 0, 62.5f}, {0, 0}},
                                           {{0, 0, 0}, {-320, -200}}};
    for (const auto& [place, point] : cases) {
        EXPECT_LT(engine::Length(map->GetAreaPosFromWorldPos(place) - point), 0.01f) << PointText(point);
        EXPECT_LT(engine::Distance(map->GetWorldPosFromAreaPos(point), place), 0.01f) << PointText(point);
    }
    // A point off the picture leads to the zero vector. The other direction isn't cut off: x = 500
    // gives (500 - 100) * 3.2 = 1280, beyond even the map's own edge at 780.
    EXPECT_EQ(map->GetWorldPosFromAreaPos({641, 0}), engine::zero3);
    EXPECT_GT(map->GetAreaPosFromWorldPos({500, 0, 0}).x, 780) << "beyond the picture";
    // The edge itself still belongs to the area, half a unit further doesn't.
    EXPECT_TRUE(map->IsValidArea({-640, 360}) && !map->IsValidArea({640.5f, 0}));
    // Somebody who looks east has his arrow turned by a quarter, clockwise.
    const Vec3 arrow = ArrowRotation(engine::FromEuler({0, 90, 0})) * engine::up3;
    EXPECT_LT(engine::Distance(arrow, engine::right3), 0.001f);
}

TEST_F(Maps, AFaultyLevelLeavesAMapThatSaysWhatIsWrong) {
    const struct {
        int level;
        const char* said;
    } cases[] = {{2, "area map ==> realMin == realMax"},
                 {3, "map image is config is error + 3"},
                 {4, "map 4 has no picture"},
                 {5, "House.prefab"},
                 {6, "map config is error + 6"}};
    // Frames, a tap and conversions give the controller several occasions to complain, and the
    // message must still come exactly once.
    for (const auto& [level, said] : cases) {
        LogLines log;
        map->ConfigForAreaMap(level);
        Step(5);
        // With a texture set by hand the points of level 2 are converted while a picture is there
        // and only the area is missing.
        if (level == 2) map->GetComponent<engine::RawImage>()->SetTexture(engine::Texture::White());
        Tap({0, 0});
        // An area without width would lead to a division by zero, so the middle and a corner are
        // tried, and neither direction may give an infinite value or NaN.
        for (const Vec2& point : {Vec2(0), Vec2(640, -360)}) {
            const Vec3 place = map->GetWorldPosFromAreaPos(point);
            EXPECT_TRUE(engine::IsFinite(place) && engine::IsFinite({map->GetAreaPosFromWorldPos(place), 0}));
        }
        const auto tells = [said = said](const std::string& line) { return line.find(said) != line.npos; };
        EXPECT_EQ(std::count_if(log.lines.begin(), log.lines.end(), tells), 1) << level << ": " << said;
    }
}

// Level 3 has an area but no picture, so it still has a scale although its map is missing. Levels
// 2 and 6 have no scale at all.
TEST_F(Maps, ARadarWithoutAMapOfTheLevelSaysSoOnce) {
    SceneObject::Create("radar manager")->AddComponent<RadarMapManager>();
    auto* radar = map->Owner()->AddComponent<RadarMapController>();
    const struct {
        int level;
        bool hasArea;
        const char* said;
    } cases[] = {{1, true, "never"},
                 {2, false, "no map of level 2"},
                 {3, true, "no map of level 3"},
                 {6, false, "map config is null in mapTable , id : 6"}};
    for (const auto& [level, hasArea, said] : cases) {
        LogLines log;
        radar->ConfigForRadarMap(level);
        EXPECT_EQ(radar->PixelsPreRealMeter() > 0, hasArea) << level;
        const auto tells = [said = said](const std::string& line) { return line.find(said) != line.npos; };
        // The comparison counts as a number: no such line for level 1, exactly one for the others.
        EXPECT_EQ(std::count_if(log.lines.begin(), log.lines.end(), tells), level != 1) << said;
    }
}

TEST_F(Maps, MarkersStandWhereTheScriptsWantThemAndSkipWhatNobodyKnows) {
    auto* helper = markers->AddComponent<AreaMapTargetHelper>();
    helper->areaMapCtrl = map;
    helper->areaMap = markers;
    helper->redPoint = Pattern("red")->GetComponent<engine::Button>();
    helper->landMark = Pattern("inn")->GetComponent<engine::Image>();
    helper->customMarks = {{"camp", Pattern("camp")->GetComponent<engine::Image>()}};
    // Called once the map, the parent and the patterns are set.
    helper->Created();
    map->ConfigForAreaMap(1);
    GiveScripts("helper", helper);
    // A position is a place in the world whose height is ignored: (300, 5, 175) is the upper right
    // corner, (640, 360). A landmark's text is already a point on the map. Unknown kinds, entries
    // that aren't tables, texts without two numbers and nil lists are passed over without an
    // error.
    Run(R"(helper:ShowPositions({{pointType = "redPoint", position = Vector3(300, 5, 175)}, {pointType = "purple"}, 7, {}},
               helper.transform, "")
           helper:ShowLandMark {{name = "inn", position = "12.5;-30"}, {name = "x", position = "12.5"}, {name = "y", position = "a;b"}}
           helper:ShowDeparturePoint(nil)
           helper:ShowLocations(nil, nil, "nothing"))");
    EXPECT_EQ(Shown(), "red(640.0, 360.0)inn(12.5, -30.0)");

    // Three camps can be placed. The fort has no pattern and the last camp no format, so neither
    // adds a marker.
    const std::string camp = "{name = 'camp', x = 0, y = 0, posFormat = 'server'}";
    Run("helper:RefreshCustomMarks {" + camp + "," + camp + "," + camp +
        ", {name = 'fort', posFormat = 'server'}, {name = 'camp'}}");
    // The red point, the inn and three camps make 5 children. With one camp left to show, the
    // other two stay as children for later use.
    Run("helper:RefreshCustomMarks {" + camp + "}");
    Step();
    EXPECT_EQ(markers->Children().size(), 5U) << "two of the camps wait to be used again";
    // Clearing removes the waiting ones too, not just those that are shown.
    Run("helper:ClearChildNode()");
    Step();
    EXPECT_EQ(markers->Children().size(), 0U);
}

}  // namespace
