#pragma once
// Makes effects and places them on characters and in the world.

#include "core/singleton.h"

class EffectManager : public VoskSingleton<EffectManager> {
    TARN_TYPE(EffectManager, VoskSingleton, "EffectManager")
};
