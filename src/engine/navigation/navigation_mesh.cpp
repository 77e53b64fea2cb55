/*
 * Turns baked navigation data into bytes and back, and answers questions about the ground with
 * Detour. Loading unpacks the bytes and builds a layer from each tile, with its own mesh, query
 * and filter; one bad layer rejects the whole asset. Nearest turns a point into a spot on a
 * polygon, and rays, paths and slides start from such spots. The questions are const but share the
 * layer's filter and the query's working memory, so two threads can't ask one layer at the same
 * time.
 */
#include "engine/navigation/navigation_mesh.h"

#include <DetourCommon.h>
#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourStatus.h>
#include <cmath>
#include <glm/gtc/type_ptr.hpp>
#include <utility>

#include "engine/asset/packed_objects.h"
#include "engine/base/bytes.h"
#include "engine/base/console.h"
#include "engine/navigation/navigation_tile.h"

namespace engine {

namespace {

// Stands in front of the packed bytes. Unpack refuses what begins otherwise.
constexpr std::string_view signature = "TarnNav1";
constexpr int searchNodes = 4096;  // enough for the farthest way through a level
// Polygons and corners. A way that exceeds one of them is cut off there and reported as partial.
constexpr int longestPath = 1024, mostCorners = 256;

// Finds the polygon with the nearest point by plain distance. Detour's own search prefers what lies above or
// below, and compares boxes, so it may answer with a point too far away.
class NearestSearch final : public dtPolyQuery {
  public:
    NearestSearch(const dtNavMeshQuery& query, const Vec3& point, float radius)
        : query_(query), point_(point), best_(radius * radius) {}

    // The query hands over its polygons in batches, so the best one is kept between calls.
    void process(const dtMeshTile*, dtPoly**, dtPolyRef* refs, int count) override {
        for (int i = 0; i < count; ++i) {
            Vec3 closest;
            query_.closestPointOnPoly(refs[i], glm::value_ptr(point_), glm::value_ptr(closest), nullptr);
            const Vec3 way = closest - point_;
            const float distance = glm::dot(way, way);
            // A point exactly at the radius still counts.
            if (distance > best_) continue;
            best_ = distance;
            found = {refs[i], closest};
        }
    }

    NavigationSpot found;

  private:
    const dtNavMeshQuery& query_;
    const Vec3 point_;
    float best_;  // squared
};

bool IsUsable(const Vec3& point) {
    constexpr float farthest = 1e6f;
    // NaN and infinity fail these comparisons too, so they don't get into Detour.
    return std::abs(point.x) < farthest && std::abs(point.y) < farthest && std::abs(point.z) < farthest;
}

}  // namespace

void NavigationArea::Describe(TypeBuilder<NavigationArea>& type) {
    type.Name("NavigationArea").Fields<&NavigationArea::name, &NavigationArea::cost>();
}

void NavigationAgentType::Describe(TypeBuilder<NavigationAgentType>& type) {
    type.Name("NavigationAgentType")
        .Fields<&NavigationAgentType::name, &NavigationAgentType::radius, &NavigationAgentType::height,
                &NavigationAgentType::climb, &NavigationAgentType::slope>();
}

// --- The packed form

std::vector<uint8_t> NavigationMeshData::Pack() const {
    // Unpack reads the same fields in the same order, so the two have to change together. Lengths
    // come before what they measure.
    PackWriter writer;
    writer.Raw(signature.data(), signature.size());
    writer.Count(areas.size());
    for (const NavigationArea& area : areas) {
        writer.Count(area.name.size());
        writer.Raw(area.name.data(), area.name.size());
        writer.Raw(&area.cost, sizeof area.cost);
    }
    writer.Count(layers.size());
    for (const Layer& layer : layers) {
        writer.Count(layer.agentType.size());
        writer.Raw(layer.agentType.data(), layer.agentType.size());
        writer.Count(layer.tile.size());
        writer.Raw(layer.tile.data(), layer.tile.size());
    }
    // A member isn't moved on return by itself. Without the move the bytes would be copied.
    return std::move(writer.bytes);
}

bool NavigationMeshData::Unpack(std::span<const uint8_t> bytes) {
    // Meant for fresh data: layers are appended to those already there, and after a failure the
    // fields are left half filled.
    PackReader reader(bytes);
    if (reader.Text(signature.size()) != signature) return false;
    // Capped before it allocates, so a wrong count can't ask for huge memory. The one extra keeps
    // "too many" visible to the next line.
    areas.resize(std::min(reader.CountLeft(), mostAreas + 1));
    if (areas.size() > mostAreas) return false;
    for (NavigationArea& area : areas) {
        area.name = reader.Text(reader.CountLeft());
        const uint8_t* cost = reader.Raw(sizeof area.cost);
        if (!cost) return false;
        area.cost = GetLittle<float>(cost);
        // Negated, so that NaN is refused as well.
        if (!(area.cost >= 0.01f && area.cost <= 1000)) return false;
    }
    const size_t layerCount = reader.CountLeft();
    // A wrong count ends at the first failed read instead of running on.
    for (size_t i = 0; i < layerCount && !reader.Failed(); ++i) {
        Layer layer;
        layer.agentType = reader.Text(reader.CountLeft());
        const size_t size = reader.CountLeft();
        if (const uint8_t* tile = reader.Raw(size)) layer.tile.assign(tile, tile + size);
        layers.push_back(std::move(layer));
    }
    // Bytes left over mean that the data isn't what it claims to be.
    return !reader.Failed() && reader.Left() == 0;
}

// --- One agent type's ground

std::unique_ptr<NavigationLayer> NavigationLayer::Create(std::vector<uint8_t> tile, int agentType,
                                                         std::span<const NavigationArea> areas) {
    // Comes before anything else, because the code below casts the bytes to a header, and Raycast
    // follows the tile's indices without checking them.
    if (!IsSoundNavigationTile(tile, areas.size())) return nullptr;
    std::unique_ptr<NavigationLayer> layer(new NavigationLayer);
    layer->agentType_ = agentType;
    // Has to be in its final place before init: Detour keeps pointers into these bytes instead of
    // copying them.
    layer->tile_ = std::move(tile);
    layer->mesh_ = std::make_unique<dtNavMesh>();
    layer->query_ = std::make_unique<dtNavMeshQuery>();
    // The tile's memory stays ours.
    const dtStatus made = layer->mesh_->init(layer->tile_.data(), static_cast<int>(layer->tile_.size()), 0);
    if (dtStatusFailed(made) || dtStatusFailed(layer->query_->init(layer->mesh_.get(), searchNodes))) {
        return nullptr;
    }
    layer->filter_ = std::make_unique<dtQueryFilter>();
    // Detour's filter starts out including every flag. With 0 nothing passes until Filter has
    // worked out a mask.
    layer->filter_->setIncludeFlags(0);
    for (size_t i = 0; i < areas.size(); ++i) {
        // Entry i belongs to area i of the tile, as the cost does. Filter relies on that.
        layer->areaBits_.push_back(Navigation::AreaMask(areas[i].name));
        layer->filter_->setAreaCost(static_cast<int>(i), areas[i].cost);
    }
    const auto* header = reinterpret_cast<const dtMeshHeader*>(layer->tile_.data());
    const dtPolyRef base =
        layer->mesh_->getPolyRefBase(const_cast<const dtNavMesh&>(*layer->mesh_).getTile(0));
    for (int i = 0; i < header->polyCount; ++i) {
        unsigned char area = 0;
        layer->mesh_->getPolyArea(base | static_cast<dtPolyRef>(i), &area);
        // The flags are made anew from the area, whatever the tile brought along: area 3 gets flag
        // 8. Filter and Raycast compare with these bits.
        layer->mesh_->setPolyFlags(base | static_cast<dtPolyRef>(i), static_cast<uint16_t>(1u << area));
    }
    return layer;
}

NavigationLayer::~NavigationLayer() = default;

const dtQueryFilter& NavigationLayer::Filter(uint32_t areas) const {
    // Translates a mask of named areas into the bits of this tile's areas. If area 0 has the name
    // bit 4 and area 1 has 1, asking for 4 gives flag 1. The last mask is remembered, and asking
    // for another changes the filter that earlier callers got.
    if (areas != filterAreas_) {
        filterAreas_ = areas;
        uint32_t flags = 0;
        for (size_t i = 0; i < areaBits_.size(); ++i) flags |= (areas & areaBits_[i]) != 0 ? 1u << i : 0;
        filter_->setIncludeFlags(static_cast<uint16_t>(flags));
    }
    return *filter_;
}

NavigationSpot NavigationLayer::Nearest(const Vec3& point, float radius, uint32_t areas) const {
    if (!IsUsable(point) || !(radius >= 0)) return {};
    // Most points are asked for close to the ground, and the fewer polygons there are to measure, the better.
    // A level is smaller than the largest box, and one without bounds would take for ever to look through.
    constexpr float first = 1, growth = 5, largest = 1e4f;
    const float end = std::min(radius, largest);
    // A radius of 30 looks through boxes of 1, 5, 25 and 30. A radius of 0 makes one round.
    for (float reach = std::min(first, end);; reach = std::min(reach * growth, end)) {
        // The search accepts no point beyond the reach, and the box holds everything within it. So
        // what a small box finds is the nearest of all, and larger ones needn't be tried.
        NearestSearch search(*query_, point, reach);
        query_->queryPolygons(glm::value_ptr(point), glm::value_ptr(Vec3(reach)), &Filter(areas), &search);
        // The comparison is exact because min hands back end itself in the last round.
        if (search.found || reach == end) return search.found;
    }
}

// From polygon to polygon through the edges that the ray leaves them by. Detour's own walk never ends where
// neighbours contradict each other.
NavigationHit NavigationLayer::Raycast(const NavigationSpot& from, const Vec3& to, uint32_t areas) const {
    // Without a spot or a usable target, the ray counts as blocked where it starts.
    if (!from || !IsUsable(to)) return {from.position, true};
    const dtMeshTile& tile = *std::as_const(*mesh_).getTile(0);
    const dtPolyRef base = mesh_->getPolyRefBase(&tile);
    const uint16_t allowed = Filter(areas).getIncludeFlags();
    uint32_t at = mesh_->decodePolyIdPoly(from.polygon);
    float share = 0;
    // Stays true when the loop breaks off early or runs out, so an unclear ray ends at the last
    // point it surely reached.
    bool blocked = true;
    // A straight ray enters a convex polygon once at most. More rounds than polygons would mean
    // walking in circles.
    for (int left = tile.header->polyCount; left > 0; --left) {
        const dtPoly& poly = tile.polys[at];
        Vec3 corners[DT_VERTS_PER_POLYGON];
        for (int i = 0; i < poly.vertCount; ++i) corners[i] = glm::make_vec3(&tile.verts[poly.verts[i] * 3]);
        float enters = 0, leaves = 0;
        int entered = -1, exit = -1;
        // Seen from above, without heights. It gives the share of the way at which the ray leaves
        // the polygon, and the edge it leaves by, or -1 when the target lies inside.
        if (!dtIntersectSegmentPoly2D(glm::value_ptr(from.position), glm::value_ptr(to),
                                      glm::value_ptr(corners[0]), poly.vertCount, enters, leaves, entered,
                                      exit)) {
            break;  // it runs along an edge
        }
        // The share doesn't go back, even if rounding puts an exit a little before the last one.
        share = std::max(share, std::min(leaves, 1.0f));
        blocked = exit >= 0;
        if (!blocked) break;
        // Neighbours are stored plus 1, and 0 is a border: an 8 leads to polygon 7.
        const int next = poly.neis[exit] - 1;
        // Stops before moving on, so that the height below is taken from the last polygon the ray
        // was in.
        if (next < 0 || !(tile.polys[next].flags & allowed)) break;
        at = static_cast<uint32_t>(next);
    }
    NavigationHit hit{blocked ? from.position + (to - from.position) * share : to, blocked};
    // The ray runs straight; what it meets lies on the ground.
    query_->getPolyHeight(base | at, glm::value_ptr(hit.position), &hit.position.y);
    return hit;
}

PathStatus NavigationLayer::FindPath(const NavigationSpot& from, const NavigationSpot& to, uint32_t areas,
                                     std::vector<Vec3>& corners) const {
    corners.clear();
    if (!from || !to) return PathStatus::Invalid;
    dtPolyRef polygons[longestPath];
    int count = 0;
    const dtStatus found =
        query_->findPath(from.polygon, to.polygon, glm::value_ptr(from.position), glm::value_ptr(to.position),
                         &Filter(areas), polygons, &count, longestPath);
    if (dtStatusFailed(found) || count == 0) return PathStatus::Invalid;
    // When the target can't be reached, Detour gives the way to the polygon nearest to it. The
    // path then ends in another polygon than the target's.
    const bool isWhole = polygons[count - 1] == to.polygon;
    Vec3 end = to.position;
    if (!isWhole) {
        // The target lies outside the last polygon, so the path goes to that polygon's closest
        // point.
        query_->closestPointOnPoly(polygons[count - 1], glm::value_ptr(to.position), glm::value_ptr(end),
                                   nullptr);
    }
    // Detour writes into this memory directly, so it needs its full size first and is cut to the
    // real count afterwards.
    corners.resize(mostCorners);
    int cornerCount = 0;
    const dtStatus pulled =
        query_->findStraightPath(glm::value_ptr(from.position), glm::value_ptr(end), polygons, count,
                                 glm::value_ptr(corners[0]), nullptr, nullptr, &cornerCount, mostCorners);
    corners.resize(static_cast<size_t>(cornerCount));
    if (corners.empty()) return PathStatus::Invalid;
    // The last corner is somewhere along the way here, so it must return before that corner is
    // replaced by the end.
    if (dtStatusDetail(pulled, DT_BUFFER_TOO_SMALL)) return PathStatus::Partial;
    corners.back() = end;  // without what rounding made of it
    return isWhole ? PathStatus::Complete : PathStatus::Partial;
}

NavigationSpot NavigationLayer::Slide(const NavigationSpot& from, const Vec3& to, uint32_t areas) const {
    if (!from || !IsUsable(to)) return from;
    constexpr int mostPassed = 32;
    dtPolyRef passed[mostPassed];
    int count = 0;
    // A copy, so that the start can be handed back unchanged when the move fails.
    NavigationSpot spot = from;
    const dtStatus moved =
        query_->moveAlongSurface(from.polygon, glm::value_ptr(from.position), glm::value_ptr(to),
                                 &Filter(areas), glm::value_ptr(spot.position), passed, &count, mostPassed);
    if (dtStatusFailed(moved) || count == 0) return from;
    spot.polygon = passed[count - 1];
    // The move slides across the map and doesn't fit the height to the ground. The detail of the
    // polygon it ended in gives that.
    query_->getPolyHeight(spot.polygon, glm::value_ptr(spot.position), &spot.position.y);
    return spot;
}

// --- The asset

std::shared_ptr<NavigationMesh> NavigationMesh::Create(const NavigationMeshData& data) {
    auto mesh = std::make_shared<NavigationMesh>();
    for (const NavigationMeshData::Layer& layer : data.layers) {
        // The tile is copied, because the data is const and the layer keeps bytes of its own.
        auto made =
            NavigationLayer::Create(layer.tile, Navigation::AddAgentType(layer.agentType), data.areas);
        if (!made) return nullptr;
        mesh->layers_.push_back(std::move(made));
    }
    return mesh;
}

std::shared_ptr<Asset> NavigationMesh::Load(const PackedAsset& packed, AssetSource&) {
    NavigationMeshData data;
    std::shared_ptr<Asset> mesh;
    // Damaged bytes and a refused layer end alike: one message with the path, and null.
    if (data.Unpack(packed.bytes)) mesh = Create(data);
    if (!mesh) LogError("{0}: the navigation mesh is damaged", packed.path);
    return mesh;
}

}  // namespace engine
