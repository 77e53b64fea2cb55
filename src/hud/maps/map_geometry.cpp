/*
 * Plain arithmetic without state, shared by the maps, that turns places into shares of an area and
 * back and prints points.
 */
#include "hud/maps/map_geometry.h"

#include "engine/base/format.h"

using engine::Vec2;
using engine::Vec3;

Vec2 ShareOf(const Vec2& part, const Vec2& whole) {
    return {whole.x != 0 ? part.x / whole.x : 0, whole.y != 0 ? part.y / whole.y : 0};
}

Vec2 ShareOfArea(const Vec3& place, const Vec3& middle, const Vec2& size) {
    return ShareOf({place.x - middle.x, place.z - middle.z}, size);
}

Vec3 PlaceInArea(const Vec2& share, const Vec2& low, const Vec2& high) {
    // The share (0.5, 0.25) between (0, 0) and (200, 400) gives x 100 and z 100.
    const Vec2 place = low + share * (high - low);
    return {place.x, 0, place.y};
}

engine::Quat ArrowRotation(const engine::Quat& rotation) {
    // Turns about the world's height axis become turns in the picture's plane, with the sign
    // reversed.
    return {rotation.w, -rotation.x, rotation.z, -rotation.y};
}

std::string PointText(const Vec2& point) {
    return engine::Format("({0:F1}, {1:F1})", point.x, point.y);
}
