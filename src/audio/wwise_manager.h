#pragma once
// All sound: banks, events, volumes.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace TarnGame {

class WwiseManager : public VoskSingleton<WwiseManager>, public ReadyModule {
    TARN_TYPE(WwiseManager, VoskSingleton, "TarnGame.WwiseManager")
};

}  // namespace TarnGame
