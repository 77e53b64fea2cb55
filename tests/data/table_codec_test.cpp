/*
 * Packs a sample of tables with EncodeStaticData and checks what DecodeStaticData makes of it. The
 * sample holds quoted text, lists, nested fields, enums by name and by number, vectors and empty
 * cells. Decoding returns an empty text on success and a message otherwise, and a centre then
 * takes the tables from the asset. Cut and altered copies of the same bytes go through the decoder
 * too.
 */
#include "data/table_codec.h"

#include "data/schema/characters.h"
#include "data/schema/maps.h"
#include "data/schema/npcs.h"
#include "data/tables/appearance.h"
#include "data/tables/item.h"
#include "data/tables/teleport.h"
#include "data/tables/trade_category.h"
#include "table_fixture.h"

namespace {

std::string EncodeSample() {
    return EncodeStaticData(TestTables{
        {"equipTable",
         "Id,ItemName,TradeID,BaseAttrId,BaseAttrValueMin,avatarShapeAndJob.index1,avatarShapeAndJob."
         "appearanceID\n"
         "101,\"长剑, \"\"old\"\"\",7,catAtk|catDef,5|6,1|2,sword|\n"
         "102,Bow,0,,,,\n"},
        {"appearanceTable", "Id,skeleton,ride.socket\nsword,a.prefab,back\n"},
        {"mapTable",
         "Id,path,viewFrustumScale,minUVPos,sceneType\n1,city,1.5,0.25|0.5,estLine\n2,cave,,,3\n"},
        {"teleportTable", "Id,SrcSceneID,DstSceneID\n5,1,2\n6,2,1\n9,1,2\n"},
        {"npcTable", "Id,name,spawnAction\n3,Ada,Assets/a.timeline\n"},
    }
                                .data);
}

// For tests that need just the message; the decoded tables are thrown away.
std::string Decode(std::string_view bytes) {
    StaticDataAsset data;
    return DecodeStaticData(bytes, data);
}

}  // namespace

TEST(TableCodec, KeepsEveryKindOfValue) {
    StaticDataAsset loaded;
    ASSERT_EQ(DecodeStaticData(EncodeSample(), loaded), "");
    VoskStaticDataCenter center;
    center.TakeTables(loaded);

    const VoskStaticDataEquip* sword = center.equipTable->findItemWithId(101);
    ASSERT_NE(sword, nullptr);
    // Doubled quotes within a quoted cell stand for one, and its comma doesn't end the cell.
    EXPECT_EQ(sword->ItemName, "长剑, \"old\"");
    ASSERT_EQ(sword->BaseAttrId.size(), 2u);
    EXPECT_EQ(sword->BaseAttrId[1], "catDef");
    EXPECT_EQ(sword->BaseAttrValueMin[1], 6);
    // The cell "sword|" makes two entries, the second one empty, and so matches the two of index1.
    ASSERT_EQ(sword->avatarShapeAndJob.size(), 2u);
    EXPECT_EQ(sword->avatarShapeAndJob[0].appearanceID, "sword");
    EXPECT_EQ(sword->avatarShapeAndJob[1].index1, 2);
    // Where the cells are empty the list keeps its default of 30 entries instead of becoming
    // empty. The scale of map 2 stays at its default of 1 for the same reason.
    EXPECT_EQ(center.equipTable->findItemWithId(102)->avatarShapeAndJob.size(), 30u);
    EXPECT_EQ(center.appearanceTable->findItemWithId("sword")->ride.socket, "back");
    EXPECT_EQ(center.highResAppearanceTable, center.appearanceTable);

    const VoskStaticDataMapEle* city = center.mapTable->findItemWithId(1);
    EXPECT_EQ(city->viewFrustumScale, 1.5f);
    EXPECT_EQ(city->minUVPos, engine::Vec2(0.25f, 0.5f));
    EXPECT_EQ(city->sceneType, ENUM_SCENE_TYPE::estLine);
    EXPECT_EQ(center.mapTable->findItemWithId(2)->viewFrustumScale, 1);
    EXPECT_EQ(center.mapTable->findItemWithId(2)->sceneType, ENUM_SCENE_TYPE::estDungeon);
    EXPECT_EQ(center.npcTable->findItemWithId(3)->spawnAction.Path(), "Assets/a.timeline");

    // Groups are built by Init, here from SrcSceneID: teleports 5 and 9 leave from map 1, and 6
    // leaves from map 2.
    center.teleportTable->Init();
    EXPECT_EQ(center.teleportTable->FindGroup(1)->groupedElements, (std::vector<int32_t>{5, 9}));
    center.tradeCategory->Init();
    EXPECT_EQ(center.tradeCategory->GetCategoryItems(7), (std::vector<int32_t>{101}));
}

TEST(TableCodec, RefusesDamagedFiles) {
    const std::string bytes = EncodeSample();
    // Starts with no bytes at all and stops short of the full size, so each piece lacks its end
    // and must be refused. The odd step moves the cut through the alignments of wider values.
    for (size_t size = 0; size < bytes.size(); size += 43) {
        EXPECT_NE(Decode(std::string_view(bytes).substr(0, size)), "") << size;
    }
    // An altered byte may go unnoticed here, but mustn't do any harm.
    for (size_t i = 0; i < bytes.size(); i += 17) {
        std::string altered = bytes;
        // The xor flips two bits, so the byte surely differs from the original.
        altered[i] = static_cast<char>(altered[i] ^ 0x41);
        Decode(altered);
    }
}
