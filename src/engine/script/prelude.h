#pragma once

#include <string_view>

namespace engine::script {

// The text of prelude.lua. What it takes and gives stands at its begin and end.
extern const std::string_view preludeText;
inline constexpr const char* preludeName = "=prelude.lua";  // in messages

}  // namespace engine::script
