/*
 * Turns the batches that the canvases hold into draw entries for a list, and draws such an entry
 * when its turn comes. CollectCanvases picks the canvases for one camera, or for the overlay
 * without one; Collect culls each, uploads its geometry if that has changed, and adds one entry
 * per visible batch. DrawCanvasEntry then sets state, uniforms and textures from the batch. The
 * uploaded meshes are kept by canvas and shared by all cameras. Entries point at them and at the
 * canvas's own batches, so both must stay unchanged from collecting until drawing.
 */
#include "engine/gfx/ui_renderer.h"

#include <limits>
#include <unordered_map>

#include "engine/gfx/camera.h"
#include "engine/gfx/material.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/ui_system.h"

namespace engine {

namespace {

// Box and mesh have a version each because the box is needed for culling, while the mesh is
// uploaded only after that. For a canvas out of view the box can be several versions ahead.
struct Uploaded {
    Ref<const Canvas> canvas;
    GpuMesh mesh;
    uint32_t version = 0, boxVersion = 0;
    Bounds box;  // in the space of the canvas
    std::vector<DrawEntry> entries;
};

// The parts are interleaved, so each steps by the size of a whole vertex. The vertex's texture
// number travels as a single float in Extra.
const VertexLayout& Layout() {
    using enum VertexLayout::Format;
    constexpr uint32_t size = sizeof(UiDrawVertex);
    static const VertexLayout layout{
        {{VertexPart::Position, Floats, 3, offsetof(UiDrawVertex, position), size},
         {VertexPart::Color, Shares, 4, offsetof(UiDrawVertex, color), size},
         {VertexPart::Uv, Floats, 2, offsetof(UiDrawVertex, uv), size},
         {VertexPart::Extra, Floats, 1, offsetof(UiDrawVertex, texture), size}}};
    return layout;
}

// Never deleted, so no destructor runs at exit. An unordered_map keeps its elements in place when
// it grows, so entries may point at a mesh while further canvases are added.
std::unordered_map<int, Uploaded>& Meshes() {  // by the canvas's instance id
    static auto* meshes = new std::unordered_map<int, Uploaded>;
    return *meshes;
}

const Material& DefaultMaterial() {
    static auto* material = new Material(Shader::Find("UI"));
    return *material;
}

// Starts from the material's own state and overrides what the UI needs. Only plain alpha blending
// gives way to premultiplied; another blend mode that a material asks for stays.
RenderState StateOf(const Material& material, const UiBatch& batch, bool isOverlay) {
    RenderState state = material.State();
    if (batch.isPremultiplied && state.blend == BlendMode::Alpha) state.blend = BlendMode::Premultiplied;
    state.depthTest = !isOverlay;
    state.depthWrite = false;
    state.stencilValue = batch.stencilDepth;
    switch (batch.stencil) {
        case UiBatch::Stencil::None:
            break;
        case UiBatch::Stencil::Test:
            state.stencil = StencilMode::Equal;
            break;
        case UiBatch::Stencil::Push:
            state.stencil = StencilMode::Increment;
            break;
        case UiBatch::Stencil::Pop:
            state.stencil = StencilMode::Decrement;
            // A pop works one level further in than its batch's depth: with stencilDepth 0 the
            // push gets the value 0 and the pop the value 1.
            ++state.stencilValue;
            break;
    }
    // Push and pop only mark the stencil. DrawCanvasEntry also reads this flag to tell a mask from
    // a visible batch.
    state.colorWrite = batch.stencil != UiBatch::Stencil::Push && batch.stencil != UiBatch::Stencil::Pop;
    return state;
}

// A batch with a material of its own has its texture bound as _MainTex; the default material reads
// them by slot, of which there are eight, so textureCount must not exceed that. Textures that the
// program doesn't use are skipped.
void BindTextures(const ShaderProgram& program, const UiBatch& batch) {
    static const PropertyId slots[] = {"_Texture0", "_Texture1", "_Texture2", "_Texture3",
                                       "_Texture4", "_Texture5", "_Texture6", "_Texture7"};
    static const PropertyId mainTexture = "_MainTex";
    for (int i = 0; i < batch.textureCount; ++i) {
        const ShaderProgram::Uniform* uniform = program.Find(batch.material ? mainTexture : slots[i]);
        if (uniform && uniform->unit >= 0) batch.textures[static_cast<size_t>(i)]->Bind(uniform->unit);
    }
}

// Needs at least one vertex, which Collect makes sure of before it calls.
Bounds BoxAround(const std::vector<UiDrawVertex>& vertices) {
    Vec3 low = vertices.front().position, high = low;
    for (const UiDrawVertex& vertex : vertices) {
        low = glm::min(low, vertex.position);
        high = glm::max(high, vertex.position);
    }
    return Bounds::FromCorners(low, high);
}

void Collect(const Canvas& canvas, uint32_t number, std::span<const Vec4> planes, DrawList& list) {
    const Canvas::Content& content = canvas.GetContent();
    if (content.batches.empty() || content.vertices.empty()) return;
    Uploaded& uploaded = Meshes()[canvas.InstanceId()];
    uploaded.canvas = &canvas;
    if (uploaded.boxVersion != content.version) uploaded.box = BoxAround(content.vertices);
    uploaded.boxVersion = content.version;
    const Matrix& toWorld = canvas.GetTransform()->LocalToWorld();
    // Culling comes before the upload, so a changed canvas out of view costs only its box. Its
    // mesh version stays behind, and the upload follows when it comes into view.
    if (!IsInside(planes, uploaded.box.Transformed(toWorld))) return;
    if (uploaded.version != content.version || uploaded.mesh.IsEmpty()) {
        uploaded.mesh.Upload(Layout(), std::as_bytes(std::span(content.vertices)), content.indices, true);
        uploaded.version = content.version;
    }
    const Camera* camera = list.View().camera;
    uploaded.entries.resize(content.batches.size());
    for (size_t i = 0; i < content.batches.size(); ++i) {
        const UiBatch& batch = content.batches[i];
        // The layer is that of the batch's own canvas, which may differ from the one collected
        // here. With layer 5, bit 5 of the mask decides. Without a camera no layer is left out.
        if (!batch.canvas || (camera && !(camera->cullingMask >> batch.canvas->Owner()->Layer() & 1)))
            continue;
        DrawEntry& entry = uploaded.entries[i];
        entry.shape = {&uploaded.mesh, batch.firstIndex, batch.indexCount};
        entry.toWorld = &toWorld;
        // One order for all of it, whatever its materials say.
        entry.material = &DefaultMaterial();
        entry.place = {canvas.GetTransform()->Position(), zero3};
        entry.sortingLayer = canvas.SortingLayer();
        entry.sortingOrder = canvas.SortingOrder();
        entry.number = number;
        entry.isOverlay = !camera;
        entry.castsShadows = false;
        entry.canvas = &batch;
        list.Add(entry);
    }
}

}  // namespace

void DrawCanvasEntry(const DrawEntry& entry, const Matrix& viewProjection) {
    static const PropertyId toWorld = "u_toWorld", view = "u_viewProjection", clip = "_ClipRect",
                            cut = "_CutTransparent";
    const UiBatch& batch = *entry.canvas;
    const Material& material = batch.material ? *batch.material : DefaultMaterial();
    const RenderState state = StateOf(material, batch, entry.isOverlay);
    const ShaderProgram* program = material.Bind(0, &state);
    if (!program) return;
    constexpr float far = std::numeric_limits<float>::max();
    program->Set(toWorld, *entry.toWorld);
    program->Set(view, viewProjection);
    program->view = 0;
    // The rectangle goes in as left, bottom, right, top. Without clipping it spans the whole range
    // of floats, so the shader gets a valid rectangle either way.
    program->Set(clip, batch.isClipped
                           ? Vec4(batch.clip.x, batch.clip.y, batch.clip.Right(), batch.clip.Top())
                           : Vec4(-far, -far, far, far));
    // A mask has the shape of what is seen of its picture, not of the whole rectangle.
    program->Set(cut, Vec4(state.colorWrite ? 0.0f : 0.01f));
    BindTextures(*program, batch);
    entry.shape.mesh->Draw(entry.shape.firstIndex, entry.shape.indexCount);
}

void CollectCanvases(const Camera* camera, std::span<const Vec4> planes, DrawList& list) {
    // After things in the same place, and among each other as fingers find them.
    uint32_t number = 1u << 31;
    for (const Canvas* canvas : UiSystem::Get().Canvases()) {
        // Counted for skipped canvases too, so a canvas has the same number in the list of every
        // camera.
        ++number;
        const Camera* own = canvas->WorldCamera();
        // A world canvas without a camera of its own shows in every camera but not in the overlay.
        // Any other shows only where its camera equals the one asked for, and null equals null for
        // the overlay.
        const bool isEverywhere = !own && canvas->GetRoot()->GetMode() == Canvas::Mode::World;
        if (isEverywhere ? camera != nullptr : own == camera) Collect(*canvas, number, planes, list);
    }
}

// Frees the buffers along with the map's elements. Entries collected before may still point at
// them, so this must not come between collecting and drawing.
void ForgetGoneCanvases() {
    std::erase_if(Meshes(), [](const auto& entry) { return !entry.second.canvas; });
}

}  // namespace engine
