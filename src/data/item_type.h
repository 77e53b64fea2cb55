#pragma once
// Everything that can be owned has an id of one common space; the id's range tells what it is, and so which
// table has its row.

#include <cstdint>

class VoskStaticData;
class VoskStaticDataCenter;
enum class ITEM_TYPE : int32_t;  // data/schema/items.h

ITEM_TYPE GetItemTypeWithId(int id);
// None for a kind without a table, too.
const VoskStaticData* FinItemByType(const VoskStaticDataCenter& dataCenter, ITEM_TYPE type, int id);
