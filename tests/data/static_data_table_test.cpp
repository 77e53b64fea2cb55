/*
 * Checks the lookup by id that static data tables share, and the grouping of rows by a second key.
 * Init builds the lookup and throws on a repeated id, while Check goes through the whole table,
 * logs what is wrong and returns false. Tables with repeated ids are filled by hand, because the
 * .csv reader would report them as problems.
 */
#include "data/static_data_table.h"

#include "data/lookup_group.h"
#include "data/schema/item_rules.h"
#include "data/schema/texts.h"
#include "data/schema/windows.h"
#include "data/tables/spawn.h"
#include "table_fixture.h"

namespace {

// Rows with these ids, which a packed table never has twice.
void FillIds(VoskStaticDataMoney& table, const std::vector<int32_t>& ids) {
    // The test keeps no hold on the pool itself, so whatever MakeRows sets up has to keep the
    // memory alive.
    const auto rows = table.MakeRows(std::make_shared<engine::PoolMemory>(), ids.size());
    for (size_t i = 0; i < ids.size(); ++i) static_cast<VoskStaticDataMoneyEle*>(rows.At(i))->Id = ids[i];
}

}  // namespace

TEST(StaticDataTable, FindsRowsAndKeepsTheOrderOfKeys) {
    VoskStaticDataMoney table;
    EXPECT_EQ(table.findItemWithId(5), nullptr);
    EXPECT_TRUE(table.GetAllKeys().empty());

    std::vector<int32_t> ids = {5, 3, 9, 0, -1, INT32_MIN, INT32_MAX};
    // Multiples of 64 have the same low six bits, which is hard on a hash that uses these bits
    // directly. The absent 64 looked up below shares them too, as the ids here start at 64000.
    for (int32_t id = 1000; id < 3000; ++id) ids.push_back(id * 64);
    FillIds(table, ids);
    table.Init();
    EXPECT_TRUE(table.InitSuccess());
    // Keys stay in the order of the rows and aren't sorted.
    EXPECT_EQ(table.GetAllKeys(), ids);
    for (int32_t id : ids) ASSERT_EQ(table.findItemWithId(id)->Id, id);
    EXPECT_EQ(table.findItemWithId(64), nullptr);
}

TEST(StaticDataTable, ComparesTextIdsExactly) {
    TestTables tables{{"locazationTable", "Id,cn\nLoading,a\nloading,b\n"}};
    VoskStaticDataLocazation& texts = *tables.center.locazationTable;
    // Init wasn't called, so searching has to work without it.
    EXPECT_EQ(texts.findItemWithId("Loading")->cn, "a");
    EXPECT_EQ(texts.findItemWithId("loading")->cn, "b");
    EXPECT_EQ(texts.findItemWithId("LOADING"), nullptr);
    EXPECT_EQ(texts.findItemWithId({}), nullptr);
}

TEST(StaticDataTable, ARepeatedIdEndsTheBuildOfTheLookup) {
    VoskStaticDataMoney table;
    table.name = "Money";
    FillIds(table, {4, 7, 7, 8});
    LogLines log;
    EXPECT_THROW(table.Init(), std::exception);
    EXPECT_EQ(log.lines.back(), "配表重复！！ Moneyconflict with id: 7");
    EXPECT_FALSE(table.InitSuccess());
    // The build stops at the second 7: the first one is already in the lookup, and 8 is never
    // reached, although its row exists.
    EXPECT_NE(table.findItemWithId(7), nullptr);
    EXPECT_EQ(table.findItemWithId(8), nullptr);
}

TEST(StaticDataTable, CheckReportsEveryBadRowAndRepeatedId) {
    TestTables tables{{"mapTable", "Id\n1\n"}, {"uiEffectTable", "Id,effectItem\nglow,\nspark,a.effect\n"}};
    VoskStaticDataMoney table;
    table.name = "Money";
    FillIds(table, {1, 2, 2, 2});
    LogLines log;
    EXPECT_FALSE(table.Check(tables.center));
    // Three rows with id 2 give two lines, as the first of them is no repeat.
    EXPECT_EQ(log.lines, (std::vector<std::string>{"Money配置表ID重复, Id=2", "Money配置表ID重复, Id=2"}));

    log.lines.clear();
    EXPECT_FALSE(tables.center.uiEffectTable->Check(tables.center));
    EXPECT_EQ(log.lines,
              (std::vector<std::string>{"uiEffectTable配置表错误, Id=glow", "错误详情:Timeline没有找到"}));
}

TEST(LookupGroup, GroupsRowsByTheirSecondKey) {
    TestTables tables{{"mapTable", "Id\n1\n2\n"}, {"spawnTable", "Id,SceneId\n1,2\n2,1\n3,2\n"}};
    std::vector<const VoskStaticDataSpawnEle*> rows;
    // The reference matters: the lookup keeps pointers to the rows in datalist, and the address of
    // a copy would dangle.
    for (const VoskStaticDataSpawnEle& row : tables.center.spawnTable->datalist) rows.push_back(&row);
    voskAddtionalLookupGroup<VoskStaticDataSpawnEle, int32_t, int> lookup;
    EXPECT_TRUE(lookup.ReciveList(rows));
    ASSERT_EQ(lookup.groups.size(), 2u);
    // Groups stand in the order in which their keys first appear, so scene 2 comes before scene 1.
    EXPECT_EQ(lookup.groups[0].groupId, 2);
    EXPECT_EQ(lookup.lookupTable.at(2)->groupedElements.back()->Id, 3);
    lookup.groups.push_back(lookup.groups[0]);
    // A group that stands twice makes Init return false instead of throwing.
    EXPECT_FALSE(lookup.Init());
}
