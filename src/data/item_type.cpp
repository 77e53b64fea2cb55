/*
 * Turns an id into a kind through a list of number ranges, and the kind into the table that holds
 * such rows. Look-ups that have only an id go through GetItemTypeWithId first, while FinItemByType
 * takes the kind from its caller. An id outside the ranges becomes INVALID, which has no table, so
 * the look-ups end in null or an empty name.
 */
#include "data/item_type.h"

#include <algorithm>

#include "data/schema/attributes.h"
#include "data/schema/items.h"
#include "data/static_data_center.h"
#include "data/tables/item.h"

namespace {

struct Band {
    int32_t first, last;
    ITEM_TYPE type;
};

// Both ends belong to a band and no two bands overlap, so their order doesn't affect the answer.
// Ids between bands, such as 100, 9000000 or 10500000, have no kind.
constexpr Band bands[] = {
    {0, 99, ITEM_TYPE::MONEY},
    {101, 1099999, ITEM_TYPE::EQUIP},
    {1100000, 1499999, ITEM_TYPE::ITEM},
    {1500000, 1599999, ITEM_TYPE::EQUIP},
    {1600000, 1699999, ITEM_TYPE::ITEM},
    {1700000, 1799999, ITEM_TYPE::GEM},
    {1800000, 1899999, ITEM_TYPE::ITEM},
    {1900000, 8999999, ITEM_TYPE::EQUIP},
    {9000001, 9999999, ITEM_TYPE::ITEM},
    {11000000, 14999999, ITEM_TYPE::ITEM},
    {15000000, 15999999, ITEM_TYPE::PET_EQUIP},
    {16000000, 16999999, ITEM_TYPE::ITEM},
    {17000000, 17999999, ITEM_TYPE::GEM},
    {18000000, 19999999, ITEM_TYPE::ITEM},
    {20000000, 30000000, ITEM_TYPE::DEVILSOUL_EQUIP},
    {30000001, 30999999, ITEM_TYPE::MOUNT_EQUIP},
    {31000001, 31999999, ITEM_TYPE::PET_EQUIP},
    {32000001, 32000305, ITEM_TYPE::ENCHANT_EQUIP},
    {33000001, 33999999, ITEM_TYPE::ELEMENT_EQUIP},
    {34000001, 34999999, ITEM_TYPE::SOUL_EQUIP},
};

// Each table field gets its own instance with the same signature, so tables with different row
// types fit one function pointer. The row comes back as its base class.
template <auto Table>
const VoskStaticData* FindIn(const VoskStaticDataCenter& center, int id) {
    const auto& table = center.*Table;
    return table ? table->findItemWithId(id) : nullptr;
}

struct ItemTable {
    ITEM_TYPE type;
    std::string_view name;
    const VoskStaticData* (*find)(const VoskStaticDataCenter&, int);
};

using Center = VoskStaticDataCenter;
// The text repeats the field's name, so the two have to change together.
constexpr ItemTable itemTables[] = {
    {ITEM_TYPE::EQUIP, "equipTable", FindIn<&Center::equipTable>},
    {ITEM_TYPE::ITEM, "itemTable", FindIn<&Center::itemTable>},
    {ITEM_TYPE::SOUL_EQUIP, "soulEquipTable", FindIn<&Center::soulEquipTable>},
    {ITEM_TYPE::PET_EQUIP, "petEquipTable", FindIn<&Center::petEquipTable>},
    {ITEM_TYPE::GEM, "gemTable", FindIn<&Center::gemTable>},
    {ITEM_TYPE::MONEY, "moneyTable", FindIn<&Center::moneyTable>},
    {ITEM_TYPE::DEVILSOUL_EQUIP, "devilisoulEquipTable", FindIn<&Center::devilisoulEquipTable>},
    {ITEM_TYPE::MOUNT_EQUIP, "mountEquipTable", FindIn<&Center::mountEquipTable>},
    {ITEM_TYPE::ENCHANT_EQUIP, "enchantEquipTable", FindIn<&Center::enchantEquipTable>},
    {ITEM_TYPE::ELEMENT_EQUIP, "elementEquipTable", FindIn<&Center::elementEquipTable>},
};

const ItemTable* FindItemTable(ITEM_TYPE type) {
    const auto* found = std::ranges::find(itemTables, type, &ItemTable::type);
    return found == std::end(itemTables) ? nullptr : found;
}

}  // namespace

// 1550000 passes the first three bands and stops at 1500000 to 1599999, so it is EQUIP. Negative
// ids match no band.
ITEM_TYPE GetItemTypeWithId(int id) {
    for (const Band& band : bands) {
        if (id >= band.first && id <= band.last) return band.type;
    }
    return ITEM_TYPE::INVALID;
}

std::string_view ItemTableOf(int id) {
    const ItemTable* table = FindItemTable(GetItemTypeWithId(id));
    return table ? table->name : std::string_view();
}

// The id isn't compared with the type: a type that doesn't fit the id searches that type's table
// all the same.
const VoskStaticData* FinItemByType(const VoskStaticDataCenter& dataCenter, ITEM_TYPE type, int id) {
    const ItemTable* table = FindItemTable(type);
    return table ? table->find(dataCenter, id) : nullptr;
}

const engine::PoolList<IndexedIndexedAppearanceItem>* FindEquipLooks(const VoskStaticDataCenter* dataCenter,
                                                                     int id) {
    if (!dataCenter || !dataCenter->equipTable) return nullptr;
    const auto* equip = dataCenter->equipTable->findItemWithId(id);
    // Points into the row itself, so it is valid only as long as the row is.
    return equip ? &equip->avatarShapeAndJob : nullptr;
}

// Being in a band isn't enough: the table must also have the row.
bool VoskStaticDataIngredientEle::CheckItemId(int id, const VoskStaticDataCenter& dataCenter) {
    return FinItemByType(dataCenter, GetItemTypeWithId(id), id) != nullptr;
}
