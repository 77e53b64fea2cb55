// The device's own side, the server zones and single downloads.

#include <gtest/gtest.h>

#include "../http_server.h"
#include "../packed_content.h"
#include "effects/perf_manager.h"
#include "engine/base/file.h"
#include "engine/scene/world.h"
#include "launcher/sdk_manager.h"
#include "launcher/util.h"
#include "launcher/version_manager.h"
#include "resources/loaders/z_http_downloader.h"
#include "wall_clock.h"

namespace {

using Corvel::ZHttpDownloader;
using Vosk::Manager::VersionManager;

TEST(SdkManagerTest, TheWidestNotchCounts) {
    engine::Window::Open({.isHeadless = true, .draws = false});
    auto* manager = engine::SceneObject::Create("sdk")->AddComponent<SDKManager>();
    // The value before any screen has been described.
    EXPECT_EQ(manager->OffsetX, 90);
    const float width = PerfManager::Instance()->originalResolution.x;
    // Of several widths the largest counts, and the rate is its share of the original width, 80 /
    // width.
    manager->ScreenAdaptation("30|80|55");
    EXPECT_EQ(manager->OffsetX, 80);
    EXPECT_FLOAT_EQ(manager->OffSetRate(), 80 / width);
    // An empty text, a negative number and a word all mean that there is no notch, and replace the
    // 80 from before.
    for (const char* none : {"", "-20", "wide"}) {
        manager->ScreenAdaptation(none);
        EXPECT_EQ(manager->OffsetX, 0) << none;
    }
    manager->StartRoutine(manager->Init());
    // The param is JSON text inside JSON, with its numbers as strings. The margins count on both
    // sides, so the screen loses 2 * 20 in width and 2 * 10 in height.
    manager->FromSDK(R"({"command":"SafeArea","param":"{\"x\":\"20\",\"y\":\"10\"}"})");
    const engine::Vec2 screen = engine::Window::Size();
    const engine::Rect safe = manager->GetSafeArea();
    EXPECT_EQ(engine::Vec2(safe.x, safe.y), engine::Vec2(20, 10));
    EXPECT_EQ(engine::Vec2(safe.width, safe.height), screen - engine::Vec2(40, 20));
    // The world is shared by the tests of a process, so each leaves it empty.
    engine::World::Get().Clear();
}

TEST(VersionManagerTest, OnlyAnotherMinorVersionIsAnUpdateOfResources) {
    engine::Application::SetFolders(testing::TempDir(), testing::TempDir() + "versions");
    const auto store = [](const char* text) {
        engine::ReplaceFile(Velder::Util::DataPath() + "version.txt", std::string(text));
    };
    auto* versions = engine::SceneObject::Create("versions")->AddComponent<VersionManager>();
    // Without a stored version reading throws, and the text of the version stays empty.
    EXPECT_THROW(versions->ReadCurrentVersion(), std::runtime_error);
    EXPECT_EQ(versions->VersionInfo(), "");
    store(R"({"majorVersion":1,"minorVersion":3})");
    versions->ReadCurrentVersion();
    EXPECT_EQ(versions->VersionInfo(), "1.3");
    EXPECT_FALSE(versions->NeedUpdateResource());
    EXPECT_FALSE(versions->EnterZone("DefaultZoneName"));

    // Both names mean the same file, and the shorter text must replace the longer one whole.
    versions->WriteConfig("/a.txt", "long text");
    versions->WriteConfig("a.txt", "short");
    EXPECT_EQ(versions->ReadConfig("a.txt"), "short");
    EXPECT_EQ(versions->ReadPlayerConfig(), "");
    engine::World::Get().Clear();
}

TEST(HttpDownloaderTest, TheTargetChangesOnlyWhenAllIsThere) {
    std::string answer = HttpServer::Answer("new text");
    // The answer is captured by reference, so assigning to it changes what the server says next.
    HttpServer server([&](const auto&) { return answer; });
    const std::string path = testing::TempDir() + "download/file.txt";
    // Waits in real time, since the answer comes over a connection. After a failure the data must
    // throw rather than come back empty.
    const auto fetch = [&](bool useCache, int days) {
        const engine::Ref downloader =
            ZHttpDownloader::Load(server.Address("/f"), path, false, useCache, days, 5);
        EXPECT_TRUE(FramesInRealTimeUntil([&] { return downloader->IsFinished(); }));
        const bool isSound = !downloader->IsError();
        if (!isSound) {
            EXPECT_THROW(downloader->GetDatas(), std::runtime_error);
        }
        downloader->Dispose();
        engine::RunFrame(0.01);
        return isSound;
    };
    EXPECT_TRUE(fetch(false, 1));
    EXPECT_EQ(engine::ReadFile(path), "new text");

    // From here the server has nothing, so success can only come from the stored file. With 0 days
    // that is too old, and the failed request shows.
    answer = HttpServer::Answer("", "404 Not Found");
    EXPECT_TRUE(fetch(true, 1)) << "the one from before is young enough";
    EXPECT_FALSE(fetch(true, 0));
    {
        // With the clock a year back, the file seems to come from the future.
        const WallClock lastYear(-365 * 24 * 60 * 60);
        EXPECT_FALSE(fetch(true, 1)) << "nobody knows how old it is";
    }
    // The bytes are taken off after the answer was put together whole. The old text must survive,
    // and no partial file may stay beside it.
    answer = HttpServer::Answer("cut off", "200 OK", "Connection: close\r\n");
    answer.resize(answer.size() - 3);
    EXPECT_FALSE(fetch(false, 1));
    EXPECT_EQ(engine::ReadFile(path), "new text");
    EXPECT_EQ(engine::ListFiles(testing::TempDir() + "download").size(), 1u);
    engine::World::Get().Clear();
}

}  // namespace
