/*
 * Collects triangles and volumes in world space and turns them into one Detour tile for each agent
 * type. The adding methods fill the shared lists, so they have to run before the bake, which
 * leaves the lists as they are and may be repeated. For an agent, the way leads from a grid over
 * solid columns to the ground on top of them, then to regions, polygons and packed bytes. Area
 * numbers are shifted by one on that way, because 0 means not walkable, and shifted back when
 * packing. A step that fails either fills the error text or leaves a message in the context, from
 * which the text is filled at the end.
 */
#include "engine/navigation/navigation_baker.h"

#include <DetourAlloc.h>
#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <Recast.h>
#include <cmath>
#include <cstdarg>
#include <glm/gtc/type_ptr.hpp>

#include "engine/base/format.h"
#include "engine/gfx/renderer.h"
#include "engine/navigation/navigation_surface.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

constexpr uint8_t notWalkable = RC_NULL_AREA;

// Keeps what the library complains about last.
class BakeContext final : public rcContext {
  public:
    // Logging has to be on, or doLog would get no messages. The timers would just cost time.
    BakeContext() : rcContext(true) { enableTimer(false); }
    std::string lastError;

  protected:
    void doLog(const rcLogCategory category, const char* message, const int length) override {
        // A later error replaces an earlier one. The length comes from the library, so the text
        // needs no search for its end.
        if (category == RC_LOG_ERROR) lastError.assign(message, static_cast<size_t>(length));
    }
};

// The library frees its objects with functions of its own. As a template argument the function
// takes no room in the pointer.
template <class T, void (*end)(T*)>
struct Ended {
    void operator()(T* thing) const { end(thing); }
};
template <class T, void (*end)(T*)>
using Owned = std::unique_ptr<T, Ended<T, end>>;

bool Contains(const rcCompactHeightfield& field, int x, int z) {
    return x >= 0 && z >= 0 && x < field.width && z < field.height;
}

// Calls visit(x, z, span) for all ground that one can walk on.
template <class F>
void ForEachSpan(const rcCompactHeightfield& field, const F& visit) {
    for (int z = 0; z < field.height; ++z) {
        for (int x = 0; x < field.width; ++x) {
            // A cell is a column: its spans lie one after the other in the field's arrays, from
            // index on, count of them.
            const rcCompactCell& cell = field.cells[x + z * field.width];
            const uint32_t end = cell.index + cell.count;
            for (uint32_t i = cell.index; i < end; ++i) {
                if (field.areas[i] != notWalkable) visit(x, z, i);
            }
        }
    }
}

// The span alone isn't enough to walk on from: neighbours are found relative to the column it
// stands in.
struct Spot {
    int x, z;
    uint32_t span;
};

// Gives the number to all ground that hangs together with the spot. How much that is.
size_t FillPiece(const rcCompactHeightfield& field, const Spot& from, uint32_t piece,
                 std::vector<uint32_t>& pieceOf) {
    size_t size = 0;
    // An own stack instead of recursion, since a piece may have millions of spans.
    std::vector<Spot> open{from};
    // Numbered when put on the stack, not when taken off, here and below. So a span gets there
    // once and is counted once.
    pieceOf[from.span] = piece;
    while (!open.empty()) {
        const Spot at = open.back();
        open.pop_back();
        ++size;
        for (int side = 0; side < 4; ++side) {
            const int step = rcGetCon(field.spans[at.span], side);
            if (step == RC_NOT_CONNECTED) continue;
            const int x = at.x + rcGetDirOffsetX(side), z = at.z + rcGetDirOffsetY(side);
            // The connection tells the place within the neighbour's column: with a column that
            // starts at 120 and a step of 2 it is span 122. Connections lead to columns inside the
            // field, so the index needs no check.
            const uint32_t next = field.cells[x + z * field.width].index + static_cast<uint32_t>(step);
            // Connections were made before volumes and erosion took ground away, so they can still
            // lead to spans that aren't walkable.
            if (field.areas[next] == notWalkable || pieceOf[next] != 0) continue;
            pieceOf[next] = piece;
            open.push_back({x, z, next});
        }
    }
    return size;
}

// Numbers the pieces of ground that hang together, from 1 on, and gives how large each is.
std::vector<size_t> FindPieces(const rcCompactHeightfield& field, std::vector<uint32_t>& pieceOf) {
    pieceOf.assign(static_cast<size_t>(field.spanCount), 0);
    // Entry 0 stands for spans without a piece. That makes a piece's number its index here, and a
    // result of size 1 means that there is no ground.
    std::vector<size_t> sizes{0};
    ForEachSpan(field, [&](int x, int z, uint32_t span) {
        if (pieceOf[span] != 0) return;
        // The number is taken before the new entry is there: the first piece gets 1, the second 2.
        sizes.push_back(FillPiece(field, {x, z, span}, static_cast<uint32_t>(sizes.size()), pieceOf));
    });
    return sizes;
}

// The piece of ground nearest to the place, 0 when there is none within two metres.
uint32_t PieceAt(const rcCompactHeightfield& field, const std::vector<uint32_t>& pieceOf, const Vec3& place) {
    constexpr float reach = 2;
    // Rounded up, so that the square covers the whole reach: cells of 0.3 metres give 6.67, thus 7
    // columns to each side.
    const int cells = static_cast<int>(std::ceil(reach / field.cs));
    const int middleX = static_cast<int>(std::floor((place.x - field.bmin[0]) / field.cs));
    const int middleZ = static_cast<int>(std::floor((place.z - field.bmin[2]) / field.cs));
    float best = reach * reach;
    uint32_t found = 0;
    for (int z = middleZ - cells; z <= middleZ + cells; ++z) {
        for (int x = middleX - cells; x <= middleX + cells; ++x) {
            if (!Contains(field, x, z)) continue;
            const rcCompactCell& cell = field.cells[x + z * field.width];
            const uint32_t end = cell.index + cell.count;
            for (uint32_t i = cell.index; i < end; ++i) {
                // Across, it counts whole columns, so ground in the start's own column is 0 away.
                // Upwards it measures from the floor of the span, which tells storeys apart.
                const Vec3 way(static_cast<float>(x - middleX) * field.cs,
                               field.bmin[1] + static_cast<float>(field.spans[i].y) * field.ch - place.y,
                               static_cast<float>(z - middleZ) * field.cs);
                // The limit starts at the squared reach and shrinks with what is found. Exactly
                // two metres still count.
                if (pieceOf[i] == 0 || glm::dot(way, way) > best) continue;
                best = glm::dot(way, way);
                found = pieceOf[i];
            }
        }
    }
    return found;
}

// Roofs and the insides of houses would only cost paths their time.
bool KeepReachable(rcCompactHeightfield& field, const std::vector<Vec3>& starts, std::string& error) {
    // Works on ground that has been eroded already: a passage too narrow for the agent is gone by
    // then, and what lies behind it is a piece of its own.
    std::vector<uint32_t> pieceOf;
    const std::vector<size_t> sizes = FindPieces(field, pieceOf);
    if (sizes.size() == 1) {
        error = "there is no ground to walk on";
        return false;
    }
    // Entry 0 stays false. Spans without a piece aren't walkable anyway, so the last loop changes
    // nothing about them.
    std::vector<bool> stays(sizes.size());
    for (const Vec3& start : starts) {
        const uint32_t piece = PieceAt(field, pieceOf, start);
        // One start without ground fails the whole layer, even when the others have some.
        if (piece == 0) {
            error = Format("there is no ground at the start ({0}, {1}, {2})", start.x, start.y, start.z);
            return false;
        }
        stays[piece] = true;
    }
    if (starts.empty()) {
        // Entry 0 has size 0 and a piece has at least one span, so the largest is a real piece.
        // Among equals the first wins.
        stays[static_cast<size_t>(std::max_element(sizes.begin(), sizes.end()) - sizes.begin())] = true;
    }
    for (size_t i = 0; i < pieceOf.size(); ++i) {
        if (!stays[pieceOf[i]]) field.areas[i] = notWalkable;
    }
    return true;
}

// The library gives a polygon 127 heights at most, too few for a wide meadow with hills. Neighbouring fields of a
// chessboard count as different areas while the ground is divided: no polygon grows larger than one field.
constexpr int colors = 2;
void MarkFields(rcCompactHeightfield& field, int cells) {
    ForEachSpan(field, [&](int x, int z, uint32_t span) {
        // With fields of 48 cells, column (50, 10) is in field (1, 0) and gets color 1, column
        // (50, 60) is in field (1, 1) and gets 0.
        const int color = (x / cells + z / cells) % colors;
        // Area 1 becomes 2 or 3, area 3 becomes 6 or 7. Walkable ground can't turn into 0 this
        // way, and Pack gets the area back by dividing.
        field.areas[span] = static_cast<uint8_t>(field.areas[span] * colors + color);
    });
}

// Its own columns stand a little above a slope, and feet with them. A corner sinks to what it stands on, no
// farther than the slope there explains: at an edge it keeps to the upper side.
void SinkToGround(std::vector<Vec3>& places, std::span<const Vec3> corners, std::span<const int> indices,
                  float cell, float step) {
    // Pointers are sorted, not the places: Settle finds its vertices again by their order. By x, a
    // triangle has to look through just the places within its width.
    std::vector<Vec3*> sorted;
    for (Vec3& place : places) sorted.push_back(&place);
    std::sort(sorted.begin(), sorted.end(), [](const Vec3* a, const Vec3* b) { return a->x < b->x; });
    // Infinity means that no triangle was found for a place, which then keeps its height. The
    // sinks are applied at the end, so the triangles measure the heights as they came in.
    std::vector<float> sinks(sorted.size(), std::numeric_limits<float>::infinity());
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Vec3 &a = corners[static_cast<size_t>(indices[i])],
                   &b = corners[static_cast<size_t>(indices[i + 1])],
                   &c = corners[static_cast<size_t>(indices[i + 2])];
        const Vec3 normal = glm::cross(b - a, c - a);
        // A wall has no single height above a point on the map, and dividing by its normal's y
        // would give nonsense. Written this way, it skips NaN too.
        if (!(std::abs(normal.y) > 1e-6f)) continue;
        // How much the plane rises per metre in x and z. A ramp that rises 1 metre over 2 in x has
        // slopeX 0.5, whichever way round its corners run.
        const float slopeX = -normal.x / normal.y, slopeZ = -normal.z / normal.y;
        // With cells of 0.3 metres, steps of 0.02 and a slope of 0.5, this is 0.04 + 0.15 = 0.19
        // metres. What is farther away belongs to another storey or lies beyond an edge.
        const float most = 2 * step + cell * (std::abs(slopeX) + std::abs(slopeZ));
        const auto isInside = [&](const Vec3& from, const Vec3& to, const Vec3& at) {
            // Seen from above, on which side of the edge the point lies. The normal's sign makes
            // it work for both directions of the corners, and points on the edge count as inside.
            return ((to.z - from.z) * (at.x - from.x) - (to.x - from.x) * (at.z - from.z)) * normal.y >= 0;
        };
        const float end = std::max({a.x, b.x, c.x});
        auto at = std::lower_bound(sorted.begin(), sorted.end(), std::min({a.x, b.x, c.x}),
                                   [](const Vec3* place, float x) { return place->x < x; });
        for (; at != sorted.end() && (*at)->x <= end; ++at) {
            const Vec3& place = **at;
            // Positive above the plane, negative below it. A place that is too low is therefore
            // raised.
            const float sink = place.y - (a.y + slopeX * (place.x - a.x) + slopeZ * (place.z - a.z));
            float& least = sinks[static_cast<size_t>(at - sorted.begin())];
            // The nearest surface wins, not the lowest. These comparisons are cheaper than the
            // inside test, so they come first.
            if (std::abs(sink) > most || std::abs(sink) >= std::abs(least)) continue;
            if (isInside(a, b, place) && isInside(b, c, place) && isInside(c, a, place)) least = sink;
        }
    }
    for (size_t i = 0; i < sorted.size(); ++i) {
        if (std::isfinite(sinks[i])) sorted[i]->y -= sinks[i];
    }
}

// How the library counts: in cells across and in steps upwards.
struct Grid {
    Vec3 low, high;
    float cell, step;  // metres
    int room, climb, radius;
};

std::optional<Grid> Measure(const NavigationAgentType& agent, float cell, std::span<const Vec3> corners,
                            std::string& error) {
    // Asked as what must hold and then negated, so that NaN is turned away as well.
    if (!(cell >= 0.05f && agent.radius >= 0 && agent.radius < 100 && agent.height > 0 && agent.climb >= 0)) {
        // Bake puts the agent's name in front of this and the other reasons.
        error = "its sizes make no sense";
        return std::nullopt;
    }
    Vec3 low, high;
    rcCalcBounds(glm::value_ptr(corners[0]), static_cast<int>(corners.size()), glm::value_ptr(low),
                 glm::value_ptr(high));
    const float width = high.x - low.x, depth = high.z - low.z;
    constexpr float mostCells = 5e7f;
    // Counted in floats before anything becomes an int, which could overflow. At 0.3 metres a
    // square of 2000 metres has about 44 million cells and passes, one of 2200 has about 54
    // million and doesn't.
    if (!(width / cell * (depth / cell) < mostCells)) {
        error = Format("{0} by {1} metres are too much for cells of {2}", width, depth, cell);
        return std::nullopt;
    }
    // Fine steps in height keep feet on the ground, as far as the library's 13 bits reach.
    const float step = std::max(0.02f, (high.y - low.y) / (RC_SPAN_MAX_HEIGHT - 1));
    // Rounded against the agent, so that it isn't sent where it doesn't fit: a height of 1.75 at
    // steps of 0.02 needs 88, a climb of 0.45 allows 22, and a radius of 0.4 at cells of 0.3 keeps
    // 2 cells away from walls.
    return Grid{.low = low,
                .high = high,
                .cell = cell,
                .step = step,
                .room = static_cast<int>(std::ceil(agent.height / step)),
                .climb = static_cast<int>(std::floor(agent.climb / step)),
                .radius = static_cast<int>(std::ceil(agent.radius / cell))};
}

// Views that own nothing. Three indices belong to one area, so areas is a third as long as
// indices.
struct Triangles {
    std::span<const Vec3> corners;
    std::span<const int> indices;
    std::span<const uint8_t> areas;
};

using Solid = Owned<rcHeightfield, rcFreeHeightField>;
using Ground = Owned<rcCompactHeightfield, rcFreeCompactHeightfield>;

// Columns of what is solid. Here and below, null says that the context knows why it can't be done.
Solid Rasterize(BakeContext& context, const Grid& grid, const Triangles& triangles, float slope) {
    Solid solid(rcAllocHeightfield());
    int cellsX = 0, cellsZ = 0;
    rcCalcGridSize(glm::value_ptr(grid.low), glm::value_ptr(grid.high), grid.cell, &cellsX, &cellsZ);
    // Triangles in a narrow strip can round to 0 columns: 0.1 metres at cells of 0.3 do. One
    // column is the least a field can have.
    if (!rcCreateHeightfield(&context, *solid, std::max(cellsX, 1), std::max(cellsZ, 1),
                             glm::value_ptr(grid.low), glm::value_ptr(grid.high), grid.cell, grid.step)) {
        return nullptr;
    }
    // A copy, because the next call clears areas, and the other agent types need theirs untouched
    // for their own slopes.
    std::vector<uint8_t> areas(triangles.areas.begin(), triangles.areas.end());
    const float* corners = glm::value_ptr(triangles.corners[0]);
    const auto cornerCount = static_cast<int>(triangles.corners.size());
    const auto count = static_cast<int>(areas.size());
    // Too steep triangles, and those that face down, lose their area but are still rasterized.
    // They go on standing in the way.
    rcClearUnwalkableTriangles(&context, slope, corners, cornerCount, triangles.indices.data(), count,
                               areas.data());
    // Where surfaces merge in one column and their tops are within the climb of each other, the
    // larger area number wins.
    if (!rcRasterizeTriangles(&context, corners, cornerCount, triangles.indices.data(), areas.data(), count,
                              *solid, grid.climb)) {
        return nullptr;
    }
    return solid;
}

// What one can stand on.
Ground FindGround(BakeContext& context, const Grid& grid, rcHeightfield& solid) {
    // Comes first because it makes low obstacles walkable again, such as kerbs. After the other
    // two it could give back what they took: spans beside a drop and those with too little room
    // above.
    rcFilterLowHangingWalkableObstacles(&context, grid.climb, solid);
    rcFilterLedgeSpans(&context, grid.room, grid.climb, solid);
    rcFilterWalkableLowHeightSpans(&context, grid.room, solid);
    Ground ground(rcAllocCompactHeightfield());
    const bool isMade = rcBuildCompactHeightfield(&context, grid.room, grid.climb, solid, *ground);
    // A field that couldn't be finished is freed here by its owner.
    return isMade ? std::move(ground) : nullptr;
}

// Leaves what an agent can get to, as regions of which each becomes some polygons.
bool Divide(BakeContext& context, const Grid& grid, const std::vector<Vec3>& starts,
            rcCompactHeightfield& ground, std::string& error) {
    // Erosion leaves its reason in the context, KeepReachable puts its own into error. BakeLayer
    // sorts out which one to tell.
    if (!rcErodeWalkableArea(&context, grid.radius, ground) || !KeepReachable(ground, starts, error))
        return false;
    constexpr float fieldSize = 24;  // metres
    // Cells of 0.5 metres give fields of 48. At least 1, since MarkFields divides by it. The
    // colors have to be there before the distance field, which treats a change of area as a
    // border.
    MarkFields(ground, std::max(static_cast<int>(fieldSize / grid.cell), 1));
    constexpr int smallestRegion = 8, mergedRegion = 400;  // cells
    // The regions grow along the distance field, so it must be built first. The border is 0
    // because the tile has no neighbours.
    return rcBuildDistanceField(&context, ground) &&
           rcBuildRegions(&context, ground, 0, smallestRegion, mergedRegion);
}

// Build, Settle and Pack go in this order and once each: Settle moves what Build made, and Pack
// changes the area numbers in place, so that a second run would spoil them.
class Polygons {
  public:
    bool Build(BakeContext& context, const Grid& grid, rcCompactHeightfield& ground) {
        // The first counts in cells, the second in metres.
        constexpr float edgeError = 1.3f, heightError = 0.03f;
        constexpr int longestEdge = 40;  // cells
        const Owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
        // A step needs what the one before it made, and the first failure ends the chain. The
        // detail takes its heights from the ground at samples four cells apart.
        return rcBuildContours(&context, ground, edgeError, longestEdge, *contours) &&
               rcBuildPolyMesh(&context, *contours, DT_VERTS_PER_POLYGON, *mesh_) &&
               rcBuildPolyMeshDetail(&context, *mesh_, ground, grid.cell * 4, heightError, *detail_);
    }

    // Puts them onto the triangles. What they are made of counts in cells, what fills them in metres.
    void Settle(const Grid& grid, std::span<const Vec3> corners, std::span<const int> indices) {
        // The polygons' vertices first, then the detail's, in one list. Detail vertex i is found
        // at nverts + i below.
        std::vector<Vec3> places;
        for (int i = 0; i < mesh_->nverts; ++i) {
            const uint16_t* at = &mesh_->verts[i * 3];
            places.push_back(grid.low + Vec3(at[0], at[1], at[2]) * Vec3(grid.cell, grid.step, grid.cell));
        }
        for (int i = 0; i < detail_->nverts; ++i) places.push_back(glm::make_vec3(&detail_->verts[i * 3]));
        SinkToGround(places, corners, indices, grid.cell, grid.step);
        for (int i = 0; i < mesh_->nverts; ++i) {
            // The way back from metres to whole steps. Rounding can end a little below the grid,
            // and a negative number would wrap to a huge height in 16 bits.
            const float height = (places[static_cast<size_t>(i)].y - grid.low.y) / grid.step;
            mesh_->verts[i * 3 + 1] = static_cast<uint16_t>(std::max(std::lround(height), 0l));
        }
        for (int i = 0; i < detail_->nverts; ++i) {
            // The detail keeps its exact height as a float, without rounding to steps.
            detail_->verts[i * 3 + 1] = places[static_cast<size_t>(mesh_->nverts + i)].y;
        }
    }

    std::vector<uint8_t> Pack(const Grid& grid, const NavigationAgentType& agent) {
        for (int i = 0; i < mesh_->npolys; ++i) {
            // Undoes both shifts: 6 and 7 give 3, less 1 is 2, the index into the list of areas.
            // Fields of both colors become one area again.
            mesh_->areas[i] = static_cast<uint8_t>(mesh_->areas[i] / colors - 1);  // 0 meant not walkable
            // One bit per area, for the filters of queries.
            mesh_->flags[i] = static_cast<uint16_t>(1u << mesh_->areas[i]);
        }
        // Zeroed, because what isn't set below must be 0: the tile's position and the connections
        // off the mesh.
        dtNavMeshCreateParams parts{};
        parts.verts = mesh_->verts;
        parts.vertCount = mesh_->nverts;
        parts.polys = mesh_->polys;
        parts.polyFlags = mesh_->flags;
        parts.polyAreas = mesh_->areas;
        parts.polyCount = mesh_->npolys;
        parts.nvp = mesh_->nvp;
        parts.detailMeshes = detail_->meshes;
        parts.detailVerts = detail_->verts;
        parts.detailVertsCount = detail_->nverts;
        parts.detailTris = detail_->tris;
        parts.detailTriCount = detail_->ntris;
        parts.walkableHeight = agent.height;
        parts.walkableRadius = agent.radius;
        parts.walkableClimb = agent.climb;
        rcVcopy(parts.bmin, mesh_->bmin);
        rcVcopy(parts.bmax, mesh_->bmax);
        parts.cs = grid.cell;
        parts.ch = grid.step;
        // Searches by box go through this tree instead of looking at the whole list of polygons.
        parts.buildBvTree = true;
        unsigned char* tile = nullptr;
        int size = 0;
        // Detour doesn't log to the context, so BakeLayer may have no better reason to give than
        // its general one.
        if (!dtCreateNavMeshData(&parts, &tile, &size)) return {};
        std::vector<uint8_t> bytes(tile, tile + size);
        // Detour allocated it, so Detour has to free it. The bytes have been copied by then.
        dtFree(tile);
        return bytes;
    }

  private:
    const Owned<rcPolyMesh, rcFreePolyMesh> mesh_{rcAllocPolyMesh()};
    const Owned<rcPolyMeshDetail, rcFreePolyMeshDetail> detail_{rcAllocPolyMeshDetail()};
};

}  // namespace

void NavigationBakeSettings::Describe(TypeBuilder<NavigationBakeSettings>& type) {
    type.Name("NavigationBakeSettings")
        .Fields<&NavigationBakeSettings::agents, &NavigationBakeSettings::areas,
                &NavigationBakeSettings::starts, &NavigationBakeSettings::cellSize>();
}

// Areas from the settings come first and keep their costs. AreaNumber appends names that it meets
// later.
NavigationBaker::NavigationBaker(const NavigationBakeSettings& settings)
    : settings_(settings), areas_(settings.areas) {}

// --- What there is

uint8_t NavigationBaker::AreaNumber(std::string_view name) {
    if (name.empty()) return notWalkable;
    size_t at = 0;
    while (at < areas_.size() && areas_[at].name != name) ++at;
    // An unknown name becomes a new area of cost 1. Its number is its index plus 1, so the first
    // area is 1.
    if (at == areas_.size()) areas_.push_back({std::string(name), 1});
    // Surplus areas share one number here, which keeps it small. The list itself goes on growing,
    // and by its length Bake notices that there are too many.
    return static_cast<uint8_t>(std::min(at, NavigationMeshData::mostAreas) + 1);
}

void NavigationBaker::AddTriangles(std::span<const Vec3> corners, std::span<const uint32_t> indices,
                                   const Matrix& place, std::string_view area) {
    // Indices count within their own mesh. With 100 corners collected before, index 5 becomes 105.
    const int first = static_cast<int>(corners_.size());
    for (const Vec3& corner : corners) corners_.emplace_back(place * Vec4(corner, 1));
    // The library sees from above what runs the other way round here, unless the place mirrors it.
    const bool isMirrored = glm::determinant(glm::mat3(place)) < 0;
    // One or two indices left over at the end are dropped.
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const int a = first + static_cast<int>(indices[i]), b = first + static_cast<int>(indices[i + 1]),
                  c = first + static_cast<int>(indices[i + 2]);
        indices_.insert(indices_.end(), {a, isMirrored ? b : c, isMirrored ? c : b});
    }
    // Just the new entries get this area, the earlier ones keep theirs.
    triangleAreas_.resize(indices_.size() / 3, AreaNumber(area));
}

void NavigationBaker::Add(const SceneObject& tree) {
    // A lambda can't call itself by name, so it is handed to itself. The source is passed by
    // value: it reaches the children but not the siblings.
    const auto visit = [this](const auto& self, const SceneObject& object,
                              const NavigationSource* source) -> void {
        // The children of an inactive object are left out with it.
        if (!object.IsActive()) return;
        // The nearest source up the tree counts, so an object can override what it inherits.
        if (const auto* own = object.GetComponent<NavigationSource>()) source = own;
        const Matrix& place = object.GetTransform()->LocalToWorld();
        for (Component* component : object.Components()) {
            const auto* renderer = source ? As<MeshRenderer>(component) : nullptr;
            if (const Mesh* mesh = renderer ? renderer->GetMesh().get() : nullptr) {
                // A source that isn't walkable gives the empty name, thus area 0: its meshes are
                // obstacles.
                AddTriangles(mesh->Positions(), mesh->Indices(), place, source->walkable ? source->area : "");
            }
            // Volumes count without any source above them.
            if (const auto* volume = As<NavigationVolume>(component)) AddVolume(*volume, place);
        }
        for (const SceneObject* child : object.Children()) self(self, *child, source);
    };
    visit(visit, tree, nullptr);
}

void NavigationBaker::AddVolume(const NavigationVolume& volume, const Matrix& place) {
    const Vec3 half = volume.size * 0.5f;
    Volume added{.area = AreaNumber(volume.walkable ? volume.area : "")};
    // The heights come from the upright box around the turned volume, the outline from the corners
    // of its base.
    const Bounds box = Bounds{volume.center, half}.Transformed(place);
    added.low = box.Low().y;
    added.high = box.High().y;
    // The order runs round the base. Crossing over would make a bow tie instead of a rectangle.
    constexpr float signs[4][2] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    for (size_t i = 0; i < 4; ++i) {
        const Vec3 corner = volume.center + Vec3(signs[i][0] * half.x, -half.y, signs[i][1] * half.z);
        added.corners[i] = Vec3(place * Vec4(corner, 1));
    }
    volumes_.push_back(added);
}

// --- What comes of it

NavigationMeshData NavigationBaker::Bake(std::string& error) const {
    NavigationMeshData data;
    // Same order as the numbers in the tiles, which are indices into this list.
    data.areas = areas_;
    if (areas_.size() > NavigationMeshData::mostAreas) {
        error = Format("there are {0} areas, but {1} at most", areas_.size(), NavigationMeshData::mostAreas);
    }
    if (indices_.empty()) error = "nothing in it is marked as NavigationSource";
    for (const NavigationAgentType& agent : settings_.agents) {
        // The error must come in empty: a text that is there already stops the first layer. One
        // layer that fails discards the finished ones too.
        std::vector<uint8_t> tile = error.empty() ? BakeLayer(agent, error) : std::vector<uint8_t>();
        if (!error.empty()) {
            error = Format("{0}: {1}", agent.name, error);
            return {};
        }
        data.layers.push_back({agent.name, std::move(tile)});
    }
    return data;
}

std::vector<uint8_t> NavigationBaker::BakeLayer(const NavigationAgentType& agent, std::string& error) const {
    const std::optional<Grid> grid = Measure(agent, settings_.cellSize, corners_, error);
    if (!grid) return {};
    // A new one for each layer, so that no message is left over from another agent type.
    BakeContext context;
    std::vector<uint8_t> tile;
    const Solid solid = Rasterize(context, *grid, {corners_, indices_, triangleAreas_}, agent.slope);
    if (const Ground ground = solid ? FindGround(context, *grid, *solid) : nullptr) {
        for (const Volume& volume : volumes_) {
            // Changes walkable spans and leaves the others, so a volume can't create ground. Where
            // volumes overlap, the later one wins. It comes before the erosion in Divide, which
            // thus keeps the agent's radius away from forbidden volumes too.
            rcMarkConvexPolyArea(&context, glm::value_ptr(volume.corners[0]), 4, volume.low, volume.high,
                                 volume.area, *ground);
        }
        Polygons polygons;
        if (Divide(context, *grid, settings_.starts, *ground, error) &&
            polygons.Build(context, *grid, *ground)) {
            polygons.Settle(*grid, corners_, indices_);
            tile = polygons.Pack(*grid, agent);
        }
    }
    // Own reasons come first, then the library's last message, then a general sentence. An empty
    // tile thus doesn't leave without a reason.
    if (tile.empty() && error.empty())
        error = context.lastError.empty() ? "it can't be baked" : context.lastError;
    return tile;
}

}  // namespace engine
