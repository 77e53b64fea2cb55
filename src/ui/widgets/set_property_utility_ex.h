#pragma once
// Sets a value and tells whether that changed it, for whoever has to redraw then.

#include "engine/base/maths.h"

struct SetPropertyUtilityEx {
    static bool SetColor(engine::Color& currentValue, const engine::Color& newValue) {
        return SetClass(currentValue, newValue);
    }
    // Anything that can be compared.
    template <class T>
    static bool SetClass(T& currentValue, const T& newValue) {
        if (currentValue == newValue) return false;
        currentValue = newValue;
        return true;
    }
};
