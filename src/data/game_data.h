#pragma once
// The running game's tables and tuning, which also answer while the game starts and ends.

#include "data/env_var.h"
#include "data/static_data_center.h"

namespace game {

const EnvVar& Env();                 // the tuning record, its defaults before the data has loaded
const VoskStaticDataCenter* Data();  // null before the data has loaded, and outside the real game

// A row of one of the centre's tables, null without the data, the table or the row:
//     Row(&VoskStaticDataCenter::npcTable, id)
template <class Table, class Key>
auto Row(Table StaticDataFields::*table, const Key& key) -> decltype((Data()->*table)->findItemWithId(key)) {
    const VoskStaticDataCenter* data = Data();
    if (!data || !(data->*table)) return nullptr;
    return (data->*table)->findItemWithId(key);
}

}  // namespace game
