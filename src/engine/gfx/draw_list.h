#pragma once
// What a camera's picture is made of: one list of plain entries, sorted by layer, order and distance,
// whatever they come from. Renderers add theirs when a camera asks for them (Renderer::Collect), canvases
// likewise; DrawMesh adds one for the running frame. An entry stays where its owner keeps it until the
// picture is done.

#include <memory>
#include <span>

#include "engine/gfx/device.h"
#include "engine/gfx/frustum.h"

namespace engine {

class Camera;
class Material;
class Mesh;
struct UiBatch;

// Triangles that lie on the graphics processor: Mesh::Shape gives those of a part.
struct DrawShape {
    const GpuMesh* mesh = nullptr;
    uint32_t firstIndex = 0, indexCount = 0;
};

struct DrawEntry {
    static constexpr uint32_t noPalette = UINT32_MAX;

    DrawShape shape;
    const Matrix* toWorld = nullptr;     // none: its vertices are in the world already
    const Material* material = nullptr;  // none: the built-in shader "Lit"
    uint32_t palette = noPalette;        // what BonePalettes gave for its bones
    int lightmap = -1;                   // of RenderSettings::lightmaps; drawn without while that isn't there
    Vec4 lightmapScaleOffset{1, 1, 0, 0};
    Bounds place;                            // in the world, for its distance and the lights that reach it
    int sortingLayer = 0, sortingOrder = 0;  // among transparent things they count before the distance
    // Whose place tells how far it is, where the box changes all the time; none: the middle of the box.
    const Matrix* sortedBy = nullptr;
    uint32_t number = UINT32_MAX;  // the smaller one first of transparent things equally far away
    uint8_t layer = 0;             // of the scene: lights choose by it
    bool castsShadows = true, receivesShadows = true;
    bool isOverlay = false;           // in front of everything, whatever the depth says
    const UiBatch* canvas = nullptr;  // what else a canvas needs
};

// A corner of a quad: lower left, lower right, upper right, upper left.
struct QuadVertex {
    Vec3 position;   // in the world
    uint32_t color;  // bytes r, g, b, a
    Vec2 uv;
};

// The view that a list is put together for.
struct DrawView {
    const Camera* camera = nullptr;  // none for the shadows of the main light
    Vec3 eye{0, 0, 0}, right = right3, up = up3, forward = forward3;
    bool isForShadows = false;  // only what castsShadows is taken
};

class DrawList {
  public:
    const DrawView& View() const { return view_; }

    void Add(const DrawEntry& entry);
    // Four corners for each quad, all to be filled before anything else is added; all quads of a picture
    // share a buffer. Sets the entry's shape and adds it.
    std::span<QuadVertex> AddQuads(DrawEntry& entry, size_t quads);

    // For whoever draws it
    struct Item {
        uint64_t key;
        const DrawEntry* entry;
    };
    void Begin(const DrawView& view);
    std::span<const Item> SortedOpaque() { return Sort(opaque_); }
    std::span<const Item> SortedTransparent();
    void UploadQuads();

  private:
    struct Quads {
        std::vector<QuadVertex>
            vertices;  // more than are used: clearing them would cost as much as filling them
        size_t used = 0;
        GpuMesh mesh;
        size_t room = 0;  // that the mesh has indices for
    };

    std::span<const Item> Sort(std::vector<Item>& items);

    DrawView view_;
    std::vector<Item> opaque_, transparent_, sorting_;
    Quads quads_;
};

// Draws the mesh in this frame only, for all cameras that see the layer or for one. It neither casts nor
// takes shadows.
void DrawMesh(std::shared_ptr<Mesh> mesh, const Matrix& toWorld, std::shared_ptr<Material> material,
              int layer, size_t part = 0, Camera* camera = nullptr);

// The bones of everything that is drawn in this frame, one character behind another.
class BonePalettes {
  public:
    static constexpr size_t mostBones = GpuBlocks::blockSize / sizeof(Matrix);
    // Matrices from a mesh to the world for so many bones, to be filled before the next call. The number is
    // for DrawEntry::palette, in any number of entries of this frame.
    static std::span<Matrix> Add(size_t bones, uint32_t& palette);
    static uint32_t Frame();  // palettes of an earlier one are gone

    // For whoever draws them
    static void BeginFrame();
    static void Upload();
    static void Bind(uint32_t palette);  // the block that it is in
};

// The meshes that were given for this frame, for this view.
void CollectDrawnMeshes(std::span<const Vec4> planes, DrawList& list);
void ForgetDrawnMeshes();

}  // namespace engine
