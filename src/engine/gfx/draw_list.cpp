/*
 * Collects what one view draws and sorts it by a 64-bit key for each entry, and keeps the quads,
 * single-frame meshes and bone matrices that entries refer to. Begin empties a list, Add files
 * entries as opaque or transparent, and sorting gives them in drawing order. Lists hold pointers
 * to entries, so these must stay in place until the list is drawn. Quads and bones are written to
 * memory first and must be uploaded before drawing. The meshes and bones are shared by all lists,
 * while quads belong to one.
 */
#include "engine/gfx/draw_list.h"

#include <algorithm>
#include <bit>

#include "engine/gfx/camera.h"
#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// The upper bits of a number from 0 on; larger ones stay larger.
uint64_t UpperBits(float value, int bits) {
    // The bits of floats from 0 on, read as whole numbers, rise with the value. The sign bit is 0,
    // so 31 bits remain to choose from.
    return std::bit_cast<uint32_t>(std::max(value, 0.0f)) >> (31 - bits);
}

uint64_t Field(int64_t value, int bits, int shift) {
    // Clamped, so that a value too large cannot spill into the field above: 300 in 8 bits becomes
    // 255.
    return static_cast<uint64_t>(std::clamp<int64_t>(value, 0, (1ll << bits) - 1)) << shift;
}

// Distances from half a metre on in steps of about a sixteenth, as a byte.
uint64_t DistanceStep(float distance) {
    // Shifting by 19 leaves the exponent and four bits of the fraction, so 16 steps for each
    // doubling: 0.5 gives 0, 1 gives 16 and 2 gives 32. From 31744 on all is 255.
    constexpr int64_t first = std::bit_cast<uint32_t>(0.5f) >> 19;
    return static_cast<uint64_t>(
        std::clamp<int64_t>((std::bit_cast<uint32_t>(std::max(distance, 0.0f)) >> 19) - first, 0, 255));
}

// By material and shape, and then from near to far, so that little changes between them and little is painted over.
// Each begins with a byte of its own, which saves the sorting a round or two.
uint64_t OpaqueKey(const DrawEntry& entry, const Material& material, int queue, float distance) {
    const uint64_t id = static_cast<uint32_t>(material.InstanceId());
    // What has bones is ordered by the block its palette lies in instead of by distance, so that
    // blocks are bound less often.
    const uint64_t near = entry.palette == DrawEntry::noPalette
                              ? DistanceStep(distance)
                              : entry.palette / BonePalettes::mostBones & 0xff;
    return Field(queue, 13, 48) | (id & 0xffffff) << 24 |
           static_cast<uint64_t>(entry.shape.mesh->Id() & 0xffff) << 8 | near;
}

// By layer and order, and then from far to near, as they must.
uint64_t TransparentKey(const DrawEntry& entry, int queue, float distance) {
    // From the top: layer, order, queue, distance. The offsets lift negative numbers above 0, so
    // layer -1 becomes 127 and comes before layer 0 at 128. Flipping the distance bits puts the
    // farthest first.
    return Field(int64_t{entry.sortingLayer} + 128, 8, 55) |
           Field(int64_t{entry.sortingOrder} + 32768, 16, 39) | Field(queue, 13, 26) |
           (UpperBits(distance, 26) ^ 0x3ffffff);
}

}  // namespace

void DrawList::Begin(const DrawView& view) {
    view_ = view;
    opaque_.clear();
    transparent_.clear();
    quads_.used = 0;
}

void DrawList::Add(const DrawEntry& entry) {
    if (!entry.shape.mesh || entry.shape.indexCount == 0) return;
    const Material& material = entry.material ? *entry.material : *Material::Default();
    // The fourth column of a matrix is its position. The distance is measured along the view, not
    // straight from the eye.
    const Vec3 place = entry.sortedBy ? Vec3((*entry.sortedBy)[3]) : entry.place.center;
    const float distance = glm::dot(place - view_.eye, view_.forward);
    const int queue = material.Queue();
    if (queue < Material::transparentQueue) {
        if (!view_.isForShadows || entry.castsShadows)
            opaque_.push_back({OpaqueKey(entry, material, queue, distance), &entry});
    } else if (!view_.isForShadows) {
        transparent_.push_back({TransparentKey(entry, queue, distance), &entry});
    }
}

// Byte by byte from the last one, passing over those that are the same everywhere. What has the same key stays in
// its order.
std::span<const DrawList::Item> DrawList::Sort(std::vector<Item>& items) {
    // Counts how often each value of the byte occurs, then where its items begin.
    uint32_t places[256];
    uint64_t differs = 0;
    for (const Item& item : items) differs |= item.key ^ items.front().key;
    sorting_.resize(items.size());
    for (int i = 0; i < 8; ++i) {
        // The same byte everywhere would cost a round and change nothing.
        if (!(differs >> (i * 8) & 0xff)) continue;
        std::fill(std::begin(places), std::end(places), 0);
        for (const Item& item : items) ++places[item.key >> (i * 8) & 0xff];
        uint32_t begin = 0;
        // Turns counts into beginnings: 2, 0, 3 become 0, 2, 2. Items are then placed in their
        // present order, which keeps the work of the rounds before.
        for (uint32_t& place : places) begin += std::exchange(place, begin);
        for (const Item& item : items) sorting_[places[item.key >> (i * 8) & 0xff]++] = item;
        items.swap(sorting_);
    }
    return items;
}

std::span<const DrawList::Item> DrawList::SortedTransparent() {
    Sort(transparent_);
    // Entries of one owner lie one behind the other.
    const auto isBefore = [](const Item& a, const Item& b) {
        // Equal keys go by number and then by address, whatever order they were added in.
        // std::less orders even pointers into different arrays, where a plain < need not.
        return a.entry->number != b.entry->number ? a.entry->number < b.entry->number
                                                  : std::less<>()(a.entry, b.entry);
    };
    for (auto begin = transparent_.begin(); begin != transparent_.end();) {
        const auto end =
            std::find_if(begin, transparent_.end(), [&](const Item& item) { return item.key != begin->key; });
        if (!std::is_sorted(begin, end, isBefore)) std::sort(begin, end, isBefore);
        begin = end;
    }
    return transparent_;
}

// --- Quads

std::span<QuadVertex> DrawList::AddQuads(DrawEntry& entry, size_t quads) {
    // Four vertices and six indices a quad: after 8 vertices the next index is 12. The caller
    // fills the returned span, and must do so before the next AddQuads, which may move the
    // vertices.
    const size_t first = quads_.used;
    quads_.used += quads * 4;
    if (quads_.used > quads_.vertices.size())
        quads_.vertices.resize(std::max(quads_.used, quads_.vertices.size() * 2));
    entry.shape = {&quads_.mesh, static_cast<uint32_t>(first / 4 * 6), static_cast<uint32_t>(quads * 6)};
    Add(entry);
    return std::span(quads_.vertices).subspan(first, quads * 4);
}

void DrawList::UploadQuads() {
    using enum VertexLayout::Format;
    constexpr uint32_t size = sizeof(QuadVertex);
    static const VertexLayout layout = {
        {{VertexPart::Position, Floats, 3, offsetof(QuadVertex, position), size},
         {VertexPart::Color, Shares, 4, offsetof(QuadVertex, color), size},
         {VertexPart::Uv, Floats, 2, offsetof(QuadVertex, uv), size}}};
    if (quads_.used == 0) return;
    std::vector<uint32_t> indices;  // the same for ever, as long as there are enough
    if (quads_.mesh.IsEmpty() || quads_.room < quads_.used) {
        // A power of two, so that indices are seldom rebuilt: 100 vertices make room for 128, or
        // 32 quads. Otherwise the list stays empty and Upload keeps the indices it has.
        quads_.room = std::bit_ceil(quads_.used);
        for (uint32_t first = 0; first < quads_.room; first += 4) {
            for (uint32_t corner : {0, 1, 2, 2, 3, 0}) indices.push_back(first + corner);
        }
    }
    quads_.mesh.Upload(layout, std::as_bytes(std::span(quads_.vertices).first(quads_.used)), indices, true);
}

// --- Meshes for one frame

namespace {

struct DrawnMesh {
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material;
    Ref<Camera> camera;
    // Kept apart from the reference, so that a mesh for one camera is not shown to all when that
    // camera is gone.
    bool isForOne;
    size_t part;
    Matrix toWorld;
    DrawEntry entry;
};

std::vector<DrawnMesh>& DrawnMeshes() {
    static auto* meshes = new std::vector<DrawnMesh>;
    return *meshes;
}

}  // namespace

void DrawMesh(std::shared_ptr<Mesh> mesh, const Matrix& toWorld, std::shared_ptr<Material> material,
              int layer, size_t part, Camera* camera) {
    // The layer is used to shift a mask of 32 bits.
    if (!mesh || layer < 0 || layer > 31) return;
    DrawnMesh drawn{std::move(mesh), std::move(material), camera, camera != nullptr, part, toWorld, {}};
    drawn.entry.place = drawn.mesh->GetBounds().Transformed(toWorld);
    drawn.entry.layer = static_cast<uint8_t>(layer);
    drawn.entry.castsShadows = drawn.entry.receivesShadows = false;
    DrawnMeshes().push_back(std::move(drawn));
}

void CollectDrawnMeshes(std::span<const Vec4> planes, DrawList& list) {
    const Camera* camera = list.View().camera;
    if (!camera) return;  // they cast no shadows
    for (DrawnMesh& drawn : DrawnMeshes()) {
        if (drawn.isForOne && drawn.camera.Get() != camera) continue;
        if (!(camera->cullingMask >> drawn.entry.layer & 1) || !IsInside(planes, drawn.entry.place)) continue;
        drawn.entry.shape = drawn.mesh->Shape(drawn.part);
        // Set only now, since the vector may have moved its elements as it grew. No mesh may be
        // added or forgotten until the list is drawn.
        drawn.entry.toWorld = &drawn.toWorld;
        drawn.entry.material = drawn.material.get();
        list.Add(drawn.entry);
    }
}

void ForgetDrawnMeshes() {
    DrawnMeshes().clear();
}

// --- Bones

namespace {

struct Bones {
    std::vector<Matrix> matrices;  // more than are used
    size_t used = 0, uploaded = 0;
    GpuBlocks blocks;
    uint32_t frame = 0;
};

Bones& AllBones() {
    static auto* bones = new Bones;
    return *bones;
}

}  // namespace

// Gives room for the matrices, at most mostBones of them, and their place in the whole. If
// mostBones were 100, 30 bones after 80 would begin at 100, not 80. The span holds until the next
// Add, which may move the matrices.
std::span<Matrix> BonePalettes::Add(size_t bones, uint32_t& palette) {
    Bones& all = AllBones();
    bones = std::min(bones, mostBones);
    // A shader sees one block at a time.
    if (all.used % mostBones + bones > mostBones) all.used = (all.used / mostBones + 1) * mostBones;
    palette = static_cast<uint32_t>(all.used);
    all.used += bones;
    if (all.used > all.matrices.size()) all.matrices.resize(std::max(all.used, all.matrices.size() * 2));
    return std::span(all.matrices).subspan(palette, bones);
}

uint32_t BonePalettes::Frame() {
    return AllBones().frame;
}

// Palettes given out before are void from here on; whoever keeps one can tell by Frame.
void BonePalettes::BeginFrame() {
    AllBones().used = AllBones().uploaded = 0;
    ++AllBones().frame;
}

void BonePalettes::Upload() {
    Bones& bones = AllBones();
    // Compares only the number of bones: matrices changed after an upload are not sent until more
    // are added. Then all go again, as the buffer is filled from its begin.
    if (bones.uploaded == bones.used) return;
    bones.blocks.Upload(std::as_bytes(std::span(bones.matrices).first(bones.used)));
    bones.uploaded = bones.used;
}

void BonePalettes::Bind(uint32_t palette) {
    AllBones().blocks.Bind(GpuBlocks::Slot::Bones, palette / mostBones);
}

}  // namespace engine
