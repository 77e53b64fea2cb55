// The server counts places in cells from the lower corner of the level's map, and directions in 1/8192 of a turn
// against the x axis, counter-clockwise seen from above.

#include "core/game_const.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "world/game.h"
#include "world/level_manager.h"
#include "world/streaming/map_loader.h"

namespace {

using engine::Vec3;

// Ties go to the even neighbour, so 2.5 gives 2 and 3.5 gives 4. The clamp comes before the cast
// because converting a float outside the range of int is undefined; the end of int itself is no
// float and would round up past the range. Not-a-number becomes 0.
int Round(float value) {
    constexpr float most = 2147483520;  // the largest whole float below the end of int
    const float rounded = engine::RoundHalfEven(value);
    return std::isnan(rounded) ? 0 : static_cast<int>(std::clamp(rounded, -most, most));
}

// Casts straight down from `height`, not from the point's own y, and stops at the first surface of
// the one layer. Empty when nothing of that layer lies within the ray.
std::optional<Vec3> HitBelow(Vec3 point, float height, GameConst::Layers::Name layer) {
    const auto hit = engine::Physics::Raycast({{point.x, height, point.z}, -engine::up3},
                                              2 * GameConst::veryHigh, GameConst::Layers::LayerMask(layer));
    return hit ? std::optional(hit->point) : std::nullopt;
}

// The middle of a server cell, at the height of the map's lower corner.
Vec3 CellCenter(const MapLoader& map, int x, int y) {
    // The half moves from the cell's corner to its middle: with a unit of 0.5 m, cell 3 lies 1.75
    // m from the corner.
    const float unit = game::Env().meterPerServerUnit;
    return map.cornerMin +
           Vec3((static_cast<float>(x) + 0.5f) * unit, 0, (static_cast<float>(y) + 0.5f) * unit);
}

}  // namespace

// The flag is cleared first, so it is defined on each way out. It stays false without a map and
// also when no ray was asked for.
Vec3 LevelManager::InterpreterFrom(int x, int y, bool raycastToNavMesh, bool* hitCorrectly) const {
    if (hitCorrectly) *hitCorrectly = false;
    if (!mapLoader) return engine::zero3;
    const Vec3 center = CellCenter(*mapLoader, x, y);
    return raycastToNavMesh ? RaycastToNavmesh(center, true, hitCorrectly) : center;
}

// Keeps x and z of the cell's middle even if the height had to come from a neighbouring cell.
Vec3 LevelManager::InterpreterFromNoCorrectXZ(int x, int y) const {
    return mapLoader ? RaycastToNavmesh(CellCenter(*mapLoader, x, y), false) : engine::zero3;
}

// Height is dropped and nothing is clamped: a place below the lower corner gives negative cells.
ServerUnit LevelManager::InterpreterTo(Vec3 v) const {
    if (!mapLoader) return {};
    const float unit = game::Env().meterPerServerUnit;
    return {Round((v.x - mapLoader->cornerMin.x) / unit), Round((v.z - mapLoader->cornerMin.z) / unit)};
}

int LevelManager::ToLength(float metres) const {
    return Round(metres / game::Env().meterPerServerUnit);
}

float LevelManager::FromLength(int serverLength) const {
    return static_cast<float>(serverLength) * game::Env().meterPerServerUnit;
}

// The engine's yaw and the server's angle run in opposite senses from axes a quarter turn apart,
// hence the subtraction. Yaw 0 gives 2048, yaw 90 gives 0, and yaw 180 gives -90 degrees, which
// wraps to 270 and so to 6144.
int LevelManager::RotationToDivision(const engine::Transform* t) const {
    if (!t) return 0;
    const float angle = engine::pi / 2 - glm::radians(t->Euler().y);
    return game::Env().Radian2Div(engine::Repeat(angle, 2 * engine::pi));
}

// The same subtraction undoes itself, so this is the way back: 2048 gives 0 degrees, 0 gives 90,
// and 4096 wraps from -90 to 270.
float LevelManager::DivisionToRotation(int division) const {
    return glm::degrees(engine::Repeat(engine::pi / 2 - game::Env().Div2Radian(division), 2 * engine::pi));
}

void LevelManager::DivisionToTransform(int division, engine::Transform* t) const {
    if (t) t->SetEuler({0, DivisionToRotation(division), 0});
}

// --- The ground

// Straight below, else in the neighbouring cells, since the walkable meshes end a little before the edges.
Vec3 LevelManager::RaycastToNavmesh(Vec3 v, bool correctXZ, bool* hitCorrectly) const {
    using Layers = GameConst::Layers;
    // With `keepsPlace` only the height is taken from the hit and the caller's x and z stay.
    // `isCorrect` tells whether walkable mesh was found or merely a substitute height.
    const auto answer = [&](const Vec3& hit, bool keepsPlace, bool isCorrect) {
        if (hitCorrectly) *hitCorrectly = isCorrect;
        return keepsPlace ? Vec3(v.x, hit.y, v.z) : hit;
    };
    if (const auto hit = HitBelow(v, GameConst::veryHigh, Layers::EditNav)) return answer(*hit, true, true);
    const float cell = game::Env().meterPerServerGrid;
    // Four diagonal probes at half a cell come before four at a whole cell, so the nearer ring
    // wins. For a cell of 1 m they lie about 0.71 m and 1.41 m away.
    for (const float offset : {cell / 2, cell}) {
        for (const float x : {-offset, offset}) {
            for (const float z : {-offset, offset}) {
                const auto hit = HitBelow(v + Vec3(x, 0, z), GameConst::veryHigh, Layers::EditNav);
                if (hit) return answer(*hit, !correctXZ, true);
            }
        }
    }
    if (const auto hit = HitBelow(v, GameConst::veryHigh, Layers::Ground))
        return answer(*hit, !correctXZ, false);
    // Nothing was hit at all: half the map's height stands in, or the point's own height without a
    // map.
    const float middle = mapLoader ? (mapLoader->cornerMin.y + mapLoader->cornerMax.y) / 2 : v.y;
    return answer({v.x, middle, v.z}, true, false);
}

// The ray starts above `pos` and ends as far below it, so mesh over the point counts as well as
// mesh under it.
bool LevelManager::IsPositionWalkable(Vec3 pos) const {
    return HitBelow(pos, pos.y + GameConst::veryHigh, GameConst::Layers::EditNav).has_value();
}

// Since x and z are not corrected, a height borrowed from a neighbour does not make this cell
// walkable; its own middle must have mesh.
bool LevelManager::IsServerPositionWalkable(int x, int y) const {
    return IsPositionWalkable(InterpreterFromNoCorrectXZ(x, y));
}

// The search reaches as far as the map is high, so a point at its top can still find ground at its
// bottom.
Vec3 LevelManager::FindNearestWalkablePointInCurrentScene(Vec3 input) const {
    const float radius = mapLoader ? std::abs(mapLoader->cornerMax.y - mapLoader->cornerMin.y) : 32.0f;
    return engine::Navigation::NearestPoint(input, radius).value_or(engine::zero3);
}

Vec3 LevelManager::RaycastToNearest(Vec3 start, int x, int y) const {
    if (!mapLoader) return start;
    return engine::Navigation::Raycast(start, CellCenter(*mapLoader, x, y), 0x7fffffff).position;
}

// Tries five points ahead of the caster, farthest first: for 10 m these are 9, 7.2, 5.4, 3.6 and
// 1.8 m. The first walkable one wins. If none is, the nearest comes back all the same, so the
// answer alone does not prove walkable ground. Without a caster it is zero.
Vec3 LevelManager::CalculateSpltPos(const engine::Transform* casterTrans, float maxDistance) const {
    Vec3 point = engine::zero3;
    for (int k = 5; casterTrans && k > 0; --k) {
        point =
            casterTrans->PointToWorld(engine::forward3 * (0.9f * maxDistance * static_cast<float>(k) / 5));
        if (IsPositionWalkable(point)) break;
    }
    return point;
}

// --- Bounds

bool LevelManager::OutofBound(Vec3 v) const {
    // Only x and z are compared, and the edges still count as inside.
    if (!mapLoader) return false;
    const Vec3 &low = mapLoader->cornerMin, &high = mapLoader->cornerMax;
    return v.x < low.x || v.x > high.x || v.z < low.z || v.z > high.z;
}

bool LevelManager::InsidePlaneBound(Vec3 pos) const {
    return !mapLoader || mapLoader->InsidePlaneBound(pos);
}

Vec3 LevelManager::PositionWithinBound(Vec3 pos, Vec3 delta) const {
    return mapLoader ? mapLoader->PositionWithinBound(pos, delta) : pos + delta;
}

// An unknown name falls back to the last agent type, or to 0 when there are none.
int LevelManager::GetAgentTypeIDByName(std::string_view name) const {
    const int found = engine::Navigation::FindAgentType(name);
    return found >= 0 ? found : std::max(engine::Navigation::AgentTypeCount() - 1, 0);
}

// `col` holds red, green and blue from bit 16 down; the bits above are ignored and alpha is always
// 1. So 0xff8000 gives 1, about 0.5, and 0. With `ms` at 0 the line has no end.
void LevelManager::PushDebugLine(int x1, int y1, int x2, int y2, uint32_t col, uint32_t ms) {
    if (!GameConst::NeedDebugPoints()) return;
    const auto channel = [&](int shift) { return static_cast<float>(col >> shift & 0xff) / 255; };
    debugPoints.push_back({InterpreterFromNoCorrectXZ(x1, y1),
                           InterpreterFromNoCorrectXZ(x2, y2),
                           {channel(16), channel(8), channel(0), 1},
                           ms == 0,
                           static_cast<float>(ms) / 1000});
}
