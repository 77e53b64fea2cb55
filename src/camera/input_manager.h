#pragma once
// Brings the player's steering to the character that the player controls.

#include "core/singleton.h"

class InputManager : public VoskSingleton<InputManager> {
    TARN_TYPE(InputManager, VoskSingleton, "InputManager")
};
