#pragma once
// Names, bars and numbers over the heads of characters.

#include "core/i_module_initable.h"
#include "core/singleton.h"

class HudNodeManager : public VoskSingleton<HudNodeManager>, public ReadyModule {
    TARN_TYPE(HudNodeManager, VoskSingleton, "HudNodeManager")
};
