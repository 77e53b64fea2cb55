/*
 * Builds models from generated meshes and checks how many draws and triangles the analyser counts
 * for them. Add() hangs a part below the shared model, and MakeFromGameObject measures the model
 * as it is at that moment, so parts added later need a new measurement. The last test runs a
 * recorder that has no pictures to work on.
 */
#include "tools/levels/load_analyser.h"

#include <gtest/gtest.h>

#include "engine/gfx/lod_group.h"
#include "engine/gfx/mesh.h"
#include "engine/scene/world.h"

namespace {

using namespace TarnGame::Analyser;

class LoadAnalyserTest : public testing::Test {
  protected:
    ~LoadAnalyserTest() override { engine::World::Get().Clear(); }

    // The mesh has two triangles whatever its vertex count, so `vertices` decides only about
    // batching. It must be at least 3 for the indices to be valid. A lightmap of -1 means no baked
    // light.
    engine::Ref<engine::Renderer> Add(size_t vertices, int lightmap = -1) {
        auto* renderer = engine::SceneObject::Create("part", model)->AddComponent<engine::MeshRenderer>();
        engine::MeshData data;
        data.positions.resize(vertices);
        data.indices = {0, 1, 2, 2, 1, 0};
        renderer->SetMesh(engine::Mesh::Create(data));
        renderer->lightmapIndex = lightmap;
        return renderer;
    }

    engine::SceneObject* model = engine::SceneObject::Create("model");
};

TEST_F(LoadAnalyserTest, SmallMeshesWithoutBakedLightAreBatchedButTheirShadowsAreNot) {
    Add(299);
    Add(300);
    InstanceLoad load = MapLoadPool::MakeFromGameObject(*model);
    // The batched 299 vertices add only their shadow, the 300 add themselves and their shadow: 1 +
    // 2.
    EXPECT_EQ(load.DrawCount(), 3);
    EXPECT_EQ(load.LoadCount(), 8);  // two triangles each, drawn again for the shadow
    std::set<int> materials;
    // Materials of batched parts are handed over as a set, so that several loads can be merged
    // without counting one twice.
    load.MergeBatchedMaterialIds(materials);
    EXPECT_EQ(materials.size(), 1u);
    Add(299, 0)->castsShadows = false;
    // Small enough, but a lightmap keeps it out of the batch; without a shadow it adds exactly one
    // draw.
    EXPECT_EQ(MapLoadPool::MakeFromGameObject(*model).DrawCount(), 4);
}

TEST_F(LoadAnalyserTest, OnlyTheFinestLevelOfDetailThatHasPartsCounts) {
    Add(3);
    model->AddComponent<engine::LodGroup>()->levels = {{}, {0.2f, {Add(4), Add(4)}}, {0.1f, {Add(5)}}};
    // The empty first level is passed over and the two parts of the second count. The coarser part
    // and the loose one outside the group don't.
    EXPECT_EQ(MapLoadPool::MakeFromGameObject(*model).staticRenderLoad.size(), 2u);
}

TEST_F(LoadAnalyserTest, WithoutPicturesARecordingEndsWithoutAResult) {
    auto* recorder = model->AddComponent<RealtimeSkillLoad>();
    recorder->BeginSnap();
    recorder->Update();
    recorder->EndSnap();
    EXPECT_TRUE(recorder->snapshots.empty());
    EXPECT_FALSE(recorder->recording);
}

}  // namespace
