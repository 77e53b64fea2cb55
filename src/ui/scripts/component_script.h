#pragma once
// The script behind a component: a file that returns a table of functions. "new", where it has one, makes the component a
// table of its own.

#include "ui/scripts/ui_lua_outlet.h"

// Fills `table`, gives it the component's parts and calls its "OnInit". False when there is no such table; `name` is what
// the log calls the script.
bool StartComponentScript(engine::script::Table& table, const std::string& path, std::string_view name,
                          engine::Component& component, const CachedComponents* cache);
