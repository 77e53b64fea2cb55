// How bundles come onto the device's own storage.

#include <gtest/gtest.h>

#include "core/game_const.h"
#include "engine/asset/bundle_file.h"
#include "engine/asset/object_compiler.h"
#include "engine/scene/world.h"
#include "http_server.h"
#include "launcher/util.h"
#include "packed_content.h"
#include "resources/loaders/resource_loader.h"
#include "resources/vosk_bundle_center.h"
#include "start/game_state_manager.h"

namespace {

// Starts a bundle centre over freshly packed content. The content is a member, so it exists before
// the constructor's body runs Init and goes after the destructor has cleared the world.
class BundleUpdateTest : public testing::Test {
  protected:
    BundleUpdateTest() {
        auto* start = engine::SceneObject::Create("Start");
        start->AddComponent<GameStateManager>();
        center = start->AddComponent<VoskBundleCenter>();
        center->StartRoutine(center->Init());
        EXPECT_TRUE(FramesUntil([this] { return center->InitProgress() == 1; }));
    }
    // UpdateMode and the loaders are shared by the whole program and would otherwise reach into
    // the next test.
    ~BundleUpdateTest() override {
        GameConst::UpdateMode = false;
        engine::World::Get().Clear();
        Corvel::AbstractResourceLoader::Reset();
    }

    InitResourceCallback Note(const char* outcome) {
        return [this, outcome](const std::string&) { answer = outcome; };
    }
    // The program ends at the end of a frame, before anybody else gets his turn there.
    engine::Routine EndAfter(int frames) {
        for (int i = 0; i < frames; ++i) co_await engine::EndOfFrame();
        center->StopAllRoutines();
    }
    // Takes the answer away as it returns it, so the next wait can't be met by an old one.
    std::string Answer() {
        EXPECT_TRUE(FramesUntil([this] { return !answer.empty(); }));
        return std::exchange(answer, "");
    }

    const PackedContent content{{
        {"Assets/Lua/Main.lua", "print('hello')"},
        {"version.txt", R"({"majorVersion":1})"},
    }};
    VoskBundleCenter* center = nullptr;
    std::string answer;
};

TEST_F(BundleUpdateTest, AnInterruptedFirstRunIsDoneAgainWhole) {
    const std::string folder = Velder::Util::DataPath();
    const BundleDirector::NameSet scripts = center->Director().GetAllLuaBundleNames();
    ASSERT_EQ(scripts.size(), 1u);
    const std::string bundle = folder + *scripts.begin(), version = folder + "version.txt";
    const auto source = engine::ReadFile(content.Content() + "/" + *scripts.begin());
    int unfinished = 0;
    for (int frames = 1; frames < 6; ++frames) {
        engine::DeletePath(folder);
        // Started before the extraction, so that at the end of the last frame it stops the
        // routines before the extraction gets its turn.
        center->StartRoutine(EndAfter(frames));
        center->Director().CheckExtractResource(Note("done"), Note("failed"));
        for (int i = 0; i < frames; ++i) engine::RunFrame(0.01);
        // The first run may have finished before it was stopped, and its answer must not count for
        // the second.
        answer.clear();
        // The bundle is written before version.txt, whose absence marks an unfinished run. The
        // next run must then copy the bundle again, whatever already lies there.
        if (!engine::FileExists(version)) {
            ++unfinished;
            EXPECT_EQ(engine::ReadFile(bundle), source);
            engine::ReplaceFile(bundle, source->substr(0, 7));  // as a power cut may leave it
        }
        center->Director().CheckExtractResource(Note("done"), Note("failed"));
        EXPECT_EQ(Answer(), "done");
        EXPECT_EQ(engine::ReadFile(bundle), source) << "ended after frame " << frames;
        EXPECT_EQ(engine::ReadFile(version), engine::ReadFile(content.Content() + "/version.txt"));
        // The bundle and version.txt, with no half-written file beside them.
        EXPECT_EQ(engine::ListFiles(folder).size(), 2u);
    }
    // Exactly one of the five stops falls between the bundle and version.txt; with none the repair
    // would go untested.
    EXPECT_EQ(unfinished, 1);
}

TEST_F(BundleUpdateTest, AnUpdateThatNamesFilesElsewhereIsRefusedWhole) {
    std::string manifest;
    const HttpServer server([&](const auto&) { return HttpServer::Answer(manifest); });
    const std::vector<std::string> files = engine::ListFiles(content.Data());
    GameConst::UpdateMode = true;
    // Names that are empty, absolute or climb out of the folder; in/../../outside does so by way
    // of a folder inside.
    for (const char* name : {"", "../outside", "/outside", "in/../../outside", "..\\outside"}) {
        engine::AssetBundleManifest list;
        list.bundles.emplace_back().name = name;
        const auto bytes =
            engine::WriteBundle({{"AssetBundleManifest", "Data", engine::PackPlainAsset(list)}});
        manifest.assign(bytes.begin(), bytes.end());
        center->UpdateResources(server.Address("/"), "1.2", Note("done"), Note("failed"));
        EXPECT_EQ(Answer(), "failed") << name;
    }
    EXPECT_EQ(engine::ListFiles(content.Data()), files);
    EXPECT_FALSE(center->Director().UpdatedBundleGroup());
}

}  // namespace
