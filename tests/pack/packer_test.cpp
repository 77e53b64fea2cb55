/*
 * Runs the packer over a small game of prefabs, a text, a script and the lists beside them, and
 * checks the folder it leaves: bundles, manifest, catalogue, version and the list of files with
 * their digests. Further tests pack again to see that unchanged bundles are left alone and that
 * equal sources give equal bytes. The last ones spoil or remove a source and expect one mistake
 * that names its place, with the earlier list of files left as it was.
 */
#include "pack/packer.h"

#include <filesystem>
#include <gtest/gtest.h>

#include "core/client_types.h"
#include "core/game_const.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/reflect/json.h"
#include "engine/scene/template.h"
#include "launcher/build_info.h"
#include "paths.h"
#include "resources/bundle_catalogue.h"

namespace {

namespace fs = std::filesystem;

// Holds one reference to a text and one to another prefab, so that packing it makes its bundle
// depend on two others.
class Poster : public engine::Component {
    TARN_TYPE(Poster, engine::Component, "Test.Poster")
  public:
    static void Describe(engine::TypeBuilder<Poster>& type) {
        type.Field("text", &Poster::text).Field("other", &Poster::other);
    }
    std::shared_ptr<engine::TextAsset> text;
    std::shared_ptr<engine::Template> other;
};

class PackerTest : public testing::Test {
  protected:
    PackerTest() {
        RegisterClientTypes();
        engine::RegisterTypes<Poster>();
        fs::remove_all(folder);
        // The sources give four bundles: the Lua folder, Assets/UI, Assets/UI/Login and
        // Assets/Text. Login writes assets/UI/Row.prefab with a small a, which has to be found all
        // the same.
        Source("Assets/Lua/Core/main.lua", "return 1");
        Source("Assets/UI/Login/Login.prefab.json",
               R"({ "Poster": { "text": "Assets/Text/hello.txt", "other": "assets/UI/Row.prefab" } })");
        Source("Assets/UI/Row.prefab.json", R"({ "layer": 5 })");
        Source("Assets/Text/hello.txt", "hello");
        Source("config.json", R"({"version":"v1.2"})");
        Source("version.txt", R"({"majorVersion":3})");
        Source("mustAddon.txt", "Assets/UI\n");
        Source("addon.txt", "Assets/Text/hello.txt\n");
    }
    ~PackerTest() override { fs::remove_all(folder); }

    void Source(const std::string& name, std::string_view text) {
        ASSERT_TRUE(engine::ReplaceFile(folder + "/in/" + name, text));
    }
    PackResult Run(const std::string& out = "out", bool md5Names = false) {
        return Pack({folder + "/in", folder + "/" + out, md5Names, ""});
    }
    // Packs and expects a single mistake that contains the given words. files.txt must be the same
    // before and after; if nothing has been packed yet, Content() has to give an empty string both
    // times.
    void ExpectMistake(std::string_view expected) {
        const std::string before = Content("files.txt");
        const PackResult result = Run();
        ASSERT_EQ(result.mistakes.size(), 1u) << expected;
        EXPECT_NE(result.mistakes[0].find(expected), std::string::npos) << result.mistakes[0];
        EXPECT_EQ(Content("files.txt"), before);
    }
    std::string Content(const std::string& name) const {
        return engine::ReadFile(folder + "/out/" + name).value_or("");
    }
    // Names with a leading dot are left out, so they are neither compared between folders nor
    // expected in files.txt.
    std::map<std::string, std::string> AllFiles(const std::string& out) const {
        std::map<std::string, std::string> files;
        for (const auto& entry : fs::directory_iterator(folder + "/" + out)) {
            const std::string name = entry.path().filename();
            if (name[0] != '.') files[name] = *engine::ReadFile(entry.path().string());
        }
        return files;
    }

    const std::string folder = testing::TempDir() + "packer";
};

TEST_F(PackerTest, PacksWhatTheClientReads) {
    const PackResult result = Run();
    ASSERT_TRUE(result.mistakes.empty()) << result.mistakes[0];
    EXPECT_EQ(result.writtenBundles, 4u);

    BundleFileGroup group;
    ASSERT_TRUE(group.LoadManifest(folder + "/out/StreamingAssets", GameConst::ManifestAssetName));
    const auto catalogue = BundleFileGroup::FromString(Content("bundlefiles.txt"));
    ASSERT_TRUE(catalogue);
    EXPECT_EQ(catalogue->ReportAllFullNames(), group.ReportAllFullNames());
    EXPECT_TRUE(catalogue->FindFile("lua")->isLua);
    // addon.txt names one text, and the bundle that holds it is marked as a whole.
    EXPECT_TRUE(catalogue->FindFile("assets_text")->isInAddonPackage);
    EXPECT_EQ(catalogue->FindFile("assets_ui")->originalName, "assets_ui");

    const std::string login = catalogue->MakeFileNameWithMD5("assets_ui_login");
    std::vector<std::shared_ptr<engine::AssetBundle>> open;
    const std::vector<std::string> dependencies = group.GetAllDependencies(login).value();
    // The bundles that Login needs are opened and held first, since its references lead into them.
    for (const std::string& needed : dependencies) {
        open.push_back(engine::AssetBundle::Open(folder + "/out/" + needed));
    }
    EXPECT_EQ(open.size(), 2u);
    open.push_back(engine::AssetBundle::Open(folder + "/out/" + login));
    const auto loaded = open.back()->Load<engine::Template>("Assets/UI/Login/Login.prefab");
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->root->GetComponent<Poster>()->text->Text(), "hello");
    EXPECT_EQ(loaded->root->GetComponent<Poster>()->other->root->Layer(), 5);

    // Every file is listed with its digest and size.
    std::map<std::string, std::string> files = AllFiles("out");
    files.erase("files.txt");
    // Lines read name|digest|size, with |1 behind those of the addon. Names are struck off as they
    // come, so what is left at the end is a file that no line lists. A line without a file fails
    // the comparison, as files[name] is empty then.
    std::istringstream list(Content("files.txt"));
    for (std::string line; std::getline(list, line);) {
        const std::string name = line.substr(0, line.find('|'));
        const bool isAddon = name.starts_with("assets_text");
        EXPECT_EQ(line, engine::Format("{0}|{1}|{2}{3}", name, engine::Md5Hex(files[name]),
                                       files[name].size(), isAddon ? "|1" : ""));
        EXPECT_EQ(files.erase(name), 1u);
    }
    EXPECT_TRUE(files.empty()) << files.begin()->first;

    VoskBuildInfo info;
    std::string error;
    EXPECT_TRUE(engine::FromJson(Content("version.txt"), info, error));
    EXPECT_EQ(info.majorVersion, 3);
    EXPECT_EQ(info.bundleMapFileHash, engine::Md5Hex(Content("bundlefiles.txt")));
    // The source names the folder Assets/UI; the result lists the bundle of that folder and of the
    // one below it, by their full names.
    EXPECT_EQ(Content("mustAddon.txt"), catalogue->MakeFileNameWithMD5("assets_ui") + "\n" + login + "\n");
    EXPECT_NE(Content("config.json").find(R"("version":"v1.2.)"),
              std::string::npos);  // and the content's own part
}

TEST_F(PackerTest, EverythingInTheSampleGameLoads) {
    const PackResult result = Pack({SourcePath("sample/content"), folder + "/out", false, ""});
    ASSERT_TRUE(result.mistakes.empty()) << result.mistakes[0];
    BundleFileGroup group;
    ASSERT_TRUE(group.LoadManifest(folder + "/out/StreamingAssets", GameConst::ManifestAssetName));
    std::vector<std::shared_ptr<engine::AssetBundle>> bundles;
    // All bundles are opened before the first is loaded from, because an asset may refer into
    // another bundle.
    for (const std::string& name : group.ReportAllFullNames()) {
        bundles.push_back(engine::AssetBundle::Open(folder + "/out/" + name));
    }
    for (const auto& bundle : bundles) {
        EXPECT_EQ(bundle->LoadAll().size(), bundle->AssetNames().size()) << bundle->name;
    }
}

TEST_F(PackerTest, WritesOnlyWhatChanged) {
    Run();
    const std::map<std::string, std::string> first = AllFiles("out");
    EXPECT_EQ(Run().writtenBundles, 0u);
    Run("other");
    EXPECT_EQ(AllFiles("other"), first) << "the same sources give the same bytes";

    Source("Assets/Text/hello.txt", "changed");
    // Login refers to the changed text, yet its bundle isn't written again: a reference doesn't
    // depend on the content it leads to.
    EXPECT_EQ(Run().writtenBundles, 1u);
    EXPECT_EQ(AllFiles("out").size(), first.size()) << "the old bundle is gone";
    // The sources haven't changed, so the packer has to notice that the bundle itself is missing.
    fs::remove(folder + "/out/" +
               BundleFileGroup::FromString(Content("bundlefiles.txt"))->MakeFileNameWithMD5("lua"));
    EXPECT_EQ(Run().writtenBundles, 1u);

    Run("android", true);
    // The catalogue is that of out/ and serves for android/ too, because a bundle's digest doesn't
    // depend on the output folder or the kind of names. There a file is called by the digest of
    // the bundle's name, followed by the bundle's own.
    const auto catalogue = BundleFileGroup::FromString(Content("bundlefiles.txt"));
    EXPECT_TRUE(fs::exists(engine::Format("{0}/android/{1}_{2}.resource", folder, engine::Md5Hex("assets_ui"),
                                          catalogue->FindFile("assets_ui")->md5)));
}

TEST_F(PackerTest, AMistakeIsNamedAndNothingIsWritten) {
    Run();
    const std::string prefab = "Assets/UI/Bad.prefab.json", broken = "line 1\n\xD6\xD0\xCE\xC4";
    // Of the instanceIds 5, 6, 5 the last is blamed, by its index 2. Level.scene fails for
    // standing in a folder with Row.prefab, not for its content. Bundle names are joined from
    // folder names, so two folders of 120 letters make one that is too long. The 60000 brackets
    // are nesting that has to end in a mistake, however deep it goes.
    const struct {
        std::string file, text, mistake;
    } cases[] = {
        {prefab, R"({ "Poster": { "txt": "" } })",
         "in/Assets/UI/Bad.prefab.json: Bad: Poster.txt: Test.Poster has no such field"},
        {prefab, R"({ "like": "Assets/UI/Bad.prefab" })", "it is a copy of itself"},
        {prefab, R"({ "MeshRenderer": { "materials": [{ "class": "Material", "shaderName": "Litt" }] } })",
         "materials[0].shaderName: Litt: there is no such asset"},
        {prefab, R"({ "Poster": { "text": "Assets/None.txt" } })",
         "Bad.prefab.json: Bad: Poster.text: Assets/None.txt: there is no such asset"},
        {prefab, R"({ "Poster": { "text": "Assets/UI/Row.prefab" } })",
         "Assets/UI/Row.prefab: it takes a TextAsset"},
        {prefab,
         R"({ "UILuaOutlet": { "OutletInfos": [{ "Name": "buy", "ComponentType": "Buton", "Object": "." }] } })",
         "Bad.prefab.json: ComponentType: there is no class Buton"},
        {prefab, R"({ "MapNode": { "insNodes": [{ "prefabPath": "Assets/No.prefab" }] } })",
         "Bad: MapNode.insNodes[0].prefabPath: Assets/No.prefab: there is no such asset"},
        {prefab,
         R"({ "MapNode": { "insNodes": [{ "instanceId": 5 }, { "instanceId": 6 }, { "instanceId": 5 }] } })",
         "Bad: MapNode.insNodes[2].instanceId: another one has 5, too"},
        {"Assets/UI/Bad.mat.json", R"({ "class": "Material", "shaderName": "Litt" })",
         "in/Assets/UI/Bad.mat.json: Material.shaderName: Litt: there is no such asset"},
        {"Assets/UI/Bad.skill.json",
         R"({ "class": "STimelineTrack", "duration": 1, "timelineItems": [{ "class": "SOnHitEvent", "speed": 0 }] })",
         "in/Assets/UI/Bad.skill.json: SOnHitEvent: speed: 0 is out of range"},
        {"Assets/UI/Level.scene.json", "{}", "a scene needs a folder without other assets"},
        {"Assets/Lua/Bad.lua", "local x = 1\nlocal y x", folder + "/in/Assets/Lua/Bad.lua:2: '=' expected"},
        {"Assets/Words/a.txt", broken, "line 2 isn't UTF-8"},
        {"Assets/Tables/moneyTable.csv", broken, "line 2 isn't UTF-8"},
        {"Assets/Sounds/a.ogg", broken, "no sound"},
        {"Assets/Pictures/a.png", broken, "no picture"},
        {"Assets/Fonts/a.ttf", broken, "no font"},
        {"Assets/Shaders/a.shader", broken, "line 2 isn't UTF-8"},
        {"Assets/Lua/a.proto", broken, "line 1: "},
        {"Assets/Words/a|b.txt", "sound", "its name holds a character"},
        {"Assets/" + std::string(120, 'a') + "/" + std::string(120, 'b') + "/a.txt", "sound",
         "names are too long together"},
        {"Assets/Deep.prefab.json", std::string(60000, '['), "Deep.prefab.json: it is nested too deeply"},
        {"Assets/a.psd", "", "in/Assets/a.psd: nothing is known to be made of such a file"},
    };
    for (const auto& [file, text, mistake] : cases) {
        Source(file, text);
        ExpectMistake(mistake);
        // Taken away again, or the next case would report more than its own mistake.
        fs::remove(folder + "/in/" + file);
    }
}

TEST_F(PackerTest, AMistakeIsNamedWhereItStandsHoweverManyFollowIt) {
    Source("Assets/UI/Bad.prefab.json", R"({ "Poster": { "txt": "" } })");
    // Copy takes over Bad with its unknown field, but the mistake is told once, at the prefab
    // where it stands.
    Source("Assets/UI/Copy.prefab.json", R"({ "like": "Assets/UI/Bad.prefab" })");
    ExpectMistake("in/Assets/UI/Bad.prefab.json: Bad: Poster.txt: Test.Poster has no such field");
}

TEST_F(PackerTest, WhatSomebodyNeedsMayNotGo) {
    Source("mustAddon.txt", "\nAssets/Nowhere\n");
    ExpectMistake("in/mustAddon.txt:2: there is no asset Assets/Nowhere");
    fs::remove(folder + "/in/mustAddon.txt");
    fs::remove(folder + "/in/Assets/Text/hello.txt");
    // addon.txt names the removed text as well, and is emptied so that Login's reference is the
    // single mistake.
    Source("addon.txt", "");
    ExpectMistake("in/Assets/UI/Login/Login.prefab.json: Login: Poster.text: Assets/Text/hello.txt");
}

}  // namespace
