// What cutscenes do with cameras and screens, without the game.

#include <gtest/gtest.h>

#include "cutscene/bind_player_camera.h"
#include "cutscene/camera_events.h"
#include "cutscene/screen_fades.h"
#include "engine/base/console.h"
#include "engine/director/sequence.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"

namespace {

using namespace TarnGame;
using engine::Color;
using engine::SceneObject;
using engine::Vec3;

// Events under test are added to the scene object itself, which also carries the sequence and an
// actor track group. That group's actor is the camera, so moving the sequence's time is enough to
// make an event act on the camera.
class CutsceneItemsTest : public testing::Test {
  protected:
    CutsceneItemsTest() {
        scene = SceneObject::Create("scene");
        sequence = scene->AddComponent<engine::Sequence>();
        sequence->SetDuration(10);
        camera = SceneObject::Create("camera");
        camera->AddComponent<engine::Camera>();
        scene->AddComponent<engine::ActorTrackGroup>()->SetActor(camera->GetTransform());
    }
    // The world is shared by the whole process, so objects left in it would still be there for the
    // next test.
    ~CutsceneItemsTest() override { engine::World::Get().Clear(); }

    static SceneObject* At(const Vec3& place) {
        SceneObject* object = SceneObject::Create("mark");
        object->GetTransform()->SetPosition(place);
        return object;
    }
    static void Play(double seconds) {
        // Rounding keeps a product that lands just below a whole number from losing a frame: 0.1 s
        // makes 5 frames, 1.4 s makes 70.
        for (int i = 0; i < std::lround(seconds * 50); ++i) engine::RunFrame(0.02);
    }

    SceneObject *scene, *camera;
    engine::Sequence* sequence;
};

TEST_F(CutsceneItemsTest, FadesColourTheScreenAndLeaveItAsTheyShould) {
    const auto add = [this](auto* fade, SceneObject* screen) {
        fade->fireTime = 2;
        fade->duration = 2;
        // The fades name their screen differently, some uiRoot and some target. The choice is made
        // at compile time for each type, as the other name wouldn't compile.
        if constexpr (requires { fade->uiRoot; }) {
            fade->uiRoot = screen;
        } else {
            fade->target = screen;
        }
        fade->Created();  // with its screen set, as in content
        return screen->GetComponent<engine::Image>();
    };
    SceneObject* screens[4];
    for (SceneObject*& screen : screens) screen = SceneObject::Create("screen");
    // The order here is the order of the columns in the strings below.
    const engine::Image* images[] = {add(scene->AddComponent<ScreenFadeToBlack>(), screens[0]),
                                     add(scene->AddComponent<ScreenFadeToClear>(), screens[1]),
                                     add(scene->AddComponent<CutsceneBlackScreenToBlack>(), screens[2]),
                                     add(scene->AddComponent<CutsceneBlackScreenToClear>(), screens[3])};
    // How dark each is, in quarters, and "off" where it is switched off.
    const auto looks = [&](float time) {
        sequence->SetTime(time);
        std::string all;
        for (const engine::Image* image : images) {
            // An opacity of 0.25 on an image that is switched off reads "1off".
            all += engine::Format("{0}{1} ", std::lround(image->GetColor().a * 4),
                                  image->IsEnabled() ? "" : "off");
        }
        return all;
    };
    EXPECT_EQ(looks(1), "0 4 4off 4off ") << "untouched so far";
    // The fades run from 2 to 4, so at 2.5 a quarter is done: opacity is 0.25 towards black and
    // 0.75 towards clear.
    EXPECT_EQ(looks(2.5f), "1 3 1off 3off ");
    EXPECT_EQ(looks(3), "2 2 2off 2off ");
    EXPECT_EQ(looks(5), "4off 0off 4off 0off ");
    // Going back from 5 into the range switches the first two images on again, halfway once more.
    EXPECT_EQ(looks(3), "2 2 2off 2off ");
    EXPECT_EQ(looks(1), "2off 2off 0off 2off ") << "on the way back it isn't dark before it gets dark";
    EXPECT_EQ(looks(9), "4off 0off 4off 0off ") << "jumped over";
    EXPECT_EQ(images[0]->GetColor(), Color(0, 0, 0, 1));
}

TEST_F(CutsceneItemsTest, CamerasGlideToTheirTargetsAndShakeOnlyIfTheyAreCameras) {
    auto* move = scene->AddComponent<CameraMoveToTransform>();
    move->targetTransform = At({4, 0, 0})->GetTransform();
    move->lookAtTransform = At({4, 0, 9})->GetTransform();
    auto* glide = scene->AddComponent<CameraLookAtTargetInGameWay>();
    glide->fireTime = 2;
    glide->targetTransfrom = At({4, 0, 9})->GetTransform();
    const engine::Transform& eye = *camera->GetTransform();
    Play(0.1);
    sequence->Play();
    Play(0.5);
    EXPECT_GT(eye.Position().x, 1);
    EXPECT_LT(engine::Distance(eye.Forward(), engine::Normalized(Vec3(4, 0, 9) - eye.Position())), 0.05f);
    Play(0.6);
    EXPECT_EQ(eye.Position(), Vec3(4, 0, 0));
    Play(1.4);
    // The glide begins at 2 and the sequence has run 0.5 + 0.6 + 1.4 = 2.5 s. Half a second at
    // that speed covers 5 of the 9 metres and leaves 4.
    EXPECT_NEAR(engine::Distance(eye.Position(), {4, 0, 9}), 4, 0.5f) << "ten metres a second";
    EXPECT_LT(engine::Distance(eye.Forward(), {0, 0, 1}), 0.01f);
    Play(0.6);
    EXPECT_EQ(eye.Position(), Vec3(4, 0, 9));

    auto* shake = scene->AddComponent<CameraOnVibratePlus>();
    shake->positionShake = true;
    shake->Trigger(camera);
    Play(0.2);
    EXPECT_NE(eye.Position(), Vec3(4, 0, 9));
    shake->Trigger(camera);  // completes the one before
    EXPECT_LT(engine::Distance(eye.Position(), {4, 0, 9}), 1e-3f);
    // Ends the second shake, so that the next call is about the wrong actor alone.
    shake->Stop(camera);
    std::string error;
    // The listener writes to a local string, so it has to be unsubscribed before the test returns.
    const int log =
        engine::console::Subscribe([&](const engine::LogMessage& message) { error = message.text; });
    // The scene object has no Camera, which the event reports instead of shaking it.
    shake->Trigger(scene);
    engine::console::Unsubscribe(log);
    EXPECT_TRUE(error.starts_with("CameraOnVibratePlus actor must be camera!"));
}

TEST_F(CutsceneItemsTest, TheTrackOfThePlayersCameraIsFreeAgainInToolsToo) {
    auto* binding = scene->AddComponent<BindPlayerCamera>();
    binding->actorTrackGroup = scene->GetComponent<engine::ActorTrackGroup>();
    binding->Bind();
    EXPECT_EQ(binding->actorTrackGroup->Actor(), camera->GetTransform()) << "there is no player";
    // Unbinding empties the actor even though Bind found no player and left the camera in place.
    binding->UnBind();
    EXPECT_FALSE(binding->actorTrackGroup->Actor());
}

}  // namespace
