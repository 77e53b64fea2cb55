#pragma once
// The step that dying, server moves and dashes share.

#include "engine/base/maths.h"

class EntityProxy;

namespace entity {

// One step along the ground towards `dest`; true once it stands there.
bool WalkTowards(EntityProxy& proxy, engine::Vec3 dest, float step);

}  // namespace entity
