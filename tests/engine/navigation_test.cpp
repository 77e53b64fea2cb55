/*
 * Bakes a small level and checks paths, rays, agents and scripts on the result. The fixture's
 * constructor gathers the triangles, a test may add to them, and Open bakes them and switches on a
 * NavigationSurface with the mesh. What is added after Open is not in that mesh. The static
 * functions of Navigation and the agents then find the surface by themselves, and agents walk when
 * NavigationCrowd::Update is called. The destructor clears the World, so no level reaches the next
 * test.
 */
#include <gtest/gtest.h>

#include "engine/engine_types.h"
#include "engine/gfx/mesh.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/navigation/navigation_baker.h"
#include "engine/navigation/navigation_surface.h"
#include "engine/navigation/navigation_tile.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"

namespace {

using namespace engine;

// A field of 40 by 40 metres around the origin that rises towards +z, a wall from x = -20 to x = 10 across
// its middle, a house with a flat roof, and a muddy strip at the only way around the wall.
class NavigationTest : public testing::Test {
  protected:
    NavigationTest() {
        RegisterEngineTypes();
        // Both triangles run counter-clockwise when seen from above, with x to the right and z
        // upwards.
        baker.AddTriangles({{Vec3(-20, 0, -20), Vec3(-20, 4, 20), Vec3(20, 4, 20), Vec3(20, 0, -20)}},
                           {{0, 2, 1, 0, 3, 2}}, Matrix(1));
        // 30 long around x = -5 gives -20 to 10, which leaves the way from x = 10 to x = 20 open.
        AddBox({-5, 2, 0}, {30, 8, 1}, "");
        // The flat roof is at y = 5. It is marked as walkable, yet a test expects no mesh there
        // because no way leads up.
        AddBox({10, 2, 12}, {6, 6, 6}, "Walkable");
    }
    ~NavigationTest() override { World::Get().Clear(); }

    // The built-in cube has sides of 1, so the scale is the box's size in metres. The box goes to
    // the baker alone; no object is made for it.
    void AddBox(const Vec3& middle, const Vec3& size, std::string_view area) {
        const auto cube = Mesh::Builtin("cube");
        baker.AddTriangles(cube->Positions(), cube->Indices(), TransformMatrix(middle, noRotation, size),
                           area);
    }
    // A failed ASSERT in here ends Open but not the test that called it, which then runs on
    // without a level.
    void Open() {
        std::string error;
        data = baker.Bake(error);
        ASSERT_EQ(error, "");
        auto* surface = SceneObject::Create("level")->AddComponent<NavigationSurface>();
        // The surface is off while it gets its mesh, so that switching it on finds the mesh in
        // place.
        surface->SetEnabled(false);
        surface->mesh = NavigationMesh::Create(data);
        ASSERT_TRUE(surface->mesh);
        surface->SetEnabled(true);
    }
    // The height of the sloping field: 0 at z = -20, 2 in the middle and 4 at z = 20.
    static float Ground(const Vec3& place) { return 2 + place.z / 10; }

    // Must stand before baker, which is made from it: members are initialised in the order of
    // their declaration.
    NavigationBakeSettings settings;
    NavigationBaker baker{settings};
    NavigationMeshData data;
};

TEST_F(NavigationTest, FindsGroundPathsAndEdges) {
    Open();
    // The ground is at height 1 here, 4 below the point and so within the radius of 5. From a
    // height of 9 it is about 8 away, and the same radius finds nothing.
    const auto near = Navigation::NearestPoint({0, 5, -10}, 5);
    ASSERT_TRUE(near);
    EXPECT_NEAR(near->y, Ground(*near), 0.1f);
    EXPECT_LE(Distance(*near, {0, 5, -10}), 5);
    EXPECT_FALSE(Navigation::NearestPoint({0, 9, -10}, 5)) << "the sphere ends above the ground";
    EXPECT_TRUE(Navigation::NearestPoint({0, 9, -10}, 500));
    const auto roof = Navigation::NearestPoint({10, 5, 12}, 1);
    EXPECT_FALSE(roof) << "nobody gets up there";

    NavigationPath path;
    // The goal is taken from the mesh itself, so the path's last corner can be compared with it
    // exactly.
    const Vec3 from(-10, 1, -10), to = *Navigation::NearestPoint({-10, 3, 10}, 5);
    ASSERT_EQ(Navigation::FindPath(from, to, path), PathStatus::Complete);
    ASSERT_GE(path.corners.size(), 4u) << "around the end of the wall";
    EXPECT_EQ(path.corners.back(), to);
    // The corners between start and goal lie at the wall's end, x = 10, with about 0.4 kept free
    // beside it.
    for (size_t i = 1; i + 1 < path.corners.size(); ++i) {
        EXPECT_NEAR(path.corners[i].x, 10.4f, 1);
        EXPECT_LT(std::abs(path.corners[i].z), 1.6f);
    }
    // The goal is 80 metres outside the field. The path still holds the corners of the search
    // before and must be emptied.
    EXPECT_EQ(Navigation::FindPath(from, {100, 0, 0}, path), PathStatus::Invalid);
    EXPECT_TRUE(path.corners.empty());

    const NavigationHit wall = Navigation::Raycast(from, to);
    EXPECT_TRUE(wall.blocked);
    // The wall's face is at z = -0.5, and the mesh ends about 0.4 before it.
    EXPECT_NEAR(wall.position.z, -0.9f, 0.4f);
    EXPECT_NEAR(wall.position.y, Ground(wall.position), 0.1f);
    const NavigationHit free = Navigation::Raycast(from, {5, 1, -10});
    EXPECT_FALSE(free.blocked);
    EXPECT_NEAR(free.position.x, 5, 0.001f);
    EXPECT_FALSE(Navigation::NearestPoint({std::nanf(""), 0, 0}, 5));
    EXPECT_EQ(Navigation::FindPath(from, {1e30f, 0, 0}, path), PathStatus::Invalid);
}

TEST_F(NavigationTest, AreasCostAndShutOut) {
    NavigationVolume* mud = SceneObject::Create("mud")->AddComponent<NavigationVolume>();
    mud->area = "Mud";
    // The volume covers x from 11 to 20 and z from -1.5 to 1.5, across the gap beside the wall.
    mud->size = {9, 20, 3};
    mud->GetTransform()->SetPosition({15.5f, 0, 0});
    // Areas become part of the mesh when it is baked, so the volume has to be added before Open.
    baker.Add(*mud->Owner());
    Open();
    const uint32_t mudMask = Navigation::AreaMask("Mud");
    EXPECT_TRUE(Navigation::NearestPoint({15, 2, 0}, 0.5f, mudMask));
    EXPECT_FALSE(Navigation::NearestPoint({15, 2, 0}, 0.5f, ~mudMask));
    NavigationPath path;
    // Without mud there is no way through. The path then goes as far as it can, and its last
    // corner stays on the near side of the wall.
    EXPECT_EQ(Navigation::FindPath({15, 1, -10}, {15, 3, 6}, path, ~mudMask), PathStatus::Partial);
    ASSERT_FALSE(path.corners.empty());
    EXPECT_LT(path.corners.back().z, 0);
    EXPECT_EQ(Navigation::FindPath({15, 1, -10}, {15, 3, 6}, path), PathStatus::Complete);
}

TEST_F(NavigationTest, AnAgentWalksOnTheGroundAndArrives) {
    Open();
    SceneObject* walker = SceneObject::Create("walker");
    walker->GetTransform()->SetPosition({-10, 1, -10});
    auto* agent = walker->AddComponent<NavigationAgent>();
    // Full speed from the first frame and no braking at the goal make the time of the walk simply
    // length / speed, which is compared below.
    agent->acceleration = 1e6f;
    agent->autoBraking = false;
    agent->speed = 5;
    const Vec3 to = *Navigation::NearestPoint({-10, 3, 10}, 5);
    ASSERT_TRUE(agent->SetDestination(to));
    EXPECT_FALSE(agent->IsPathPending());
    const float length = agent->RemainingDistance();
    // The straight way would be 20. Past the wall's end at (10, 0) it is about 22.4 twice.
    EXPECT_GT(length, 40);
    int frames = 0;
    constexpr float frame = 1 / 30.0f;
    // At 5 metres a second the walk takes some 9 seconds, or 270 frames; the limit of 1000 ends
    // the loop if the agent never arrives.
    for (; agent->HasPath() && frames < 1000; ++frames) {
        NavigationCrowd::Update(frame);
        const Vec3 at = walker->GetTransform()->Position();
        EXPECT_NEAR(at.y, Ground(at), 0.03f) << frames;
        EXPECT_LE(Length(agent->Velocity()), 5.2f);
    }
    EXPECT_EQ(walker->GetTransform()->Position(), to);
    EXPECT_NEAR(static_cast<float>(frames) * frame, length / 5, 0.2f);

    // From z = 10 the move would end at -20, but the wall's far face at 0.5 and the free 0.4
    // before it stop the agent near 0.9.
    agent->Move({0, 0, -30});
    EXPECT_NEAR(walker->GetTransform()->Position().z, 0.9f, 0.5f) << "it ends at the wall";
    agent->SetEnabled(false);
    EXPECT_FALSE(agent->SetDestination(to));
    // 50 metres up there is no mesh in reach when the agent is switched on. It then refuses goals
    // and ignores Move, and Warp brings it back onto the ground.
    walker->GetTransform()->SetPosition({0, 50, 0});
    agent->SetEnabled(true);
    EXPECT_FALSE(agent->IsOnMesh());
    EXPECT_EQ(agent->GetPathStatus(), PathStatus::Complete) << "nothing was asked yet";
    EXPECT_FALSE(agent->SetDestination(to));
    EXPECT_EQ(agent->GetPathStatus(), PathStatus::Invalid);
    agent->Move({1, 0, 0});
    EXPECT_EQ(walker->GetTransform()->Position(), Vec3(0, 50, 0));
    EXPECT_TRUE(agent->Warp({0, 1, -10}));
    EXPECT_TRUE(agent->IsOnMesh());
}

TEST_F(NavigationTest, AnAgentStopsWhenTheMeshBelowItIsGone) {
    Open();
    SceneObject* walker = SceneObject::Create("walker");
    walker->GetTransform()->SetPosition({-10, 1, -10});
    auto* agent = walker->AddComponent<NavigationAgent>();
    ASSERT_TRUE(agent->SetDestination({5, 1, -10}));
    NavigationCrowd::Update(0.1f);
    // Shows that the agent is moving, without which the zero velocity below would prove nothing.
    EXPECT_NE(agent->Velocity(), zero3);
    auto* surface = World::Get().FindObject("level")->GetComponent<NavigationSurface>();
    // The mesh goes while the agent is on its way. The next update has to drop the path and stop;
    // once the surface is back, a new goal is accepted without a Warp.
    surface->SetEnabled(false);
    NavigationCrowd::Update(0.1f);
    EXPECT_EQ(agent->Velocity(), zero3);
    EXPECT_FALSE(agent->HasPath());
    EXPECT_EQ(agent->GetPathStatus(), PathStatus::Invalid);
    surface->SetEnabled(true);
    EXPECT_TRUE(agent->SetDestination({5, 1, -10}));
}

TEST_F(NavigationTest, AgentsWalkAroundEachOther) {
    Open();
    NavigationAgent* agents[2];
    for (int i = 0; i < 2; ++i) {
        SceneObject* object = SceneObject::Create("walker");
        // The two start 10 metres apart on one line, and each has its goal near the other's start.
        object->GetTransform()->SetPosition({i == 0 ? -5.0f : 5.0f, 1, -10});
        agents[i] = object->AddComponent<NavigationAgent>();
        agents[i]->acceleration = 1000;
        ASSERT_TRUE(agents[i]->SetDestination(*Navigation::NearestPoint({i == 0 ? 5.0f : -5.0f, 1, -10}, 5)));
    }
    // Larger than any distance expected here, so the first frame replaces it. The smallest
    // distance of the walk must stay above 0.5.
    float nearest = 100;
    for (int frames = 0; frames < 300 && (agents[0]->HasPath() || agents[1]->HasPath()); ++frames) {
        NavigationCrowd::Update(0.03f);
        nearest = std::min(
            nearest, Distance(agents[0]->GetTransform()->Position(), agents[1]->GetTransform()->Position()));
    }
    EXPECT_GT(nearest, 0.5f);
    EXPECT_FALSE(agents[0]->HasPath());
    EXPECT_FALSE(agents[1]->HasPath());
}

TEST_F(NavigationTest, AgentsInOnePlaceStepApart) {
    Open();
    NavigationAgent* agents[3];
    // Three agents share exactly one point, so the line between any two of them gives no direction
    // in which to step aside. The reference lets the loop fill the array.
    for (NavigationAgent*& agent : agents) {
        SceneObject* object = SceneObject::Create("walker");
        object->GetTransform()->SetPosition({-5, 1, -10});
        agent = object->AddComponent<NavigationAgent>();
        agent->acceleration = 1000;
    }
    // The goals are at z = -10 and z = -6, so the two don't compete for one place. The third agent
    // gets no goal and stands where the others begin.
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(agents[i]->SetDestination(*Navigation::NearestPoint({5, 1, -10 + 4.0f * i}, 5)));
    for (int i = 0; i < 300; ++i) NavigationCrowd::Update(0.03f);
    EXPECT_FALSE(agents[0]->HasPath() || agents[1]->HasPath());
}

TEST_F(NavigationTest, ScriptsSendAgentsAndLookForPaths) {
    Open();
    SceneObject* walker = SceneObject::Create("walker");
    walker->GetTransform()->SetPosition({0, 1, -10});
    script::State state;
    state.Bind(script::BindFound<EngineClasses>);
    state.Globals().Set("agent", walker->AddComponent<NavigationAgent>());
    // The way from x = 0 to x = 5 is straight: two corners, and a distance of 5 after the script
    // has rounded it to the nearest whole number. A place 90 metres up must come back as nil.
    EXPECT_EQ(state.RunText<std::string>(R"(
        local place = Navigation.NearestPoint(Vector3(5, 1, -10), 3)
        agent.speed = 2
        assert(agent:SetDestination(place) and agent.hasPath)
        assert(Navigation.NearestPoint(Vector3(0, 90, 0), 3) == nil)
        local path = NavigationPath()
        assert(Navigation.FindPath(Vector3(0, 1, -10), place, path) == PathStatus.Complete)
        return path.corners.Count .. " " .. math.floor(agent.remainingDistance + 0.5))",
                                         "=test"),
              "2 5");
}

TEST_F(NavigationTest, DamagedMeshesAreRefusedOrHarmless) {
    Open();
    std::vector<uint8_t> bytes = data.Pack();
    NavigationMeshData read;
    ASSERT_TRUE(read.Unpack(bytes));
    EXPECT_TRUE(NavigationMesh::Create(read));
    // Tries the empty data and then every 97th length, each of which has lost something at its
    // end.
    for (size_t size = 0; size < bytes.size(); size += 97) {
        EXPECT_FALSE(NavigationMeshData().Unpack(std::span(bytes).first(size))) << size;
    }
    std::vector<uint8_t> tile = data.layers[0].tile;
    tile.resize(tile.size() - 16);
    EXPECT_FALSE(IsSoundNavigationTile(tile, 1));
}

TEST_F(NavigationTest, NamesWhatCantBeBaked) {
    std::string error;
    // A new baker with nothing added; the one of the fixture already holds the level.
    NavigationBaker(settings).Bake(error);
    EXPECT_EQ(error, "Humanoid: nothing in it is marked as NavigationSource");
    error.clear();
    // Set before the baker is made from the settings. The cube's top is at y = 10, so the start
    // hangs 40 metres above it.
    settings.starts = {{0, 50, 0}};
    NavigationBaker astray(settings);
    const auto cube = Mesh::Builtin("cube");
    astray.AddTriangles(cube->Positions(), cube->Indices(), TransformMatrix(zero3, noRotation, Vec3(20)));
    astray.Bake(error);
    EXPECT_EQ(error, "Humanoid: there is no ground at the start (0, 50, 0)");
}

}  // namespace
