#pragma once
// Fields of described types as members, without a line of code for each. For the script layer's own files.

#include "engine/script/class_binding.h"

namespace engine::script {

void BindField(Member& member, const FieldInfo& field);

// Any described value. A record or list stays part of the box at index `owner`.
void PushDescribed(lua_State* L, int owner, const ValueType& type, void* value, bool readOnly);
void SetDescribed(lua_State* L, const ValueType& type, void* value, int index);

}  // namespace engine::script
