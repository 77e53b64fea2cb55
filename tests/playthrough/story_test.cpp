/*
 * Plays the sample's story in a headless client against a sample server and waits for the line
 * that tells its end, then looks for the picture of each stop. The client's script is put together
 * from the lines that join the server, the test's settings and the story, so the settings are
 * there before the story begins.
 */
#include <gtest/gtest.h>

#include "../net/sample_server.h"
#include "../sample_content.h"

namespace {

// Five times as fast as a player would.
void PlayStory(const std::string& settings) {
    // Set before the server starts, since a process gets its environment when it is started.
    setenv("SAMPLE_SPEED", "5", 1);
    const SampleServer server;
    const std::string folder = testing::TempDir() + "story", path = folder + ".lua";
    const std::string script = engine::ReadFile(SourcePath("sample/scripts/story.lua")).value();
    engine::ReplaceFile(path, server.ScriptToJoin() + settings + "Time.scale = 5\n" + script);
    const Process client({BuiltPath("src/tarn"), "--headless", "--size", "640x360", "--content",
                          PackedSampleContent(), "--data", folder, "--run", path},
                         folder + ".txt");
    const auto isOver = [&] { return client.Output().find("The story is over") != std::string::npos; };
    EXPECT_TRUE(Eventually(isOver, 60)) << client.Output() << client.Log();
    for (const char* stop : {"login", "role", "town", "1", "3", "5", "end"}) {
        EXPECT_TRUE(engine::ReadFile(folder + "/upd/tarn_story_" + stop + ".jpg")) << stop;
    }
}

TEST(StorySoak, IsPlayedByTapsFromTheLogInToTheLastQuest) {
    PlayStory("");
}

TEST(StorySoak, GoesOnWhereverItsMoviesAreSkipped) {
    PlayStory("skipsMovies = true math.randomseed(5) ");
}

}  // namespace
