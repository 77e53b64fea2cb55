#pragma once
// Reports the first start on a device, and signs what the scripts report. Bare so far.

#include "core/singleton.h"

class ActionRecordManager : public VoskSingleton<ActionRecordManager> {
    TARN_TYPE(ActionRecordManager, VoskSingleton, "ActionRecordManager")
};
