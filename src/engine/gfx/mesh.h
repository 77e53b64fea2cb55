#pragma once
// The shape of things: vertices, triangles in one or more parts (a material each), and the box around them.
// Triangles that face the viewer run counter-clockwise on the screen.

#include <memory>
#include <span>
#include <vector>

#include "engine/asset/asset_loader.h"
#include "engine/gfx/device.h"
#include "engine/scene/object.h"

namespace engine {

class Mesh : public Asset {
    TARN_TYPE(Mesh, Asset, "Mesh")
  public:
    struct Vertex {
        Vec3 position{0, 0, 0};
        Vec3 normal{0, 1, 0};
        Vec2 uv{0, 0};
        uint32_t color = 0xffffffff;  // bytes r, g, b, a
    };
    static_assert(sizeof(Vertex) == 36);
    struct Part {
        uint32_t firstIndex = 0, indexCount = 0;
    };

    static std::shared_ptr<Mesh> Create(std::vector<Vertex> vertices, std::vector<uint32_t> indices,
                                        std::vector<Part> parts = {});
    // "cube", "sphere", "plane" and "quad", each one unit large around its middle; null for another name.
    static std::shared_ptr<Mesh> Builtin(std::string_view name);

    // The packed form, and back; none, with a log line, for cut or altered bytes.
    std::vector<uint8_t> Pack() const;
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);

    std::span<const Vertex> Vertices() const { return vertices_; }
    std::span<const uint32_t> Indices() const { return indices_; }
    std::span<const Part> Parts() const { return parts_; }
    const Bounds& GetBounds() const { return bounds_; }

    void SetVertices(std::vector<Vertex> vertices);  // as many as before, or with new indices
    void SetIndices(std::vector<uint32_t> indices);
    void RecalculateNormals();

    void Draw(size_t part) const;  // every part when there is no such one

  private:
    Mesh() = default;
    void Changed();

    std::vector<Vertex> vertices_;
    std::vector<uint32_t> indices_;
    std::vector<Part> parts_;
    Bounds bounds_;
    mutable GpuMesh gpu_;
    mutable uint32_t uploadedTo_ = 0;  // the device's generation
};

}  // namespace engine
