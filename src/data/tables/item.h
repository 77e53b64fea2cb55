#pragma once
// The tables of what a player can own that take part in the trade categories, and the categories themselves.

#include <unordered_map>

#include "data/group_index.h"
#include "data/schema/items.h"
#include "data/schema/skills.h"

class DataTradeCategory;

class VoskStaticDataItems : public voskStaticIDDataTable<voskStaticDataItem, int32_t> {
    TARN_TYPE(VoskStaticDataItems, voskStaticDataTableBase, "VoskStaticDataItems")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataItems>& type);
    engine::Ref<DataTradeCategory> tradeCategory;
};

class VoskStaticDataEquips : public voskStaticIDDataTable<VoskStaticDataEquip, int32_t> {
    TARN_TYPE(VoskStaticDataEquips, voskStaticDataTableBase, "VoskStaticDataEquips")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataEquips>& type);
    engine::Ref<DataTradeCategory> tradeCategory;
};

class VoskStaticDataGem : public voskStaticIDDataTable<voskStaticDataGemItem, int32_t> {
    TARN_TYPE(VoskStaticDataGem, voskStaticDataTableBase, "VoskStaticDataGem")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataGem>& type);
    engine::Ref<DataTradeCategory> tradeCategory;
};

class VoskStaticDataSoulEquips : public voskStaticIDDataTable<VoskStaticDataSoulEquip, int32_t> {
    TARN_TYPE(VoskStaticDataSoulEquips, voskStaticDataTableBase, "VoskStaticDataSoulEquips")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataSoulEquips>& type);
    engine::Ref<DataTradeCategory> tradeCategory;
};

class VoskStaticDataItemTypeMap : public StaticDataObject {
    TARN_TYPE(VoskStaticDataItemTypeMap, StaticDataObject, "VoskStaticDataItemTypeMap")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataItemTypeMap>& type);
    std::vector<int32_t> petSkillBookIDMap;
};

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
