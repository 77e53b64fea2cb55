#pragma once

#include <string_view>

namespace engine::script {

// The scripts' own ground, run first in every state. What it takes and gives stands at its begin and end.
extern const std::string_view preludeText;

}  // namespace engine::script
