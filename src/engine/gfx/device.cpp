#include "engine/gfx/device.h"

#include "engine/base/console.h"
#include "engine/gfx/gl.h"
#include "engine/gfx/texture.h"
#include "engine/platform/window.h"

namespace engine {

namespace {

bool isReady = false;
uint32_t generation = 0;
std::string description;
RenderState applied;
bool isApplied = false;
FrameStatistics now, last;
Vec2 targetSize{0, 0};

void Switch(GLenum capability, bool on) {
    if (on) {
        glEnable(capability);
    } else {
        glDisable(capability);
    }
}

void ApplyBlend(BlendMode mode) {
    Switch(GL_BLEND, mode != BlendMode::Off);
    switch (mode) {
        case BlendMode::Off:
            break;
        // The target's alpha grows as layers cover it, so a render texture can be shown over something else.
        case BlendMode::Alpha:
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case BlendMode::Premultiplied:
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case BlendMode::Add:
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
            break;
        case BlendMode::Multiply:
            glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
            break;
    }
}

void ApplyStencil(StencilMode mode, uint8_t value) {
    Switch(GL_STENCIL_TEST, mode != StencilMode::Off);
    if (mode == StencilMode::Off) return;
    glStencilFunc(GL_EQUAL, value, 0xff);
    const GLenum change = mode == StencilMode::Increment   ? GL_INCR
                          : mode == StencilMode::Decrement ? GL_DECR
                                                           : GL_KEEP;
    glStencilOp(GL_KEEP, GL_KEEP, change);
}

}  // namespace

bool operator==(const VertexLayout& a, const VertexLayout& b) {
    return a.stride == b.stride && a.parts.size() == b.parts.size() &&
           std::equal(a.parts.begin(), a.parts.end(), b.parts.begin(), [](const auto& x, const auto& y) {
               return x.part == y.part && x.floats == y.floats && x.offset == y.offset;
           });
}

void Device::Start() {
    isReady = true;
    isApplied = false;
    ++generation;
    const auto text = [](GLenum name) { return reinterpret_cast<const char*>(glGetString(name)); };
    description = Format("{0}, {1}", text(GL_VERSION), text(GL_RENDERER));
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

void Device::Stop() {
    isReady = false;
}
bool Device::IsReady() {
    return isReady;
}
uint32_t Device::Generation() {
    return generation;
}
const std::string& Device::Description() {
    return description;
}
const FrameStatistics& Device::LastFrame() {
    return last;
}

void Device::FrameDone() {
    last = now;
    now = {};
}

void Device::Count(uint32_t indices) {
    ++now.drawCalls;
    now.triangles += static_cast<int>(indices / 3);
}

void Device::SetTarget(const RenderTexture* target) {
    targetSize = target ? Vec2(static_cast<float>(target->Width()), static_cast<float>(target->Height()))
                        : Window::Size();
    if (isReady) glBindFramebuffer(GL_FRAMEBUFFER, target ? target->FrameBuffer() : 0);
}

Vec2 Device::TargetSize() {
    return targetSize;
}

void Device::SetViewport(const Rect& pixels) {
    if (!isReady) return;
    glViewport(static_cast<GLint>(pixels.x), static_cast<GLint>(pixels.y), static_cast<GLsizei>(pixels.width),
               static_cast<GLsizei>(pixels.height));
    glScissor(static_cast<GLint>(pixels.x), static_cast<GLint>(pixels.y), static_cast<GLsizei>(pixels.width),
              static_cast<GLsizei>(pixels.height));
}

void Device::Clear(const Color* color, bool depth) {
    if (!isReady) return;
    Apply({});  // masks apply to clearing as well
    glStencilMask(0xff);
    if (color) glClearColor(color->r, color->g, color->b, color->a);
    glEnable(GL_SCISSOR_TEST);
    glClear((color ? GL_COLOR_BUFFER_BIT : 0u) | (depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0u));
    glDisable(GL_SCISSOR_TEST);
}

void Device::Apply(const RenderState& state) {
    if (!isReady || (isApplied && state == applied)) return;
    if (!isApplied || state.blend != applied.blend) ApplyBlend(state.blend);
    if (!isApplied || state.cull != applied.cull) {
        Switch(GL_CULL_FACE, state.cull != CullMode::Off);
        if (state.cull != CullMode::Off) glCullFace(state.cull == CullMode::Back ? GL_BACK : GL_FRONT);
    }
    Switch(GL_DEPTH_TEST, state.depthTest);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(state.depthWrite);
    const GLboolean color = state.colorWrite ? GL_TRUE : GL_FALSE;
    glColorMask(color, color, color, color);
    ApplyStencil(state.stencil, state.stencilValue);
    applied = state;
    isApplied = true;
}

std::vector<uint8_t> Device::ReadPixels(int& width, int& height) {
    if (targetSize == Vec2(0)) targetSize = Window::Size();
    width = static_cast<int>(targetSize.x);
    height = static_cast<int>(targetSize.y);
    std::vector<uint8_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    if (isReady) glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

// --- Meshes

GpuMesh& GpuMesh::operator=(GpuMesh&& other) noexcept {
    std::swap(vertexArray_, other.vertexArray_);
    std::swap(vertexBuffer_, other.vertexBuffer_);
    std::swap(indexBuffer_, other.indexBuffer_);
    std::swap(vertexRoom_, other.vertexRoom_);
    std::swap(indexRoom_, other.indexRoom_);
    return *this;
}

void GpuMesh::Release() {
    if (isReady && vertexArray_ != 0) {
        glDeleteVertexArrays(1, &vertexArray_);
        const GLuint buffers[] = {vertexBuffer_, indexBuffer_};
        glDeleteBuffers(2, buffers);
    }
    vertexArray_ = vertexBuffer_ = indexBuffer_ = 0;
    vertexRoom_ = indexRoom_ = 0;
}

void GpuMesh::Upload(const VertexLayout& layout, std::span<const std::byte> vertices,
                     std::span<const uint32_t> indices, bool changesOften) {
    if (!isReady) return;
    const GLenum usage = changesOften ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    if (vertexArray_ == 0) {
        GLuint buffers[2];
        glGenVertexArrays(1, &vertexArray_);
        glGenBuffers(2, buffers);
        vertexBuffer_ = buffers[0];
        indexBuffer_ = buffers[1];
    }
    glBindVertexArray(vertexArray_);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
    const auto send = [usage](GLenum kind, const void* data, size_t size, size_t& room) {
        if (size > room) {
            glBufferData(kind, static_cast<GLsizeiptr>(size), data, usage);
            room = size;
        } else if (size > 0) {
            glBufferSubData(kind, 0, static_cast<GLsizeiptr>(size), data);
        }
    };
    send(GL_ARRAY_BUFFER, vertices.data(), vertices.size(), vertexRoom_);
    send(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size_bytes(), indexRoom_);
    for (const VertexLayout::Part& part : layout.parts) {
        const auto place = static_cast<GLuint>(part.part);
        const auto offset = reinterpret_cast<const void*>(static_cast<uintptr_t>(part.offset));
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, part.floats ? part.floats : 4, part.floats ? GL_FLOAT : GL_UNSIGNED_BYTE,
                              part.floats ? GL_FALSE : GL_TRUE, layout.stride, offset);
    }
    glBindVertexArray(0);
}

void GpuMesh::Draw(uint32_t firstIndex, uint32_t indexCount) const {
    if (!isReady || vertexArray_ == 0 || indexCount == 0) return;
    glBindVertexArray(vertexArray_);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(static_cast<uintptr_t>(firstIndex) * sizeof(uint32_t)));
    Device::Count(indexCount);
}

}  // namespace engine
