#pragma once
// How a place in a level and a point of the level's picture belong together, for everything that shows a map. An area is
// what the picture shows of the world, by its smallest and its largest x and z. An area without a width or a height has its
// middle everywhere, so that a faulty row of the map table moves nothing out of the world.

#include <string>

#include "engine/base/maths.h"

// Part by part; 0 where `whole` is.
engine::Vec2 ShareOf(const engine::Vec2& part, const engine::Vec2& whole);
// From the middle of an area of that size: half a share at its edges.
engine::Vec2 ShareOfArea(const engine::Vec3& place, const engine::Vec3& middle, const engine::Vec2& size);
// The way back, by the share from the area's lower left corner. On height 0.
engine::Vec3 PlaceInArea(const engine::Vec2& share, const engine::Vec2& low, const engine::Vec2& high);

// An arrow's turn on the picture, for somebody who is turned like that in the world.
engine::Quat ArrowRotation(const engine::Quat& rotation);
std::string PointText(const engine::Vec2& point);  // "(12.0, -3.5)"
