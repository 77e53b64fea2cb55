/*
 * Checks how table rows, tuning values, timed code sections, data properties and dictionaries
 * behave on uneven input: duplicate keys, absent fields, repeated values, lists of different
 * length. The tests build their data in place, feed it through JSON or direct calls, and compare
 * the results or the exact log text. Log checks depend on the order of the calls, because LogLines
 * gathers what is logged while it lives. The timing tests hang their manager on an object in the
 * shared world, so they clear that world when they finish.
 */
#include <gtest/gtest.h>

#include "core/call_count_manager.h"
#include "core/data_model.h"
#include "data/env_var.h"
#include "data/language_manager.h"
#include "data/rawdb/raw_db_data.h"
#include "data/serializable_dictionary.h"
#include "engine/frame.h"
#include "engine/reflect/json.h"
#include "engine/scene/world.h"
#include "table_fixture.h"
#include "wall_clock.h"

namespace {

using TarnGame::RawDBData;

TEST(RawDbTest, RowsAreFoundByEitherKeyAndCellsByTheirColumn) {
    const LogLines log;
    RawDBData db;
    RawDBData::Table table, empty;
    table.name = "t";
    empty.name = "empty";
    table.header.headerConfig = {{"id", true}, {"note", false}, {"size", true}};
    // A cell names its column first, so cells may come in any order and a column may be absent.
    // The cell of column 0 holds the row's two keys: "a" and 7 lead to the same row. The number 0
    // of the second row is not entered as a key, and the third row repeats "a".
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
    // The first two lines come from InitTables, the last two from the one read of "note", which no
    // cell fills and which yields an empty string instead of throwing.
    EXPECT_EQ(log.lines, (std::vector<std::string>{
                             "Init Table failed, key conflict, table=t, key=a",
                             "InitTables failed, table name conflict:t",
                             "Key not found:note",
                             "field out of range, index=-1, length=2",
                         }));
}

TEST(EnvVarTest, StoredValuesOfAnyKindReplaceTheDefaults) {
    EnvVar values;
    std::string error;
    ASSERT_TRUE(engine::FromJson(R"({
        "SoulEnemyColor": "#ff8000", "ButtonDisabledColor": [0.1, 0.2, 0.3, 1],
        "dissolveConfig": [{ "dissolveDura": 2, "dissolveCurve": [{ "time": 1, "value": 3 }],
                             "dissolveTexTransferName": [{ "fromProp": "_Main", "toProp": "_Tex" }] }],
        "pcCollider": { "center": [0, 1, 0], "height": 2 },
        "poolConfig": [{ "path": "a", "config": {} }],
        "ppParamInSoul": { "BloomThresholdColor": [0, 0, 1, 1] },
        "hurtColors": ["red"] })",
                                 values, error))
        << error;
    // Colours come as #rrggbb, as a list of numbers or as a name. Without alpha digits alpha is 1,
    // and 0x80 gives 128 / 255.
    EXPECT_EQ(values.SoulEnemyColor, (engine::Color{1, 128.0f / 255, 0, 1}));
    EXPECT_EQ(values.ButtonDisabledColor.b, 0.3f);
    ASSERT_EQ(values.dissolveConfig.size(), 1u);
    EXPECT_EQ(values.dissolveConfig[0].dissolveCurve.Evaluate(5), 3);
    EXPECT_EQ(values.dissolveConfig[0].dissolveTexTransferName.at(0).toProp, "_Tex");
    EXPECT_EQ(values.pcCollider.center.y, 1);
    EXPECT_EQ(values.ppParamInSoul.BloomThresholdColor.b, 1);
    EXPECT_EQ(values.hurtColors.at(0).r, 1);
    // The JSON doesn't mention this one, so the default stays.
    EXPECT_EQ(values.meterPerServerUnit, 0.04f);
    EXPECT_EQ(values.Radian2Div(2 * engine::pi), 8192);
}

TEST(CallCountTest, TheLongestSectionsStandFirst) {
    const ShownAlerts shown;
    LogLines log;
    auto* manager = engine::SceneObject::Create("calls")->AddComponent<CallCountManager>();
    EXPECT_EQ(manager->EndCustomCall("never begun"), 0);
    for (const auto& [name, seconds] : {std::pair("short", 1), {"long", 10}, {"short", 1}}) {
        manager->BeginCall(name);
        // Makes the section seem to last this long without waiting; it has to outlive EndCall.
        const WallClock after(seconds);
        manager->EndCall(name);
    }
    manager->DebugEnable = true;
    manager->printInterval = 0.1f;
    manager->topCount = 1;
    LogMgr::logLevel = 1;
    // Six frames make 0.3 s, past the printInterval of 0.1 s, so a report is written. "long" took
    // 10 s against 2 s for both runs of "short", and topCount leaves room for one line only.
    for (int i = 0; i < 6; ++i) engine::RunFrame(0.05);
    ASSERT_FALSE(log.lines.empty());
    EXPECT_NE(log.lines[0].find("Last Top Time Results: \n1. | long |        | count <1> | time <1"),
              std::string::npos)
        << log.lines[0];
    EXPECT_EQ(log.lines[0].find("short"), std::string::npos);

    log.lines.clear();
    manager->topCount = 10;
    manager->BeginCall("kept");
    manager->EndCall("kept");
    // Reset starts the totals afresh but leaves the last counts alone: the two runs of "kept" show
    // as 2 in the last results and as 1 in the totals.
    manager->Reset();
    manager->BeginCall("kept");
    manager->EndCall("kept");
    manager->PrintLastResults();
    manager->PrintTotalResults();
    ASSERT_EQ(log.lines.size(), 2u);
    EXPECT_NE(log.lines[0].find("1. | kept |        | count <2>"), std::string::npos) << log.lines[0];
    EXPECT_NE(log.lines[1].find("1. | kept |        | count <1>"), std::string::npos) << log.lines[1];
    engine::World::Get().Clear();
}

TEST(CallCountTest, SectionsOfTheSameTimeGoByTheirCount) {
    auto* manager = engine::SceneObject::Create("calls")->AddComponent<CallCountManager>();
    const auto ran = [](const char* name, uint32_t count, int64_t ticks, int64_t longest) {
        CallCountInfo info;
        info.name = name;
        info.lastCount = count;
        info.lastTicks = ticks;
        info.lastMaxTicks = longest;
        return info;
    };
    std::string text;
    // 10000 ticks make a millisecond, so 200000 are 20 ms, and four calls average 5 ms. Equal
    // times put the higher count first, and "c" with no calls gets no line.
    manager->PrintLastResult({ran("a", 1, 200000, 200000), ran("b", 4, 200000, 100000), ran("c", 0, 0, 0)},
                             CountComparer_LastTicks(), text);
    EXPECT_EQ(text,
              "1. | b |        | count <4> | time <20ms> | average <5ms> | max <10ms> |\n"
              "2. | a |        | count <1> | time <20ms> | average <20ms> | max <20ms> |\n");
    engine::World::Get().Clear();
}

TEST(DataModelTest, OnlyARealChangeIsTold) {
    struct Player : Vosk::Model::Data {
        void OnDataChanged(const std::string& name) override { changes += name + " "; }
        std::string changes;
        Vosk::Model::TypedDataProperty<int> level{this, "level", 1};
        Vosk::Model::ArrayTypedDataProperty<int> slots{this, "slots", 1, 5};
        // Members are initialised in the order they are declared, so the list must stand before
        // the property that takes it.
        std::shared_ptr<std::vector<bool>> seen = std::make_shared<std::vector<bool>>(2);
        Vosk::Model::ListDataProperty<bool> marks{this, "marks", seen};
    } player;
    player.level.SetData(1);
    player.level.SetData(2);
    player.slots.SetItem(3, 4);
    player.slots.SetItem(3, 4);
    EXPECT_EQ(player.slots.Length(), 5);
    // A new array counts as a change. It has one item, which is why Item(1) throws below.
    player.slots.Assign(std::make_shared<std::vector<int>>(1));
    player.seen->push_back(true);
    // Item 2 is already true through the caller's push_back, so this tells nobody; item 0 was
    // false.
    player.marks.SetItem(2, true);
    player.marks.SetItem(0, true);
    EXPECT_EQ(player.changes, "level slots slots marks ");
    EXPECT_TRUE(player.seen->front()) << "the list is the caller's own";
    EXPECT_EQ(player.marks.Count(), 3);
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
    // The third key has no value and is dropped; the pairs before it still load.
    const Prices loaded = load(R"({"_keys":["a","b","c"],"_values":[1,2]})");
    EXPECT_EQ(loaded.workder.Size(), 2u);
    EXPECT_EQ(*loaded.workder.Find("b"), 2);
    EXPECT_THROW(load(R"({"_keys":["a","a"],"_values":[1,2]})"), std::invalid_argument);
}

}  // namespace
