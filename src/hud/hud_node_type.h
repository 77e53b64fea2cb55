#pragma once
// The kinds of what hangs over a head. An entity's proxy has one place for each.

#include <cstdint>

enum class HudNodeType : int32_t {
    Head = 0,
    ToolTip = 1,
    DoodadHud = 2,
    NpcHud = 3,
    ItemHud = 4,
    DopItemHud = 5,
    Count = 6,
};
