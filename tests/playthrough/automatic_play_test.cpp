/*
 * Gives automatic play its goals in the running game and watches how the hero carries them out.
 * The scripts reach both the client's managers and the sample server, so a test can place
 * monsters, change the hero on the server and send messages to his client. WholeGame::Run prepares
 * the scene and sets goals through `ai`, Play and PlayUntil let frames pass, and Ask reads the
 * result. What one script leaves for the next must be a Lua global.
 */
#include "combat/ai/place_beside.h"
#include "data/tables/quest.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"

namespace {

class AutomaticPlay : public InLevel {
  protected:
    // `hero` needs a statement of its own, since `entities` is set only when the first one is
    // complete. Settle puts a being on the server at a distance x from `here`. Watch lowers
    // `closest` in each frame in which the client has the other body. It isn't taken off again, so
    // a new measurement has to begin by setting `closest` back to 99.
    AutomaticPlay() {
        WholeGame::Run(R"lua(
            ai, here, entities = AIManagerX.Instance, server.hero.place, EntityManager.Instance
            hero = entities:FindActorTransform(server.hero.uid)
            function Settle(npc, x)
                local being = server.Settle(npc, 1002, here.x + x, here.y, 0)
                server.world.Show(being)
                return being
            end
            closest = 99
            function Watch(uid)
                UpdateBeat:Add(function()
                    local other = entities:FindActorTransform(uid)
                    if other then closest = math.min(closest, Vector3.Distance(hero.position, other.position)) end
                end)
            end)lua");
    }
};

// Else two bodies stand in one place. The camera shows those who talk from near.
TEST_F(AutomaticPlay, HeStopsBesideWhomHeTalksToAndFights) {
    // In the viewport x and y run from 0 to 1, y upwards, and a z above 0 lies in front of the
    // camera. IsSeen tests a point 1.2 above the body's position and keeps it a tenth off the
    // sides.
    WholeGame::Run(R"lua(
        healer = Settle(2001, 200)
        Watch(healer.uid)
        function Distance() return Vector3.Distance(Camera.main.transform.position, hero.position) end
        function IsSeen(who)
            local at = Camera.main:WorldToViewportPoint(who.position + Vector3(0, 1.2, 0))
            return at.z > 0 and at.x > 0.1 and at.x < 0.9 and at.y > 0.3 and at.y < 1 -- above what he says
        end)lua");
    Play(1);
    WholeGame::Run("ai:AddTarget_TalkNpc(2001, 1002)");
    PlayUntil("UIManager.Instance:IsOpen 'DialogueWindow'");
    Play(2);
    EXPECT_GT(WholeGame::Ask<float>("closest"), 1.2f);
    EXPECT_LT(WholeGame::Ask<float>("Distance()"), 7);
    EXPECT_TRUE(WholeGame::Ask<bool>("IsSeen(hero) and IsSeen(entities:FindActorTransform(healer.uid))"));

    // The healer is still watched, so from here `closest` is the smaller of the distances to
    // healer and wolf. The wolf stands on the opposite side.
    WholeGame::Run(
        "UIManager.Instance:CloseCurrent 'DialogueWindow' closest = 99 "
        "wolf = Settle(3001, -200) Watch(wolf.uid)");
    Play(1);
    WholeGame::Run("ai:AddTarget_AutoBattle(1)");
    PlayUntil("wolf.hp <= 0");
    EXPECT_GT(WholeGame::Ask<float>("closest"), 0.8f);
    EXPECT_GT(WholeGame::Ask<float>("Distance()"), 8) << "in the usual view again";
}

// Some begin only when the server has answered.
TEST_F(AutomaticPlay, ItAsksTheServerOnceForEachSpell) {
    // The wrapper counts a request and passes it on 0.2 seconds later; word of the hero's own cast
    // sets `asked` back to 0. A second request in between would make `most` 2. The arguments go
    // into a table because an inner function can't use `...`. The wolf's 99999 hp keep the fight
    // from ending early.
    WholeGame::Run(R"lua(
        wolf = Settle(3001, 200)
        wolf.maxHp, wolf.hp = 99999, 99999
        local Session, World, asked = require "Network/Session", require "Game/World", 0
        local cast = Session.Cast
        most = 0 -- before an answer
        function Session.Cast(...)
            asked = asked + 1
            most = math.max(most, asked)
            local spell = {...}
            StartRoutine(function() Wait(0.2) cast(unpack(spell)) end)
        end
        World.onCast:Add(function(told)
            if Session.IsSelf(told.uid) then asked = 0 end
        end))lua");
    Play(1);
    WholeGame::Run("ai:AddTarget_AutoBattle(1)");
    Play(8);
    // Exactly 1 also shows that he cast at all; otherwise it would still be 0.
    EXPECT_EQ(WholeGame::Ask<int>("most"), 1);
}

TEST_F(AutomaticPlay, ATeamThatComesTheSameWayDoesntStopInOneBody) {
    WholeGame::Run(R"lua(
        for _, being in pairs(server.world.beings) do
            if being.isBot then server.world.Enter(being, 1002, here.x, here.y) end
        end)lua");
    Play(0.5);
    const engine::Vec3 goal = WholeGame::Ask<engine::Vec3>("hero.position") + engine::Vec3(20, 0, 0);
    std::vector<engine::Vec3> places;
    for (const uint32_t uid : {1, 2, 3, 4}) {  // the server's own players, and the hero
        const Actor* actor = EntityManager::Instance()->FindActor(uid);
        ASSERT_NE(actor, nullptr) << uid;
        // Four bodies make 0 + 1 + 2 + 3 = 6 pairs to compare.
        const engine::Vec3 place = PlaceBeside(*actor, goal, 2);
        for (const engine::Vec3& other : places) EXPECT_GT(engine::Distance(place, other), 0.4f) << uid;
        places.push_back(place);
    }
    // Whoever came another way may stand there already.
    const Actor& hero = *EntityManager::Instance()->MainRole();
    const engine::Vec3 taken = PlaceBeside(hero, goal, 2);
    // Moves the body in the client alone. No frame runs before the next line, so nothing sets it
    // back, and PlaceBeside must now answer with another place for the same goal.
    EntityManager::Instance()->FindActor(1)->Proxy()->GetTransform()->SetPosition(taken);
    EXPECT_GT(engine::Distance(PlaceBeside(hero, goal, 2), taken), 0.8f);
}

// The scripts hear of each goal that begins or ends.
TEST_F(AutomaticPlay, HeWaitsForMonstersWithoutBeginningAnewInEveryFrame) {
    // The wrapper counts, then calls the earlier handler if there was one. Monster 3002 is settled
    // only after 3 seconds, so until then he has to wait.
    WholeGame::Run(R"lua(
        changes = 0
        local change = require "Game/Fight".OnSwitchTrustee
        require "Game/Fight".OnSwitchTrustee = function(...)
            changes = changes + 1
            if change then change(...) end
        end
        ai:AddTarget_March(0, 0, 0, 3002))lua");
    Play(3);
    WholeGame::Run("king = Settle(3002, 100) king.hp, king.maxHp = 1, 1");
    PlayUntil("king.hp <= 0");
    // A goal begun anew in each frame would pass 10 long before the first 3 seconds are over.
    EXPECT_LT(WholeGame::Ask<int>("changes"), 10);
}

TEST_F(AutomaticPlay, HeFollowsHisLeaderThroughAGate) {
    // Whichever bot the loop meets last becomes the leader, and starts far off in level 1002.
    WholeGame::Run(R"lua(
        for _, being in pairs(server.world.beings) do
            if being.isBot then leader = being end
        end
        server.world.Enter(leader, 1002, here.x + 900, here.y)
        require "clients".all.player = server.hero.client -- who hears of his team once a second
        Team = require "Game/Team"
        Team.Join(leader.uid))lua");
    PlayUntil("Team.Has(leader.uid)");
    WholeGame::Run("Team.Follow(true)");
    Play(2);
    // Only the leader is moved. That the server then has the hero in 1001 as well means he
    // followed by himself.
    WholeGame::Run("server.world.EnterBirthPlace(leader, 1001)");
    Play(12);
    EXPECT_EQ(WholeGame::Ask<int>("server.hero.place.level"), 1001);
}

// Its way out lies in another level, on other ground.
TEST_F(AutomaticPlay, WhoStandsAtAGateWalksAwayFromIt) {
    WholeGame::Run(R"lua(
        changes = 0
        server.world.onLeft:Add(function() changes = changes + 1 end)
        ai:AddTarget_MoveTo(hero.position.x - 2.1, hero.position.y, hero.position.z))lua");
    Play(3);
    // The goal is 20 along x in the same level, and 15 of that is enough to count as walked away.
    // A trip through the gate would raise `changes`.
    WholeGame::Run("start = hero.position ai:AddTarget_GoTo(1002, Vector3(start.x + 20, start.y, start.z))");
    PlayUntil("hero.position.x > start.x + 15");
    EXPECT_EQ(WholeGame::Ask<int>("changes"), 0);
}

// It stands in a plane of the forest, which he enters on his way and leaves again.
TEST_F(AutomaticPlay, HeReadsTheSteleAndTellsOfIt) {
    // The quest is set on both sides, and the client learns of it by the message. The server
    // counts steps from 1 and the message from 0, so step 1 becomes step 0; `done` is a row of
    // flags on the server and a list of ids in the message. The message takes frames to arrive, so
    // the routine waits before Trace.
    WholeGame::Run(R"lua(
        local Quests = require "Game/Quests"
        server.hero.quests, server.hero.done = {[4] = {step = 1, count = 0}}, {true, true, true}
        require "clients".Send(server.hero.client, "Quests", {active = {{id = 4, step = 0, count = 0}}, done = {1, 2, 3}})
        StartRoutine(function()
            while not Quests.active[4] do WaitFrames(1) end
            Quests.Trace(4)
        end)
        Time.scale = 5)lua");
    PlayUntil("UIManager.Instance:IsOpen 'PuzzleWindow'");
    EXPECT_EQ(WholeGame::Ask<int>("LevelManager.Instance.CurrentLevelId"), 1004);
    // With the puzzle solved and its window closed he enters the same point again, which mustn't
    // reopen it.
    WholeGame::Run(
        "require 'Game/Quests'.Solve(1) UIManager.Instance:CloseCurrent 'PuzzleWindow' "
        "require 'Game/Fight'.EnterQuestPoint(1)");
    PlayUntil("require 'Game/Quests'.active[4]:IsComplete()");
    EXPECT_FALSE(WholeGame::Ask<bool>("UIManager.Instance:IsOpen 'PuzzleWindow'")) << "it is solved";
    // Counting starts here, so the way into the plane is left out.
    WholeGame::Run(
        "changes = 0 server.world.onLeft:Add(function() changes = changes + 1 end) "
        "require 'Game/Quests'.Trace(4)");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1001 and UIManager.Instance:IsOpen 'DialogueWindow'");
    EXPECT_EQ(WholeGame::Ask<int>("changes"), 2) << "out of the plane, and through the gate";
}

// Whoever has the next part of the story says so at once. The talk ends with the answer, though automatic play asks for it again
// before the server has heard that.
TEST_F(AutomaticPlay, ATalkLastsAsLongAsThereIsSomethingToSay) {
    // The routine plays the player, and begins once level 1001 is loaded. After the first Agree
    // each frame without a window counts as an interruption until the talk is about quest 3. The
    // second, 0.25 seconds later, mustn't spoil the new talk; the third accepts it.
    // SendInteractNpc then asks for the talk again at once, and a second after quest 3 is active
    // the window must be closed.
    WholeGame::Run(R"lua(
        local Quests, Talk = require "Game/Quests", require "Game/Talk"
        server.world.Enter(server.hero, 1001, 2500, 2540)
        server.hero.quests, server.hero.done = {[2] = {step = 2, count = 0}}, {true}
        interruptions = 0
        local function IsOpen() return UIManager.Instance:IsOpen "DialogueWindow" end
        local function Agree() SceneObject.FindByName "DialogueWindow":Find "answer1":GetComponent(Button):Click() end
        StartRoutine(function()
            while LevelManager.Instance.CurrentLevelId ~= 1001 or GameStateManager.Instance.IsLoading do WaitFrames(1) end
            require "clients".Send(server.hero.client, "Quests", {active = {{id = 2, step = 1, count = 0}}, done = {1}})
            while not Quests.active[2] do WaitFrames(1) end
            Quests.Trace(2)
            while not IsOpen() do WaitFrames(1) end
            Wait(1)
            Agree()
            while Talk.quest.Id ~= 3 do
                if not IsOpen() then interruptions = interruptions + 1 end
                WaitFrames(1)
            end
            Wait(0.25)
            Agree() -- a double tap
            Wait(2)
            Agree()
            require "Game/Fight".SendInteractNpc(Talk.uid)
            while not Quests.active[3] do WaitFrames(1) end
            Wait(1)
            isOver, isStillOpen = true, IsOpen()
        end))lua");
    PlayUntil("isOver");
    EXPECT_EQ(WholeGame::Ask<int>("interruptions"), 0);
    EXPECT_FALSE(WholeGame::Ask<bool>("isStillOpen"));
}

TEST_F(AutomaticPlay, WhoeverHasNoRoomForARewardIsntAskedAgainAndAgain) {
    // With 48 slots filled the bag has no room for the reward. The routine then looks 15 times,
    // 0.6 seconds apart, and agrees whenever the dialogue is open, so he has 9 seconds to give up.
    WholeGame::Run(R"lua(
        server.world.Enter(server.hero, 1001, 2500, 2540)
        server.hero.quests, server.hero.done = {[2] = {step = 2, count = 0}}, {true}
        for slot = 1, 48 do server.hero.bag[slot] = {id = 101, count = 1} end
        StartRoutine(function()
            while LevelManager.Instance.CurrentLevelId ~= 1001 or GameStateManager.Instance.IsLoading do WaitFrames(1) end
            require "clients".Send(server.hero.client, "Quests", {active = {{id = 2, step = 1, count = 0}}, done = {1}})
            while not require "Game/Quests".active[2] do WaitFrames(1) end
            require "Game/Quests".Trace(2)
            local function IsOpen() return UIManager.Instance:IsOpen "DialogueWindow" end
            while not IsOpen() do WaitFrames(1) end
            for _ = 1, 15 do
                Wait(0.6)
                if IsOpen() then SceneObject.FindByName "DialogueWindow":Find "answer1":GetComponent(Button):Click() end
            end
            isOver, isAsked = true, IsOpen()
        end))lua");
    PlayUntil("isOver");
    // One false covers both: the window is closed and no quest is traced.
    EXPECT_FALSE(WholeGame::Ask<bool>("isAsked or require 'Game/Quests'.traced ~= nil"));
}

// He only fetches what has dropped, and would fight on.
TEST_F(AutomaticPlay, ItsButtonEndsItWhileHeFetchesSomething) {
    // The high defence keeps him alive among eight wolves, settled 60 to 480 away, so that enough
    // is left to fight and to fetch.
    WholeGame::Run(R"lua(
        server.hero.defence = 9999
        for i = 1, 8 do Settle(3001, i * 60) end
        local window = SceneObject.FindByName "MainWindowX"
        button = window:Find "auto":GetComponent(Button)
        ring = require "Network/Session".window.autoRing)lua");
    Play(1);
    WholeGame::Run("button:Click()");
    PlayUntil("ai:IsAutoPick()");
    EXPECT_TRUE(WholeGame::Ask<bool>("ring.activeInHierarchy"));
    WholeGame::Run("ai:StopAutoAI()");
    EXPECT_TRUE(WholeGame::Ask<bool>("ai:IsTrustee()")) << "it goes on once he no longer steers himself";
    PlayUntil("ai:IsAutoPick()");
    // Pressed while he is fetching. The 5 seconds that follow show that he doesn't take up the
    // fight again.
    WholeGame::Run("button:Click()");
    EXPECT_FALSE(WholeGame::Ask<bool>("ring.activeInHierarchy"));
    Play(5);
    EXPECT_FALSE(WholeGame::Ask<bool>("ai:IsTrustee() or ring.activeInHierarchy"));
    WholeGame::Run("button:Click()");
    EXPECT_TRUE(WholeGame::Ask<bool>("ai:IsTrustee()"));
}

// He stands still for as long as he flies.
TEST_F(AutomaticPlay, WhoeverMayFlyToAQuestGetsThere) {
    // The row is handed out as const, so it is changed in place, before the quest is traced.
    const_cast<VoskStaticDataQuestEle*>(game::Row(&VoskStaticDataCenter::questTable, 3))->flyShoe = 2;
    WholeGame::Run(R"lua(
        server.hero.quests, server.hero.done = {[3] = {step = 1, count = 0}}, {true, true}
        server.hero.attack, server.hero.defence = 999, 9999
        require "clients".Send(server.hero.client, "Quests", {active = {{id = 3, step = 0, count = 0}}, done = {1, 2}})
        StartRoutine(function()
            local Quests = require "Game/Quests"
            while not Quests.active[3] do WaitFrames(1) end
            Quests.Trace(3)
        end))lua");
    // Waits for the server's count, so arriving alone isn't enough.
    PlayUntil("server.hero.quests[3].count > 0");
}

// Else he runs on to the next wolf, or through a gate.
TEST_F(AutomaticPlay, WhoeverSwitchesItOffStands) {
    // The first pass begins a fight, the second a walk to someone in another level.
    // AddTarget_StopTrustee works as a switch here: the first pass both begins and ends with it.
    for (const char* start : {"ai:AddTarget_StopTrustee()", "ai:AddTarget_TalkNpc(2001, 1001)"}) {
        // Puts him back in 1002, since the pass before has moved him.
        WholeGame::Run("server.world.EnterBirthPlace(server.hero, 1002)");
        Play(1);
        WholeGame::Run(std::string("Settle(3001, 400) ") + start);
        PlayUntil("entities.MainRole:IsActiveMoving()");
        WholeGame::Run("if ai:IsTrustee() then ai:AddTarget_StopTrustee() else ai:StopAI() end");
        // No frame runs after the order to stop, so he has to stand at once.
        EXPECT_FALSE(WholeGame::Ask<bool>("entities.MainRole:IsActiveMoving()")) << start;
    }
}

// His hands take as long as the server says, and automatic play asks for the same herb again before that.
TEST_F(AutomaticPlay, WhatHeGathersIsBegunOnce) {
    WholeGame::Run(R"lua(
        touches = 0
        server.world.Enter(server.hero, 1001, 2150, 2540))lua");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1001 and not GameStateManager.Instance.IsLoading");
    Play(1);
    // Wrapped before the quest is sent, so that the first herb is counted too.
    WholeGame::Run(R"lua(
        local clients = require "clients"
        local send = clients.Send
        clients.Send = function(client, kind, message)
            if kind == "Touches" then touches = touches + 1 end
            return send(client, kind, message)
        end
        server.hero.quests, server.hero.done = {[2] = {step = 1, count = 0}}, {true}
        clients.Send(server.hero.client, "Quests", {active = {{id = 2, step = 0, count = 0}}, done = {1}})
        StartRoutine(function()
            local Quests = require "Game/Quests"
            while not Quests.active[2] do WaitFrames(1) end
            Quests.Trace(2)
        end))lua");
    PlayUntil("require 'Game/Quests'.active[2] and require 'Game/Quests'.active[2]:IsComplete()");
    // Three touches complete the step; a herb begun twice would make it more.
    EXPECT_EQ(WholeGame::Ask<int>("touches"), 3);
}

// The quest of a newer server names a level that isn't there; no gate leads to the other one.
TEST_F(AutomaticPlay, AnErrandWithoutAWayEnds) {
    for (const std::string errand : {"TalkNpc", "KillMonster"}) {
        WholeGame::Run("ai:AddTarget_" + errand + "(2001, 9999)");
        Play(5);
        EXPECT_FALSE(WholeGame::Ask<bool>("ai:IsRunning()")) << errand;
    }
    // With SendFlyToScene emptied, his request to leave for 1001 comes to nothing. He must still
    // be waiting after 30 seconds and have given up after 70.
    WholeGame::Run("require 'Game/Fight'.SendFlyToScene = function() end ai:AddTarget_TalkNpc(2001, 1001)");
    Play(30);
    EXPECT_TRUE(WholeGame::Ask<bool>("ai:IsRunning()"));
    Play(40);
    EXPECT_FALSE(WholeGame::Ask<bool>("ai:IsRunning()"));
}

TEST_F(AutomaticPlay, WhatWaitsForAnErrandDoesntGoOnForTheNextRole) {
    // The errand comes on top of the fight, which then waits for its end; OnLeaveGame has to drop
    // both.
    WholeGame::Run("ai:AddTarget_AutoBattle(1) ai:AddTarget_FindNpc(2001, 1002, 1) ai:OnLeaveGame()");
    // He is already at this goal, so a fight still waiting would begin within the next second.
    WholeGame::Run("ai:AddTarget_MoveTo(hero.position.x, hero.position.y, hero.position.z)");
    Play(1);
    EXPECT_FALSE(WholeGame::Ask<bool>("ai:IsAutoBattle()"));
}

}  // namespace
