/*
 * Packs a triangle into bytes, loads it again and compares the parts, then damages the bytes or
 * the data and expects no mesh, or one whose indices stay in range. Triangle makes the sample and
 * Load sends bytes through LoadPacked, which finds the type by the name "Mesh"; each test calls
 * RegisterEngineTypes before that.
 */
#include "engine/gfx/mesh.h"

#include <gtest/gtest.h>

#include "engine/engine_types.h"

namespace {

using namespace engine;

// Finds nothing, so a mesh that loads with it needed no other asset.
class NoMeshes : public AssetSource {
  public:
    std::shared_ptr<Asset> LoadAsset(std::string_view) override { return nullptr; }
};

std::shared_ptr<Mesh> Load(const std::vector<uint8_t>& bytes) {
    NoMeshes none;
    // The cast keeps a null pointer null, so a refused mesh can be compared with nullptr.
    return std::static_pointer_cast<Mesh>(LoadPacked("Mesh", {"Assets/Test.mesh", bytes, nullptr}, none));
}

MeshData Triangle() {
    return {.positions = {{0, 0, 0}, {2, 0, 0}, {0, 4, 0}},
            .uv = {{0, 0}, {1, 0}, {0, 1}},
            .joints = {{0, 1, 2, 3}, {4, 5, 6, 7}, {8, 9, 10, 11}},
            .indices = {0, 1, 2}};
}

TEST(MeshTest, ComesBackFromItsPackedForm) {
    RegisterEngineTypes();
    MeshData data = Triangle();
    data.ComputeNormals();
    std::string error;
    const std::vector<uint8_t> bytes = data.Pack(error);
    const auto mesh = Load(bytes);
    ASSERT_TRUE(mesh) << error;
    EXPECT_EQ(mesh->Positions()[2], Vec3(0, 4, 0));
    // The edges (2, 0, 0) and (0, 4, 0) have the cross product (0, 0, 8), so the normal points
    // against the product taken in index order.
    EXPECT_EQ(mesh->Normals()[0], Vec3(0, 0, -1)) << "towards whoever sees it counter-clockwise";
    EXPECT_EQ(mesh->Joints()[1][3], 7);
    EXPECT_EQ(mesh->Uv()[1], Vec2(1, 0));
    EXPECT_FALSE(mesh->Has(VertexPart::Color));
    EXPECT_EQ(mesh->GetBounds().center, Vec3(1, 2, 0));
    EXPECT_EQ(mesh->Parts().size(), 1u);
    EXPECT_GE(reinterpret_cast<const uint8_t*>(mesh->Positions().data()), bytes.data()) << "read in place";
}

TEST(MeshTest, RefusesWhatDoesntFitTogether) {
    RegisterEngineTypes();
    std::string error;
    const std::vector<uint8_t> sound = Triangle().Pack(error);
    for (size_t size = 0; size < sound.size(); ++size) {
        EXPECT_EQ(Load({sound.begin(), sound.begin() + static_cast<std::ptrdiff_t>(size)}), nullptr) << size;
    }
    for (size_t i = 0; i < sound.size(); ++i) {
        std::vector<uint8_t> altered = sound;
        // Flips the highest and the lowest bit of one byte. The result may still be a sound mesh,
        // with another position for instance, so the test doesn't ask for a refusal but for
        // indices below the three vertices.
        altered[i] ^= 0x81;
        const auto mesh = Load(altered);
        for (uint32_t index : mesh ? mesh->Indices() : std::span<const uint32_t>()) EXPECT_LT(index, 3u);
    }
    MeshData data = Triangle();
    // From here each change breaks one rule: two uv for three positions, an index of 3 with
    // vertices 0 to 2, and parts that don't fit the three indices.
    data.uv.pop_back();
    EXPECT_EQ(Mesh::Create(data), nullptr);
    data = Triangle();
    data.indices[1] = 3;
    EXPECT_EQ(Mesh::Create(data), nullptr);
    data = Triangle();
    data.parts = {{0, 3}, {1, 3}};
    EXPECT_EQ(Mesh::Create(data), nullptr);
}

}  // namespace
