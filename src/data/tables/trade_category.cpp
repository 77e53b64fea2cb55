/*
 * Gathers item ids into categories and finds them by category id. Joined must first fetch the
 * source tables, which Build then reads. Build fills the vector and its lookup together, while
 * Init remakes only the lookup from a vector that is already filled.
 */
#include "data/tables/trade_category.h"

#include "core/log.h"
#include "data/static_data_center.h"
#include "data/tables/item.h"

// The lookup isn't among the described fields, which is why Init has to make it from
// tradeCategory.
void DataTradeCategory::Describe(engine::TypeBuilder<DataTradeCategory>& type) {
    type.Fields<&DataTradeCategory::sourceItem, &DataTradeCategory::sourceEquip,
                &DataTradeCategory::sourcePetEquip, &DataTradeCategory::sourceSoulEquip,
                &DataTradeCategory::sourceGem>(engine::fieldRuntime)
        .Fields<&DataTradeCategory::tradeCategory>();
}

void DataTradeCategory::Joined(VoskStaticDataCenter& center) {
    sourceItem = center.itemTable.get();
    sourceEquip = center.equipTable.get();
    sourcePetEquip = center.petEquipTable.get();
    sourceSoulEquip = center.soulEquipTable.get();
    sourceGem = center.gemTable.get();
    // Each of these tables also gets a pointer back to this object.
    if (sourceItem) sourceItem->tradeCategory = this;
    if (sourceEquip) sourceEquip->tradeCategory = this;
    if (sourceSoulEquip) sourceSoulEquip->tradeCategory = this;
    if (sourceGem) sourceGem->tradeCategory = this;
}

void DataTradeCategory::Build() {
    tradeCategory.clear();
    lookupTable.clear();
    const auto addRows = [this](const auto& table,
                                void (DataTradeCategory::*add)(const voskStaticDataItem&)) {
        if (!table) return;
        for (const voskStaticDataItem& row : table->datalist) (this->*add)(row);
    };
    // The order of the passes sets the order of ids in a category: those that come by TradeID
    // precede those that come by ComposeID. An item with both ids enters twice, into one list if
    // the ids are equal.
    addRows(sourceItem, &DataTradeCategory::AddItem);
    addRows(sourceEquip, &DataTradeCategory::AddItem);
    addRows(sourceGem, &DataTradeCategory::AddItem);
    addRows(sourceEquip, &DataTradeCategory::AddComposeItem);
    addRows(sourceItem, &DataTradeCategory::AddComposeItem);
    addRows(sourceGem, &DataTradeCategory::AddComposeItem);
}

void DataTradeCategory::Init() {
    lookupTable.clear();
    for (size_t place = 0; place < tradeCategory.size(); ++place) {
        const int32_t id = tradeCategory[place].tradeId;
        // emplace keeps the first place of a repeated id, so the later group is logged and can't
        // be found.
        if (!lookupTable.emplace(id, place).second)
            LogMgr::LogErrorFormat("{0} has two groups {1}", name, id);
    }
}

void DataTradeCategory::AddItem(const voskStaticDataItem& item) {
    // Only 0 means no trade category here, whereas a ComposeID has to be above 0.
    if (item.TradeID != 0) Add(item.TradeID, item.Id);
}

void DataTradeCategory::AddComposeItem(const voskStaticDataItem& item) {
    if (item.ComposeID > 0) Add(item.ComposeID, item.Id);
}

void DataTradeCategory::Add(int32_t categoryId, int32_t itemId) {
    // The size before the push is the new category's place: with two categories present, a new id
    // maps to 2 and is pushed there. A known id keeps its old place.
    auto [place, isNew] = lookupTable.emplace(categoryId, tradeCategory.size());
    if (isNew) tradeCategory.push_back({categoryId, {}});
    tradeCategory[place->second].idList.push_back(itemId);
}

std::optional<std::vector<int32_t>> DataTradeCategory::GetCategoryItems(int categoryId) const {
    auto found = lookupTable.find(categoryId);
    if (found == lookupTable.end()) return std::nullopt;
    // Hands out a copy, so callers can't change the category.
    return tradeCategory[found->second].idList;
}
