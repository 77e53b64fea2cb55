#pragma once

#include <cstdint>
#include <span>

namespace engine {

// Detour takes a tile as it comes and later follows whatever numbers stand in it. False for one in which any
// of them leads astray.
bool IsSoundNavigationTile(std::span<const uint8_t> bytes, size_t areaCount);

}  // namespace engine
