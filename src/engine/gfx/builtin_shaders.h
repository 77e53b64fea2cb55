#pragma once

#include <string_view>

namespace engine {

const char* BuiltinShaderSource(std::string_view name);  // null when there is none of that name

}  // namespace engine
