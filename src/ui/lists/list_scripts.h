#pragma once
// What all lists whose cells a window's script fills have in common.

#include <string>
#include <string_view>

#include "engine/base/guard.h"
#include "engine/scene/scene_object.h"
#include "engine/script/handles.h"

// The size that the scripts' global function gives a row or a column: a number, or a text with one. 0 otherwise.
float AskScriptForSize(std::string_view module, std::string_view function,
                       const engine::script::Arguments& args);

// A script that fails is logged under the list's name and holds up no other cell.
void CallListScript(const engine::Component& list, std::string_view module, std::string_view function,
                    const engine::script::Arguments& args);

// A copy of a cell's template, also of one that is switched off so that it doesn't show itself.
template <class T>
T* CopyCell(const T& prefab, std::string_view name, engine::SceneObject* parent = nullptr);

std::string CellName(int count);  // of the cell or row made as that one

// --- The rest is for CopyCell

engine::SceneObject* CopyCellObject(const engine::SceneObject& prefab, std::string_view name,
                                    engine::SceneObject* parent);

template <class T>
T* CopyCell(const T& prefab, std::string_view name, engine::SceneObject* parent) {
    return CopyCellObject(*prefab.Owner(), name, parent)->template GetComponent<T>();
}
