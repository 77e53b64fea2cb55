#pragma once
// What the scripts' tweens share: whom they call at their end, and as what a target is taken.

#include <functional>
#include <string_view>

#include "engine/scene/transform.h"
#include "engine/script/handles.h"

namespace tween_ends {

using engine::script::Function;
using engine::script::Table;
using End = std::function<void()>;

End CallMethod(const Table& table, const Function& func);  // func(table), when both are given
End CallMethodWith(const Table& table, const Function& func, engine::Transform& transform);
End CallBare(const Table& table, const Function& func);  // func(), when both are given
End CallAlone(const Function& func);
End CallFunction(const Table& table, const Function& func);  // func(table), also without a table

// The target if it is a "Transform", an "Image" or a "Text", as `kind` says; else none.
engine::Object* TakenAs(engine::Object* target, std::string_view kind);

}  // namespace tween_ends
