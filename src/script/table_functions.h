#pragma once
// The functions that a script's table has for certain occasions, such as "OnOpen". Whoever calls them decides which it
// must have.

#include "core/log.h"
#include "engine/script/handles.h"

// None when the table has nothing of that name. Something else than a function is an error in the log.
inline engine::script::Function FindTableFunction(const engine::script::Table& table, std::string_view name) {
    if (!table) return {};
    const auto found = table.Get<engine::script::Value>(name);
    const auto function = found.As<engine::script::Function>();
    if (!function && !found.IsNil()) LogMgr::LogErrorFormat("{0} of a script's table is no function", name);
    return function;
}

// Calls table:name(...) where there is such a function.
template <class... Args>
void CallTableFunction(const engine::script::Table& table, std::string_view name, const Args&... args) {
    if (const auto function = FindTableFunction(table, name)) function.Call(table, args...);
}
