/*
 * Feeds small .csv texts to ReadCsvTables and compares the problems it returns, joined into one
 * text, with the lines expected. A file's name picks the table, and a second part, as in
 * teleportTable.group.csv, picks a list within it. Reading goes on past a mistake, so one run
 * reports on many files, and references are checked against the rows of the other files. The last
 * test takes a table through EncodeStaticData and DecodeStaticData and finds it again by its class
 * name.
 */
#include "core/client_types.h"
#include "data/table_codec.h"
#include "table_fixture.h"

TEST(CsvTables, ReportsEachMistakeByFileLineAndColumn) {
    const std::vector<CsvFile> files = {
        {"moneyTable.csv",
         "Id,macroName,iconEffect,colour\n1,gold,x,\n1,silver,,\n,copper,99999999999,\n4,a,1,,,5\n"},
        {"mapTable.csv", "Id,sceneType,isGame,minUVPos\n1,estNone,maybe,1|2|3\n"},
        {"teleportTable.csv", "Id,SrcSceneID,DstSceneID\n5,1,\n6,7,1\n"},
        {"questTable.csv", "Id,QuestToDo.QuestType,QuestToDo.Param1,QuestToDo\n1,kill|talk,3,\n"},
        {"petTable.csv", "name\nAda\n"},
        {"npcTable.csv", "Id,name\n1,\"Ada\n"},
        {"petsTable.csv", "Id\n"},
        {"mailTable.csv", ""},
        {"spawnTable.points.csv", "Id\n"},
        {"teleportTable.group.csv", "groupId,groupedElements\n1,5|6\n2,7\n"},
        {"appearanceTable.csv", "Id\nman\nwoman\n"},
        {"doodadTable.csv", "Id,appearanceId\n1,man|woman\n2,man|child\n"},
    };
    StaticDataAsset data;
    std::string text;
    for (const CsvProblem& problem : ReadCsvTables(files, data)) text += problem.Text() + "\n";
    // Problems come ordered by file name and then by line, not in the order of the files above.
    EXPECT_EQ(text,
              "doodadTable.csv:3: appearanceId: child is no row of appearanceTable\n"
              "mailTable.csv: has no line with the names of its columns\n"
              "mapTable.csv:2: sceneType: \"estNone\" is no member of ENUM_SCENE_TYPE\n"
              "mapTable.csv:2: isGame: \"maybe\" is neither true nor false\n"
              "mapTable.csv:2: minUVPos: \"1|2|3\" isn't 2 numbers\n"
              "moneyTable.csv:1: colour: is no column of this table\n"
              "moneyTable.csv:2: iconEffect: \"x\" is no whole number that fits\n"
              "moneyTable.csv:3: Id: 1 stands twice\n"
              "moneyTable.csv:4: iconEffect: \"99999999999\" is no whole number that fits\n"
              "moneyTable.csv:4: Id: is missing\n"
              "moneyTable.csv:5: has more cells than there are columns\n"
              "npcTable.csv:2: a quoted cell doesn't end\n"
              "petTable.csv:1: Id: is missing\n"
              "petsTable.csv: is named after no table\n"
              "questTable.csv:1: QuestToDo: is no column of this table\n"
              "questTable.csv:2: QuestToDo.Param1: has 1 entries, but QuestToDo.QuestType has 2\n"
              "spawnTable.points.csv: spawnTable has no list points\n"
              "teleportTable.csv:3: SrcSceneID: 7 is no row of mapTable\n"
              "teleportTable.group.csv:3: groupId: 2 is no row of mapTable\n"
              "teleportTable.group.csv:3: groupedElements: 7 is no row of teleportTable\n");
}

TEST(CsvTables, IdsMayNameThingsOfAnyTableAndWhatOtherRowsShare) {
    // Some references don't go by Id. Npc 1 may name dialogue 1, the dialogId that two rows share,
    // but 1_1 is an Id and fails. Likewise spell 1 may name 6, the spellID of row 2, while 2 is
    // merely that row's Id.
    const std::vector<CsvFile> files = {
        {"dialogueTable.csv", "Id,dialogId\n1_1,1\n1_2,1\n"},
        {"equipTable.csv", "Id\n101\n1100002\n"},  // whose number belongs to another table
        {"itemTable.csv", "Id\n1100001\n"},
        {"npcTable.csv", "Id,dialogue,OutputEquip\n1,1,1100001\n2,1_1,1100002\n3,,101\n"},
        {"spellTable.csv", "Id,spellID,nextSpellID\n1,5,6\n2,6,2\n"},
    };
    StaticDataAsset data;
    std::string text;
    for (const CsvProblem& problem : ReadCsvTables(files, data)) text += problem.Text() + "\n";
    EXPECT_EQ(text,
              "npcTable.csv:3: dialogue: 1_1 is no dialogId of dialogueTable\n"
              "npcTable.csv:3: OutputEquip: no table has the thing 1100002\n"
              "spellTable.csv:3: nextSpellID: 2 is no spellID of spellTable\n");
}

TEST(CsvTables, TablesThatNoFieldOfTheCentreTakesGoByTheirClasses) {
    RegisterClientTypes();
    TestTables tables{{"VoskStaticDataSpellParam", "Id,ParamA\n7,0.5\n"}};
    const std::string packed = EncodeStaticData(tables.data);
    // Decoding into a second asset shows that row 7 came through the packed bytes.
    StaticDataAsset data;
    EXPECT_EQ(DecodeStaticData(packed, data), "");
    auto* table = engine::As<voskStaticDataTableBase>(data.Find("VoskStaticDataSpellParam"));
    ASSERT_NE(table, nullptr);
    EXPECT_NE(table->FindRow(7), nullptr);
}
