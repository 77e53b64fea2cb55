/*
 * Each test starts in level 1002 with the server inside the client. It changes the server's state
 * through Lua, lets frames run, and then looks at the bodies in the client's scene or asks Lua
 * again. Lua globals such as `wolf` or `touch` carry values from one chunk to the next, while C++
 * reads the scene itself. Frames have to run between a change on the server and a look at the
 * scene, since the client hears of the change by message and bodies take time to load.
 */
#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "data/env_var.h"
#include "effects/image/image_effects.h"
#include "engine/animation/animator.h"
#include "engine/physics/rigid_body.h"
#include "entity/manager/entity_manager.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"

namespace {

class ForestTest : public InLevel {
  protected:
    // `who` is a Lua expression for anything with a `uid`: a being of the server, or a table made
    // for the purpose, as `twin` below. The entity must have appeared to the client already. The
    // body is looked up anew at each call, because a change of level or a revival may bring
    // another.
    static const engine::SceneObject* Body(const std::string& who) {
        const auto uid = WholeGame::Ask<uint32_t>(who + ".uid");
        return EntityManager::Instance()->FindProxy(uid)->Owner();
    }
};

TEST_F(ForestTest, WolvesFallWithTheBlowThatKillsThemAndGetUpWhole) {
    // Raised before the wolf dies, since the test waits for its bones to go over to physics.
    const_cast<EnvVar&>(game::Env()).DeadRagdollRate = 1;
    WholeGame::Run(R"lua(
        local here = server.hero.place
        wolf = server.Settle(3001, 1002, here.x + 50, here.y, 0)
        server.world.Show(wolf))lua");
    Play(1);
    const auto* hip = Body("wolf")->FindDeep("Bip001")->GetComponent<engine::RigidBody>();
    // The height of the hip while the wolf stands, to compare the fallen one with.
    const float standing = hip->GetTransform()->Position().y;
    WholeGame::Run("server.hero.attack = 999 server.fights.Cast(server.hero, 10101, wolf)");
    // The hip is kinematic as long as animation leads it. The change to physics is awaited first,
    // so that rest means the end of the fall and not the time before it.
    PlayUntil([&] { return !hip->IsKinematic(); });
    PlayUntil([&] { return hip->IsResting(); });
    // From the root of the body to its hip: the hip must have sunk by more than 0.2, yet lie above
    // the root and within 3 of it.
    const engine::Vec3 way = hip->GetTransform()->Position() - Body("wolf")->GetTransform()->Position();
    EXPECT_LT(hip->GetTransform()->Position().y, standing - 0.2f);
    EXPECT_GT(way.y, 0) << "on the ground";
    EXPECT_LT(engine::Length(way), 3);

    PlayUntil("wolf.hp > 0");
    Play(1);
    // Looked up again, as the wolf that gets up need not have the body that fell.
    hip = Body("wolf")->FindDeep("Bip001")->GetComponent<engine::RigidBody>();
    EXPECT_TRUE(hip->IsKinematic());
    // About 0.6 above the root is a standing hip again, so the pose of the fall is gone.
    EXPECT_NEAR(hip->GetTransform()->Position().y - Body("wolf")->GetTransform()->Position().y, 0.6f, 0.1f);
}

TEST_F(ForestTest, TheHunterLeavesTheWolvesToWhoeverIsAboutToLearnToFight) {
    // A place on the server becomes a scene position by place / 25 - 100, so 2000, 2350 is x -20,
    // z -6. `slain` is counted by the server's own event, whoever does the killing.
    WholeGame::Run(R"lua(
        server.hero.lessons, slain = {"Accept"}, 0
        server.world.Enter(server.hero, 1002, 2000, 2350)
        server.fights.onKilled:Add(function() slain = slain + 1 end))lua");
    Play(20);  // what has begun already
    WholeGame::Run("slain = 0");
    Play(40);
    EXPECT_EQ(WholeGame::Ask<int>("slain"), 0);
    // The one thing that changes is the list of lessons, so the kills that follow are due to it.
    WholeGame::Run("table.insert(server.hero.lessons, 'Fight')");
    PlayUntil("slain > 0");
}

TEST_F(ForestTest, WhoeverMountsOnTheRunSitsAndRidesOn) {
    // Frames without a mount are passed over. The height of the hip counts from the third frame
    // on, and each frame in which the stag isn't in "run-01" counts as standing. The dragging
    // stays on, so the hero runs before, during and after mounting.
    WholeGame::Run(R"lua(
        highest, framesOfStanding, frames = 0, 0, 0
        LateUpdateBeat:Add(function()
            local hero = EntityManager.Instance:FindActor(server.hero.uid)
            local stag = hero.AnimCom.RideHelper
            if IsNull(stag) then return end
            frames = frames + 1
            if frames > 2 then highest = math.max(highest, hero.AnimatorHelper.Animator:FindBone("Bip001").transform.localPosition.y) end
            if not stag.Animator:CurrentState(0):IsName "run-01" then framesOfStanding = framesOfStanding + 1 end
        end)
        InputManager.Instance:UpdateDragging(Vector3(1, 0, 0)))lua");
    Play(0.5);
    WholeGame::Run("server.heroes.Ride(server.hero, 300002)");
    PlayUntil("frames > 30");
    EXPECT_LT(WholeGame::Ask<float>("highest"), 0.4f);
    // Up to nine frames are left for the change into the run.
    EXPECT_LT(WholeGame::Ask<int>("framesOfStanding"), 10);
}

// Whoever steps aside isn't hit.
TEST_F(ForestTest, JelliesThrowWhatTheServerKnowsOf) {
    // The jelly sits 120 / 25 = 4.8 units away. `closest` begins at 99, so that the first ball
    // seen replaces it.
    WholeGame::Run(R"lua(
        local here, entities = server.hero.place, EntityManager.Instance
        jelly = server.Settle(3003, 1002, here.x + 120, here.y, 0)
        server.world.Show(jelly)
        jelly.enemy, before, seen, closest = server.hero, server.hero.hp, 0, 99
        UpdateBeat:Add(function()
            for uid = 0x40000001, 0x40000020 do -- what a ball looks like may load for longer than the first one flies
                local ball = entities:FindMissile(uid)
                if ball then
                    seen = seen + 1
                    closest = math.min(closest, Vector3.Distance(ball.Proxy.transform.position, entities:FindActorTransform(server.hero.uid).position))
                end
            end
        end))lua");
    // The lost hp is the server's view and the distance is the client's: the ball must arrive in
    // both.
    PlayUntil("server.hero.hp < before and closest < 1.2");
    Play(0.5);
    // Counts frames with a ball rather than balls, so a single ball seen for six frames is enough.
    EXPECT_GT(WholeGame::Ask<int>("seen"), 5);
    EXPECT_TRUE(WholeGame::Ask<bool>("EntityManager.Instance:FindMissile(0x40000001) == nil"));
    // The hero is moved 300 / 25 = 12 units away in the same chunk as the launch, before the ball
    // has flown for a frame. `hasHit` stays nil unless the callback runs.
    WholeGame::Run(R"lua(
        jelly.hp = 0
        before = server.hero.hp
        require "missiles".Launch(jelly, 1, function() hasHit = true end)
        server.world.Enter(server.hero, 1002, jelly.place.x, jelly.place.y + 300))lua");
    Play(3);
    EXPECT_TRUE(WholeGame::Ask<bool>("not hasHit"));
}

// Into other planes and levels, until he dies or it is over.
TEST_F(ForestTest, TheBlessingOfTheStonesStaysOnAHero) {
    const auto shines = [] {
        const engine::SceneObject* light = Body("server.hero")->FindDeep("Blessing");
        return light && light->IsActiveInHierarchy();
    };
    WholeGame::Run("server.heroes.Bless(server.hero, 1)");
    PlayUntil(shines);
    // The id of the level may change while the level still loads, so both are awaited before the
    // light is looked for on what may be a new body.
    for (const std::string level : {"1004", "1001", "1002"}) {
        WholeGame::Run("server.world.EnterBirthPlace(server.hero, " + level + ")");
        PlayUntil("LevelManager.Instance.CurrentLevelId == " + level +
                  " and not GameStateManager.Instance.IsLoading");
        PlayUntil(shines);
    }
    WholeGame::Run("server.heroes.EndBlessing(server.hero)");
    PlayUntil([&] { return !shines(); });
}

// Everybody sees it, and it ends by death and at the edge of the forest.
TEST_F(ForestTest, TheMushroomsMakeAWolfOfAHeroForAWhile) {
    // Told by a bone of the wolf's skeleton, which has to be active along with all its parents.
    const auto isWolf = [](const char* who) {
        const engine::SceneObject* paw = Body(who)->FindDeep("Bip001 L F Upper");
        return paw && paw->IsActiveInHierarchy();
    };
    // The skill is the player's own, whoever `who` is. Asked about the twin, this holds because
    // both are changed at the same time.
    const auto becomes = [&](bool wolf, const char* who = "server.hero") {
        PlayUntil([&] { return isWolf(who) == wolf; });
        EXPECT_EQ(WholeGame::Ask<int>("require 'Game/Skills'.Mine()[1]"), wolf ? 20001 : 10101);
    };
    const auto eat = [] { WholeGame::Run("server.heroes.Bless(server.hero, 2)"); };
    const auto enter = [](const std::string& level) {
        WholeGame::Run("server.world.EnterBirthPlace(server.hero, " + level + ")");
        PlayUntil("LevelManager.Instance.CurrentLevelId == " + level +
                  " and not GameStateManager.Instance.IsLoading");
        Play(2);
    };
    // ShowDouble returns a mere uid, and the table around it lets Body find the twin. 1250, 2500
    // is x -50, z 0, and the walk below leads 4.6 units on to where the button shows.
    WholeGame::Run(R"lua(
        server.world.Enter(server.hero, 1002, 1250, 2500)
        twin = {uid = server.ShowDouble()}
        touch = SceneObject.FindByName "MainWindowX":Find "touch")lua");
    Play(1);
    EXPECT_FALSE(WholeGame::Ask<bool>("touch.active"));
    WholeGame::Run("InputManager.Instance:MoveTo(Vector3(-50, 0, 4.6))");
    PlayUntil("touch.active");
    WholeGame::Run("touch:GetComponent(Button):Click()");
    becomes(true);
    becomes(true, "twin");
    Play(1);  // of a minute
    // A text that begins with 0:5 has 50 to 59 seconds left.
    EXPECT_TRUE(
        WholeGame::Ask<bool>("SceneObject.FindByName 'MainWindowX':Find "
                             "'auras/aura1/time':GetComponent(Text).text:find '^0:5' ~= nil"));

    // All stand 80 / 25 = 3.2 units off in x, and 1.2, 2.4 and 3.6 units off in y. The middle one
    // becomes the target.
    WholeGame::Run(R"lua(
        local here = server.hero.place
        wolves = {}
        for i = 1, 3 do
            wolves[i] = server.Settle(3001, 1002, here.x + 80, here.y + 30 * i, 0)
            server.world.Show(wolves[i])
        end)lua");
    Play(1);
    const engine::Vec3 before = Body("server.hero")->GetTransform()->Position();
    WholeGame::Run(R"lua(
        SkillMonitor.Instance:LockTarget(EntityManager.Instance:FindActor(wolves[2].uid))
        SkillMonitor.Instance:TryTriggerSkill(20011, false))lua");
    // Away by more than 2 and then back within 0.5. The second wait alone would be over before he
    // has moved.
    PlayUntil([&] { return engine::Distance(Body("server.hero")->GetTransform()->Position(), before) > 2; });
    PlayUntil(
        [&] { return engine::Distance(Body("server.hero")->GetTransform()->Position(), before) < 0.5f; });
    // The wolves beside the target must be hurt too.
    for (const char* wolf : {"1", "2", "3"})
        EXPECT_TRUE(WholeGame::Ask<bool>(std::string("wolves[") + wolf + "].hp < 120")) << wolf;
    WholeGame::Run("for _, wolf in ipairs(wolves) do wolf.enemy = nil end");

    // The plane 1004 keeps the spell, level 1001 ends it, and the way back to 1002 doesn't restore
    // it.
    enter("1004");
    becomes(true);
    enter("1001");
    becomes(false);
    enter("1002");
    becomes(false);

    eat();
    becomes(true);
    WholeGame::Run(R"lua(
        wolves[1].attack = 99999
        server.fights.Cast(wolves[1], 10001, server.hero))lua");
    becomes(false);
    PlayUntil("server.hero.hp > 0");

    eat();
    becomes(true);
    // `isThere` is still true from the fixture's own start, so it is cleared before the new
    // session. The spell must outlast the log-out, until skill 20013 ends it.
    WholeGame::Run(R"lua(
        local Session = require "Network/Session"
        isThere = false
        StartRoutine(function()
            Session.End()
            while not UIManager.Instance:IsOpen "LoginWindowV2" do WaitFrames(1) end
            isThere = Session.Play(0, "Player", 1)
        end))lua");
    PlayUntil("isThere");
    becomes(true);
    WholeGame::Run("SkillMonitor.Instance:TryTriggerSkill(20013, false)");
    becomes(false);
}

TEST_F(ForestTest, NobodyIsOfferedWhatHeHasLeftByDeath) {
    WholeGame::Run(R"lua(
        server.world.Enter(server.hero, 1002, 1250, 2640)
        touch = SceneObject.FindByName "MainWindowX":Find "touch")lua");
    PlayUntil("touch.active");
    // With 1 hp left a single bite kills him, on the very spot where the button was offered.
    WholeGame::Run(R"lua(
        server.hero.hp = 1
        server.fights.Cast(server.Settle(3001, 1002, 1250, 2640, 0), 10001, server.hero))lua");
    // Both waits are needed, in this order: his hp is above 0 before the bite as well.
    PlayUntil("server.hero.hp == 0");
    PlayUntil("server.hero.hp > 0");
    Play(1);
    EXPECT_FALSE(WholeGame::Ask<bool>("touch.active"));
}

TEST_F(ForestTest, OnlyTheBlessedSeeTheWatchmanAtTheOldStones) {
    WholeGame::Run("server.world.EnterBirthPlace(server.hero, 1004)");
    PlayUntil("LevelManager.Instance.CurrentLevelId == 1004 and not GameStateManager.Instance.IsLoading");
    // The client knows the watchman before he can be seen. Only his uid is kept, in a table that
    // Body can ask.
    WholeGame::Run(R"lua(
        for uid, who in pairs(require "Game/World".known) do if who.npc == 2005 then watchman = {uid = uid} end end)lua");
    // Name and body must agree at every call, so a name over nobody fails here, whatever the
    // caller expects.
    const auto isSeen = [] {
        const bool hasName = WholeGame::Ask<bool>(R"lua((function()
            local board = require "Game/World".boards[watchman.uid]
            return board ~= nil and board.name.enabled and board.name.sceneObject.activeInHierarchy end)())lua");
        const engine::SceneObject* face = Body("watchman")->FindDeep("HeadMale");
        const bool hasBody = face && face->IsActiveInHierarchy();
        EXPECT_EQ(hasName, hasBody);
        return hasBody;
    };
    Play(2);
    EXPECT_FALSE(isSeen());
    WholeGame::Run("server.heroes.Bless(server.hero, 1)");
    Play(1);
    EXPECT_TRUE(isSeen());
    WholeGame::Run("server.heroes.EndBlessing(server.hero)");
    Play(1);
    EXPECT_FALSE(isSeen());
}

// Moonlight lies on the old stones, and the dead see no colours. One fades before the other comes, however fast he is.
TEST_F(ForestTest, NoColoursSnap) {
    const ColorFilter* colors = CameraManager::Instance()->PlayerCamera()->CF();
    float shown = 0, widestStep = 0;
    // Runs the frames itself, since Play would hide the values in between. The widest step from
    // one frame to the next is kept over all calls.
    const auto watch = [&](double seconds) {
        constexpr double frame = 1.0 / 30;
        for (double time = 0; time < seconds; time += frame) {
            engine::RunFrame(frame);
            const float before = std::exchange(shown, colors->_FadeFX);
            widestStep = std::max(widestStep, std::abs(shown - before));
        }
    };
    // 0.4 seconds are meant to be too short for a fade, so each change of place comes upon one
    // that is still going on.
    for (const char* place : {"1004, 2900, 2700", "1002, 2900, 2500", "1004, 2900, 2700"}) {
        WholeGame::Run("server.world.Enter(server.hero, " + std::string(place) + ")");
        watch(0.4);
    }
    watch(3);
    EXPECT_GT(shown, 0.5f) << "moonlight";
    // The wolf stands 10 / 25 = 0.4 units away. Death needs another filter, which may come only
    // when the moonlight has faded.
    WholeGame::Run(
        "server.hero.hp = 1 server.fights.Cast(server.Settle(3001, 1004, 2900, 2710, 0), 10001, "
        "server.hero)");
    watch(3);
    EXPECT_EQ(colors->filterchoice, ColorFilter::filters::BlackAndWhite_Orange);
    WholeGame::Run("server.world.Enter(server.hero, 1002, 2900, 2500)");
    watch(4);
    EXPECT_EQ(shown, 0);
    // With less than 0.1 in a frame, a fade between 0 and 1 takes more than ten frames.
    EXPECT_LT(widestStep, 0.1f);
}

}  // namespace
