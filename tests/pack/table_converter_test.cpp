#include <filesystem>
#include <gtest/gtest.h>

#include "core/client_types.h"
#include "data/schema/items.h"
#include "data/static_data_center.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/file.h"
#include "engine/scene/template.h"
#include "pack/packer.h"

namespace fs = std::filesystem;

TEST(TableConverter, MakesTheTablesOfTheStaticDataCentre) {
    RegisterClientTypes();
    const std::string folder = testing::TempDir() + "table_converter";
    fs::remove_all(folder);
    const auto source = [&](const std::string& name, std::string_view text) {
        ASSERT_TRUE(engine::ReplaceFile(folder + "/in/" + name, text));
    };
    source("Assets/Data/Center.prefab.json",
           R"({ "VoskStaticDataCenter": { "tables": "Assets/Data/Tables.tables" } })");
    source("Assets/Data/Tables/moneyTable.csv", "Id,macroName\n1,gold\nx,gem\n");
    source("Assets/Data/Tables/mapTable.csv", "Id\n1\n");
    const PackOptions options{folder + "/in", folder + "/out", false, ""};
    EXPECT_EQ(Pack(options).mistakes,
              std::vector<std::string>{folder + "/in/Assets/Data/Tables/moneyTable.csv:3: Id: "
                                                "\"x\" is no whole number that fits"});

    source("Assets/Data/Tables/moneyTable.csv", "Id,macroName\n1,gold\n2,gem\n");
    const std::string tables = folder + "/in/Assets/Data/Tables/";
    source("Assets/Data/Tables/spawnTable.csv", "Id,ObjectType,ObjectId\n1,otNpc,7\n");
    source("Assets/Data/Tables/spellTable.csv", "Id,spellID,spellLevel\n65537,1,1\n3,2,1\n");
    EXPECT_EQ(Pack(options).mistakes,
              (std::vector<std::string>{tables + "spawnTable.csv: row 1: ObjectId: 7 is no row of npcTable",
                                        tables + "spellTable.csv: row 3: Id: it must be 65538, which is "
                                                 "spellID + 65536 * spellLevel + 16777216 * spellRune"}));
    source("Assets/Data/Tables/spawnTable.csv", "Id\n1\n");
    source("Assets/Data/Tables/spellTable.csv",
           "Id,spellID,spellLevel,timeline\n65537,1,1,\n65538,2,1,A.skill\n");
    EXPECT_EQ(Pack(options).mistakes,
              std::vector<std::string>{tables + "spellTable.csv:3: timeline: A.skill: "
                                                "there is no such asset"});
    source("Assets/Data/Tables/spellTable.csv", "Id\n");
    ASSERT_TRUE(Pack(options).mistakes.empty());
    std::vector<std::shared_ptr<engine::AssetBundle>> bundles;
    std::shared_ptr<engine::Template> loaded;
    for (const auto& file : fs::directory_iterator(folder + "/out")) {
        if (file.path().extension() == ".resource")
            bundles.push_back(engine::AssetBundle::Open(file.path().string()));
    }
    for (const auto& bundle : bundles) {
        if (bundle->Contains("Assets/Data/Center.prefab")) {
            loaded = bundle->Load<engine::Template>("Assets/Data/Center.prefab");
        }
    }
    ASSERT_TRUE(loaded);
    for (const auto& bundle : bundles) bundle->Unload(false);
    auto* center = loaded->root->GetComponent<VoskStaticDataCenter>();
    ASSERT_TRUE(center);
    center->InitAllTables();
    EXPECT_EQ(center->moneyTable->findItemWithId(2)->macroName, "gem");
    fs::remove_all(folder);
}
