/*
 * Describes the fields of the item tables to the type system. The four tables with a trade
 * category have no common base that holds it, so a template adds the same field to each.
 */
#include "data/tables/item.h"

#include "data/tables/trade_category.h"

namespace {

// Table must have a tradeCategory member and inherit the name VoskStaticDataTable, whose Describe
// runs first so that the fields of the base are kept.
template <class Table>
void DescribeWithCategories(engine::TypeBuilder<Table>& type) {
    Table::VoskStaticDataTable::Describe(type);
    type.template Fields<&Table::tradeCategory>(engine::fieldRuntime);
}

}  // namespace

void VoskStaticDataItems::Describe(engine::TypeBuilder<VoskStaticDataItems>& type) {
    DescribeWithCategories(type);
}

void VoskStaticDataEquips::Describe(engine::TypeBuilder<VoskStaticDataEquips>& type) {
    DescribeWithCategories(type);
}

void VoskStaticDataGem::Describe(engine::TypeBuilder<VoskStaticDataGem>& type) {
    DescribeWithCategories(type);
}

void VoskStaticDataSoulEquips::Describe(engine::TypeBuilder<VoskStaticDataSoulEquips>& type) {
    DescribeWithCategories(type);
}

// This type is a plain StaticDataObject and not a table, so there are no table fields to describe
// first.
void VoskStaticDataItemTypeMap::Describe(engine::TypeBuilder<VoskStaticDataItemTypeMap>& type) {
    type.Fields<&VoskStaticDataItemTypeMap::petSkillBookIDMap>();
}
