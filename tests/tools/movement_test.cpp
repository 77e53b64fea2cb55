// Tools' scenes in which something is moved by hand.

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/navigation/navigation_baker.h"
#include "engine/navigation/navigation_surface.h"
#include "engine/physics/collider.h"
#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "engine/ui/event_system.h"
#include "tools/levels/level_walker_movement.h"
#include "tools/viewers/ani_scene_controls.h"

namespace {

using engine::SceneObject;
using engine::Vec3;

class MovementTest : public testing::Test {
  protected:
    ~MovementTest() override { engine::World::Get().Clear(); }

    // Each frame lasts a thirtieth of a second, so 300 of them are ten seconds of walking.
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) engine::RunFrame(1.0 / 30);
    }
};

TEST_F(MovementTest, AWalkerGoesWhereTheGroundWasTapped) {
    engine::NavigationBaker baker({});
    baker.AddTriangles({{Vec3(-10, 0, -10), Vec3(-10, 0, 10), Vec3(10, 0, 10), Vec3(10, 0, -10)}},
                       {{0, 2, 1, 0, 3, 2}}, engine::Matrix(1));
    std::string error;
    auto* surface = SceneObject::Create("level")->AddComponent<engine::NavigationSurface>();
    // The surface is off while it gets its mesh, so that switching it on starts it with the
    // finished mesh.
    surface->SetEnabled(false);
    surface->mesh = engine::NavigationMesh::Create(baker.Bake(error));
    surface->SetEnabled(true);
    ASSERT_EQ(error, "");
    SceneObject* ground = SceneObject::Create("ground");
    ground->AddComponent<engine::BoxCollider>();
    // Much wider than the 20 x 20 walkable square, so a tap beside the square still hits ground.
    ground->GetTransform()->SetLocalScale({60, 0.1f, 60});
    auto* camera = SceneObject::Create("camera")->AddComponent<engine::Camera>();
    // A target of fixed size makes screen points independent of any window. The camera looks
    // straight down from a height of 20.
    camera->targetTexture = engine::RenderTexture::Create(100, 100);
    camera->GetTransform()->SetPosition({0, 20, 0});
    camera->GetTransform()->SetEuler({90, 0, 0});

    SceneObject* figure = SceneObject::Create("walker");
    auto* agent = figure->AddComponent<engine::NavigationAgent>();
    // Larger than the 0.1 allowed below, so the walker has to get closer to its goal than this
    // distance.
    agent->stoppingDistance = 0.5f;
    auto* walker = figure->AddComponent<LevelWalkerMovement>();
    Frames(2);
    const Vec3 goal(5, 0, 5), beside(11, 0, 0);
    for (const Vec3& tapped : {goal, beside}) {
        engine::UiEvent event;
        // The tap is given as a screen point, which the walker has to turn back into a place on
        // the ground.
        event.position = engine::Vec2(camera->WorldToScreenPoint(tapped));
        walker->OnGroundClick(event);
        Frames(300);
        const Vec3 place = figure->GetTransform()->Position();
        // The goal lies on the mesh and must be reached. The other point is 1 beyond the edge at x
        // = 10, so the walker may only come near it and has to stay on the mesh.
        EXPECT_LT(engine::HorizontalDistance(place, tapped), tapped == goal ? 0.1f : 2)
            << place.x << " " << place.z;
        EXPECT_LT(place.x, 10);
    }
}

TEST_F(MovementTest, TheCameraGoesAroundTheFigureWithinItsLimits) {
    SceneObject* player = SceneObject::Create("player");
    player->GetTransform()->SetPosition({0, 1, 2});
    auto* controls = SceneObject::Create("camera")->AddComponent<AniSceneControls>();
    controls->player = player;
    Frames(2);
    // Holds button 1 while the mouse moves to `y`. The way back to 0 and the release share one
    // frame, and the angles checked below show that this doesn't undo the turn. Ending at 0 gives
    // each drag the same start.
    const auto drag = [](float y) {
        engine::Input& input = engine::Input::Get();
        input.Inject({.kind = engine::InputEvent::Kind::MouseDown, .number = 1});
        input.Inject({.kind = engine::InputEvent::Kind::MouseMoved, .position = {0, y}});
        Frames(1);
        input.Inject({.kind = engine::InputEvent::Kind::MouseMoved, .position = {0, 0}});
        input.Inject({.kind = engine::InputEvent::Kind::MouseUp, .number = 1});
        Frames(1);
    };
    const engine::Transform* camera = controls->GetTransform();
    drag(-5000);
    // The drag is far longer than needed, so what is left is the upper limit of the pitch. Turning
    // keeps the camera 3 away from the figure.
    EXPECT_NEAR(camera->Euler().x, 80, 0.1f);
    EXPECT_NEAR(engine::Distance(camera->Position(), {0, 1, 2}), 3, 0.01f);
    drag(5000);
    // An angle of -20 may be reported as 340, so the difference from 0 is compared.
    EXPECT_NEAR(engine::DeltaAngle(0, camera->Euler().x), -20, 0.1f);
    controls->setCameraPos(1);
    EXPECT_EQ(camera->Position(), Vec3(6, 5, 0));
    controls->setCameraPos(4);
    // There is no place numbered 4, so the camera stays where it was.
    EXPECT_EQ(camera->Position(), Vec3(6, 5, 0));
    for (const int button : {1, 2})
        engine::Input::Get().Inject({.kind = engine::InputEvent::Kind::MouseDown, .number = button});
    Frames(2);
    EXPECT_EQ(player->GetTransform()->Position(), Vec3(0, 1, 2)) << "the camera is being turned";
    // The input is shared by the whole program; buttons left down would still be held in the next
    // test.
    for (const int button : {1, 2})
        engine::Input::Get().Inject({.kind = engine::InputEvent::Kind::MouseUp, .number = button});
    Frames(1);
}

}  // namespace
