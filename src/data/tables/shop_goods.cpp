/*
 * Sorts the shop goods into the views that the shop windows ask for: by NPC shop, by shop id, by
 * tab and by tab type. BuildGroups first derives the NPC shops and the cash bar texts from the
 * rows. OnInit then fills the lookup tables from those groups and from the rows, and the getters
 * only read them. The views hold pointers to rows of datalist, so the rows must stay where they
 * are while the views are in use.
 */
#include "data/tables/shop_goods.h"

#include <set>

#include "core/log.h"
#include "data/group_index.h"

// The key packs type and group into one number: type 3, group 12 gives 3012. Keys stay distinct
// only while groups run from 0 to 999, since type 1 with group 1000 would equal type 2 with group
// 0. The product is taken in 64 bits so that it can't overflow before the cast.
int GoodsGroup::GetShopEnum(int typeIndex, int groupIndex) {
    return static_cast<int>(typeIndex * int64_t{1000} + groupIndex);
}

int GoodsGroup::GetShopEnum() const {
    return GetShopEnum(shopType, shopGroupIndex);
}

void GoodsGroup::AddItemToGroup(const VoskStaticDataShopGoodsEle& row) {
    AddOnce(goods, row);
}

void VoskStaticDataShopGoodsGroupNpc::AddItemToGroup(const VoskStaticDataShopGoodsEle& row) {
    AddOnce(groupedGoods, row);
}

void VoskStaticDataShopGoods::Describe(engine::TypeBuilder<VoskStaticDataShopGoods>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&VoskStaticDataShopGoods::cashBarGroup, &VoskStaticDataShopGoods::npcStoreGoodsGroup>();
}

void VoskStaticDataShopGoods::OnInit() {
    voskStaticIDDataTable::OnInit();
    // All views are emptied first, because the loops below append, and a second OnInit would
    // otherwise list the goods twice.
    allNpcStoreGoods.Clear();
    cashBars.Clear();
    allShopGoodsInShopId.Clear();
    allGoodsGroups.Clear();
    allTypeShops.Clear();

    for (const VoskStaticDataShopGoodsGroupNpc& group : npcStoreGoodsGroup) {
        // A repeated group id is logged as a conflict and loading goes on with the next group.
        if (!allNpcStoreGoods.Add(group.groupId, group.groupedElements)) {
            LogMgr::LogAlertFormat("VoskStaticDataShopGoods key conflict {0}", group.groupId);
        }
    }
    for (const VoskStaticDataShopCashBarGroup& group : cashBarGroup) {
        if (!cashBars.Add(group.groupId, group.groupedElements)) {
            LogMgr::LogAlertFormat("VoskStaticDataShopGoods key conflict {0}", group.groupId);
        }
    }

    for (const Row& row : datalist) {
        allShopGoodsInShopId[row.ShopId].push_back(&row);
        PlaceInTab(row);
    }
    // Runs after all rows are placed, so each tab is sorted once and is listed once under its
    // type. Goods with the same Sort keep the order of the table.
    for (auto& [key, tab] : allGoodsGroups) {
        std::stable_sort(tab->goods.begin(), tab->goods.end(),
                         [](const Row* a, const Row* b) { return a->Sort < b->Sort; });
        allTypeShops[tab->shopType].push_back(tab->shopGroupIndex);
    }
    // Puts the tab numbers in ascending order, whatever order allGoodsGroups was walked in.
    for (auto& [type, tabs] : allTypeShops) std::sort(tabs.begin(), tabs.end());
}

void VoskStaticDataShopGoods::PlaceInTab(const Row& row) {
    const int key = GoodsGroup::GetShopEnum(row.typeIndex, row.groupIndex);
    // A negative key marks a row that belongs to no tab, such as type 0 with group -1; it is still
    // found by its shop id.
    if (key < 0) return;
    std::shared_ptr<GoodsGroup>& tab = allGoodsGroups[key];
    // The first row with a key creates the tab and gives it its name, keeper, cash bar and shop
    // id; later rows only add themselves to the goods.
    if (!tab) {
        tab = std::make_shared<GoodsGroup>();
        tab->shopType = row.typeIndex;
        tab->shopGroupIndex = row.groupIndex;
        tab->cashBar = row.CashBar;
        tab->shopName = row.ShopName;
        tab->shopBoss = row.ShopBoss;
        tab->shopId = row.ShopId;
    }
    tab->goods.push_back(&row);  // each row comes once
}

// A shop with a keeper is an NPC shop, and so is each that the content names as one; a shop's cash bar is that
// of its first good.
void VoskStaticDataShopGoods::BuildGroups(const VoskStaticDataCenter&) {
    // The ids are noted before CollectGroups changes npcStoreGoodsGroup, so that only shops named
    // beforehand count as named.
    std::set<int32_t> named;
    for (const VoskStaticDataShopGoodsGroupNpc& group : npcStoreGoodsGroup) named.insert(group.groupId);
    CollectGroups(
        npcStoreGoodsGroup, &VoskStaticDataShopGoodsGroupNpc::groupId, datalist,
        [&](const Row& row) {
            // Rows of other shops return no key.
            return row.ShopBoss || named.contains(row.ShopId) ? std::optional(row.ShopId) : std::nullopt;
        },
        [](VoskStaticDataShopGoodsGroupNpc& group, const Row& row) {
            group.groupedElements.push_back(&row);
            group.AddItemToGroup(row);
        });
    CollectGroups(
        cashBarGroup, &VoskStaticDataShopCashBarGroup::groupId, datalist,
        [](const Row& row) { return row.ShopId; },
        [](VoskStaticDataShopCashBarGroup& group, const Row& row) {
            // A text already present is kept, and a row with an empty CashBar leaves the place
            // open for the next row of the shop.
            if (group.groupedElements.empty()) group.groupedElements = row.CashBar;
        });
}

// The tab is shared and not copied, so a change a caller makes to it shows for everyone else. A
// negative key and an unknown one both give null, each with its own log line.
std::shared_ptr<GoodsGroup> VoskStaticDataShopGoods::GetShopGroup(int typeIndex, int groupIndex) const {
    const int key = GoodsGroup::GetShopEnum(typeIndex, groupIndex);
    if (key < 0) {
        LogMgr::LogErrorFormat("GetShopGroup {0} shopGroupIndex < 0 .", key);
        return nullptr;
    }
    if (const std::shared_ptr<GoodsGroup>* tab = allGoodsGroups.Find(key)) return *tab;
    LogMgr::LogErrorFormat("GetShopGroup {0} shopGroupIndex : group is null .", key);
    return nullptr;
}

std::vector<int32_t> VoskStaticDataShopGoods::GetAllGroupForType(int typeIndex) const {
    if (const std::vector<int32_t>* tabs = allTypeShops.Find(typeIndex)) return *tabs;
    LogMgr::LogErrorFormat("GetAllGroupForType {0} typeIndex :  is null .", typeIndex);
    return {};
}

std::vector<int32_t> VoskStaticDataShopGoods::GetAllNpcShop() const {
    // There is one place for each NPC shop, and the shops whose first good has RemotePurchase 1
    // are moved to the front. Unused places stay 0: with three shops of which only 7 qualifies,
    // the result is 7, 0, 0.
    std::vector<int32_t> shops(allNpcStoreGoods.Size());
    size_t found = 0;
    for (const auto& [id, goods] : allNpcStoreGoods) {
        if (!goods.empty() && goods[0]->RemotePurchase == 1) shops[found++] = id;
    }
    return shops;
}

std::optional<VoskStaticDataShopGoods::RowList> VoskStaticDataShopGoods::GetShopGoodsListByShopId(
    int id) const {
    const RowList* goods = allNpcStoreGoods.Find(id);
    return goods ? std::optional(*goods) : std::nullopt;
}

// The shop is represented by its first good; an unknown shop and one without goods both give null.
const VoskStaticDataShopGoodsEle* VoskStaticDataShopGoods::FindShopInfoByShopId(int id) const {
    const RowList* goods = allNpcStoreGoods.Find(id);
    return goods && !goods->empty() ? goods->front() : nullptr;
}

// Reads groupedGoods straight from the groups and not from the index, which holds groupedElements.
std::optional<VoskStaticDataShopGoods::RowList> VoskStaticDataShopGoods::GetShopGoodsGroupInfo(
    int shopId) const {
    for (const VoskStaticDataShopGoodsGroupNpc& group : npcStoreGoodsGroup) {
        if (group.groupId == shopId) return group.groupedGoods;
    }
    return std::nullopt;
}

// Unlike GetShopGoodArrayWithShopId, which gives no value for an unknown shop, this gives an empty
// list.
VoskStaticDataShopGoods::RowList VoskStaticDataShopGoods::GetShopGoodsWithShopId(int shopId) const {
    const RowList* goods = allShopGoodsInShopId.Find(shopId);
    return goods ? *goods : RowList();
}

std::optional<VoskStaticDataShopGoods::RowList> VoskStaticDataShopGoods::GetShopGoodArrayWithShopId(
    int shopId) const {
    const RowList* goods = allShopGoodsInShopId.Find(shopId);
    return goods ? std::optional(*goods) : std::nullopt;
}

// An empty string can mean an unknown shop or a shop without a cash bar text.
std::string VoskStaticDataShopGoods::GetCashBarByShopId(int shopId) const {
    const std::string* text = cashBars.Find(shopId);
    return text ? *text : std::string();
}
