// What the tables, rows and groups can do beside showing their fields.

#include "data/item_type.h"
#include "data/schema/attributes.h"
#include "data/schema/item_rules.h"
#include "data/schema/windows.h"
#include "data/static_data_center.h"
#include "data/tables/achieve_group.h"
#include "data/tables/appearance.h"
#include "data/tables/dialogue.h"
#include "data/tables/fashion.h"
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
#include "engine/script/binder.h"

namespace {

using engine::script::Binder;

// Of what stays with its table, which scripts may build again or empty; or none.
template <class T>
std::optional<T> Copy(const T* part) {
    // The copy stays good when the table builds its groups anew, and changes a script makes to it
    // don't reach the table. A null pointer becomes an empty optional.
    return part ? std::optional(*part) : std::nullopt;
}

void BindShops(Binder& binder) {
    using Shop = VoskStaticDataShopGoods;
    binder.Class<Shop>()
        .Methods<&Shop::GetShopGroup, &Shop::GetAllGroupForType, &Shop::GetAllNpcShop,
                 &Shop::GetShopGoodsListByShopId, &Shop::GetShopGoodsGroupInfo,
                 &Shop::GetShopGoodArrayWithShopId, &Shop::GetShopGoodsWithShopId,
                 &Shop::FindShopInfoByShopId, &Shop::GetCashBarByShopId>()
        .Fields<&Shop::allNpcStoreGoods, &Shop::cashBars, &Shop::allShopGoodsInShopId, &Shop::allTypeShops,
                &Shop::allGoodsGroups>();
    // GetShopEnum is overloaded, as a method of a group and as a static function of type and
    // group. A bare member pointer would be ambiguous as a template argument, so a lambda picks
    // each form by its call.
    binder.Class<GoodsGroup>()
        .Method("GetShopEnum", [](const GoodsGroup& tab) { return tab.GetShopEnum(); })
        .StaticMethod("GetShopEnum", [](int type, int group) { return GoodsGroup::GetShopEnum(type, group); })
        .Methods<&GoodsGroup::AddItemToGroup>();
    binder.Class<VoskStaticDataShopGoodsGroupNpc>()
        .Methods<&VoskStaticDataShopGoodsGroupNpc::AddItemToGroup>();
}

void BindGroups(Binder& binder) {
    binder.Class<VoskStaticDataRankListReward>().Methods<&VoskStaticDataRankListReward::FindGroup>();
    binder.Class<VoskStaticDataRankListRewardGroup>()
        .Methods<&VoskStaticDataRankListRewardGroup::Count, &VoskStaticDataRankListRewardGroup::RankList>();
    // Init is open to scripts too and may build the lists again, so GetAchieveList hands out a
    // copy instead of a pointer into them.
    binder.Class<DataAchieveGroup>().Methods<&DataAchieveGroup::Init>().Method(
        "GetAchieveList", [](DataAchieveGroup& groups, int id) { return Copy(groups.GetAchieveList(id)); });
    binder.Class<VoskStaticDataTeleport>().Methods<&VoskStaticDataTeleport::FindGroup>();
    binder.Class<VoskStaticDataSpawn>().Methods<&VoskStaticDataSpawn::FindGroup>();
    binder.Class<VoskStaticDataSpawnEle>().Methods<&VoskStaticDataSpawnEle::GetKey2>();
}

void BindStories(Binder& binder) {
    binder.Class<DataNpcRelationLine>().Methods<&DataNpcRelationLine::GetNpcRelationLineDataByIndex>();
    // The same care as for achievements: a list that a script got from GetStoryQuestList must
    // outlast a later call of BuildQuestLineList.
    binder.Class<DataQuestStoryLines>()
        .Methods<&DataQuestStoryLines::Init, &DataQuestStoryLines::BuildQuestLineList>()
        .Method("GetStoryQuestList",
                [](DataQuestStoryLines& stories, int id) { return Copy(stories.GetStoryQuestList(id)); });
    binder.Class<VoskStaticDataQuest>()
        .Methods<&VoskStaticDataQuest::GetNpcAcceptQuestListByNpcId,
                 &VoskStaticDataQuest::GetNpcAcceptQuestCountByNpcId>()
        .Fields<&VoskStaticDataQuest::npcAcceptTable>();
    // GetDialogue gives a copy, since InitDialogsMap can be called from scripts while they still
    // hold a dialogue.
    binder.Class<VoskStaticDataDialogue>()
        .Method("GetDialogue",
                [](VoskStaticDataDialogue& table, int id) { return Copy(table.GetDialogue(id)); })
        .Methods<&VoskStaticDataDialogue::GetDialogueBankName, &VoskStaticDataDialogue::InitDialogsMap>();
}

void BindCharacters(Binder& binder) {
    binder.Class<VoskStaticDataNpcGuild>().Methods<&VoskStaticDataNpcGuild::GetSameSocietyStatusNpcGuilds>();
    // A lambda without a declared return type returns by value. Should GetMountSkillList give a
    // reference, the script still gets a list of its own.
    binder.Class<VoskStaticDataMountLevel>().Method(
        "GetMountSkillList", [](VoskStaticDataMountLevel& table) { return table.GetMountSkillList(); });
    // An NPC for which the table returns no list gives an empty optional, not an empty list.
    // InitNpcFashion is bound beside it, hence the copy.
    binder.Class<VoskStaticDataFashion>().Methods<&VoskStaticDataFashion::InitNpcFashion>().Method(
        "GetRelationNpcAllFashion",
        [](VoskStaticDataFashion& table, int npc) { return Copy(table.GetRelationNpcAllFashion(npc)); });
    binder.Class<StateActionTable>().Methods<&StateActionTable::GetDataWithJob>();
    // The problems follow as a second result.
    binder.Class<VoskStaticDataAppearance>().Methods<&VoskStaticDataAppearance::CheckSoundBank>();
    using Look = VoskStaticDataAppearanceEle;
    binder.Class<Look>().Methods<&Look::CheckSoundBank>().Method(
        "CheckAnimHelperAssets", [](const Look& look, std::string_view path) {
            // The C++ method adds to a set that the caller passes in. Scripts only give the path
            // and get the set back as a list.
            AssetPaths paths;
            look.CheckAnimHelperAssets(path, paths);
            return std::vector<std::string>(paths.begin(), paths.end());
        });
    binder.Class<voskAttachmentSkinSocket>()
        .Methods<&voskAttachmentSkinSocket::empty, &voskAttachmentSkinSocket::equal>();
}

void BindRows(Binder& binder) {
    // The name carries the class in front, because the enum is declared inside VoskStaticDataMap.
    binder.Enum<VoskStaticDataMap::ENUM_FOLLOW_JUMP_TYPE>("VoskStaticDataMap.ENUM_FOLLOW_JUMP_TYPE");
    binder.Class<VoskStaticDataSpell>().Methods<&VoskStaticDataSpell::FindClassSpellsDataByClassId>();
    binder.Class<VoskStaticDataSpellEle>().Method("GetPreloads", [](const VoskStaticDataSpellEle& spell) {
        // Held in a variable so that begin and end come from the same set; two calls of
        // GetPreloads could give two different ones.
        const AssetPaths paths = spell.GetPreloads();
        return std::vector<std::string>(paths.begin(), paths.end());
    });
    binder.Class<voskStaticDataSpellNode>().Method(
        "GetParsedEvent",
        [](const voskStaticDataSpellNode& node, int event) { return node.GetParsedEvent(event); });
    binder.Class<VoskStaticDataEquipAttrEle>()
        .Methods<&VoskStaticDataEquipAttrEle::GetRJTMin, &VoskStaticDataEquipAttrEle::GetRJTMax>();
    using Ingredient = VoskStaticDataIngredientEle;
    // Kept in a variable, as the constants are added one by one in the loop below.
    auto ingredient = binder.Class<Ingredient>();
    // The C++ function takes the centre by reference, which can't be null. The test here makes a
    // nil from a script answer false instead.
    ingredient.StaticMethod("CheckItemId", [](int id, const VoskStaticDataCenter* center) {
        return center && Ingredient::CheckItemId(id, *center);
    });
    // Each pair of the list becomes a constant under its own name, so a new entry there reaches
    // the scripts without a change here.
    for (const auto& [name, value] : Ingredient::constants) ingredient.Constant(name, value);
    // Bound as properties, so scripts read them like fields, without a call.
    binder.Class<VoskStaticDataUIEle>()
        .Properties<&VoskStaticDataUIEle::Persist, &VoskStaticDataUIEle::DelayDestroy>();
}

}  // namespace

// The one way in from outside, since the helpers above are local to this file. They are split by
// subject only; a helper that isn't called here leaves its methods unknown to scripts.
void BindTables(Binder& binder) {
    BindShops(binder);
    BindGroups(binder);
    BindStories(binder);
    BindCharacters(binder);
    BindRows(binder);
}
