#include <gtest/gtest.h>

#include "core/call_count_manager.h"
#include "core/data_model.h"
#include "data/language_manager.h"
#include "data/rawdb/raw_db_data.h"
#include "data/serializable_dictionary.h"
#include "engine/base/time.h"
#include "engine/frame.h"
#include "engine/reflect/json.h"
#include "engine/scene/world.h"
#include "table_fixture.h"

namespace {

using TarnGame::RawDBData;

TEST(RawDbTest, RowsAreFoundByEitherKeyAndCellsByTheirColumn) {
    const LogLines log;
    RawDBData db;
    RawDBData::Table table, empty;
    table.name = "t";
    empty.name = "empty";
    table.header.headerConfig = {{"id", true}, {"note", false}, {"size", true}};
    table.rows.push_back({{{0, "a", 7}, {2, "1.5", 1}}});
    table.rows.push_back({{{2, "x", 0}, {0, "b", 0}}});
    table.rows.push_back({{{0, "a", 9}}});
    db.tables = {table, empty, table};
    EXPECT_FALSE(db.InitTables());
    const RawDBData::Table* found = db.FindTable("t");
    ASSERT_TRUE(found && db.FindTable("empty"));
    ASSERT_TRUE(found->FindRow("b"));
    EXPECT_FALSE(found->FindRow(0));
    EXPECT_EQ(found->FindRow(7), found->FindRow("a"));
    EXPECT_EQ(found->FindRow(7)->GetFloatData("size"), 1.5f);
    EXPECT_EQ(found->FindRow(7)->GetStringData("note"), "");
    EXPECT_EQ(log.lines, (std::vector<std::string>{
                             "Init Table failed, key conflict, table=t, key=a",
                             "InitTables failed, table name conflict:t",
                             "Key not found:note",
                             "field out of range, index=-1, length=2",
                         }));
}

TEST(CallCountTest, TheLongestSectionsStandFirst) {
    const ShownAlerts shown;
    const LogLines log;
    auto* manager = engine::SceneObject::Create("calls")->AddComponent<CallCountManager>();
    EXPECT_EQ(manager->EndCustomCall("never begun"), 0);
    for (const auto& [name, seconds] : {std::pair("short", 0.001), {"long", 0.01}, {"short", 0.001}}) {
        manager->BeginCall(name);
        const double end = engine::Time::RealNow() + seconds;
        while (engine::Time::RealNow() < end) continue;
        manager->EndCall(name);
    }
    manager->DebugEnable = true;
    manager->printInterval = 0.1f;
    manager->topCount = 1;
    LogMgr::logLevel = 1;
    for (int i = 0; i < 6; ++i) engine::RunFrame(0.05);
    ASSERT_FALSE(log.lines.empty());
    EXPECT_NE(log.lines[0].find("Last Top Time Results: \n1. | long |        | count <1> | time <1"),
              std::string::npos)
        << log.lines[0];
    EXPECT_EQ(log.lines[0].find("short"), std::string::npos);
    engine::World::Get().Clear();
}

TEST(DataModelTest, OnlyARealChangeIsTold) {
    struct Player : Vosk::Model::Data {
        void OnDataChanged(const std::string& name) override { changes += name + " "; }
        std::string changes;
        Vosk::Model::TypedDataProperty<int> level{this, "level", 1};
        Vosk::Model::ListDataProperty<int> slots{this, "slots", 1, 5};
    } player;
    player.level.SetData(1);
    player.level.SetData(2);
    player.slots.SetItem(3, 4);
    player.slots.SetItem(3, 4);
    player.slots.Assign({1});
    EXPECT_EQ(player.changes, "level slots slots ");
    EXPECT_THROW(player.slots.Item(1), std::out_of_range);
}

TEST(SerializableDictionaryTest, TravelsAsTwoLists) {
    using Prices = TarnGame::SerializableDictionay<std::string, int32_t>;
    Prices prices;
    prices.workder = {{"bow", 30}, {"axe", 20}};
    prices.OnBeforeSerialize();
    EXPECT_EQ(engine::ToJson(prices), R"({"_keys":["bow","axe"],"_values":[30,20]})");
    const auto load = [](std::string_view json) {
        Prices loaded;
        std::string error;
        EXPECT_TRUE(engine::FromJson(json, loaded, error)) << error;
        loaded.OnAfterDeserialize();
        return loaded;
    };
    const Prices loaded = load(R"({"_keys":["a","b","c"],"_values":[1,2]})");
    EXPECT_EQ(loaded.workder.Size(), 2u);
    EXPECT_EQ(*loaded.workder.Find("b"), 2);
    EXPECT_THROW(load(R"({"_keys":["a","a"],"_values":[1,2]})"), std::invalid_argument);
}

}  // namespace
