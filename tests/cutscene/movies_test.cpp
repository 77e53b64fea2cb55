// Movies from the call to the last script, and what the player has again however they end.

#include "../ui/window_stage.h"
#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/cutscene_load_actor.h"
#include "cutscene/cutscenes_director.h"
#include "effects/lighting/light_manager.h"
#include "engine/base/time.h"
#include "engine/director/sequence.h"
#include "entity/manager/entity_manager.h"
#include "hud/guide/guide_manager.h"
#include "ui/scripts/lua_ui_controller.h"
#include "world/level_manager.h"

namespace {

using engine::SceneObject;
using Vosk::Manager::CutSceneManager;
using Vosk::Manager::GameMovieState;

// A movie of a second with a window of its own.
std::string Movie(const std::string& cutscene, const std::string& slots = "") {
    // Both arguments are pasted into the JSON as they are. The first stands before another field,
    // so it must be empty or end with a comma; slots follows the window in the list of children,
    // so it must be empty or begin with one.
    return R"({"Sequence": {"duration": 1}, "CutSceneControl": {)" + cutscene +
           R"("autoOffOnUI": true, "uiLogicCtrl": "window"}, "children": [{"name": "window", "size": [9, 9],
                "LuaUIController": {"UITemplateName": "MovieWindow"}})" +
           slots + "]}";
}

// Gives the control its sequence. Empty.prefab is built without this, which leaves its control
// nothing to play.
constexpr const char* played = R"("cutscene": ".", )";

// The table chains first, second and third through nextMovies, while the other rows each stand for
// one way in which a movie can't run its usual course. The clientUse column comes back as the
// second argument of OnEndMovie, so "end:first,7" is the end of the series that began with first.
class MoviesTest : public WindowStage {
  protected:
    MoviesTest()
        : WindowStage(
              {{"Assets/GameRoot/Config/StaticData/Tables/movieTable.csv",
                "Id,path,delayPlay,clientUse,usePlayerCamera,nextMovies\n"
                "first,Assets/Movie.prefab,0,7,1,second\nsecond,Assets/Movie.prefab,0.5,8,0,third\n"
                "third,Assets/Movie.prefab,0,9,0,\nlost,Assets/Movie.prefab:missing,0,0,0,\n"
                "toNowhere,Assets/Movie.prefab,0,1,0,lost\nunplayable,Assets/Empty.prefab,0,2,0,\n"
                "waiting,Assets/Waiting.prefab,0,3,0,\nheld,Assets/Held.prefab,0,5,0,\ntimeline,Assets/"
                "Timeline.prefab,0,4,0,\n"},
               {"Assets/Timeline.prefab.json", R"({"Sequence": {"duration": 1}, "TimeLineDestroySelf": {}})"},
               {"Assets/Movie.prefab.json", Movie(played)},
               {"Assets/Empty.prefab.json", Movie("")},
               {"Assets/Held.prefab.json", Movie(std::string(played) + R"("directorControlPlay": true, )")},
               {"Assets/Waiting.prefab.json",
                Movie(played, R"(, {"name": "npc", "CutsceneLoadActor": {"bindProxyInGame": true}})")},
               {"Assets/Lua/Refactoring/UI/Movie/MovieWindowCtrl.lua", "return Window 'Movie'"}}) {
        SceneObject* object = SceneObject::Create("more managers");
        // One test changes the scene while a movie plays, and the managers have to outlive that to
        // clean up after it.
        object->SurviveSceneChanges();
        object->AddComponent<EntityManager>();
        object->AddComponent<LevelManager>();
        object->AddComponent<InputManager>();
        object->AddComponent<LightManager>();
        object->AddComponent<GuideManager>();
        object->AddComponent<AIManagerX>();
        movies = object->AddComponent<CutSceneManager>();
        // Each noted function writes its name and its arguments to the log and then looks for a
        // hook of the same name. The lookup happens at the call, so a test can set a hook later
        // and act from inside a callback. The name includes the colon where there is one, as in
        // hooks['play:'].
        Run("local function note(name) return function(...) log = log .. name .. table.concat({...}, ',') "
            ".. ' ' local hook = hooks[name] if hook then hook() end end end "
            "Game = {Fight = {OnPlayMovie = note 'play:', OnEndMovie = note 'end:', "
            "OnEnterMovie = note 'enter', OnExitMovie = note 'exit'}}");
        Step();
        CutSceneManager::Instance();
    }
    // Thirty frames count as a second, so 0.5 makes 15.
    static void Play(double seconds) { Step(static_cast<int>(std::lround(seconds * 30))); }
    // Gathers what a movie takes from the player and must give back: the current cutscene, the
    // state and the name are empty again, the UI takes touches and time runs at its normal speed.
    void ExpectThePlayerIsFree() {
        EXPECT_FALSE(movies->CurCutscene());
        EXPECT_EQ(movies->CurGameMovieState(), GameMovieState::None);
        EXPECT_EQ(movies->CurrentMovieName(), "");
        EXPECT_TRUE(windows->IsUIRootCanvasActiveTouch());
        EXPECT_EQ(engine::Time::Scale(), 1);
    }

    CutSceneManager* movies;
};

TEST_F(MoviesTest, ASeriesIsOneMovieToScripts) {
    EXPECT_FALSE(movies->PlayMovie("unknown"));
    Run("Vosk.Manager.CutSceneManager.Instance:PlayMovie('first', 'a', 2)");
    // Reading the log also empties it, so each check sees only what came since the one before. The
    // extra arguments of PlayMovie arrive in the window's Open as "a,2".
    EXPECT_EQ(Log(), "play:first Movie.Init Movie.Opena,2 ");
    // Asking for the movie that is already on succeeds without starting it again, as the next log
    // shows; asking for another one is refused.
    EXPECT_TRUE(movies->PlayMovie("first")) << "it is there";
    EXPECT_FALSE(movies->PlayMovie("third"));
    Play(0.5);
    EXPECT_EQ(Log(), "enter ");
    EXPECT_FALSE(windows->IsUIRootCanvasActiveTouch());
    Play(0.8);
    // After 1.3 s the first movie's second is over, but the next has a delayPlay of 0.5 and hasn't
    // opened its window. No end is noted, since the series goes on under the name of its first
    // movie.
    EXPECT_EQ(Log(), "Movie.Close exit exit ");
    EXPECT_EQ(movies->CurrentMovieName(), "first");
    Play(3);
    // Of the three movies only the series as a whole reports an end, with the first one's name and
    // number. The third has no delay, so its window opens right after the second one's has closed.
    EXPECT_EQ(Log(),
              "Movie.Init Movie.Open enter Movie.Close Movie.Init Movie.Open exit exit "
              "enter Movie.Close end:first,7 exit exit ");
    ExpectThePlayerIsFree();
}

TEST_F(MoviesTest, HoweverAMovieEndsThePlayerIsFree) {
    const std::function<void()> ways[] = {
        [&] { movies->CurCutscene()->SkipAndEndPlay(); },
        [&] { engine::World::Get().ChangeScene("other"); },
        [&] { movies->CurCutscene()->Owner()->DestroyNow(); },
        [&] { movies->CurCutscene()->DestroyCutscene(true); },
        [&] { movies->EndMovie(true); },
        [&] {
            // The script ends the movie again while it is already ending and then raises an error.
            // Neither may stop the clean-up or make it report a second end.
            Run("hooks['Movie.Close'] = function() "
                "Vosk.Manager.CutSceneManager.Instance:EndMovie(true) error 'oops' end");
            movies->CurCutscene()->SkipAndEndPlay();
            // Hooks outlive the movie, so they are cleared before the next round.
            Run("hooks = {}");
        },
        [&] {
            movies->ForceEndMovie();  // the next one waits to begin
            movies->ForceEndMovie();
        }};
    for (const auto& end : ways) {
        // These counts catch the movie at different stages, from the call itself to well into
        // playing. Even 20 frames are only two thirds of its one second, so it never ends by
        // itself first.
        for (const int frames : {0, 1, 2, 5, 20}) {
            SCOPED_TRACE(testing::Message() << "way " << &end - ways << ", frame " << frames);
            movies->PlayMovie("first");
            Step(frames);
            // Slows time so that the check for a scale of 1 proves that the ending restores it.
            engine::Time::SetScale(0.5f);
            Log();
            end();
            Step(2);
            const std::string log = Log();
            EXPECT_NE(log.find("end:first,7 "), std::string::npos) << log;
            // Searches again from just behind the first match; finding nothing there means that
            // the end was reported exactly once.
            EXPECT_EQ(log.find("end:", log.find("end:") + 1), std::string::npos) << log;
            ExpectThePlayerIsFree();
            EXPECT_EQ(Log(), "");
        }
    }
}

TEST_F(MoviesTest, WhatCantBePlayedEndsByItself) {
    // The call succeeds although the prefab can't be found, but scripts hear neither a start nor
    // an end and the player is free at once.
    EXPECT_TRUE(movies->PlayMovie("lost"));
    EXPECT_EQ(Log(), "");
    ExpectThePlayerIsFree();
    // Each of these starts and then gets stuck or runs out: toNowhere is followed by the lost
    // movie, unplayable has no sequence, waiting needs an actor that nobody delivers and held
    // waits for a director. All have to give up within 20 seconds.
    for (const char* name : {"toNowhere", "unplayable", "waiting", "held"}) {
        SCOPED_TRACE(name);
        movies->PlayMovie(name);
        Play(20);
        EXPECT_NE(Log().find(std::string("end:") + name), std::string::npos);
        ExpectThePlayerIsFree();
    }
    movies->PlayMovie("waiting");
    Step(3);
    // A single frame of 60 s is far longer than the 20 s in which this movie gives up above, yet
    // it is expected to survive. Waiting must not be used up by one long frame.
    engine::RunFrame(60);  // the player has been to another app
    Play(2);
    EXPECT_TRUE(movies->CurCutscene()) << "its actors have had no time";
    movies->ForceEndMovie();
    Step();
    Log();
    // Ends the movie from inside the notice of its start, so the caller carries on with a movie
    // that is already over.
    Run("hooks['play:'] = function() Vosk.Manager.CutSceneManager.Instance:EndMovie(true) end");
    movies->PlayMovie("third");
    EXPECT_EQ(Log(), "play:third end:third,9 ") << "a script has ended it before its window opened";
    Play(2);
    ExpectThePlayerIsFree();
}

TEST_F(MoviesTest, AWindowThatClosesMayChooseWhatComesNext) {
    // When the ending skips the series, the movie chosen by the script starts as a new one, and
    // its start is noted before the old end. Otherwise neither a start nor an end is noted and the
    // series keeps its name.
    const std::pair<bool, const char*> ends[] = {{true, "play:third Movie.Init Movie.Open end:first,7 "},
                                                 {false, "Movie.Init Movie.Open "}};
    for (const auto& [skips, hears] : ends) {
        movies->PlayMovie("first");
        Step(2);
        // The hook clears itself first, or the third movie's own closing would ask for the movie
        // again.
        Run("hooks['Movie.Close'] = function() hooks = {} "
            "Vosk.Manager.CutSceneManager.Instance:PlayMovie 'third' end");
        Log();
        movies->CurCutscene()->DestroyCutscene(skips);
        EXPECT_EQ(Log(), std::string("Movie.Close ") + hears + "exit ");
        EXPECT_EQ(movies->CurrentMovieName(), skips ? "third" : "first");
        movies->CurCutscene()->SkipAndEndPlay();
        Step();
        ExpectThePlayerIsFree();
    }
}

TEST_F(MoviesTest, OneWithoutAControlEndsOnlyItself) {
    movies->PlayMovie("timeline");
    Play(1.2);
    // The timeline has no control and no window, so there is no "enter" and nothing from a window
    // between its start and its end.
    EXPECT_EQ(Log(), "play:timeline exit end:timeline,4 ");
    movies->PlayMovie("timeline");
    // The end is noted at once, but the object stays until its own second is over.
    movies->ForceEndMovie();
    Play(0.5);
    movies->PlayMovie("timeline");
    Play(0.7);
    // By now 1.2 s have passed for the first object, which removes itself, but only 0.7 s for the
    // second. The first one's going must not be taken for the end of the movie that plays.
    EXPECT_EQ(Log(), "play:timeline end:timeline,4 play:timeline exit ") << "the first one's object goes";
    EXPECT_EQ(movies->CurrentMovieName(), "timeline");
    Play(0.5);
    EXPECT_EQ(Log(), "exit end:timeline,4 ");
    ExpectThePlayerIsFree();
}

TEST_F(MoviesTest, WhatStillWaitsToBeginGoesWithItsLevel) {
    // This movie has a delay of 0.5 s, so it is still waiting when the scene is unloaded.
    movies->PlayMovie("second");
    movies->OnSceneUnloaded();
    movies->PlayMovie("first");
    movies->ForceEndMovie();  // the next one waits
    movies->OnSceneUnloaded();
    Log();
    // Twice the delay, so the movie would have begun by now if it had still been waiting.
    Play(1);
    EXPECT_EQ(Log(), "exit ");
    ExpectThePlayerIsFree();
}

// Builds controls by hand instead of playing movies from the table, so that a test can hold a
// reference to the control, send it events and see its state.
class CutsceneStates : public MoviesTest {
  protected:
    // Waits for its actors and its turn, as asked.
    static CutSceneControl* Make(bool manual, bool directed, SceneObject* parent = nullptr) {
        SceneObject* object = SceneObject::Create("scene", parent);
        // The fields are set while the object is inactive, so that the control comes to life with
        // all of them in place.
        object->SetActive(false);
        auto* control = object->AddComponent<CutSceneControl>();
        control->cutscene = object->AddComponent<engine::Sequence>();
        control->cutscene->SetDuration(1);
        control->manualLoadActor = manual;
        control->directorControlPlay = directed;
        // Keeps the object after its sequence has ended, so that the finished state can still be
        // looked at.
        control->playAndAutoEnd = false;
        object->SetActive(true);
        return control;
    }
};

TEST_F(CutsceneStates, EachEventLeadsWhereTheStateAllows) {
    using Event = CutsceneState::EventType;
    // What they say after each event, and a frame later.
    const auto follow = [](CutSceneControl* control, std::initializer_list<Event> events) {
        // Two names for each event show whether the state changes at once or only in the next
        // frame.
        std::string states;
        for (const Event event : events) {
            control->GetFsm()->EventHandle(event);
            states += std::string(control->GetFsm()->GetCurrentState()->Name()) + " ";
            Step();
            states += std::string(control->GetFsm()->GetCurrentState()->Name()) + "; ";
        }
        return states;
    };
    const std::string born = "CutscenBornState", preparatory = "CutscenePreparatoryState",
                      play = "CutscenePlayState", pause = "CutscenePauseState",
                      finish = "CutsceneFinishPlayState";
    CutSceneControl* control = Make(true, false);
    Step(3);
    // With manual loading InitActor leads nowhere and Pause has nothing to pause; only
    // ManualLoadActors goes on. Preparation then needs one frame to reach playing, where Continue
    // changes nothing.
    EXPECT_EQ(follow(control, {Event::InitActor, Event::Pause, Event::ManualLoadActors, Event::Continue}),
              born + " " + born + "; " + born + " " + born + "; " + preparatory + " " + play + "; " + play +
                  " " + play + "; ");
    // Pause and Continue take effect in the next frame, EndPlay at once. A paused scene ignores
    // EndPlay, so it has to be continued before it can end, and nothing leads out of the finished
    // state.
    EXPECT_EQ(follow(control, {Event::Pause, Event::EndPlay, Event::Continue, Event::EndPlay, Event::Pause}),
              play + " " + pause + "; " + pause + " " + pause + "; " + pause + " " + play + "; " + finish +
                  " " + finish + "; " + finish + " " + finish + "; ");

    // The actors load by themselves here, but playing waits for the director's call.
    control = Make(false, true);
    int begins = 0;
    control->onWillPlay.Add([&](CutSceneControl*) { ++begins; });
    Step(5);
    EXPECT_EQ(control->cutscene->State(), engine::SequenceState::Inactive) << "it isn't its turn";
    control->DirectorPlay();
    Step(2);
    EXPECT_EQ(control->cutscene->State(), engine::SequenceState::Playing);
    control->Pause();
    Step(2);
    control->Resume();
    Step(2);
    EXPECT_EQ(begins, 1) << "it only goes on";
    Play(1.5);
    EXPECT_TRUE(control->IsFinished());
    EXPECT_EQ(std::string(control->GetFsm()->GetCurrentState()->Name()), finish);

    // IsFinished also answers true while the level isn't ready, so that answer alone doesn't prove
    // that a scene has played. The flag belongs to a shared manager and is set back below.
    GameStateManager::Instance()->IsLevelNotifyClear = false;
    control = Make(false, false);
    Step(5);
    EXPECT_TRUE(control->IsFinished()) << "the level isn't ready";
    GameStateManager::Instance()->IsLevelNotifyClear = true;
    Step(2);
    EXPECT_FALSE(control->IsFinished());
}

TEST_F(CutsceneStates, ASkipAfterTheEndOnlyTakesThePictureAway) {
    // The reference turns false once the control's object is gone, which the test relies on after
    // the skip.
    const engine::Ref<CutSceneControl> control = Make(false, false);
    int ends = 0;
    control->onPlayCompleted.Add([&](BaseActor*, CutSceneControl*) { ++ends; });
    Play(2);
    ASSERT_TRUE(control && control->IsFinished());
    // The scene is complete and has told its listeners. The skip removes the object without
    // telling them a second time.
    control->SkipAndEndPlay();
    Step();
    EXPECT_FALSE(control);
    EXPECT_EQ(ends, 1);
}

TEST_F(CutsceneStates, WhatGrowsWithWideScreensKeepsItsOwnSize) {
    CutSceneControl* control = Make(true, false);
    SceneObject* backdrop = SceneObject::Create("backdrop");
    // Three different factors, so that resetting the scale or setting one value for all axes would
    // be noticed.
    backdrop->GetTransform()->SetLocalScale({2, 3, 4});
    control->needAdaptiveObjs.emplace_back(backdrop);
    Step(2);
    EXPECT_EQ(backdrop->GetTransform()->LocalScale(), engine::Vec3(2, 3, 4));
}

TEST_F(CutsceneStates, AShowPlaysItsScenesInTurnAndEndsOnce) {
    for (const bool skips : {false, true}) {
        SceneObject* object = SceneObject::Create("show");
        auto* show = object->AddComponent<TarnGame::CutscenesDirector>();
        std::string played;
        for (const char name : {'a', 'b', 'c'}) {
            CutSceneControl* control = Make(true, true);
            // The string is captured by reference and outlives the scenes' listeners; the name is
            // copied because the loop variable is gone when the scene begins.
            control->onWillPlay.Add([&played, name](CutSceneControl*) { played += name; });
            show->cutsceneCtrls.emplace_back(control);
        }
        // The second one's actor comes late.
        SceneObject* place = SceneObject::Create("late", show->cutsceneCtrls[1]->Owner());
        place->AddComponent<CutsceneLoadActor>()->bindProxyInGame = true;
        const auto second = show->cutsceneCtrls[1];
        Run("function Ended(what) log = log .. what end");
        auto& scripts = *TarnGame::LuaManager::Instance()->GetState();
        // The value is handed to the script function, so the end of the show appears in the log as
        // "over ".
        show->SetCompletedLuaCallback(engine::script::Value("over "),
                                      scripts.Globals().Get<engine::script::Function>("Ended"));
        Step();
        show->StartPlayFirstMovie();
        Play(0.5);
        EXPECT_EQ(played, "a");
        // The first scene lasts one second and is long over. The show neither skips the scene
        // whose actor is missing nor goes past it.
        Play(2);
        EXPECT_EQ(played, "a");
        // Stands in for the arrival of the actor, after which the second scene is ready to play.
        second->CreateActorCallBack(place);
        Play(0.5);
        EXPECT_EQ(played, "ab");
        // Skipped while b plays, so c never begins, but the callback still has to come.
        if (skips) show->SkipEndMovies();
        Play(3);
        EXPECT_EQ(played, skips ? "ab" : "abc");
        const std::string log = Log();
        EXPECT_NE(log.find("over "), std::string::npos) << log;
        // The first and the last match are the same, so the show has ended only once.
        EXPECT_EQ(log.find("over "), log.rfind("over ")) << log;
        show->SkipEndMovies();  // a tap that comes too late
        EXPECT_EQ(Log(), "");
        for (const auto& control : show->cutsceneCtrls) EXPECT_FALSE(control);
        object->DestroyNow();
    }
}

TEST_F(CutsceneStates, AShowMayBeStartedBeforeItIsReadyAndSkippedWhileItWaits) {
    SceneObject* object = SceneObject::Create("show");
    auto* show = object->AddComponent<TarnGame::CutscenesDirector>();
    for (int i = 0; i < 2; ++i) show->cutsceneCtrls.emplace_back(Make(true, true));
    SceneObject* place = SceneObject::Create("late", show->cutsceneCtrls[1]->Owner());
    place->AddComponent<CutsceneLoadActor>()->bindProxyInGame = true;
    // No frame has passed since the show was made, so it is started before it has had one of its
    // own.
    show->StartPlayFirstMovie();
    Play(0.5);
    EXPECT_EQ(show->cutsceneCtrls[0]->cutscene->State(), engine::SequenceState::Playing);
    Play(2);
    // The first scene is over and the second still waits for its actor; the skip has to remove the
    // waiting one too.
    show->SkipEndMovies();
    Step();
    for (const auto& control : show->cutsceneCtrls) EXPECT_FALSE(control);
}

TEST_F(CutsceneStates, AShowPlaysScenesThatAreNamedAfterItsStart) {
    auto* show = SceneObject::Create("show")->AddComponent<TarnGame::CutscenesDirector>();
    // The show has its first frame with an empty list, so it must read the list when it starts and
    // not before.
    Step();
    for (int i = 0; i < 2; ++i) show->cutsceneCtrls.emplace_back(Make(true, true));
    show->StartPlayFirstMovie();
    Play(4);
    for (const auto& control : show->cutsceneCtrls) EXPECT_FALSE(control);
}

TEST_F(CutsceneStates, AShowGoesOnWithoutTheScenesThatHaveGone) {
    auto* show = SceneObject::Create("show")->AddComponent<TarnGame::CutscenesDirector>();
    std::string played;
    for (const char name : {'a', 'b', 'c', 'd', 'e', 'f'}) {
        CutSceneControl* control = Make(true, true);
        control->onWillPlay.Add([&played, name](CutSceneControl*) { played += name; });
        show->cutsceneCtrls.emplace_back(control);
    }
    // Destroys the scene but leaves its entry in the list as an empty reference, so the indexes
    // keep their meaning.
    const auto remove = [&](size_t scene) { show->cutsceneCtrls[scene]->Owner()->DestroyNow(); };
    remove(0);
    remove(2);
    show->StartPlayFirstMovie();
    // With a and c gone, b plays for its second and d, at index 3, is about halfway when it is
    // removed.
    Play(1.5);
    remove(3);  // which plays
    Play(0.5);
    remove(5);
    Play(2);
    // The gone a and c are passed over, d is cut short, e follows it, and f goes before its turn.
    EXPECT_EQ(played, "bde");
    for (const auto& control : show->cutsceneCtrls) EXPECT_FALSE(control) << "it is over";
}

TEST_F(CutsceneStates, AScriptMayHaveTheActorsComeBeforeAnybodyElse) {
    CutSceneControl* control = Make(false, false);
    // Called before the control's first frame; its own preparation afterwards must still lead to
    // playing.
    control->InitActors();
    Step(3);
    EXPECT_EQ(control->cutscene->State(), engine::SequenceState::Playing);
}

}  // namespace
