#include "engine/gfx/mesh.h"

#include <cmath>
#include <cstring>

#include "engine/base/console.h"

namespace engine {

namespace {

constexpr uint32_t magic = 0x4853454d;  // "MESH"
constexpr uint32_t version = 1;

struct Header {
    uint32_t magic, version, vertexCount, indexCount, partCount;
};

const VertexLayout& Layout() {
    static const VertexLayout layout{{{VertexPart::Position, 3, offsetof(Mesh::Vertex, position)},
                                      {VertexPart::Normal, 3, offsetof(Mesh::Vertex, normal)},
                                      {VertexPart::Uv, 2, offsetof(Mesh::Vertex, uv)},
                                      {VertexPart::Color, 0, offsetof(Mesh::Vertex, color)}},
                                     sizeof(Mesh::Vertex)};
    return layout;
}

using VertexList = std::vector<Mesh::Vertex>;
using IndexList = std::vector<uint32_t>;

// A square that faces along `normal`, seen upright with `up` above.
void AddSquare(VertexList& vertices, IndexList& indices, const Vec3& center, const Vec3& normal,
               const Vec3& up) {
    const auto first = static_cast<uint32_t>(vertices.size());
    const Vec3 side = glm::cross(up, -normal) * 0.5f, above = up * 0.5f;
    vertices.push_back({center - side - above, normal, {0, 0}});
    vertices.push_back({center + side - above, normal, {1, 0}});
    vertices.push_back({center + side + above, normal, {1, 1}});
    vertices.push_back({center - side + above, normal, {0, 1}});
    for (uint32_t corner : {0u, 1u, 2u, 2u, 3u, 0u}) indices.push_back(first + corner);
}

std::shared_ptr<Mesh> MakeSphere() {
    constexpr uint32_t rings = 16, segments = 32;
    VertexList vertices;
    IndexList indices;
    for (uint32_t ring = 0; ring <= rings; ++ring) {
        const float latitude = pi * (static_cast<float>(ring) / rings - 0.5f);
        for (uint32_t segment = 0; segment <= segments; ++segment) {
            const float longitude = 2 * pi * static_cast<float>(segment) / segments;
            const Vec3 normal{std::cos(latitude) * std::sin(longitude), std::sin(latitude),
                              std::cos(latitude) * std::cos(longitude)};
            vertices.push_back({normal * 0.5f,
                                normal,
                                {static_cast<float>(segment) / segments, static_cast<float>(ring) / rings}});
        }
    }
    for (uint32_t ring = 0; ring < rings; ++ring) {
        for (uint32_t segment = 0; segment < segments; ++segment) {
            const uint32_t a = ring * (segments + 1) + segment, b = a + segments + 1;
            for (uint32_t corner : {a, b, b + 1, b + 1, a + 1, a}) indices.push_back(corner);
        }
    }
    return Mesh::Create(std::move(vertices), std::move(indices));
}

}  // namespace

std::shared_ptr<Mesh> Mesh::Create(std::vector<Vertex> vertices, std::vector<uint32_t> indices,
                                   std::vector<Part> parts) {
    const std::shared_ptr<Mesh> mesh(new Mesh);
    mesh->vertices_ = std::move(vertices);
    mesh->indices_ = std::move(indices);
    mesh->parts_ = std::move(parts);
    if (mesh->parts_.empty()) mesh->parts_.push_back({0, static_cast<uint32_t>(mesh->indices_.size())});
    mesh->Changed();
    return mesh;
}

std::shared_ptr<Mesh> Mesh::Builtin(std::string_view name) {
    static auto* known = new std::vector<std::shared_ptr<Mesh>>;
    for (const std::shared_ptr<Mesh>& mesh : *known) {
        if (mesh->name == name) return mesh;
    }
    VertexList vertices;
    IndexList indices;
    std::shared_ptr<Mesh> mesh;
    if (name == "cube") {
        for (const Vec3 normal : {right3, -right3, forward3, -forward3})
            AddSquare(vertices, indices, normal * 0.5f, normal, up3);
        AddSquare(vertices, indices, up3 * 0.5f, up3, forward3);
        AddSquare(vertices, indices, -up3 * 0.5f, -up3, -forward3);
    } else if (name == "plane") {
        AddSquare(vertices, indices, zero3, up3, forward3);
    } else if (name == "quad") {
        AddSquare(vertices, indices, zero3, -forward3, up3);
    } else if (name == "sphere") {
        mesh = MakeSphere();
    } else {
        return nullptr;
    }
    if (!mesh) mesh = Create(std::move(vertices), std::move(indices));
    mesh->name = name;
    return known->emplace_back(mesh);
}

void Mesh::Changed() {
    uploadedTo_ = 0;
    if (vertices_.empty()) {
        bounds_ = {};
        return;
    }
    Vec3 low = vertices_.front().position, high = low;
    for (const Vertex& vertex : vertices_) {
        low = glm::min(low, vertex.position);
        high = glm::max(high, vertex.position);
    }
    bounds_ = Bounds::FromCorners(low, high);
}

void Mesh::SetVertices(std::vector<Vertex> vertices) {
    vertices_ = std::move(vertices);
    Changed();
}

void Mesh::SetIndices(std::vector<uint32_t> indices) {
    indices_ = std::move(indices);
    parts_.assign(1, {0, static_cast<uint32_t>(indices_.size())});
    Changed();
}

void Mesh::RecalculateNormals() {
    for (Vertex& vertex : vertices_) vertex.normal = zero3;
    for (size_t i = 0; i + 2 < indices_.size(); i += 3) {
        Vertex *a = &vertices_[indices_[i]], *b = &vertices_[indices_[i + 1]],
               *c = &vertices_[indices_[i + 2]];
        // Weighted by the triangle's size, as its cross product is.
        const Vec3 normal = glm::cross(c->position - a->position, b->position - a->position);
        for (Vertex* vertex : {a, b, c}) vertex->normal += normal;
    }
    for (Vertex& vertex : vertices_) vertex.normal = Normalized(vertex.normal);
    Changed();
}

void Mesh::Draw(size_t part) const {
    if (!Device::IsReady()) return;
    if (uploadedTo_ != Device::Generation()) {
        gpu_ = {};
        gpu_.Upload(Layout(), std::as_bytes(std::span(vertices_)), indices_);
        uploadedTo_ = Device::Generation();
    }
    const Part all{0, static_cast<uint32_t>(indices_.size())};
    const Part& drawn = part < parts_.size() ? parts_[part] : all;
    gpu_.Draw(drawn.firstIndex, drawn.indexCount);
}

std::vector<uint8_t> Mesh::Pack() const {
    const Header header{magic, version, static_cast<uint32_t>(vertices_.size()),
                        static_cast<uint32_t>(indices_.size()), static_cast<uint32_t>(parts_.size())};
    std::vector<uint8_t> bytes;
    const auto append = [&bytes](const void* data, size_t size) {
        const auto* from = static_cast<const uint8_t*>(data);
        bytes.insert(bytes.end(), from, from + size);
    };
    append(&header, sizeof header);
    append(parts_.data(), parts_.size() * sizeof(Part));
    append(vertices_.data(), vertices_.size() * sizeof(Vertex));
    append(indices_.data(), indices_.size() * sizeof(uint32_t));
    return bytes;
}

std::shared_ptr<Asset> Mesh::Load(const PackedAsset& packed, AssetSource&) {
    const auto fail = [&packed]() -> std::shared_ptr<Asset> {
        LogError("{0} is no sound mesh", packed.path);
        return nullptr;
    };
    Header header;
    if (packed.bytes.size() < sizeof header) return fail();
    std::memcpy(&header, packed.bytes.data(), sizeof header);
    const uint64_t size = sizeof header + uint64_t{header.partCount} * sizeof(Part) +
                          uint64_t{header.vertexCount} * sizeof(Vertex) +
                          uint64_t{header.indexCount} * sizeof(uint32_t);
    if (header.magic != magic || header.version != version || size != packed.bytes.size()) return fail();
    std::vector<Part> parts(header.partCount);
    std::vector<Vertex> vertices(header.vertexCount);
    std::vector<uint32_t> indices(header.indexCount);
    const uint8_t* from = packed.bytes.data() + sizeof header;
    const auto take = [&from](void* to, size_t bytes) {
        if (bytes > 0) std::memcpy(to, from, bytes);
        from += bytes;
    };
    take(parts.data(), parts.size() * sizeof(Part));
    take(vertices.data(), vertices.size() * sizeof(Vertex));
    take(indices.data(), indices.size() * sizeof(uint32_t));
    for (uint32_t index : indices) {
        if (index >= header.vertexCount) return fail();
    }
    for (const Part& part : parts) {
        if (part.firstIndex > header.indexCount || part.indexCount > header.indexCount - part.firstIndex)
            return fail();
    }
    return Create(std::move(vertices), std::move(indices), std::move(parts));
}

}  // namespace engine
