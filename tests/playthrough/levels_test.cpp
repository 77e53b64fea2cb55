/*
 * Tests the way between levels, planes and the log-in, and what entities, areas and paths do on
 * arrival. Some tests run a script from the client's start and compare its `answer`; InForest and
 * InTown play with the server inside the client; LevelsInside and the test of a lost connection
 * use a SampleServer. Most change something through Lua, run frames until the client has caught
 * up, and compare the scene, the log or the server's tables. Areas, bodies and the camera keep
 * state from one step to the next, so the order of entering and leaving matters.
 */
#include <filesystem>
#include <gtest/gtest.h>
#include <random>

#include "../data/table_fixture.h"
#include "../sample_content.h"
#include "camera/camera_manager.h"
#include "camera/input/input_manager.h"
#include "camera/player_camera_control.h"
#include "engine/animation/animator.h"
#include "engine/gfx/render_settings.h"
#include "engine/physics/collider.h"
#include "engine/ui/slider.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/events/map_block_event_area.h"
#include "world/events/trigger_volumes.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/loading.h"
#include "world/streaming/map_loader.h"

namespace {

// What a script answers that plays from the client's start on. Until then it has `answer` nil.
std::string Play(std::string_view script) {
    // At most 9000 frames of 1/30 second, which is 300 seconds of the game's time. A script that
    // doesn't get there yields "nothing", and the comparison in the test fails with that word. In
    // the fixtures made from InLevel the name Play means their own function instead.
    const WholeGame game;
    WholeGame::Run(script);
    for (int i = 0; i < 9000 && !WholeGame::Ask<bool>("answer ~= nil"); ++i) engine::RunFrame(1.0 / 30);
    return WholeGame::Ask<std::string>("answer or 'nothing'");
}

TEST(Levels, ALevelThatIsntThereLeadsBackToTheLogIn) {
    // Made before the game starts, so that it has the lines of the whole run.
    const LogLines log;
    // The state is entered first and the level named in a second call, here one with the unknown
    // id 999. The answer joins the id of the level, 102, with whether the log-in window is open,
    // hence "102true".
    EXPECT_EQ(Play(R"(
        StartRoutine(function()
            local windows, states, levels = UIManager.Instance, GameStateManager.Instance, LevelManager.Instance
            while not windows:IsOpen "LoginWindowV2" or states.IsLoading do WaitFrames(1) end
            states:SwitchTo "GamePlay"
            states:SwitchTo("GamePlay", {999, 1, 1, 0})
            while states.IsGamePlayState or states.IsLoading do WaitFrames(1) end
            answer = levels.CurrentLevelId .. tostring(windows:IsOpen "LoginWindowV2")
        end))"),
              "102true");
    EXPECT_TRUE(std::ranges::any_of(
        log.lines, [](const std::string& line) { return line.find("Level not found:999") != line.npos; }));
}

// The rest of the data waits for the log-in scene, and the level for the data.
TEST(Levels, TheLogInSceneMayBeLeftBeforeItShows) {
    // Waits only until a load has begun, not until the log-in window is open, and asks for level
    // 1001 in the midst of it.
    EXPECT_EQ(Play(R"(
        StartRoutine(function()
            local states, levels = GameStateManager.Instance, LevelManager.Instance
            while levels.Stage == LevelManager.LoadStage.NONE do WaitFrames(1) end
            states:SwitchTo "GamePlay"
            states:SwitchTo("GamePlay", {1001, 2500, 2500, 0})
            while states.IsLoading do WaitFrames(1) end
            answer = levels.CurrentLevelId
        end))"),
              "1001");
}

// Under a known id nothing of another class appears, and all go when they are told to.
TEST(Levels, NothingStaysThatTheServerTakesAway) {
    // A doodad has the uid first, and then a drop is told of under the same one: the first must
    // stay. The pattern takes the leading letters of the proxy's text, which are its class. Uid 7
    // lies far from the other two ids and must go just as they do.
    EXPECT_EQ(Play(R"(
        StartRoutine(function()
            while not UIManager.Instance:IsOpen "LoginWindowV2" do WaitFrames(1) end
            local entities, uid, drop = EntityManager.Instance, 0x30000001, 0x50000001
            entities:HandleDoodadRawAppear(uid, 4001, 1, 1, 0, 1)
            entities:HandleRawDropItemAppear(0, 1, 1, uid, 1, 1100001, 0, 0)
            entities:HandleDoodadRawAppear(7, 4001, 1, 1, 0, 1)
            entities:HandleRawDropItemAppear(0, 1, 1, drop, 1, 1100001, 0, 0)
            local kind = tostring(entities:FindProxy(uid)):match "%a+"
            for _, each in ipairs {uid, 7, drop} do entities:HandleEntityDisappear(each, 0) end
            answer = kind
            for _, each in ipairs {uid, 7, drop} do answer = answer .. " " .. tostring(entities:FindProxy(each)) end
        end))"),
              "DoodadProxy nil nil nil");
}

// A newer server knows more than this client, and some messages come late.
TEST(Levels, WhatTheClientDoesntKnowHarmsNothingThatItKnows) {
    // Hear encodes a message and hands it straight to its handler, with no connection in between.
    // The numbers are at the ends of the 32-bit range, and maxHp is 0. In the answer quest 999 is
    // dropped, step -5 has become 0, channel 77 shows as 1, and the long text is cut to 597 bytes,
    // which is 199 characters of three bytes. The player is still uid 1, and the stranger 2 has a
    // body.
    EXPECT_EQ(Play(R"(
        local pb, ids, Network = require "pb", require "Game/Messages", require "Network/Network"
        local Session, Quests, Chat = require "Network/Session", require "Game/Quests", require "Game/Chat"
        local function Hear(name, message)
            Network.handlers[ids[name]] {ReadRawBuffer = function() return pb.encode("Game." .. name, message) end}
        end
        local function Player(uid)
            return {uid = uid, name = "Ann", role = 1, sex = -2 ^ 31, place = {level = 1001, x = 2500, y = -2 ^ 31}, hp = 1, maxHp = 0,
                speed = 2 ^ 31 - 1, equips = {2 ^ 31 - 1}}
        end
        StartRoutine(function()
            while not UIManager.Instance:IsOpen "LoginWindowV2" do WaitFrames(1) end
            local states = GameStateManager.Instance
            states:SwitchTo "GamePlay"
            states:SwitchTo("GamePlay", {1001, 2500, 2475, 0})
            while not states.IsGamePlaying or states.IsLoading do WaitFrames(1) end
            Hear("Quests", {active = {{id = 999}, {id = 1, step = -5}}, done = {999}})
            Hear("Said", {channel = 77, text = "hello"})
            Hear("Said", {channel = 1, text = ("好"):rep(9999)})
            Session.self = Player(1)
            Hear("Entered", {others = {}})
            Hear("Appeared", {player = Player(2)})
            Hear("Changed", {player = Player(3)})
            WaitFrames(9)
            answer = table.concat({tostring(Quests.active[999]), Quests.active[1].step, tostring(Quests.done[999]),
                Chat.lines[1].channel, #Chat.lines[2].text, Session.self.uid, tostring(EntityManager.Instance:FindProxy(2) ~= nil)}, " ")
        end))"),
              "nil 0 nil 1 597 1 true");
}

// He may have another body than before.
bool IsFollowed() {
    // Compares with the transform of the present proxy, so a camera that still holds on to an
    // earlier body doesn't count. False also while camera, player or body isn't there yet.
    const PlayerCameraControl* camera = CameraManager::Instance()->PlayerCamera();
    const MainRole* player = game::PlayerRole();
    return camera && player && player->Proxy() && camera->TargetedPlayer() == player->Proxy()->GetTransform();
}

TEST(Levels, ALostConnectionComesBackToWhereTheHeroStood) {
    // The server is declared before the game, so it is destroyed after it.
    SampleServer server;
    const WholeGame game(server);
    const auto await = [](const char* condition) {
        return WholeGame::FramesUntil([=] { return WholeGame::Ask<bool>(condition); });
    };
    // `x` is where the step should lead. It is worked out before the step, to compare with the
    // place after the connection has come back.
    game.Run(R"(Session, notices = require "Network/Session", {}
                StartRoutine(function()
                    Session.Play(1001)
                    Session.Notify = function(text) notices[#notices + 1] = text end
                    x = Session.self.place.x + 40
                    Session.Walk(40, 20)
                    repeat
                        Session.FindOnline(function() hasServerHeard = true end) -- its answer comes after the step
                        Wait(1)
                    until hasServerHeard
                end))");
    EXPECT_TRUE(await("hasServerHeard == true"));
    server.Restart();
    // The client has noticed the loss when its own entry is gone and a notice has come. Without
    // this wait the next ones could be met by the old session.
    EXPECT_TRUE(await("not Session.self and #notices > 0"));
    EXPECT_TRUE(WholeGame::Ask<bool>("GameStateManager.Instance.IsGamePlaying")) << "he waits where he is";
    EXPECT_TRUE(await("Session.self ~= nil and EntityManager.Instance.MainRole ~= nil"));
    EXPECT_TRUE(WholeGame::FramesUntil(IsFollowed));
    // The place is compared before the session ends, since `Session.self` belongs to the session.
    game.Run("back = Session.self.place.x == x Session.End()");
    EXPECT_TRUE(WholeGame::Ask<bool>("back"));
    EXPECT_TRUE(await("GameStateManager.Instance.IsLogin and not Session.farewell"));
}

class InForest : public InLevel {};

// Entering the plane 1003 from 1002 must not build a new player, so the same MainRole is expected
// before and after, with the camera on its body.
TEST_F(InForest, ThePlayerKeepsHisBodyAndTheCameraInAPlane) {
    const MainRole* before = game::PlayerRole();
    WholeGame::Run(
        "king = server.world.maps[1003] server.world.Enter(server.hero, 1003, king.PlaneOfCenterX, "
        "king.PlaneOfCenterY)");
    PlayUntil("require 'Network/Session'.self.place.level == 1003");
    Play(1);
    EXPECT_EQ(game::PlayerRole(), before);
    EXPECT_TRUE(IsFollowed());
    LevelManager::Instance()->RefreshTeleportData();
    EXPECT_TRUE(LevelManager::Instance()->ListAllDeparturePoints()) << "the map's ways out";
    // Also while the picture still shows that he has crossed the edge.
    WholeGame::Run("GameStateManager.Instance:SwitchTo('GamePlay', {1002, 3000, 3000, 0})");
    // 3000 / 25 - 100 = 20. No frame runs after the call, so the position must be set at once.
    EXPECT_NEAR(before->Proxy()->GetTransform()->Position().x, 20, 0.1f);
}

// His new body has never been in the hollow.
TEST_F(InForest, TheMistStaysInTheHollowWhenSomebodyDiesThereAndLosesTheConnection) {
    // The fog before the hollow, to which it has to return exactly.
    const float clear = engine::RenderSettings::Get().fogStart;
    WholeGame::Run("server.world.Enter(server.hero, 1002, 1200, 2550)");
    // 6 is the fog of the hollow. The wait shows that the area has taken hold before he dies in
    // it.
    PlayUntil([&] { return engine::RenderSettings::Get().fogStart == 6; });
    // Bites until the hp is gone, all within one chunk, so no frame passes between the bites.
    WholeGame::Run(R"lua(
        local here = server.hero.place
        local wolf = server.Settle(3001, 1002, here.x, here.y, 0)
        server.hero.hp = 1
        while server.hero.hp > 0 do server.fights.Cast(wolf, 10001, server.hero) end)lua");
    PlayUntil([] { return game::PlayerRole()->IsDead(); });
    WholeGame::Run("TarnGame.NetworkManager.Instance:Disconnect()");
    // First the loss and then the return: `self` is still there right after the disconnection, and
    // the second wait alone would end at once.
    PlayUntil("not require 'Network/Session'.self");
    PlayUntil("require 'Network/Session'.self");
    PlayUntil([&] { return engine::RenderSettings::Get().fogStart == clear; });
}

// The run begins at x 16, z 0 and its goal lies in the plane 1004. A change of level on the way
// must not stop it, so he has to reach z 9.5 and not merely the plane.
TEST_F(InForest, WhoeverRunsIntoAPlaneRunsOnAndATapBeyondItsEdgeLeadsOut) {
    WholeGame::Run("server.world.Enter(server.hero, 1002, 2900, 2500)");
    PlayUntil("require 'Network/Session'.self.place.x == 2900");
    Play(0.5);
    WholeGame::Run("InputManager.Instance:MoveTo(Vector3(16, 0, 9.5))");
    Play(3);
    EXPECT_EQ(LevelManager::Instance()->CurrentLevelId(), 1004);
    EXPECT_NEAR(game::PlayerRole()->Proxy()->GetTransform()->Position().z, 9.5f, 0.3f);
    WholeGame::Run("InputManager.Instance:MoveTo(Vector3(16, 0, 1))");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1002");
    // Two more seconds show that he stays outside and isn't taken back into the plane.
    Play(2);
    EXPECT_EQ(LevelManager::Instance()->CurrentLevelId(), 1002);
}

// Over a slow line the server has gone on with his run when the client hears that he has crossed the edge, and has stopped.
TEST_F(InForest, WhoeverStandsAtThePlanesEdgeStandsThereForTheServer) {
    WholeGame::Run("server.world.Enter(server.hero, 1002, 2900, 2600)");
    PlayUntil("require 'Network/Session'.self.place.y == 2600");
    Play(0.5);
    // The way is written into the server's table, so the server moves him without a request from
    // the client. It leads from z 4 to z 12.
    WholeGame::Run(
        "server.hero.way = {fromX = 2900, fromY = 2600, toX = 2900, toY = 2800, speed = 31, seconds = 16, "
        "start = require 'clock'.Now()}");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1004");
    Play(3);
    const auto seen = game::PlayerRole()->Proxy()->GetTransform()->Position().z;
    // The server's y as a scene z: y / 25 - 100 is the same as (y - 2500) / 25. Client and server
    // may differ by 0.3.
    EXPECT_NEAR(WholeGame::Ask<float>("(server.world.PlaceOf(server.hero).y - 2500) / 25"), seen, 0.3f);
}

TEST_F(InForest, NobodyWalksOnToAPlaceOfTheLevelBefore) {
    // Both kinds of walk are tried, each from level 1002 anew. `go` completes the name of the
    // method and brings its arguments along.
    for (const char* go : {"MoveTo(-78, 0, 3)", "March(-78, 0, 3, 0)"}) {
        WholeGame::Run("server.world.EnterBirthPlace(server.hero, 1002)");
        PlayUntil("LevelManager.Instance.CurrentLevelId == 1002 and not GameStateManager.Instance.IsLoading");
        Play(1);
        WholeGame::Run(std::string("AIManagerX.Instance:AddTarget_") + go);
        Play(0.5);
        // Makes sure that there is a walk to be ended, or the check after the change would prove
        // nothing.
        EXPECT_TRUE(WholeGame::Ask<bool>("AIManagerX.Instance:IsRunning()"));
        WholeGame::Run("server.world.EnterBirthPlace(server.hero, 1001)");
        PlayUntil("LevelManager.Instance.CurrentLevelId == 1001 and not GameStateManager.Instance.IsLoading");
        Play(1);
        EXPECT_FALSE(WholeGame::Ask<bool>("AIManagerX.Instance:IsRunning()")) << go;
    }
}

TEST_F(InForest, RolesThatScriptsHaveListedStayInTheNextLevel) {
    // The change of level must not clear the list, so the one role is still counted in 1001.
    WholeGame::Run("RoleInfoManager.Instance:AddRole(7, 'Ann', 1, 1, 1, 1, 0)");
    WholeGame::Run("server.world.EnterBirthPlace(server.hero, 1001)");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1001 and not GameStateManager.Instance.IsLoading");
    EXPECT_EQ(WholeGame::Ask<int>("RoleInfoManager.Instance.roleList.Count"), 1);
}

class InTown : public InLevel {
  protected:
    InTown() : InLevel(1001) {}
};

// It stays there when the bag is full. This one is told of before the level is there.
TEST_F(InTown, NobodyGoesBackToADropThatHeHasAskedFor) {
    // Tell runs beside Session.Play and speaks of the drop as soon as there is a player, while the
    // game isn't playing yet; `isEarly` records that this came about. The loop gives the drop up
    // to 600 frames to show and be found. After the request it must not be found any more, hence
    // "true true nil".
    WholeGame::Run(R"(
        local entities, drop, isEarly = EntityManager.Instance, 0x50000001, false
        local Session, states = require "Network/Session", GameStateManager.Instance
        local function Tell()
            while not entities.MainRole do WaitFrames(1) end
            isEarly = not states.IsGamePlaying
            entities:HandleRawDropItemAppear(0, 2600, 2600, drop, 1, 1100001, 0, entities.MainRole.UID)
        end
        StartRoutine(function()
            Session.End()
            while not UIManager.Instance:IsOpen "LoginWindowV2" or states.IsLoading do WaitFrames(1) end
            StartRoutine(Tell)
            Session.Play(1001)
            local found
            for frame = 1, 600 do
                WaitFrames(1)
                found = entities:FindProxy(drop).Showed and entities:FindDropItemNearby(0)
                if found then break end
            end
            ItemManager.Instance:PickItem(entities:FindProxy(drop))
            answer = string.format("%s %s %s", isEarly, found ~= nil, entities:FindDropItemNearby(0))
        end))");
    PlayUntil("answer");
    EXPECT_EQ(WholeGame::Ask<std::string>("answer"), "true true nil");
}

// A quest's walk may end right there.
TEST_F(InTown, WhoeverStandsOnTheVerySameSpotIsFound) {
    // A function, as the healer is searched for twice: from afar, and from his own spot.
    WholeGame::Run("function Healer() return EntityManager.Instance:FindTargetNpcNearby(2001, 0, nil) end");
    PlayUntil("Healer() ~= nil");
    // The player's transform is put exactly on the npc's. The distance is then 0, which the search
    // must still take for near.
    WholeGame::Run(R"(
        healer = Healer()
        EntityManager.Instance:FindActorTransform(server.hero.uid).position = healer:EntityProxy().transform.position)");
    EXPECT_TRUE(WholeGame::Ask<bool>("Healer() == healer"));
}

TEST_F(InTown, WhatCanBeGatheredIsSeen) {
    // The search runs until doodad 4001 turns up near the player, which needs its body to have
    // loaded.
    PlayUntil("EntityManager.Instance:FindDoodadNearby(4001, 0, false)");
}

// Bodies serve again: the last drops lay right here, and so did the last stranger.
TEST_F(InTown, NobodyIsMetWhereHisBodyHasServedBefore) {
    // Stranger 77 and the first drop appear right at the hero, so that their bodies have lain
    // where a later one must not be met.
    WholeGame::Run(R"(
        entities, here = EntityManager.Instance, server.hero.place
        function Drop(number, x)
            entities:HandleRawDropItemAppear(0, here.x + x, here.y, 0x50000000 + number, 1, 1100001, 0, 0)
            return entities:FindProxy(0x50000000 + number)
        end
        function Appear(x) entities:HandleCharAppearRawData(77, here.x + x, here.y, 0, 2, 0, 1, 1, 0, 0, 0, 2, 0) end
        local role = SyncRoleData()
        role.role_id, role.role_class, role.role_sex = 77, 1, 1
        Appear(0)
        entities:SyncRoleData(role)
        Drop(1, 0))");
    Play(1);
    // Gives both bodies back, ready for the next ones.
    WholeGame::Run("for _, uid in ipairs {77, 0x50000001} do entities:HandleEntityDisappear(uid, 0) end");
    // PickUp is replaced to record a request instead of sending it. The second drop lies 250 / 25
    // = 10 units away and the stranger 4, so whoever is found at the hero is found by a stale
    // position.
    WholeGame::Run(R"(
        require "Network/Session".PickUp = function() isAskedFor = true end
        Drop(2, 250)
        Appear(100)
        entities:ChangeCreatureFriend(6, 0))");
    // Kept short, because a stale position would do its harm in the first frames.
    Play(0.1);
    EXPECT_FALSE(WholeGame::Ask<bool>("isAskedFor == true"));
    EXPECT_TRUE(WholeGame::Ask<bool>("entities:FindEnemyRoleNearBy(0) ~= entities:FindActor(77)"));
    EXPECT_NEAR(WholeGame::Ask<float>("entities:FindActorTransform(77).position.x"),
                WholeGame::Ask<float>("(here.x + 100) / 25 - 100"), 0.5f);
}

// Its disappearance was lost, or the id serves somebody else.
TEST_F(InTown, WhoIsSentAgainShowsWhereAndHowHeIsNow) {
    // The same uid is sent twice with no disappearance in between, first as npc 2001 and then as
    // 3001, a wolf, 50 / 25 = 2 units further on.
    WholeGame::Run(R"(
        entities, here = EntityManager.Instance, server.hero.place
        function Send(x, npc)
            entities:HandleCharAppearRawData(0x10000077, here.x + x, here.y, 0, 2, 0, 1, 1, 0, 0, 0, 2, 0)
            entities:SyncNpcRawData(0x10000077, npc, 1, 0, 0)
        end
        Send(50, 2001))");
    Play(1);
    WholeGame::Run("Send(100, 3001)");
    Play(1);
    EXPECT_NEAR(WholeGame::Ask<float>("entities:FindActorTransform(0x10000077).position.x"),
                WholeGame::Ask<float>("(here.x + 100) / 25 - 100"), 0.5f);
    // The height tells the wolf's body from that of the npc before it.
    EXPECT_TRUE(WholeGame::Ask<bool>("entities:FindActorProxy(0x10000077).height < 1.5"));
}

// The new goal of somebody who walks already may lie below the ground.
TEST_F(InTown, AWalkIsOverWhereTheWayEnds) {
    // The second goal lies half a unit below the first one's height. The walk has to end by itself
    // although that point can't be reached.
    WholeGame::Run("player = InputManager.Instance.ControllingActor player:MoveTo(Vector3(6, 0, -3))");
    Play(0.1);
    WholeGame::Run("player:MoveTo(Vector3(5, -0.5, -3))");
    // Asked without a frame in between: the new goal must not interrupt the walk.
    EXPECT_TRUE(WholeGame::Ask<bool>("player:IsActiveMoving()"));
    PlayUntil("player:IsIdle()");
}

// An area tells of the player as soon as he is there; the level itself begins later.
TEST_F(InTown, FogAndSightAreTheAreasAndThenTheLevelsOwn) {
    // The box is large enough to hold the player wherever he arrives, and it survives the change
    // of scene, so he is inside from the first moment in the new level. The event area reacts to
    // the player alone.
    const auto makeArea = [](EventAreaInfo::EventType event, std::vector<float> values) {
        engine::SceneObject* object = engine::SceneObject::Create("area");
        object->SurviveSceneChanges();
        auto* box = object->AddComponent<engine::BoxCollider>();
        box->SetShape(engine::Vec3(0), engine::Vec3(1000));
        box->SetTrigger(true);
        auto* area = object->AddComponent<MapBlockEventArea>();
        area->eventInfo.caredTarget = EventAreaInfo::CaredTarget::Player;
        area->eventInfo.eventType = event;
        area->eventInfo.floatParams = std::move(values);
        return object;
    };
    // The first of the four values comes back as fogStart.
    const auto* fog = makeArea(EventAreaInfo::EventType::ReplaceFogSetting, {3, 12, 0, 1});
    const auto* sight = makeArea(EventAreaInfo::EventType::ReplaceFrustumSetting, {0.5f});
    const auto seen = [] {
        return std::pair(engine::RenderSettings::Get().fogStart,
                         CameraManager::Instance()->PlayerCamera()->GetViewFrustumScale());
    };
    WholeGame::Run("server.world.EnterBirthPlace(server.hero, 1002)");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1002 and not GameStateManager.Instance.IsLoading");
    // Looked up after the load, since the settings belong to the scene that is there now.
    const auto* scene = engine::World::Get().FindComponent<engine::SceneSettings>();
    // No time is played after the load: the areas' values must hold as soon as the level shows,
    // and the level's own must not replace them.
    EXPECT_EQ(seen(), std::pair(3.0f, 0.5f));
    // Lifts the areas far above the player, which ends his stay in both without destroying them.
    for (const engine::SceneObject* area : {fog, sight})
        area->GetTransform()->SetPosition(engine::Vec3(0, 5000, 0));
    Play(0.5);
    // After half a second the fog lies between the area's 3 and the scene's own value. Two seconds
    // later it must have arrived exactly.
    EXPECT_GT(seen().first, 3) << "it fades";
    EXPECT_LT(seen().first, scene->settings.fogStart);
    Play(2);
    EXPECT_EQ(seen(), std::pair(scene->settings.fogStart, LevelManager::Instance()->GetViewFrustumScale()));
}

TEST_F(InTown, TheWayToAPlaceShowsUntilItIsSwitchedOff) {
    WholeGame::Run("ways = PathManager.Instance ways:SetShowPreViewPathState(true)");
    WholeGame::Run("ways:SetPreViewPath(Vector3(20, 0, 0), false)");
    PlayUntil("SceneObject.FindByName 'PathEnd'");
    WholeGame::Run("ways:SetShowPreViewPathState(false)");
    // The marker must go by the switch alone, as the path itself isn't cleared.
    PlayUntil("not SceneObject.FindByName 'PathEnd'");
}

TEST_F(InTown, TheNewWayOfAWalkerIsToldAlsoIfItsGoalLiesAboveTheGround) {
    // The function that tells the server of a way is replaced by a counter.
    WholeGame::Run("require 'Game/Fight'.RoleNavPoint = function() told = (told or 0) + 1 end");
    MainRole* player = game::PlayerRole();
    const engine::Vec3 start = player->Proxy()->GetTransform()->Position();
    player->MoveTo(start + engine::Vec3(6, 0, 0), false, true);
    PlayUntil("told == 1");
    // The new goal is nearer and 0.05 above the start's height. The count must be exactly 2 when
    // it is looked at, so each MoveTo is to be told once.
    player->MoveTo(start + engine::Vec3(3, 0.05f, 0), false, true);
    PlayUntil("told == 2");
}

TEST_F(InTown, WhoeverHasLeftTwoNarrowPathsWalksWhereHeLikes) {
    std::vector<engine::Ref<engine::SceneObject>> paths;
    // The areas are entered one after another, with time after each, so that the latest lies on
    // top of those before. The first two restrict him to a line, the third only changes the view.
    for (const float turn : {0.0f, 90.0f, 180.0f}) {  // the last is a view from elsewhere, and no path
        engine::SceneObject* object = engine::SceneObject::Create("path");
        object->GetTransform()->SetPosition(game::PlayerRole()->Proxy()->GetTransform()->Position());
        object->GetTransform()->SetEuler({0, turn, 0});
        object->AddComponent<engine::BoxCollider>()->SetTrigger(true);
        auto* view = object->AddComponent<CameraModeDefine>();
        if (turn < 180) view->cameraData.type = CameraFollowType::Horiz;
        auto* area = object->AddComponent<MapBlockEventArea>();
        area->targetObject = object;
        area->eventInfo.eventType = EventAreaInfo::EventType::PassiveCameraMode;
        area->eventInfo.paramId1 = 1;
        paths.emplace_back(object);
        Play(0.2);
    }
    // The oldest is left first, by moving it away, while the two later ones still hold him. The
    // others are left by being switched off.
    paths[0]->GetTransform()->SetPosition(engine::Vec3(0, 500, 0));
    Play(0.2);
    paths[2]->SetActive(false);
    EXPECT_TRUE(InputManager::Instance()->Restricting()) << "he is still on the second one";
    // The second path is turned by 90 degrees, so an x of 1 shows that its direction counts again
    // and not that of the first.
    EXPECT_NEAR(InputManager::Instance()->RestrictingDir().x, 1, 0.01f);
    paths[1]->SetActive(false);
    // Asked without a frame in between: switching off the last path must free him at once.
    EXPECT_FALSE(InputManager::Instance()->Restricting());
}

TEST_F(InTown, WhoeverDiedWhereNobodyMayRideMayRideElsewhere) {
    // Each call adds its word to `told`, so the text keeps their number and order, and a call too
    // many spoils every later comparison.
    WholeGame::Run(
        "require 'Game/Fight'.OnMountChange = function(isInside) told = (told or '') .. tostring(isInside) "
        "end");
    MainRole* player = game::PlayerRole();
    engine::SceneObject* object = engine::SceneObject::Create("elevator");
    object->GetTransform()->SetPosition(player->Proxy()->GetTransform()->Position());
    object->AddComponent<engine::BoxCollider>()->SetTrigger(true);
    object->AddComponent<ElevatorManager>();
    PlayUntil("told == 'true'");
    // Death counts as leaving, although he hasn't moved. Revived on the spot he must be inside
    // again, or he could mount there.
    player->SetIsDeadByServer(true);
    PlayUntil("told == 'truefalse'");
    player->SetIsDeadByServer(false);
    PlayUntil("told == 'truefalsetrue'");
    // The area ends while he is in it, and this must be told as leaving too.
    object->Destroy();
    PlayUntil("told == 'truefalsetruefalse'");
}

TEST_F(InTown, ADoorThatAppearsAgainStandsAsTheServerHasIt) {
    auto* map = engine::World::Get().FindComponent<MapLoader>();
    // The smallest controller that will do: one bool named "open" and a layer with a single state.
    // FieldsLoaded comes after the fields are filled.
    auto plan = std::make_shared<engine::AnimatorController>();
    plan->parameters.push_back({"open", engine::AnimatorParameter::Kind::Bool, 0});
    plan->layers.emplace_back().states.emplace_back().name = "idle";
    plan->FieldsLoaded();
    auto* door = map->FindLoadedInstance(1)->AddComponent<engine::Animator>();
    door->SetController(plan);
    MapInfoServerMapFlag& flags = map->mapFlagDirector;
    flags.owner = map;
    // Both slots act on instance 1. The first decides whether the door is there, the second sets
    // its "open". They have to be complete before Init.
    flags.driveSlots.resize(2);
    flags.driveSlots[0].driveType = CustomFlagSlotDriveType::DepartureBool;
    flags.driveSlots[1].flag = 1;
    flags.driveSlots[1].driveEventName = "open";
    for (CustomDefinedFlagSlot& slot : flags.driveSlots) slot.driveTargetInstId = 1;
    flags.Init();
    // The door goes, is opened while it is away, and comes back. The value told in between must
    // not be lost.
    flags.OnFlag(0, 0);
    flags.OnFlag(1, 1);
    flags.OnFlag(0, 1);
    EXPECT_TRUE(door->GetBool("open"));
}

// Around the inn, over the bridge to the forest's gate and back over the hill in the west.
TEST_F(InTown, FeetStayOnTheGroundAndEarsWithThem) {
    // Look compares the hero's height with the navmesh below him at each update and writes down
    // where they differ by more than 0.07. A failure therefore lists the places. IsAt adds the
    // distances in x and z, which together must be below 2.
    WholeGame::Run(R"(
        highest, wrong = 0, ""
        local hero = EntityManager.Instance:FindActorTransform(server.hero.uid)
        function Look()
            local at = hero.position
            local above = at.y - LevelManager.Instance:RaycastToNavmesh(at, false).y
            highest = math.max(highest, at.y)
            if math.abs(above) > 0.07 then wrong = wrong .. string.format("%.2f at %.1f, %.1f\n", above, at.x, at.z) end
        end
        UpdateBeat:Add(Look)
        function IsAt(x, z) return math.abs(hero.position.x - x) + math.abs(hero.position.z - z) < 2 end
        function Go(x, z) InputManager.Instance:MoveTo(Vector3(x, 0, z)) end)");
    // The brackets are part of the text, so that one string serves as the arguments of both Go and
    // IsAt.
    for (const std::string goal : {"(6, 13)", "(28, 0)", "(-52, 1)"}) {
        WholeGame::Run("Go" + goal);
        PlayUntil("IsAt" + goal);
    }
    EXPECT_EQ(WholeGame::Ask<std::string>("wrong"), "");
    // Proves that the way led over uneven ground, since on the flat the comparison would say
    // little.
    EXPECT_GT(WholeGame::Ask<float>("highest"), 1.5f) << "the hill";
    EXPECT_TRUE(WholeGame::Ask<bool>(R"(
        Vector3.Distance(SceneObject.FindByName "WwiseListener".transform.position,
            EntityManager.Instance:FindActorTransform(server.hero.uid).position) < 1)"));
}

// Starts at the log-in with a server of its own, and the tests ask for levels through
// GameStateManager without a session. This shows the steps of loading by themselves. Await returns
// false when the condition doesn't come, so its result has to be checked.
class LevelsInside : public testing::Test {
  protected:
    LevelsInside() {
        EXPECT_TRUE(
            Await("UIManager.Instance:IsOpen 'LoginWindowV2' and not GameStateManager.Instance.IsLoading"));
    }

    bool Await(const std::string& condition) {
        return game.FramesUntil([&] { return WholeGame::Ask<bool>(condition); });
    }
    // The state, the level and the stage each have their own sign of being finished, and all three
    // must agree.
    bool AwaitLevel() {
        return Await(
            "not GameStateManager.Instance.IsLoading and not LevelManager.Instance:IsLevelLoading() and "
            "LevelManager.Instance.Stage == LevelManager.LoadStage.NONE");
    }

    // The server comes before the game that is built with it, and so also outlives it.
    const SampleServer server;
    const WholeGame game{server};
    const ShownAlerts states;  // tell of their steps
};

TEST_F(LevelsInside, EveryKindOfArrivalIsToldInItsOrder) {
    // Calls to Game.Fight whose names tell of levels or loading are printed in the same form as
    // the steps of the states. So both end up in one log, in the order in which they happen.
    game.Run(R"lua(
        require "Game/Calls".Note = function(name)
            local step = name:match "Game.Fight.(%a+)"
            if step and (step:find "OnLevel" or step:find "Loading[SF]") then print("Game State:" .. step) end
        end
        function Enter(...) GameStateManager.Instance:SwitchTo("GamePlay", {...}) end)lua");
    // Returns the steps that one request causes, joined by commas. Each call has a log of its own,
    // so nothing of an earlier arrival gets in.
    const auto after = [this](const char* request) {
        constexpr std::string_view begin = "Game State:";
        const LogLines log;
        game.Run(request);
        EXPECT_TRUE(AwaitLevel());
        std::string steps;
        for (const std::string& line : log.lines) {
            if (!line.starts_with(begin)) continue;
            // Cuts digits, dots and spaces off the end: "GamePlayState on enter 3.25" becomes
            // "GamePlayState on enter".
            const size_t end = line.find_last_not_of("0123456789. ") + 1;  // the time
            steps += line.substr(begin.size(), end - begin.size()) + ", ";
        }
        return steps;
    };
    // What a full load ends with, from the log-in as well as from another level.
    const std::string arrival =
        "GamePlayState on level loaded, OnLevelLoaded, GamePlayState on level start, OnLevelStart, "
        "LoadingShowPlotWindow, LoadingFinish, ";
    EXPECT_EQ(after("GameStateManager.Instance:SwitchTo 'GamePlay' Enter(1002, 250, 2500, 0)"),
              "GamePlayState on enter, LoginState on level finish, LoginState on level unloaded, LoginState "
              "on exit, " +
                  arrival);
    // The same level again is a mere jump, 100 / 25 = 4 units along x. The plane after it isn't a
    // load either, while level 1001 goes through the whole order.
    EXPECT_EQ(after("Enter(1002, 350, 2500, 0)"), "OnLevelJumpPosition, LoadingFinish, ");
    EXPECT_EQ(after("Enter(1003, 3300, 3350, 0)"), "OnLevelSwitchPlane, ");
    EXPECT_EQ(after("Enter(1001, 2500, 2500, 0)"),
              "GamePlayState on level finish, GamePlayState on level unloaded, OnLevelUnloaded, " + arrival);
}

TEST_F(LevelsInside, ALevelLoadsWhileScriptsHoldTheClock) {
    // With a scale of 0 the game's time stands still while frames go on, so a wait counted in that
    // time would not end.
    game.Run("Time.scale = 0 GameStateManager.Instance:SwitchTo 'GamePlay'");
    game.Run("GameStateManager.Instance:SwitchTo('GamePlay', {1002, 250, 2500, 0})");
    EXPECT_TRUE(AwaitLevel());
    EXPECT_EQ(WholeGame::Ask<int>("LevelManager.Instance.CurrentLevelId"), 1002);
}

// Back to the roles, and the connection is lost on the way.
TEST_F(LevelsInside, TheGameIsOverAlsoWhenTwoStatesFollowAtOnce) {
    game.Run("states = GameStateManager.Instance states:SwitchTo 'GamePlay'");
    game.Run("states:SwitchTo('GamePlay', {1002, 250, 2500, 0})");
    EXPECT_TRUE(AwaitLevel());
    // Begins after the arrival, so that it holds only the steps of leaving.
    const LogLines log;
    // Both requests come in one chunk with no frame in between. The game must still be left, and
    // exactly once.
    game.Run("states:SwitchTo 'SelectRole' states:SwitchTo 'Login'");
    EXPECT_TRUE(AwaitLevel());
    EXPECT_FALSE(WholeGame::Ask<bool>("states.IsGamePlayState"));
    const auto isExit = [](const std::string& line) {
        return line.find("GamePlayState on exit") != line.npos;
    };
    EXPECT_EQ(std::ranges::count_if(log.lines, isExit), 1);
}

// The connection is lost before the server has named a level.
TEST_F(LevelsInside, TheGameIsOverAlsoBeforeItsFirstLevel) {
    game.Run("states = GameStateManager.Instance states:SwitchTo 'GamePlay' states:SwitchTo 'Login'");
    // The change of state is awaited first, since for a moment no level may be loading although
    // the states haven't settled.
    EXPECT_TRUE(Await("not states.IsTransition"));
    EXPECT_TRUE(AwaitLevel());
    EXPECT_FALSE(WholeGame::Ask<bool>("states.IsGamePlayState"));
    EXPECT_TRUE(Await("UIManager.Instance:IsOpen 'LoginWindowV2'"));
}

TEST_F(LevelsInside, ADamagedSceneLeadsBackToTheLogIn) {
    // The packed files of the forest are cut to 100 bytes after the log-in has loaded and before
    // the level is asked for, so the damage is met by the level's load.
    for (const auto& file : std::filesystem::directory_iterator(PackedSampleContent())) {
        if (file.path().filename().string().find("map_forest") != std::string::npos)
            std::filesystem::resize_file(file, 100);
    }
    game.Run("GameStateManager.Instance:SwitchTo 'GamePlay'");
    game.Run("GameStateManager.Instance:SwitchTo('GamePlay', {1002, 250, 2500, 0})");
    // Shows that the level was really begun. Only then does the log-in window mean a return.
    EXPECT_TRUE(Await("LevelManager.Instance.CurrentLevelId == 1002"));
    EXPECT_TRUE(Await("GameStateManager.Instance.IsLogin and UIManager.Instance:IsOpen 'LoginWindowV2'"));
}

// The log, the screen and the player end in the same place.
class RandomRequestsSoak : public LevelsInside {};

TEST_F(RandomRequestsSoak, EndWhereTheLastOneLeads) {
    // A new seed for each run, named in every failure, so that the same requests can be made
    // again.
    const std::string seed = std::to_string(std::random_device{}());
    SCOPED_TRACE("seed " + seed);
    const LogLines log;
    // Has to come before the script, which draws its requests from this generator.
    game.Run("math.randomseed(" + seed + ")");
    game.Run(engine::ReadFile(SourcePath("tests/playthrough/random_requests.lua")).value());
    EXPECT_TRUE(Await("isOver"));
    EXPECT_TRUE(AwaitLevel());
    const auto ask = [](const char* what) { return WholeGame::Ask<std::string>(what); };
    EXPECT_EQ(ask("tostring(LevelManager.Instance.CurrentLevelId)"), ask("tostring(wanted.level)"));
    // The scene's name is the last part of its path, with "export" added for a scene marked
    // isGame.
    EXPECT_EQ(engine::World::Get().SceneName(),
              ask("(LevelManager.Instance.currentScene.path:match '[^/]+$' .. "
                  "(LevelManager.Instance.currentScene.isGame and 'export' or ''))"));
    const auto isStart = [](const std::string& line) { return line.find(" on level start") != line.npos; };
    // Searched from the end, as the states on the way may have started levels too. Only the last
    // start has to fit the state that was wanted.
    const auto last = std::find_if(log.lines.rbegin(), log.lines.rend(), isStart);
    ASSERT_NE(last, log.lines.rend());
    EXPECT_TRUE(last->starts_with("Game State:" + ask("wanted.state"))) << *last;

    // The game must still work afterwards: into a level other than the wanted one, 1002 after 1001
    // and otherwise 1001, and out to the log-in.
    game.Run("Enter(wanted.level == 1001 and 1002 or 1001)");
    EXPECT_TRUE(Await("UIManager.Instance:IsOpen 'MainWindowX' and not GameStateManager.Instance.IsLoading"));
    game.Run("Leave('Login', 102)");
    EXPECT_TRUE(
        Await("UIManager.Instance:IsOpen 'LoginWindowV2' and not GameStateManager.Instance.IsLoading"));
}

// Who is there is told before its ground is.
TEST_F(InTown, InTheNextLevelAllStandOnItsGround) {
    // Lists by name whoever's body is more than 0.6 above or below the ground at his place on the
    // server. Those without a body or unknown to the server are left out.
    WholeGame::Run(R"lua(
        function OffTheGround()
            local off = ""
            for uid, who in pairs(require "Game/World".known) do
                local body, being = EntityManager.Instance:FindProxy(uid), server.world.beings[uid] or server.world.things[uid]
                local place = being and server.world.PlaceOf(being)
                local ground = place and LevelManager.Instance:InterpreterFrom(place.x, place.y, true)
                if body and ground and math.abs(body.transform.position.y - ground.y) > 0.6 then off = off .. who.name .. " " end
            end
            return off
        end)lua");
    // Into the forest and back, so that the town is also entered from a level with other ground.
    for (const std::string level : {"1002", "1001"}) {
        WholeGame::Run("server.world.EnterBirthPlace(server.hero, " + level + ")");
        PlayUntil("LevelManager.Instance.CurrentLevelId == " + level +
                  " and not GameStateManager.Instance.IsLoading");
        Play(1);
        EXPECT_EQ(WholeGame::Ask<std::string>("OffTheGround()"), "");
    }
}

// Most of the wait comes after the scene's own file.
TEST_F(InTown, TheLoadingBarMovesOnUntilTheLevelIsThere) {
    WholeGame::Run("server.world.EnterBirthPlace(server.hero, 1002)");
    PlayUntil("GameStateManager.Instance.IsLoading");
    const auto& bar = *engine::World::Get().FindObject("Loading")->GetComponent<Loading>()->slider;
    std::vector<float> shown;
    float beforeTheStart = 0;
    // The value is read before each frame. `beforeTheStart` keeps the last one shown while the
    // level's own load was still under way.
    for (; Loading::isLoading; engine::RunFrame(1.0 / 30)) {
        shown.push_back(bar.Value());
        if (LevelManager::Instance()->Stage() != LevelManager::LoadStage::NONE) beforeTheStart = shown.back();
    }
    // Equal values may follow each other, but the bar must not go back.
    EXPECT_TRUE(std::ranges::is_sorted(shown));
    // Between 0.5 and 0.8 when the level's load ends, which leaves a visible part for what comes
    // after it.
    EXPECT_LT(beforeTheStart, 0.8f);
    EXPECT_GT(beforeTheStart, 0.5f);
    EXPECT_GT(shown.back(), 0.9f);
    // The last value may be shown three times at most, so the bar doesn't stand full while the
    // player waits.
    EXPECT_LE(std::ranges::count(shown, shown.back()), 3) << "frames at the end";
}

TEST_F(InTown, OneNameOfAPlaceTakesTheOthersPlace) {
    // Joins the texts of all the visible windows of this kind, numbered 0 to 9. Two at once would
    // read "AB" and not pass for one.
    WholeGame::Run(R"lua(
        function Shown()
            local names = ""
            for number = 0, 9 do
                local window = SceneObject.FindByName("TipMapMessage" .. number)
                local panel = window and window:Find "panel"
                if panel and panel.activeInHierarchy then names = names .. panel:GetComponentInChildren(Text).text end
            end
            return names
        end
        UIManager.Instance:PresentInclusive("TipMapMessage", "A"))lua");
    PlayUntil("Shown() == 'A'");
    WholeGame::Run("UIManager.Instance:PresentInclusive('TipMapMessage', 'B')");
    // Waits for B alone or beside A. The comparison after it demands that A has gone by the time B
    // is there.
    PlayUntil("Shown():find 'B'");
    EXPECT_EQ(WholeGame::Ask<std::string>("Shown()"), "B");
    Play(2.2);  // the first one would have gone by now
    EXPECT_EQ(WholeGame::Ask<std::string>("Shown()"), "B");
}

TEST_F(InTown, TheMillsYardTellsItsNameAndIsSafe) {
    // Puts the wolf on the hero's own spot, lets it bite and tells whether that cost him hp. The
    // wolf is settled once and used again. The answer comes without a frame in between, so the
    // damage has to fall within Cast.
    const auto bite = [] {
        WholeGame::Run(R"lua(
            local here = server.hero.place
            wolf = wolf or server.Settle(3001, 1001, here.x, here.y, 0)
            wolf.place.x, wolf.place.y, before = here.x, here.y, server.hero.hp
            server.fights.Cast(wolf, 10001, server.hero))lua");
        return WholeGame::Ask<bool>("server.hero.hp < before");
    };
    // The same bite hurts outside the yard, so its failure inside can be put down to the place.
    EXPECT_TRUE(bite());
    EXPECT_FALSE(game::PlayerRole()->IsInSafeArea());
    WholeGame::Run("server.world.Enter(server.hero, 1001, 2800, 2500)");
    PlayUntil("not GameStateManager.Instance.IsLoading");
    Play(1);
    // From x 12 to x 18 on foot, so that he crosses the edge of the yard instead of appearing
    // within it.
    WholeGame::Run("InputManager.Instance:MoveTo(Vector3(18, 0, 0.5))");
    PlayUntil("UIManager.Instance:IsPresent 'TipMapMessage'");
    PlayUntil([] { return game::PlayerRole()->IsInSafeArea(); });
    // Time for the server to learn where he stands, since it is the server that decides about the
    // bite.
    Play(2);
    EXPECT_FALSE(bite());
    PlayUntil("not UIManager.Instance:IsPresent 'TipMapMessage'");
}

}  // namespace
