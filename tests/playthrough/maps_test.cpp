/*
 * Plays the real game and checks that the radar and the map window agree with the world. Marks on
 * the radar are found by the uid in their names and measured against the places of the bodies. On
 * the map, points are tapped through the input system, and the hero must then set out for them or
 * arrive. Such taps need the window open and its picture loaded, which OpenMap waits for. Team
 * members are made up by script, and their markers are read from the window's objects.
 */
#include <random>
#include <set>

#include "engine/base/text.h"
#include "engine/gfx/material.h"
#include "engine/navigation/navigation.h"
#include "engine/platform/input.h"
#include "engine/ui/image.h"
#include "engine/ui/screen_points.h"
#include "entity/manager/entity_manager.h"
#include "hud/maps/area_map_button_list_control.h"
#include "hud/maps/area_map_controller.h"
#include "hud/maps/radar_map_controller.h"
#include "hud/maps/radar_map_manager.h"
#include "in_level.h"
#include "ui/ui_manager.h"
#include "world/level_manager.h"

namespace {

using engine::Vec2;
using engine::Vec3;

class MapsInTown : public InLevel {
  protected:
    explicit MapsInTown(int level = 1001) : InLevel(level) {}

    static RadarMapController& Radar() { return *RadarMapManager::Instance()->RadarMapCtrl(); }
    static Vec3 PlaceOf(uint32_t uid) {
        return EntityManager::Instance()->FindProxy(uid)->GetTransform()->Position();
    }
    static Vec3 Hero() { return PlaceOf(WholeGame::Ask<uint32_t>("require 'Network/Session'.self.uid")); }

    static AreaMapController& OpenMap() {
        WholeGame::Run("UIManager.Instance:Show 'MapWindow'");
        Play(0.5);
        auto& map =
            *engine::World::Get().FindObject("MapWindow")->GetComponentInChildren<AreaMapController>();
        PlayUntil([&] { return map.GetComponent<engine::RawImage>()->MainTexture() != nullptr; });
        return map;
    }
    static void CloseMap() { WholeGame::Run("UIManager.Instance:CloseCurrent 'MapWindow'"); }
    // Draws points up to 600 to either side of the middle and up to 340 above or below it, until
    // one maps to a place with navmesh within 0.2. It returns the point to tap and the place where
    // he should arrive. A level without such ground would keep it here forever.
    static std::pair<Vec2, Vec3> RandomPlace(const AreaMapController& map, std::mt19937& dice) {
        while (true) {
            const auto random = [&](float reach) {
                return std::uniform_real_distribution(-reach, reach)(dice);
            };
            const Vec2 point{random(600), random(340)};
            const Vec3 place =
                LevelManager::Instance()->RaycastToNavmesh(map.GetWorldPosFromAreaPos(point), true);
            if (engine::Navigation::NearestPoint(place, 0.2f)) return {point, place};
        }
    }
    // As a finger does it: on the picture, wherever the window has it.
    static void TapOn(const engine::Component& part, const Vec2& point) {
        const Vec2 screen = engine::WorldToScreenPoint(part.GetTransform()->PointToWorld(Vec3(point, 0)),
                                                       UIManager::Instance()->UICamera());
        using Kind = engine::InputEvent::Kind;
        // The pointer is moved there first, and time passes after each step, so that the game sees
        // press and release apart.
        for (const Kind kind : {Kind::MouseMoved, Kind::MouseDown, Kind::MouseUp}) {
            engine::Input::Get().Inject({.kind = kind, .position = screen});
            Play(0.03);
        }
    }

    // By the unique ids that the marks are called by: where those that are seen lie.
    static std::map<uint32_t, Vec2> Marks() {
        std::map<uint32_t, Vec2> marks;
        for (const engine::SceneObject* mark : Radar().elementsRoot->Owner()->Children()) {
            const std::string_view name(mark->name);
            // The uid stands behind the first underscore. Without one, find gives npos, and npos +
            // 1 wraps to 0, so the whole name is parsed. A name that yields no number is passed
            // over below.
            const auto uid = engine::ParseNumber<uint32_t>(name.substr(name.find('_') + 1));
            const auto* rect = engine::RectOf(mark);
            // A mark with another z counts as hidden, even while its object is active.
            if (uid && mark->IsActive() && rect->AnchoredPosition3D().z == 0)
                marks[*uid] = rect->AnchoredPosition();
        }
        return marks;
    }
};

TEST_F(MapsInTown, TheRadarShowsTheWorldAroundTheHero) {
    PlayUntil([] { return Marks().size() > 4; });
    const engine::Vec4 shown =
        Radar().GetComponent<engine::RawImage>()->GetMaterial()->GetVector("_UVScaleOffset");
    // The level's area lies in the middle of its picture, 1280 of 1560 and 720 of 960 pixels large.
    const Vec2 low{-95, -49.5f}, size{176, 99},
        share = Vec2(shown.z, shown.w) + Vec2(shown.x, shown.y) / 2.0f;
    // Takes the middle of the piece shown from a share of the picture to metres. A share of 0.5 in
    // both directions gives low + size / 2, that is (-7, 0); 0.5 + 640 / 1560 across lies on the
    // area's right edge, at x = 81.
    const Vec2 middle = low + ((share - 0.5f) * Vec2(1560, 960) / Vec2(1280, 720) + 0.5f) * size;
    EXPECT_LT(engine::Distance(Vec3(middle.x, 0, middle.y), Vec3(Hero().x, 0, Hero().z)), 0.1f);
    EXPECT_NEAR(shown.x / (1280.0f / 1560) * size.x, 50, 0.01f) << "metres from edge to edge";

    const Vec2 root = Radar().elementsRootRect->Size();
    for (const auto& [uid, point] : Marks()) {
        const Vec3 way = PlaceOf(uid) - Hero();
        EXPECT_NEAR(point.x / root.x * 50, way.x, 0.6f) << uid;  // he may have walked on since
        // The picture is less high than wide, so from bottom to top there are 50 * 960 / 1560,
        // about 30.8 metres.
        EXPECT_NEAR(point.y / root.y * 50 * (960.0f / 1560), way.z, 0.6f) << uid;
    }
}

TEST_F(MapsInTown, MarksGoWithThoseWhomTheyStandFor) {
    PlayUntil([] { return Marks().size() > 4; });
    Play(1);  // until all are there
    RadarMapManager& radar = *RadarMapManager::Instance();
    const uint32_t uid = Marks().begin()->first;
    const size_t before = Radar().elementsRoot->Owner()->Children().size();
    // Each round asks for three marks under one uid and hides it while the first two may still
    // load. The one asked for last must be there in the end.
    for (int i = 0; i < 20; ++i) {
        radar.HideRadarMapElement(uid);
        EXPECT_FALSE(Marks().contains(uid));
        radar.CreateRadarMapElement(uid, i % 2 ? "RadarMapEnemyElement" : "RadarMapBossElement");
        radar.CreateRadarMapElement(uid, "RadarMapFriendElement");
        radar.HideRadarMapElement(uid);  // also while it loads
        radar.CreateRadarMapElement(uid, "RadarMapBossElement");
        Play(0.1);
        EXPECT_TRUE(Marks().contains(uid));
    }
    // The loop has asked for sixty marks, so without using old objects again there would be far
    // more than five new ones. Hidden objects are counted here, too.
    EXPECT_LE(Radar().elementsRoot->Owner()->Children().size(), before + 5) << "they are used again";

    WholeGame::Run(
        "local World, self = require 'Game/World', require 'Network/Session'.self "
        "for uid in pairs(World.known) do if uid ~= self.uid then World.Remove(uid) end end");
    Play(1);
    // The hero himself is still known, so this also holds him to having no mark of his own.
    EXPECT_EQ(Marks().size(), 0U);
    radar.ClearRadarMapElements();
    Play(1);
    EXPECT_EQ(Radar().elementsRoot->Owner()->Children().size(), 0U);
}

TEST_F(MapsInTown, ATapOnTheMapBringsTheHeroThere) {
    std::mt19937 dice(7);
    for (int i = 0; i < 10; ++i) {
        const AreaMapController& map = OpenMap();
        const auto [point, place] = RandomPlace(map, dice);
        TapOn(map, point);
        CloseMap();
        PlayUntil([&, goal = place] { return engine::HorizontalDistance(Hero(), goal) < 0.5f; });
    }
}

class MapsInForest : public MapsInTown {
  protected:
    MapsInForest() : MapsInTown(1002) {}
};

// The taps go to the corners and to the middle of the upper and lower edges. After each he has
// half a second to set out and must cover more than a metre in the next half, so what is checked
// is that he walks, not where he arrives.
TEST_F(MapsInForest, ATapAmongTheFarTreesLeadsAsNearAsOneGets) {
    const AreaMapController& map = OpenMap();
    for (const float x : {-620.0f, 0.0f, 620.0f}) {
        for (const float y : {-340.0f, 340.0f}) {
            TapOn(map, {x, y});
            Play(0.5);
            const Vec3 from = Hero();
            Play(0.5);
            EXPECT_GT(engine::HorizontalDistance(Hero(), from), 1) << x << ", " << y;
        }
    }
}

// Through the gate, into a plane of the forest, and out of it by the plane's own map.
TEST_F(MapsInTown, ATapOnTheMapBringsTheHeroIntoAnotherLevel) {
    struct Goal {
        float x, z;
        int level;
        bool isElsewhere;
    };
    // The order matters: the second goal is tapped on the map of the plane into which the first
    // has taken him.
    for (const auto& [x, z, level, isElsewhere] : {Goal{16, 9, 1004, true}, Goal{-40, 5, 1002, false}}) {
        const AreaMapController& map = OpenMap();
        const engine::SceneObject* forest =
            engine::World::Get().FindObject("MapWindow")->Find("panel/levels/level2");
        // The map opens on the level he is in, so another one has to be chosen before the point is
        // tapped.
        if (isElsewhere) TapOn(*forest->GetComponent<AreaMapButton>(), {-80, 0});
        TapOn(map, map.GetAreaPosFromWorldPos({x, 0, z}));
        PlayUntil([&, goal = Vec3(x, 0, z)] { return engine::HorizontalDistance(Hero(), goal) < 1.5f; });
        // The distance alone doesn't tell one level from another, so the server is asked which one
        // he is in.
        EXPECT_EQ(WholeGame::Ask<int>("server.hero.place.level"), level);
    }
}

TEST_F(MapsInTown, AFlagStandsWhereTheHeroIsOnHisWayTo) {
    const auto hasFlag = [] {
        const auto* marks = engine::World::Get().FindObject("MapWindow")->Find("panel/view/map/marks");
        return std::ranges::any_of(marks->Children(), [](const engine::SceneObject* mark) {
            return mark->name.starts_with("flag") && mark->IsActive();
        });
    };
    std::mt19937 dice(7);
    const AreaMapController& map = OpenMap();
    EXPECT_FALSE(hasFlag());
    TapOn(map, RandomPlace(map, dice).first);
    EXPECT_TRUE(hasFlag());
    WholeGame::Run("require 'Game/Quests'.onChanged()");
    Play(0.1);
    EXPECT_TRUE(hasFlag()) << "the window has set all marks anew";
    CloseMap();
    OpenMap();
    EXPECT_TRUE(hasFlag());
    CloseMap();
    Play(60);
    OpenMap();
    EXPECT_FALSE(hasFlag()) << "he has arrived meanwhile";
}

// The map has markers for three. Those whom nobody sees are shown where the server has reported them.
TEST_F(MapsInTown, EachMemberOfTheTeamKeepsAMarkerOfHisOwn) {
    // Each x is ten times the uid, 2010 to 2050, so no two of the five share a place on the map.
    WholeGame::Run(R"(
        UIManager.Instance:Show "MapWindow"
        local team = TeamManager.Instance
        function Join(uid)
            team:OnTeamAddMember(uid)
            team:OnTeamMemberRawDynamicInfo(uid, 1, 1, 1001, uid * 10, 2500, true, 0)
        end
        function Leave(uid) team:OnTeamRemoveMember(uid) end
        for uid = 201, 205 do Join(uid) end
        team:OnTeamAddMember(206) -- of whom nothing is known)");
    // Collects places, not markers: two markers at the same x count once, so the count also proves
    // that they stand apart.
    const auto shown = [] {
        Play(0.1);
        std::set<int> places;
        const auto* marks = engine::World::Get().FindObject("MapWindow")->Find("panel/view/map/marks");
        for (const engine::SceneObject* mark : marks->Children()) {
            if (mark->name.starts_with("member") && mark->IsActive())
                places.insert(static_cast<int>(engine::RectOf(mark)->AnchoredPosition().x));
        }
        return places;
    };
    const std::set<int> first = shown();
    ASSERT_EQ(first.size(), 3U);
    for (int uid = 201; uid < 205; ++uid) {
        WholeGame::Run("Leave(" + std::to_string(uid) + ")");
        // When 201 and then 202 have gone, all three markers are still in use; after 203 there are
        // 2, after 204 just 1. So a marker that gets free must go to a member who had none.
        EXPECT_EQ(shown().size(), std::min<size_t>(205 - static_cast<size_t>(uid), 3)) << uid;
    }
    // 206 is still in the team, yet without a reported place he gets no marker.
    WholeGame::Run("Leave(205)");
    EXPECT_EQ(shown().size(), 0U);

    WholeGame::Run("Join(201)");
    EXPECT_EQ(shown().size(), 1U);
    const auto choose = [](const std::string& level) {
        WholeGame::Run("SceneObject.FindByName 'MapWindow':Find('panel/levels/" + level +
                       "'):GetComponent(Button):Click()");
    };
    choose("level2");
    EXPECT_EQ(shown().size(), 0U) << "he is in the town, not in the forest";
    choose("level1");
    EXPECT_EQ(shown().size(), 1U);
    WholeGame::Run("TeamManager.Instance:OnTeamMemberRawDynamicInfo(201, 1, 1, 1002, 2600, 2500, true, 0)");
    EXPECT_EQ(shown().size(), 0U) << "he has gone to the forest";
}

}  // namespace
