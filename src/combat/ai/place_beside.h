#pragma once
// Where automatic play stops on its way to somebody or something: on the actor's own side of it, yet each actor a little more
// to the left or to the right, so that those who come the same way don't stand in one body.

#include "engine/base/maths.h"

class Actor;

engine::Vec3 PlaceBeside(const Actor& who, engine::Vec3 target, float distance);
