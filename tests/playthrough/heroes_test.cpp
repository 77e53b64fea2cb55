/*
 * Tests what belongs to a hero and what the rules grant him: windows, team, quests, the bag and
 * skills. The server's tables are written directly or a message is sent to the client, then the
 * client's Lua modules and windows are asked. The fixture's globals, such as `Quests`, `windows`
 * and `Tell`, serve all later chunks, so they are made once the level is there.
 */
#include <gtest/gtest.h>

#include "in_level.h"

namespace {

class Heroes : public InLevel {
  protected:
    // Tell looks up server.hero at each call, so after Replace it reaches the client of the new
    // hero.
    Heroes() : InLevel(1001) {
        WholeGame::Run(R"lua(
            Clients, Quests, Team = require "clients", require "Game/Quests", require "Game/Team"
            windows = UIManager.Instance
            function Tell(name, message) Clients.Send(server.hero.client, name, message) end
            function Ask(uid) Tell("TeamAsked", {uid = uid, name = "Ann"}) end
        )lua");
    }
    // Logs out, checks that no window of the last game is left over the log-in, and starts again.
    // `isThere` is cleared first, as it is still true from the start before.
    static void Replace(int role) {
        WholeGame::Run("require 'Network/Session'.End()");
        PlayUntil("windows:IsOpen 'LoginWindowV2'");
        Play(1);
        for (const char* window : {"AskWindow", "ChatWindow", "ItemTipWindow"})
            EXPECT_FALSE(WholeGame::Ask<bool>("windows:IsOpen '" + std::string(window) + "'")) << window;
        WholeGame::Run(
            "isThere = false StartRoutine(function() isThere = require 'Network/Session'.Play(0, 'Player', " +
            std::to_string(role) + ") end)");
        PlayUntil("isThere");
        Play(1);
    }
};

TEST_F(Heroes, BeginWithNothingOfTheLastOnes) {
    // Quest 1 is put on the server and also told to the client, and uid 77 becomes a second member
    // of the team. All of it has to be gone after Replace.
    WholeGame::Run(R"lua(
        server.hero.quests[1] = {step = 1, count = 0}
        Tell("Quests", {active = {{id = 1}}})
        Tell("Team", {members = {{uid = server.hero.uid, maxHp = 1}, {uid = 77, maxHp = 1}}})
        windows:OpenWindow(true, "ChatWindow")
        windows:OpenWindow(true, "ItemTipWindow", 101)
        Ask(77)
    )lua");
    PlayUntil("windows:IsOpen 'AskWindow' and Quests.active[1]");
    WholeGame::Run("Quests.Trace(1)");
    Replace(0);
    EXPECT_EQ(WholeGame::Ask<int>("#Team.members"), 0);
    EXPECT_FALSE(WholeGame::Ask<bool>("Quests.traced ~= nil"));
    WholeGame::Run("Ask(78)");
    Play(1);
    EXPECT_TRUE(WholeGame::Ask<bool>("windows:IsOpen 'AskWindow'"))
        << "a question of the last game is in its way";
}

TEST_F(Heroes, WithAFullBagGetNoPartOfAReward) {
    // All 48 slots are taken, and the hero is put where npc 2001 stands. Both calls must fail
    // whole: no gold either.
    WholeGame::Run(R"lua(
        hero = server.hero
        hero.quests[1], hero.gold = {step = 2, count = 0}, 0
        for slot = 1, 48 do hero.bag[slot] = {id = 101, count = 1} end
        for _, being in pairs(server.world.beings) do
            if being.npc == 2001 then hero.place.x, hero.place.y = being.place.x, being.place.y end
        end
        Quests.Finish(1)
        Quests.Finish(1)
    )lua");
    EXPECT_EQ(WholeGame::Ask<int>("hero.gold"), 0);
    // One free slot is enough for the three pieces. The second call must not pay again, so the
    // gold is 20 and not 40.
    WholeGame::Run("hero.bag[48] = nil Quests.Finish(1) Quests.Finish(1)");
    EXPECT_EQ(WholeGame::Ask<int>("hero.gold"), 20);
    EXPECT_EQ(WholeGame::Ask<int>("hero.bag[48].count"), 3);
}

TEST_F(Heroes, HaveADailyQuestOnceADay) {
    // `done` holds the day on which a quest was last finished. Quest 7 was done on Sunday and it
    // is Monday, so Finish counts, but Accept on the same Monday must be refused.
    WholeGame::Run(R"lua(
        local hero, clock = server.hero, require "clock"
        function clock.Day() return "Monday" end
        function MeetVillager() -- who strolls
            for _, being in pairs(server.world.beings) do
                if being.npc == 2001 then hero.place.x, hero.place.y = being.place.x, being.place.y end
            end
        end
        MeetVillager()
        hero.done, hero.quests[7] = {[3] = "Sunday", [7] = "Sunday"}, {step = 2, count = 0}
        Quests.Finish(7)
        Quests.Accept(7))lua");
    PlayUntil("Quests.IsOver(7)");
    Play(1);
    EXPECT_FALSE(WholeGame::Ask<bool>("Quests.IsOpen(Quests.RowOf(7)) or server.hero.quests[7] ~= nil"));
    // From here on "Tuesday" differs from the day kept in `done`, and the quest opens again.
    WholeGame::Run("require 'clock'.Day = function() return 'Tuesday' end");
    PlayUntil("Quests.IsOpen(Quests.RowOf(7))");
    WholeGame::Run("MeetVillager() Quests.Accept(7)");
    PlayUntil("Quests.active[7]");
}

// As one of a class that only a newer client knows.
TEST_F(Heroes, MayHaveNoSkills) {
    // The new role takes effect with the body made for the next level.
    WholeGame::Run("server.hero.role = 9 server.world.EnterBirthPlace(server.hero, 1002)");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1002 and not GameStateManager.Instance.IsLoading");
    Play(1);
    WholeGame::Run("windows:Show 'RoleWindow'");
    Play(1);
    EXPECT_TRUE(WholeGame::Ask<bool>("EntityManager.Instance.MainRole ~= nil"));
    EXPECT_FALSE(WholeGame::Ask<bool>("require 'Network/Session'.window.skills:Find('attack').active"));
}

}  // namespace
