/*
 * Packs small CSV tables from a folder of the test's own and compares the mistakes that Pack
 * reports, word for word and in order. Each round overwrites or removes tables of earlier ones, so
 * the rounds depend on their order: first a cell that can't be read, then rows that contradict
 * themselves or point nowhere, then missing assets. The last round has no mistakes, and its
 * bundles are opened to look up a row in the loaded data centre.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "core/client_types.h"
#include "data/schema/items.h"
#include "data/static_data_center.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/scene/template.h"
#include "pack/packer.h"

namespace fs = std::filesystem;

TEST(TableConverter, MakesTheTablesOfTheStaticDataCentre) {
    RegisterClientTypes();
    const std::string folder = testing::TempDir() + "table_converter";
    fs::remove_all(folder);
    // A failed ASSERT leaves only this lambda, so the test would go on without the file.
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
    // For 1,1 the Id is 1 + 65536 * 1 = 65537, which passes. For 2,1 it is 2 + 65536 = 65538, so 3
    // is a mistake; the absent spellRune counts as 0.
    source("Assets/Data/Tables/spellTable.csv", "Id,spellID,spellLevel\n65537,1,1\n3,2,1\n");
    EXPECT_EQ(Pack(options).mistakes,
              (std::vector<std::string>{tables + "spawnTable.csv: row 1: ObjectId: 7 is no row of npcTable",
                                        tables + "spellTable.csv: row 3: Id: it must be 65538, which is "
                                                 "spellID + 65536 * spellLevel + 16777216 * spellRune"}));
    // Valid entries stand beside the faulty ones. Npc 8 has a scale, so spawn row 2 passes and row
    // 1 doesn't. The quest's lists are matched by position: doodad 7 is missing though npc 7
    // exists, map 1 is there and map 9 isn't, and of the rewards just the third, 199, is unknown.
    const std::pair<const char*, const char*> unplayable[] = {
        {"spawnTable", "Id,ObjectType,ObjectId\n1,otNpc,7\n2,otNpc,8\n"},
        {"appearanceTable", "Id\nwolf\n"},
        {"npcTable", "Id,appearanceId,scale\n7,wolf,\n8,wolf,1\n"},
        {"mapTable", "Id,landMark\n1,3\n"},
        {"questTable",
         "Id,QuestToDo.QuestType,QuestToDo.Param1,QuestToDo.Position,QuestAward.RewardType,QuestAward."
         "Param1\n"
         "1,qttOperateDoodad|qttKillNpc,7|7,1;5;5|9;5;5,qrtMoney|qrtItem|qrtItem|qrtExp,1|1|199|8\n"},
        {"spellTable", "Id,spellID,spellLevel\n65538,2,1\n"},
        {"classTable", "Id,defaultSpellIds\n1,2|3\n"},
        {"itemTable", "Id\n12\n"},
        {"fashionTable", "Id,appearance\n200101,axe\n"},
    };
    for (const auto& [table, text] : unplayable)
        source(engine::Format("Assets/Data/Tables/{0}.csv", table), text);
    // This is the order in which Pack reports, not that of the tables above.
    const std::vector<std::string> faults = {
        "mapTable.csv: row 1: landMark: 3 is no row of landMarkTable",
        "spawnTable.csv: row 1: ObjectId: nobody sees 7, whose scale is 0; 1 is the size of its model",
        "questTable.csv: row 1: QuestToDo.Param1: 7 is no row of doodadTable",
        "questTable.csv: row 1: QuestToDo.Position: 9 is no row of mapTable",
        "questTable.csv: row 1: QuestAward.Param1: no table has the thing 199",
        "spellTable.csv: row 65538: lockType: without it players can't cast the spell",
        "spellTable.csv: row 65538: requireClass: it must be the one of class 1, which has the spell",
        "classTable.csv: row 1: defaultSpellIds: 3 is no spellID of spellTable",
        "itemTable.csv: row 12: Id: the game looks for it in another table; 1100000 to 1499999 are items",
        "fashionTable.csv: row 200101: appearance: axe is no row of appearanceTable",
    };
    std::vector<std::string> found = Pack(options).mistakes;
    for (std::string& fault : found) fault.erase(0, tables.size());
    EXPECT_EQ(found, faults);
    // The next round would report these again. moneyTable isn't among them and stays for the
    // lookup at the end.
    for (const auto& [table, text] : unplayable) fs::remove(tables + table + ".csv");

    source("Assets/Data/Tables/spawnTable.csv", "Id\n1\n");
    // The path is joined to export.scene with nothing between, hence Assets/Townexport.scene
    // below.
    source("Assets/Data/Tables/mapTable.csv", "Id,path,isGame,dependedBankList\n1,Assets/Town,true,Tune\n");
    source("Assets/Data/Tables/spellTable.csv",
           "Id,spellID,spellLevel,timeline\n65537,1,1,\n65538,2,1,A.skill\n");
    EXPECT_EQ(
        Pack(options).mistakes,
        (std::vector<std::string>{
            tables + "spellTable.csv:3: timeline: A.skill: there is no such asset",
            tables + "mapTable.csv: row 1: path: Assets/Townexport.scene: there is no such asset",
            tables + "mapTable.csv: row 1: dependedBankList: Assets/TempBank/Tune.bnk.bytes: there is no "
                     "such asset"}));
    source("Assets/Data/Tables/mapTable.csv", "Id\n1\n");
    source("Assets/Data/Tables/spellTable.csv", "Id\n");
    ASSERT_TRUE(Pack(options).mistakes.empty());
    std::vector<std::shared_ptr<engine::AssetBundle>> bundles;
    std::shared_ptr<engine::Template> loaded;
    // Which bundle holds the prefab isn't known beforehand, so all are opened and asked.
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
    // From here on the prefab has to do without its bundles; the tables are read after this.
    for (const auto& bundle : bundles) bundle->Unload(false);
    auto* center = loaded->root->GetComponent<VoskStaticDataCenter>();
    ASSERT_TRUE(center);
    center->InitAllTables();
    EXPECT_EQ(center->moneyTable->findItemWithId(2)->macroName, "gem");
    fs::remove_all(folder);
}
