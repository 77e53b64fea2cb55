/*
 * Checks how VoskStaticDataCenter makes its tables ready, either all at once with InitAllTables or
 * step by step with the routine from InitPriorTables. InitAllTables looks for missing tables
 * before it makes one ready, and it leaves alone what the routine has already done. Tables come
 * from the fixture, while the word filter and the field tables are components on scene objects
 * that the tests attach by hand.
 */
#include "data/field_table_wrapper_center.h"
#include "data/prefix_trie_table.h"
#include "data/schema/attributes.h"
#include "data/schema/maps.h"
#include "data/schema/npcs.h"
#include "data/schema/windows.h"
#include "data/static_data_part.h"
#include "data/tables/appearance.h"
#include "engine/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "table_fixture.h"

namespace {

// Counts its calls, so that the test can tell one initialisation from several.
class WordFilter : public TarnGame::PrefixTrieTable {
    TARN_TYPE(WordFilter, TarnGame::PrefixTrieTable, "Test.WordFilter")
  public:
    void InitWithTables() override { ++calls; }
    int calls = 0;
};

// Turns a thrown std::exception into its text; an empty result means that InitAllTables came
// through.
std::string FailureOf(VoskStaticDataCenter& center) {
    try {
        center.InitAllTables();
    } catch (const std::exception& failure) {
        return failure.what();
    }
    return {};
}

}  // namespace

TEST(StaticDataCenter, MakesAllTablesReadyOnce) {
    TestTables tables{{"appearanceTable", "Id\nwolf\n"}, {"uiTable", "Id\nLoading\n"}};
    VoskStaticDataCenter& center = tables.center;
    EXPECT_FALSE(center.Check());
    EXPECT_TRUE(center.ReportAllAssetPaths().empty());

    auto filter = engine::SceneObject::CreateDetached("filter");
    center.tabooTable = filter->AddComponent<WordFilter>();
    EXPECT_EQ(FailureOf(center), "");
    EXPECT_EQ(center.AllData()->Size(), 82u);  // 83 fields, two of which share a table
    EXPECT_TRUE(center.appearanceTable->InitSuccess());
    EXPECT_FALSE(center.petTable->lookupTable.has_value());
    EXPECT_EQ(filter->GetComponent<WordFilter>()->calls, 1);
    EXPECT_TRUE(center.Check());
    EXPECT_EQ(center.ReportAllAssetPaths(), AssetPaths{""});  // paths that the rows must have but don't
}

// With both fields null the message names uiTable, so that one is looked at before artifactTable.
// The first run therefore got past uiTable, and the 8 tables left after the second show that the
// list is gathered afresh. npcTable is there but not ready, since the null check comes first.
TEST(StaticDataCenter, NamesAMissingTableBeforeAnythingIsReady) {
    TestTables tables{{"itemTable", "Id\n1100001\n"}};
    VoskStaticDataCenter& center = tables.center;
    center.artifactTable = nullptr;
    EXPECT_EQ(FailureOf(center), "BuildError: VoskStaticDataCenter Table Is Null = 神");
    center.uiTable = nullptr;
    EXPECT_EQ(FailureOf(center), "BuildError: VoskStaticDataCenter Table Is Null = uiTable");
    EXPECT_EQ(center.AllData()->Size(), 8u);
    EXPECT_FALSE(center.npcTable->InitSuccess());
}

TEST(StaticDataCenter, MakesMapsAndWindowsReadyFrameByFrame) {
    TestTables tables{{"mapTable", "Id\n1\n"}, {"uiTable", "Id\nLoading\n"}};
    VoskStaticDataCenter& center = tables.center;
    auto* host = engine::SceneObject::Create("host")->AddComponent<FieldTableWrapperCenter>();
    auto columns = engine::SceneObject::CreateDetached("columns");
    auto* places = columns->AddComponent<TarnGame::FieldBasedTable>();
    center.fieldDB = columns->AddComponent<TarnGame::FieldBasedDBData>();
    center.fieldDB->tables.resize(1);
    center.fieldDB->tables[0].name = "place";
    center.fieldDB->tables[0].targetTable = places;
    // Starting the routine makes nothing ready yet. Each frame then takes one step: maps, windows,
    // the field tables by name, and last the host's own placeTable.
    host->StartRoutine(center.InitPriorTables());
    EXPECT_FALSE(center.mapTable->InitSuccess());
    engine::RunFrame(0.03f);
    EXPECT_TRUE(center.mapTable->InitSuccess());
    EXPECT_FALSE(center.uiTable->InitSuccess());
    engine::RunFrame(0.03f);
    EXPECT_TRUE(center.uiTable->InitSuccess());
    EXPECT_FALSE(center.fieldDB->FindFieldTable("place"));
    engine::RunFrame(0.03f);
    EXPECT_EQ(center.fieldDB->FindFieldTable("place"), places);
    EXPECT_FALSE(host->placeTable);
    engine::RunFrame(0.03f);
    EXPECT_TRUE(host->placeTable);

    // Clearing the mark shows whether InitAllTables would make the table ready a second time.
    center.uiTable->SetInitSuccess(false);
    center.InitAllTables();
    EXPECT_FALSE(center.uiTable->InitSuccess());  // left alone
    // The host was made with Create, not CreateDetached, so it has to be taken out of the world
    // before other tests run frames.
    engine::World::Get().Clear();
}
