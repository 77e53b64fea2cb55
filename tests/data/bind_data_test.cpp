/*
 * Runs short scripts against a handful of small tables and compares the text of what they return
 * with what is expected. The tables are filled from CSV text, bound into a script state and handed
 * over as the global data; the language manager follows as texts. The scripts cover lookups by
 * key, groups, and writes that must be refused with a message. All cases share one state and the
 * same tables, so what one of them changes is still there for the next, and their order matters.
 */
#include "data/language_manager.h"
#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "script/bindings.h"
#include "table_fixture.h"

// What a script gets from the tables.
TEST(BindData, ScriptsReadTablesRowsAndGroups) {
    // A bar separates the cells of a list, and a backslash keeps a bar as text. So 3|4 makes two
    // entries with index1 3 and 4, while |man\|woman gives the first an empty appearanceID and the
    // second the single text man|woman.
    TestTables tables{
        {"moneyTable", "Id,macroName\n5,gold\n3,gem\n9,pearl\n"},
        {"locazationTable", "Id,cn,twcn\n7,剑,劍\n"},
        {"equipAttrTable", "Id,rjt1Min\n1,10\n"},
        {"mapTable", "Id,sceneType,minUVPos\n1,estLine,0.5|1\n"},
        {"teleportTable", "Id,SrcSceneID,DstSceneID\n5,1,1\n6,1,1\n"},
        {"npcTable", "Id\n90\n"},
        {"shopGoodsTable",
         "Id,ShopId,ShopBoss,typeIndex,groupIndex,ShopName\n1,5,90,2,7,Odo's\n2,6,0,0,-1,\n"},
        {"equipTable",
         "Id,BaseAttrId,avatarShapeAndJob.index1,avatarShapeAndJob.appearanceID\n101,catAtk|catDef,3|4,|"
         "man\\|woman\n"},
        {"appearanceTable", "Id\nman\nwoman\n"},
        {"dialogueTable", "Id,dialogId,word\na,3,Hello\n"},
    };
    // Declared after tables, so it is destroyed first and its pointer to them doesn't outlive
    // them.
    engine::script::State state;
    // The scripts also use names such as ItemManager and ENUM_SCENE_TYPE, which come from here.
    BindAll(state);
    state.Globals().Set("data", &tables.center);
    state.Globals().Set("texts", engine::SceneObject::Create("texts")->AddComponent<LanguageManager>());
    // Lists count from 0 and keep the order of the rows: keys 5, 3, 9 and a count of 3 make 5393.
    // Keys may be given as number or text, and an unknown one gives nil. Type 2 and group 7 come
    // out as shop 2007. A row added to a group twice is in it once, so one row plus that one makes
    // 2.
    const struct {
        const char* script;
        const char* result;
    } cases[] = {
        {"return data.moneyTable:findItemWithId(3).macroName", "gem"},
        {"return data.moneyTable:findItemWithId(4)", "nil"},
        {"return data.moneyTable:findItemWithId('9').macroName", "pearl"},
        {"return data.moneyTable:findItemWithId(nil)", "nil"},
        {"local k = data.moneyTable:GetAllKeys() return k[0] .. k[1] .. k[2] .. k.Count", "5393"},
        {"return data.moneyTable.datalist[1].Id", "3"},
        {"return data.locazationTable:findItemWithId('7').twcn", "劍"},
        {"return data.locazationTable:findItemWithId(7).cn", "剑"},
        {"return data.locazationTable:GetAllKeys()[0]", "7"},
        {"return data.equipTable:findItemWithId(101).BaseAttrId[1]", "catDef"},
        {"return data.equipTable:findItemWithId(101).avatarShapeAndJob[1].index1", "4"},
        {"return data.equipTable:findItemWithId(101):GetIdentifier()", "101"},
        {"return data.equipAttrTable:findItemWithId(1):GetRJTMin(8)", "10"},
        {"return ItemManager.FinItemByType(data, ItemManager.GetItemTypeWithId(101), 101).BaseAttrId[0]",
         "catAtk"},
        {"return data.mapTable:findItemWithId(1).sceneType == ENUM_SCENE_TYPE.estLine", "true"},
        {"return data.mapTable:findItemWithId(1).minUVPos.x", "0.5"},
        {"data.teleportTable:Init() return data.teleportTable:FindGroup(1).groupedElements[1]", "6"},
        {"local shop = data.shopGoodsTable shop:Init() local tab = shop:GetShopGroup(2, 7) "
         "pcall(function() shop.allGoodsGroups:Clear() end) "
         "return tab.goods[0].ShopName .. tab:GetShopEnum()",
         "Odo's2007"},
        {"return data.shopGoodsTable:GetShopGoodsListByShopId(5)[0].Id", "1"},
        {"return data.shopGoodsTable:GetShopGoodsListByShopId(6)", "nil"},
        {"local shop = data.shopGoodsTable shop:Init() local row, tab = shop:findItemWithId(2), "
         "shop:GetShopGroup(2, 7) "
         "tab:AddItemToGroup(row) tab:AddItemToGroup(row) return shop:GetShopGroup(2, 7).goods.Count",
         "2"},
        {"local shop = data.shopGoodsTable shop.npcStoreGoodsGroup[0]:AddItemToGroup(shop:findItemWithId(2)) "
         "return shop:GetShopGoodsGroupInfo(5)[1].Id",
         "2"},
        {"return data.dialogueTable:GetDialogue(3)[0].word", "Hello"},
        {"return data.achieveGroupTable:GetAchieveList(1)", "nil"},
        {"return select(2, pcall(function() data.moneyTable:findItemWithId(3).macroName = 'x' end))",
         "test:1: VoskStaticDataMoneyEle.macroName: it can't be changed"},
        {"return select(2, pcall(function() data.teleportTable.group:Clear() end))",
         "test:1: list:Clear: it can't be changed"},
        {"return select(2, pcall(function() data.moneyTable = nil end))",
         "test:1: VoskStaticDataCenter.moneyTable: it can't be changed"},
        {"return select(2, pcall(function() data.shopGoodsTable.allNpcStoreGoods:Clear() end))",
         "test:1: map:Clear: it can't be changed"},
        {"return select(2, pcall(function() data.shopGoodsTable.cashBars = {} end))",
         "test:1: VoskStaticDataShopGoods.cashBars is read-only"},
        {"return VoskStaticDataIngredientEle.gemMax", "1799999"},
        {"return data.equipTable:findItemWithId(101).avatarShapeAndJob[1].appearanceID", "man|woman"},
        {"return texts:GetContentById(nil)", "nil"},
        {"return texts:GetClientContentByName('Hello')", "Hello"},
        {"texts.langugeType = LanguageManager.LocationType.twcn return texts.langugeType", "1"},
        {"local good, details = data.teleportTable:findItemWithId(5):Check(data) return details.Count", "0"},
    };
    for (const auto& one : cases) {
        std::string result;
        // An error that a script lets through becomes its result, so the case fails with that
        // message and the others still run.
        try {
            // The leading = makes Lua use the rest of the chunk name as it stands, which is why
            // the expected messages begin with test:1.
            result = state.RunText<engine::script::Value>(one.script, "=test").Text();
        } catch (const std::exception& error) {
            result = error.what();
        }
        EXPECT_EQ(result, one.result) << one.script;
    }
    // The texts object belongs to the world and not to this test, so it is removed here.
    engine::World::Get().Clear();
}
