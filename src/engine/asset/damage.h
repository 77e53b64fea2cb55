#pragma once
// Told of each bundle that can't be opened, or in which an asset is damaged, by its path. Whoever has brought
// it onto the device can do so again.

#include <string>

#include "engine/base/callback.h"

namespace engine {

extern Event<const std::string&> onBundleDamage;

}  // namespace engine
