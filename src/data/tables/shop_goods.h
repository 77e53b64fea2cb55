#pragma once
// Every good that any shop sells, found by its id, its shop, its NPC shop or its tab. A tab is told by type
// and index, which together make its key.

#include "data/schema/shop.h"
#include "engine/base/ordered_map.h"

class VoskStaticDataShopGoods : public voskStaticIDDataTable<VoskStaticDataShopGoodsEle, int32_t> {
    TARN_TYPE(VoskStaticDataShopGoods, voskStaticDataTableBase, "VoskStaticDataShopGoods")
  public:
    using GoodsGroup = ::GoodsGroup;
    using Row = VoskStaticDataShopGoodsEle;
    using RowList = std::vector<const Row*>;
    static void Describe(engine::TypeBuilder<VoskStaticDataShopGoods>& type);

    void OnInit() override;
    void BuildGroups(const VoskStaticDataCenter& center) override;

    std::shared_ptr<GoodsGroup> GetShopGroup(int typeIndex, int groupIndex) const;
    std::vector<int32_t> GetAllGroupForType(int typeIndex) const;  // the tab indexes, ascending
    // One entry for each NPC shop: first the shops that sell from afar, then zeros.
    std::vector<int32_t> GetAllNpcShop() const;

    // Of an NPC shop; none when there is no such shop.
    std::optional<RowList> GetShopGoodsListByShopId(int id) const;
    const Row* FindShopInfoByShopId(int id) const;
    std::optional<RowList> GetShopGoodsGroupInfo(int shopId) const;
    // Of any shop.
    RowList GetShopGoodsWithShopId(int shopId) const;
    std::optional<RowList> GetShopGoodArrayWithShopId(int shopId) const;
    std::string GetCashBarByShopId(int shopId) const;

    engine::OrderedMap<int32_t, RowList> allNpcStoreGoods;
    engine::OrderedMap<int32_t, std::string> cashBars;
    engine::OrderedMap<int32_t, RowList> allShopGoodsInShopId;
    std::vector<VoskStaticDataShopCashBarGroup> cashBarGroup;
    std::vector<VoskStaticDataShopGoodsGroupNpc> npcStoreGoodsGroup;
    engine::OrderedMap<int32_t, std::vector<int32_t>> allTypeShops;
    // Shared, since scripts may hold a tab while the shops are built anew.
    engine::OrderedMap<int32_t, std::shared_ptr<GoodsGroup>> allGoodsGroups;

  private:
    void PlaceInTab(const Row& row);
};
