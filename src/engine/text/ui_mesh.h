#pragma once
// What graphics fill when they are drawn: vertices in the space of their own rectangle (y up, from the
// pivot), and triangles over them. A quad is four vertices, drawn as triangles 0, 1, 2 and 2, 3, 0.

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/maths.h"

namespace engine {

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    Color32() = default;
    Color32(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha) : r(red), g(green), b(blue), a(alpha) {}
    Color32(const Color& color)
        : r(ToByte(color.r)), g(ToByte(color.g)), b(ToByte(color.b)), a(ToByte(color.a)) {}
    friend bool operator==(const Color32&, const Color32&) = default;

  private:
    static uint8_t ToByte(float share) { return static_cast<uint8_t>(Clamp01(share) * 255 + 0.5f); }
};

struct UiVertex {
    Vec3 position{0, 0, 0};
    Color32 color;
    Vec2 uv{0, 0};
    friend bool operator==(const UiVertex&, const UiVertex&) = default;
};

class UiMesh {
  public:
    void Clear() {
        vertices_.clear();
        indices_.clear();
    }
    int VertexCount() const { return static_cast<int>(vertices_.size()); }
    int IndexCount() const { return static_cast<int>(indices_.size()); }
    std::span<const UiVertex> Vertices() const { return vertices_; }
    std::span<const uint32_t> Indices() const { return indices_; }

    void AddVertex(const UiVertex& vertex) { vertices_.push_back(vertex); }
    void AddTriangle(int a, int b, int c) {
        for (int index : {a, b, c}) indices_.push_back(static_cast<uint32_t>(index));
    }
    void AddQuad(const UiVertex (&corners)[4]) {
        const int first = VertexCount();
        vertices_.insert(vertices_.end(), corners, corners + 4);
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first + 2, first + 3, first);
    }
    // An upright rectangle of a texture's part.
    void AddQuad(const Rect& rect, const Rect& uv, Color32 color) {
        const UiVertex corners[4] = {{{rect.x, rect.y, 0}, color, {uv.x, uv.y}},
                                     {{rect.x, rect.Top(), 0}, color, {uv.x, uv.Top()}},
                                     {{rect.Right(), rect.Top(), 0}, color, {uv.Right(), uv.Top()}},
                                     {{rect.Right(), rect.y, 0}, color, {uv.Right(), uv.y}}};
        AddQuad(corners);
    }

    // Once all modifiers have run: drops what can't be seen and notes where the rest lies.
    void Finish() {
        DropEmptyQuads();
        least_ = greatest_ = vertices_.empty() ? Vec3(0) : vertices_[0].position;
        for (const UiVertex& vertex : vertices_) {
            least_ = glm::min(least_, vertex.position);
            greatest_ = glm::max(greatest_, vertex.position);
        }
    }
    const Vec3& Least() const { return least_; }
    const Vec3& Greatest() const { return greatest_; }

    // A vertex outside the mesh reads as an empty one; setting it does nothing.
    UiVertex Vertex(int index) const {
        return Has(index) ? vertices_[static_cast<size_t>(index)] : UiVertex();
    }
    void SetVertex(int index, const UiVertex& vertex) {
        if (Has(index)) vertices_[static_cast<size_t>(index)] = vertex;
    }

    // All triangles with their vertices written out: six for a quad.
    std::vector<UiVertex> TriangleStream() const {
        std::vector<UiVertex> stream;
        stream.reserve(indices_.size());
        for (uint32_t index : indices_) stream.push_back(vertices_[index]);
        return stream;
    }

  private:
    // Texts have a quad for every unit, also for blanks and markup.
    void DropEmptyQuads() {
        if (indices_.size() * 4 != vertices_.size() * 6) return;
        size_t kept = 0;
        for (size_t quad = 0; quad < vertices_.size(); quad += 4) {
            if (indices_[quad / 4 * 6] != quad || indices_[quad / 4 * 6 + 5] != quad)
                return;  // no plain quads
        }
        for (size_t quad = 0; quad < vertices_.size(); quad += 4) {
            if (vertices_[quad].position == vertices_[quad + 2].position) continue;
            if (kept != quad) std::copy_n(&vertices_[quad], 4, &vertices_[kept]);
            kept += 4;
        }
        vertices_.resize(kept);
        indices_.resize(kept / 4 * 6);
    }
    bool Has(int index) const { return index >= 0 && index < VertexCount(); }

    std::vector<UiVertex> vertices_;
    std::vector<uint32_t> indices_;
    Vec3 least_{0, 0, 0}, greatest_{0, 0, 0};
};

// A component that changes the mesh of the graphic on its object: outlines, shadows, underlines, letter
// spacing. Several run in the order of the components. Whoever's own fields change calls
// Graphic::MarkVerticesDirty.
class MeshModifier {
  public:
    virtual ~MeshModifier() = default;
    virtual void ModifyMesh(UiMesh& mesh) = 0;
};

}  // namespace engine
