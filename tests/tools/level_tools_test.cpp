/*
 * Checks two level tools on a small scene built by hand: the export of spawn points to JSON, and
 * the bounds spanned by two corner objects. Both are components on the fixture's root object. The
 * world is cleared after each test so that no object reaches the next one.
 */
#include <gtest/gtest.h>

#include "engine/base/file.h"
#include "engine/scene/world.h"
#include "tools/levels/npc_spawner.h"
#include "tools/levels/parse_scene.h"

namespace {

class LevelToolsTest : public testing::Test {
  protected:
    ~LevelToolsTest() override { engine::World::Get().Clear(); }
    engine::SceneObject* root = engine::SceneObject::Create("root");
};

TEST_F(LevelToolsTest, SpawnPointsAreWrittenWithTheirPlacesButNotThoseThatAreSwitchedOff) {
    auto* points = root->AddComponent<NPCSpawnerRoot>();
    const std::string path = testing::TempDir() + "m\\1";
    std::string shown = path + ".spawn.bytes";
    // ToFile returns its path with forward slashes, even if it was given backslashes.
    std::ranges::replace(shown, '\\', '/');
    EXPECT_EQ(points->ToFile(path), shown);
    EXPECT_EQ(engine::ReadFile(path + ".spawn.bytes"), R"({"points":[]})");

    // The root is moved off the origin to tell world places from local ones: the point at x = 1.5
    // must be written as 1.5, not as 0.5 relative to the root.
    root->GetTransform()->SetPosition({1, 0, 0});
    for (const int npc : {7, 8}) {
        engine::SceneObject* place = engine::SceneObject::Create("point", root);
        place->GetTransform()->SetPosition({1.5f, 0, static_cast<float>(npc)});
        // The fields left out here stay zero and are still written to the file.
        place->AddComponent<NPCSpawner>()->data = {.npcID = npc, .radius = 2.5f, .maxNumber = 3};
        place->SetActive(npc == 7);
    }
    points->ToFile(path);
    EXPECT_EQ(engine::ReadFile(path + ".spawn.bytes"),
              R"({"points":[{"npcID":7,"radius":2.5,"maxNumber":3,"spawnRate":0,"EmergencyTriggerNumber":0,)"
              R"("EmergencySpawnNumber":0,"EmergencyCoolDown":0,"center":{"x":1.5,"y":0,"z":7}}]})");
}

TEST_F(LevelToolsTest, ALevelsCornersMayBeGivenInAnyOrder) {
    auto* scene = root->AddComponent<ParseScene>();
    // Without corners the bounds are empty rather than an error.
    EXPECT_EQ(scene->GetSceneBounds().extents, engine::Vec3(0));
    scene->startCorner = engine::SceneObject::Create("start")->GetTransform();
    scene->endCorner = engine::SceneObject::Create("end")->GetTransform();
    scene->startCorner->SetPosition({10, -2, 5});
    scene->endCorner->SetPosition({-10, 4, 15});
    // Low and high are taken per axis. Only x is swapped between the corners: 10 and -10 give -10
    // as the low end, while y and z already run from low to high.
    EXPECT_EQ(scene->GetSceneBounds().Low(), engine::Vec3(-10, -2, 5));
    EXPECT_EQ(scene->GetSceneBounds().High(), engine::Vec3(10, 4, 15));
}

}  // namespace
