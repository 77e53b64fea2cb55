/*
 * Checks assets that the packer makes out of several sources: sound banks, navigation meshes,
 * baked light and maps of levels. The tests write sources below in/, pack them into out/ and look
 * the results up in the bundles there. They then spoil or empty a source and pack again over the
 * old output, to see which file the mistake is pinned on.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "core/client_types.h"
#include "engine/asset/bundle_file.h"
#include "engine/audio/sound_bank.h"
#include "engine/base/file.h"
#include "engine/gfx/picture.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/scene/world.h"
#include "pack/packer.h"
#include "paths.h"

namespace {

namespace fs = std::filesystem;

// What the packer makes of more than one source.
class MadeAssetsTest : public testing::Test {
  protected:
    MadeAssetsTest() {
        RegisterClientTypes();
        fs::remove_all(folder);
    }
    ~MadeAssetsTest() override { fs::remove_all(folder); }

    void Source(const std::string& name, std::string_view text) {
        ASSERT_TRUE(engine::ReplaceFile(folder + "/in/" + name, text));
    }
    // Gives the first mistake, or an empty string if there is none. The folder is cut off the
    // front, which needs messages that start with it. The :: is needed because this method hides
    // the free function of the same name.
    std::string Pack() {
        const PackResult result = ::Pack({folder + "/in", folder + "/out", false, ""});
        return result.mistakes.empty() ? "" : result.mistakes[0].substr(folder.size());
    }
    // Tries the files of out/ in turn, so a test needn't know which bundle holds the asset; a file
    // that doesn't open as a bundle is passed over. The bytes are copied while memory is still in
    // scope. An asset that isn't found gives an empty vector.
    std::vector<uint8_t> Packed(std::string_view path) const {
        for (const auto& file : fs::directory_iterator(folder + "/out")) {
            std::string error;
            const auto bundle = engine::BundleFile::Open(file.path().string(), error);
            const engine::BundleEntry* entry = bundle ? bundle->Find(path) : nullptr;
            std::span<const uint8_t> bytes;
            std::shared_ptr<const void> memory;
            if (entry && bundle->Read(*entry, bytes, memory)) return {bytes.begin(), bytes.end()};
        }
        return {};
    }

    const std::string folder = testing::TempDir() + "made";
};

TEST_F(MadeAssetsTest, AFolderOfSoundsBecomesABank) {
    // A WAV header for one channel of 16 bits at 8000 Hz (0x1f40), so 16000 bytes a second
    // (0x3e80). The RIFF size 44 is the 36 header bytes behind it plus 8 bytes of data. The length
    // is passed because a plain C string would end at the first zero byte.
    std::string wav(
        "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\x08\0\0\0", 44);
    Source("Assets/TempBank/UI.bnk/click.wav", wav + "\1\2\3\4\5\6\7\x8");
    Source(
        "Assets/TempBank/UI.bnk/events.json",
        R"({ "events": [ { "name": "Play_UI_click", "sounds": ["click.wav"] }, { "name": "Stop_All", "action": "StopAll" } ] })");
    Source("Assets/TempBank/Chinese/dialogue_a.bnk/events.json",
           R"({ "events": [ { "name": "A&B", "action": "StopAll" } ] })");
    ASSERT_EQ(Pack(), "");
    const std::vector<uint8_t> bytes = Packed("Assets/TempBank/UI.bnk.bytes");
    engine::SoundBankData bank;
    ASSERT_TRUE(bank.Read(bytes));
    EXPECT_EQ(bank.list.events.size(), 2u);
    ASSERT_EQ(bank.sounds.size(), 1u);
    EXPECT_EQ(bank.sounds[0].name, "click.wav");
    const std::vector<uint8_t> info = Packed("Assets/TempBank/SoundbanksInfo.bytes");
    // The banks aren't in the byte order of their short names, in which UI would precede
    // dialogue_a. The & of the event has to come out escaped.
    EXPECT_EQ(std::string(info.begin(), info.end()), R"(<SoundBanksInfo>
<SoundBanks>
<SoundBank><ShortName>dialogue_a</ShortName><IncludedEvents>
<Event Name="A&amp;B"/>
</IncludedEvents></SoundBank>
<SoundBank><ShortName>UI</ShortName><IncludedEvents>
<Event Name="Play_UI_click"/>
<Event Name="Stop_All"/>
</IncludedEvents></SoundBank>
</SoundBanks>
</SoundBanksInfo>
)");
    Source("Assets/TempBank/UI.bnk/click.wav", "no sound");
    EXPECT_EQ(Pack(),
              "/in/Assets/TempBank/UI.bnk/events.json: click.wav: it is no sound that the client can play");
}

// A right beginning isn't enough for a sound: the spoilt files have one flipped bit in the middle,
// half the length, and nothing but the four letters that open an Ogg page.
TEST_F(MadeAssetsTest, ASoundThatIsNoneIsNamed) {
    const std::string music =
        *engine::ReadFile(SourcePath("sample/content/Assets/TempBank/BGM_Hero.bnk/hero.ogg"));
    Source("Assets/Music/a.ogg", music);
    ASSERT_EQ(Pack(), "");
    std::string altered = music;
    altered[altered.size() / 2] ^= 1;
    for (const std::string& text : {altered, music.substr(0, music.size() / 2), std::string("OggS")}) {
        Source("Assets/Music/a.ogg", text);
        EXPECT_EQ(Pack(), "/in/Assets/Music/a.ogg: it is no sound that the client can play");
    }
}

TEST_F(MadeAssetsTest, TheGroundOfASceneIsBaked) {
    // NavigationSource on the parent covers the field below it. The scene names the mesh that is
    // baked from it, so the two refer to each other.
    Source("Assets/Maps/Village/Village.scene.json", R"({ "children": [
        { "name": "ground", "NavigationSource": {}, "children": [
            { "name": "field", "scale": [20, 1, 20], "MeshRenderer": { "shape": "cube" } } ] },
        { "name": "level", "NavigationSurface": { "mesh": "Assets/Maps/Village.nav" } } ] })");
    Source("Assets/Maps/Village.nav.json", R"({ "sources": ["Assets/Maps/Village/Village.scene"] })");
    ASSERT_EQ(Pack(), "");
    engine::NavigationMeshData data;
    ASSERT_TRUE(data.Unpack(Packed("Assets/Maps/Village.nav")));
    const auto mesh = engine::NavigationMesh::Create(data);
    ASSERT_TRUE(mesh);
    EXPECT_NEAR(mesh->Layers()[0]->Nearest({1, 0, 1}, 2, ~0u).position.y, 0.5f, 0.1f);

    // Both share a bundle, and only the changed one is baked anew.
    Source("Assets/Maps/Field.prefab.json",
           R"({ "NavigationSource": {}, "MeshRenderer": { "shape": "cube" }, "scale": 9 })");
    Source("Assets/Maps/Field.nav.json", R"({ "sources": ["Assets/Maps/Field.prefab"] })");
    ASSERT_EQ(Pack(), "");
    const auto village = Packed("Assets/Maps/Village.nav"), field = Packed("Assets/Maps/Field.nav");
    Source("Assets/Maps/Field.prefab.json",
           R"({ "NavigationSource": {}, "MeshRenderer": { "shape": "cube" }, "scale": 19 })");
    ASSERT_EQ(Pack(), "");
    EXPECT_EQ(Packed("Assets/Maps/Village.nav"), village);
    EXPECT_NE(Packed("Assets/Maps/Field.nav"), field);

    Source("Assets/Maps/Village/Village.scene.json", "{}");
    EXPECT_EQ(Pack(),
              "/in/Assets/Maps/Village.nav.json: Humanoid: nothing in it is marked as NavigationSource");
}

// Light from above: a crate hangs over the left of the field, and one that streams in stands on its right.
TEST_F(MadeAssetsTest, TheLightOfASceneIsBaked) {
    Source("Assets/Maps/Crate.prefab.json", R"({ "MeshRenderer": { "shape": "cube" } })");
    // The hanging crate covers x -7 to -3 and z -2 to 2. The placed one covers x 3 to 7 and stands
    // on the field, as its centre is at 2 and it is 4 high. The field's lightmapIndex 0 belongs to
    // the first entry of lightmaps.
    Source("Assets/Maps/Village/Village.scene.json", R"({ "children": [
        { "name": "sun", "rot": [90, 0, 0], "Light": {} },
        { "name": "field", "scale": [20, 1, 20], "MeshRenderer": { "shape": "plane", "lightmapIndex": 0 } },
        { "name": "crate", "pos": [-5, 20, 0], "scale": 4, "MeshRenderer": { "shape": "cube" } },
        { "name": "level", "MapNode": { "insNodes": [
            { "prefabPath": "Assets/Maps/Crate.prefab", "position": [5, 2, 0], "scale": [4, 4, 4] } ],
            "lightmaps": [ { "farPath": "Assets/Maps/Village.light", "shadowMask": "Assets/Maps/Village.shadow" } ] } } ] })");
    // One source yields two pictures: Village.shadow has none of its own and is named just in the
    // scene.
    Source("Assets/Maps/Village.light.json",
           R"({ "scene": "Assets/Maps/Village/Village.scene", "size": 64, "softness": 1 })");
    ASSERT_EQ(Pack(), "");
    // Gives the first channel of the pixel at a place on the field, which spans -10 to 10 both
    // ways. With a width of 64, x = -5 is column 16 and z = 0 is row 32, so the byte is (32 * 64 +
    // 16) * 4 = 8256.
    const auto at = [](const engine::Picture& picture, float x, float z) {
        const auto toPixel = [&](float metres) {
            return static_cast<int>((metres / 20 + 0.5f) * static_cast<float>(picture.width));
        };
        return picture.pixels.at(static_cast<size_t>((toPixel(z) * picture.width + toPixel(x)) * 4));
    };
    const engine::Picture shadow = engine::DecodePicture(Packed("Assets/Maps/Village.shadow"));
    EXPECT_LT(at(shadow, -5, 0), 10);
    EXPECT_LT(at(shadow, 5, 0), 10);
    EXPECT_GT(at(shadow, 0, 0), 245);
    EXPECT_GT(at(shadow, -5, 5), 245);
    const engine::Picture light = engine::DecodePicture(Packed("Assets/Maps/Village.light"));
    // x = 2.6 is just outside the placed crate, whose side at 3 hides part of the sky. Below the
    // hanging crate it is as bright as in the open although the sun doesn't get there: that shadow
    // is kept in the other picture.
    EXPECT_LT(at(light, 2.6f, 0), at(light, 0, -9) - 20) << "a crate keeps off the sky, too";
    EXPECT_NEAR(at(light, -5, 0), at(light, 0, -9), 5) << "but not one that hangs high above";
    Source("Assets/Maps/Village/Village.scene.json", "{}");
    EXPECT_EQ(Pack(), "/in/Assets/Maps/Village.light.json: no MeshRenderer has the lightmapIndex 0");
}

// From above, north at the top: what is high lies over what is low, and throws its shadow away from the light.
TEST_F(MadeAssetsTest, TheMapOfALevelShowsWhatStandsInIt) {
    const std::string tables = "Assets/GameRoot/Config/StaticData/Tables/";
    Source(tables + "mapTable.csv",
           "Id,path,isGame,minUVPos,maxUVPos\n1,Assets/Maps/Village/Village,true,-40|-20,40|20\n2,,true,,\n");
    Source("Assets/Maps/Red.mat.json",
           R"({ "class": "Material", "shaderName": "Lit", "colors": [["_Color", "#ff0000"]] })");
    // The table's path ends in Village, while the scene that is drawn has export added to that
    // name.
    Source("Assets/Maps/Village/Villageexport.scene.json", R"({ "children": [
        { "name": "sun", "rot": [45, 90, 0], "Light": {} },
        { "name": "field", "scale": [200, 1, 200], "MeshRenderer": { "shape": "plane" } },
        { "name": "crate", "pos": [20, 5, -10], "scale": [8, 10, 8],
          "MeshRenderer": { "shape": "cube", "materials": ["Assets/Maps/Red.mat"] } } ] })");
    // The level's 80 by 40 metres take 160 by 80 pixels in the middle of the picture, which leaves
    // 20 pixels at the left and right and 10 above and below.
    Source("Assets/Maps/Village.map.json",
           R"({ "level": 1, "imageWidth": 200, "imageHeight": 100, "uvWidth": 160, "uvHeight": 80 })");
    ASSERT_EQ(Pack(), "");
    const engine::Picture map = engine::DecodePicture(Packed("Assets/Maps/Village.map"));
    ASSERT_EQ(map.width, 200);
    // The origin is at pixel (100, 50). The crate at (20, -10) is then column 140 of row 30, and
    // its bytes start at (30 * 200 + 140) * 4 = 24560.
    const auto at = [&](int x, int z) {  // two pixels a metre
        const size_t pixel = static_cast<size_t>((50 + z * 2) * map.width + 100 + x * 2) * 4;
        return std::pair(map.pixels.at(pixel), map.pixels.at(pixel + 1));
    };
    const auto [red, green] = at(20, -10);
    EXPECT_TRUE(red > 150 && green < 60) << "the crate";
    // The light falls at 45 degrees, so the crate, 10 high and ending at x = 24, throws a shadow
    // up to about 34. x = 29 lies in the middle of it, x = 10 on the lit side.
    EXPECT_GT(at(10, -10).second, at(29, -10).second + 50) << "its shadow lies to the east";
    EXPECT_EQ(at(20, 10), at(-20, -10)) << "grass";

    Source("Assets/Maps/Village.map.json", R"({ "level": 2 })");
    EXPECT_EQ(
        Pack(),
        "/in/Assets/Maps/Village.map.json: level 2 has no area: see minUVPos and maxUVPos in mapTable.csv");
}

}  // namespace
