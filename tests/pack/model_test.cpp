/*
 * Follows glTF models through the packer and back out of the bundle: the nodes become a template,
 * and meshes, materials, skins, skeletons and clips become assets beside it. Model(), Crowd() and
 * Bending() build small models as text with their binary data inlined as base64. ModelTest writes
 * one as Oak.gltf, packs it with the other sources a test has laid down, and opens the bundle of
 * its folder. What is loaded has its x axis mirrored against the model. Further tests break a
 * model or a file that refers to it and compare the mistakes.
 */
#include <cstring>
#include <filesystem>
#include <gtest/gtest.h>

#include "core/client_types.h"
#include "core/game_const.h"
#include "engine/animation/animator.h"
#include "engine/animation/skin_binding.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/gfx/picture.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/template.h"
#include "pack/packer.h"
#include "resources/bundle_catalogue.h"

namespace {

// A triangle in two primitives, below a node that is moved and turned.
std::string Model() {
    const float positions[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    // The last pair is filler that makes 8 bytes, so the indices start at 36 + 8 = 44 and the
    // whole is 50 bytes long.
    const uint8_t uv[] = {0, 0, 255, 0, 0, 255, 0, 0};  // normalised
    const uint16_t indices[] = {0, 1, 2};
    std::string bytes(reinterpret_cast<const char*>(positions), sizeof positions);
    bytes.append(reinterpret_cast<const char*>(uv), sizeof uv);
    bytes.append(reinterpret_cast<const char*>(indices), sizeof indices);
    // The offsets and lengths below are written by hand and must follow the three arrays above.
    // The first primitive has indices, texture coordinates and a material, the second just
    // positions, so both the full and the barest form are covered.
    return R"({"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],
        "nodes":[{"name":"trunk","translation":[2,0,0],"rotation":[0,0.70710678,0,0.70710678],"children":[1]},
                 {"name":"leaves","mesh":0}],
        "meshes":[{"name":"Leaf","primitives":[{"attributes":{"POSITION":0,"TEXCOORD_0":1},"indices":2,"material":0},
                                               {"attributes":{"POSITION":0}}]}],
        "materials":[{"name":"Green","pbrMetallicRoughness":{"baseColorFactor":[0,1,0,1],
                      "baseColorTexture":{"index":0}}}],
        "textures":[{"source":0}],"images":[{"uri":"data:image/png;base64,)" +
           engine::ToBase64(engine::EncodePng({1, 1, {255, 255, 255, 255}})) + R"("}],
        "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3"},
                     {"bufferView":1,"componentType":5121,"normalized":true,"count":3,"type":"VEC2"},
                     {"bufferView":2,"componentType":5123,"count":3,"type":"SCALAR"}],
        "bufferViews":[{"buffer":0,"byteOffset":0,"byteLength":36},{"buffer":0,"byteOffset":36,"byteLength":8},
                       {"buffer":0,"byteOffset":44,"byteLength":6}],
        "buffers":[{"byteLength":50,"uri":"data:application/octet-stream;base64,)" +
           engine::ToBase64(bytes) + "\"}]}";
}

// Sources and output stay in place until the test ends, so a second Run() packs over the result of
// the first.
class ModelTest : public testing::Test {
  protected:
    ModelTest() { RegisterClientTypes(); }
    ~ModelTest() override { std::filesystem::remove_all(folder); }

    PackResult Run(const std::string& model) {
        engine::ReplaceFile(folder + "/in/Assets/Trees/Oak.gltf", model);
        return Pack({folder + "/in", folder + "/out", false, ""});
    }
    // Mistakes are reported as failures, yet the bundle is opened all the same. The manifest is
    // needed for the bundle's file name, which holds a digest; if it can't be loaded the result is
    // null, so callers check it.
    std::shared_ptr<engine::AssetBundle> RunAndOpen(const std::string& model) {
        const PackResult result = Run(model);
        for (const auto& mistake : result.mistakes) ADD_FAILURE() << mistake;
        BundleFileGroup group;
        if (!group.LoadManifest(folder + "/out/StreamingAssets", GameConst::ManifestAssetName))
            return nullptr;
        return engine::AssetBundle::Open(folder + "/out/" + group.MakeFileNameWithMD5("assets_trees"));
    }

    const std::string folder = testing::TempDir() + "model";
};

TEST_F(ModelTest, BecomesATemplateWithMeshesAndMaterials) {
    // A child named like an existing one changes that one: trunk gets layer 9 and keeps its
    // leaves.
    engine::ReplaceFile(
        folder + "/in/Assets/Trees/Big.prefab.json",
        R"({"like":"Assets/Trees/Oak.gltf","scale":3,"children":[{"name":"trunk","layer":9}]})");
    const auto bundle = RunAndOpen(Model());
    ASSERT_TRUE(bundle);
    const auto oak = bundle->Load<engine::Template>("Assets/Trees/Oak.gltf");
    ASSERT_TRUE(oak);
    const engine::SceneObject* leaves = oak->root->Find("trunk/leaves");
    ASSERT_TRUE(leaves);
    // What lies at +x there lies at -x here; its quarter turn takes +x to +z.
    EXPECT_TRUE(engine::SameVector(leaves->GetTransform()->Position(), {-2, 0, 0}));
    EXPECT_TRUE(engine::SameVector(leaves->GetTransform()->Right(), engine::forward3));

    const auto* renderer = leaves->GetComponent<engine::MeshRenderer>();
    const auto mesh = renderer->GetMesh();
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh, bundle->Load("Assets/Trees/Oak.Leaf.mesh"));
    EXPECT_EQ(mesh->Parts().size(), 2u);
    EXPECT_EQ(mesh->Positions()[1], engine::Vec3(-1, 0, 0));
    // The third vertex has v = 255, which is 1 when normalised, and v is counted from the other
    // end here: 1 - 1 = 0.
    EXPECT_EQ(mesh->Uv()[2], engine::Vec2(0, 0));
    // The model has no normals, so they are worked out from the triangle. Mirroring x turns its
    // corners the other way round, which would make it face -z if nothing made up for it.
    EXPECT_TRUE(engine::SameVector(mesh->Normals()[0], engine::forward3))
        << "it faces the same side as before";
    EXPECT_EQ(renderer->SharedMaterials()[0]->GetColor("_Color"), (engine::Color{0, 1, 0, 1}));
    // The second primitive names no material; its slot stays in the list, empty, so that slots and
    // parts still match by index.
    EXPECT_FALSE(renderer->SharedMaterials()[1]);

    const auto big = bundle->Load<engine::Template>("Assets/Trees/Big.prefab");
    ASSERT_TRUE(big);
    EXPECT_EQ(big->root->Find("trunk")->Layer(), 9);
    EXPECT_EQ(big->root->Find("trunk/leaves")->GetComponent<engine::MeshRenderer>()->GetMesh(), mesh);
}

// A single mesh without a picture or a name for anything but itself.
std::string Crowd(size_t vertices) {
    // Three floats of 4 bytes make 12 bytes a vertex. The count used below, 1000002, divides by 3,
    // as triangles without indices need.
    const std::string count = std::to_string(vertices), size = std::to_string(vertices * 12);
    return R"({"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],
        "meshes":[{"name":"Crowd","primitives":[{"attributes":{"POSITION":0}}]}],
        "accessors":[{"bufferView":0,"componentType":5126,"type":"VEC3","count":)" +
           count + R"(}],"bufferViews":[{"buffer":0,"byteLength":)" + size +
           R"(}],"buffers":[{"byteLength":)" + size + R"(,"uri":"data:application/octet-stream;base64,)" +
           engine::ToBase64(std::string(vertices * 12, '\0')) + "\"}]}";
}

TEST_F(ModelTest, FaultsAreNamed) {
    // Changes the first match in a fresh copy of the model. Text that isn't in it makes
    // std::string::replace throw, so a case can't silently lose its fault.
    const auto replace = [](std::string_view from, std::string_view to) {
        std::string model = Model();
        return model.replace(model.find(from), from.size(), to);
    };
    // 30000 positions would take 360000 bytes where the view has 36. Accessor 0 holds triples
    // where indices need single numbers, image 7 is asked for where there is one image, and a
    // trunk that is its own child has no end.
    const std::pair<std::string, const char*> cases[] = {
        {"{ \"asset\": { \"version\": ", "parse error"},
        {replace("\"count\":3,\"type\":\"VEC3\"", "\"count\":30000,\"type\":\"VEC3\""),
         "reaches beyond its data"},
        {replace("\"source\":0", "\"source\":7"), "leads nowhere"},
        {replace("\"indices\":2", "\"indices\":0"), "another count of numbers"},
        {replace("\"children\":[1]", "\"children\":[0]"), "nested too deeply"},
        {replace("\"scene\":0", "\"scene\":0,\"extensionsRequired\":[\"X_packed\"]"), "it needs X_packed"},
        {Crowd(1'000'002), "mesh Crowd has 1000002 vertices, 100000 are possible"},
    };
    for (const auto& [model, expected] : cases) {
        const PackResult result = Run(model);
        ASSERT_EQ(result.mistakes.size(), 1u) << expected;
        EXPECT_TRUE(result.mistakes[0].starts_with(folder + "/in/Assets/Trees/Oak.gltf: "))
            << result.mistakes[0];
        EXPECT_NE(result.mistakes[0].find(expected), std::string::npos) << result.mistakes[0];
    }
}

// A pole whose upper half hangs on a second bone, which turns by a quarter about the z axis in a second.
std::string Bending(std::string_view target = "1") {
    const float positions[] = {0, 0, 0, 0.5f, 1, 0, 0, 2, 0};
    // Four bone numbers a vertex: the lowest vertex hangs on bone 0, the others on bone 1. The
    // weights below let the first number count in full and the other three not at all.
    const uint8_t joints[] = {0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    const float weights[] = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    // Two matrices, column by column, that take a vertex into the space of its bone. The second
    // moves by -1 in y because the bone top stands at y = 1.
    const float binds[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0,  0, 1,
                           1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, -1, 0, 1};
    const float times[] = {0, 1};
    const float turns[] = {0, 0, 0, 1, 0, 0, 0.70710678f, 0.70710678f};
    std::string bytes, views, accessors;
    int added = 0;
    // Adds an array as one buffer view and one accessor, numbered in the order of the calls:
    // positions 0, joints 1, weights 2, binds 3, times 4, turns 5. The JSON below uses these
    // numbers, so a new array belongs at the end. The array is taken by reference because sizeof
    // of a pointer would give the wrong length.
    const auto add = [&](const auto& numbers, const char* part, int count, const char* type) {
        const std::string comma = added == 0 ? "" : ",";
        views += comma + R"({"buffer":0,"byteOffset":)" + std::to_string(bytes.size()) + R"(,"byteLength":)" +
                 std::to_string(sizeof numbers) + "}";
        accessors += comma + R"({"bufferView":)" + std::to_string(added++) + R"(,"componentType":)" + part +
                     R"(,"count":)" + std::to_string(count) + R"(,"type":")" + type + "\"}";
        // Comes last, as the offset above is the size before this array.
        bytes.append(reinterpret_cast<const char*>(numbers), sizeof numbers);
    };
    add(positions, "5126", 3, "VEC3");
    add(joints, "5121", 3, "VEC4");
    add(weights, "5126", 3, "VEC4");
    add(binds, "5126", 2, "MAT4");
    add(times, "5126", 2, "SCALAR");
    add(turns, "5126", 2, "VEC4");
    // The bones are nodes 0 and 1; node 2, the pole, carries the mesh. target goes in as a bare
    // number and says which node the animation turns.
    return R"({"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0,2]}],
        "nodes":[{"name":"foot","children":[1]},{"name":"top","translation":[0,1,0]},{"name":"Pole","mesh":0,"skin":0}],
        "skins":[{"name":"Bones","joints":[0,1],"inverseBindMatrices":3}],
        "meshes":[{"name":"Pole","primitives":[{"attributes":{"POSITION":0,"JOINTS_0":1,"WEIGHTS_0":2}}]}],
        "animations":[{"name":"bend","extras":{"loop":true,"events":[{"time":0.5,"function":"Creak","text":"loud"}]},
                       "samplers":[{"input":4,"output":5}],
                       "channels":[{"sampler":0,"target":{"path":"rotation","node":)" +
           std::string(target) + R"(}}]}],"accessors":[)" + accessors + R"(],"bufferViews":[)" + views +
           R"(],"buffers":[{"byteLength":)" + std::to_string(bytes.size()) +
           R"(,"uri":"data:application/octet-stream;base64,)" + engine::ToBase64(bytes) + "\"}]}";
}

TEST_F(ModelTest, BringsItsSkeletonSkinsAndClips) {
    engine::ReplaceFile(folder + "/in/Assets/Trees/Oak.controller.json",
                        R"({"class":"AnimatorController","layers":[{"states":[
                            {"name":"bend","clip":"Assets/Trees/bend.anim"}]}]})");
    engine::ReplaceFile(
        folder + "/in/Assets/Trees/Moving.prefab.json",
        R"({"like":"Assets/Trees/Oak.gltf","Animator":{"controller":"Assets/Trees/Oak.controller"}})");
    const auto bundle = RunAndOpen(Bending());
    ASSERT_TRUE(bundle);
    const auto clip = bundle->Load<engine::AnimationClip>("Assets/Trees/bend.anim");
    ASSERT_TRUE(clip);
    EXPECT_TRUE(clip->Loops());
    EXPECT_EQ(clip->ShortName(), "bend");
    EXPECT_EQ(clip->Events(), (std::vector<engine::ClipEvent>{{0.5f, "Creak", "loud", 0}}));

    engine::SceneObject* pole = bundle->Load<engine::Template>("Assets/Trees/Moving.prefab")->Instantiate();
    auto* animator = pole->GetComponent<engine::Animator>();
    // The clip lasts one second, so 0.5 is half of the quarter turn, 45 degrees. The tip, 1 above
    // the bone at y = 1, ends 0.7071 to the side and 1 + 0.7071 up. Step(0) then brings the pose
    // about without moving the time on.
    animator->Play("bend", 0, 0.5f);
    animator->Step(0);
    const auto mesh = pole->Find("Pole")->GetComponent<engine::SkinBinding>()->Bake();
    ASSERT_TRUE(mesh);
    EXPECT_TRUE(engine::SameVector(mesh->Positions()[0], engine::zero3));
    // What turns towards -x there turns towards +x here.
    EXPECT_LT(engine::Distance(mesh->Positions()[2], {0.7071f, 1.7071f, 0}), 0.001f);
    pole->DestroyNow();
}

TEST_F(ModelTest, FaultsOfMotionAndControllersAreNamed) {
    engine::ReplaceFile(folder + "/in/Assets/Trees/Oak.controller.json",
                        R"({"class":"AnimatorController", // comments are fine
                            "layers":[{"states":[{"name":"bend","transitions":[{"to":"fly","exitTime":1}]}]}]})");
    // Node 2 is the pole, which isn't among the joints of the skin. Both files are judged in one
    // pack, so two mistakes come back, in the order of the file names.
    const PackResult result = Run(Bending("2"));
    EXPECT_EQ(result.mistakes,
              (std::vector<std::string>{
                  folder + "/in/Assets/Trees/Oak.controller.json: layers[0].states[0].transitions[0]: there "
                           "is no state fly",
                  folder + "/in/Assets/Trees/Oak.gltf: animation bend: it moves Pole, which is no bone"}));
}

TEST_F(ModelTest, SkinsAndClipsOfAnotherSkeletonAreNamed) {
    // The same pole with bones called case and lid. Box and Oak are each consistent; the mistakes
    // come from Odd.prefab, which puts the skin and clip of one on the skeleton of the other.
    std::string other = Bending();
    for (const auto& [name, changed] : {std::pair("\"foot\"", "\"case\""), {"\"top\"", "\"lid\""}})
        other.replace(other.find(name), std::strlen(name), changed);
    engine::ReplaceFile(folder + "/in/Assets/Boxes/Box.gltf", other);
    engine::ReplaceFile(folder + "/in/Assets/Boxes/Box.controller.json",
                        R"({"class":"AnimatorController","layers":[{"states":[
                            {"name":"bend","clip":"Assets/Boxes/bend.anim"}]}]})");
    engine::ReplaceFile(
        folder + "/in/Assets/Trees/Odd.prefab.json",
        R"({"Animator":{"skeleton":"Assets/Trees/Oak.skeleton","controller":"Assets/Boxes/Box.controller"},
                            "children":[{"name":"skin","SkinBinding":{"skin":"Assets/Boxes/Box.Bones.skin"}}]})");
    const std::string odd = folder + "/in/Assets/Trees/Odd.prefab.json: Odd";
    EXPECT_EQ(Run(Bending()).mistakes,
              (std::vector<std::string>{
                  odd + ": Animator.controller: Assets/Boxes/Box.controller: Assets/Boxes/bend.anim moves no "
                        "bone of Assets/Trees/Oak.skeleton",
                  odd + "/skin: SkinBinding.skin: Assets/Boxes/Box.Bones.skin: Assets/Trees/Oak.skeleton has "
                        "no bone case"}));
}

TEST_F(ModelTest, ChangesOfItsOtherFilesCount) {
    std::string model = Model();
    // Moves the geometry out into a file of its own; the picture's address starts with data:image
    // and isn't touched. %20 is how a URI writes a space, so the file is called My Oak.bin.
    const size_t begin = model.find("data:application"), end = model.find('"', begin);
    const std::string data = model.substr(begin, end - begin);
    model.replace(begin, data.size(), "My%20Oak.bin");
    const std::string path = folder + "/in/Assets/Trees/My Oak.bin";
    engine::ReplaceFile(path, std::string(50, '\0'));
    EXPECT_EQ(Run(model).writtenBundles, 1u);
    EXPECT_EQ(Run(model).writtenBundles, 0u);
    // The model's text is the same as before, so the bundle is written anew because of the file it
    // names. Four '?' (0x3f) make a float of about 0.75, so the positions are still proper
    // numbers, and the 14 zero bytes behind them stay as they were.
    engine::ReplaceFile(path, std::string(36, '?') + std::string(14, '\0'));
    EXPECT_EQ(Run(model).writtenBundles, 1u);
}

}  // namespace
