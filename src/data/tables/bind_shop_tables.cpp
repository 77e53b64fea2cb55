// What the tables of shops and rewards can do beside showing their fields.

#include "data/copy_for_scripts.h"
#include "data/tables/achieve_group.h"
#include "data/tables/rank_list_reward.h"
#include "data/tables/shop_goods.h"
#include "data/tables/spawn.h"
#include "data/tables/teleport.h"
#include "engine/script/binder.h"

using engine::script::Binder;

void BindShopTables(Binder& binder) {
    using Shop = VoskStaticDataShopGoods;
    // The bound fields are the indexes that VoskStaticDataShopGoods::OnInit clears and refills, so
    // what scripts read there is as fresh as the last OnInit.
    binder.Class<Shop>()
        .Methods<&Shop::GetShopGroup, &Shop::GetAllGroupForType, &Shop::GetAllNpcShop,
                 &Shop::GetShopGoodsListByShopId, &Shop::GetShopGoodsGroupInfo,
                 &Shop::GetShopGoodArrayWithShopId, &Shop::GetShopGoodsWithShopId,
                 &Shop::FindShopInfoByShopId, &Shop::GetCashBarByShopId>()
        .Fields<&Shop::allNpcStoreGoods, &Shop::cashBars, &Shop::allShopGoodsInShopId, &Shop::allTypeShops,
                &Shop::allGoodsGroups>();
    // GetShopEnum has a member and a static overload, so its bare address would be ambiguous and
    // each lambda picks one. Scripts can ask a tab for its own key or work one out from type and
    // group: 2 and 5 give 2005.
    binder.Class<GoodsGroup>()
        .Method("GetShopEnum", [](const GoodsGroup& tab) { return tab.GetShopEnum(); })
        .StaticMethod("GetShopEnum", [](int type, int group) { return GoodsGroup::GetShopEnum(type, group); })
        .Methods<&GoodsGroup::AddItemToGroup>();
    binder.Class<VoskStaticDataShopGoodsGroupNpc>()
        .Methods<&VoskStaticDataShopGoodsGroupNpc::AddItemToGroup>();
}

void BindTableGroups(Binder& binder) {
    binder.Class<VoskStaticDataRankListReward>().Methods<&VoskStaticDataRankListReward::FindGroup>();
    // The two belong together: places run from 0 to Count() - 1, and RankList answers any other
    // place with 0 and a log line.
    binder.Class<VoskStaticDataRankListRewardGroup>()
        .Methods<&VoskStaticDataRankListRewardGroup::Count, &VoskStaticDataRankListRewardGroup::RankList>();
    // The result of GetAchieveList goes through CopyForScripts here, so this one is a lambda while
    // Init is bound directly.
    binder.Class<DataAchieveGroup>().Methods<&DataAchieveGroup::Init>().Method(
        "GetAchieveList",
        [](DataAchieveGroup& groups, int id) { return CopyForScripts(groups.GetAchieveList(id)); });
    binder.Class<VoskStaticDataTeleport>().Methods<&VoskStaticDataTeleport::FindGroup>();
    binder.Class<VoskStaticDataSpawn>().Methods<&VoskStaticDataSpawn::FindGroup>();
    binder.Class<VoskStaticDataSpawnEle>().Methods<&VoskStaticDataSpawnEle::GetKey2>();
}
