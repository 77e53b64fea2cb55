#pragma once

#include <unordered_map>

#include "data/schema/item_rules.h"

class VoskStaticDataEquips;
class VoskStaticDataGem;
class VoskStaticDataItems;
class VoskStaticDataPetEquips;
class VoskStaticDataSoulEquips;
class voskStaticDataItem;

// Groups item ids by trade category and by compose category, which share one space of ids. Build makes the
// categories when content is packed; Init makes them findable.
class DataTradeCategory : public StaticDataObject {
    TARN_TYPE(DataTradeCategory, StaticDataObject, "DataTradeCategory")
  public:
    using TradeCategory = ::TradeCategory;
    static void Describe(engine::TypeBuilder<DataTradeCategory>& type);

    void Joined(VoskStaticDataCenter& center) override;
    // Categories that the content has in a file of their own stand as they are.
    void BuildGroups(const VoskStaticDataCenter& center) override {
        if (tradeCategory.empty()) Build();
    }

    void Build();
    void Init();
    void AddItem(const voskStaticDataItem& item);
    void AddComposeItem(const voskStaticDataItem& item);
    std::optional<std::vector<int32_t>> GetCategoryItems(int categoryId) const;

    engine::Ref<VoskStaticDataItems> sourceItem;
    engine::Ref<VoskStaticDataEquips> sourceEquip;
    engine::Ref<VoskStaticDataPetEquips> sourcePetEquip;
    engine::Ref<VoskStaticDataSoulEquips> sourceSoulEquip;
    engine::Ref<VoskStaticDataGem> sourceGem;
    std::vector<TradeCategory> tradeCategory;
    std::unordered_map<int32_t, size_t> lookupTable;  // to places in tradeCategory

  private:
    void Add(int32_t categoryId, int32_t itemId);
};
