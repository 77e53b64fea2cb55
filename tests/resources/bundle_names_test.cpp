/*
 * Checks the rules that turn an asset path into the name of its bundle. A table runs the present
 * and the old mapping side by side and checks the shader flag that the present one sets. A second
 * test covers the hashed form of the names, the lookup table behind it and the folder name of a
 * platform.
 */
#include "resources/bundle_names.h"

#include <gtest/gtest.h>

namespace {

TEST(BundleNames, EveryAssetHasItsBundle) {
    struct Case {
        const char* asset;
        const char* bundle;
        const char* oldBundle;
        // True for .shader alone; .shadervariants goes to the same bundle without the flag.
        bool isShader = false;
    };
    // Paths become lower case with underscores, but some endings are matched as written:
    // Battle.bnk.bytes loses its ending, Battle.BNK.bytes doesn't. The present rules give
    // 1001.bytes a bundle of its own where the old ones put it with its folder. The last folder
    // called Timeline ends the name, so Assets/Timeline/A/Timeline/B/c.png gives
    // assets_timeline_a_timeline.
    const Case cases[] = {
        {"Assets/GameRoot/Shader/Water.shader", "shaders", "shaders", true},
        {"Assets/GameRoot/Shader/Water.shadervariants", "shaders", "shaders"},
        {"Assets/TempBank/Battle.bnk.bytes", "assets_tempbank_battle", "assets_tempbank_battle"},
        {"Assets/TempBank/Battle.BNK.bytes", "assets_tempbank_battle.bnk.bytes", "assets_tempbank"},
        {"Assets/GameRoot/Config/Map/1001.bytes", "assets_gameroot_config_map_1001.bytes",
         "assets_gameroot_config_map"},
        {"Assets/GameRoot/Config/Map/1001.BYTES", "assets_gameroot_config_map_1001.bytes",
         "assets_gameroot_config_map"},
        {"Assets/Map/7.spawn.bytes", "assets_map_7.spawn.bytes", "assets_map_7"},
        {"Assets/Map/7NavMesh.bytes", "assets_map_7navmesh.bytes", "assets_map_7"},
        {"Assets/Role/Hero.fbm/Skin.png", "assets_role_hero.fbm", "assets_role"},
        {"Assets/GameRoot/Skill/Timeline/Fire/Cast.playable", "assets_gameroot_skill_timeline",
         "assets_gameroot_skill_timeline"},
        {"Assets/Timeline/A/Timeline/B/c.png", "assets_timeline_a_timeline", "assets_timeline_a_timeline"},
        {"Assets/Skill/BossTimeline.asset", "assets_skill_bosstimeline", "assets_skill_bosstimeline"},
        {"Assets/BundleResources/Guide/Step1/Arrow.png", "assets_bundleresources_guide",
         "assets_bundleresources_guide"},
        {"Assets/BundleResources/Guide/Timeline/Arrow.png", "assets_bundleresources_guide_timeline",
         "assets_bundleresources_guide_timeline"},
        {"Assets/GameRoot/Effect/Fire/Spark.mat", "assets_gameroot_effect_fire",
         "assets_gameroot_effect_fire"},
        {"Assets/GameRoot/SUI/UIImage/UIDefalutImage/Icon.png",
         "assets_gameroot_sui_uiimage_uidefalutimage_icon", "assets_gameroot_sui_uiimage_uidefalutimage"},
        {"Assets/GameRoot/SUI/UIImage/UIDefalutImage/Icon.bytes",
         "assets_gameroot_sui_uiimage_uidefalutimage_icon.bytes",
         "assets_gameroot_sui_uiimage_uidefalutimage"},
    };
    for (const Case& test : cases) {
        // Starts as the opposite of the expected value, so a mapping that leaves the flag alone
        // fails.
        bool isShader = !test.isShader;
        EXPECT_EQ(BundleNames::MappingAssetToBundle(false, test.asset, isShader), test.bundle);
        EXPECT_EQ(isShader, test.isShader) << test.asset;
        EXPECT_EQ(BundleNames::MappingAssetToBundleOld(false, test.asset, isShader), test.oldBundle);
    }
}

TEST(BundleNames, TheShaderBundleNeverHasTheMd5Form) {
    bool isShader = false;
    // With true the readable name gives way to 32 hex digits, while the lookup table is keyed by
    // the readable one.
    EXPECT_EQ(BundleNames::MappingAssetToBundle(true, "Assets/GameRoot/Effect/Fire/Spark.mat", isShader),
              "26412ba2268a80d4bdf827f586feb536");
    EXPECT_EQ(BundleNames::MappingAssetToBundle(true, "a/b.shadervariants", isShader), "shaders");
    EXPECT_EQ(BundleNames::MD5LookupTable.count("assets_gameroot_effect_fire"), 1u);
    // The shader bundle keeps its plain name in both forms, so it has no entry.
    EXPECT_EQ(BundleNames::MD5LookupTable.count("shaders"), 0u);
    EXPECT_EQ(BundleNames::GetPlatformResourcePath(engine::Platform::WindowsEditor), "Android");
    EXPECT_EQ(BundleNames::GetPlatformResourcePath(engine::Platform::Linux), "Unknown");
}

}  // namespace
