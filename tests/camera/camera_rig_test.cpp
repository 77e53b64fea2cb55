// The rig of the player's camera: which view it shows, and where it stands.

#include <gtest/gtest.h>

#include "camera/camera_manager.h"
#include "core/client_types.h"
#include "engine/asset/asset_loader.h"
#include "engine/asset/object_compiler.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "start/game_state_manager.h"

namespace {

using engine::SceneObject;

// Scenes of tools have their tuning on the camera.
constexpr const char* rigSource =
    R"({ "Camera": { "fieldOfView": 43 }, "EnvVar": { "cameraFOVChangeSpeed": 90 },
    "PlayerCameraControl": { "envVar": ".", "cameraDataList": [ { "name": "usual", "cameraDataList": [
        { "distance": 5 }, { "distance": 10 }, { "distance": 20 } ] } ],
      "senarioCameraDataList": [ { "name": "talk", "forceBack": true, "cameraDataList": [ { "distance": 2 } ] } ] } })";

// LoadPacked is handed a source for further assets. This one answers each path with null, so the
// rig has to load from its own text alone.
struct NoAssets : engine::AssetSource {
    std::shared_ptr<engine::Asset> LoadAsset(std::string_view) override { return nullptr; }
};

class CameraRig : public testing::Test {
  protected:
    // Builds the whole chain from text to a living rig. The client types are registered before the
    // compiler meets their names in the source, and both managers stand in the world before the
    // rig is instantiated.
    CameraRig() {
        RegisterClientTypes();
        SceneObject* managers = SceneObject::Create("managers");
        managers->AddComponent<GameStateManager>();
        managers->AddComponent<CameraManager>();
        const engine::CompiledObjects compiled = engine::CompileObjects(rigSource, "Assets/Rig.prefab", true);
        // An error in the source fails the test with its own text, before a missing rig could hide
        // the reason.
        for (const std::string& error : compiled.errors) ADD_FAILURE() << error;
        NoAssets none;
        const auto loaded = std::static_pointer_cast<engine::Template>(
            engine::LoadPacked("Template", {"Assets/Rig.prefab", compiled.bytes, nullptr}, none));
        rig = loaded->Instantiate()->GetComponent<PlayerCameraControl>();
        SceneObject* hero = SceneObject::Create("hero");
        hero->GetTransform()->SetPosition(heroPlace);
        rig->TargetPlayer(hero->GetTransform());
        // One frame with the hero as target comes before each test, so the tests start from a
        // camera that has already been updated.
        Step();
    }
    // The world outlives the fixture. Without this the managers and the rig would still be there
    // for the next test.
    ~CameraRig() override { engine::World::Get().Clear(); }

    // CustomLateUpdate is called by hand once after each frame, so the rig follows what the
    // objects did in that frame. Step(5) passes 0.5 in slices of 0.1.
    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            engine::RunFrame(0.1);
            rig->CustomLateUpdate();
        }
    }
    // A view with a single step. The first line creates that step, so index 0 exists when its
    // field of view is set.
    static CameraDiyItem View(float distance, float fieldOfView) {
        CameraDiyItem view;
        view.cameraDataList.emplace_back().distance = distance;
        view.cameraDataList[0].cameraFieldOfView = fieldOfView;
        return view;
    }

    static constexpr engine::Vec3 heroPlace{10, 0, 10};
    PlayerCameraControl* rig = nullptr;
};

// The usual view has the distances 5, 10 and 20. The step chosen by the player must come back
// after a pushed view of 3 ends, while a forced index of 2 or 0 replaces it with 20 or 5.
TEST_F(CameraRig, TheZoomOutlivesOtherViewsButForcedStepsBringTheirOwn) {
    EXPECT_EQ(rig->GetCurrentDistance(), 5);
    rig->ChangeCameraDistance(1);
    EXPECT_EQ(rig->GetCurrentDistance(), 10);
    const auto place = rig->PushPassiveMode(View(3, 43));
    EXPECT_EQ(rig->GetCurrentDistance(), 3);
    rig->PopPassiveMode(place);
    EXPECT_EQ(rig->GetCurrentDistance(), 10);
    rig->SetCurrentCaremaIndex(0, false, 2);
    EXPECT_EQ(rig->GetCurrentDistance(), 20);
    rig->SetCurrentCaremaIndex(0, false, 0);
    EXPECT_EQ(rig->GetCurrentDistance(), 5);
}

// The pull is 3 in each of five frames. If each one started from where the last ended, the camera
// would be 15 away; it must stay 3 from its frozen place and return there when the pull is 0.
TEST_F(CameraRig, APullDoesNotAddUpWhileTheCameraIsFrozen) {
    const engine::Transform* eye = rig->GetTransform();
    const engine::Vec3 before = eye->Position();
    rig->FreezePosition(true);
    rig->Pull(3, 100);
    Step(5);
    EXPECT_NEAR(engine::Distance(eye->Position(), before), 3, 1e-3f);
    rig->Pull(0, 100);
    Step(2);
    EXPECT_NEAR(engine::Distance(eye->Position(), before), 0, 1e-3f);
}

TEST_F(CameraRig, AViewMayEndWhileItIsShown) {
    // The new view asks for a field of view of 50 while the camera has 43, so the next step
    // changes it and calls the listener in the middle of the update.
    auto place = rig->PushPassiveMode(View(3, 50));
    int told = 0;
    rig->onFOVChanged.Add([&](float) {
        ++told;
        // The exchange empties the variable before the view is popped, so a further call would not
        // pass on a view that has ended.
        rig->PopPassiveMode(std::exchange(place, nullptr));
    });
    Step();
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(rig->IsPassiveMode());
    EXPECT_NEAR(engine::Distance(rig->GetTransform()->Position(), heroPlace), 3, 1e-3f)
        << "the next view begins in the next frame";
    Step();
    EXPECT_EQ(rig->GetCurrentDistance(), 5);
}

TEST_F(CameraRig, WhatAScenarioShowsEndsWithItAlsoForViewsThatBeganMeanwhile) {
    const auto* camera = rig->GetComponent<engine::Camera>();
    const uint32_t before = camera->cullingMask;
    engine::Transform* hero = SceneObject::Create("talker")->GetTransform();
    EXPECT_TRUE(rig->PushSenarioMode(0, hero));
    // The same scenario is pushed twice, but the single pop below must be enough to bring the mask
    // back.
    EXPECT_TRUE(rig->PushSenarioMode(0, hero));
    EXPECT_NE(camera->cullingMask, before);
    // This view begins while the scenario's mask is in force. Were that mask taken for the
    // camera's own, it would stay after the pop.
    rig->SwitchCameraMode(CameraFollowType::Back, [&](const PlayerCameraControl::Mode& mode) {
        mode->targetTransform = hero;
        mode->SetMyCameraDiyItem(std::make_shared<CameraDiyItem>(View(4, 43)));
    });
    rig->PopSenarioMode();
    EXPECT_EQ(camera->cullingMask, before);
}

}  // namespace
