#include "engine/gfx/ui_renderer.h"

#include <glm/gtc/matrix_transform.hpp>
#include <limits>
#include <unordered_map>

#include "engine/gfx/camera.h"
#include "engine/gfx/material.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/ui_system.h"

namespace engine {

namespace {

struct Uploaded {
    GpuMesh mesh;
    uint32_t version = 0;
};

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

std::unordered_map<int, Uploaded>& Meshes() {  // by the canvas's instance id
    static auto* meshes = new std::unordered_map<int, Uploaded>;
    return *meshes;
}

const Material& DefaultMaterial() {
    static auto* material = new Material(Shader::Find("UI"));
    return *material;
}

RenderState StateOf(const Material& material, const UiBatch& batch) {
    RenderState state = material.State();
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
            ++state.stencilValue;
            break;
    }
    state.colorWrite = batch.stencil != UiBatch::Stencil::Push && batch.stencil != UiBatch::Stencil::Pop;
    return state;
}

void BindTextures(const ShaderProgram& program, const UiBatch& batch) {
    static const PropertyId slots[] = {"_Texture0", "_Texture1", "_Texture2", "_Texture3",
                                       "_Texture4", "_Texture5", "_Texture6", "_Texture7"};
    static const PropertyId mainTexture = "_MainTex";
    for (int i = 0; i < batch.textureCount; ++i) {
        const ShaderProgram::Uniform* uniform = program.Find(batch.material ? mainTexture : slots[i]);
        if (uniform && uniform->unit >= 0) batch.textures[static_cast<size_t>(i)]->Bind(uniform->unit);
    }
}

void DrawBatch(const Canvas& canvas, const GpuMesh& mesh, const UiBatch& batch,
               const Matrix& viewProjection) {
    static const PropertyId toWorld = "u_toWorld", view = "u_viewProjection", clip = "_ClipRect",
                            cut = "_CutTransparent";
    const Material& material = batch.material ? *batch.material : DefaultMaterial();
    const RenderState state = StateOf(material, batch);
    const ShaderProgram* program = material.Bind(&state);
    if (!program) return;
    constexpr float far = std::numeric_limits<float>::max();
    program->Set(toWorld, canvas.GetTransform()->LocalToWorld());
    program->Set(view, viewProjection);
    program->Set(clip, batch.isClipped
                           ? Vec4(batch.clip.x, batch.clip.y, batch.clip.Right(), batch.clip.Top())
                           : Vec4(-far, -far, far, far));
    // A mask has the shape of what is seen of its picture, not of the whole rectangle.
    program->Set(cut, Vec4(state.colorWrite ? 0.0f : 0.01f));
    BindTextures(*program, batch);
    mesh.Draw(batch.firstIndex, batch.indexCount);
}

void Draw(const Canvas& canvas, const Matrix& viewProjection, uint32_t layers) {
    const Canvas::Content& content = canvas.GetContent();
    if (content.batches.empty()) return;
    Uploaded& uploaded = Meshes()[canvas.InstanceId()];
    if (uploaded.version != content.version || uploaded.mesh.IsEmpty()) {
        uploaded.mesh.Upload(Layout(), std::as_bytes(std::span(content.vertices)), content.indices, true);
        uploaded.version = content.version;
    }
    for (const UiBatch& batch : content.batches) {
        const bool isSeen = batch.canvas && layers >> batch.canvas->Owner()->Layer() & 1;
        if (isSeen) DrawBatch(canvas, uploaded.mesh, batch, viewProjection);
    }
}

}  // namespace

void DrawCanvases(const Camera* camera, const Matrix& viewProjection) {
    for (const Canvas* canvas : UiSystem::Get().Canvases()) {
        if (canvas->WorldCamera() == camera) Draw(*canvas, viewProjection, camera->cullingMask);
    }
}

void DrawOverlays() {
    const Vec2 size = Window::Size();
    Device::SetViewport({0, 0, size.x, size.y});
    const Matrix pixels = glm::orthoLH_NO(0.0f, size.x, 0.0f, size.y, -10000.0f, 10000.0f);
    for (const Canvas* canvas : UiSystem::Get().Canvases()) {
        if (!canvas->WorldCamera()) Draw(*canvas, pixels, ~0u);
    }
    // What has gone leaves its buffers behind.
    std::erase_if(Meshes(), [](const auto& entry) {
        for (const Canvas* canvas : UiSystem::Get().Canvases()) {
            if (canvas->InstanceId() == entry.first) return false;
        }
        return true;
    });
}

}  // namespace engine
