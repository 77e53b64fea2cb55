// The tables that do more than find rows by id.

#include "data/schema/attributes.h"
#include "data/schema/maps.h"
#include "data/schema/texts.h"
#include "data/schema/windows.h"
#include "data/tables/achieve_group.h"
#include "data/tables/capture.h"
#include "data/tables/dialogue.h"
#include "data/tables/fashion.h"
#include "data/tables/item.h"
#include "data/tables/mount_level.h"
#include "data/tables/npc_guild.h"
#include "data/tables/npc_relation_line.h"
#include "data/tables/quest.h"
#include "data/tables/quest_story_lines.h"
#include "data/tables/rank_list_reward.h"
#include "data/tables/shop_goods.h"
#include "data/tables/spawn.h"
#include "data/tables/spell.h"
#include "data/tables/state_action.h"
#include "data/tables/teleport.h"
#include "data/tables/trade_category.h"
#include "table_fixture.h"

namespace {

// Null rows become 0, so expected lists can show the unused slots of an array.
template <class Rows>
std::vector<int32_t> Ids(const Rows& rows) {
    std::vector<int32_t> ids;
    for (const auto* row : rows) ids.push_back(row ? row->Id : 0);
    return ids;
}

using Numbers = std::vector<int32_t>;

}  // namespace

TEST(ShopGoods, FindsGoodsByShopAndTab) {
    // Row 4 has no keeper and a negative group, and shop 5 has rows that differ in RemotePurchase,
    // CashBar and Sort.
    TestTables tables{{"shopGoodsTable",
                       "Id,ShopId,ShopBoss,RemotePurchase,CashBar,Sort,typeIndex,groupIndex\n"
                       "1,5,90,0,gold|gem,30,2,7\n"
                       "2,5,90,1,,10,2,7\n"
                       "3,6,91,1,gem,20,2,7\n"
                       "4,8,0,1,,1,0,-1\n"
                       "5,7,92,0,,5,2,3\n"},
                      {"npcTable", "Id\n90\n91\n92\n"}};
    VoskStaticDataShopGoods& shop = *tables.center.shopGoodsTable;
    shop.Init();
    shop.Init();  // again: nothing may stand twice

    ASSERT_NE(shop.GetShopGroup(2, 7), nullptr);
    // Ordered by Sort (10, 20, 30), across the shops 5 and 6 that share type 2 and group 7.
    EXPECT_EQ(Ids(shop.GetShopGroup(2, 7)->goods), (Numbers{2, 3, 1}));
    EXPECT_EQ(shop.GetShopGroup(2, 7)->shopBoss, 90);
    // Type times 1000 plus group: 2 * 1000 + 7.
    EXPECT_EQ(shop.GetShopGroup(2, 7)->GetShopEnum(), 2007);
    // Ascending, although group 7 comes first in the rows.
    EXPECT_EQ(shop.GetAllGroupForType(2), (Numbers{3, 7}));
    // One slot for each of the three shops with a keeper, and 0 where a slot stays unused. Shop 5
    // isn't named, although its second row has RemotePurchase, as its first row doesn't.
    EXPECT_EQ(shop.GetAllNpcShop(), (Numbers{6, 0, 0}));
    // Here the rows keep the order of the table and ignore Sort.
    EXPECT_EQ(Ids(*shop.GetShopGoodsListByShopId(5)), (Numbers{1, 2}));
    EXPECT_EQ(Ids(*shop.GetShopGoodsGroupInfo(5)), (Numbers{1, 2}));
    EXPECT_EQ(shop.FindShopInfoByShopId(6)->Id, 3);
    // Shop 8 has no keeper and so no list among the npc shops, but the next call still finds its
    // row by shop id.
    EXPECT_FALSE(shop.GetShopGoodsListByShopId(8));
    EXPECT_EQ(Ids(shop.GetShopGoodsWithShopId(8)), (Numbers{4}));
    EXPECT_FALSE(shop.GetShopGoodArrayWithShopId(9));
    EXPECT_EQ(shop.GetCashBarByShopId(5), "gold|gem");
    EXPECT_EQ(shop.GetCashBarByShopId(9), "");

    // Without it the messages expected below wouldn't be written.
    const ShownAlerts shown;
    LogLines log;
    // -1 * 1000 + 5 is -995, which is refused as negative; 0 * 1000 + 4 is a valid number without
    // a group. Both give null, with different messages.
    EXPECT_EQ(shop.GetShopGroup(-1, 5), nullptr);
    EXPECT_EQ(shop.GetShopGroup(0, 4), nullptr);
    EXPECT_TRUE(shop.GetAllGroupForType(9).empty());
    // Shop 5 already has a group from the rows, so this one conflicts. Init logs that and carries
    // on instead of throwing.
    shop.npcStoreGoodsGroup.push_back({5, {}, {}});
    shop.npcStoreGoodsGroup.push_back({10, {}, {}});  // a shop without goods
    shop.Init();
    EXPECT_EQ(log.lines,
              (std::vector<std::string>{"GetShopGroup -995 shopGroupIndex < 0 .",
                                        "GetShopGroup 4 shopGroupIndex : group is null .",
                                        "GetAllGroupForType 9 typeIndex :  is null .",
                                        "<color=#ff0000ff>VoskStaticDataShopGoods key conflict 5</color>"}));
    // Four slots now: shops 5, 6, 7 and 10. The repeated 5 adds none.
    EXPECT_EQ(shop.GetAllNpcShop(), (Numbers{6, 0, 0, 0}));
    EXPECT_EQ(shop.FindShopInfoByShopId(10), nullptr);
}

TEST(GroupedTables, KeepWhatTheContentSaysItself) {
    TestTables tables{{"shopGoodsTable", "Id,ShopId,ShopBoss\n1,5,0\n2,6,0\n3,7,90\n"},
                      {"npcTable", "Id\n90\n"},
                      {"shopGoodsTable.npcStoreGoodsGroup", "groupId\n5\n"},
                      {"itemTable", "Id,TradeID\n1100001,7\n"},
                      {"tradeCategory.tradeCategory", "tradeId,idList\n50,1100001|1100002\n"},
                      {"captureTable", "Id,captureType\n1,2\n2,1\n"},
                      {"captureTable.captureTypeList", "captureTypeList\n2\n1\n"}};
    VoskStaticDataShopGoods& shop = *tables.center.shopGoodsTable;
    shop.Init();
    // Init adds groups for shops with a keeper to those that the content names. Shop 5 is here by
    // name, shop 7 by its keeper, and shop 6 has neither.
    EXPECT_EQ(Ids(*shop.GetShopGoodsListByShopId(5)), (Numbers{1}));  // without a keeper, but named
    EXPECT_FALSE(shop.GetShopGoodsListByShopId(6));
    EXPECT_EQ(Ids(*shop.GetShopGoodsListByShopId(7)), (Numbers{3}));
    DataTradeCategory& categories = *tables.center.tradeCategory;
    categories.Init();
    // As the content brings a list of categories, none are made from the rows, and the TradeID 7
    // of item 1100001 leads nowhere.
    EXPECT_EQ(categories.GetCategoryItems(50), (Numbers{1100001, 1100002}));
    EXPECT_FALSE(categories.GetCategoryItems(7));
    EXPECT_EQ(tables.center.captureTable->captureTypeList, (Numbers{2, 1}));
}

TEST(GroupedTables, FindTheirGroupsOnceTheyAreBuilt) {
    TestTables tables{{"rankListRewardTable", "Id,RankListType\n1,6\n2,0\n3,6\n"},
                      {"achievementTable", "Id,achieveGroup\n11,2\n12,2\n"},
                      {"mapTable", "Id\n1\n2\n"},
                      {"spawnTable", "Id,SceneId\n1,2\n2,2\n"}};
    // The groups don't exist until Init has run, so the first search gives null.
    VoskStaticDataRankListReward& rewards = *tables.center.rankListRewardTable;
    EXPECT_EQ(rewards.FindGroup(6), nullptr);
    rewards.Init();
    ASSERT_EQ(rewards.FindGroup(6)->Count(), 2);
    // The index counts from 0 within the group: rows 1 and 3 have type 6, so index 1 gives 3.
    // Index 2 is past the end and gives 0.
    EXPECT_EQ(rewards.FindGroup(6)->RankList(1), 3);
    EXPECT_EQ(rewards.FindGroup(6)->RankList(2), 0);
    // A copy of a group repeats its key, which makes Init throw here, unlike in the shop table.
    rewards.group.push_back(rewards.group[0]);
    EXPECT_THROW(rewards.Init(), std::exception);

    EXPECT_EQ(*tables.center.achieveGroupTable->GetAchieveList(2), (Numbers{11, 12}));
    // A group without achievements is answered with null, not with an empty list.
    tables.center.achieveGroupTable->achieveGroupDataList.push_back({3, {}});
    tables.center.achieveGroupTable->Init();
    EXPECT_EQ(tables.center.achieveGroupTable->GetAchieveList(3), nullptr);

    VoskStaticDataSpawn& spawns = *tables.center.spawnTable;
    // A group for scene 2 that names an absent spawn. Init replaces it with what the rows say, so
    // 7 must be gone afterwards.
    spawns.group.push_back({2, {7}});
    spawns.Init();
    EXPECT_EQ(spawns.FindGroup(2)->groupedElements, (Numbers{1, 2}));
}

TEST(Teleports, CheckTheirScenes) {
    TestTables tables{{"mapTable", "Id\n1\n"}, {"teleportTable", "Id,SrcSceneID,DstSceneID\n5,0,0\n6,1,1\n"}};
    VoskStaticDataTeleport& teleports = *tables.center.teleportTable;
    std::vector<std::string> details;
    // The .csv reader lets a scene of 0 pass, or the fixture would have failed, so it is left to
    // Check to report it. Both scenes are reported, not just the first.
    EXPECT_FALSE(teleports.findItemWithId(5)->Check(details, tables.center));
    EXPECT_EQ(details, (std::vector<std::string>{"SrcSceneID 0 not exist", "DstSceneID 0 not exist"}));
    // The details of row 5 are still in the list; the result is about this row alone.
    EXPECT_TRUE(teleports.findItemWithId(6)->Check(details, tables.center));
}

TEST(Quests, AreFoundByNpcAndOrderedByStory) {
    // Story 1 is a chain, 101 to 102 to 103, through either of the two fields for earlier quests.
    // Story 2 has two possible beginnings, and story 3 is a circle without one. Quests 1 and 2
    // belong to no story.
    TestTables tables{{"questTable",
                       "Id,storyLineId,QuestAcceptType,StartObjectID,PreQuestID1,PreQuestID2\n"
                       "102,1,qatNpc,5,,101\n103,1,,,102,\n101,1,,,,\n"
                       "201,2,,,101,\n202,2,,,,\n"
                       "301,3,,,302,\n302,3,,,301,\n"
                       "1,0,qatNpc,5,,\n2,0,qatItem,5,,\n"}};
    VoskStaticDataQuest& quests = *tables.center.questTable;
    quests.Init();
    // The second call must not enter quest 1 twice for npc 5.
    quests.Init();
    // Quest 102 names npc 5 as well, but it belongs to a story and follows another quest. Quest 2
    // isn't accepted from an npc.
    EXPECT_EQ(quests.GetNpcAcceptQuestListByNpcId(5), (Numbers{1}));
    EXPECT_EQ(quests.GetNpcAcceptQuestCountByNpcId(6), 0);
    EXPECT_FALSE(quests.GetNpcAcceptQuestListByNpcId(6));

    DataQuestStoryLines& stories = *tables.center.questStoryTable;
    // Story lines exist only after BuildQuestLineList.
    EXPECT_EQ(stories.GetStoryQuestList(1), nullptr);
    LogLines log;
    stories.BuildQuestLineList();
    ASSERT_EQ(stories.questStoryLines.size(), 3u);
    EXPECT_EQ(stories.questStoryLines[0].questLine, (Numbers{101, 102, 103}));
    // 201 follows 101, which is in another story, so it counts as a beginning, just like 202. Both
    // are kept, and the second one is logged.
    EXPECT_EQ(stories.questStoryLines[1].questLine, (Numbers{201, 202}));
    // Neither quest of the circle can come first, yet the build ends and keeps both, in the order
    // of the rows.
    EXPECT_EQ(*stories.GetStoryQuestList(3), (Numbers{301, 302}));
    EXPECT_EQ(log.lines,
              (std::vector<std::string>{"任务配置错误:任务线2中存在两个及以上可以作为第一个任务的配置202"}));
    quests.Init();
    // Init of the quests empties the story lines, so they have to be built again after it.
    EXPECT_TRUE(stories.questStoryLines.empty());
}

TEST(Quests, AreReadyBeforeTheirStoriesAreBuilt) {
    TestTables tables{{"questTable", "Id,storyLineId,PreQuestID1\n12,1,11\n11,1,\n21,2,\n"}};
    DataQuestStoryLines& stories = *tables.center.questStoryTable;
    // The quests weren't made ready by the test. As their Init empties the story lines, that has
    // to happen before the lines are filled, not after.
    stories.BuildQuestLineList();
    ASSERT_EQ(stories.questStoryLines.size(), 2u);
    EXPECT_EQ(stories.questStoryLines[0].questLine, (Numbers{11, 12}));
}

TEST(Dialogues, TakeTheirLinesFromTheRowsAndTheirBanksFromAFileOfTheirOwn) {
    TestTables tables{
        {"dialogueTable", "Id,dialogId,index,word\na,3,2,Bye\nb,3,1,Hello\nc,4,1,Hm\nd,0,1,?\n"},
        {"dialogueTable.dialoguesList", "dialogId,bankName\n3,talk\n"}};
    VoskStaticDataDialogue& dialogues = *tables.center.dialogueTable;
    dialogues.Init();
    ASSERT_NE(dialogues.GetDialogue(3), nullptr);
    // Lines are sorted by index: b has 1 and comes before a with 2.
    EXPECT_EQ(dialogues.GetDialogue(3)->front()->word, "Hello");
    EXPECT_EQ(dialogues.GetDialogueBankName(3), "talk");
    EXPECT_EQ(dialogues.GetDialogueBankName(4), "");
    LogLines log;
    // 0 counts as no id, even though row d has it, and gets another message than the unknown 9.
    EXPECT_EQ(dialogues.GetDialogue(0), nullptr);
    EXPECT_EQ(dialogues.GetDialogue(9), nullptr);
    EXPECT_EQ(log.lines, (std::vector<std::string>{"dialog config is error : no id",
                                                   "dialog config is error : for id : 9"}));
}

TEST(Spells, AreGroupedByClassAndSortedByLevel) {
    TestTables tables{
        {"spellTable",
         "Id,requireClass,requireLevel\n1,rcltMale,30\n2,rcltMale,10\n3,rcltVampire,1\n4,rcltMale,20\n"},
        {"actionTable", "Id,onEnterEvent,onCustomEvent5\nhit,\"a,,b\",x\n"}};
    VoskStaticDataSpell& spells = *tables.center.spellTable;
    EXPECT_EQ(spells.FindClassSpellsDataByClassId(1), nullptr);
    spells.Init();
    const ClassSpellsData* male = spells.FindClassSpellsDataByClassId(1);
    ASSERT_NE(male, nullptr);
    // Sorted by requireLevel (10, 20, 30), whereas spellIds below doesn't follow the levels.
    EXPECT_EQ(Ids(male->spellStaticDataList), (Numbers{2, 4, 1}));
    EXPECT_EQ(male->spellIds, (Numbers{1, 2, 4}));
    EXPECT_EQ(spells.FindClassSpellsDataByClassId(2), nullptr);
    EXPECT_TRUE(spells.findItemWithId(1)->GetPreloads().empty());

    const VoskStaticDataActionEle& action = *tables.center.actionTable->findItemWithId("hit");
    using Texts = std::vector<std::string>;
    // Position 0 is onEnterEvent and 6 is onCustomEvent5. Splitting keeps empty parts, so an empty
    // cell gives one empty text, while a position out of range gives no texts at all.
    EXPECT_EQ(action.GetParsedEvent(0), (Texts{"a", "", "b"}));
    EXPECT_EQ(action.GetParsedEvent(1), (Texts{""}));
    EXPECT_EQ(action.GetParsedEvent(6), (Texts{"x"}));
    EXPECT_EQ(action.GetParsedEvent(7), Texts());
    EXPECT_EQ(action.GetParsedEvent(-1), Texts());
}

TEST(TradeCategories, HoldWhatSharesATradeOrComposeId) {
    TestTables tables{{"itemTable", "Id,TradeID,ComposeID\n1100001,7,7\n1100002,-1,0\n"},
                      {"equipTable", "Id,TradeID,ComposeID\n101,0,-1\n102,7,8\n"},
                      {"gemTable", "Id,ComposeID\n1700001,8\n"}};
    DataTradeCategory& categories = *tables.center.tradeCategory;
    categories.Init();
    // Trade ids of all tables come first, then compose ids. Item 1100001 has 7 as both and
    // therefore stands twice.
    EXPECT_EQ(categories.GetCategoryItems(7), (Numbers{1100001, 102, 1100001}));
    EXPECT_EQ(categories.GetCategoryItems(8), (Numbers{102, 1700001}));
    // -1 makes a category as a TradeID but not as a ComposeID, or equip 101 would be here too. 0
    // makes none in either field.
    EXPECT_EQ(categories.GetCategoryItems(-1), (Numbers{1100002}));
    EXPECT_FALSE(categories.GetCategoryItems(0));
}

TEST(EquipAttributes, HaveABandForEveryNineLevels) {
    TestTables tables{{"equipAttrTable", "Id,rjt1Min,rjt2Min,rjt15Min,rjt15Max\n1,10,20,150,155\n"}};
    const VoskStaticDataEquipAttrEle& row = *tables.center.equipAttrTable->findItemWithId(1);
    // The band is level / 9, counted from 0: 134 / 9 is 14, the fifteenth and last, and 135 / 9 is
    // 15, which has no band and gives 0. Division rounds towards zero, so -5 still falls into the
    // first band, while -9 gives -1 and no band.
    const int cases[][2] = {{0, 10}, {8, 10}, {9, 20}, {134, 150}, {135, 0}, {-5, 10}, {-9, 0}};
    for (const auto& [level, minimum] : cases) EXPECT_EQ(row.GetRJTMin(level), minimum) << level;
    EXPECT_EQ(row.GetRJTMax(134), 155);
}

TEST(Items, AreFoundByTheRangeOfTheirId) {
    TestTables tables{{"moneyTable", "Id\n1\n"}, {"mountEquipTable", "Id\n30000001\n"}};
    using Row = VoskStaticDataIngredientEle;
    EXPECT_TRUE(Row::CheckItemId(1, tables.center));
    EXPECT_TRUE(Row::CheckItemId(30000001, tables.center));
    EXPECT_FALSE(Row::CheckItemId(30000000, tables.center));  // another kind
    EXPECT_FALSE(Row::CheckItemId(100, tables.center));       // no kind
}

TEST(SmallerTables, AnswerTheirQuestions) {
    TestTables tables{
        {"npcGuildTable", "Id,societyStatus\n1,2\n2,1\n3,2\n4,2\n5,2\n"},
        {"mountLevelTable", "Id,level,skill\n1,3,0\n2,2,7\n3,1,5\n"},
        {"npcTable", "Id\n3\n"},
        {"fashionTable",
         "Id,type,relationNpcId,icon,appearance\n1,ftNpcClothes,3,a,b\n2,ftHeadFrame,3,c,d\n3,ftNpcClothes,0,"
         ",\n"},
        {"npcRelationLineTable", "Id,relationLineId,nodeIndex\n1,4,2\n2,4,1\n"},
        {"npcRelationLineTable.relationLines", "index,name\n9,empty\n4,first\n"},
        {"stateActionTable.actionDatas", "job,cameraPosIndex\nmage,3\n"},
        {"mapTable", "Id,isGame,path,mapImage,miniMap\n1,false,a/b,image,mini\n2,true,c/,,mini\n"},
        {"uiTable", "Id,persistLevel\nx,Never\ny,DelayDestroy\nz,AlwaysExist\n"},
    };
    const VoskStaticDataCenter& center = tables.center;
    // The result has three slots: guild 5 has status 2 as well but finds no room, and unused slots
    // are null.
    EXPECT_EQ(Ids(center.npcGuildTable->GetSameSocietyStatusNpcGuilds(2)), (Numbers{1, 3, 4}));
    EXPECT_EQ(Ids(center.npcGuildTable->GetSameSocietyStatusNpcGuilds(1)), (Numbers{2, 0, 0}));
    // Rows with a skill, ordered by level; row 1 has none. The second call must give the same list
    // and not a longer one.
    EXPECT_EQ(Ids(center.mountLevelTable->GetMountSkillList()), (Numbers{3, 2}));
    EXPECT_EQ(Ids(center.mountLevelTable->GetMountSkillList()), (Numbers{3, 2}));
    // Row 2 belongs to npc 3 too, but is a head frame and not clothes.
    EXPECT_EQ(Ids(*center.fashionTable->GetRelationNpcAllFashion(3)), (Numbers{1}));
    // Row 3 has 0 as its npc, which means that it belongs to none.
    EXPECT_EQ(center.fashionTable->GetRelationNpcAllFashion(0), nullptr);
    // The argument is matched with the line's index value, not its position: 4 stands second in
    // the list. Its nodes are ordered by nodeIndex.
    EXPECT_EQ(Ids(center.npcRelationLineTable->GetNpcRelationLineDataByIndex(4)->npcNodes), (Numbers{2, 1}));
    EXPECT_EQ(center.npcRelationLineTable->GetNpcRelationLineDataByIndex(5), nullptr);
    EXPECT_EQ(center.stateActionTable->GetDataWithJob("mage")->cameraPosIndex, 3);
    EXPECT_EQ(center.stateActionTable->GetDataWithJob("priest"), nullptr);

    AssetPaths paths;
    center.mapTable->ReportAllAssetsPath(paths);
    center.fashionTable->ReportAllAssetsPath(paths);
    // Shared paths such as mini stand once, and empty cells leave an empty path. Map path a/b
    // becomes a/b.scene, while c/ of the second map becomes c/export.scene. Appearance b of the
    // npc's clothes isn't reported, but d of the head frame is.
    EXPECT_EQ(paths, (AssetPaths{"", "a", "a/b.scene", "c", "c/export.scene", "d", "image", "mini"}));

    // Pairs of Persist and DelayDestroy in the order of the rows: a window that is destroyed late
    // also counts as persistent.
    const bool persist[][2] = {{false, false}, {true, true}, {true, false}};
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(center.uiTable->datalist[i].Persist(), persist[i][0]) << i;
        EXPECT_EQ(center.uiTable->datalist[i].DelayDestroy(), persist[i][1]) << i;
    }
}
