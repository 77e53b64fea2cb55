#pragma once

#include <string>
#include <string_view>

namespace engine::script {

// What keeps a script from being compiled, with its line ("main.lua:3: '=' expected near 'x'"); empty when it
// is sound. It runs nothing. Any thread.
std::string FindSyntaxError(std::string_view text, std::string_view fileName);

}  // namespace engine::script
