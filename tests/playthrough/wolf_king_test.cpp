#include "in_level.h"

namespace {

class WolfKingTest : public InLevel {};

// The hero is too weak at first. On a slow device he may hear that he is up again before he has seen himself fall.
TEST_F(WolfKingTest, AutomaticPlayGoesOnAfterADefeat) {
    WholeGame::Run(R"lua(
        local Quests = require "Game/Quests"
        server.hero.quests, server.hero.done = {[5] = {step = 1, count = 0}}, {true, true, true, true}
        for _, being in pairs(server.world.beings) do king = being.npc == 3002 and being or king end
        require "clients".Send(server.hero.client, "Quests", {active = {{id = 5, step = 0, count = 0}}, done = {1, 2, 3, 4}})
        UpdateBeat:Add(function() wasBeaten = wasBeaten or server.hero.hp <= 0 end)
        StartRoutine(function()
            while not Quests.active[5] do WaitFrames(1) end
            Quests.Trace(5)
        end)
        Time.scale = 5)lua");
    constexpr double slow = 0.3;
    for (int i = 0; i < 1000 && WholeGame::Ask<bool>("king.hp > 0"); ++i) engine::RunFrame(slow);
    EXPECT_TRUE(WholeGame::Ask<bool>("king.hp <= 0 and wasBeaten"));
}

}  // namespace
