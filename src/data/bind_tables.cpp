// What the tables, rows and groups can do beside showing their fields, and all enumerations.

#include "data/item_type.h"
#include "data/schema/attributes.h"
#include "data/schema/maps.h"
#include "data/static_data_center.h"
#include "data/tables/achieve_group.h"
#include "data/tables/appearance.h"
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
#include "engine/script/binder.h"

namespace {

using engine::script::Binder;

// Of what stays with its table, which scripts may build again or empty; or none.
template <class T>
std::optional<T> Copy(const T* part) {
    return part ? std::optional(*part) : std::nullopt;
}

void BindShops(Binder& binder) {
    using Shop = VoskStaticDataShopGoods;
    binder.Class<Shop>()
        .Method("GetShopGroup", &Shop::GetShopGroup)
        .Method("GetAllGroupForType", &Shop::GetAllGroupForType)
        .Method("GetAllNpcShop", &Shop::GetAllNpcShop)
        .Method("GetShopGoodsListByShopId", &Shop::GetShopGoodsListByShopId)
        .Method("GetShopGoodsGroupInfo", &Shop::GetShopGoodsGroupInfo)
        .Method("GetShopGoodArrayWithShopId", &Shop::GetShopGoodArrayWithShopId)
        .Method("GetShopGoodsWithShopId", &Shop::GetShopGoodsWithShopId)
        .Method("FindShopInfoByShopId", &Shop::FindShopInfoByShopId)
        .Method("GetCashBarByShopId", &Shop::GetCashBarByShopId)
        .Field("allNpcStoreGoods", &Shop::allNpcStoreGoods)
        .Field("cashBars", &Shop::cashBars)
        .Field("allShopGoodsInShopId", &Shop::allShopGoodsInShopId)
        .Field("allTypeShops", &Shop::allTypeShops)
        .Field("allGoodsGroups", &Shop::allGoodsGroups);
    binder.Class<GoodsGroup>()
        .Method("GetShopEnum", [](const GoodsGroup& tab) { return tab.GetShopEnum(); })
        .StaticMethod("GetShopEnum", [](int type, int group) { return GoodsGroup::GetShopEnum(type, group); })
        .Method("AddItemToGroup", &GoodsGroup::AddItemToGroup);
    binder.Class<VoskStaticDataShopGoodsGroupNpc>().Method("AddItemToGroup",
                                                           &VoskStaticDataShopGoodsGroupNpc::AddItemToGroup);
}

void BindGroups(Binder& binder) {
    binder.Class<VoskStaticDataRankListReward>().Method("FindGroup",
                                                        &VoskStaticDataRankListReward::FindGroup);
    binder.Class<VoskStaticDataRankListRewardGroup>()
        .Method("Count", &VoskStaticDataRankListRewardGroup::Count)
        .Method("RankList", &VoskStaticDataRankListRewardGroup::RankList);
    binder.Class<DataAchieveGroup>()
        .Method("Init", &DataAchieveGroup::Init)
        .Method("GetAchieveList",
                [](DataAchieveGroup& groups, int id) { return Copy(groups.GetAchieveList(id)); });
    binder.Class<VoskStaticDataTeleport>().Method("FindGroup", &VoskStaticDataTeleport::FindGroup);
    binder.Class<VoskStaticDataSpawn>().Method("FindGroup", &VoskStaticDataSpawn::FindGroup);
    binder.Class<VoskStaticDataSpawnEle>().Method("GetKey2", &VoskStaticDataSpawnEle::GetKey2);
    binder.Class<DataTradeCategory>()
        .Method("Build", &DataTradeCategory::Build)
        .Method("Init", &DataTradeCategory::Init)
        .Method("AddItem", &DataTradeCategory::AddItem)
        .Method("AddComposeItem", &DataTradeCategory::AddComposeItem)
        .Method("GetCategoryItems", &DataTradeCategory::GetCategoryItems);
}

void BindStories(Binder& binder) {
    binder.Class<DataNpcRelationLine>().Method("GetNpcRelationLineDataByIndex",
                                               &DataNpcRelationLine::GetNpcRelationLineDataByIndex);
    binder.Class<DataQuestStoryLines>()
        .Method("Init", &DataQuestStoryLines::Init)
        .Method("BuildQuestLineList", &DataQuestStoryLines::BuildQuestLineList)
        .Method("GetStoryQuestList",
                [](DataQuestStoryLines& stories, int id) { return Copy(stories.GetStoryQuestList(id)); });
    binder.Class<VoskStaticDataQuest>()
        .Method("GetNpcAcceptQuestListByNpcId", &VoskStaticDataQuest::GetNpcAcceptQuestListByNpcId)
        .Method("GetNpcAcceptQuestCountByNpcId", &VoskStaticDataQuest::GetNpcAcceptQuestCountByNpcId)
        .Field("npcAcceptTable", &VoskStaticDataQuest::npcAcceptTable);
    binder.Class<VoskStaticDataDialogue>()
        .Method("GetDialogue",
                [](VoskStaticDataDialogue& table, int id) { return Copy(table.GetDialogue(id)); })
        .Method("GetDialogueBankName", &VoskStaticDataDialogue::GetDialogueBankName)
        .Method("InitDialogsMap", &VoskStaticDataDialogue::InitDialogsMap);
}

void BindCharacters(Binder& binder) {
    binder.Class<VoskStaticDataNpcGuild>().Method("GetSameSocietyStatusNpcGuilds",
                                                  &VoskStaticDataNpcGuild::GetSameSocietyStatusNpcGuilds);
    binder.Class<VoskStaticDataMountLevel>().Method(
        "GetMountSkillList", [](VoskStaticDataMountLevel& table) { return table.GetMountSkillList(); });
    binder.Class<VoskStaticDataFashion>()
        .Method("InitNpcFashion", &VoskStaticDataFashion::InitNpcFashion)
        .Method("GetRelationNpcAllFashion", [](VoskStaticDataFashion& table, int npc) {
            return Copy(table.GetRelationNpcAllFashion(npc));
        });
    binder.Class<StateActionTable>().Method("GetDataWithJob", &StateActionTable::GetDataWithJob);
    binder.Class<voskAttachmentSkinSocket>()
        .Method("empty", &voskAttachmentSkinSocket::empty)
        .Method("equal", &voskAttachmentSkinSocket::equal);
}

void BindRows(Binder& binder) {
    binder.Class<VoskStaticDataSpell>().Method("FindClassSpellsDataByClassId",
                                               &VoskStaticDataSpell::FindClassSpellsDataByClassId);
    binder.Class<VoskStaticDataSpellEle>().Method("GetPreloads", [](const VoskStaticDataSpellEle& spell) {
        const AssetPaths paths = spell.GetPreloads();
        return std::vector<std::string>(paths.begin(), paths.end());
    });
    binder.Class<voskStaticDataSpellNode>().Method(
        "GetParsedEvent",
        [](const voskStaticDataSpellNode& node, int event) { return node.GetParsedEvent(event); });
    binder.Class<VoskStaticDataEquipAttrEle>()
        .Method("GetRJTMin", &VoskStaticDataEquipAttrEle::GetRJTMin)
        .Method("GetRJTMax", &VoskStaticDataEquipAttrEle::GetRJTMax);
    using Ingredient = VoskStaticDataIngredientEle;
    auto ingredient = binder.Class<Ingredient>();
    ingredient.StaticMethod("CheckItemId", [](int id, const VoskStaticDataCenter* center) {
        return center && Ingredient::CheckItemId(id, *center);
    });
    for (const auto& [name, value] : Ingredient::constants) ingredient.Constant(name, value);
    binder.Class<VoskStaticDataUIEle>()
        .Property("Persist", &VoskStaticDataUIEle::Persist)
        .Property("DelayDestroy", &VoskStaticDataUIEle::DelayDestroy);
}

void BindEnums(Binder& binder) {
    binder.Enum<ATTRIBUTE_DEF::CHAR_ATTRIBUTE_TYPE>()
        .Enum<COMMON_DEF::OBJECT_TYPE>()
        .Enum<COMMON_DEF::ROLE_CLASS_TYPE>()
        .Enum<ITEM_TYPE>()
        .Enum<ActionType>()
        .Enum<AudioEventLogic>()
        .Enum<BindingSocket>()
        .Enum<CHAR_CONTROL_FLAG>()
        .Enum<CastType>()
        .Enum<CasterType>()
        .Enum<ControlMethod>()
        .Enum<ENUM_SCENE_TYPE>()
        .Enum<EffectRelationship>()
        .Enum<HudShowMode>()
        .Enum<LockType>()
        .Enum<MountPoint>()
        .Enum<MoveType>()
        .Enum<PersistLevel>()
        .Enum<QuestTargetAIType>()
        .Enum<RANK_LIST_TYPE>()
        .Enum<RangeType>()
        .Enum<RequireClass>()
        .Enum<SCENE_CLIENT_AI_TYPE>()
        .Enum<SoulState>()
        .Enum<SpellCostType>()
        .Enum<TakePlace>()
        .Enum<TalentType>()
        .Enum<TargetLiveState>()
        .Enum<TargetRelationship>()
        .Enum<Where>()
        .Enum<Workspace>()
        .Enum<VoskStaticDataMap::ENUM_FOLLOW_JUMP_TYPE>()
        .Enum<voskStaticDataSpellNode::EventKeyType>()
        .Enum<voskStaticDataSpellNode::Waiting>()
        .Enum<voskStaticDataSpellNode::Who>();
}

}  // namespace

void BindTables(Binder& binder) {
    BindShops(binder);
    BindGroups(binder);
    BindStories(binder);
    BindCharacters(binder);
    BindRows(binder);
    BindEnums(binder);
}
