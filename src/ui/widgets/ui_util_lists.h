#pragma once
// Lists on their way from the scripts to windows.

#include "engine/script/handles.h"

namespace engine {
class SceneObject;
}

struct UIUtilDropDown {
    // What func(parameter, 1) lists becomes the options of the object's drop-down. The function is let go of.
    static void AddOptionsFunc(engine::SceneObject* object, engine::script::Function func,
                               const engine::script::Value& parameter);
};
