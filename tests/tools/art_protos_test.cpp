/*
 * Checks how the art tools find the setting for an asset or a clip. ProtoSetting arranges root
 * paths as a tree and returns the value of the deepest one that fits; ArtToolSetting builds
 * several settings in a row and stops at the first that fails. Both get their paths from a
 * function, which the tests replace with one of their own.
 */
#include <gtest/gtest.h>

#include "tools/art/art_tool_setting.h"

namespace {

TEST(ArtProtos, TheLongestPathThatBeginsAnAssetsOwnCounts) {
    std::vector<SpecificProto<int>> declared;
    for (const char* path : {"Assets/Art/Char", "Assets/Art", "Assets/Art/Char2"}) {
        // The size is read before the element is added, so the values are 1, 2 and 3, and 0 is
        // left to mean that nothing was found.
        declared.push_back({nullptr, path, static_cast<int>(declared.size()) + 1});
    }
    size_t next = 0;
    // Answers by the order of the calls, so init has to ask once for each entry, in the declared
    // order.
    const GetAssetPath inOrder = [&](const auto&) { return declared[next++].rootPath; };
    ProtoSetting<int> setting;
    ASSERT_TRUE(setting.init(declared, inOrder));
    EXPECT_EQ(setting.FindProto("Assets/Art/Char/Hero/body.mat"), 1);
    EXPECT_EQ(setting.FindProto("Assets/Art/Fx/a.mat"), 2);
    EXPECT_EQ(setting.FindProto("Assets/Art/Char2/a.mat"), 3);
    EXPECT_EQ(setting.FindProto("Assets/Other/b.mat"), 0);
    ASSERT_EQ(setting.root.size(), 1u);  // a beginning is one of the text, not of folders
    // "Assets/Art/Char" begins the text "Assets/Art/Char2", so Char2 hangs below Char and not
    // beside it.
    EXPECT_EQ(setting.root[0]->children[0]->children.size(), 1u);

    // With one path for all entries the second is a duplicate, which init refuses.
    EXPECT_FALSE(setting.init(declared, [](const auto&) { return "Assets"; }));
}

TEST(ArtToolSettings, AFragmentThatCameFirstCountsAndADuplicateStopsTheRest) {
    ArtToolSetting setting;
    const GetAssetPath path = [](const auto&) { return "Assets"; };
    EXPECT_EQ(setting.AnimClipSetting(), nullptr);
    setting.animationClips = {{"idle", true}, {"run", true}};
    setting.animationMatchClips = {{"run", true}, {"run-01", false}};
    ASSERT_TRUE(setting.Init(path));
    // Both "run" and "run-01" are found in this name. The one listed first wins, hence loop is
    // true, although the other is longer.
    EXPECT_TRUE(setting.AnimClipMatchSetting()->FindAnimClipMatchConfig("run-01_fast")->loop);
    EXPECT_EQ(setting.AnimClipMatchSetting()->FindAnimClipMatchConfig("jump"), nullptr);
    EXPECT_TRUE(setting.AnimClipSetting()->FindAnimClipConifg("run")->loop);
    // Here the whole name has to match; "run" doesn't stand in for "run-01".
    EXPECT_EQ(setting.AnimClipSetting()->FindAnimClipConifg("run-01"), nullptr);

    setting.animationClips.push_back({"idle", false});
    EXPECT_FALSE(setting.Init(path));
    // The animator's setting is made before the duplicate clip is met. Those after it are gone,
    // even though the first Init had made them.
    EXPECT_NE(setting.AnimatorSetting(), nullptr);
    EXPECT_EQ(setting.AnimClipMatchSetting(), nullptr);
    EXPECT_EQ(setting.UIImageSetting(), nullptr);
}

}  // namespace
