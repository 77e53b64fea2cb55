#pragma once
// The text of an object as people write it, with the templates that it is a changed copy of. For the compiler of objects.

#include <nlohmann/json.hpp>
#include <optional>

#include "engine/asset/object_compiler.h"

namespace engine {

// None, with the reason, for what can't be read or is no object in braces.
std::optional<nlohmann::ordered_json> ParseObject(std::string_view source, std::string& error);

// Puts in place of each "like" what it names, changed by what stands beside it. All names that were looked for go into
// `result`, and so do the faults.
void CopyTemplates(nlohmann::ordered_json& tree, const FindSource& findSource, CompiledObjects& result);

}  // namespace engine
