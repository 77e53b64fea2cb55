/*
 * Builds the cube, sphere, plane and quad in code and keeps each as a shared mesh once it has been
 * asked for. The shapes are put together in MeshData, from squares or from rings, and
 * Mesh::Builtin turns that into a mesh. All are one unit wide and centred on the origin.
 */
#include <cmath>

#include "engine/gfx/mesh.h"

namespace engine {

namespace {

// A square that faces along `normal`, seen upright with `up` above.
void AddSquare(MeshData& data, const Vec3& center, const Vec3& normal, const Vec3& up) {
    // Taken before the corners are added: the second square of a cube starts at 4, so its indices
    // run from 4 to 7.
    const auto first = static_cast<uint32_t>(data.positions.size());
    // Both are half an edge long, so corner (0, 0) lies at center - side - above and (1, 1) at
    // center + side + above. `up` must not be parallel to `normal`, or the side becomes zero.
    const Vec3 side = glm::cross(up, -normal) * 0.5f, above = up * 0.5f;
    for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        data.positions.push_back(center + side * (corner.x * 2 - 1) + above * (corner.y * 2 - 1));
        data.normals.push_back(normal);
        data.uv.push_back(corner);
    }
    for (uint32_t corner : {0u, 1u, 2u, 2u, 3u, 0u}) data.indices.push_back(first + corner);
}

// Baked light needs a place of its own for every part of a surface: here two rows of three squares.
void AddLightmapPlaces(MeshData& data) {
    // Four vertices make a square, so i / 4 counts squares. Vertex 17 belongs to square 4, which
    // gets column 1 of row 1; its uv (1, 0) becomes (2, 1) / (3, 2), about (0.67, 0.5). More than
    // six squares would leave the range from 0 to 1.
    for (size_t i = 0; i < data.uv.size(); ++i)
        data.uv2.push_back((data.uv[i] + Vec2(i / 4 % 3, i / 12)) / Vec2(3, 2));
}

MeshData Cube() {
    MeshData data;
    for (const Vec3 normal : {right3, -right3, forward3, -forward3})
        AddSquare(data, normal * 0.5f, normal, up3);
    // Top and bottom lie across up3, so they need another direction as their upper edge.
    AddSquare(data, up3 * 0.5f, up3, forward3);
    AddSquare(data, -up3 * 0.5f, -up3, -forward3);
    AddLightmapPlaces(data);
    return data;
}

MeshData SphereMesh() {
    constexpr uint32_t rings = 16, segments = 32;
    MeshData data;
    // One row and one column more than there are faces: 17 by 33 vertices. The last column lies
    // where the first does but has u = 1 instead of 0, without which the picture would run
    // backwards across the seam.
    for (uint32_t ring = 0; ring <= rings; ++ring) {
        const float v = static_cast<float>(ring) / rings, latitude = pi * (v - 0.5f);
        for (uint32_t segment = 0; segment <= segments; ++segment) {
            const float u = static_cast<float>(segment) / segments, longitude = 2 * pi * u;
            const Vec3 normal{-std::cos(latitude) * std::sin(longitude), std::sin(latitude),
                              std::cos(latitude) * std::cos(longitude)};
            data.positions.push_back(normal * 0.5f);
            data.normals.push_back(normal);
            data.uv.emplace_back(u, v);
        }
    }
    data.uv2 = data.uv;
    for (uint32_t ring = 0; ring < rings; ++ring) {
        for (uint32_t segment = 0; segment < segments; ++segment) {
            // A row has 33 vertices. Ring 1, segment 2 gives a = 35 and b = 68, thus the triangles
            // 35, 36, 69 and 69, 68, 35, wound like those of AddSquare.
            const uint32_t a = ring * (segments + 1) + segment, b = a + segments + 1;
            for (uint32_t corner : {a, a + 1, b + 1, b + 1, b, a}) data.indices.push_back(corner);
        }
    }
    return data;
}

MeshData Square(const Vec3& normal, const Vec3& up) {
    MeshData data;
    AddSquare(data, zero3, normal, up);
    data.uv2 = data.uv;
    return data;
}

}  // namespace

std::shared_ptr<Mesh> Mesh::Builtin(std::string_view name) {
    // Never deleted, so the meshes outlive every static object that may still use them at exit.
    static auto* known = new std::vector<std::shared_ptr<Mesh>>;
    for (const std::shared_ptr<Mesh>& mesh : *known) {
        if (mesh->name == name) return mesh;
    }
    MeshData data = name == "cube"     ? Cube()
                    : name == "sphere" ? SphereMesh()
                    : name == "plane"  ? Square(up3, forward3)
                    : name == "quad"   ? Square(-forward3, up3)
                                       : MeshData();
    // An unknown name ends here with null and isn't remembered.
    if (data.positions.empty()) return nullptr;
    const std::shared_ptr<Mesh> mesh = Create(data);
    // The search above goes by this name; a mesh that is renamed later would be built a second
    // time.
    mesh->name = name;
    return known->emplace_back(mesh);
}

}  // namespace engine
