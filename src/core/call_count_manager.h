#pragma once
// Counts and measures calls for developers.

#include "core/singleton.h"

class CallCountManager : public VoskSingleton<CallCountManager> {
    TARN_TYPE(CallCountManager, VoskSingleton, "CallCountManager")
};
