#pragma once
// Opens and closes windows; the scripts say which.

#include "core/i_game_flow.h"
#include "core/i_module_initable.h"
#include "core/singleton.h"

class UIManager : public VoskSingleton<UIManager>, public ReadyModule, public IGameFlow {
    TARN_TYPE(UIManager, VoskSingleton, "UIManager")
};
