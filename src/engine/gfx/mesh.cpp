/*
 * Packs lists of vertices and triangles into one block of bytes and reads such a block in place.
 * Set packs its lists and hands the bytes to Read, while Load gives Read the bytes of an asset, so
 * both kinds pass the same checks. Read keeps only spans into the block, and memory_ holds the
 * block alive for them. Shape brings the vertices and indices to the graphics processor when they
 * are first drawn, and again after Read has replaced them.
 */
#include "engine/gfx/mesh.h"

#include <cmath>
#include <cstring>

#include "engine/base/console.h"

namespace engine {

namespace {

// The packed form: this, the parts, for each part of the vertices that there is the values of all vertices,
// the indices. Every number takes four bytes or is one of four bytes, so everything lies on its boundary.
struct Header {
    // With three-float corners the header takes 48 bytes. One triangle with positions alone then
    // packs into 48 + 8 for its part + 36 for positions + 12 for indices = 104 bytes.
    char signature[8];
    uint32_t vertexParts;  // bit i: VertexPart i is there
    uint32_t vertexCount, indexCount, partCount;
    Vec3 low, high;
};
constexpr std::string_view signature = "TarnMsh1";

// The order here is the order of the values in the block, for Pack as for Read. Each size has to
// match the element type of its list in MeshData; a change to order or sizes makes blocks packed
// before unreadable or misread.
constexpr struct {
    VertexPart part;
    VertexLayout::Format format;
    uint8_t count;
    uint8_t size;
} stored[] = {
    {VertexPart::Position, VertexLayout::Format::Floats, 3, 12},
    {VertexPart::Normal, VertexLayout::Format::Floats, 3, 12},
    {VertexPart::Uv, VertexLayout::Format::Floats, 2, 8},
    {VertexPart::Color, VertexLayout::Format::Shares, 4, 4},
    {VertexPart::Tangent, VertexLayout::Format::Floats, 4, 16},
    {VertexPart::Joints, VertexLayout::Format::Bytes, 4, 4},
    {VertexPart::Weights, VertexLayout::Format::Floats, 4, 16},
    {VertexPart::Uv2, VertexLayout::Format::Floats, 2, 8},
};

constexpr uint32_t Bit(VertexPart part) {
    return 1u << static_cast<uint32_t>(part);
}

template <class T>
std::span<const uint8_t> BytesOf(const std::vector<T>& list) {
    return {reinterpret_cast<const uint8_t*>(list.data()), list.size() * sizeof(T)};
}

std::span<const uint8_t> BytesOf(const MeshData& data, VertexPart part) {
    switch (part) {
        case VertexPart::Position:
            return BytesOf(data.positions);
        case VertexPart::Normal:
            return BytesOf(data.normals);
        case VertexPart::Uv:
            return BytesOf(data.uv);
        case VertexPart::Color:
            return BytesOf(data.colors);
        case VertexPart::Tangent:
            return BytesOf(data.tangents);
        case VertexPart::Joints:
            return BytesOf(data.joints);
        case VertexPart::Weights:
            return BytesOf(data.weights);
        case VertexPart::Uv2:
            return BytesOf(data.uv2);
        default:
            return {};
    }
}

// Subtracts instead of adding, because a sum of two 32-bit numbers can wrap: first index 4 and
// count 4294967295 would add up to 3 and seem to fit.
bool AreInside(std::span<const MeshPart> parts, size_t indexCount) {
    for (const MeshPart& part : parts) {
        if (part.firstIndex > indexCount || part.indexCount > indexCount - part.firstIndex) return false;
    }
    return true;
}

}  // namespace

// --- Lists

void MeshData::ComputeNormals() {
    normals.assign(positions.size(), zero3);
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        // A triangle with an index beyond the positions is left out here; Pack refuses the mesh
        // for it later.
        if (std::max({a, b, c}) >= positions.size()) continue;
        // As long as the triangle is large, so that it counts for so much.
        const Vec3 normal = glm::cross(positions[c] - positions[a], positions[b] - positions[a]);
        for (uint32_t corner : {a, b, c}) normals[corner] += normal;
    }
    // The sums become directions only now. For the corners (0,0,0), (1,0,0), (0,1,0) the sum is
    // (0,0,-1), towards the side from which they run counter-clockwise.
    for (Vec3& normal : normals) normal = Normalized(normal);
}

std::vector<uint8_t> MeshData::Pack(std::string& error) const {
    // Without parts the whole list of indices becomes one part, so a packed mesh has at least one,
    // even an empty mesh.
    const std::vector<MeshPart> all{{0, static_cast<uint32_t>(indices.size())}};
    const std::vector<MeshPart>& packedParts = parts.empty() ? all : parts;
    Header header{.vertexParts = 0,
                  .vertexCount = static_cast<uint32_t>(positions.size()),
                  .indexCount = static_cast<uint32_t>(indices.size()),
                  .partCount = static_cast<uint32_t>(packedParts.size())};
    signature.copy(header.signature, sizeof header.signature);
    // Starts the box at a real vertex; starting at zero would stretch it to the origin for a mesh
    // that lies elsewhere.
    if (!positions.empty()) header.low = header.high = positions.front();
    for (const Vec3& position : positions) {
        header.low = glm::min(header.low, position);
        header.high = glm::max(header.high, position);
    }
    for (const auto& kind : stored) {
        const size_t size = BytesOf(*this, kind.part).size();
        if (size != 0) header.vertexParts |= Bit(kind.part);
        // A list is either empty or as long as the positions. Two normals for three positions are
        // 24 bytes instead of 36 and end here, as do normals without positions.
        if (size != 0 && size != positions.size() * kind.size) {
            error = Format("{0} positions, but {1} values of part {2}", positions.size(), size / kind.size,
                           static_cast<int>(kind.part));
            return {};
        }
    }
    if (!indices.empty() && *std::max_element(indices.begin(), indices.end()) >= positions.size()) {
        error = "an index beyond the vertices";
        return {};
    }
    if (!AreInside(packedParts, indices.size())) {
        error = "a part beyond the indices";
        return {};
    }
    std::vector<uint8_t> bytes;
    const auto append = [&bytes](std::span<const uint8_t> more) {
        bytes.insert(bytes.end(), more.begin(), more.end());
    };
    // From here on the lists are known to fit, and the order has to be the one in which Read walks
    // through them: header, parts, vertex values, indices.
    append({reinterpret_cast<const uint8_t*>(&header), sizeof header});
    append(BytesOf(packedParts));
    for (const auto& kind : stored) append(BytesOf(*this, kind.part));
    append(BytesOf(indices));
    return bytes;
}

// --- Meshes

std::shared_ptr<Mesh> Mesh::Create(const MeshData& data) {
    const std::shared_ptr<Mesh> mesh(new Mesh);
    return mesh->Set(data) ? mesh : nullptr;
}

bool Mesh::Set(const MeshData& data) {
    std::string error;
    const auto bytes = std::make_shared<std::vector<uint8_t>>(data.Pack(error));
    if (!error.empty()) LogError("Mesh {0}: {1}", name, error);
    // The block is passed twice, once as bytes to read and once as their owner. If packing failed,
    // Read isn't called and the mesh keeps its former shape.
    return error.empty() && Read(*bytes, bytes);
}

std::shared_ptr<Asset> Mesh::Load(const PackedAsset& packed, AssetSource&) {
    const std::shared_ptr<Mesh> mesh(new Mesh);
    if (mesh->Read(packed.bytes, packed.memory)) return mesh;
    LogError("{0} is a damaged mesh", packed.path);
    return nullptr;
}

// Checks everything before it changes a field, so a refused block leaves the mesh as it was. The
// bytes have to begin on a four-byte boundary, since header and numbers are read where they lie.
bool Mesh::Read(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory) {
    if (bytes.size() < sizeof(Header)) return false;
    const auto& header = *reinterpret_cast<const Header*>(bytes.data());
    uint64_t vertexSize = 0;
    uint32_t known = 0;
    for (const auto& kind : stored) {
        known |= Bit(kind.part);
        if (header.vertexParts & Bit(kind.part)) vertexSize += kind.size;
    }
    // Counted in 64 bits, so that large counts in a damaged header can't wrap round to the real
    // size. Only after the size is found to match are the spans below formed.
    const uint64_t size = sizeof header + uint64_t{header.partCount} * sizeof(MeshPart) +
                          header.vertexCount * vertexSize + uint64_t{header.indexCount} * sizeof(uint32_t);
    if (std::string_view(header.signature, sizeof header.signature) != signature) return false;
    if (size != bytes.size() || (header.vertexParts & ~known) != 0) return false;
    if (header.vertexCount > 0 && !(header.vertexParts & Bit(VertexPart::Position))) return false;
    if (!IsFinite(header.low) || !IsFinite(header.high)) return false;

    const uint8_t* at = bytes.data() + sizeof header;
    const std::span parts(reinterpret_cast<const MeshPart*>(at), header.partCount);
    at += parts.size_bytes();
    const std::span vertices(at, header.vertexCount * vertexSize);
    const std::span indices(reinterpret_cast<const uint32_t*>(at + vertices.size()), header.indexCount);
    const bool hasEnough = std::all_of(indices.begin(), indices.end(),
                                       [&](uint32_t index) { return index < header.vertexCount; });
    if (!hasEnough || !AreInside(parts, indices.size())) return false;

    // Counts only a mesh that had a shape before; the first reading of a new one is no change.
    if (memory_) ++changes_;
    vertexParts_ = {};
    for (const auto& kind : stored) {
        if (!(header.vertexParts & Bit(kind.part))) continue;
        vertexParts_[static_cast<size_t>(kind.part)] = {at, size_t{header.vertexCount} * kind.size};
        at += size_t{header.vertexCount} * kind.size;
    }
    parts_ = parts;
    vertices_ = vertices;
    indices_ = indices;
    vertexCount_ = header.vertexCount;
    bounds_ = Bounds::FromCorners(header.low, header.high);
    // This lets go of the former block, unless someone else still holds it, so the spans have to
    // point into the new one by now.
    memory_ = std::move(memory);
    // An empty gpu_ is what makes Shape upload again.
    gpu_ = {};
    return true;
}

DrawShape Mesh::Shape(size_t part) const {
    // A part that isn't there and a mesh without vertices both give an empty shape.
    if (part >= parts_.size() || vertexCount_ == 0) return {};
    if (Device::IsReady() && gpu_.IsEmpty()) {
        VertexLayout layout;
        for (const auto& kind : stored) {
            const std::span<const uint8_t> values = Bytes(kind.part);
            if (values.empty()) continue;
            // Offsets count from the start of the vertex values: with 100 vertices, normals behind
            // the positions begin at byte 1200.
            const auto offset = static_cast<uint32_t>(values.data() - vertices_.data());
            layout.parts.push_back({kind.part, kind.format, kind.count, offset, kind.size});
        }
        gpu_.Upload(layout, std::as_bytes(vertices_), indices_);
    }
    return {&gpu_, parts_[part].firstIndex, parts_[part].indexCount};
}

}  // namespace engine
