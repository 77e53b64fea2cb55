/*
 * Plays the sample server over real sockets, with players written in Lua. A frame is a two-byte
 * id, a two-byte length that includes these 4 bytes, and a protobuf payload, low bytes first. A
 * request with a serial puts it before the payload, and its answer comes under id 0 with the same
 * serial. Get throws away what it passes over while it looks for a name, so a test must ask for
 * messages in the order in which they arrive.
 */
#include "sample_server.h"

#include <gtest/gtest.h>

#include "engine/base/file.h"
#include "engine/script/file_loader.h"
#include "engine/script/state.h"

namespace {

// Players who talk to the server directly.
constexpr std::string_view players = R"(
    local pb, ids = require "pb", require "Game/Messages"
    socket = require "socket.core"
    pb.parse(protocol, "game.proto")
    local names = {}
    for name, id in pairs(ids) do names[id] = name end
    local function Number(value) return string.char(value % 256, math.floor(value / 256)) end

    Player = {}
    Player.__index = Player
    function Player.Connect()
        local player = setmetatable({socket = socket.tcp4()}, Player)
        player.socket:settimeout(60)
        assert(player.socket:connect("127.0.0.1", port))
        return player
    end
    function Player:SendBytes(bytes) self.socket:send(bytes) end
    function Player:Send(name, message, serial)
        local payload = (serial and Number(serial) or "") .. pb.encode("Game." .. name, message)
        self:SendBytes(Number(ids[name]) .. Number(#payload + 4) .. payload)
    end
    -- The next message of that name, whatever else happens. With a serial it is the answer to a request.
    function Player:Get(name, serial)
        while socket.gettime() < ends do
            local id1, id2, size1, size2 = assert(self.socket:receive(4), "no " .. name):byte(1, 4)
            local id, payload = id1 + 256 * id2, self.socket:receive(size1 + 256 * size2 - 4)
            if serial and id == 0 and payload:sub(1, 2) == Number(serial) then
                return pb.decode("Game." .. name, payload:sub(3))
            elseif not serial and names[id] == name then
                return pb.decode("Game." .. name, payload)
            end
        end
        error("no " .. name) -- others still tell of themselves
    end
    -- The next of that name that is about somebody. The others of the level have lives of their own.
    function Player:GetOf(who, name)
        while true do
            local message = self:Get(name)
            if (message.uid or message.player.uid) == who.entered.self.uid then return message end
        end
    end
    function Player.Join(name, role, look)
        local player = Player.Connect()
        player:Send("Login", {name = name})
        player.welcome = player:Get "Welcome"
        player:Send("ChooseRole", {role = role, look = look})
        player:Send("EnterLevel", {level = 1001})
        player.entered = player:Get "Entered"
        return player
    end
)";

// Starts a server for each test and loads the players into a Lua state. Lua globals such as ann
// last from one Run to the next within a test, while locals end with their Run.
class SampleServerTest : public testing::Test {
  protected:
    SampleServerTest() {
        // This has to come before players is run, which requires Game/Messages.
        files.AddSearchFolder(SourcePath("sample/content/Assets/Lua"));
        scripts.Globals().Set("port", server.Port());
        scripts.Globals().Set(
            "protocol",
            engine::ReadFile(SourcePath("sample/content/Assets/Lua/Protos/game.proto")).value_or(""));
        scripts.RunText(players, "players");
    }
    // Returns the script's result as text, or the error's text if it throws, so that a failed
    // assert shows up in the comparison with its reason.
    std::string Run(std::string_view text) {
        // Get reads this global as its deadline, and each Run starts it afresh. It is looked at
        // between messages only; a single receive is bounded by the socket's own 60 seconds.
        scripts.RunText("ends = socket.gettime() + 120", "test");
        try {
            return scripts.RunText<engine::script::Value>(text, "test").Text();
        } catch (const engine::script::ScriptError& error) {
            return error.what();
        }
    }

    SampleServer server;
    engine::script::FileLoader files;
    engine::script::State scripts;
};

TEST_F(SampleServerTest, PlayersSeeEachOther) {
    // Ann was there first, so Bob finds her in his Entered, while she hears of him through
    // Appeared. The result is the number of her roles, the flag and his name in one string.
    EXPECT_EQ(Run(R"(
        ann, bob = Player.Join("Ann", 0), Player.Join("鲍勃", 1)
        local isThere = false
        for _, other in ipairs(bob.entered.others) do isThere = isThere or other.name == "Ann" end
        return #ann.welcome.roles .. tostring(isThere) .. ann:GetOf(bob, "Appeared").player.name)"),
              "2true鲍勃");
    // A direction of 8193 comes back as 1, so it is reduced and not refused.
    EXPECT_EQ(Run(R"(
        ann:Send("Move", {x = 2600, y = 2500, direction = 8193})
        local moved = bob:GetOf(ann, "Moved")
        return moved.place.x .. " " .. moved.place.direction)"),
              "2600 1");
    // Ann stands at 2600 since the Run before, and a step of 1400 must leave her there.
    EXPECT_EQ(Run("ann:Send('Move', {x = 4000, y = 2500}) return ann:GetOf(ann, 'Moved').place.x"), "2600")
        << "too far for one step";
    // 513 is sent as the bytes 1 and 2, which differ, so a swapped order would be noticed. The
    // server's own players are not among the names.
    EXPECT_EQ(Run("ann:Send('WhoIsOnline', {}, 513) return table.concat(ann:Get('Online', 513).names, ' ')"),
              "Ann 鲍勃");
    // GetOf throws when nothing comes and doesn't return nil, so a missing Left would show as an
    // error text.
    EXPECT_EQ(Run("bob.socket:close() return ann:GetOf(bob, 'Left') ~= nil"), "true");
}

// A phone that changes networks is back before the server misses it.
TEST_F(SampleServerTest, WhoeverHasLostHisConnectionTakesUpHisPlace) {
    // The key from Ann's welcome lets a second connection take over while the first is still open.
    // Bob then sees the old uid leave, and the loop reads the old socket until it yields nothing
    // more. The thief shows that the key works once: used again, it gets the answer for a name
    // that is taken.
    EXPECT_EQ(Run(R"(
        ann, bob = Player.Join("Ann", 0), Player.Join("Bob", 0)
        again = Player.Connect()
        again:Send("Login", {name = "Ann", key = ann.welcome.key})
        again:Get "Welcome"
        assert(bob:Get("Left").uid == ann.entered.self.uid)
        while ann.socket:receive(1) do end
        thief = Player.Connect()
        thief:Send("Login", {name = "Ann", key = ann.welcome.key})
        return thief:Get("Refused").reason)"),
              "这个名字已经有人用了");
}

TEST_F(SampleServerTest, AKilledServerForgetsNothingThatItHasTold) {
    // The result is two numbers side by side: 3 left in the slot after 2 were sold, and 2 members
    // in the team. Nobody else has joined, so others[1] is one of the server's own players, who
    // accepts without being asked twice.
    EXPECT_EQ(Run(R"(
        ann = Player.Join("Ann", 1, {face = 2, hair = 3, clothes = 3})
        ann:Get "Bag"
        ann:Send("Sell", {slot = 1, count = 2})
        local left = ann:Get("Bag").items[1].count
        ann:Send("JoinTeam", {uid = ann.entered.others[1].uid})
        return left .. #ann:Get("Team").members)"),
              "32");
    // Kill drops the process without the End that Restart would call. The port belongs to the
    // SampleServer object and stays the same, so the scripts' port remains right.
    server.Kill();
    server.Start();
    // Bob joins first so that he sees Ann appear. She asks for the look 1 1 1 but keeps 2 3 3 from
    // before, in her list of roles, in her own entry and in what Bob is told. Role 1 is roles[2]
    // because Lua counts from 1. The 3 items are still there, but the team is gone, hence the 0 at
    // the end.
    EXPECT_EQ(Run(R"(
        bob = Player.Join("Bob", 0)
        ann = Player.Join("Ann", 1, {face = 1, hair = 1, clothes = 1})
        local looks = {ann.welcome.roles[2].look, ann.entered.self.look, bob:GetOf(ann, "Appeared").player.look}
        local all = ann:Get("Bag").items[1].count
        for _, look in ipairs(looks) do all = all .. " " .. look.face .. look.hair .. look.clothes end
        return all .. " " .. #ann:Get("Team").members)"),
              "3 233 233 233 0");
}

TEST_F(SampleServerTest, AsManyAsComeStandApart) {
    // Compares the place in each newcomer's Entered with those of everybody before him, 190 pairs
    // in all, and keeps the shortest distance.
    EXPECT_EQ(Run(R"(
        crowd = {}
        local least = 1000
        for i = 1, 20 do
            crowd[i] = Player.Join("P" .. i, i % 2)
            local place = crowd[i].entered.self.place
            for j = 1, i - 1 do
                local other = crowd[j].entered.self.place
                least = math.min(least, math.sqrt((place.x - other.x) ^ 2 + (place.y - other.y) ^ 2))
            end
        end
        return least >= 14)"),
              "true");
}

TEST_F(SampleServerTest, AWolfCanBeSlain) {
    // A blow counts only if it hit the wolf, as Hits may name another target. The loop waits for
    // Casts and Hits each time, so no cast is sent before the last one is settled. The final 0 is
    // the difference between the drop picked up and the one that fell; with fewer than 2 or more
    // than 6 blows the result would be "false".
    EXPECT_EQ(Run(R"(
        ann = Player.Join("Ann", 1)
        local wolf
        for _, creature in ipairs(ann.entered.creatures) do
            if creature.npc == 3001 then wolf = creature end
        end
        ann:Send("Cast", {spell = 10101, target = wolf.uid}) -- from too far away: nothing comes of it
        ann:Send("Move", {x = wolf.place.x, y = wolf.place.y})
        local blows, id = 0
        repeat
            ann:Send("Cast", {spell = 10101, target = wolf.uid})
            ann:GetOf(ann, "Casts")
            local hit = ann:GetOf(ann, "Hits")
            socket.sleep(0.45) -- then she can strike again
            if hit.target == wolf.uid then blows = blows + 1 end
        until hit.target == wolf.uid and hit.hp == 0
        assert(ann:Get("Died").uid == wolf.uid)
        local drop = ann:Get("Dropped")
        ann:Send("PickUp", {drops = {drop.drop}})
        return (blows >= 2 and blows <= 6) and ann:Get("PickedUp").drop - drop.drop)"),
              "0");
}

TEST_F(SampleServerTest, WhoJoinsPlayersAsksThemFirst) {
    // A Team without members can come before the one that counts, so the loop waits for a filled
    // one. Bob asks the server's player, but the question reaches Ann, who is in that player's
    // team. The result is 2 members and the name of who asked.
    EXPECT_EQ(Run(R"(
        ann = Player.Join("Ann", 0)
        local strolling = ann.entered.others[1].uid -- a player of the server's own, who takes anybody
        ann:Send("JoinTeam", {uid = strolling})
        local members
        repeat members = #ann:Get("Team").members until members > 0
        bob = Player.Join("Bob", 0)
        bob:Send("JoinTeam", {uid = strolling})
        return members .. ann:Get("TeamAsked").name)"),
              "2Bob");
}

TEST_F(SampleServerTest, WhoHasLeftATeamMayAskAgainAndWhoIsUnwelcomeHearsIt) {
    // Ask plays a whole round: Bob's request, the question to Ann and her answer. The loops wait
    // until Bob has seen the team made and dissolved, or the next request could be judged by the
    // old state. The first false is Ann's own refusal; the second comes although she sends no
    // answer.
    EXPECT_EQ(Run(R"(
        ann, bob = Player.Join("Ann", 0), Player.Join("Bob", 0)
        local function Ask(isWelcome)
            bob:Send("JoinTeam", {uid = ann.entered.self.uid})
            ann:Send("TeamAnswer", {uid = ann:Get("TeamAsked").uid, isWelcome = isWelcome})
        end
        Ask(true)
        repeat until #bob:Get("Team").members == 2
        bob:Send("LeaveTeam", {})
        repeat until #bob:Get("Team").members == 0
        Ask(false)
        local first = bob:Get("TeamAnswer").isWelcome
        bob:Send("JoinTeam", {uid = ann.entered.self.uid}) -- she isn't asked again so soon
        return tostring(first) .. tostring(bob:Get("TeamAnswer").isWelcome))"),
              "falsefalse");
}

TEST_F(SampleServerTest, WhoFindsATeamFullHearsIt) {
    // Ann, Bob, Cid and Dan make a team of 4, and Eve would be the fifth. The wait for 4 members
    // is needed because Ann's last answer and Eve's request travel over different connections, and
    // Eve's could arrive first.
    EXPECT_EQ(Run(R"(
        ann = Player.Join("Ann", 0)
        local function Follow(name)
            local player = Player.Join(name, 0)
            player:Send("JoinTeam", {uid = ann.entered.self.uid})
            return player
        end
        for _, name in ipairs {"Bob", "Cid", "Dan"} do
            Follow(name)
            ann:Send("TeamAnswer", {uid = ann:Get("TeamAsked").uid, isWelcome = true})
        end
        repeat until #ann:Get("Team").members == 4
        return tostring(Follow("Eve"):Get("TeamAnswer").isFull))"),
              "true");
}

TEST_F(SampleServerTest, AGateLeadsToTheForest) {
    // Bob stays behind and sees Ann move and then leave. Join has already used up her first
    // Entered, so the one read here is that of the new level.
    EXPECT_EQ(Run(R"(
        ann, bob = Player.Join("Ann", 0), Player.Join("Bob", 0)
        ann:Send("Move", {x = 3290, y = 2510})
        bob:GetOf(ann, "Moved")
        bob:GetOf(ann, "Left")
        return ann:Get("Entered").self.place.level)"),
              "1002");
}

TEST_F(SampleServerTest, WhoeverBreaksTheRulesMustLeave) {
    // Pairs of what a fresh connection p does and the reason it is refused with. In the raw frames
    // Lua reads the escapes as decimal, so \101 is the id of Login. The first claims 3 bytes, less
    // than its own header. In the second the payload announces a field of 9 bytes and ends there.
    const char* const cases[][2] = {
        {"p:Send('EnterLevel', {level = 1001})", "no role has been chosen"},
        {"p:Send('Move', {})", "not in a level"},
        {"p:Send('Login', {name = ''})", "名字要由 1 到 12 个汉字、字母或数字组成"},
        {"p:Send('Login', {name = '小明😀'})", "名字要由 1 到 12 个汉字、字母或数字组成"},
        {"p:Send('Login', {name = 'Ann'})", "这个名字已经有人用了"},
        {"p:Send('Login', {name = 'Eve'}) p:Get 'Welcome' p:Send('ChooseRole', {role = 9})",
         "there is no such role"},
        {"p:Send('Login', {name = 'Eve'}) p:Get 'Welcome' "
         "p:Send('ChooseRole', {role = 1, look = {face = 1, hair = 4, clothes = 1}})",
         "nobody looks like that"},
        {"p:Send('Welcome', {})", "unknown message 102"},
        {"p:SendBytes '\\101\\0\\3\\0'", "a frame of 3 bytes"},
        {"p:SendBytes '\\101\\0\\6\\0\\10\\9'", "damaged message Login"},
    };
    // Ann stays logged in throughout, which makes her name a taken one. Eve can come back in later
    // cases because her refused connection has given the name up.
    Run("ann = Player.Join('Ann', 0)");
    for (const auto& [script, reason] : cases) {
        // After the reason the socket must yield nothing more.
        EXPECT_EQ(
            Run(std::string("local p = Player.Connect() ") + script +
                " local reason = p:Get('Refused').reason assert(not p.socket:receive(1)) return reason"),
            reason);
    }
    // The server still serves Ann after all the refusals, and nobody refused is left in the list.
    EXPECT_EQ(Run("ann:Send('WhoIsOnline', {}, 1) return #ann:Get('Online', 1).names"), "1");
}

}  // namespace
