// What a cutscene takes from the player and gives back, however it ends.

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/game_const.h"
#include "cutscene/actor_events.h"
#include "cutscene/bind_player_camera.h"
#include "cutscene/camera_events.h"
#include "cutscene/scene_parts.h"
#include "cutscene/script_events.h"
#include "engine/animation/animator.h"
#include "engine/director/sequence.h"
#include "engine/gfx/camera.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "in_level.h"
#include "world/game.h"

namespace {

using namespace TarnGame;
using engine::SceneObject;

// Lays out one scene of twenty seconds, and the tests count on its times. The camera is taken at 0
// and released at 10, the action with Begin and End lasts from 0 to 5, and the hero's gesture from
// 0 to 3. The constructor binds the camera but plays nothing.
class CutsceneItemsInLevel : public InLevel {
  protected:
    CutsceneItemsInLevel() {
        // Every call is written down in order with a space after it: Hear('a', 'b') adds "a,b ".
        // Begin and End have to be globals, as the items know them by name only.
        WholeGame::Run(
            "heard = '' function Hear(...) heard = heard .. table.concat({...}, ',') .. ' ' end "
            "function Begin() Hear('begin') end function End() Hear('end') end");
        movie = SceneObject::Create("movie");
        sequence = movie->AddComponent<engine::Sequence>();
        sequence->SetDuration(20);
        SceneObject* camera = SceneObject::Create("camera", movie);
        binding = movie->AddComponent<BindPlayerCamera>();
        binding->actorTrackGroup = camera->AddComponent<engine::ActorTrackGroup>();
        camera->AddComponent<CutsceneQueryExternalControll>()->controllPlayCamera = true;
        // The flag is left as it is by default, which makes this the item that lets go of the
        // camera.
        camera->AddComponent<CutsceneQueryExternalControll>()->fireTime = 10;
        auto* event = camera->AddComponent<CutsceneTriggerScriptEvent>();
        event->scriptsName = "Hear";
        event->scriptsEvent = "a";
        event->scriptsParam1 = "b";
        auto* action = movie->AddComponent<CutsceneStartEndScriptAction>();
        action->duration = 5;
        action->startScriptsName = "Begin";
        action->endScriptsName = "End";
        SceneObject* hero = SceneObject::Create("hero", movie);
        hero->AddComponent<engine::CharacterTrackGroup>()->SetActor(
            game::PlayerRole()->Proxy()->GetTransform());
        auto* wave = hero->AddComponent<PlayActionItem>();
        wave->actionName = "collect";
        wave->duration = 3;
        // Comes last, when the track group that shall receive the camera is there.
        binding->Bind();
    }
    static PlayerCameraControl& Rig() { return *CameraManager::Instance()->PlayerCamera(); }
    static uint32_t Shown() { return Rig().GetComponent<engine::Camera>()->cullingMask; }
    static bool Shows(int layer) { return Shown() >> layer & 1; }
    // Any state but these two gives an empty string, so a check fails with something to read
    // instead of taking a transition for one of them.
    static std::string Pose() {
        const auto* animator =
            game::PlayerRole()->Proxy()->Owner()->GetComponentInChildren<engine::Animator>();
        return animator->CurrentState().IsName("show-loop") ? "show"
               : animator->CurrentState().IsName("idle")    ? "idle"
                                                            : "";
    }
    static std::string Heard() { return WholeGame::Ask<std::string>("heard"); }

    const uint32_t usuallyShown = Shown();  // before the scene
    SceneObject* movie;
    engine::Sequence* sequence;
    BindPlayerCamera* binding;
};

// Goes through the ways a scene can end: by its own release item, by Stop, by Skip, by jumps in
// time and by being destroyed. After each the rig must be free.
TEST_F(CutsceneItemsInLevel, TheCameraComesBackHoweverTheSceneEnds) {
    EXPECT_EQ(binding->actorTrackGroup->Actor(), Rig().GetTransform());
    EXPECT_TRUE(Shows(GameConst::Layers::Actor) && !Shows(GameConst::Layers::Creature));
    const auto play = [this] {
        sequence->Play();
        Play(1);
        EXPECT_TRUE(Rig().ExternalControlling());
    };
    play();
    EXPECT_EQ(Pose(), "show");
    // Now at second 4, past the gesture's three.
    Play(3);
    EXPECT_EQ(Pose(), "idle");
    // Now at second 11, past the release at 10 but well before the end at 20. The camera is free
    // because of the item, not because the sequence is over.
    Play(7);
    EXPECT_FALSE(Rig().ExternalControlling());
    EXPECT_EQ(Heard(), "begin a,b end ");
    sequence->Stop();
    EXPECT_FALSE(Rig().ExternalControlling());

    play();
    // Second 1, long before the release item would have its turn, so Skip itself has to see to it.
    sequence->Skip();
    EXPECT_FALSE(Rig().ExternalControlling());
    play();
    sequence->Stop();
    EXPECT_FALSE(Rig().ExternalControlling());
    play();
    // Back before the present second, then past the release, then back to between the two items,
    // where the camera must be taken again. The six seconds that follow cross the release once
    // more, from 5 to 11.
    sequence->SetTime(0.5f);
    sequence->SetTime(12);
    sequence->SetTime(5);
    EXPECT_TRUE(Rig().ExternalControlling());
    Play(6);
    EXPECT_FALSE(Rig().ExternalControlling()) << "however often it was played over";
    SceneObject* other = SceneObject::Create("another scene of the show");
    auto* otherBinding = other->AddComponent<BindPlayerCamera>();
    otherBinding->Bind();
    // Two bindings hold the view of the scene now. Releasing the first must not change the mask;
    // that is for the last one to do.
    binding->UnBind();
    EXPECT_TRUE(Shows(GameConst::Layers::Actor) && !Shows(GameConst::Layers::Creature));
    other->DestroyNow();
    EXPECT_FALSE(binding->actorTrackGroup->Actor());
    EXPECT_EQ(Shown(), usuallyShown);
    movie->DestroyNow();
    EXPECT_FALSE(Rig().ExternalControlling());
    // Four plays, four times the same three entries. Skip and Stop at second 1 still bring the end
    // of an action that takes five, and the jumps in time add nothing.
    EXPECT_EQ(Heard(), "begin a,b end begin a,b end begin a,b end begin a,b end ");
}

TEST_F(CutsceneItemsInLevel, ScenesFitTheMainRoleAndEndThemselves) {
    MainRole& player = *game::PlayerRole();
    SceneObject* job = SceneObject::Create("hunter");
    auto* shown = job->AddComponent<SetBindingMainRoleJob>();
    shown->Hunter = true;
    const int own = player.DetailData()->role_class;
    // Only 1 shows the hunter's object. The other values, 7 and -1 among them, must hide it.
    for (const int job_class : {0, 1, 2, 3, 7, -1}) {
        player.DetailData()->role_class = job_class;
        shown->InitJobObjects();
        EXPECT_EQ(job->IsActive(), job_class == 1) << job_class;
    }
    // This is the data of the living role, so its own class is put back before going on.
    player.DetailData()->role_class = own;
    SceneObject* place = SceneObject::Create("place");
    place->AddComponent<SetRealMainRolePosition>();
    Play(0.1);
    EXPECT_EQ(place->GetTransform()->Position(), player.Proxy()->GetTransform()->Position());

    // Its sequence takes two seconds, unless the player skips it; without one it has ten.
    WholeGame::Run("exits = 0 Game.Fight.OnExitMovie = function() exits = exits + 1 end");
    // Plays until the scene destroys itself and returns the seconds it took. The reference turns
    // false when the object goes, and the limit of 20 makes a scene that doesn't end fail a check
    // instead of hanging the test.
    const auto lasts = [this](float sequenceSeconds, bool skips) {
        const engine::Ref<SceneObject> scene = SceneObject::Create("timeline");
        if (sequenceSeconds > 0) scene->AddComponent<engine::Sequence>()->SetDuration(sequenceSeconds);
        auto* ender = scene->AddComponent<TimeLineDestroySelf>();
        Play(0.1);
        if (skips) ender->onClickSkip();
        float seconds = 0;
        for (; scene && seconds < 20; seconds += 0.1f) Play(0.1);
        return seconds;
    };
    EXPECT_NEAR(lasts(2, false), 2, 0.2f);
    // About a second after the skip, and not the eight that the sequence would take.
    EXPECT_NEAR(lasts(8, true), 1, 0.2f);
    EXPECT_NEAR(lasts(0, false), 10, 0.2f);
    // One for each of the three scenes, whichever way it ended.
    EXPECT_EQ(WholeGame::Ask<int>("exits"), 3);
}

}  // namespace
