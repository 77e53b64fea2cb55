/*
 * Stands between the engine and OpenGL and remembers what the context was last told, so that
 * bindings and states that already hold are not sent again. Names, meshes and blocks go through
 * this shared record, and deleting a name also clears it there. Start must run whenever a new
 * context is current: it resets the record and raises the context number, by which names of an
 * older context read as 0. In a frame, a target and a viewport are set, states applied and meshes
 * drawn; FrameDone then closes the statistics.
 */
#include "engine/gfx/device.h"

#include "engine/base/console.h"
#include "engine/gfx/gl.h"
#include "engine/gfx/texture.h"
#include "engine/platform/window.h"

namespace engine {

namespace {

struct TextureUnit {
    GLuint texture = 0, sampler = 0;
};

// What the context has been told; a new one starts anew.
struct Bound {
    // Indexed by the unit, with the work unit as the last one; a higher number would lie outside
    // the array.
    std::array<TextureUnit, gl::workUnit + 1> units;
    int activeUnit = 0;
    GLuint program = 0, vertexArray = 0, target = 0;
    struct {
        GLuint buffer = 0;
        size_t block = 0;
    } blocks[static_cast<size_t>(GpuBlocks::Slot::Count)];
    RenderState state;
    // While false, Apply sends every setting, because the defaults of RenderState are not those of
    // a new context, which has culling and the depth test off.
    bool isStateKnown = false;
};

bool isReady = false;
// The first Start makes it 1, so 0 never stands for a real context.
uint32_t context = 0;  // counts them
int largestTexture = 0;
std::string description;
Bound bound;
// Set when a program or texture changes and cleared by the next draw call, which then counts as
// the start of a batch.
bool isNewBatch = true;
FrameStatistics now, last;
const RenderTexture* target = nullptr;
GLsync earlierFrame = nullptr;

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
            // Alpha has factors of its own: 0.5 over 0.5 gives 0.5 + 0.5 * (1 - 0.5) = 0.75. With
            // the colour's factors it would be 0.5 * 0.5 + 0.5 * 0.5 = 0.5, and the layers would
            // not add up.
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case BlendMode::Premultiplied:
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case BlendMode::Add:
            // Zero and one for alpha leave the target's as it is; Multiply does the same.
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
            break;
        case BlendMode::Multiply:
            glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
            break;
    }
}

// The value is changed only where the stencil and the depth test both pass. Increment with value 1
// turns a 1 into a 2 and leaves other values alone, so masks can be nested. GL_INCR stops at 255
// and GL_DECR at 0.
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

// --- What is bound

namespace gl {

// A sampler is bound by the number of its unit, but a texture goes to whichever unit is active.
// For the work unit the early return therefore also asks that it be active, so that whoever calls
// this can go on to change the texture through GL_TEXTURE_2D. A new sampler alone starts no batch.
void BindTexture(int unit, GLuint texture, GLuint sampler) {
    TextureUnit& known = bound.units[static_cast<size_t>(unit)];
    if (known.sampler != sampler) glBindSampler(static_cast<GLuint>(unit), sampler);
    known.sampler = sampler;
    if (known.texture == texture && (unit != workUnit || bound.activeUnit == unit)) return;
    if (bound.activeUnit != unit) glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    bound.activeUnit = unit;
    glBindTexture(GL_TEXTURE_2D, texture);
    known.texture = texture;
    isNewBatch = true;
}

void UseProgram(GLuint program) {
    if (bound.program == program) return;
    glUseProgram(program);
    bound.program = program;
    isNewBatch = true;
}

void BindVertexArray(GLuint array) {
    if (bound.vertexArray != array) glBindVertexArray(array);
    bound.vertexArray = array;
}

// Leaves bound.target alone, so that RestoreFrameBuffer can find the way back. Until that is
// called, SetTarget may take the wrong buffer for the bound one.
void BindFrameBuffer(GLuint buffer) {
    glBindFramebuffer(GL_FRAMEBUFFER, buffer);
}

void RestoreFrameBuffer() {
    glBindFramebuffer(GL_FRAMEBUFFER, bound.target);
}

void CopyFrameBuffer(GLuint from, GLuint to, int width, int height, GLbitfield what, int x, int y) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    // x and y are the corner in the source; the copy begins at 0, 0. Both sides have the same
    // size, so nothing is scaled, and depth can be copied only with GL_NEAREST.
    glBlitFramebuffer(x, y, x + width, y + height, 0, 0, width, height, what, GL_NEAREST);
    RestoreFrameBuffer();
}

}  // namespace gl

// --- Names

namespace {

// Indexed by GpuName::Kind, so the rows must keep its order. Programs have no call that takes a
// count, hence the two wrappers, which handle a single name.
const struct {
    void (*make)(GLsizei, GLuint*);
    void (*remove)(GLsizei, const GLuint*);
} nameKinds[] = {
    {glGenTextures, glDeleteTextures},
    {glGenSamplers, glDeleteSamplers},
    {glGenBuffers, glDeleteBuffers},
    {glGenVertexArrays, glDeleteVertexArrays},
    {glGenFramebuffers, glDeleteFramebuffers},
    {glGenRenderbuffers, glDeleteRenderbuffers},
    {[](GLsizei, GLuint* name) { *name = glCreateProgram(); },
     [](GLsizei, const GLuint* name) { glDeleteProgram(*name); }},
};

// Deleting unbinds, and the number may come back for something new.
void Forget(GpuName::Kind kind, GLuint name) {
    // Were texture 7 deleted and its number given to a new one, BindTexture would otherwise
    // believe that the new one is already bound.
    for (TextureUnit& unit : bound.units) {
        if (kind == GpuName::Kind::Texture && unit.texture == name) unit.texture = 0;
        if (kind == GpuName::Kind::Sampler && unit.sampler == name) unit.sampler = 0;
    }
    if (kind == GpuName::Kind::VertexArray && bound.vertexArray == name) bound.vertexArray = 0;
    for (auto& known : bound.blocks) {
        if (kind == GpuName::Kind::Buffer && known.buffer == name) known.buffer = 0;
    }
    // OpenGL only marks a program for deletion while it is in use, so it is let go first.
    if (kind == GpuName::Kind::Program && bound.program == name) gl::UseProgram(0);
}

}  // namespace

GpuName::GpuName(Kind kind) : kind_(kind) {
    if (!isReady) return;
    context_ = context;
    nameKinds[static_cast<size_t>(kind)].make(1, &name_);
}

GpuName::~GpuName() {
    // A name of a lost context must not be deleted: in the present one the same number may belong
    // to something else.
    if (Get() == 0) return;
    Forget(kind_, name_);
    nameKinds[static_cast<size_t>(kind_)].remove(1, &name_);
}

// Swapping leaves the old name to the other object, whose destructor deletes it. The move
// constructor can rely on this because its members begin empty.
GpuName& GpuName::operator=(GpuName&& other) noexcept {
    std::swap(name_, other.name_);
    std::swap(context_, other.context_);
    std::swap(kind_, other.kind_);
    return *this;
}

uint32_t GpuName::Get() const {
    return isReady && context_ == context ? name_ : 0;
}

// --- The device

void Device::Start() {
    isReady = true;
    ++context;
    bound = {};
    // The fence went with the old context, so it is dropped and not deleted.
    earlierFrame = nullptr;
    target = nullptr;
    const auto text = [](GLenum name) { return reinterpret_cast<const char*>(glGetString(name)); };
    description = Format("{0}, {1}", text(GL_VERSION), text(GL_RENDERER));
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largestTexture);
    // The default of 4 expects padded rows: one with 5 pixels of one byte would be read as 8
    // bytes. Here rows follow each other without gaps, in both directions.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // A shader reads this value where a mesh has no colours. OpenGL's own default is black.
    glVertexAttrib4f(static_cast<GLuint>(VertexPart::Color), 1, 1, 1, 1);
}

// From here on every name reads as 0, so destructors that run later make no calls into a context
// that may be gone.
void Device::Stop() {
    isReady = false;
}

void Device::AwaitEarlierFrame() {
    constexpr GLuint64 longest = 10'000'000'000;  // nanoseconds
    // The fence is from the previous call, so at most one frame is still under way afterwards. The
    // flush makes sure that the fence itself is sent, and the limit of ten seconds ends the wait
    // if it never passes. Deleting a null fence does nothing.
    if (earlierFrame) glClientWaitSync(earlierFrame, GL_SYNC_FLUSH_COMMANDS_BIT, longest);
    glDeleteSync(earlierFrame);
    earlierFrame = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

bool Device::IsReady() {
    return isReady;
}

int Device::LargestTexture() {
    return largestTexture;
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
#ifndef NDEBUG
    static GLenum told = GL_NO_ERROR;  // a mistake of this folder; once is enough
    const GLenum error = glGetError();
    if (error != told && error != GL_NO_ERROR) LogError("OpenGL reports error {0}", told = error);
#endif
}

// The target is noted even without a context, so that TargetSize answers the same.
void Device::SetTarget(const RenderTexture* newTarget) {
    target = newTarget;
    if (!isReady) return;
    const GLuint buffer = target ? target->FrameBuffer() : 0;
    if (bound.target != buffer) glBindFramebuffer(GL_FRAMEBUFFER, buffer);
    bound.target = buffer;
}

const RenderTexture* Device::Target() {
    return target;
}

Vec2 Device::TargetSize() {
    return target ? target->Size() : Window::Size();
}

void Device::SetViewport(const Rect& pixels) {
    if (!isReady) return;
    const auto x = static_cast<GLint>(pixels.x), y = static_cast<GLint>(pixels.y);
    // OpenGL refuses sizes below 0. The scissor rectangle is only prepared here; Clear is what
    // switches the test on.
    const auto width = static_cast<GLsizei>(std::max(pixels.width, 0.0f));
    const auto height = static_cast<GLsizei>(std::max(pixels.height, 0.0f));
    glViewport(x, y, width, height);
    glScissor(x, y, width, height);
}

void Device::Clear(const Color* color, bool depth) {
    if (!isReady) return;
    // Default states switch the colour and depth masks on; after a draw without depth writes the
    // depth would otherwise stay uncleared. They remain applied afterwards.
    Apply({});  // its masks hold for clearing as well
    if (color) glClearColor(color->r, color->g, color->b, color->a);
    glEnable(GL_SCISSOR_TEST);
    glClear((color ? GL_COLOR_BUFFER_BIT : 0u) | (depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0u));
    // Left on, the test would also cut off what CopyFrameBuffer writes.
    glDisable(GL_SCISSOR_TEST);
}

// Compares setting by setting with the state applied last and sends the differences. The record is
// replaced only at the end, so all comparisons see the old one.
void Device::Apply(const RenderState& state) {
    const RenderState& known = bound.state;
    const bool all = !bound.isStateKnown;
    if (!isReady || (!all && state == known)) return;
    if (all || state.blend != known.blend) ApplyBlend(state.blend);
    if (all || state.cull != known.cull) {
        Switch(GL_CULL_FACE, state.cull != CullMode::Off);
        if (state.cull != CullMode::Off) glCullFace(state.cull == CullMode::Back ? GL_BACK : GL_FRONT);
    }
    if (all || state.isMirrored != known.isMirrored) glFrontFace(state.isMirrored ? GL_CW : GL_CCW);
    // Without the test nothing is written either.
    const bool usesDepth = state.depthTest || state.depthWrite;
    if (all || usesDepth != (known.depthTest || known.depthWrite)) Switch(GL_DEPTH_TEST, usesDepth);
    // Writing without testing needs the test switched on with GL_ALWAYS, which lets everything
    // through. GL_LEQUAL lets a second pass draw at exactly the depth of the first.
    if (all || state.depthTest != known.depthTest) glDepthFunc(state.depthTest ? GL_LEQUAL : GL_ALWAYS);
    if (all || state.depthWrite != known.depthWrite) glDepthMask(state.depthWrite);
    if (all || state.colorWrite != known.colorWrite) {
        const GLboolean color = state.colorWrite ? GL_TRUE : GL_FALSE;
        glColorMask(color, color, color, color);
    }
    if (all || state.stencil != known.stencil || state.stencilValue != known.stencilValue) {
        ApplyStencil(state.stencil, state.stencilValue);
    }
    bound.state = state;
    bound.isStateKnown = true;
}

Picture Device::ReadPicture() {
    const Vec2 size = TargetSize();
    Picture picture{static_cast<int>(size.x), static_cast<int>(size.y), {}};
    // Four bytes a pixel: 640 by 480 take 1,228,800. Without a context the picture still has its
    // size, but nothing is read into it.
    picture.pixels.resize(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height) * 4);
    if (isReady) {
        glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    }
    return picture;
}

// --- Meshes

namespace {

// Fills a buffer from its begin. Asking for the same room again leaves the old memory to the draw calls that
// still read it.
void Fill(GLenum kind, const void* data, size_t size, size_t& room, bool changesOften) {
    const GLenum usage = changesOften ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    // Rare uploads get exactly their size. Frequent ones keep the largest room so far: 600 bytes
    // into a room of 1000 ask for 1000 again and fill the first 600.
    if (size > room || !changesOften) {
        glBufferData(kind, static_cast<GLsizeiptr>(size), data, usage);
        room = size;
        return;
    }
    glBufferData(kind, static_cast<GLsizeiptr>(room), nullptr, usage);
    glBufferSubData(kind, 0, static_cast<GLsizeiptr>(size), data);
}

// Recorded in the bound vertex array together with the buffer at GL_ARRAY_BUFFER, so both must be
// bound before. Shares turn a byte of 255 into 1, Bytes into 255.
void Describe(const VertexLayout& layout) {
    for (GLuint i = 0; i < static_cast<GLuint>(VertexPart::Count); ++i) glDisableVertexAttribArray(i);
    for (const VertexLayout::Part& part : layout.parts) {
        const auto place = static_cast<GLuint>(part.part);
        const bool isFloat = part.format == VertexLayout::Format::Floats;
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, part.count, isFloat ? GL_FLOAT : GL_UNSIGNED_BYTE,
                              part.format == VertexLayout::Format::Shares, static_cast<GLsizei>(part.stride),
                              reinterpret_cast<const void*>(static_cast<uintptr_t>(part.offset)));
    }
}

}  // namespace

void GpuMesh::Upload(const VertexLayout& layout, std::span<const std::byte> vertices,
                     std::span<const uint32_t> indices, bool changesOften) {
    if (!isReady) return;
    // Also true once the context has changed. The new index buffer is then empty, so the indices
    // must be passed again.
    const bool isNew = !vertexArray_;
    if (isNew) {
        vertexArray_ = GpuName(GpuName::Kind::VertexArray);
        vertexBuffer_ = GpuName(GpuName::Kind::Buffer);
        indexBuffer_ = GpuName(GpuName::Kind::Buffer);
        vertexRoom_ = indexRoom_ = 0;
    }
    // Must come first: the index buffer's binding belongs to the bound vertex array, and would
    // otherwise replace that of another mesh.
    gl::BindVertexArray(vertexArray_.Get());
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_.Get());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_.Get());
    Fill(GL_ARRAY_BUFFER, vertices.data(), vertices.size(), vertexRoom_, changesOften);
    if (!indices.empty()) {
        Fill(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size_bytes(), indexRoom_, changesOften);
    }
    if (isNew) Describe(layout);
}

void GpuMesh::Draw(uint32_t firstIndex, uint32_t indexCount, uint32_t instances) const {
    if (IsEmpty() || indexCount == 0 || instances == 0) return;
    gl::BindVertexArray(vertexArray_.Get());
    const auto count = static_cast<GLsizei>(indexCount);
    // With a buffer bound this is an offset in bytes: index 6 lies at 24.
    const auto* first = reinterpret_cast<const void*>(static_cast<uintptr_t>(firstIndex) * sizeof(uint32_t));
    if (instances == 1) {
        glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, first);
    } else {
        glDrawElementsInstanced(GL_TRIANGLES, count, GL_UNSIGNED_INT, first, static_cast<GLsizei>(instances));
    }
    ++now.drawCalls;
    // 36 indices drawn 10 times count as 120 triangles.
    now.triangles += static_cast<int>(indexCount / 3 * instances);
    now.batches += isNewBatch;
    isNewBatch = false;
}

// --- Blocks

void GpuBlocks::Upload(std::span<const std::byte> bytes) {
    if (!isReady || bytes.empty()) return;
    if (!buffer_) {
        buffer_ = GpuName(GpuName::Kind::Buffer);
        room_ = 0;
    }
    glBindBuffer(GL_UNIFORM_BUFFER, buffer_.Get());
    // Bind shows whole blocks, so the buffer must reach to the end of the last one: 20000 bytes
    // need 32768. Doubling the room keeps slow growth from changing its size each time.
    const size_t needed = (bytes.size() + blockSize - 1) / blockSize * blockSize;
    if (needed > room_) room_ = std::max(needed, room_ * 2);
    // The old memory stays with the draw calls that still read it.
    glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(room_), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, static_cast<GLsizeiptr>(bytes.size()), bytes.data());
}

// Block 2 begins at byte 32768. Upload may replace the memory without a new Bind, since the buffer
// keeps its name.
void GpuBlocks::Bind(Slot slot, size_t block) const {
    auto& known = bound.blocks[static_cast<size_t>(slot)];
    const GLuint buffer = buffer_.Get();
    if (buffer == 0 || (known.buffer == buffer && known.block == block)) return;
    glBindBufferRange(GL_UNIFORM_BUFFER, static_cast<GLuint>(slot), buffer,
                      static_cast<GLintptr>(block * blockSize), blockSize);
    known = {buffer, block};
}

}  // namespace engine
