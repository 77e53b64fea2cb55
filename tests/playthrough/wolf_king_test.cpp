/*
 * Fights the wolf king to see that the camera frames both fighters, steps back for the movie of
 * his fall and returns to its usual view, and that automatic play carries on through victory and
 * defeat. Scripts change the server's side and ask the client's side in the same Lua state, so a
 * test can move or kill somebody on the server and then play frames until the client shows it. The
 * Lua global king must be set before a script names it; Meet does so, and the last test does it
 * for itself.
 */
#include "camera/camera_manager.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cut_scene_manager.h"
#include "engine/director/sequence.h"
#include "engine/gfx/camera.h"
#include "in_level.h"

namespace {

class WolfKingTest : public InLevel {
  protected:
    // As a player comes, from the forest across the edge of the king's ground.
    static void Meet() {
        // The routine waits until the client has taken over the new place and finished loading. A
        // walk that began earlier would start from where the hero stood before.
        WholeGame::Run(R"lua(
            for _, being in pairs(server.world.beings) do king = being.npc == 3002 and being or king end
            server.world.Enter(server.hero, 1002, 3160, 3300)
            StartRoutine(function()
                local Session = require "Network/Session"
                while Session.self.place.x ~= 3160 or GameStateManager.Instance.IsLoading do WaitFrames(1) end
                Session.Walk(100, 0)
            end))lua");
        // He enters 1002 but must arrive in 1003, and passive mode tells that the framing has
        // begun. The seconds after it let the view settle before anybody measures it.
        PlayUntil("LevelManager.Instance.CurrentLevelId == 1003 and CameraManager.Instance.IsPassiveMode");
        Play(3);
    }
    // Asks for both, since leaving passive mode alone doesn't tell which mode follows it.
    static bool IsUsualView() {
        const CameraManager* cameras = CameraManager::Instance();
        return !cameras->IsPassiveMode() && cameras->ActiveMode() == CameraFollowType::Top;
    }
    // Takes a Lua expression such as king.uid, not the number itself, as the text is pasted into
    // the call.
    static void ExpectInPicture(const std::string& uid) {
        const auto place =
            WholeGame::Ask<engine::Vec3>("EntityManager.Instance:FindProxy(" + uid + ").transform.position");
        const engine::Vec3 shown =
            CameraManager::Instance()->PlayerCamera()->Camera()->WorldToViewportPoint(place);
        // The picture reaches from 0 to 1 both ways. Allowed are 0.2 to 0.8 across and 0.02 to
        // 0.98 upwards. Depth must be above 0, because a point behind the camera could have
        // fitting x and y, too.
        EXPECT_NEAR(shown.x, 0.5f, 0.3f) << uid;
        EXPECT_NEAR(shown.y, 0.5f, 0.48f) << uid;
        EXPECT_GT(shown.z, 0) << uid;
    }
};

TEST_F(WolfKingTest, TheCameraFramesHeroAndKingAndComesBack) {
    // Log-out comes last, because each round starts with Meet, which moves a hero who is in the
    // game.
    const std::pair<const char*, const char*> ends[] = {
        {"death of the king",
         "king.hp = 1; server.hero.attack = 999; server.fights.Cast(server.hero, 10101, king)"},
        {"flight", "server.world.Enter(server.hero, 1002, 3000, 3000)"},
        {"another level", "server.world.EnterBirthPlace(server.hero, 1001)"},
        {"log-out", "require 'Network/Session'.End()"},
    };
    for (const auto& [name, script] : ends) {
        SCOPED_TRACE(name);
        Meet();
        for (const char* x : {"3350", "3700", "3830"}) {  // from afar, close by, and behind him
            // His health is filled up at each place, so that the king's blows don't end the round
            // before it is measured.
            WholeGame::Run(std::string("server.hero.hp = 300; server.hero.place.x, server.hero.place.y = ") +
                           x + R"lua(, 3450
                server.world.Halt(server.hero))lua");
            Play(2);
            ExpectInPicture("server.hero.uid");
            ExpectInPicture("king.uid");
        }
        WholeGame::Run(script);
        // The usual view must be back before the next round, or Meet could take the old passive
        // mode for the new one.
        PlayUntil(IsUsualView);
    }
}

// Who comes back while his own fall is shown doesn't take the picture from it.
TEST_F(WolfKingTest, TheMovieOfHisFallHasThePictureForItself) {
    // Asks anew at each call, and gives null when no movie is on.
    const auto movie = [] { return Vosk::Manager::CutSceneManager::Instance()->CurCutscene(); };
    Meet();
    // Movies are switched on for this, and the opening counts as seen, so that it doesn't play
    // instead.
    WholeGame::Run(R"lua(
        local Movies = require "Game/Movies"
        Movies.areSkipped, Movies.seen.Opening = false, true
        king.hp, server.hero.attack = 1, 999
        server.fights.Cast(server.hero, 10101, king))lua");
    // A movie may be there before it plays, so its state is awaited as well.
    PlayUntil([&] { return movie() && movie()->cutscene->State() == engine::SequenceState::Playing; });
    const auto* camera = CameraManager::Instance()->PlayerCamera()->Camera();
    Play(1);
    EXPECT_FALSE(CameraManager::Instance()->IsPassiveMode());
    // Brings the king back on the server in the middle of the movie, which would be a reason to
    // frame him again.
    WholeGame::Run("server.world.Settle(king) server.world.Show(king)");
    Play(2);
    // Stops here if the movie is over already, as the next check would then say nothing.
    ASSERT_TRUE(movie());
    EXPECT_FALSE(camera->IsActiveAndEnabled());
    // Once it has ended, the player's camera is on again and frames the king who came back in the
    // meantime.
    PlayUntil([&] { return !movie(); });
    Play(3);
    EXPECT_TRUE(camera->IsActiveAndEnabled());
    ExpectInPicture("server.hero.uid");
    ExpectInPicture("king.uid");
    WholeGame::Run("server.world.Enter(server.hero, 1002, 3000, 3000)");
    PlayUntil(IsUsualView);
}

// Fight.OnDie is wrapped so that the client shows the death three seconds late. The high defence
// keeps the hero alive until then.
TEST_F(WolfKingTest, AutomaticPlayStaysForTheMovieOfHisFall) {
    Meet();
    WholeGame::Run(R"lua(
        local Movies = require "Game/Movies"
        Movies.areSkipped, Movies.seen.Opening = false, true
        local Fight = require "Game/Fight"
        local OnDie = Fight.OnDie
        function Fight.OnDie(uid) -- a slow device shows it later
            StartRoutine(function()
                Wait(3)
                OnDie(uid)
            end)
        end
        king.hp, server.hero.attack, server.hero.defence = 1, 999, 9999
        server.fights.Cast(server.hero, 10101, king))lua");
    PlayUntil("king.hp == 0");
    Play(0.1);
    // Given 0.1 seconds after the death, well within the three, so that automatic play has a
    // reason to leave before the movie. If it did, the wait for KingFalls would fail.
    WholeGame::Run("AIManagerX.Instance:AddTarget_TalkNpc(2001, 1001)");
    PlayUntil("Vosk.Manager.CutSceneManager.Instance.CurrentMovieName == 'KingFalls'");
}

// The hero is too weak at first. On a slow device he may hear that he is up again before he has seen himself fall.
TEST_F(WolfKingTest, AutomaticPlayGoesOnAfterADefeat) {
    // Server and client are both told of quest 5, and the routine traces it only once the client
    // knows it. wasBeaten is noted in each update and kept, because the hero's health is at 0 only
    // for a while.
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
    // Runs frames of a fixed 0.3 seconds itself, as their length is the point here. It stops when
    // the king falls, or after 1000 frames.
    for (int i = 0; i < 1000 && WholeGame::Ask<bool>("king.hp > 0"); ++i) engine::RunFrame(slow);
    // A victory without a defeat before it wouldn't count, as it would show nothing about going
    // on.
    EXPECT_TRUE(WholeGame::Ask<bool>("king.hp <= 0 and wasBeaten"));
}

}  // namespace
