#include "tools/art/art_protos.h"

#include <gtest/gtest.h>

namespace {

TEST(ArtProtos, TheLongestPathThatBeginsAnAssetsOwnCounts) {
    std::vector<SpecificProto<int>> declared;
    for (const char* path : {"Assets/Art/Char", "Assets/Art", "Assets/Art/Char2"}) {
        declared.push_back({nullptr, path, static_cast<int>(declared.size()) + 1});
    }
    size_t next = 0;
    const GetAssetPath inOrder = [&](const auto&) { return declared[next++].rootPath; };
    ProtoSetting<int> setting;
    ASSERT_TRUE(setting.init(declared, inOrder));
    EXPECT_EQ(setting.FindProto("Assets/Art/Char/Hero/body.mat"), 1);
    EXPECT_EQ(setting.FindProto("Assets/Art/Fx/a.mat"), 2);
    EXPECT_EQ(setting.FindProto("Assets/Art/Char2/a.mat"), 3);
    EXPECT_EQ(setting.FindProto("Assets/Other/b.mat"), 0);
    ASSERT_EQ(setting.root.size(), 1u);  // a beginning is one of the text, not of folders
    EXPECT_EQ(setting.root[0]->children[0]->children.size(), 1u);

    EXPECT_FALSE(setting.init(declared, [](const auto&) { return "Assets"; }));
}

}  // namespace
