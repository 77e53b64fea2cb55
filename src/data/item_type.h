#pragma once
// Everything that can be owned has an id of one common space; the id's range tells what it is, and so which
// table has its row.

#include <cstdint>
#include <string_view>

namespace engine {
template <class T>
class PoolList;
}
class VoskStaticData;
class VoskStaticDataCenter;
enum class ITEM_TYPE : int32_t;  // data/schema/enums/item_rules.h

ITEM_TYPE GetItemTypeWithId(int id);
std::string_view ItemTableOf(int id);  // the centre's field that has its row; empty if no table has such ids
// None for a kind without a table, too.
const VoskStaticData* FinItemByType(const VoskStaticDataCenter& dataCenter, ITEM_TYPE type, int id);

// How equipment looks by shape and job; null for an id that is no equipment's, and without the data.
struct IndexedIndexedAppearanceItem;  // data/schema/item_rules.h
const engine::PoolList<IndexedIndexedAppearanceItem>* FindEquipLooks(const VoskStaticDataCenter* dataCenter,
                                                                     int id);
