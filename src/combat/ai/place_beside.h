#pragma once
// Where automatic play stops on its way to somebody or something: on the actor's own side of it, yet each actor a little more
// to the left or to the right, and not where another player stands, so that nobody stands in another's body.

#include "engine/base/maths.h"

class Actor;

engine::Vec3 PlaceBeside(const Actor& who, engine::Vec3 target, float distance);
