#pragma once
// Searches below a scene object, and switches that change nothing when nothing would change. Exact names.

#include <string>
#include <string_view>

#include "engine/scene/scene_object.h"

struct GameUtil {
    // One "/" between the parts. "\" counts as "/"; `path2` is taken as it is, also when it begins with "/".
    static std::string SafeCombinePath(std::string_view path1, std::string_view path2);

    // Children first, then what is below each of them, at last the bones of models.
    static engine::SceneObject* FindChildRecursive(const engine::SceneObject* parent, std::string_view name);
    // `path` begins with the parent's own name, which is only measured, not compared.
    static engine::SceneObject* FindByObjectPath(engine::SceneObject* parent, std::string_view path);

    static void ClearUISelection();
    static void SetActiveOptimized(engine::SceneObject* object, bool active);
    static void EnableComponentOptimized(engine::Component* component, bool enabled);
    static bool NeedDebugLua();                        // only in a desktop editor
    static bool IsFocusInputField() { return false; }  // input fields never claim the keyboard
};
