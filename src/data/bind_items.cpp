#include "data/tables/item.h"
#include "data/tables/trade_category.h"
#include "engine/script/binder.h"

namespace {

using engine::script::Binder;

template <class Base, class... Rows>
void BindAs(Binder& binder) {
    (binder.Class<Rows>().template Base<Base>(), ...);
}

// C++ finds an item of any table as a row of no special kind. Scripts get it as what it is.
void BindItemRows(Binder& binder) {
    using Row = voskStaticIDData<int32_t>;
    BindAs<VoskStaticData, Row>(binder);
    BindAs<Row, voskStaticDataItem, VoskStaticDataMoneyEle>(binder);
    BindAs<voskStaticDataItem, VoskStaticDataEquip, VoskStaticDataSoulEquip, VoskStaticDataPetEquip,
           voskStaticDataGemItem, VoskStaticDataDevilisoulEquip, VoskStaticDataMountEquipEle,
           VoskStaticDataEnchantEquipEle, VoskStaticDataElementEquipEle>(binder);
}

}  // namespace

void BindItemTables(Binder& binder) {
    BindItemRows(binder);
    binder.Class<DataTradeCategory>()
        .Methods<&DataTradeCategory::Build, &DataTradeCategory::Init, &DataTradeCategory::AddItem,
                 &DataTradeCategory::AddComposeItem, &DataTradeCategory::GetCategoryItems>();
}
