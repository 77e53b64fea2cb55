#include <gtest/gtest.h>

#include "../process.h"
#include "../sample_content.h"
#include "engine/base/file.h"

namespace {

constexpr std::string_view script = R"(
    StartRoutine(function()
        local windows, states, levels = UIManager.Instance, GameStateManager.Instance, LevelManager.Instance
        while not windows:IsOpen "LoginWindowV2" or states.IsLoading do WaitFrames(1) end
        states:SwitchTo "GamePlay"
        states:SwitchTo("GamePlay", {999, 1, 1, 0})
        while states.IsGamePlayState or states.IsLoading do WaitFrames(1) end
        print(levels.CurrentLevelId, windows:IsOpen "LoginWindowV2")
    end))";

TEST(Levels, ALevelThatIsntThereLeadsBackToTheLogIn) {
    const std::string path = testing::TempDir() + "away.lua";
    engine::ReplaceFile(path, script);
    const Process client({BuiltPath("src/tarn"), "--no-render", "--content", PackedSampleContent(), "--data",
                          testing::TempDir() + "away", "--run", path},
                         testing::TempDir() + "away.txt");
    EXPECT_TRUE(Eventually([&] { return !client.Output().empty(); }));
    EXPECT_EQ(client.Output(), "102\ttrue\n") << client.Log();
    EXPECT_NE(client.Log().find("Level not found:999"), std::string::npos);
}

}  // namespace
