#pragma once
// What scripts may call, written down from the bindings themselves.

#include <string>
#include <vector>

#include "engine/script/state.h"

namespace engine::script {

struct ScriptReference {
    std::string guide;  // Markdown: each class with its members, arguments and results
    std::string stubs;  // Lua with annotations, from which editors complete and check
};

ScriptReference MakeReference(const std::vector<BindFunction>& bindings);

}  // namespace engine::script
