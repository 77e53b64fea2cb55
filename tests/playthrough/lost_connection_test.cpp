// The connection breaks at the worst moment. Once it is there again the player is where the server has him, with nothing
// left of what went on before.

#include "in_level.h"

namespace {

class LostConnectionTest : public InLevel {
  protected:
    LostConnectionTest() {
        WholeGame::Run(R"lua(
            Session = require "Network/Session"
            function Distance()
                local place, body = server.world.PlaceOf(server.hero), EntityManager.Instance:FindActorTransform(server.hero.uid)
                local away = body.position - LevelManager.Instance:InterpreterFrom(place.x, place.y, true)
                return math.max(math.abs(away.x), math.abs(away.z))
            end)lua");
    }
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
    PlayUntil("server.hero.way");
    Play(0.3);
    LoseConnection();
    EXPECT_LT(WholeGame::Ask<float>("Distance()"), 0.3f);
    EXPECT_TRUE(WholeGame::Ask<bool>("EntityManager.Instance.MainRole:HasMount()"));
}

TEST_F(LostConnectionTest, WhoeverLayDeadIsOnHisFeet) {
    WholeGame::Run(R"lua(
        local place = server.hero.place
        local wolf = server.Settle(3001, 1002, place.x + 10, place.y, 0)
        server.world.Show(wolf)
        server.hero.hp, server.hero.defence, wolf.enemy = 1, 0, server.hero
        death = require "Game/Tips".window.death)lua");
    PlayUntil("death.active");
    WholeGame::Run("for _, being in pairs(server.world.beings) do being.enemy = nil end");
    LoseConnection();
    EXPECT_FALSE(WholeGame::Ask<bool>("death.active or EntityManager.Instance.MainRole.IsDead"));
    EXPECT_LT(WholeGame::Ask<float>("Distance()"), 0.3f);
}

TEST_F(LostConnectionTest, NobodyWaitsForASilentServer) {
    WholeGame::Run("Session.End()");
    PlayUntil("UIManager.Instance:IsOpen 'LoginWindowV2' and not GameStateManager.Instance.IsLoading");
    WholeGame::Run(
        "TarnGame.NetworkManager.Instance.SendRawMessage = function() end Session.Begin('', 0, 'Player')");
    PlayUntil("Session.farewell and not Session.isBusy");
}

}  // namespace
