/*
 * Starts two clients as processes of their own against one server and compares what they tell.
 * Each runs a Lua script, into which its name and a number are filled, behind the lines that let
 * it join. What comes back is printed text, so the scripts' formats and the code that reads them
 * have to change together. The tests cover a server that dies and returns, two runners who meet,
 * and a long random walk that is held against the server's own list.
 */
#include <array>
#include <cmath>
#include <cstdio>
#include <gtest/gtest.h>
#include <map>

#include "../sample_content.h"
#include "../soak.h"
#include "changed_server.h"
#include "engine/base/format.h"

namespace {

// Walks, and begins anew whenever there is no level.
constexpr std::string_view script = R"(
    local Session = require "Network/Session"
    Session.Tell = print
    StartRoutine(function()
        while true do
            if Session.self or Session.Play(1001, "{0}") then Session.Walk(1, 0) end
            Wait(1)
        end
    end))";

// Runs to a place of his own as soon as he sees the other, and tells where both stand when nobody moves any more.
constexpr std::string_view runner = R"(
    local Session = require "Network/Session"
    Session.Tell = function() end
    local function Other() -- not one of the server's own players, whose names are Chinese
        for _, player in pairs(Session.others) do
            if player.name:find "^%a+$" then return player end
        end
    end
    local function Place(player) return EntityManager.Instance:FindActorTransform(player.uid).position end
    local function IsAt(player, x) return Vector3.Distance(Place(player), Vector3(x, 0, -9)) < 1.5 end
    StartRoutine(function()
        Session.Play(1001, "{0}")
        while not Other() do WaitFrames(1) end
        local other = Other()
        InputManager.Instance:MoveTo(Vector3({1}, 0, -9))
        while not (IsAt(Session.self, {1}) and IsAt(other, 0 - {1})) do WaitFrames(1) end
        Wait(4)
        local mine, his = Place(Session.self), Place(other)
        print(string.format("%.1f %.1f, %.1f %.1f.", mine.x, mine.z, his.x, his.z))
    end))";

// Runs and fights at random until the server says so, and tells a while later where everybody stands, in the server's units.
constexpr std::string_view wanderer = R"(
    local Session, World, Chat, Skills = require "Network/Session", require "Game/World", require "Game/Chat", require "Game/Skills"
    Session.Tell = function() end
    local input, entities = InputManager.Instance, EntityManager.Instance
    local isOver = false
    Chat.onSaid:Add(function(line) isOver = isOver or line.text == "halt" end)
    math.randomseed({1} + 1)
    local function Live()
        if math.random() < 0.6 then
            input:MoveTo(entities:FindActorTransform(Session.self.uid).position + Vector3(math.random(-9, 12), 0, math.random(-9, 9)))
        elseif math.random() < 0.5 then
            input:UpdateDragging(Vector3(math.random() - 0.5, math.random() - 0.5, 0))
            Wait(math.random() * 2)
            input:UpdateDragging(Vector3(0, 0, 0))
        else
            SkillMonitor.Instance:TryTriggerSkill(Skills.Next(), false)
        end
    end
    StartRoutine(function()
        Session.Play(1002, "{0}", {1})
        while not isOver do
            Live()
            Wait(math.random() * 2)
        end
        Wait(19)
        for uid, who in pairs(World.known) do
            local body = entities:FindActorTransform(uid)
            if body then
                local place = LevelManager.Instance:InterpreterTo(body.position)
                print("being", uid, LevelManager.Instance.CurSceneTempId, place.X, place.Y, who.hp)
            end
        end
        print "all told"
    end))";

class Player : public Process {
  public:
    // The name also names the data folder, the script and the output file, so two players at a
    // time need different ones. x fills in {1}, which the default script doesn't have.
    Player(const std::string& name, const SampleServer& server, std::string_view text = script, int x = 0)
        : Process({BuiltPath("src/tarn"), "--no-render", "--content", PackedSampleContent(), "--data",
                   testing::TempDir() + name, "--run", Script(name, server, text, x)},
                  testing::TempDir() + name + ".txt") {}

    // Whether something of the kind is printed from now on.
    bool Hears(const std::string& text) const {
        // Output up to this call is passed over, so that a line printed before the server went
        // can't stand for one after it came back.
        const size_t before = Output().size();
        return Eventually([&] { return Output().find(text, before) != std::string::npos; });
    }

  private:
    // Called for the arguments of the base, so it is static, as there is no finished object yet,
    // and the file is written before the process starts.
    static std::string Script(const std::string& name, const SampleServer& server, std::string_view text,
                              int x) {
        std::string path = testing::TempDir() + name + ".lua";
        engine::ReplaceFile(path, server.ScriptToJoin() + engine::Format(text, name, x));
        return path;
    }
};

TEST(TwoPlayers, MeetAndMeetAgainAfterTheServerWasGone) {
    SampleServer server;
    const Player ann("Ann", server), bob("Bob", server);
    EXPECT_TRUE(ann.Hears("Bob 走到")) << ann.Output() << ann.Log();
    EXPECT_TRUE(bob.Hears("Ann 走到")) << bob.Output() << bob.Log();
    server.Kill();
    EXPECT_TRUE(ann.Hears("服务器没有回应")) << ann.Output() << ann.Log();
    // The server comes back only after Ann has noticed that it was gone. The scripts then log in
    // again by themselves, as they look for a level every second.
    server.Start();
    EXPECT_TRUE(ann.Hears("Bob 走到")) << ann.Output() << ann.Log();
    EXPECT_TRUE(bob.Hears("Ann 走到")) << bob.Output() << bob.Log();
}

TEST(TwoPlayers, SeeEachOtherWalk) {
    const SampleServer server;
    const Player ann("Ann", server, runner, 6), bob("Bob", server, runner, -6);
    const auto places = [](const Player& player) {
        // The full stop at the end of the runner's format marks a whole line; "6.0 -9.0, -6.0
        // -9.0." is read as 6, -9, -6, -9.
        EXPECT_TRUE(Eventually([&] { return player.Output().ends_with(".\n"); }))
            << player.Output() << player.Log();
        std::array<float, 4> read = {};
        std::sscanf(player.Output().c_str(), "%f %f, %f %f", &read[0], &read[1], &read[2], &read[3]);
        return read;
    };
    const auto anns = places(ann), bobs = places(bob);
    EXPECT_NEAR(anns[0], 6, 0.6f);
    EXPECT_NEAR(bobs[0], -6, 0.6f);
    // Each prints himself first and the other second, so Ann's index 0 belongs to Bob's 2 and 1 to
    // 3, and the other way round. Rounding to one decimal can set two nearly equal places 0.1
    // apart, which 0.15 lets pass.
    for (size_t i = 0; i < 4; ++i)
        EXPECT_NEAR(anns[i], bobs[(i + 2) % 4], 0.15f) << ann.Output() << bob.Output();
}

// x and y are in the server's units, into which the client converts before it prints.
struct Being {
    int level, x, y, hp;
};

// What the lines about each of them say, by uid.
std::map<unsigned, Being> ReadBeings(const std::string& text) {
    std::map<unsigned, Being> beings;
    // The step at the end leaves the match just read, so that the next search doesn't find it
    // again.
    for (size_t at = 0; (at = text.find("being\t", at)) != std::string::npos; ++at) {
        unsigned uid = 0;
        Being being{};
        // A blank in the format also takes the tabs between the fields. What can't be read stays
        // 0.
        std::sscanf(text.c_str() + at, "being %u %d %d %d %d", &uid, &being.level, &being.x, &being.y,
                    &being.hp);
        // A later line about the same uid replaces the earlier one.
        beings[uid] = being;
    }
    return beings;
}

TEST(TwoPlayersSoak, AgreeWithTheServerOnEverybodysPlaceAndHealth) {
    // Has to be set before the server starts, which takes it over with its environment.
    setenv("WALK_SECONDS", std::to_string(SoakSeconds()).c_str(), 1);
    const SampleServer server(ChangedServer("counting_server.lua"));
    // The number goes into Session.Play and into the random seed, 2 for Ann and 1 for Bob, so that
    // the two don't draw the same choices.
    const Player ann("Ann", server, wanderer, 1), bob("Bob", server, wanderer, 0);
    const auto isOver = [&] {
        const auto hasTold = [](const std::string& text) {
            return text.find("all told") != std::string::npos;
        };
        return hasTold(server.Log()) && hasTold(ann.Output()) && hasTold(bob.Output());
    };
    // Half a list would only give false alarms, so nothing is compared until all three have told
    // everything.
    ASSERT_TRUE(Eventually(isOver, 30))
        << ann.Output() << ann.Log() << bob.Output() << bob.Log() << server.Log();
    constexpr double mostUnits = 2.5;  // 10 cm
    for (const Player* player : {&ann, &bob}) {
        const std::map<unsigned, Being> seen = ReadBeings(player->Output());
        ASSERT_FALSE(seen.empty());
        // The client prints its own current level with each being, so the first speaks for all.
        const int level = seen.begin()->second.level;  // he may have walked through a gate
        for (const auto& [uid, being] : ReadBeings(server.Log())) {
            if (being.level != level) continue;
            const auto found = seen.find(uid);
            ASSERT_NE(found, seen.end()) << uid;
            const Being& shown = found->second;
            // Off by 2 and 1 is about 2.24 and passes; off by 2 and 2 is about 2.83 and fails.
            EXPECT_LE(std::hypot(being.x - shown.x, being.y - shown.y), mostUnits)
                << uid << ": " << being.x << ", " << being.y << "; seen at " << shown.x << ", " << shown.y;
            EXPECT_EQ(being.hp, shown.hp) << uid;
        }
        // Agreement about a nearly empty list would show little.
        EXPECT_GT(seen.size(), 5);
    }
}

}  // namespace
