#pragma once
// Kinds and rows of everything that a player can own.

#include "core/i_game_flow.h"
#include "core/singleton.h"

class ItemManager : public VoskSingleton<ItemManager>, public IGameFlow {
    TARN_TYPE(ItemManager, VoskSingleton, "ItemManager")
};
