#pragma once

#include <cstdint>

namespace engine {

// What the client runs on, or is told to act as.
enum class Platform : uint8_t { Linux, Android, IPhone, Windows, WindowsEditor, MacEditor };

}  // namespace engine
