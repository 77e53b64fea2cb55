#pragma once
// Texts in the player's language.

#include "core/singleton.h"

class LanguageManager : public VoskSingleton<LanguageManager> {
    TARN_TYPE(LanguageManager, VoskSingleton, "LanguageManager")
};
