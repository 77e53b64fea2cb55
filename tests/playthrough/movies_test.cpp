// The sample's movies, ended in all ways at any moment: the player always has his game back.

#include <random>

#include "appearance/dress/dress_actor_loader.h"
#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/game_const.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cut_scene_manager.h"
#include "engine/base/time.h"
#include "engine/director/sequence.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/shader_globals.h"
#include "engine/platform/input.h"
#include "engine/ui/screen_points.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "ui/ui_manager.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

using Vosk::Manager::CutSceneManager;

class MoviesInTown : public InLevel {
  protected:
    MoviesInTown() : InLevel(1001) {}

    static CutSceneManager& Movies() { return *CutSceneManager::Instance(); }
    static engine::Vec3 Hero() { return game::PlayerRole()->Proxy()->GetTransform()->Position(); }

    // A level counts as entered when its id is there, the game plays and nothing loads any more;
    // the id alone could come before the rest. In the message just {0} is filled in, so 1002 gives
    // {level = 1002}.
    static void GoToLevel(int level) {
        WholeGame::Run(engine::Format("require 'Network/Link'.Send('EnterLevel', {level = {0}})", level));
        PlayUntil([=] {
            return LevelManager::Instance()->CurrentLevelId() == level && game::IsPlaying() &&
                   !LevelManager::Instance()->IsLevelLoading();
        });
        Play(0.5);
    }

    // With the thumb on the screen.
    static void WalkByJoystick() {
        // The middle is taken from the rectangle, since the stick's own origin needn't lie there,
        // and turned into a place on the screen as the UI camera sees it.
        const auto* stick = engine::World::Get().FindObject("MainWindowX")->Find("joystick");
        const engine::Rect rect = engine::RectOf(stick)->LocalRect();
        const engine::Vec2 middle = engine::WorldToScreenPoint(
            stick->GetTransform()->PointToWorld({rect.x + rect.width / 2, rect.y + rect.height / 2, 0}),
            UIManager::Instance()->UICamera());
        const engine::Vec3 before = Hero();
        using Kind = engine::InputEvent::Kind;
        // All steps carry the same number, so they belong to one finger: it goes down, is drawn 80
        // along y, stays there for half a second and is lifted on the spot.
        const auto touch = [&](Kind kind, float way) {
            engine::Input::Get().Inject(
                {.kind = kind, .number = 1, .position = middle + engine::Vec2(0, way)});
            Play(0.1);
        };
        touch(Kind::TouchBegan, 0);
        touch(Kind::TouchMoved, -80);
        Play(0.5);
        touch(Kind::TouchEnded, -80);
        EXPECT_GT(engine::HorizontalDistance(before, Hero()), 0.5f) << "the joystick moves nobody";
    }

    // Looks at what a movie may take from the player: touches, the UI camera, his own camera with
    // the layer of creatures, and the speed of time. The walk comes last and tries it out with a
    // real touch.
    static void ExpectThePlayerIsFree() {
        EXPECT_FALSE(Movies().CurCutscene());
        EXPECT_EQ(Movies().CurrentMovieName(), "");
        EXPECT_TRUE(UIManager::Instance()->IsUIRootCanvasActiveTouch());
        EXPECT_TRUE(UIManager::Instance()->UICamera()->IsEnabled());
        const PlayerCameraControl* rig = CameraManager::Instance()->PlayerCamera();
        const auto* camera = rig->GetComponent<engine::Camera>();
        EXPECT_FALSE(rig->ExternalControlling());
        EXPECT_TRUE(camera->IsActiveAndEnabled());
        // >> binds tighter than &, so the layer's bit is shifted down to the lowest place and then
        // tested.
        EXPECT_TRUE(camera->cullingMask >> GameConst::Layers::Creature & 1);
        EXPECT_EQ(engine::Time::Scale(), 1);
        WalkByJoystick();
    }
};

TEST_F(MoviesInTown, GiveThePlayerHisGameBackHoweverTheyEnd) {
    std::mt19937 dice(11);
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"the way out", [] { WholeGame::Run("require 'Game/Movies'.Skip()"); }},
        {"another level",
         [] { GoToLevel(LevelManager::Instance()->CurrentLevelId() == 1001 ? 1002 : 1001); }},
        {"its own end", [] { PlayUntil([] { return !Movies().CurCutscene(); }); }},
        {"a script", [] { Movies().ForceEndMovie(); }},
    };
    // i % 4 picks the way, i % 8 the span of time and i % 3 the movie. So in 16 rounds each way
    // comes four times, twice early and twice from the long span, and meets both movies. Round 5,
    // say, goes to another level after up to 12 seconds of Opening.
    for (int i = 0; i < 16; ++i) {
        const auto& [name, end] = ways[static_cast<size_t>(i) % std::size(ways)];
        // Half of them while its actors still load.
        const double seconds = std::uniform_real_distribution(0.0, i % 8 < 4 ? 0.3 : 12.0)(dice);
        SCOPED_TRACE(testing::Message() << name << " after " << seconds << " s");
        ASSERT_TRUE(Movies().PlayMovie(i % 3 ? "Opening" : "KingFalls"));
        Play(seconds);
        end();
        Play(0.1);
        ExpectThePlayerIsFree();
    }
}

TEST_F(MoviesInTown, PlayOnWithoutAnActorAndWithScriptsThatFail) {
    WholeGame::Run(
        "local function fail() error 'oops' end "
        "Game.Movies.Say, Game.Fight.OnEnterMovie, Game.Fight.OnExitMovie = fail, fail, fail");
    Movies().PlayMovie("Opening");
    // No time has been played since PlayMovie, so the loader has the other id before the game goes
    // on.
    const engine::SceneObject* odo = Movies().CurCutscene()->Owner()->Find("actors/odo");
    odo->GetComponent<DressActorLoader>()->templateId = 987654;
    Play(3);
    ASSERT_TRUE(Movies().CurCutscene());
    EXPECT_EQ(Movies().CurCutscene()->cutscene->State(), engine::SequenceState::Playing);
    Play(30);
    ExpectThePlayerIsFree();
}

// As a player does: he is new, looks on, and is taught afterwards; later he brings down the king of wolves.
TEST_F(MoviesInTown, AreSeenOnce) {
    WholeGame::Run(
        "Movies, Guides = require 'Game/Movies', require 'Game/Guides' "
        "Movies.areSkipped, Guides.areSkipped = false, false Guides.GoOn()");
    EXPECT_EQ(Movies().CurrentMovieName(), "Opening");
    Play(3);
    // The guide has to hold back while the movie runs; it is awaited after the Skip below.
    EXPECT_FALSE(UIManager::Instance()->HasGuide());
    const engine::Vec4 hero = engine::ShaderGlobals::GetVector(engine::PropertyId("_HeroPlace"));
    EXPECT_EQ(hero.w, 0) << "trees make room for him, who isn't seen";
    WholeGame::Run("Movies.Skip()");
    PlayUntil([] { return UIManager::Instance()->HasGuide(); });
    // The server hasn't heard of it.
    WholeGame::Run("Guides.SkipAll() Movies.areSkipped = false server.hero.lessons = {}");
    GoToLevel(1002);
    // The list was emptied above, so Opening stands in it again because the client has reported it
    // once more.
    EXPECT_EQ(WholeGame::Ask<std::string>("server.hero.lessons[1]"), "Opening");
    GoToLevel(1001);
    EXPECT_EQ(Movies().CurrentMovieName(), "");
    ExpectThePlayerIsFree();

    // king is a Lua global, since later chunks ask for him. He has one point of health left and is
    // struck by way of the player's own target and skill, not straight through the server's
    // fights.
    const auto bringDownTheKing = [] {
        WholeGame::Run(
            "local place = server.hero.place king = server.Settle(3002, 1001, place.x + 40, place.y, 0) "
            "king.maxHp, king.hp = 9999, 1 server.world.Show(king)");
        Play(2);
        WholeGame::Run(
            "SkillMonitor.Instance:LockTarget(EntityManager.Instance:FindActor(king.uid)) "
            "SkillMonitor.Instance:TryTriggerSkill(10101, true)");
        PlayUntil("king.hp <= 0");
    };
    bringDownTheKing();
    GoToLevel(1002);
    Play(3);
    EXPECT_EQ(Movies().CurrentMovieName(), "") << "he fell elsewhere";
    GoToLevel(1001);
    // The first fall in this loop is the first that the player stays to see, as he left the level
    // right after the one above. The second must pass without a movie.
    for (const char* movie : {"KingFalls", ""}) {
        bringDownTheKing();
        Play(4);
        EXPECT_EQ(Movies().CurrentMovieName(), movie);
        Play(12);
        EXPECT_EQ(Movies().CurrentMovieName(), "");
    }
}

}  // namespace
