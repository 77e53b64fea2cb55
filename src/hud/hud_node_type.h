#pragma once
// The kinds of what hangs over a head. An entity's proxy has one place for each.

#include "engine/reflect/enum.h"

TARN_ENUM(HudNodeType, int32_t, Head, ToolTip, DoodadHud, NpcHud, ItemHud, DopItemHud, Total)
