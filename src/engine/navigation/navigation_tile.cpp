/*
 * Checks the numbers in a Detour tile before anything follows them. Run first cuts the bytes into
 * the tile's parts, each Take shortening what is left, and only then do the other checks read
 * through the pointers that this has set. That order matters, because they use the header's counts
 * as limits without looking at the length of the bytes again.
 */
#include "engine/navigation/navigation_tile.h"

#include <DetourNavMesh.h>
#include <cmath>
#include <cstring>

namespace engine {

namespace {

constexpr float farthest = 1e5f;  // metres; squares of distances stay far from infinite

// The parts of a tile follow each other in this order.
class TileCheck {
  public:
    explicit TileCheck(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    bool Run(size_t areaCount) {
        // Only a tile that stands alone passes, at place 0, 0 and without off-mesh connections.
        // The polygon count stays below DT_EXT_LINK because neighbour numbers with that bit lead
        // to other tiles. There is one detail mesh for each polygon, so one index serves both
        // lists.
        if (!Take(&header_, 1) || header_->magic != DT_NAVMESH_MAGIC ||
            header_->version != DT_NAVMESH_VERSION || header_->x != 0 || header_->y != 0 ||
            header_->layer != 0 || header_->offMeshConCount != 0 || header_->maxLinkCount < 1 ||
            header_->polyCount < 1 || header_->polyCount >= DT_EXT_LINK ||
            header_->detailMeshCount != header_->polyCount) {
            return false;
        }
        const dtLink* links = nullptr;
        // The factors are 64 bits wide so that a huge count cannot overflow into a small one.
        // Bytes left over at the end also make the tile unsound.
        if (!Take(&verts_, header_->vertCount * int64_t{3}) || !Take(&polys_, header_->polyCount) ||
            !Take(&links, header_->maxLinkCount) || !Take(&details_, header_->detailMeshCount) ||
            !Take(&detailVerts_, header_->detailVertCount * int64_t{3}) ||
            !Take(&detailTriangles_, header_->detailTriCount * int64_t{4}) ||
            !Take(&nodes_, header_->bvNodeCount) || !bytes_.empty()) {
            return false;
        }
        return IsHeaderSound() && AreNear(verts_, header_->vertCount) &&
               AreNear(detailVerts_, header_->detailVertCount) && ArePolygonsSound(areaCount) &&
               AreNodesSound();
    }

  private:
    template <class T>
    bool Take(const T** list, int64_t count) {
        // Dividing the room avoids the overflow that multiplying the count could bring: with 10
        // bytes left there is room for 10 / 4 = 2 floats, so 3 are refused.
        if (count < 0 || count > static_cast<int64_t>(bytes_.size() / sizeof(T))) return false;
        *list = reinterpret_cast<const T*>(bytes_.data());
        bytes_ = bytes_.subspan(static_cast<size_t>(count) * sizeof(T));
        return true;
    }

    // The comparison is false for what is no number, so that is refused along with infinity.
    static bool IsNear(float place) { return std::abs(place) <= farthest; }
    static bool AreNear(const float* places, int count) {
        for (int i = 0; i < count * 3; ++i) {
            if (!IsNear(places[i])) return false;
        }
        return true;
    }

    bool IsHeaderSound() const {
        if (!AreNear(header_->bmin, 1) || !AreNear(header_->bmax, 1)) return false;
        float largest = 0;
        for (int axis = 0; axis < 3; ++axis) {
            const float size = header_->bmax[axis] - header_->bmin[axis];
            if (!(size >= 0)) return false;
            largest = std::max(largest, size);
        }
        // Boxes are compared as shares of the tile's, in 16 bits.
        return largest > 0 && header_->bvQuantFactor > 0 && header_->bvQuantFactor * largest < 65536 &&
               header_->walkableClimb >= 0 && header_->walkableClimb < farthest;
    }

    bool ArePolygonsSound(size_t areaCount) const {
        for (int i = 0; i < header_->polyCount; ++i) {
            const dtPoly& poly = polys_[i];
            if (poly.vertCount < 3 || poly.vertCount > DT_VERTS_PER_POLYGON ||
                poly.getType() != DT_POLYTYPE_GROUND || poly.getArea() >= areaCount) {
                return false;
            }
            for (int corner = 0; corner < poly.vertCount; ++corner) {
                // Neighbours count from one, and 0 means none, hence the different comparisons: of
                // 10 polygons the last has index 9 but stands here as 10.
                if (poly.verts[corner] >= header_->vertCount || poly.neis[corner] > header_->polyCount) {
                    return false;
                }
            }
            if (!IsDetailSound(poly, details_[i])) return false;
        }
        return true;
    }

    bool IsDetailSound(const dtPoly& poly, const dtPolyDetail& detail) const {
        // Added in 64 bits, since the bases are unsigned 32-bit numbers whose sum could wrap
        // round.
        if (int64_t{detail.vertBase} + detail.vertCount > header_->detailVertCount ||
            int64_t{detail.triBase} + detail.triCount > header_->detailTriCount) {
            return false;
        }
        bool hasBorder = false;  // the way back to a polygon is looked for along its border
        for (int i = 0; i < detail.triCount; ++i) {
            const unsigned char* triangle = detailTriangles_ + (detail.triBase + static_cast<size_t>(i)) * 4;
            for (int corner = 0; corner < 3; ++corner) {
                // The polygon's own corners come first, then the detail's: with 5 and 2 of them, 0
                // to 4 are the polygon's and 5 and 6 the detail's.
                if (triangle[corner] >= poly.vertCount + detail.vertCount) return false;
                hasBorder |= (dtGetDetailTriEdgeFlags(triangle[3], corner) & DT_DETAIL_EDGE_BOUNDARY) != 0;
            }
        }
        // Also false for a detail mesh without triangles.
        return hasBorder;
    }

    bool AreNodesSound() const {
        for (int i = 0; i < header_->bvNodeCount; ++i) {
            const int64_t at = nodes_[i].i;
            // A number from 0 up is a polygon; one below 0 tells how many nodes to skip. From node
            // 2 of 10, a skip of 8 ends just behind the list, which is allowed, and 9 would pass
            // it.
            if (at >= 0 ? at >= header_->polyCount : -at > header_->bvNodeCount - i) return false;
        }
        return true;
    }

    std::span<const uint8_t> bytes_;
    const dtMeshHeader* header_ = nullptr;
    const float* verts_ = nullptr;
    const dtPoly* polys_ = nullptr;
    const dtPolyDetail* details_ = nullptr;
    const float* detailVerts_ = nullptr;
    const unsigned char* detailTriangles_ = nullptr;
    const dtBVNode* nodes_ = nullptr;
};

}  // namespace

bool IsSoundNavigationTile(std::span<const uint8_t> bytes, size_t areaCount) {
    // Looked at before any cast, because the parts are read where they lie instead of being
    // copied.
    return reinterpret_cast<uintptr_t>(bytes.data()) % alignof(dtMeshHeader) == 0 &&
           TileCheck(bytes).Run(areaCount);
}

}  // namespace engine
