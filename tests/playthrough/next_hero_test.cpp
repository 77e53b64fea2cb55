/*
 * Gives a hero quests, a team, open windows and a question that waits, ends his session and enters
 * with a role again, then checks that none of it is still there. The fixture defines Lua globals
 * once, and Replace and the test go on using them after the change, so they have to outlive the
 * session.
 */
#include <gtest/gtest.h>

#include "in_level.h"

namespace {

// What one hero leaves behind is nothing to the next one who logs in.
class NextHero : public InLevel {
  protected:
    NextHero() : InLevel(1001) {
        WholeGame::Run(R"lua(
            Clients, Quests, Team = require "clients", require "Game/Quests", require "Game/Team"
            windows = UIManager.Instance
            function Tell(name, message) Clients.Send(server.hero.client, name, message) end
            function Ask(uid) Tell("TeamAsked", {uid = uid, name = "Ann"}) end
        )lua");
    }
    static void Replace(int role) {
        WholeGame::Run("require 'Network/Session'.End()");
        PlayUntil("windows:IsOpen 'LoginWindowV2'");
        Play(1);
        // Asked while only the login is up, so that a window opened for the next hero can't be
        // taken for one of the last.
        for (const char* window : {"AskWindow", "ChatWindow", "ItemTipWindow"})
            EXPECT_FALSE(WholeGame::Ask<bool>("windows:IsOpen '" + std::string(window) + "'")) << window;
        // The flag is cleared first, or the value left by an earlier call would end the wait below
        // at once.
        WholeGame::Run("isThere = false StartRoutine(function() isThere = require 'Network/Session'.Play(0, 'Player', " +
                       std::to_string(role) + ") end)");
        PlayUntil("isThere");
        Play(1);
    }
};

TEST_F(NextHero, BeginsWithNothingOfTheLastOnes) {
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
    EXPECT_TRUE(WholeGame::Ask<bool>("windows:IsOpen 'AskWindow'")) << "a question of the last game is in its way";
}

}  // namespace
