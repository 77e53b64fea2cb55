#pragma once
// Tips and the clipboard, for the scripts' windows.

#include "core/singleton.h"

class UIUtilManager : public VoskSingleton<UIUtilManager> {
    TARN_TYPE(UIUtilManager, VoskSingleton, "UIUtilManager")
};
