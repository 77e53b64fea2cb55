// What whoever edits cutscenes has done for him.

#include <filesystem>
#include <gtest/gtest.h>

#include "appearance/dress/dress_actor_proxy.h"
#include "camera/camera_parts.h"
#include "cutscene/bind_player_camera.h"
#include "cutscene/camera_events.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cut_scene_manager.h"
#include "cutscene/cutscene_build_res_prefab.h"
#include "cutscene/cutscene_cure_config.h"
#include "cutscene/cutscene_load_actor.h"
#include "cutscene/screen_fades.h"
#include "effects/ui/ui_effect_parts.h"
#include "engine/animation/animator.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/director/sequence.h"
#include "engine/director/standard_items.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

namespace {

using engine::SceneObject;
using engine::Vec3;

// Builds the tree that the editing tools expect: a movie with its control, a canvas, and under
// Actors a slot for one actor. The tests call the tools on it directly and look at what has
// changed in the tree.
class PreparationTest : public testing::Test {
  protected:
    PreparationTest() {
        engine::Window::Open({.width = 1280, .height = 720, .isHeadless = true, .draws = false});
        root = SceneObject::Create("movie");
        actors = SceneObject::Create("Actors", root);
        hero = SceneObject::Create("zhujue", actors);
        hero->AddComponent<CutsceneLoadActor>();
        canvas = SceneObject::Create("canvas", root);
        canvas->AddComponent<engine::Canvas>();
        canvas->AddComponent<engine::CanvasScaler>();
        control = root->AddComponent<CutSceneControl>();
    }
    ~PreparationTest() override {
        // The world is cleared first, so that no canvas or camera is left when the window closes.
        engine::World::Get().Clear();
        engine::Window::Close();
    }
    template <class T>
    static T* Make(std::string_view name, SceneObject* parent) {
        return SceneObject::Create(name, parent)->AddComponent<T>();
    }

    SceneObject *root, *actors, *hero, *canvas;
    CutSceneControl* control;
};

TEST_F(PreparationTest, AnEditedSceneBecomesTheOneThatTheGameLoads) {
    auto* build = root->AddComponent<CutsceneBuildResPrefab>();
    SceneObject* play = SceneObject::Create("play", root);
    build->cutscene = play;
    build->actors = actors->GetTransform();
    auto* sequence = play->AddComponent<engine::Sequence>();
    sequence->SetDuration(12);
    auto* trigger = play->AddComponent<engine::SequenceTrigger>();
    SceneObject* proxy = Make<DressActorProxy>("proxy", hero)->Owner();
    // The model sits two levels below the slot. A track that points at it has to be handed over to
    // the slot, because the model itself is removed by the build.
    const engine::Transform* model = Make<engine::Animator>("model", proxy)->GetTransform();
    auto* heroTrack = Make<engine::CharacterTrackGroup>("hero track", play);
    heroTrack->SetActor(const_cast<engine::Transform*>(model));
    // An inactive track must be found as well.
    heroTrack->Owner()->SetActive(false);
    // This one has no actor, so it must not end up in the slot's list.
    auto* idle = Make<engine::CharacterTrackGroup>("idle track", play);
    auto* camera = Make<engine::Camera>("camera", play);
    auto* cameraTrack = Make<engine::ActorTrackGroup>("camera track", play);
    cameraTrack->SetActor(camera->GetTransform());
    cameraTrack->Owner()->AddComponent<AttachCameraDefine>()->attachTarget = hero->GetTransform();
    auto* attach = cameraTrack->Owner()->AddComponent<engine::SetParentEvent>();
    attach->parent = model->Owner();
    // Puts the camera under the model, as happens when the sequence is played while editing. The
    // build has to move it back under the scene before it clears the slot, or the camera would be
    // destroyed with the model.
    attach->Trigger(camera->Owner());

    build->SetBlackScreen();  // there is no group for it yet
    EXPECT_FALSE(play->GetComponentInChildren<TarnGame::ScreenFade>());
    SceneObject* group = Make<engine::DirectorGroup>("director", play)->Owner();
    build->SetBlackScreen();
    // The second call must find the fades of the first and add no more, so there are still two.
    build->SetBlackScreen();
    const auto fades = group->Find("GlobalTrack")->GetComponentsInChildren<TarnGame::BlackScreenFade>();
    ASSERT_EQ(fades.size(), 2u);
    EXPECT_EQ(fades[0]->Owner()->name, "BlackToClear");
    EXPECT_EQ(fades[0]->fireTime, 0);
    EXPECT_EQ(fades[0]->duration, 0.5f);
    EXPECT_EQ(fades[1]->Owner()->name, "ClearToBlack");
    // Half a second before the end of the 12 s sequence. With a duration of 1 it reaches 12.5,
    // past the end.
    EXPECT_EQ(fades[1]->fireTime, 11.5f);
    EXPECT_EQ(fades[1]->duration, 1);
    // The canvas was made without an Image, so this one has been added along the way.
    EXPECT_EQ(fades[1]->image, canvas->GetComponent<engine::Image>());

    build->BuildCutscene();
    const auto* slot = hero->GetComponent<CutsceneLoadActor>();
    // Comparing the whole list also shows that the idle track isn't in it.
    EXPECT_EQ(slot->cTrackGroup, std::vector<engine::Ref<engine::CharacterTrackGroup>>{heroTrack});
    EXPECT_EQ(slot->attachCams, std::vector<engine::Ref<engine::ActorTrackGroup>>{cameraTrack});
    EXPECT_FALSE(idle->Actor());
    EXPECT_EQ(camera->Owner()->Parent(), play) << "it went with the actor";
    EXPECT_TRUE(hero->Children().empty());
    EXPECT_FALSE(trigger->startsByItself);
    EXPECT_TRUE(control->IsEnabled());
    // The mask has a bit for each layer, so this camera draws all layers but 11.
    EXPECT_EQ(camera->cullingMask, ~(1u << 11));
    EXPECT_EQ(canvas->GetComponent<engine::CanvasScaler>()->ReferenceResolution(), engine::Vec2(1280, 720));
    EXPECT_TRUE(canvas->GetComponent<engine::Image>()->IsEnabled());

    // Undoes the switches that the build has set, so that the scene can be played by itself again
    // while it is edited.
    build->RecoverCutscene();
    EXPECT_TRUE(trigger->startsByItself);
    EXPECT_FALSE(control->IsEnabled());
}

TEST_F(PreparationTest, ButtonsLieOverTheSceneOnEveryScreen) {
    auto* cure = root->AddComponent<CutsceneCureConfig>();
    cure->cutsceneCtrl = control;
    auto* eye = Make<engine::Camera>("eye", root);
    cure->tempCamera = eye;
    cure->tempCameraParent = SceneObject::Create("shot", root)->GetTransform();
    cure->tempCameraParent->SetPosition({0, 1, -20});
    auto* uiCamera = Make<engine::Camera>("ui camera", root);
    uiCamera->isOrthographic = true;
    // The UI has its own place 500 units to the side, so a position there says nothing about the
    // scene until it has been converted through both cameras.
    uiCamera->GetTransform()->SetPosition({500, 0, 0});
    cure->uiCamera = uiCamera;
    SceneObject* window = Make<engine::RectTransform>("window", canvas)->Owner();
    window->GetTransform()->SetPosition({500, 0, 10});
    cure->logicUIWindow = window;
    SceneObject* button = Make<engine::RectTransform>("talk", window)->Owner();
    // Two to the right and one above the axis of the UI camera. Off the centre, a mistake in the
    // conversion shows.
    const Vec3 placed(502, 1, 10);
    button->GetTransform()->SetPosition(placed);
    auto* outlets = window->AddComponent<UILuaOutlet>();
    for (const auto& [name, object] :
         {std::pair("btn1", button), std::pair("barIcon", button), std::pair("uiRoot", window)}) {
        // The reference is used only until the next emplace_back, which may move the entries.
        UILuaOutlet::OutletInfo& info = outlets->OutletInfos.emplace_back();
        info.Name = name;
        info.Object = object;
    }

    cure->AddEffectCure();
    // The three entries from above and three that the call has added.
    ASSERT_EQ(outlets->OutletInfos.size(), 6u);
    EXPECT_EQ(outlets->OutletInfos[4].Name, "showEffectPoint");
    EXPECT_EQ(window->Find("ShowEffectPoint")->GetTransform()->LocalPosition(), Vec3(0, 260, 0));
    EXPECT_EQ(window->Find("ShowEffectCompleted")->GetComponent<ShowUIParticleController>()->canvas,
              canvas->GetComponent<engine::Canvas>());
    // Leftovers of trying out effects, which the build has to remove while it keeps the point
    // itself.
    for (int i = 0; i < 3; ++i) SceneObject::Create("effect", window->Find("ShowEffectPoint"));
    // An ordinary part of the window that must survive the build.
    Make<engine::RectTransform>("frame", window);
    cure->AddEffectCure();
    EXPECT_EQ(outlets->OutletInfos.size(), 6u) << "it has all that already";

    auto* move = root->AddComponent<TarnGame::CameraMoveToTransform>();
    SceneObject* target = SceneObject::Create("near", root);
    target->GetTransform()->SetPosition({0, 2, -8});
    move->targetTransform = target->GetTransform();
    cure->BuildGameResource();
    EXPECT_FALSE(window->IsActive() || eye->Owner()->IsActive());
    ASSERT_TRUE(window->Find("ShowEffectPoint") && window->Find("talk") && window->Find("frame"))
        << "parts of the window";
    EXPECT_TRUE(window->Find("ShowEffectPoint")->Children().empty());
    const SceneObject* anchor = hero->Find("UIRelatedObj/btn1");
    ASSERT_TRUE(anchor);
    // The shot is at z = -20, so the anchor lies at -20 + 10 = -10.
    EXPECT_NEAR(anchor->GetTransform()->Position().z, -10, 1e-3f) << "ten metres before the camera";
    // The name is "Focus" and the target's name. The target looks along z from (0, 2, -8), and
    // straight ahead of it at the hero's depth of 0 lies (0, 2, 0).
    EXPECT_LT(engine::Distance(hero->Find("Focusnear")->GetTransform()->Position(), {0, 2, 0}), 1e-3f);
    // The move had no object to look at, so the build has filled it in.
    EXPECT_EQ(move->lookAtTransform, hero->Find("Focusnear")->GetTransform());

    // In the game the button goes back to where the scene wants it.
    button->GetTransform()->SetPosition({490, 5, 10});
    cure->SetRealScreenView();
    // The position comes back from the anchor in the scene and not from a saved value, hence the
    // tolerance.
    EXPECT_LT(engine::Distance(button->GetTransform()->Position(), placed), 0.01f);
}

TEST(Videos, AreCopiedOnce) {
    // The copying works with relative paths, so the test moves to a temporary folder and leaves
    // the real assets alone.
    std::filesystem::current_path(testing::TempDir());
    Vosk::Manager::CutSceneManager::CopyVideoFile();
    // Without a source folder the call must not create the target either.
    EXPECT_FALSE(engine::FolderExists("Assets")) << "there are none";
    const std::string from = "Assets/GameRoot/CutScene/Res/Video/", to = "Assets/StreamingAssets/VideoRes/";
    engine::ReplaceFile(from + "a.mp4", "new");
    engine::ReplaceFile(from + "b.mp4", "b");
    engine::ReplaceFile(to + "a.mp4", "old");
    Vosk::Manager::CutSceneManager::CopyVideoFile();
    // A file that is already there is kept even though the source differs; only the missing one is
    // copied.
    EXPECT_EQ(engine::ReadFile(to + "a.mp4"), "old");
    EXPECT_EQ(engine::ReadFile(to + "b.mp4"), "b");
}

}  // namespace
