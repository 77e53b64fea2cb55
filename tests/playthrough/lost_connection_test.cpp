// The connection breaks at the worst moment. Once it is there again the player is where the server has him, with nothing
// left of what went on before.

#include "in_level.h"

namespace {

class LostConnectionTest : public InLevel {
  protected:
    // Session and Distance are Lua globals, as later chunks, each run on its own, have to reach
    // them. Distance takes the larger of the gaps along x and z between the body that the client
    // shows and the place that the server has, turned into world coordinates; height doesn't
    // count. Gaps of 0.1 and 0.25 give 0.25.
    LostConnectionTest() {
        WholeGame::Run(R"lua(
            Session = require "Network/Session"
            function Distance()
                local place, body = server.world.PlaceOf(server.hero), EntityManager.Instance:FindActorTransform(server.hero.uid)
                local away = body.position - LevelManager.Instance:InterpreterFrom(place.x, place.y, true)
                return math.max(math.abs(away.x), math.abs(away.z))
            end)lua");
    }
    // First waits until the session is gone, then until there is one again. Without the first wait
    // the second could be over at once, with the old session still there.
    static void LoseConnection() {
        WholeGame::Run("TarnGame.NetworkManager.Instance:Disconnect()");
        PlayUntil("not Session.self");
        PlayUntil("Session.self");
        Play(1);
    }
};

// Both run on while it lasts, each in his own way.
TEST_F(LostConnectionTest, ARiderStandsWhereTheServerHasHim) {
    WholeGame::Run("server.heroes.Ride(server.hero, 300002)");
    Play(1);
    WholeGame::Run("InputManager.Instance:MoveTo(Vector3(-60, 0, 0))");
    // The server must already have him under way, or there would be no ride for the break to cut
    // off.
    PlayUntil("server.hero.way");
    Play(0.3);
    LoseConnection();
    EXPECT_LT(WholeGame::Ask<float>("Distance()"), 0.3f);
    EXPECT_TRUE(WholeGame::Ask<bool>("EntityManager.Instance.MainRole:HasMount()"));
}

// It keeps neither animals nor blessings, and has no team of his.
TEST_F(LostConnectionTest, WhatARestartedServerHasForgottenIsGone) {
    for (const char* state : {"Ride(server.hero, 300002)", "Bless(server.hero, 2)"}) {
        WholeGame::Run("server.heroes." + std::string(state));
        Play(2);
        // The team of two is made up for the client alone, and the handler takes mount, auras and
        // speed from the server's hero. What the client remembers is then no longer true when it
        // comes back.
        WholeGame::Run(R"lua(
            local hero = server.hero
            require "clients".Send(hero.client, "Team", {members = {{uid = hero.uid, maxHp = 1}, {uid = 77, maxHp = 1}}})
            server.heroes.onGone:Add(function() hero.mount, hero.auras, hero.speed = 0, {}, server.heroes.runSpeed end))lua");
        LoseConnection();
        EXPECT_FALSE(WholeGame::Ask<bool>("EntityManager.Instance.MainRole:HasMount()"));
        EXPECT_TRUE(WholeGame::Ask<bool>("require 'Game/Skills'.Shape() == nil"));
        EXPECT_EQ(WholeGame::Ask<int>("#require 'Game/Team'.members"), 0);
    }
}

// Else it lies there for nobody.
TEST_F(LostConnectionTest, WhatHeHasntPickedUpLiesThere) {
    // The wolf has one point of health, so a single cast fells it. As PickUp does nothing on the
    // server, what the wolf drops stays there. Drops counts the uids from 0x50000000 up to
    // 0x5FFFFFFF that the client knows.
    WholeGame::Run(R"lua(
        local place = server.hero.place
        wolf = server.Settle(3001, 1002, place.x + 10, place.y, 0)
        server.world.Show(wolf)
        wolf.hp = 1
        require "clients".handlers.PickUp = function() end -- his word gets lost
        server.fights.Cast(server.hero, 10101, wolf)
        function Drops()
            local count = 0
            for uid in pairs(require "Game/World".known) do count = count + (uid >= 0x50000000 and uid < 0x60000000 and 1 or 0) end
            return count
        end)lua");
    PlayUntil("Drops() == 1");
    LoseConnection();
    EXPECT_EQ(WholeGame::Ask<int>("Drops()"), 1);
}

TEST_F(LostConnectionTest, WhoeverLayDeadIsOnHisFeet) {
    WholeGame::Run(R"lua(
        local place = server.hero.place
        local wolf = server.Settle(3001, 1002, place.x + 10, place.y, 0)
        server.world.Show(wolf)
        server.hero.hp, server.hero.defence, wolf.enemy = 1, 0, server.hero
        death = require "Game/Tips".window.death)lua");
    PlayUntil("death.active");
    // A being that still had him as its enemy could strike him down again before he is looked at.
    WholeGame::Run("for _, being in pairs(server.world.beings) do being.enemy = nil end");
    LoseConnection();
    EXPECT_FALSE(WholeGame::Ask<bool>("death.active or EntityManager.Instance.MainRole.IsDead"));
    EXPECT_TRUE(WholeGame::Ask<bool>("server.hero.hp == server.hero.maxHp"));
    EXPECT_LT(WholeGame::Ask<float>("Distance()"), 0.3f);
}

// The server has him up again, so nobody would tell him to rise.
TEST_F(LostConnectionTest, ABlowThatHasntLandedYetIsForgottenInTheNextLevel) {
    WholeGame::Run(R"lua(
        local place, hero = server.hero.place, server.hero
        local wolf = server.Settle(3001, 1002, place.x + 20, place.y, 0)
        server.world.Show(wolf)
        hero.hp, hero.defence = 1, 0
        for _ = 1, 50 do -- others fight, too
            SkillManager.Instance:OnSpellEffectFromServer(wolf.uid, 10001, 1, 0, wolf.uid, 0, 0, 0, -1, 0, 1, 0)
        end
        server.fights.Cast(wolf, 10001, hero))lua");
    // The client has heard of his death but doesn't show it yet. The level is changed in just this
    // gap.
    PlayUntil("EntityManager.Instance.MainRole.IsDeadByServer");
    EXPECT_FALSE(WholeGame::Ask<bool>("EntityManager.Instance.MainRole.IsDead"));
    WholeGame::Run("require 'Network/Link'.Send('EnterLevel', {level = 1001})");
    Play(3);
    EXPECT_FALSE(WholeGame::Ask<bool>("EntityManager.Instance.MainRole.IsDead"));
    // He went in with 1, so more than that means that the client knows of his new health.
    EXPECT_GT(WholeGame::Ask<int>("require 'Game/World'.known[server.hero.uid].hp"), 1);
}

TEST_F(LostConnectionTest, NobodyWaitsForASilentServer) {
    WholeGame::Run("Session.End()");
    PlayUntil("UIManager.Instance:IsOpen 'LoginWindowV2' and not GameStateManager.Instance.IsLoading");
    // With a SendRawMessage that does nothing the server gets no word, so the login has to give up
    // by itself: it must leave a farewell and no longer be busy.
    WholeGame::Run(
        "TarnGame.NetworkManager.Instance.SendRawMessage = function() end Session.Begin('', 0, 'Player')");
    PlayUntil("Session.farewell and not Session.isBusy");
}

}  // namespace
