#pragma once
// The shape of things: vertices, triangles in one or more parts (a material each), and the box around them.
// A mesh is one block of bytes, the same in a bundle, in memory and on the graphics processor: the packed
// form, read in place. To change one that was made in the game, set it anew.

#include <memory>
#include <span>
#include <vector>

#include "engine/asset/asset_loader.h"
#include "engine/gfx/draw_list.h"
#include "engine/reflect/object.h"

namespace engine {

struct MeshPart {
    uint32_t firstIndex = 0, indexCount = 0;
};

// Every list but the indices has one entry for each vertex, or none at all. A triangle runs counter-clockwise
// for whoever sees its front. What comes from a right-handed space (glTF) has x negated and v = 1 - v here;
// its triangles stay as they are.
struct MeshData {
    std::vector<Vec3> positions, normals;
    std::vector<Vec2> uv, uv2;
    std::vector<uint32_t> colors;                // bytes r, g, b, a
    std::vector<Vec4> tangents;                  // w: 1 or -1, the side of the third axis
    std::vector<std::array<uint8_t, 4>> joints;  // which bones move the vertex
    std::vector<Vec4> weights;                   // and how much; together 1
    std::vector<uint32_t> indices;
    std::vector<MeshPart> parts;  // none: all indices

    // From the triangles; vertices that share a place but not an entry keep an edge between them.
    void ComputeNormals();
    // Empty, with the reason, when the lists don't fit together.
    std::vector<uint8_t> Pack(std::string& error) const;
};

class Mesh : public Asset {
    TARN_TYPE(Mesh, Asset, "Mesh")
  public:
    // None, with a log line, when the lists don't fit together.
    static std::shared_ptr<Mesh> Create(const MeshData& data);
    // "cube", "sphere", "plane" and "quad", each one unit large around its middle; null for another name.
    static std::shared_ptr<Mesh> Builtin(std::string_view name);
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);

    bool Set(const MeshData& data);

    size_t VertexCount() const { return vertexCount_; }
    bool Has(VertexPart part) const { return !Bytes(part).empty(); }
    std::span<const Vec3> Positions() const { return Values<Vec3>(VertexPart::Position); }
    std::span<const Vec3> Normals() const { return Values<Vec3>(VertexPart::Normal); }
    std::span<const Vec2> Uv() const { return Values<Vec2>(VertexPart::Uv); }
    std::span<const Vec2> Uv2() const { return Values<Vec2>(VertexPart::Uv2); }
    std::span<const uint32_t> Colors() const { return Values<uint32_t>(VertexPart::Color); }
    std::span<const std::array<uint8_t, 4>> Joints() const {
        return Values<std::array<uint8_t, 4>>(VertexPart::Joints);
    }
    std::span<const Vec4> Weights() const { return Values<Vec4>(VertexPart::Weights); }
    std::span<const uint32_t> Indices() const { return indices_; }
    std::span<const MeshPart> Parts() const { return parts_; }
    const Bounds& GetBounds() const { return bounds_; }
    // Whoever holds it can go on reading all of this in place, also once the mesh has another shape.
    const std::shared_ptr<const void>& Memory() const { return memory_; }

    // What is drawn of it; brings it to the graphics processor.
    DrawShape Shape(size_t part) const;
    // Tells that a mesh which was in use has another shape now.
    static uint32_t Changes() { return changes_; }

  private:
    Mesh() = default;
    bool Read(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory);
    std::span<const uint8_t> Bytes(VertexPart part) const { return vertexParts_[static_cast<size_t>(part)]; }
    template <class T>
    std::span<const T> Values(VertexPart part) const {
        const std::span<const uint8_t> bytes = Bytes(part);
        return {reinterpret_cast<const T*>(bytes.data()), bytes.size() / sizeof(T)};
    }

    std::shared_ptr<const void> memory_;
    std::array<std::span<const uint8_t>, static_cast<size_t>(VertexPart::Count)> vertexParts_;
    std::span<const uint8_t> vertices_;  // all of them together
    std::span<const uint32_t> indices_;
    std::span<const MeshPart> parts_;
    size_t vertexCount_ = 0;
    Bounds bounds_;
    mutable GpuMesh gpu_;
    static inline uint32_t changes_ = 0;
};

}  // namespace engine
