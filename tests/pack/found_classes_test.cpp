/*
 * Packs a prefab with a Lamp, loads it back and uses the component from a script. Packer and
 * script both learn of the class through RoomClasses(), first as a type to register, then as a
 * binding for the script state.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "core/client_types.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/file.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "pack/packer.h"
#include "room/lamp.h"

const engine::FoundClasses& RoomClasses();

// The folder "room" holds a component that no list names.
TEST(FoundClasses, AClassOfAnyFolderIsPackedIntoAnObjectAndCalledByAScript) {
    RegisterClientTypes();
    engine::RegisterTypes(RoomClasses());
    const std::string folder = testing::TempDir() + "found";
    ASSERT_TRUE(engine::ReplaceFile(folder + "/in/Assets/UI/Lamp.prefab.json",
                                    R"({ "Lamp": { "mode": "Flickering", "strength": 8 } })"));
    const PackResult packed = Pack({folder + "/in", folder + "/out", false, ""});
    ASSERT_TRUE(packed.mistakes.empty()) << packed.mistakes[0];
    std::shared_ptr<engine::Template> loaded;
    for (const auto& file : std::filesystem::directory_iterator(folder + "/out")) {
        // Bundle names begin with the folder in lower case; other files of out/, such as the
        // lists, are skipped before Open().
        if (!file.path().filename().string().starts_with("assets_ui")) continue;
        loaded =
            engine::AssetBundle::Open(file.path().string())->Load<engine::Template>("Assets/UI/Lamp.prefab");
    }
    ASSERT_TRUE(loaded);

    engine::script::State state;
    state.Bind(engine::script::BindFound<RoomClasses>);
    state.Globals().Set("lamp", loaded->Instantiate()->GetComponent<Lamp>());
    // Dim(0.5) turns 8 into 4 and keeps it, as lamp.strength, read after it, is 4 too. The enum
    // reaches the script as a number, 4 for Flickering.
    EXPECT_EQ(state.RunText<std::string>("return table.concat({lamp:Dim(0.5), lamp.strength, lamp.mode,"
                                         "Test.Lamp.Watts, tostring(lamp.IsOn), Lamp.Mode.Flickering}, ' ')",
                                         "=test"),
              "4 4 4 40 true 4");
    // Setting 99 leaves 10, so a write from the script is held to an upper bound.
    EXPECT_EQ(state.RunText<float>("lamp.strength = 99 return lamp.strength", "=test"), 10);
    engine::World::Get().Clear();
    std::filesystem::remove_all(folder);
}
