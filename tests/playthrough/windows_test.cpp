#include <gtest/gtest.h>

#include "../process.h"
#include "../sample_content.h"
#include "engine/base/file.h"

namespace {

// Opens the backpack out of the log-in window, looks for something, and drops it.
constexpr std::string_view script = R"(
    StartRoutine(function()
        local windows = UIManager.Instance
        while not windows:IsOpen "LoginWindowV2" do WaitFrames(1) end
        windows:OpenWindow(true, "BagWindow")
        while not windows:IsOpen "BagWindow" do WaitFrames(1) end
        local panel = SceneObject.FindByName("BagWindow"):Find "panel"
        local function Rows() return panel:Find("list/content").children.Count - 1 end
        local rows = Rows()
        panel:Find("search"):GetComponent(InputField).text = "狼"
        print(rows, Rows(), panel:Find("weight/text"):GetComponent(Text).text)
        panel:Find("list/content").children[1]:GetComponent(Button):Click()
        Wait(0.3) -- clicks in between count as slips
        panel:Find("detail/drop"):GetComponent(Button):Click()
        print(Rows(), panel:Find("weight/text"):GetComponent(Text).text)
        Wait(0.3)
        panel:Find("close"):GetComponent(Button):Click()
        WaitFrames(2)
        print(windows:IsOpen "BagWindow")
    end))";

TEST(Windows, APlayerSearchesAndDropsWhatHeCarries) {
    const std::string path = testing::TempDir() + "bag.lua";
    engine::ReplaceFile(path, script);
    const Process client({BuiltPath("src/tarn"), "--no-render", "--content", PackedSampleContent(), "--data",
                          testing::TempDir() + "bag", "--run", path},
                         testing::TempDir() + "bag.txt");
    EXPECT_TRUE(Eventually([&] { return client.Output().find("false") != std::string::npos; }));
    EXPECT_EQ(client.Output(), "8\t2\t负重 80 / 100\n1\t负重 53 / 100\nfalse\n") << client.Log();
}

}  // namespace
