/*
 * Declares four id tables of ownable things, each with a reference to the shared trade categories,
 * and a separate object that lists pet skill book ids. The tables differ in their row type and are
 * otherwise built alike.
 */
#pragma once
// The tables of what a player can own that take part in the trade categories.

#include "data/schema/items.h"

// A forward declaration is enough for the references below; item.cpp includes the full type.
class DataTradeCategory;

class VoskStaticDataItems : public voskStaticIDDataTable<voskStaticDataItem, int32_t> {
    TARN_TYPE(VoskStaticDataItems, voskStaticDataTableBase, "VoskStaticDataItems")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataItems>& type);
    // Described with fieldRuntime, unlike petSkillBookIDMap below, which is described without a
    // flag.
    engine::Ref<DataTradeCategory> tradeCategory;
};

class VoskStaticDataEquips : public voskStaticIDDataTable<VoskStaticDataEquip, int32_t> {
    TARN_TYPE(VoskStaticDataEquips, voskStaticDataTableBase, "VoskStaticDataEquips")
  public:
    // Hides the Describe of the base, so the definition has to call that one itself or the table's
    // own fields would be lost.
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

// Holds no rows and has no lookup by id, which is why it derives from StaticDataObject directly.
class VoskStaticDataItemTypeMap : public StaticDataObject {
    TARN_TYPE(VoskStaticDataItemTypeMap, StaticDataObject, "VoskStaticDataItemTypeMap")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataItemTypeMap>& type);
    std::vector<int32_t> petSkillBookIDMap;
};
